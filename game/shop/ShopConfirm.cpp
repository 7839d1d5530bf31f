/*
 * Shows one product with its price and waits for a yes or a no. Everything is drawn once in the
 * constructor, and the ShopInfo isn't kept, so later changes to it don't show here. Only the
 * callback is stored, and it runs after a yes alone.
 */
#include "game/shop/ShopConfirm.h"

#include "engine/Format.h"
#include "game/core/Texts.h"
#include "game/player/DataShopInfo.h"
#include "game/shop/Products.h"
#include "game/ui/Buttons.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {
constexpr float kPriceBesideIcon = 176;
constexpr float kSmallestInfo = 18;
}  // namespace

ShopConfirm::ShopConfirm(const ShopInfo& product, std::function<void()> buy)
    : Screen("Csb/ShopConfirm.csb", kBarsOfBelow), buy_(std::move(buy)) {
  UtilManager::changeSpriteTexture(root()->find<Sprite>("Icon"), productPicture(product.name));
  root()->find<Text>("Text_Confirm_2")->setText(productName(product.name));
  auto* info = root()->find<Text>("Text_Confirm_3");
  info->setText(productInfo(product.name));
  fitHeight(info, kSmallestInfo);
  const int mileage = product.getMileage();
  for (const char* part : {"Bg_Mileage", "Icon_Mileage"}) root()->find(part)->setVisible(mileage > 0);
  root()->find<Text>("Text_Mileage")->setText(format(text("T_Sp_Mileage"), mileage));
  drawPrice(product);
  buttons(this, root(),
          {{"Button_Yes", &ShopConfirm::confirm},
           {"Button_No", &ShopConfirm::close},
           {"Button_Close", &ShopConfirm::close}});
}

void ShopConfirm::drawPrice(const ShopInfo& product) {
  const std::string purse = purseIcon(product.moneyType);
  auto* price = root()->find<Text>("Text_Price");
  price->setText(product.isEnableFree() ? text("FREE") : priceText(product));
  // Without an icon the price stays where the layout has put it.
  if (purse.empty() || product.isEnableFree()) return;
  auto* icon = root()->find<Picture>("Icon_Price");
  icon->setPicture(purse);
  icon->setVisible(true);
  price->setX(kPriceBesideIcon);
  // The icon's place follows the width of the written price, so it must come after setText: with
  // 60 of ink and an icon 40 wide, x is 176 - 30 - 28 = 118.
  icon->setX(kPriceBesideIcon - price->label()->inkBox().width / 2 - icon->size().width * 0.7f);
}

// The question is gone before anything else opens.
void ShopConfirm::confirm() {
  // close() may drop the last reference to this popup, and buy_ is one of its members.
  Ptr<ShopConfirm> held(this);
  close();
  buy_();
}

}  // namespace game
