/*
 * Fills the shop's shelves and keeps them up to date. The constructor ties each product to a cell
 * of the layout by renaming that cell, and from then on cells are found by product name. showTab()
 * shows one list, redraws its cells and starts the timer that this tab needs. Each redraw goes
 * through redrawCell(), which reads the player's ShopInfo afresh, so timers, purchases and a new
 * day need only call it or refresh(). Touching a price opens the confirmation.
 */
#include "game/shop/ShopLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

constexpr double kSecond = 1, kMileageSeconds = 0.1;

// The price stands in the middle of its button, or beside the currency's icon.
struct PricePlace {
  float x, width;
};
constexpr PricePlace kAlone{101, 178}, kBesideIcon{121, 126};

const std::vector<Tabs::Tab> kTabs = {{"Button_Tap_1", kTabPackage}, {"Button_Tap_2", kTabGacha},
                                      {"Button_Tap_3", kTabMileage}, {"Button_Tap_4", kTabDia},
                                      {"Button_Tap_5", kTabGold},    {"Button_Tap_6", kTabConsume},
                                      {"Button_Tap_7", kTabHeart}};

std::string listName(int tab) { return format("ListView_Shop_%d", tab); }

}  // namespace

ShopLayer::ShopLayer(MasterScene* hub, int tab)
    : Screen("Csb/ShopLayer.csb", Bars{.above = true}), hub_(hub) {
  sounds()->stopAllEffects();
  sounds()->playBGM(Music::Shop);
  sounds()->playSoundEffect(Sound::VoiceWelcome);
  onPress(root()->find<Widget>("Button_Close"), [this](Widget*) { close(); });

  // Walks the tabs by number, so they must follow each other without a gap from kTabPackage to
  // kTabHeart, and the layout needs a list for each.
  for (int each = kTabPackage; each <= kTabHeart; ++each) {
    int row = 0;
    for (const std::string& product : productsOf(each)) {
      Widget* cell = root()->find<ListView>(listName(each))->find<Widget>(format("Panel_Shop_%d", ++row));
      // The panel's number is lost with this. cellOf() finds the cell by the product's name, so
      // the renaming must come before redrawCell().
      cell->setName(product);
      // The product's name is copied into the handler, because the loop's own string is gone when
      // the button is touched.
      onPress(cell->find<Widget>("Button_Buy"),
              weakly(this, [this, product](Widget*) { showConfirmPopup(product); }));
      redrawCell(product);
    }
  }
  const int first = std::clamp<int>(tab, kTabPackage, kTabHeart);
  tabs_ = make<Tabs>(root(), kTabs, first, bind(this, &ShopLayer::showTab));
  showTab(first);
}

void ShopLayer::showPanel(int tab) { tabs_->choose(std::clamp<int>(tab, kTabPackage, kTabHeart)); }

void ShopLayer::showTab(int tab) {
  for (int each = kTabPackage; each <= kTabHeart; ++each)
    root()->find(listName(each))->setVisible(each == tab);
  // Cells on the other tabs may be out of date meanwhile; they are redrawn when their tab is
  // opened.
  for (const std::string& product : productsOf(tab)) redrawCell(product);

  // Both timers stop first, so that only the open tab has one running and refresh() on the same
  // tab doesn't start a second.
  unschedule("schFreeText");
  unschedule("schMileage");
  // Once a second, since the countdown to the next free box is told in seconds.
  if (tab == kTabGacha) schedule("schFreeText", kSecond, [this](float) { drawFreeBoxes(); });
  if (tab == kTabMileage) schedule("schMileage", kMileageSeconds, [this](float) { drawMileage(); });
  for (const char* part : {"Icon_Mileage", "Bg_Mileage"}) root()->find(part)->setVisible(tab == kTabMileage);
  // Drawn at once, too, without waiting for the first tick. The mark on the second tab's button
  // has to be right whichever tab is open.
  drawMileage();
  drawFreeBoxes();
}

