#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"

namespace game {

// One product and how often the player bought it in the current period.
class ShopInfo {
 public:
  static constexpr int kFreeBoxWait = 600;  // seconds between two free normal boxes

  std::string name;       // the product key
  std::string moneyType;  // "money" for a store product, otherwise a currency
  double price = 0;
  int priceTier = 0;  // of a store product; for all others the price itself
  // "once", "day", "week", "month": limitCount of it in that time; "daily": one in limitCount days;
  // "free_normal": limitCount of it are free each day, ten minutes apart; "free_rare": one a day.
  std::string limitType;
  int limitCount = 0;
  int badge = 0;  // 1 hot, 2 sale, 3 open
  int count = 0;
  int64_t lastTime = 0;  // server second of the last purchase that counted

  bool isEnableBuy() const;
  bool isEnableFree() const;
  // Notes a purchase; of a product with free uses only the free ones count.
  bool buyProcess(bool freeUse);
  // What it costs now.
  double getMoneyAmount() const;
  int getMileage() const;
};

class DataShopInfo {
 public:
  // Only what the shop table describes.
  std::vector<ShopInfo> products;

  void setData(const Json& shopTable, const Json& history);
  void resetData() { products.clear(); }
  ShopInfo* findShopInfoData(std::string_view key) { return findRecord(products, key); }
  // Forgets the purchases of a period that is over. Takes null.
  static void checkResetLimit(ShopInfo* info);
  // A tier in won or dollars, by the game's language; other prices stay as they are.
  static double getTierToMoney(std::string_view moneyType, int tier, bool forceWon);
  static int getTierToJapanMoney(std::string_view moneyType, int tier);
  // The whole "shopinfo" object.
  void write(JsonWriter& json) const;

  static const std::vector<std::string>& names();
};

}  // namespace game
