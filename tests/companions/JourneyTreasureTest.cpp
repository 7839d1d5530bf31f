/*
 * Plays the treasure screen: summoning from pieces, levelling up with gold, the marks on the tabs,
 * long effect texts and the way to the shop and back. Each test goes through open, which enters
 * the hub with the given gold and treasures, replaces the costs with simple ones and opens the
 * screen. Expected numbers therefore follow from the test itself and not from the game's tables.
 * The first test goes on into a stage to see that the health gained reaches the player there.
 */
#include <gtest/gtest.h>

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/player/StatsManager.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/sync/AchManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyTreasure : public InHub {
 protected:
  // Each step takes ten pieces, and all but the first a lot of gold, each a little more.
  static void open(const std::string& gold, const std::string& treasures) {
    // Both arguments are pasted into the JSON as they are, so treasures takes bare entries without
    // outer braces.
    enter(R"("player": {"level": 9, "gold": )" + gold + R"(}, "treasure": {)" + treasures + "}");
    for (ObjTrePet& one : player()->dataTrePet.treasures) {
      // Costs are replaced after enter has loaded the account and before the screen opens. Each of
      // the ten steps takes 10 pieces; the gold is 0 for the first, then 100001, 100002 and so on
      // up to 100009.
      one.NCnt.assign(10, 10);
      one.NMoney.clear();
      for (int level = 0; level < 10; ++level) one.NMoney.push_back(level ? 100000 + level : 0);
    }
    tap("Button_Treasure");
    requests();
  }
  static const ObjTrePet& treasure(const char* name) { return *player()->dataTrePet.getTreasurePage(name); }
  static PlayScene* stage() { return Application::CurrentPlayScene; }
};

TEST_F(JourneyTreasure, PiecesSummonOneAndItCounts) {
  open("0", R"("Legend_7": {"Lv": 0, "Cnt": 13}, "Legend_1": {"Lv": 0, "Cnt": 9})");
  const int health = stats()->getNowHpData();
  // 13 pieces are enough for the 10 needed, 9 are not, so only the first treasure is marked as
  // new.
  EXPECT_TRUE(driver().shows("Legend_7/Icon_new_1"));
  EXPECT_FALSE(driver().shows("Legend_1/Icon_new_1"));
  tap("Button_Summon");
  EXPECT_TRUE(asks("T_TR_RUMix"));
  tap("Button_YES");
  EXPECT_EQ(treasure("Legend_7").getLevel(), 1);
  // 13 pieces less the 10 for the first step.
  EXPECT_EQ(treasure("Legend_7").getCount(), 3);
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("Legend")->getCount(), 1);
  // Its story is reached, too.
  EXPECT_TRUE(achievements()->dataAchieve.getStoryPage("Medal_Heir")->isOpen());
  const std::string line = log("BuyTreasure");
  EXPECT_NE(line.find(",treasure=Legend_7,treasurelv=1,piece=3,pre_piece=13,level=9,"), line.npos) << line;
  // The first step costs no gold, so the log line has no gold field.
  EXPECT_EQ(line.find("pre_gold"), line.npos);

  ASSERT_TRUE(driver().until([] { return driver().shows("SummonLayer/Text_Name"); }, 10)) << "celebrated";
  tap("SummonLayer/Button_ok");
  tap("Legend_1");
  EXPECT_FALSE(driver().tap("Button_Summon")) << "a piece is missing";
  driver().back();
  step(0.5);
  EXPECT_GT(stats()->getNowHpData(), health);
  settle();
  enter();
  EXPECT_EQ(treasure("Legend_7").getLevel(), 1) << "after a restart";
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  // The scene builds its player some time after it is created, so both have to be there before the
  // health is read.
  ASSERT_TRUE(driver().until([] { return Application::CurrentPlayScene && stage()->getPlayer(); }, 10));
  EXPECT_GT(stage()->getPlayer()->getMaxHP(), health) << "and at sea";
}

