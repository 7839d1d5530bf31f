// What the products of the shop turn into. Their price has been paid by then.
#include <algorithm>
#include <cmath>

#include "game/core/Application.h"
#include "game/data/Goods.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Something to choose: it comes as mail, and taking that mail asks the player.
struct Choice {
  std::string_view product;
  void (*ask)(MasterScene* hub, const std::string& mailId);
};
constexpr Choice kChoices[] = {
    {"p_ifuwant",
     [](MasterScene* hub, const std::string& id) { hub->showPieceSelect("equip", 1, "ifuwant", id); }},
    {"p_tresure",
     [](MasterScene* hub, const std::string& id) { hub->showPieceSelect("treasure", 30, "Legend", id); }},
    {"p_pet", [](MasterScene* hub, const std::string& id) { hub->showPieceSelect("pet", 300, "pet", id); }},
    {"p_fish",
     [](MasterScene* hub, const std::string& id) { hub->showPieceSelect("fish", 200, "Boss", id); }},
    {"c_nickname", [](MasterScene* hub, const std::string& id) { hub->showNickNameChanger(id); }},
    {"c_gender", [](MasterScene* hub, const std::string& id) { hub->showCharacterEffect(id); }}};

const Choice* choiceOf(std::string_view product) {
  auto found = std::ranges::find(kChoices, product, &Choice::product);
  return found == std::end(kChoices) ? nullptr : found;
}

MasterScene* hub() { return Application::CurrentMasterScene; }
void confirm(const char* key) {
  if (hub()) hub()->showPopupConfirm(key);
}

}  // namespace

// The player's record goes out with all the money in it, also with what was paid; items send it themselves.
void DataManager::grant(const Goods& goods) {
  if (goods.gold) plusUserData("gold", getShopItemGoldWithIncreaseMap(std::string(goods.name)), false);
  if (goods.net) player()->addItem("net", goods.net);
  if (goods.sweep) player()->addItem("sweep", goods.sweep);
  if (goods.chat) player()->addItem("chat", goods.chat);
  if (goods.goldHours) player()->addBuff("gold", goods.goldHours);
  if (goods.moveHours) player()->addBuff("move", goods.moveHours);
  if (goods.tstone) plusUserData("tstone", goods.tstone, false);
  if (goods.dia) plusUserData("dia", goods.dia, false);
  if (goods.heart) plusUserData("heart", goods.heart, false);
  if (goods.goldHours || goods.moveHours) requestSaveGameTimeData();
  const bool saved = goods.net || goods.sweep || goods.chat;
  if (!saved || goods.gold || goods.tstone || goods.dia || goods.heart) requestSaveUserData();
}

void DataManager::shopItemApplication(const std::string& product) {
  const Goods* goods = findGoods(product);
  if (!goods || goods->money) return;
  if (const SummonBox& box = goods->box; box.kind) {
    hub() ? hub()->showSummonBox(box.kind, box.count, box.again, false)
          : requestSendMail(box.mail, box.count);
    return requestSaveUserData();
  }
  grant(*goods);
  confirm("P_BuySuccess");
  if (product == "c_itemboss" && hub()) hub()->refreshSweepButton(true, true);
}

void DataManager::inappItemApplication(const std::string& product, bool fromMail, const std::string& mailId) {
  const Goods* goods = findGoods(product);
  const Choice* choice = choiceOf(product);
  if (!goods || !goods->money) return;
  if (choice && fromMail) {
    if (hub()) choice->ask(hub(), mailId);
    return;
  }
  requestPurchase(product, {}, {});
  grantPurchase(product);
}

void DataManager::requestPurchase(const std::string& product, const std::string& receipt,
                                  std::function<void()> kept) {
  if (choiceOf(product))
    requestSendMail(product, 1, receipt, std::move(kept));
  else if (product == "p_dia30d" || product == "p_gold30d")
    requestBuyDailyGift(product == "p_gold30d", receipt, std::move(kept));
  else if (kept)
    kept();
}

void DataManager::grantPurchase(const std::string& product) {
  const Goods* goods = findGoods(product);
  if (!goods || !goods->money) return;
  if (product == "p_navy") {
    getEquipItem("Costume_21");
    getEquipItem("Hair_21");
  }
  grant(*goods);
  if (product == "p_navy") requestSaveEquipData({}, true);
  confirm(choiceOf(product) ? "P_BuySuccessMail" : "P_BuySuccess");
}

// The growth is a fraction that single precision can't hold: 4.2 of 960,000 falls short by one unless
// rounded.
int64_t DataManager::getShopItemGoldWithIncreaseMap(const std::string& product) const {
  const Goods* goods = findGoods(product);
  if (!goods) return 0;
  float amount = player()->getGoldIncreaseMap() * static_cast<float>(goods->gold);
  return std::llround(2 * amount);
}

}  // namespace game
