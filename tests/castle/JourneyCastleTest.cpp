/*
 * Plays the castle island by tapping named buttons, plots and buildings, then compares the
 * player's data with what is on screen. A test enters with sections of a save in JSON, and again()
 * settles and enters without any, so what still holds afterwards was kept. The plot at column 21
 * and row 15 is Target[21,15] while it is on offer and Build[21,15] once something stands there.
 * The same two numbers appear as IX and IY in a save, which ties the JSON to the taps.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Format.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileCastleLayer.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr const char* kDeco = "Target[21,15]";

class JourneyCastle : public InHub {
 protected:
  // Leaves the island at the zoom that two taps on the scale button give. Tests that want the
  // whole island tap it twice more.
  static void open(const std::string& sections = {}) {
    enter(sections);
    tap("Button_Castle");
    tap("Button_ScaleMap");
    tap("Button_ScaleMap");
  }
  static TileCastleLayer* island() { return dynamic_cast<TileCastleLayer*>(hub()->find("TileCastle")); }
  static ObjBuild& kind(const char* name) { return *player()->dataBuild.getBuildPage(name); }
  // What a building makes in a period, at the level that it has.
  static int makes(const char* name) {
    // The number stands behind the colon: an option ending in ":120" gives 120. Without a colon,
    // find returns npos, npos + 1 wraps to 0, and stoi reads the string from its start.
    const std::string option = kind(name).getOption(-1);
    return std::stoi(option.substr(option.find(':') + 1));
  }
  static void tapOn(const std::string& thing) {
    // The box is read after the first pause, so whatever moves in those 0.3 seconds doesn't spoil
    // the point. It lies 40 units in from the box's x and y, not at its centre.
    step(0.3);
    const Rect box = hub()->find(thing)->canvasBox();
    driver().tapAt({box.x + 40, box.y + 40});
    step(0.3);
  }
  // As whoever closes the game and opens it the next moment.
  static void again() {
    settle();
    open();
  }
};

// The operator allows four of them by now.
TEST_F(JourneyCastle, WhatWasBoughtStaysHoweverFewThereMayBe) {
  // A 1 in Set is a plant that is owned but not placed, and a 0 is none: six ones and a zero make
  // 6. The second pass looks again after a restart, where loading might cut the number down to the
  // limit.
  open(R"("player": {"gold": 10000, "level": 20},
          "build": {"Daisy": {"Lv": 1, "Set": [1, 1, 0, 1, 1, 1, 1], "IX": [], "IY": [], "Time": []}})");
  for (int start = 0; start < 2; ++start) {
    EXPECT_EQ(kind("Daisy").getTotalBuyCount(), 6);
    EXPECT_FALSE(kind("Daisy").enableBuy());
    again();
  }
}

TEST_F(JourneyCastle, WhereAllArePlacedATouchDoesNothing) {
  // A 2 in Set is a placed one, with its plot in IX and IY at the same index. Four of them leave
  // nothing in the stock, so there is nothing to select.
  open(R"("player": {"gold": 10000, "level": 20},
          "build": {"Daisy": {"Lv": 1, "Set": [2, 2, 2, 2], "IX": [3, 4, 5, 6], "IY": [3, 3, 3, 3], "Time": []}})");
  ASSERT_EQ(kind("Daisy").getNotInstallCount(), 0);
  tap("Button_Place");
  tapOn(kDeco);
  const Node* placed = nullptr;
  // The row of the Daisy isn't written down here, so the first select button seen in rows 1 to 9
  // is taken.
  for (int row = 1; row <= 9 && !placed; ++row) {
    const std::string name = format("Panel_Building_%d/Button_Select", row);
    if (const Node* button = driver().see(name)) placed = button;
  }
  ASSERT_TRUE(placed);
  driver().tapAt(placed->canvasBox().centre());
  step(0.3);
  EXPECT_EQ(words("Text_Title"), text("T_SNS_Deco")) << "it stays open";
  driver().back();
  EXPECT_TRUE(driver().until([] { return hub()->mainScene() != nullptr; }, 1))
      << "the list goes with the castle";
}

TEST_F(JourneyCastle, ABuildingIsBoughtPaysGrowsAndIsPutAway) {
  open(R"("player": {"gold": 10000, "level": 20})");
  EXPECT_TRUE(hub()->has("Build[22,11]")) << "everybody has a castle";
  EXPECT_FALSE(hub()->find(kDeco)->visible());
  tap("Button_Place");
  tapOn(kDeco);
  EXPECT_EQ(words("Text_Title"), text("T_SNS_Deco"));
  tap("Panel_Building_1/Button_Buy_gold");
  EXPECT_TRUE(driver().until([] { return driver().shows("Button_YES"); }));
  tap("Button_YES");
  tap("Button_OK");
  EXPECT_TRUE(hub()->has("Build[21,15]"));
  EXPECT_FALSE(hub()->find(kDeco)->visible()) << "taken";
  again();
  EXPECT_TRUE(hub()->has("Build[21,15]"));

  // Back into the stock, and out of it again.
  tap("Button_Place");
  tapOn("Build[22,11]");
  EXPECT_FALSE(driver().shows("m_Inven")) << "the castle itself stays";
  tapOn("Build[21,15]");
  // The place of the button is noted while it still shows, because the later tap has to hit the
  // bare spot. With the 0.3 seconds at the end of tapOn it comes about 3.15 seconds after the
  // building was touched.
  const Vec2 store = driver().see("m_Inven")->canvasBox().centre();
  step(2.85);
  driver().tapAt(store);
  step(1);
  EXPECT_TRUE(hub()->has("Build[21,15]")) << "nobody sees the button any more";
  tapOn("Build[21,15]");
  tap("m_Inven");
  EXPECT_TRUE(driver().until([] { return !hub()->has("Build[21,15]"); }));
  again();
  EXPECT_FALSE(hub()->has("Build[21,15]"));
  // What comes out of the stock is free, so the gold noted here must be the same after
  // Button_Select.
  const int64_t gold = player()->getGold();
  tap("Button_Place");
  tapOn(kDeco);
  tap("Panel_Building_1/Button_Select");
  EXPECT_TRUE(hub()->has("Build[21,15]"));
  EXPECT_EQ(player()->getGold(), gold);

  // One for dia, in its place.
  player()->setLevel(200);
  // She gets exactly the price in dia. A rest of 0 with the gold unchanged proves which coin paid,
  // although the button is named for gold.
  player()->setDia(kind("Camellia").getMoneyAmountInt(0));
  tapOn("Build[21,15]");
  tap("m_Inven");
  step(1);
  tapOn(kDeco);
  hub()->find<ListView>("ListView_Building")->jumpToItem("Panel_Building_9");
  tap("Panel_Building_9/Button_Buy_gold");
  tap("Button_YES");
  EXPECT_EQ(kind("Camellia").getTotalBuyCount(), 1);
  EXPECT_EQ(player()->getDia(), 0);
  EXPECT_EQ(player()->getGold(), gold);
}

TEST_F(JourneyCastle, AnImpatientBuyerGetsOnePlantOnItsPlot) {
  open(R"("player": {"gold": 10000, "level": 20})");
  // Counts what was bought over all kinds of size 1, so a second plant shows up whichever kind it
  // is.
  const auto plants = [] {
    int count = 0;
    for (const ObjBuild& each : player()->dataBuild.buildings)
      count += each.size == 1 ? each.getTotalBuyCount() : 0;
    return count;
  };
  tap("Button_Place");
  tapOn(kDeco);
  tapTwice("Panel_Building_1/Button_Buy_gold");
  answerAll();
  EXPECT_EQ(plants(), 1);
  // The gold is checked too: 10000 less the price of one tree rules out a double payment for a
  // single plant.
  EXPECT_EQ(player()->getGold(), 10000 - kind("JustTree").getMoneyAmountInt(0));
}

TEST_F(JourneyCastle, OfTwoOnOnePlotOneGoesBackIntoTheStock) {
  // Both entries claim column 21, row 15. Loading leaves one there and counts the other as not
  // installed, so 1 waits in the stock while 2 are still owned.
  open(R"("build": {"Daisy": {"Lv": 1, "Set": [2, 2], "IX": [21, 21], "IY": [15, 15], "Time": []}})");
  EXPECT_EQ(kind("Daisy").getNotInstallCount(), 1);
  EXPECT_EQ(kind("Daisy").getTotalBuyCount(), 2);
}

TEST_F(JourneyCastle, AQuestionIsAnsweredAfterAnotherAppWasLookedAt) {
  open(R"("player": {"gold": 10000, "level": 20})");
  tap("Button_Place");
  tapOn(kDeco);
  tap("Panel_Building_1/Button_Buy_gold");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_YES"); }));
  // The question is open at this moment, and its YES must still buy and build after the return.
  journey_->toBackground();
  journey_->toForeground();
  tap("Button_YES");
  tap("Button_OK");
  EXPECT_TRUE(hub()->has("Build[21,15]"));
}

TEST_F(JourneyCastle, AWalkGoesOnWhileAnotherAppIsLookedAt) {
  open("");
  driver().tapAt(island()->map()->toCanvas(island()->IndexToPosition(Tile{20, 13})));
  step(0.2);
  ASSERT_TRUE(player()->dataBuild.trip.move);
  journey_->toBackground();
  // An hour is far longer than the walk, so on her return she must stand at the goal with the trip
  // ended, though no step was watched.
  journey_->pass(3600);
  journey_->toForeground();
  step(0.3);
  EXPECT_FALSE(player()->dataBuild.trip.move);
  EXPECT_EQ(island()->avatar()->getPosIndex(), (Tile{20, 13}));
}

TEST_F(JourneyCastle, ASpeedBoostThatComesOrGoesMeanwhileTakesHerOn) {
  open("");
  const auto boost = [](int seconds) { player()->dailyRecord->BMove = seconds; };
  // The first walk gains the boost while the app is away, the second loses it. If the whole walk
  // were reckoned anew at the slower speed, she would be set back behind the point where she was
  // seen, and the distance left would grow.
  for (const auto& [goal, before, after] : {std::tuple{Tile{20, 13}, 0, 3600}, {Tile{25, 13}, 3600, 0}}) {
    const Vec2 there = island()->IndexToPosition(goal);
    const auto left = [&] { return island()->avatar()->position().distance(there); };
    boost(before);
    driver().tapAt(island()->map()->toCanvas(there));
    step(1.5);
    const float whenSheLeft = left();
    boost(after);
    journey_->toBackground();
    journey_->toForeground();
    EXPECT_LT(left(), whenSheLeft);
    EXPECT_TRUE(driver().until([] { return !player()->dataBuild.trip.move; }, 10));
    EXPECT_EQ(left(), 0);
  }
}

TEST_F(JourneyCastle, TheButtonsOnlyLeaveWhoLooksOn) {
  constexpr double kLong = 8;
  const auto there = [] { return driver().shows("Button_ExitMap"); };
  open(R"("player": {"gold": 125000})");
  // The button's centre is kept while it shows, since call() has to touch the same spot once the
  // buttons are hidden.
  const Vec2 button = driver().see("Button_Effect")->canvasBox().centre();
  const auto call = [&] {
    driver().tapAt(button);
    step(1);
    return there();
  };
  step(kLong);
  EXPECT_FALSE(there());
  EXPECT_TRUE(call());

  // The gold given above is just the price of the first cloud. The question outlasts the eight
  // seconds, and answering it must not bring the buttons back; a touch on the island does.
  for (int i = 0; i < 2; ++i) tap("Button_ScaleMap");
  tap("Cloud_3");
  step(kLong);
  tap("Button_YES");
  step(1);
  EXPECT_FALSE(there()) << "only the island calls them";
  EXPECT_TRUE(call());
  tap("Button_Chat");
  step(kLong);
  EXPECT_TRUE(driver().shows("TextField_Chat"));
}

TEST_F(JourneyCastle, TheCastlesArrowIsSeenAsTheIslandOpens) {
  // Enters by hand because open() would change the zoom, and this is about the island as it first
  // appears.
  enter();
  tap("Button_Castle");
  tapOn("Build[22,11]");
  EXPECT_TRUE(driver().shows("m_Upgrade")) << driver().why();
}

TEST_F(JourneyCastle, OnTheWholeIslandABuildingsButtonsAreLargeEnoughForAFinger) {
  open("");
  for (int i = 0; i < 2; ++i) tap("Button_ScaleMap");
  tapOn("Build[22,11]");
  EXPECT_GT(driver().see("m_Upgrade")->canvasBox().width, 40);
}

TEST_F(JourneyCastle, WhatIsMadeInANightIsPaidOnce) {
  open(
      R"("player": {"gold": 0}, "build": {"M_Windmill": {"Lv": 3, "Set": [2], "IX": [23], "IY": [18], "Time": [0]}})");
  // With a Time of 0 the work has only begun and the tap pays nothing. The 1 used in the next test
  // is long due and pays at once.
  tapOn("Build[23,18]");
  EXPECT_EQ(player()->getGold(), 0) << "just begun";
  driver().back();
  settle();
  pass(8 * 3600);
  again();
  tapOn("Build[23,18]");
  const int made = makes("M_Windmill");
  EXPECT_EQ(player()->getGold(), made) << "one hour's, however many passed";
  tap("Button_OK");
  tapOn("Build[23,18]");
  EXPECT_EQ(player()->getGold(), made);
  // A restart between two taps shows that the payment was stored and not just remembered on
  // screen.
  again();
  tapOn("Build[23,18]");
  EXPECT_EQ(player()->getGold(), made);

  tap("m_Upgrade");
  EXPECT_EQ(words("Text_NextLv"), "→ Lv.4");
  tap("Button_Upgrade");
  EXPECT_TRUE(asks("P_NoGold"));
}

TEST_F(JourneyCastle, EachBuildingPaysInItsOwnCoin) {
  open(R"("player": {"gold": 0, "dia": 0, "tovel": 0, "dark": 0}, "build": {
      "D_Fountain": {"Lv": 1, "Set": [2], "IX": [23], "IY": [18], "Time": [1]},
      "Quorvel": {"Lv": 2, "Set": [2], "IX": [18], "IY": [11], "Time": [1]},
      "F_Temple": {"Lv": 3, "Set": [2], "IX": [18], "IY": [18], "Time": [1]}})");
  for (const char* building : {"Build[23,18]", "Build[18,11]", "Build[18,18]"}) {
    tapOn(building);
    tap("Button_OK");
  }
  EXPECT_EQ(player()->getDia(), makes("D_Fountain"));
  EXPECT_EQ(player()->getTStone(), makes("Quorvel"));
  EXPECT_EQ(player()->getDStone(), makes("F_Temple"));
  EXPECT_EQ(player()->getGold(), 0);
}

TEST_F(JourneyCastle, AnImprovementIsPaidForAndPaysMore) {
  open(R"("player": {"level": 20})");
  // Index 1 is the price of building it and 2 that of the step to level 2. The 7 on top makes each
  // payment exact: more + 7 is left after the first and 7 after the second.
  const int price = kind("M_Windmill").getMoneyAmountInt(1), more = kind("M_Windmill").getMoneyAmountInt(2);
  player()->setGold(price + more + 7);
  tap("Button_Place");
  tapOn("Target[23,18]");
  tap("Panel_Building_3/Button_Buy_gold");
  tap("Button_YES");
  tap("Button_OK");
  tap("Button_Complete");
  EXPECT_EQ(player()->getGold(), more + 7);
  tapOn("Build[23,18]");
  tap("m_Upgrade");
  tap("Button_Upgrade");
  tap("Button_YES");
  step(0.5);
  EXPECT_EQ(words("Text_NextLv"), "→ Lv.3");
  EXPECT_EQ(player()->getGold(), 7);
  tap("Button_Upgrade");
  EXPECT_TRUE(asks("P_NoGold"));

  again();
  EXPECT_EQ(kind("M_Windmill").level, 2);
  EXPECT_EQ(player()->getGold(), 7);
  pass(8 * 3600);
  again();
  tapOn("Build[23,18]");
  // Here makes() reads the option at level 2, so the night has to pay by the new level.
  EXPECT_EQ(player()->getGold(), 7 + makes("M_Windmill"));
}

TEST_F(JourneyCastle, LandUnderCloudsOpensAndIsWalkedTo) {
  // Cloud_3 costs 125000 as the first and Cloud_1 costs 250000 as the second, which together use
  // up the 375000. The 5 below fits one bit for each open cloud: 4 for the third and 1 for the
  // first.
  open(R"("player": {"gold": 375000})");
  for (int i = 0; i < 2; ++i) tap("Button_ScaleMap");
  tap("Cloud_3");
  tap("Button_YES");
  EXPECT_EQ(player()->getGold(), 250000);
  tap("Cloud_1");
  tap("Button_YES");
  EXPECT_EQ(player()->getGold(), 0);
  EXPECT_EQ(player()->dataBuild.cloud, 5);
  tap("Cloud_2");
  EXPECT_TRUE(asks("P_NoGold"));
  driver().back();

  // Answers whether a trip is under way one second after the tap. A false also means that an
  // earlier walk isn't going on, which is why the third call sets out again.
  auto walkTo = [](Tile tile) {
    driver().tapAt(island()->map()->toCanvas(island()->IndexToPosition(tile)));
    step(1);
    return player()->dataBuild.trip.move;
  };
  EXPECT_TRUE(walkTo({20, 21}));
  EXPECT_FALSE(walkTo(island()->map()->layer("Cloud_2")->tiles().front())) << "nobody knows the way";
  EXPECT_TRUE(walkTo({20, 21}));
  again();
  EXPECT_TRUE(player()->dataBuild.trip.move) << "it walks on";
  tap("Button_DirectMove");
  step(3);
  EXPECT_EQ(island()->avatar()->getPosIndex(), (Tile{20, 21}));
  EXPECT_EQ(player()->dataBuild.cloud, 5);
}

}  // namespace
}  // namespace game
