/*
 * Shows the ships as numbered cards, sells or builds them, and sets the one that is sailed. gate()
 * holds back a ship until the ship before it is owned and its land is cleared; initCell() draws
 * that state and processBuy() tests it again. touchBuy() branches by how a ship is won: a gacha
 * ship leads to the gacha, a mixed one goes through a popup and makeShip(), the others through a
 * question, and the last two meet in processBuy(). A ship just won is sailed at once. Since one
 * change touches several cards and the speed, buying and selecting both end in refresh().
 */
#include "game/companions/ShipLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/companions/AwakeLayer.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kPopupZ = 103;
constexpr int kFirstLandGate = 2;  // a ship that names an earlier land needs none
constexpr Vec2 kSailedPlace{0.14f, 0}, kPricePlace{224, 34}, kWordsPlace{131, 34};

// The buy button by how a ship is won. Those without a price tell what to do.
struct Way {
  std::string_view moneyType;
  const char* picture;
  const char* words;  // null: the price
  Color outline;
};
constexpr Way kWays[] = {{"gold", "Btn_Buygold.png", nullptr, {62, 108, 9}},
                         {"dia", "Btn_BuyDia.png", nullptr, {0, 99, 133}},
                         {"TStone", "Btn_BuyTovelstone.png", nullptr, {98, 0, 98}},
                         {"gacha", "Btn_BuyGacha.png", "T_Up_Gacha", {96, 14, 44}},
                         {"mix", "Btn_MakeShip.png", "T_Sh_Mix", {96, 14, 44}}};

const std::vector<ObjEquip>& ships() { return player()->dataEquip.lists[kEquipShip]; }
// Ships are numbered from 1 as on their panels, while the lists and wear() count slots from 0.
const ObjEquip& shipOf(int number) { return ships()[number - 1]; }
int& stateOf(int number) { return player()->equip(kEquipShip)[number - 1]; }
// The shorter of the two lists, so that shipOf() and stateOf() both stay in range.
int count() { return static_cast<int>(std::min(ships().size(), player()->equip(kEquipShip).size())); }

// Null for a moneyType without a way; such a ship keeps the layout's button, and a press on it
// does nothing.
const Way* wayOf(const ObjEquip& ship) {
  const Way* way = std::find_if(std::begin(kWays), std::end(kWays),
                                [&](const Way& one) { return one.moneyType == ship.moneyType; });
  return way == std::end(kWays) ? nullptr : way;
}

// Both conditions while one of them isn't met, also the one that is; empty when nothing is missing.
std::string gate(int number) {
  const int land = shipOf(number).levelLimit;
  const bool landMissing = land >= kFirstLandGate && data()->isMapState(land) < kMapCleared;
  // The first ship has nothing before it, and asking for its predecessor would read slot -1.
  const bool shipMissing = number > 1 && stateOf(number - 1) == kEquipNone;
  if (!landMissing && !shipMissing) return "";
  const std::string before = text("T_Sp_NeedPrePurchase");
  // Ship 4 with a land limit of 3 and ship 3 not owned gives two lines, the second naming land 3.
  // A limit of 1 or less leaves only the first.
  return land < kFirstLandGate ? before : before + "\n" + format(text("T_Up_NeedStage"), land);
}

void dressBuyButton(Widget* cell, const ObjEquip& ship) {
  const Way* way = wayOf(ship);
  if (!way) return;
  auto* button = cell->find<Button>("Button_Buy_1_gold");
  auto* words = button->find<Text>("Text_cost_1_gold");
  UtilManager::changeButtonTexture(button, way->picture, way->picture, way->picture);
  words->setText(way->words ? text(way->words) : UtilManager::numberWithComma(ship.getMoney()));
  words->setOutline(way->outline, 2);
  // A price is held at its right edge and words at their middle, so anchor, alignment and place
  // must change together.
  words->setAnchor({way->words ? 0.5f : 1, 0.5f});
  words->setAlign(way->words ? Align::Center : Align::Right, VAlign::Top);
  words->setPosition(way->words ? kWordsPlace : kPricePlace);
}

}  // namespace

ShipLayer::ShipLayer(MainScene* lobby)
    : Screen("Csb/ShipLayer.csb", Bars{.material = Bars::Blueprints}), hub_(lobby->hub()) {
  buttons(this, root(), {{"Button_Close", &ShipLayer::close}});
  refresh();
  auto* list = root()->find<ListView>("ListView_Ship");
  // wornSlot() counts from 0 and the panels from 1: slot 2 brings Panel_Ship_3 into view.
  list->jumpToItem(format("Panel_Ship_%d", player()->wornSlot(kEquipShip) + 1), kSailedPlace, {0.5f, 0.5f});
}

void ShipLayer::close() {
  NoticeManager::getInstance()->isNew_Ship();
  data()->requestSaveUserData();
  data()->requestSaveEquipData("ship", false);
  Screen::close();
}

void ShipLayer::refresh() {
  for (int number = 1; number <= count(); ++number) initCell(number);
  drawSpeed();
}

void ShipLayer::drawSpeed() {
  // Has to come before the reading, so that a ship changed a moment ago counts in the speed.
  stats()->resetValue();
  root()->find<Text>("Text_Speed")->setText(format("%.1f%%", stats()->getSpeedPercent()));
}