void ShopLayer::refresh() { showTab(tabs_->current()); }

void ShopLayer::close() {
  sounds()->stopAllEffects();
  sounds()->restartBeforeBGM();
  NoticeManager::getInstance()->isNew_Shop();
  Screen::close();
}

void ShopLayer::playBuySoundRado() { sounds()->playThanks(); }

// --- the cells

Widget* ShopLayer::cellOf(const std::string& product) const {
  const Goods* goods = findGoods(product);
  // Null for an unknown product and for goods with tab 0, which lie on no shelf; redrawCell() then
  // does nothing.
  return goods && goods->tab ? root()->find<ListView>(listName(goods->tab))->find<Widget>(product) : nullptr;
}

void ShopLayer::redrawCell(const std::string& product) {
  Widget* cell = cellOf(product);
  ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
  if (cell && info) drawCell(cell, *info);
}

void ShopLayer::drawCell(Widget* cell, ShopInfo& product) {
  // May change the product, which is why it isn't const here. It has to come first, as the limit,
  // the price and the button below all depend on it.
  DataShopInfo::checkResetLimit(&product);
  cell->find<Text>("Text_Name")->setText(productName(product.name));
  // Only some cells have this text, so a missing one is passed over.
  if (auto* gold = cell->child<Text>("Text_Gold"))
    gold->setText(UtilManager::numberWithComma(data()->getShopItemGoldWithIncreaseMap(product.name)));
  int number = 0;
  // Badges count from 1: a badge of 2 shows UI_Sale alone, and 0 shows none.
  for (const char* badge : {"UI_Hot", "UI_Sale", "UI_Open"})
    cell->find(badge)->setVisible(++number == product.badge);
  const std::string limit = limitText(product);
  cell->find("Text_Limit")->setVisible(!limit.empty());
  cell->find<Text>("Text_Limit")->setText(limit);
  drawPrice(cell, product);
}

void ShopLayer::drawPrice(Widget* cell, const ShopInfo& product) {
  const bool free = product.isEnableFree(), onItsWay = phone()->isDelivering(product.name);
  // A product still being delivered is locked like one that is sold out, so it can't be paid for
  // twice meanwhile. Only the wording on the button differs.
  const bool soldOut = onItsWay || isSoldOut(product);
  const bool hasIcon = !free && product.moneyType != "money";
  auto* button = cell->find<Button>("Button_Buy");
  button->setEnabled(!soldOut);
  button->find("Text_Complete")->setVisible(soldOut);
  button->find<Text>("Text_Complete")->setText(text(onItsWay ? "T_Sp_Delivery" : "T_Sp_Finish"));
  auto* icon = button->find<Picture>("Icon_dia");
  icon->setVisible(hasIcon && !soldOut);
  icon->setPicture(purseIcon(product.moneyType));
  auto* cost = button->find<Text>("Text_Cost");
  // Beside an icon the price moves to the right and gets less room, 126 instead of 178.
  const PricePlace& place = hasIcon ? kBesideIcon : kAlone;
  cost->setVisible(!soldOut);
  cost->setX(place.x);
  cost->setArea({place.width, 0});
  cost->setText(free ? kFree : priceText(product));
}

void ShopLayer::drawFreeBoxes() {
  root()
      ->find("Button_Tap_2")
      ->find("UI_Noti")
      ->setVisible(NoticeManager::getInstance()->isNew_Shop_IsFreeGacha());
  // Both cells are redrawn whole, because the moment a box becomes free changes its price and its
  // button as well as the countdown.
  for (const char* box : {"g_rare", "g_normal"}) redrawCell(box);
}

void ShopLayer::drawMileage() {
  root()
      ->find("Bg_Mileage")
      ->find<Text>("Text_Mileage")
      ->setText(UtilManager::numberWithComma(player()->getMileage()));
}

}  // namespace game
