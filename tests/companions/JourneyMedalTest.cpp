/*
 * Plays the medal screen: a story gives the first medal, and attempts to raise one cost gold,
 * stones and, with help, diamonds. Chance decides some attempts, so fate picks a seed with the
 * wanted rolls just before attempt starts one. The price is taken at once but the result comes
 * later, which is why most tests let time pass before they look at the level.
 */
#include <gtest/gtest.h>

#include "engine/Random.h"
#include "game/player/StatsManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyMedal : public InHub {
 protected:
  // The first story has been told; medals as given.
  static void open(const std::string& player, const std::string& medals) {
    enter(R"("player": {)" + player + R"(}, "medal": {)" + medals +
          R"(}, "achievement": {"Medal_Adult": {"Count": 1, "Reward": 1}})");
    tap("Button_Medal");
    requests();
  }
  static ObjTrePet& medal(const char* name) { return *player()->dataTrePet.getMedalPage(name); }
  // Twister seeds whose first draws, scaled to [0, 99), are below or above these.
  static void fate(std::initializer_list<std::pair<double, bool>> rolls) {
    // Tries seeds from 1 upwards until each roll falls on its wanted side, and so never ends if a
    // roll can't be had. The trial uses up draws, so the seed is set again at the end. Call it
    // right before attempt: a draw in between would shift the rolls.
    for (uint32_t seed = 1;; ++seed) {
      Random::seed(seed);
      bool good = true;
      for (const auto& [percent, below] : rolls) good = good && (Random::unit() * 99 < percent) == below;
      if (good) return Random::seed(seed);
    }
  }
  // Only starts the attempt; the caller has to wait for its end.
  static void attempt() {
    tap("MedalEnchantLayer/Button_Enchant");
    EXPECT_TRUE(asks("P_IsUpgrade")) << words("Text_Contents");
    tap("Button_YES");
  }
};

TEST_F(JourneyMedal, AStoryGivesIt) {
  enter();
  tap("Button_Medal");
  // The story's length is left open; the limit keeps a button that never goes away from hanging
  // the test.
  for (int touches = 0; touches < 30 && driver().shows("Button_Touch"); ++touches) tap("Button_Touch");
  EXPECT_EQ(medal("Adult").getLevel(), 1);
  EXPECT_EQ(words("Panel_Medal_1/Text_Enchant"), text("T_Me_Upgrade"));
  EXPECT_EQ(words("Panel_Medal_2/Text_goal"), text("T_Me_Strongman_Goal"));
  EXPECT_FALSE(driver().tap("Panel_Medal_2/Button_Enchant"));
  // Lets the saves go out before the game starts again.
  settle();
  enter();
  EXPECT_EQ(medal("Adult").getLevel(), 1);
}

