/*
 * Two popups that lead from the hub into the shop, one to the hearts and one to the package tab.
 * They share no pointer: VipLayer looks for the other popup among the hub's children by the name
 * in kEvent, so EventLayer must be opened under that name to be hidden, shown again or closed with
 * it.
 */
#include "game/shop/Offers.h"

#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr const char* kOffered = "h_forever";
constexpr int kTierOneByOne = 10;
constexpr const char* kEvent = "EventLayer";

}  // namespace

EventLayer::EventLayer(MasterScene* hub) : Screen("Csb/EventLayer.csb"), hub_(hub) {
  const ShopInfo* product = player()->dataShopInfo.findShopInfoData(kOffered);
  root()->find<Text>("Text_Before_2")->setText(storePrice(kTierOneByOne));
  // If the offered product isn't found, the price stays empty instead of a null being read.
  root()->find<Text>("Text_SalePrice_2")->setText(product ? priceText(*product) : "");
  buttons(this, root(), {{"Button_Close", &EventLayer::close}});
  buttons(this, root(), {{"Panel_bg", &EventLayer::goToShop}}, {1, 1, Sound::None});
}

void EventLayer::goToShop() {
  // close() may let go of the last reference, and hub_ is still read after it.
  Ptr<EventLayer> held(this);
  close();
  hub_->GoToBuyHeart();
}

// The offer below waits out of sight until this one has closed.
VipLayer::VipLayer(MasterScene* hub) : Screen("Csb/VipPopup.csb"), hub_(hub) {
  buttons(this, root(),
          {{"Panel_VIP_1/Button_Close", &VipLayer::close}, {"Panel_VIP_1/Button_OK", &VipLayer::goToShop}});
  if (Node* event = hub_->child(kEvent)) event->setVisible(false);
}

void VipLayer::close() {
  if (Node* event = hub_->child(kEvent)) event->setVisible(true);
  Screen::close();
}

void VipLayer::goToShop() {
  Ptr<VipLayer> held(this);
  // Closed before this popup is, because close() would otherwise bring it back into sight on the
  // way to the shop.
  if (auto* event = hub_->child<Screen>(kEvent)) event->close();
  close();
  hub_->GoToShopLayer(kTabPackage);
}

}  // namespace game
