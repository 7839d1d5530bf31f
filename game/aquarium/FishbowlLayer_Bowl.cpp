/*
 * Draws one cell for each bowl and sells the next level of it. A press leads to isBuyProcess,
 * which has the hub ask the player and hands it processBuy as what to do on consent; that pays,
 * raises the level, saves and redraws. Nothing about a price is kept in between: the cell, the
 * question and the payment each work it out anew from the level that the bowl has then.
 */
#include "game/aquarium/FishbowlLayer_Bowl.h"

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr int kOpensNext = 5;  // the level

// By the level that a bowl has. Those from `diaFrom` on cost dia.
struct Prices {
  Purse purse;
  int diaFrom;
  // Indexed by the level before the purchase: entry 0 buys level 1, and the last entry buys the
  // top level.
  int amounts[kBowlLevels];
};
// The first bowl goes from level 4 to 5 for 25000 gold, and from 5 to 6 for 150 dia. A `diaFrom`
// of 0 means dia from the start; one above kBowlLevels is out of reach, so that bowl stays with
// its own purse.
constexpr Prices BowlExpansionCost[kBowls] = {
    {Purse::Gold, 5, {0, 2500, 6250, 12500, 25000, 150, 250, 350, 450, 900}},
    {Purse::Gold, 4, {100000, 150000, 200000, 300000, 500, 750, 1000, 1500, 2000, 3000}},
    {Purse::Dia, 0, {1000, 1250, 1500, 1750, 2000, 2250, 2500, 3000, 3500, 5000}},
    {Purse::TStone, kBowlLevels + 1, {300, 350, 400, 450, 500, 550, 600, 700, 800, 1000}}};

// The button for each purse, and the price on it.
struct Way {
  Purse purse;
  const char *button, *price;
};
constexpr Way kWays[] = {{Purse::Gold, "Button_Buy_1_gold", "Text_cost_1_gold"},
                         {Purse::Dia, "Button_Buy_1_dia", "Text_cost_1_dia"},
                         {Purse::TStone, "Button_Buy_1_tovel", "Text_cost_1_tovel"}};

std::string title(int bowl) {
  const int level = bowlOf(bowl).level;
  const std::string name = text(format("Bowl%d", bowl));
  if (level >= kBowlLevels) return name + " " + text("levelmax");
  return level > 0 ? name + " " + format(text("level"), level) : name;
}

}  // namespace

FishbowlLayer_Bowl::FishbowlLayer_Bowl(MasterScene* hub)
    : Screen("Csb/FishbowlLayer_Fishbowl.csb"), hub_(hub) {
  phone()->igawRetention("FishBowl", "Bowl");
  root()->find<Text>("Text_Title")->setText(text("T_Main_Bowl"));
  buttons(this, root(), {{"Button_Close", &FishbowlLayer_Bowl::close}});
  for (int bowl = 1; bowl <= kBowls; ++bowl) initCell(bowl);
}

FishbowlLayer_Bowl::Price FishbowlLayer_Bowl::getBuyCost(int bowl) {
  // Bowls count from 1, the table from 0. At the top level there is no entry left, so the amount
  // is 0 instead of a read past the end.
  const Prices& prices = BowlExpansionCost[bowl - 1];
  const int level = bowlOf(bowl).level;
  return {level >= prices.diaFrom ? Purse::Dia : prices.purse,
          level < kBowlLevels ? prices.amounts[level] : 0};
}

void FishbowlLayer_Bowl::initCell(int bowl) {
  auto* cell = root()->find<Widget>(format("Panel_Ship_%d", bowl));
  const int level = bowlOf(bowl).level;
  // The first bowl has none before it and is never locked. Bowl 3 is locked while bowl 2 is at
  // level 4, but a bowl at its own top level shows no lock whatever the one before has.
  const bool locked = bowl > 1 && bowlOf(bowl - 1).level < kOpensNext && level < kBowlLevels;
  cell->find<Text>("Text_Name_1")->setText(title(bowl));
  cell->find<Text>("Text_Option_1")
      ->setText(format(text("bowlFishMax"), player()->getMaxSizeInBowl(bowl, level)) + "\n" +
                format(text("bowlGoldMax"),
                       UtilManager::numberWithDelimiterChar(player()->getMaxGoldInBowl(bowl, level))));
  for (const char* part : {"Bg_Ship_Black", "bg_goal_1", "Text_goal_1"}) cell->find(part)->setVisible(locked);
  if (locked)
    cell->find<Text>("Text_goal_1")
        ->setText(format(text("T_FB_NeedLevel"), text(format("Bowl%d", bowl - 1))));

  const Price price = getBuyCost(bowl);
  for (const Way& way : kWays) {
    auto* button = cell->find<Button>(way.button);
    // One of the three buttons is seen. It can change with a purchase: when the second bowl
    // reaches level 4, gold gives way to dia.
    button->setVisible(way.purse == price.purse);
    button->setEnabled(!locked && level < kBowlLevels);
    onPress(button, [this, bowl](Widget*) { isBuyProcess(bowl); });
    // The amount is 0 at the top level as well, so that case has to be tested before the free one.
    button->find<Text>(way.price)->setText(level >= kBowlLevels ? text("levelmax")
                                           : price.amount == 0  ? text("FREE")
                                                                : UtilManager::numberWithComma(price.amount));
  }
}

void FishbowlLayer_Bowl::isBuyProcess(int bowl) {
  const Price price = getBuyCost(bowl);
  hub_->askToBuy(price.purse, price.amount, text("P_IsBuy"),
                 bind(this, &FishbowlLayer_Bowl::processBuy, bowl));
}

void FishbowlLayer_Bowl::processBuy(int number) {
  StructBowl* bowl = ownBowl(number);
  // The level is looked at again, as it may have changed while the question was open.
  if (!bowl || bowl->level >= kBowlLevels) return;
  // Must be read before the level rises: from level 1 the first bowl costs 2500, but after the
  // increment this would give 6250.
  const Price price = getBuyCost(number);
  data()->pay(price.purse, price.amount, kSaveNow);
  ++bowl->level;
  if (number > 1 && bowl->level == 1) achievements()->addAchieveCount("BowlOpen", 1, kSaveNow);
  data()->requestSaveBowlData(number, false);
  initCell(number);
  // Whether the next bowl is locked depends on the level that has just risen.
  if (number < kBowls) initCell(number + 1);
}

void FishbowlLayer_Bowl::freeBowl() {
  StructBowl* first = ownBowl(1);
  // A second call changes nothing, and a first bowl that has a level keeps it.
  if (!first || first->level > 0) return;
  first->level = 1;
  data()->requestSaveBowlData(1, false);
  initCell(1);
}

}  // namespace game
