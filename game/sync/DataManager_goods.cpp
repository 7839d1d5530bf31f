// What the products of the shop turn into. Their price has been paid by then.
#include <cmath>

#include "game/core/Application.h"
#include "game/data/Goods.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

void tellBought(const std::string& product) {
  for (RunningScene* scene : Application::running()) scene->bought(product);
}

}  // namespace

// The player's record goes out with all of it, also with what was paid.
void DataManager::grant(const Goods& goods) {
  if (goods.gold)
    plusUserData(Purse::Gold, getShopItemGoldWithIncreaseMap(std::string(goods.name)), kSaveLater);
  if (goods.net) player()->addItem("net", goods.net);
  if (goods.sweep) player()->addItem("sweep", goods.sweep);
  if (goods.chat) player()->addItem("chat", goods.chat);
  if (goods.goldHours) addBuff("gold", goods.goldHours);
  if (goods.moveHours) addBuff("move", goods.moveHours);
  if (goods.tstone) plusUserData(Purse::TStone, goods.tstone, kSaveLater);
  if (goods.dia) plusUserData(Purse::Dia, goods.dia, kSaveLater);
  if (goods.heart) plusUserData(Purse::Heart, goods.heart, kSaveLater);
  if (goods.goldHours || goods.moveHours) requestSaveGameTimeData();
  requestSaveUserData();
}

void DataManager::shopItemApplication(const std::string& product) {
  const Goods* goods = findGoods(product);
  if (!goods || goods->money) return;
  if (const SummonBox& box = goods->box; box.kind) {
    bool open = false;
    for (RunningScene* scene : Application::running()) open |= scene->openBoxes(box);
    if (open) return;  // what was paid is saved with what was in them
    requestSendMail(box.mail, box.count);
    return requestSaveUserData();
  }
  grant(*goods);
  tellBought(product);
}

void DataManager::inappItemApplication(const std::string& product, bool fromMail, const std::string& mailId) {
  const Goods* goods = findGoods(product);
  if (!goods || !goods->money) return;
  if (goods->choice && fromMail) {
    for (RunningScene* scene : Application::running()) scene->offerChoice(product, mailId);
    return;
  }
  requestPurchase(product, {}, {});
  grantPurchase(product);
}

void DataManager::requestPurchase(const std::string& product, const std::string& receipt,
                                  std::function<void()> kept) {
  const Goods* goods = findGoods(product);
  if (goods && goods->choice)
    requestSendMail(product, 1, receipt, std::move(kept));
  else if (product == "p_dia30d" || product == "p_gold30d")
    requestBuyDailyGift(product == "p_gold30d", receipt, std::move(kept));
  else if (kept)
    kept();
}

void DataManager::grantPurchase(const std::string& product) {
  const Goods* goods = findGoods(product);
  if (!goods || !goods->money) return;
  if (product == "p_navy")
    for (const char* item : kNavyClothes) getEquipItem(item);
  grant(*goods);
  if (product == "p_navy") requestSaveEquipData({}, true);
  tellBought(product);
}

// The growth is a fraction that single precision can't hold: 4.2 of 960,000 falls short by one unless
// rounded.
int64_t DataManager::getShopItemGoldWithIncreaseMap(const std::string& product) const {
  const Goods* goods = findGoods(product);
  if (!goods) return 0;
  return std::llround(player()->getGoldIncreaseMap() * static_cast<float>(goods->gold));
}

}  // namespace game