void ShipLayer::initCell(int number) {
  auto* cell = root()->find<Widget>(format("Panel_Ship_%d", number));
  const ObjEquip& ship = shipOf(number);
  const int state = stateOf(number);
  const bool sailed = state == kEquipWorn;
  const std::string missing = gate(number);  // locks also a ship that she owns
  cell->find<Text>("Text_Name_1")->setText(text(ship.name));
  cell->find<Text>("Text_Option_1")
      ->setText(number == 1 ? text("Ship_1_op") : UtilManager::setTextOption(ship.getNowOption()));
  UtilManager::changeImageViewTexture(cell->find<Picture>("Cell"),
                                      sailed ? "Berth_Card_On.png" : "Berth_Card.png");
  for (const char* part : {"Bg_Ship_Black", "bg_goal_1", "Text_goal_1"})
    cell->find(part)->setVisible(!missing.empty());
  cell->find<Text>("Text_goal_1")->setText(missing);

  auto* buy = cell->find<Button>("Button_Buy_1_gold");
  dressBuyButton(cell, ship);
  // An owned ship whose gate is shut still shows this button, disabled. The select button takes
  // exactly the opposite visibility, so one of the two is shown.
  buy->setVisible(state == kEquipNone || !missing.empty());
  buy->setEnabled(missing.empty());
  onPress(buy, [this, number](Widget*) { touchBuy(number); });

  auto* select = cell->find<Button>("Button_Select_1");
  const char* look = sailed ? "Btn_Ship_Worn.png" : "Btn_Ship_Use.png";
  UtilManager::changeButtonTexture(select, look, look, look);
  select->setVisible(!buy->visible());
  select->find("Text_select_0")->setVisible(!sailed);
  select->find("Text_select_1")->setVisible(sailed);
  onPress(select, [this, number](Widget*) { processSelect(number); });
}

// --- to have one

void ShipLayer::touchBuy(int number) {
  const ObjEquip& ship = shipOf(number);
  const Way* way = wayOf(ship);
  if (!way) return;
  if (way->moneyType == "gacha")
    return hub_->defaultPopup({}, bind(hub_, &MasterScene::GoToBuyGacha), text("T_Up_IsBuyGacha"),
                              PopUpUI::YesNo);
  if (way->moneyType == "mix") {
    if (!has("AwakeLayer"))
      AwakeLayer::shipMake(ship, bind(this, &ShipLayer::makeShip, number))
          ->openOn(this, kPopupZ, "AwakeLayer");
    return;
  }
  // Only gold, dia and TStone get here: gacha and mix name no purse for toPurse() and have left
  // above.
  hub_->askToBuy(toPurse(ship.moneyType), ship.getMoney(),
                 weakly(this, [this, number] { processBuy(number); }));
}

void ShipLayer::makeShip(int number) {
  if (processBuy(number)) hub_->showShipEffect(std::to_string(number));
}

// False when something is missing after all.
bool ShipLayer::processBuy(int number) {
  const ObjEquip& ship = shipOf(number);
  // Asked again because the answer may come late or twice: after the first purchase the state is
  // no longer kEquipNone, and nothing is paid a second time.
  if (stateOf(number) != kEquipNone || !gate(number).empty()) return false;
  LogLine line;
  line.balances().add("ship", ship.name);
  if (ship.moneyType == "mix") {
    const ShipCost* cost = shipCost(ship.index);
    const int blueprints = player()->getItem("ship");
    // All four parts are tested before the first payment, so a shortage leaves every purse
    // untouched.
    if (!cost || player()->getGold() < cost->gold || player()->getTStone() < cost->tstone ||
        player()->getDia() < cost->dia || blueprints < cost->blueprints)
      return false;
    line.add("pre_gold", data()->pay(Purse::Gold, cost->gold, kSaveLater));
    line.add("pre_dia", data()->pay(Purse::Dia, cost->dia, kSaveLater));
    line.add("pre_tstone", data()->pay(Purse::TStone, cost->tstone, kSaveLater));
    data()->requestSaveUserData();
    line.add("item_ship", blueprints);
    data()->addItem("ship", -static_cast<int>(cost->blueprints));
    line.add("pre_item_ship", player()->getItem("ship"));
  } else {
    line.add("pre_" + ship.moneyType, data()->pay(toPurse(ship.moneyType), ship.getMoney(), kSaveLater));
  }
  player()->wear(kEquipShip, number - 1);
  data()->requestSaveUserData();
  data()->requestSaveEquipData("ship", false);
  achievements()->addAchieveCount("Ship", 1, kSaveNow);
  line.send("BuyShip");
  sounds()->playSoundEffect(Sound::Buy);
  // Redraws all cards: the ship worn until now loses its mark, and this purchase can open the gate
  // of the next one.
  refresh();
  return true;
}

// --- to sail one

void ShipLayer::processSelect(int number) {
  // A ship already sailed or not owned is ignored, so nothing is saved for it.
  if (stateOf(number) != kEquipOwned) return;
  player()->wear(kEquipShip, number - 1);
  data()->requestSaveEquipData("ship", false);
  refresh();
}

}  // namespace game
