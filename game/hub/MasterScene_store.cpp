// What was bought: what the phone's store delivers, and what it asks the player or shows.
#include <algorithm>

#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/data/Goods.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/ShopLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

// The store repeats a delivery until it hears that it has arrived, so the last ones are remembered.
constexpr size_t kReceipts = 30;

std::vector<std::string> receipts() {
  return UtilManager::tokenize(GameData::LoadGameData(DB_RECEIPTS), ",");
}

bool hasArrived(const std::string& receipt) {
  const std::vector<std::string> known = receipts();
  return std::find(known.begin(), known.end(), receipt) != known.end();
}

void noteArrival(const std::string& receipt) {
  std::vector<std::string> known = receipts();
  known.push_back(receipt);
  std::string list;
  for (size_t i = known.size() > kReceipts ? known.size() - kReceipts : 0; i < known.size(); ++i)
    list += known[i] + ",";
  GameData::SaveGameData(DB_RECEIPTS, list);
}

// Gives it, and books what was paid.
void sell(ShopInfo& product) {
  const double won = DataShopInfo::getTierToMoney(product.moneyType, product.priceTier, true);
  const int64_t gold = player()->getGold(), dia = player()->getDia(), stones = player()->getTStone();

  product.buyProcess(false);
  const int64_t spent = data()->plusUserData("spend", static_cast<int64_t>(won), kSaveLater);
  data()->plusUserData("mileage", product.getMileage(), kSaveLater);
  data()->grantPurchase(product.name);
  data()->requestSaveShopData();

  phone()->sendIgawCommerceInfo(product.name, won);
  LogLine line;
  line.add("itemseq", product.name).add("marketid", product.name).add("currency", "KRW");
  line.add("price", static_cast<int64_t>(won)).balances().add("pre_spend", spent);
  if (gold != player()->getGold()) line.add("pre_gold", gold);
  if (dia != player()->getDia()) line.add("pre_dia", dia);
  if (stones != player()->getTStone()) line.add("pre_tstone", stones);
  line.send("PurchaseFin");
  data()->requestSaleLog(static_cast<float>(won) / 11 * 10);
}

}  // namespace

void MasterScene::offerChoice(const std::string& product, const std::string& mailId) {
  if (product == "c_nickname") return showNickNameChanger(mailId);
  if (product == "c_gender") return showCharacterEffect(mailId);
  const Goods* goods = findGoods(product);
  if (!goods || !goods->pieces.kind) return;
  showPieceSelect(goods->pieces.kind, goods->pieces.count, goods->pieces.grade, mailId);
}

void MasterScene::bought(const std::string& product) {
  const Goods* goods = findGoods(product);
  const bool byMail = goods && goods->choice;
  showPopupConfirm(byMail ? "P_BuySuccessMail" : "P_BuySuccess");
  if (product == "c_itemboss") refreshSweepButton();
  // Below the shop the mailbox looks when the shop closes.
  Screen* mailbox = shop_ ? nullptr : openScreen("MailLayer");
  if (byMail && mailbox) mailbox->refresh();
}

bool MasterScene::openBoxes(const SummonBox& boxes) {
  showSummonBox(boxes);
  return true;
}

void MasterScene::awaitDeliveries() {
  phone()->onPurchase = bind(this, &MasterScene::deliver);
  phone()->restorePurchases();
}

void MasterScene::deliver(const std::string& product, const std::string& receipt) {
  const Goods* goods = findGoods(product);
  if (data()->RequestStopFlag || !goods || !goods->money) return;  // it comes again
  if (hasArrived(receipt)) return phone()->finishPurchase(receipt);
  // It stays open until the server has the record that it went into.
  if (player()->wasGiven(receipt)) return data()->requestSaveUserData();
  // First what the server keeps, so that nothing has been given when the way there is cut.
  data()->requestPurchase(product, receipt, weakly(this, [this, product, receipt] {
                            if (hasArrived(receipt) || player()->wasGiven(receipt)) return;
                            player()->noteGiven(receipt);
                            processInappFinish(product);
                          }));
  if (shop_) shop_->redrawCell(product);
}

void MasterScene::finishDeliveries(const std::vector<std::string>& given) {
  const auto open = phone()->deliveries();
  for (const auto& [receipt, product] : open) {
    if (!std::ranges::count(given, receipt)) continue;
    noteArrival(receipt);
    phone()->finishPurchase(receipt);
    if (shop_) shop_->redrawCell(product);
  }
}

void MasterScene::processInappFinish(const std::string& product) {
  // The shop may have stopped selling it since it was paid for: then there is no price to book.
  ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
  info && info->moneyType == "money" ? sell(*info) : data()->grantPurchase(product);
  setBuff();
  drawHeartTimer();
  if (shop_) shop_->playBuySoundRado();
}

void MasterScene::checkRating() {
  data()->requestSaveTileData();
  defaultPopup(
      {}, [] { phone()->openURL(GameConfig::get_MARKET()); }, text("P_Rating"), PopUpUI::YesNo);
}

}  // namespace game
