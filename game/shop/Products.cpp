#include "game/shop/Products.h"

#include <map>

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/data/DataShopInfo.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Products that differ in price only share a name.
const std::map<std::string, std::string, std::less<>> kNamedLike = {
    {"m_buffgold", "c_buffgoldd"}, {"m_buffmove", "c_buffmoved"}, {"m_tovel", "g_tovel"}};

const std::map<std::string, const char*, std::less<>> kPictures = {{"p_navy", "Package_Limited_1.png"},
                                                                   {"p_ifuwant", "Package_Avatar.png"},
                                                                   {"p_dia30d", "Package_4.png"},
                                                                   {"p_gold30d", "Package_5.png"},
                                                                   {"p_tovel", "Package_6.png"},
                                                                   {"p_starter", "Package_7.png"},
                                                                   {"p_tresure", "Package_8.png"},
                                                                   {"p_goods", "Package_11.png"},
                                                                   {"p_buffs", "Package_12.png"},
                                                                   {"g_rare10", "Package_Gacha_1.png"},
                                                                   {"g_rare", "Package_Gacha_2.png"},
                                                                   {"g_normal", "Package_Gacha_3.png"},
                                                                   {"g_tovel", "Package_Gacha_4.png"},
                                                                   {"m_tovel", "Package_Gacha_4.png"},
                                                                   {"m_box", "Mileage_SummonPiece.png"},
                                                                   {"c_nickname", "Ticket_ChangeName.png"},
                                                                   {"c_gender", "Ticket_ChangeGender.png"},
                                                                   {"c_buffgoldd", "Gold_x2.png"},
                                                                   {"c_buffgoldh", "Gold_x2.png"},
                                                                   {"m_buffgold", "Gold_x2.png"},
                                                                   {"c_buffmoved", "Movex_2.png"},
                                                                   {"c_buffmoveh", "Movex_2.png"},
                                                                   {"m_buffmove", "Movex_2.png"},
                                                                   {"c_itemnet", "NetSkill.png"},
                                                                   {"c_itemboss", "BossClear.png"},
                                                                   {"m_itemboss", "BossClear.png"},
                                                                   {"c_itemchat", "Speaker.png"},
                                                                   {"d_11900", "Diabag_6.png"},
                                                                   {"d_6500", "Diabag_5.png"},
                                                                   {"d_2500", "Diabag_4.png"},
                                                                   {"d_1200", "Diabag_3.png"},
                                                                   {"d_590", "Diabag_2.png"},
                                                                   {"d_120", "Diabag_1.png"},
                                                                   {"g_300", "Goldbag_1.png"},
                                                                   {"g_600", "Goldbag_2.png"},
                                                                   {"g_1200", "Goldbag_3.png"},
                                                                   {"g_2400", "Goldbag_4.png"},
                                                                   {"g_4800", "Goldbag_5.png"},
                                                                   {"g_9600", "Goldbag_6.png"},
                                                                   {"h_forever", "HeartPack_1.png"},
                                                                   {"h_count", "HeartMax.png"},
                                                                   {"h_cooltime", "HeartTime.png"},
                                                                   {"h_10", "Heartx10.png"}};

const std::string& nameKey(const std::string& product) {
  auto like = kNamedLike.find(product);
  return like == kNamedLike.end() ? product : like->second;
}

bool isGoldBag(const std::string& product) { return std::ranges::count(productsOf(kTabGold), product) > 0; }

// It grows with the lands the player has reached.
std::string goldOf(const std::string& product) {
  return UtilManager::numberWithComma(data()->getShopItemGoldWithIncreaseMap(product));
}

std::string freeAgain(const ShopInfo& box) {
  const int left = box.limitCount - box.count;
  if (box.lastTime == 0 || box.isEnableFree()) return format(text("T_Sp_Free"), left, box.limitCount);
  if (box.limitType == "free_normal" && left > 0) {
    const int64_t wait = box.lastTime + ShopInfo::kFreeBoxWait - UtilManager::getServerNowTime();
    return format(text("T_Sp_Free_Min"), wait / 60, wait % 60, left, box.limitCount);
  }
  const int64_t wait = UtilManager::secondsToMidnight();
  return format(text("T_Sp_Free_Hour"), wait / 3600, wait % 3600 / 60, wait % 60, left, box.limitCount);
}

}  // namespace

const std::vector<std::string>& productsOf(int tab) {
  static const std::vector<std::string> kTabs[] = {
      {},
      {"p_navy", "p_ifuwant", "p_tresure", "p_goods", "p_buffs", "p_starter", "p_dia30d", "p_gold30d",
       "p_tovel"},
      {"g_rare10", "g_rare", "g_normal", "g_tovel"},
      {"m_box", "m_buffgold", "m_buffmove", "m_tovel"},
      {"d_11900", "d_6500", "d_2500", "d_1200", "d_590", "d_120"},
      {"g_9600", "g_4800", "g_2400", "g_1200", "g_600", "g_300"},
      {"c_nickname", "c_gender", "c_buffgoldd", "c_buffgoldh", "c_buffmoved", "c_buffmoveh", "c_itemnet",
       "c_itemboss", "c_itemchat"},
      {"h_forever", "h_count", "h_cooltime", "h_10"}};
  return kTabs[tab >= kTabPackage && tab <= kTabHeart ? tab : 0];
}

std::string productName(const std::string& product) {
  return isGoldBag(product) ? format(text("g_gold"), goldOf(product)) : text(nameKey(product));
}

std::string productInfo(const std::string& product) {
  if (isGoldBag(product)) return format(text("g_gold_info"), goldOf(product));
  if (product == "h_count" || product == "h_cooltime") return text(product);
  const std::string info = text(nameKey(product) + "_info");
  // The others may speak of per cents.
  return data()->getShopItemGoldWithIncreaseMap(product) > 0 ? format(info, goldOf(product)) : info;
}

std::string productPicture(const std::string& product) {
  auto found = kPictures.find(product);
  return found == kPictures.end() ? "" : found->second;
}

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

std::string priceText(const ShopInfo& product) {
  if (product.moneyType == "money") return storePrice(product.priceTier);
  return UtilManager::numberWithComma(static_cast<int64_t>(product.getMoneyAmount()));
}

std::string purseIcon(std::string_view moneyType) {
  if (moneyType == "gold") return "Gold.png";
  if (moneyType == "tstone") return "TovelStone.png";
  if (moneyType == "mileage") return "Icon_Mileage.png";
  return moneyType == "dia" ? "dia.png" : "";
}

std::string limitText(const ShopInfo& product) {
  const std::string& type = product.limitType;
  if (product.limitCount <= 0) return {};
  if (type == "free_rare" || type == "free_normal") return freeAgain(product);
  if (type == "daily")
    return product.lastTime == 0
               ? format(text("T_Sp_Time"), product.limitCount)
               : format(text("T_Sp_Left"), UtilManager::getRemainDays(product.lastTime, product.limitCount));
  const char* key = type == "month"  ? "T_Sp_Monthly"
                    : type == "week" ? "T_Sp_Weekly"
                    : type == "day"  ? "T_Sp_Day"
                    : type == "once" ? "T_Sp_Limit"
                                     : nullptr;
  return key ? format(text(key), product.limitCount - product.count, product.limitCount) : "";
}

}  // namespace game
