/*
 * Plays through the windows of quests and feats as a player would, by touching buttons in the
 * running hub. The tests set counts directly in the records of AchManager, open a window, collect,
 * and then compare the window's text, the player's dia and what was stored. Records have to be
 * changed before the window is opened, because its rows are read right after. Calling enter
 * without a reply starts the game again from what was stored, which shows whether a reward was
 * really saved.
 */
#include <gtest/gtest.h>

#include "engine/Format.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// Shorthands for finding a goal's record, reading its row and collecting it.
class JourneyGoals : public InHub {
 protected:
  static ObjAchieve* quest(const char* name) { return achievements()->dataAchieve.getQuestPage(name); }
  static ObjAchieve* feat(const char* name) { return achievements()->dataAchieve.getAchievePage(name); }
  // Needs one of the two windows open and looks for the quests first. It asks the list for the
  // row, so the same names work in both windows.
  static std::string part(const char* row, const char* name) {
    return hub()
        ->find<ListView>(hub()->has("ListView_Quest") ? "ListView_Quest" : "ListView_Achievements")
        ->item(row)
        ->find<Text>(name)
        ->text();
  }
  // Collects one row and closes the reward window. A failed ASSERT leaves only this function, and
  // the test goes on after it.
  static void take(const std::string& row, const char* button) {
    tap((row + "/" + button).c_str());
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
    tap("Button_OK");
    step(0.3);
  }
};

TEST_F(JourneyGoals, AFeatPaysOncePerStepAndAllOfThemInOneWindow) {
  // Three steps taken, the fourth reached and the fifth, too; hours are counted in minutes; one is all done.
  enter(R"("player": {"dia": 0}, "achievement": {"Attend": {"Count": 21, "Reward": 7},
           "AutoFishHour": {"Count": 90, "Reward": 60}, "GameCount": {"Count": 10, "Reward": 9},
           "FishCount": {"Count": 499, "Reward": 100}, "Lotto": {"Count": 9999, "Reward": 10}})");
  // Max holds the steps and Reward the last one that was paid. Attend stands at 21 with 7 paid, so
  // 14 and 21 are due, step 4 is the next in its title, and 28 is still ahead.
  feat("Attend")->Max = {1, 3, 7, 14, 21, 28};
  feat("AutoFishHour")->Max = {60, 300};
  feat("FishCount")->Max = {100, 500};
  feat("GameCount")->Max = feat("Lotto")->Max = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  tap("Button_Achivement");
  step(0.5);
  EXPECT_FALSE(driver().shows("Button_Start"));
  // The second step is 300 minutes, shown as 5 hours; 90 of 300 makes 30%.
  EXPECT_EQ(part("Panel_Achievements_23", "Text_AchievementsGoal_1"), "1/5(30%) => 90/300m");
  // 99.8% is rounded to 100%, although the step isn't reached.
  EXPECT_EQ(part("Panel_Achievements_20", "Text_AchievementsGoal_1"), "499/500(100%)");
  EXPECT_EQ(part("Panel_Achievements_29", "Text_AchievementsTitle_1"),
            format(text("Ach_Fin"), text("Ach_29")));
  EXPECT_EQ(part("Panel_Achievements_19", "Text_RewardCount_1"), "200");
  EXPECT_EQ(part("Panel_Achievements_1", "Text_AchievementsTitle_1"),
            format(text("Ach_Step"), text("Ach_1"), 4));
  // tap answers false when the button can't be touched; here nothing is due yet.
  EXPECT_FALSE(driver().tap("Panel_Achievements_23/Button_Achievements_1"));

  tap("Panel_Achievements_19/Button_Achievements_1");
  ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
  // The row itself promised 200. The window shows 290, because the other steps that are due are
  // paid with the same touch.
  EXPECT_EQ(dynamic_cast<Text*>(driver().see("Text_RewardCount"))->text(), "290");
  tap("Button_OK");
  step(0.3);
  EXPECT_EQ(player()->getDia(), 290);
  EXPECT_FALSE(driver().tap("Panel_Achievements_1/Button_Achievements_1")) << "the sixth is still ahead";
  // Dia from rewards count for the feat about dia as well.
  EXPECT_EQ(feat("Dia")->Count, 290);
  driver().back();
  step(0.3);
  EXPECT_TRUE(driver().shows("Button_Start"));
  EXPECT_EQ(stored().count("dia"), 290);
  enter();
  // Reward has moved to the highest step reached, so nothing is paid again after the restart.
  EXPECT_EQ(feat("Attend")->Reward, 21);
  EXPECT_EQ(player()->getDia(), 290);
}

