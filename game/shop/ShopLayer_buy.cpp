// Buying. Price and goods change in the same frame, so that they are saved together.
#include "game/core/NativeManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/shop/ShopConfirm.h"
#include "game/shop/ShopLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"

namespace game {

void ShopLayer::showConfirmPopup(const std::string& product) {
  const ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
  if (!info) return;
  make<ShopConfirm>(*info, weakly(this, [this, product] {
    removeProduct(product);
  }))->openOn(hub_, HubLayerZ::Effects, "ShopConfirm");
}

// What is sold for real money is delivered by the phone's store, once it has been paid.
void ShopLayer::removeProduct(const std::string& product) {
  ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
  DataShopInfo::checkResetLimit(info);
  if (!info || isSoldOut(*info)) return;
  if (info->moneyType == "money") {
    if (!phone()->isDelivering(product)) phone()->buyProduct(product, productName(product), priceText(*info));
    return;
  }

  LogLine line;
  line.add("item", product).balances();
  if (pay(*info, line)) {
    data()->shopItemApplication(product);
    data()->requestSaveShopData();
    redrawCell(product);
    playBuySoundRado();
  }
  line.send("BuyItem");
}

// Counts the purchase, too.
bool ShopLayer::pay(ShopInfo& product, LogLine& line) {
  if (product.isEnableFree()) return product.buyProcess(true);
  const int64_t price = static_cast<int64_t>(product.getMoneyAmount());
  const Purse purse = toPurse(product.moneyType);
  if (!hub_->canPay(purse, price)) return false;
  line.add("pre_" + product.moneyType, data()->pay(purse, price, kSaveLater));
  return product.buyProcess(false);
}

}  // namespace game