TEST_F(JourneyMedal, AnAttemptCostsWhatItSaysAndMayFail) {
  open(R"("gold": 1000000, "dia": 1000, "tovel": 1000, "dark": 45)",
       R"("Strongman": {"Lv": 9, "Cnt": 0}, "Kraken": {"Lv": 10, "Cnt": 0})");
  EXPECT_EQ(words("Panel_Medal_1/Text_Enchant"), text("T_Me_Get")) << "its story was left halfway";
  EXPECT_EQ(medal("Adult").getLevel(), 1);
  tap("Panel_Medal_2/Button_Enchant");
  tap("Panel_1/Button_Check");
  EXPECT_EQ(words("Text_Probability"), "100%");
  EXPECT_EQ(words("Text_Dia"), "x125");

  // With the ruby this can't fail.
  const float attack = stats()->getNowAtkData();
  attempt();
  EXPECT_FALSE(driver().tap("MedalEnchantLayer/Button_Close")) << "it isn't over yet";
  // The tap works once the attempt is over, and it also takes the ruby off again for the next one.
  ASSERT_TRUE(driver().until([] { return driver().tap("Panel_1/Button_Check"); }));
  EXPECT_EQ(medal("Strongman").getLevel(), 10);
  EXPECT_GT(stats()->getNowAtkData(), attack);
  // The attempt has cost 90000 gold, 125 diamonds and 45 stones.
  EXPECT_EQ(player()->getGold(), 910000);
  EXPECT_EQ(player()->getDia(), 875);
  EXPECT_EQ(player()->getTStone(), 955);
  const std::string line = log("UpMedal");
  EXPECT_NE(line.find(",medal=Strongman,pre_mlv=9,result=success,mlv=10,level="), line.npos) << line;
  EXPECT_TRUE(line.ends_with(",pre_gold=1000000,pre_dia=1000,pre_tovel=1000,")) << line;

  // Without help: 55 % succeed, and of the others 25 % lose one level or two.
  fate({{55, false}, {25, true}});
  attempt();
  step(5);
  EXPECT_LT(medal("Strongman").getLevel(), 10);
  EXPECT_GE(medal("Strongman").getLevel(), 8);

  // The topaz keeps the level, whatever the dice say.
  medal("Strongman").setLevel(10);
  tap("Panel_2/Button_Check");
  // The same rolls that have just cost a level.
  fate({{55, false}, {25, true}});
  attempt();
  step(5);
  EXPECT_EQ(medal("Strongman").getLevel(), 10);
  tap("MedalEnchantLayer/Button_Close");
  // The grade is one less than the level.
  EXPECT_EQ(words("Panel_Medal_2/Text_Grade"), "+9");

  // The kraken's asks for dark stones, and five are missing.
  tap("Panel_Medal_5/Button_Enchant");
  tap("MedalEnchantLayer/Button_Enchant");
  EXPECT_TRUE(asks("P_NoDstone"));
  tap("Button_OK");
  player()->setDStone(50);
  // This medal is paid in dark stones, so the other stones must stay as they are.
  const int64_t tovel = player()->getTStone();
  attempt();
  // Looked at before the wait, as the price is due whatever comes of it. The kraken's own level is
  // left to chance and not checked.
  EXPECT_EQ(player()->getDStone(), 0);
  EXPECT_EQ(player()->getTStone(), tovel);
  step(5);
  // Back leaves the medals as a whole, and all of them are saved.
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_MoreMenu"));
  settle();
  enter();
  EXPECT_EQ(medal("Strongman").getLevel(), 10);
}

TEST_F(JourneyMedal, TheFirstStepsAndTheLast) {
  // Exactly what the step from level 1 to 2 costs. The fighter's medal is at 21, where nothing
  // more can be bought.
  open(R"("gold": 10000, "tovel": 5)", R"("Adult": {"Lv": 1, "Cnt": 0}, "Fighter": {"Lv": 21, "Cnt": 0})");
  EXPECT_EQ(words("Panel_Medal_3/Text_Enchant"), text("T_Me_UpgradeFin"));
  EXPECT_FALSE(driver().tap("Panel_Medal_3/Button_Enchant"));
  tap("Panel_Medal_1/Button_Enchant");
  EXPECT_EQ(words("Panel_1/Text_Count"), text("T_Me_Unable"));
  // No fate is set, because the first step can't fail; that is also why the ruby isn't offered for
  // it.
  attempt();
  step(5);
  EXPECT_EQ(medal("Adult").getLevel(), 2);
  EXPECT_EQ(player()->getGold(), 0);
  EXPECT_EQ(player()->getTStone(), 0);
  // From level 2 the ruby is on offer, but the topaz isn't yet.
  EXPECT_EQ(words("Panel_1/Text_DiaCost"), "10");
  EXPECT_EQ(words("Panel_2/Text_Count"), text("T_Me_Unable"));
}

TEST_F(JourneyMedal, NobodyPaysForATopazWhereNothingCanFail) {
  open(R"("gold": 1000000, "dia": 1000, "tovel": 1000)", R"("Strongman": {"Lv": 9, "Cnt": 0})");
  tap("Panel_Medal_2/Button_Enchant");
  // The topaz is taken first and costs 125 like the ruby. If both were counted, the price would be
  // 250 after the next tap.
  tap("Panel_2/Button_Check");
  EXPECT_EQ(words("Text_Dia"), "x125");
  tap("Panel_1/Button_Check");
  EXPECT_EQ(words("Text_Probability"), "100%");
  EXPECT_EQ(words("Text_Dia"), "x125") << "of the ruby alone";
  EXPECT_EQ(words("Panel_2/Text_Count"), text("T_Me_Unable"));
  // Whether or not this tap is accepted, the price must not change.
  driver().tap("Panel_2/Button_Check");
  EXPECT_EQ(words("Text_Dia"), "x125");
  attempt();
  step(5);
  EXPECT_EQ(medal("Strongman").getLevel(), 10);
  EXPECT_EQ(player()->getDia(), 875);
}

}  // namespace
}  // namespace game