TEST_F(JourneyGoals, ADaysWorkIsPaidOnceAndEndsWithTheDay) {
  enter(R"("player": {"dia": 0})");
  // Every quest is done and paid except two: DRareGet, which is made ready to collect next, and
  // DComplete, which counts the others.
  for (ObjAchieve& one : achievements()->dataAchieve.quests)
    if (one.name != "DComplete" && one.name != "DRareGet") one.Count = one.Reward = one.Max.back();
  quest("DRareGet")->Count = quest("DRareGet")->Max.back();
  quest("DComplete")->Max = {12};
  // Has to be set before the window opens. It lowers the goal of DComplete from 12 to 11, and 10
  // of 11 are paid by now.
  GameData::SaveGameData(DB_CHATMODE, false);  // without the chat, its job isn't asked for
  const int before = feat("QuestCount")->Count;
  tap("Button_Quest");
  step(0.5);
  EXPECT_EQ(part("Panel_Quest_12", "Text_QuestGoal_1"), "10/11(91%)");
  EXPECT_FALSE(hub()->find("Panel_Quest_2")->find("Icon_Complete")->visible());

  // Pays 5 and is the eleventh job, which makes DComplete ready in the same window.
  take("Panel_Quest_2", "Button_Quest_1");
  EXPECT_EQ(player()->getDia(), 5);
  EXPECT_TRUE(hub()->find("Panel_Quest_2")->find("Icon_Complete")->visible());
  EXPECT_EQ(part("Panel_Quest_12", "Text_QuestGoal_1"), "11/11(100%)");
  // The last row has to be scrolled into view before it can be touched.
  hub()->find<ListView>("ListView_Quest")->jumpToEnd();
  step(0.1);
  take("Panel_Quest_12", "Button_Quest_1");
  EXPECT_EQ(player()->getDia(), 15);
  // Both collected quests count, DComplete too.
  EXPECT_EQ(feat("QuestCount")->Count, before + 2);
  EXPECT_FALSE(driver().tap("Panel_Quest_12/Button_Quest_1"));
  EXPECT_EQ(stored().count("dia"), 15);

  // The day ends while the question whether to take it stands there.
  quest("DNet")->Reward = 0;
  hub()->mainScene()->GoToQuestLayer(true);
  hub()->find<ListView>("ListView_Quest")->jumpToItem("Panel_Quest_9");
  tap("Panel_Quest_9/Button_Quest_1");
  step(0.3);
  // The reset comes between the question and the answer. The 5 dia are still paid, 15 to 20, but
  // the new day's rows have no mark of completion.
  data()->resetQuest();
  tap("Button_OK");
  step(0.3);
  EXPECT_EQ(player()->getDia(), 20) << "it was earned";
  EXPECT_FALSE(hub()->find("Panel_Quest_2")->find("Icon_Complete")->visible());
}

// Who hasn't collected for weeks doesn't wait for each step to be saved.
TEST_F(JourneyGoals, AllThatIsTakenTogetherIsSavedTogether) {
  enter(R"("player": {"dia": 0})");
  // Puts every feat at its last step, so one touch has to pay all steps of all feats.
  for (ObjAchieve& one : achievements()->dataAchieve.achievements) one.Count = one.Max.back();
  tap("Button_Achivement");
  step(0.5);
  // Clears the list of requests so far, so that only those of the collecting are counted below.
  requests();
  tap("Panel_Achievements_29/Button_Achievements_1");
  tap("Button_OK");
  // The limit holds for everything together, however many steps are paid.
  EXPECT_LE(std::ranges::count_if(requests(), [](const std::string& one) { return one.starts_with("SAVE"); }),
            3);
  EXPECT_GT(player()->getDia(), 10000);
  EXPECT_EQ(stored().count("dia"), player()->getDia());
  enter();
  EXPECT_EQ(feat("GameCount")->Reward, feat("GameCount")->Max.back());
}

// The second touch comes on a slow screen before anything has appeared.
TEST_F(JourneyGoals, ImpatienceAsksOnce) {
  enter(R"("player": {"dia": 0})");
  quest("DNet")->Count = quest("DNet")->Max.back();
  tap("Button_Quest");
  // Both touches come before the question is on the screen; they must open it once.
  tapTwice("Panel_Quest_9/Button_Quest_1");
  tap("PopUpUI/Button_OK");
  step(0.5);
  EXPECT_EQ(player()->getDia(), 5);
  // A second question or payment would have left another reward window standing here.
  EXPECT_FALSE(driver().shows("Text_RewardCount"));
}

}  // namespace
}  // namespace game
