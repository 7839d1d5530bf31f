// What the products of the shop turn into. Their price has been paid by then.
#include <cmath>

#include "game/core/Application.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

// What a product holds; most hold one thing.
struct Goods {
  std::string_view product;
  int dia = 0, tstone = 0, heart = 0;
  int gold = 0;  // on the first map, halved; grows with the player's progress
  int net = 0, sweep = 0, chat = 0;
  int goldHours = 0, moveHours = 0;  // of boosts
};

namespace {

constexpr Goods kShopGoods[] = {{.product = "c_buffgoldh", .goldHours = 1},
                                {.product = "c_buffmoveh", .moveHours = 1},
                                {.product = "c_itemnet", .net = 10},
                                {.product = "c_itemboss", .sweep = 10},
                                {.product = "c_itemchat", .chat = 100},
                                {.product = "m_buffgold", .goldHours = 24},
                                {.product = "m_buffmove", .moveHours = 24},
                                {.product = "m_itemboss", .sweep = 5},
                                {.product = "g_300", .gold = 15000},
                                {.product = "g_600", .gold = 30000},
                                {.product = "g_1200", .gold = 60000},
                                {.product = "g_2400", .gold = 120000},
                                {.product = "g_4800", .gold = 240000},
                                {.product = "g_9600", .gold = 480000},
                                {.product = "h_10", .heart = 10},
                                // Hearts follow from how often these were bought.
                                {.product = "h_count"},
                                {.product = "h_cooltime"}};

constexpr Goods kHubGoods[] = {
    {.product = "p_tovel", .tstone = 400},
    {.product = "p_starter", .dia = 600, .gold = 200000, .net = 50, .goldHours = 72},
    {.product = "p_ifuwant", .dia = 2500},
    {.product = "p_navy", .dia = 600},
    {.product = "p_tresure", .dia = 6500, .gold = 300000},
    {.product = "p_pet", .dia = 10000, .gold = 300000},
    {.product = "p_fish", .dia = 10000, .gold = 300000},
    {.product = "p_goods", .dia = 1900, .tstone = 1000, .gold = 100000},
    {.product = "p_buffs", .dia = 6000, .gold = 200000, .goldHours = 168, .moveHours = 168},
    {.product = "p_dia30d"},
    {.product = "p_gold30d"},
    {.product = "c_nickname"},
    {.product = "c_gender"},
    {.product = "c_buffgoldd", .goldHours = 24},
    {.product = "c_buffmoved", .moveHours = 24},
    {.product = "d_11900", .dia = 17850},
    {.product = "d_6500", .dia = 9100},
    {.product = "d_2500", .dia = 3250},
    {.product = "d_1200", .dia = 1440},
    {.product = "d_590", .dia = 650},
    {.product = "d_120", .dia = 120},
    {.product = "h_forever", .dia = 500}};

// Boxes are opened on the hub; elsewhere they wait in the mail.
struct Box {
  std::string_view product;
  int kind, count;
  bool again;  // offers the next one
  const char* mail;
};
constexpr Box kBoxes[] = {{"g_rare10", 4, 10, true, "rbox"},  {"g_rare", 4, 1, true, "rbox"},
                          {"g_guildbox", 4, 1, true, "rbox"}, {"g_normal", 3, 1, true, "nbox"},
                          {"g_tovel", 5, 1, false, "tbox"},   {"m_box", 2, 1, true, "mbox"},
                          {"m_tovel", 5, 1, false, "tbox"}};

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

// The row of a product; null when the table lacks it.
template <class Row, size_t N>
const Row* rowOf(const Row (&table)[N], std::string_view product) {
  auto found = std::find_if(std::begin(table), std::end(table),
                            [&](const Row& row) { return row.product == product; });
  return found == std::end(table) ? nullptr : found;
}

MasterScene* hub() { return Application::CurrentMasterScene; }
void confirm(const char* key) {
  if (hub()) hub()->showPopupConfirm(key);
}

}  // namespace

// The player's record goes out with all the money in it, also with what was paid; items send it themselves.
void DataManager::grant(const Goods& goods) {
  if (goods.gold) plusUserData("gold", getShopItemGoldWithIncreaseMap(std::string(goods.product)), false);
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
  if (const Box* box = rowOf(kBoxes, product)) {
    hub() ? hub()->showSummonBox(box->kind, box->count, box->again, false)
          : requestSendMail(box->mail, box->count);
    return requestSaveUserData();
  }
  const Goods* goods = rowOf(kShopGoods, product);
  if (!goods) return;
  grant(*goods);
  confirm("P_BuySuccess");
  if (product == "c_itemboss" && hub()) hub()->refreshSweepButton(true, true);
}

void DataManager::inappItemApplication(const std::string& product, bool fromMail, const std::string& mailId) {
  const Goods* goods = rowOf(kHubGoods, product);
  const Choice* choice = rowOf(kChoices, product);
  if (!goods) return;
  if (choice && fromMail) {
    if (hub()) choice->ask(hub(), mailId);
    return;
  }
  requestPurchase(product, {}, {});
  grantPurchase(product);
}

void DataManager::requestPurchase(const std::string& product, const std::string& receipt,
                                  std::function<void()> kept) {
  if (rowOf(kChoices, product))
    requestSendMail(product, 1, receipt, std::move(kept));
  else if (product == "p_dia30d" || product == "p_gold30d")
    requestBuyDailyGift(product == "p_gold30d", receipt, std::move(kept));
  else if (kept)
    kept();
}

void DataManager::grantPurchase(const std::string& product) {
  const Goods* goods = rowOf(kHubGoods, product);
  if (!goods) return;
  if (product == "p_navy") {
    getEquipItem("Costume_21");
    getEquipItem("Hair_21");
  }
  grant(*goods);
  if (product == "p_navy") requestSaveEquipData({}, true);
  confirm(rowOf(kChoices, product) ? "P_BuySuccessMail" : "P_BuySuccess");
}

// The growth is a fraction that single precision can't hold: 4.2 of 960,000 falls short by one unless
// rounded.
int64_t DataManager::getShopItemGoldWithIncreaseMap(const std::string& product) const {
  const Goods* goods = rowOf(kShopGoods, product);
  if (!goods) goods = rowOf(kHubGoods, product);
  if (!goods) return 0;
  float amount = player()->getGoldIncreaseMap() * static_cast<float>(goods->gold);
  return std::llround(2 * amount);
}

}  // namespace game