TEST_F(JourneyTreasure, GoldAndPiecesMakeALevel) {
  open("0", R"("Legend_7": {"Lv": 1, "Cnt": 23})");
  // One gold above the price, so that exactly 1 is left after paying.
  const int gold = treasure("Legend_7").getNowNeedMoneyMax() + 1;
  player()->setGold(gold);
  tap("Button_LevelUp");
  EXPECT_TRUE(asks("T_Up_RULvUp"));
  tap("Button_YES");
  // The pieces run out of the gauge, and nothing can be touched meanwhile.
  EXPECT_FALSE(driver().tap("Button_Close"));
  // Going back is tried during the animation as well, and the screen must survive it, since its
  // texts are read after the wait.
  driver().back();
  step(2);
  EXPECT_EQ(player()->getGold(), 1);
  EXPECT_EQ(treasure("Legend_7").getLevel(), 2);
  // 23 pieces less 10 leave 13, and the next level needs 10 again.
  EXPECT_EQ(words("Panel_UpgradeBG/Text_NeedExp"), "13/10");
  EXPECT_EQ(words("Legend_7/Text_Lv"), format(text("level"), 2));
  EXPECT_TRUE(log("UpTreasure").ends_with(format(",pre_gold=%d,", gold)));

  // The 13 pieces would do, so the single gold left is what stops this level.
  tap("Button_LevelUp");
  EXPECT_TRUE(asks("P_NoGold"));
  tap("Button_NO");
  EXPECT_EQ(treasure("Legend_7").getLevel(), 2);
}

TEST_F(JourneyTreasure, TheTabsTellWhereThereIsNews) {
  // Legend_1 is at its last level, so its 99 pieces are no news. Rare_15 can be summoned with its
  // 10, which marks its tab.
  open("0", R"("Legend_1": {"Lv": 10, "Cnt": 99}, "Rare_15": {"Lv": 0, "Cnt": 10})");
  EXPECT_TRUE(driver().shows("Tab_Rare/UI_Noti"));
  EXPECT_FALSE(driver().shows("Tab_Hero/UI_Noti"));
  tap("Legend_1");
  EXPECT_EQ(words("Panel_UpgradeBG/Text_NeedExp"), text("levelmax"));
  EXPECT_FALSE(driver().tap("Button_LevelUp"));
  tap("Tab_Rare");
  // Opening the tab takes its mark away, although the treasure hasn't been summoned.
  EXPECT_FALSE(driver().shows("Tab_Rare/UI_Noti"));
  EXPECT_EQ(words("Text_Upgrade_NickName"), text("Treasure_Legend_1")) << "the chosen one stays";
}

TEST_F(JourneyTreasure, AnArrowLeadsToWhatAnEffectLeavesOut) {
  open("0", R"("Legend_7": {"Lv": 1, "Cnt": 0}, "Hero_10": {"Lv": 1, "Cnt": 0})");
  EXPECT_FALSE(driver().shows("Panel_Treasure_Info/Button_Moreinfo"));
  tap("Tab_Hero");
  tap("Hero_10");
  // A text too long for the panel ends in dots, and the arrow opens the full one. Choosing another
  // treasure afterwards returns to the short panel.
  EXPECT_TRUE(words("Panel_Treasure_Info/Text_Option").ends_with("..."));
  tap("Panel_Treasure_Info/Button_Moreinfo");
  EXPECT_TRUE(driver().shows("Panel_Treasure_Info_Full"));
  tap("Tab_Legend");
  tap("Legend_7");
  EXPECT_TRUE(driver().shows("Panel_Treasure_Info"));
}

TEST_F(JourneyTreasure, WhatTheShopSoldIsThereWhenItCloses) {
  // 20 pieces are enough, but 60000 gold is below the 100001 of this step, so the question about
  // gold comes up and its Yes leads away from the screen.
  open("60000", R"("Legend_7": {"Lv": 1, "Cnt": 20})");
  tap("Button_LevelUp");
  EXPECT_TRUE(asks("P_NoGold"));
  tap("Button_YES");
  // The count changes behind the screen's back, as a purchase would do it. The mark below appears
  // only if the list is refreshed on the way back.
  player()->dataTrePet.getTreasurePage("Legend_1")->setCount(10);
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Legend_1/Icon_new_1"));
  tap("Button_Close");
  EXPECT_TRUE(driver().shows("Button_Treasure"));
}

}  // namespace
}  // namespace game
