// What was bought: how it is booked, and what it asks the player or shows.
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/data/Goods.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/ShopLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/Parcels.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

// Gives it, and books what was paid.
void sell(ShopInfo& product) {
  const double won = DataShopInfo::getTierToMoney(product.moneyType, product.priceTier, true);
  // Read before buyProcess changes them. The log line below gives an old balance only where the
  // product changed it.
  const int64_t gold = player()->getGold(), dia = player()->getDia(), stones = player()->getTStone();

  product.buyProcess(false);
  // Both purses are booked with kSaveLater, and the save is requested once, after the goods are
  // granted.
  const int64_t spent = data()->plusUserData(Purse::Spend, static_cast<int64_t>(won), kSaveLater);
  data()->plusUserData(Purse::Mileage, product.getMileage(), kSaveLater);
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
  // The sale is logged at ten elevenths of the price: 11000 won are reported as 10000.
  data()->requestSaleLog(static_cast<float>(won) / 11 * 10);
}

}  // namespace

// Asks for what the player must decide before the goods can be given: a name, a character or
// pieces. The mail's id is handed on to the layer that opens. A product with no such choice does
// nothing here.
void MasterScene::offerChoice(const std::string& product, const std::string& mailId) {
  if (product == "c_nickname") return showNickNameChanger(mailId);
  // There is no way back from it.
  if (product == "c_gender")
    return defaultPopup(
        {}, [this, mailId] { showCharacterEffect(mailId); }, text("P_AskGender"), PopUpUI::YesNo);
  const Goods* goods = findGoods(product);
  if (!goods || !goods->pieces.kind) return;
  showPieceSelect(goods->pieces.kind, goods->pieces.count, goods->pieces.grade, mailId);
}

// Goods with a choice get another message, the one that speaks of mail.
void MasterScene::bought(const std::string& product) {
  const Goods* goods = findGoods(product);
  showPopupConfirm(goods && goods->choice ? "P_BuySuccessMail" : "P_BuySuccess");
  if (product == "c_itemboss") refreshSweepButton();
}

bool MasterScene::openBoxes(const SummonBox& boxes) {
  showSummonBox(boxes);
  return true;
}

void MasterScene::awaitDeliveries() {
  // Set before restorePurchases, so that purchases reported during that call already have a
  // receiver.
  phone()->onPurchase = weakly(this, takePurchase);
  phone()->restorePurchases();
}

// Without an open shop there is no cell to redraw.
void MasterScene::deliveryChanged(const std::string& product) {
  if (shop_) shop_->redrawCell(product);
}

void MasterScene::processInappFinish(const std::string& product) {
  // The shop may have stopped selling it since it was paid for: then there is no price to book.
  ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
  // Only products with a price in money are booked and logged by sell; for the rest, and for
  // unknown ones, the goods are granted and nothing else.
  info && info->moneyType == "money" ? sell(*info) : data()->grantPurchase(product);
  // A restored purchase can arrive while no shop is open.
  if (shop_) shop_->playBuySoundRado();
}

void MasterScene::checkRating() {
  // Requested before the question, since a yes takes the player out of the game to the store.
  data()->requestSaveTileData();
  defaultPopup(
      {}, [] { phone()->openURL(GameConfig::get_MARKET()); }, text("P_Rating"), PopUpUI::YesNo);
}

}  // namespace game
