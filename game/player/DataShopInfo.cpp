/*
 * Joins the shop table with the player's purchase history and works out prices, limits and mileage
 * from the result. setData() fills one record for each product and clears counts whose period is
 * over, so the purchase check can compare them with the limit and needs no calendar. A purchase
 * then moves count and lastTime, the only two fields that write() saves, under the same short keys
 * that setData() reads. When a period ends while the game is running, checkResetLimit() has to be
 * called again before the purchase check sees it.
 */
#include "game/player/DataShopInfo.h"

#include "engine/Files.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/data/Goods.h"
#include "game/player/UserData.h"

namespace game {

namespace {

constexpr int kBoxPricePerMap = 2500;

struct PriceTier {
  int tier;
  double won, dollars;
  int yen, mileage;
};
// Mileage is the price in dollars, rounded up, and not the tier's number.
constexpr PriceTier kPriceTiers[] = {
    {1, 1200, 0.99, 120, 1},      {2, 2500, 1.99, 250, 2},      {3, 3900, 2.99, 370, 3},
    {5, 5900, 4.99, 610, 5},      {10, 12000, 9.99, 1220, 10},  {15, 19000, 14.99, 1840, 15},
    {20, 25000, 19.99, 2440, 20}, {50, 65000, 49.99, 6100, 50}, {60, 119000, 99.99, 12000, 100}};

// Null for everything that isn't sold by the store.
const PriceTier* findTier(std::string_view moneyType, int tier) {
  // For other currencies the tier is the price itself, so a price of 10 must not be taken for
  // store tier 10.
  if (moneyType != "money") return nullptr;
  auto found = std::find_if(std::begin(kPriceTiers), std::end(kPriceTiers),
                            [&](const PriceTier& t) { return t.tier == tier; });
  return found == std::end(kPriceTiers) ? nullptr : found;
}

bool countsFreeUses(std::string_view limitType) {
  return limitType == "free_normal" || limitType == "free_rare";
}

}  // namespace

bool ShopInfo::isEnableBuy() const {
  if (count < 0) return false;
  if (limitType == "once" || limitType == "day" || limitType == "week" || limitType == "month") {
    return count < limitCount;
  }
  // A "daily" product is for sale again once checkResetLimit() has put lastTime back to 0. Limit
  // types not named here or above have no limit.
  return limitType != "daily" || lastTime == 0;
}

bool ShopInfo::isEnableFree() const {
  if (!countsFreeUses(limitType) || count >= limitCount) return false;
  if (limitType == "free_rare") return UtilManager::isEnableResetDaily(lastTime);
  // After a free use at second 1000 the next one is possible from second 1600. A lastTime of 0
  // passes at once.
  return UtilManager::getServerNowTime() - lastTime >= kFreeBoxWait;
}

bool ShopInfo::buyProcess(bool freeUse) {
  // A paid purchase of a product with free uses leaves both fields alone, or it would use up a
  // free one and restart the wait.
  if (freeUse || !countsFreeUses(limitType)) {
    lastTime = UtilManager::getServerNowTime();
    count = addInt(count, 1);
  }
  return count >= 0;
}

// With a price of 100, "h_count" costs 25, then 50, then 100 from the third purchase on.
double ShopInfo::getMoneyAmount() const {
  // The first two of these are cheaper.
  if (name == "h_count" || name == "h_cooltime")
    return count == 0 ? price / 4 : count == 1 ? price / 2 : price;
  if (name == "g_normal") {
    // On map 1 the listed price stays; on map 4 it grows by 2500 * 3 = 7500.
    return price + kBoxPricePerMap * (player()->getLastedMapNumber() - 1.0);
  }
  return price;
}

int ShopInfo::getMileage() const {
  const PriceTier* found = findTier(moneyType, priceTier);
  return found ? found->mileage : 0;
}

const std::vector<std::string>& DataShopInfo::names() {
  static const std::vector<std::string> names = [] {
    std::vector<std::string> all;
    for (const Goods& goods : allGoods()) all.emplace_back(goods.name);
    return all;
  }();
  return names;
}

void DataShopInfo::setData(const Json& shopTable, const Json& history) {
  // Unknown names only cause a warning. The records below are built from names(), so such an entry
  // becomes no product.
  shopTable.each([](std::string_view name, const Json&) {
    if (!findGoods(name)) warn("the shop has no such product: " + std::string(name));
  });
  products = readRecords<ShopInfo>(names(), [&](ShopInfo& product) {
    Json entry = shopTable[product.name], bought = history[product.name];
    if (!entry.present()) return false;
    product.moneyType = entry.text("mt");
    product.priceTier = readInt(entry["ma"]);
    // The currency is settled here, by the language at loading time. A later change of language
    // shows in the price only after the next setData().
    product.price = getTierToMoney(product.moneyType, product.priceTier, false);
    product.limitType = entry.text("lt");
    product.limitCount = readInt(entry["lc"]);
    product.badge = readInt(entry["f"]);
    product.count = readInt(bought["c"]);
    product.lastTime = readLong(bought["d"]);
    // Reads limitType, limitCount, count and lastTime, so it has to stay below the lines that fill
    // them.
    checkResetLimit(&product);  // a day that lies ahead isn't today either
    product.lastTime = UtilManager::notAhead(product.lastTime);
    return true;
  });
}

void DataShopInfo::checkResetLimit(ShopInfo* info) {
  if (!info || info->count < 1 || info->lastTime < 1) return;
  const std::string& type = info->limitType;
  // "once" matches none of the types below, so its count is never forgotten.
  bool over = false;
  if (type == "month") over = UtilManager::isEnableResetMonthly(info->lastTime);
  if (type == "week") over = UtilManager::isEnableResetWeekly(info->lastTime);
  if (type == "day" || countsFreeUses(type)) over = UtilManager::isEnableResetDaily(info->lastTime);
  // Here limitCount is a length in days and not a number of purchases.
  if (type == "daily") over = UtilManager::getRemainDays(info->lastTime, info->limitCount) == 0;
  if (over) info->count = info->lastTime = 0;
}

// Tier 5 gives 5900 won or 4.99 dollars. With forceWon the language doesn't matter.
double DataShopInfo::getTierToMoney(std::string_view moneyType, int tier, bool forceWon) {
  const PriceTier* found = findTier(moneyType, tier);
  if (!found) return tier;
  return forceWon || phone()->getDBLocale() == kKorean ? found->won : found->dollars;
}

int DataShopInfo::getTierToJapanMoney(std::string_view moneyType, int tier) {
  const PriceTier* found = findTier(moneyType, tier);
  return found ? found->yen : tier;
}

void DataShopInfo::write(JsonWriter& json) const {
  json.beginObject();
  for (const ShopInfo& product : products) {
    json.key(product.name).beginObject().add("c", product.count).add("d", product.lastTime).endObject();
  }
  json.endObject();
}

}  // namespace game
