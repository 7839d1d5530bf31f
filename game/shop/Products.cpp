/*
 * Turns a product's name or its ShopInfo into what the shop's screens show: name, description,
 * picture, price, currency icon and limit. What never changes comes from the Goods table, what
 * depends on the player from ShopInfo and the game's data. Nothing is kept here between calls, so
 * a screen has to ask again when a purchase or the clock has changed something. An empty string
 * means that there is nothing to show.
 */
#include "game/shop/Products.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/companions/PieceSelectLayer.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/player/DataShopInfo.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Several products can share one set of texts through Goods::texts. A product without such an
// entry, or one missing from the table, uses its own name as the key.
std::string nameKey(const std::string& product) {
  const Goods* goods = findGoods(product);
  return goods && !goods->texts.empty() ? std::string(goods->texts) : product;
}

bool isGoldBag(const std::string& product) {
  const Goods* goods = findGoods(product);
  return goods && goods->tab == kTabGold;
}

// The gold in a product grows with the lands that the player has explored.
std::string goldOf(const std::string& product) {
  return UtilManager::numberWithComma(data()->getShopItemGoldWithIncreaseMap(product));
}

// Whoever bought more before the table set a limit has none left.
int leftOf(const ShopInfo& product) { return std::max(product.limitCount - product.count, 0); }

// Chooses among three texts: free now, free again within the hour's count of minutes and seconds,
// or free again after midnight.
std::string freeAgain(const ShopInfo& box) {
  const int left = leftOf(box);
  if (box.lastTime == 0 || box.isEnableFree()) return format(text("T_Sp_Free"), left, box.limitCount);
  // Only the normal box has a wait between two free openings of one day. When none is left, or for
  // the rare box, the count runs to midnight instead.
  if (box.limitType == "free_normal" && left > 0) {
    const int64_t wait = box.lastTime + ShopInfo::kFreeBoxWait - UtilManager::getServerNowTime();
    return format(text("T_Sp_Free_Min"), wait / 60, wait % 60, left, box.limitCount);
  }
  const int64_t wait = UtilManager::secondsToMidnight();
  // 7384 seconds are told as 2 hours, 3 minutes and 4 seconds.
  return format(text("T_Sp_Free_Hour"), wait / 3600, wait % 3600 / 60, wait % 60, left, box.limitCount);
}

// Whether she has no use for it: she owns one of the two navy clothes, or nobody is left to take its pieces.
bool isNoUse(const std::string& product) {
  if (product == "p_navy")
    return std::ranges::any_of(kNavyClothes, [](const char* item) { return !data()->isEmptyItem(item); });
  const Goods* goods = findGoods(product);
  // Goods that aren't pieces stop at the first test and are never held to be of no use.
  return goods && goods->pieces.kind &&
         PieceSelectLayer::takers(goods->pieces.kind, goods->pieces.grade).empty();
}

}  // namespace

// Keeps the order of the Goods table. ShopLayer gives the first product the layout's first panel,
// the second the next, and so on, so moving an entry in the table moves it on the shelf.
std::vector<std::string> productsOf(int tab) {
  std::vector<std::string> products;
  for (const Goods& goods : allGoods())
    if (goods.tab == tab) products.emplace_back(goods.name);
  return products;
}

std::string productName(const std::string& product) {
  return isGoldBag(product) ? format(text("g_gold"), goldOf(product)) : text(nameKey(product));
}

std::string productInfo(const std::string& product) {
  if (isGoldBag(product)) return format(text("g_gold_info"), goldOf(product));
  const std::string info = text(nameKey(product) + "_info");
  // Only texts with gold in them are patterns: in the others "%" may stand for per cent.
  return data()->getShopItemGoldWithIncreaseMap(product) > 0 ? format(info, goldOf(product)) : info;
}

std::string productPicture(const std::string& product) {
  const Goods* goods = findGoods(product);
  return goods ? goods->picture : "";
}

// The phone's locale picks the currency, and whatever is neither Korean nor Japanese gets dollars.
// Won are cut to whole numbers; dollars keep two decimals.
std::string storePrice(int tier) {
  switch (phone()->getDBLocale()) {
    case kKorean:
      return "￦ " + UtilManager::numberWithComma(
                         static_cast<int64_t>(DataShopInfo::getTierToMoney("money", tier, true)));
    case kJapanese:
      return "￥ " + UtilManager::numberWithComma(DataShopInfo::getTierToJapanMoney("money", tier));
    default:
      return format("$ %.2f", DataShopInfo::getTierToMoney("money", tier, false));
  }
}

// Real money is priced by tier, the game's own currencies by amount.
std::string priceText(const ShopInfo& product) {
  if (product.moneyType == "money") return storePrice(product.priceTier);
  return UtilManager::numberWithComma(static_cast<int64_t>(product.getMoneyAmount()));
}

// An unknown currency gives an empty name as real money does, and ShopConfirm then draws no icon.
std::string purseIcon(std::string_view moneyType) {
  if (moneyType == "gold") return "Gold.png";
  if (moneyType == "tstone") return "TovelStone.png";
  if (moneyType == "mileage") return "Icon_Mileage.png";
  return moneyType == "dia" ? "dia.png" : "";
}

// Being free comes first: a box that can be opened for free is never sold out, even if buying is
// closed or nobody could take its pieces.
bool isSoldOut(const ShopInfo& product) {
  return !product.isEnableFree() && (!product.isEnableBuy() || isNoUse(product.name));
}

std::string limitText(const ShopInfo& product) {
  const std::string& type = product.limitType;
  // Comes before the types are told apart, so a product without a limit shows no text whatever its
  // type says.
  if (product.limitCount <= 0) return {};
  if (type == "free_rare" || type == "free_normal") return freeAgain(product);
  // Here limitCount stands for days: all of them before the first purchase, then those that remain
  // since lastTime.
  if (type == "daily")
    return product.lastTime == 0
               ? format(text("T_Sp_Time"), product.limitCount)
               : format(text("T_Sp_Left"), UtilManager::getRemainDays(product.lastTime, product.limitCount));
  const char* key = type == "month"  ? "T_Sp_Monthly"
                    : type == "week" ? "T_Sp_Weekly"
                    : type == "day"  ? "T_Sp_Day"
                    : type == "once" ? "T_Sp_Limit"
                                     : nullptr;
  // With a limit of 5 and 2 bought, the text gets 3 and 5; with 7 bought it gets 0 and 5. An
  // unknown type has no key and gives an empty text.
  return key ? format(text(key), leftOf(product), product.limitCount) : "";
}

}  // namespace game
