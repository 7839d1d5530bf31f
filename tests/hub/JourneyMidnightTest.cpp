/*
 * Lets a day end at a chosen moment and checks which deeds belong to the old day and which to the
 * new one. The clock is moved close to midnight, counts, chests or gifts are changed, and the test
 * then waits until the day is marked as begun. That mark follows the answer to RESET_DAYS and not
 * the clock alone, so between midnight and the answer there is a gap in which what is done must
 * already count for the new day. Late clocks, slow answers and an absent server widen this gap.
 */
#include <gtest/gtest.h>

#include "game/core/ServerClock.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// One second more than the minute between two questions, so that a wait doesn't end just before
// the answer.
constexpr double kAsked = 61;  // the server hears the question once in this time

// A day ends while somebody plays.
class JourneyMidnight : public InHub {
 protected:
  // Moves to so many seconds before the midnight of the game's own server clock: with 600 seconds
  // left, until(2) passes 598. A negative number goes beyond it, so until(-60) ends a minute
  // after. It is not driver().until(), which waits for a condition.
  static void until(double secondsBefore) {
    pass(static_cast<double>(UtilManager::secondsToMidnight()) - secondsBefore);
  }
  // Both helpers return references into the live data, so the tests can write through them. The
  // name must exist, as the pointer is not checked.
  static ObjAchieve& quest(const char* name) { return *achievements()->dataAchieve.getQuestPage(name); }
  static ObjMapData& sea(const char* name) { return *player()->dataMap.getMapPage(name); }
  static bool hasBegun() { return GameData::isOn(DB_DAILY); }
};

TEST_F(JourneyMidnight, TheNewDayBeginsOnce) {
  enter();
  data()->isTreasureState();
  sea("Map2").map_treasure = 1;
  hub()->GoToLandScene();
  until(2);
  achievements()->addQuestCount("DFish1000", 40, true);
  // Half a second before midnight.
  step(1.5);
  EXPECT_FALSE(hasBegun());
  EXPECT_TRUE(driver().until(hasBegun, kAsked));
  EXPECT_EQ(quest("DFish1000").Count, 0);
  EXPECT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }, 1));
  EXPECT_EQ(hub()->find("Button_Land_2")->find<Text>("Text_Treasure")->text(), "[1/1]") << "below it";

  // Another one, at whose beginning the server is away for a while: what she does meanwhile is done today.
  settle();
  until(3);
  achievements()->addQuestCount("DFishTime", 1, true);
  data()->isTreasureState();
  sea("Map2").map_treasure = 1;
  player()->dailyRecord->MDate = static_cast<int>(UtilManager::getServerNowTime());  // her gift is taken
  GameData::SaveGameData(DB_DAILY, false);
  serverAway("RESET_DAYS", 5);
  // Half a second after midnight, while RESET_DAYS is still unanswered. The catch of yesterday, 1,
  // must go, and what follows here must stay: DFishTime ends at 1 and not at 2 or 0, DFish1000 at
  // 73, and the chest keeps its 4.
  step(3.5);
  ASSERT_FALSE(hasBegun());
  achievements()->addQuestCount("DFishTime", 1, true);
  achievements()->addQuestCount("DFish1000", 73, false);
  EXPECT_EQ(data()->isTreasureState(2), 0);
  sea("Map2").map_treasure = 4;
  EXPECT_TRUE(driver().until(hasBegun, kAsked));
  EXPECT_EQ(quest("DFishTime").Count, 1);
  EXPECT_EQ(quest("DFish1000").Count, 73);
  EXPECT_EQ(data()->isTreasureState(2), 4);
}

TEST_F(JourneyMidnight, AnAnswerOnItsWayAtMidnightSaysNothingOfTheNewDay) {
  enter();
  until(70);
  achievements()->addQuestCount("DFishTime", 2, true);
  server().control("fault", R"({"request": "RESET_DAYS", "how": "slow", "seconds": 1})");
  data()->requestCheckGameTimeData(true);
  step(0.1);
  // The question left about 70 seconds before midnight, and its answer is handled about one second
  // after. It speaks of the old day, so the new one must still be asked for and clear the count.
  pass(71);
  EXPECT_TRUE(driver().until(hasBegun, kAsked));
  EXPECT_EQ(quest("DFishTime").Count, 0);
}

// The clock is late by as long as the server's time was on its way. What is done until her own midnight was
// done yesterday, and today's gift can be taken as soon as it is shown.
TEST_F(JourneyMidnight, ThePhonesClockMayBeLate) {
  for (const int seconds : {1, 14}) {
    SCOPED_TRACE(seconds);
    // Called by hand, since the framework does it only once for a test and each delay needs a
    // fresh phone.
    OnPhone::SetUp();
    pass(3600);
    enter();
    UtilManager::setServerTime(now() - seconds);
    // Measured by the late clock: with 14 the phone stands at 23:59:46 while the server is just at
    // midnight. The quest is counted in this gap and must be gone afterwards.
    until(seconds);
    achievements()->addQuestCount("DFishTime", 2, true);
    data()->requestCheckGameTimeData(true);
    EXPECT_TRUE(driver().until(DailyRewardLayer::isMonthlyOpen, kAsked + seconds));
    EXPECT_TRUE(hub()->has("DailyRewardLayer"));
    EXPECT_EQ(quest("DFishTime").Count, 0) << "what was done yesterday";
  }
}

// By her clock, who comes back after some days just after midnight still has a few seconds of yesterday.
TEST_F(JourneyMidnight, ALateClockBringsNoSecondGift) {
  enter();
  until(30);
  GameData::SaveGameData(DB_DAY, "0");
  player()->dailyRecord->MDate = 0;
  server().control("player", "{\"user_id\": \"" + userId() + "\", \"dailygift\": {\"day\": 0}}");
  UtilManager::setServerTime(now() - 15);
  // The server is now one second into the new day, and the phone, 15 seconds behind, still has
  // about 14 to go. The gift is taken in between, and the phone's own midnight must not open the
  // calendar again.
  pass(31);
  data()->requestCheckGameTimeData(true);
  ASSERT_TRUE(driver().until(DailyRewardLayer::isMonthlyOpen, 3));
  tap("Panel_Monthly");
  EXPECT_GT(player()->dailyRecord->MDate, 0);
  ASSERT_LT(UtilManager::secondsToMidnight(), 15);
  step(kAsked + 15);
  EXPECT_TRUE(data()->hasDayBegun());
  EXPECT_FALSE(DailyRewardLayer::isMonthlyOpen());
}

TEST_F(JourneyMidnight, WhoComesInTheLastMinuteHasTheDaysGift) {
  enter();
  journey_->kill();
  // Together with the whole day passed next, this is 40 seconds before the midnight after. The day
  // must begin in what is left of it.
  until(40);
  pass(86400);
  journey_->morning = true;
  enter();
  journey_->morning = false;
  EXPECT_TRUE(driver().until(hasBegun, 5));
  EXPECT_GT(UtilManager::secondsToMidnight(), 1);
  until(-60);
}

TEST_F(JourneyMidnight, TheServerIsAskedOnceAMinute) {
  enter();
  // Drops what was asked on the way in, so that only the time below is counted. 180.5 seconds hold
  // three full minutes, and the half keeps the third from falling on the edge.
  requests();
  step(180.5);
  EXPECT_EQ(requests("RESET_DAYS").size(), 3u);
}

TEST_F(JourneyMidnight, YesterdaysChestsCloseThoughAnotherOneIsOpened) {
  enter(R"("player": {"map": 2, "mapinfo": {"Map2": {"map_clear": 200}}})");
  data()->isTreasureState();
  sea("Map2").map_treasure = 1;
  hub()->GoToMapScene(false);
  until(1);
  serverAway("RESET_DAYS", 3);
  // Half a second past midnight with the server away: opening a chest now must not keep
  // yesterday's remaining one alive.
  step(1.5);
  MapScene::openChest(hub());
  EXPECT_EQ(data()->isTreasureState(), 0);
}

TEST_F(JourneyMidnight, TheLandsHaveTheirTriesAndChestsAgain) {
  enter(R"("player": {"map": 2, "mapinfo": {"Map2": {"map_clear": 200}}})");
  data()->isTreasureState();
  sea("Map2").map_treasure = 1;
  maps()->getBossCount();
  // One of three tries is spent, hence "2/3" before midnight.
  maps()->spendBossCount();
  hub()->GoToLandScene();
  const auto tells = [](const char* tries, const char* chests) {
    const Node* land = hub()->find("Button_Land_2");
    return land->find<Text>("Text_ClearPercent")->text() == tries &&
           land->find<Text>("Text_Treasure")->text() == chests;
  };
  EXPECT_TRUE(tells("2/3", "[0/1]"));
  until(1);
  // The wait is far shorter than kAsked, so the open screen must renew both texts within seconds
  // of midnight.
  EXPECT_TRUE(driver().until([&] { return tells("3/3", "[1/1]"); }, 3));
}

TEST_F(JourneyMidnight, WhatWasEarnedYesterdayIsPaid) {
  enter(R"("player": {"dia": 0}, "achievement": {"DNet": {"Count": 50}})");
  until(3);
  tap("Button_Quest");
  // The reward is asked for before midnight, but its popup is closed only in the new day. The 5
  // dia must still be paid, without marking the new day's quest as rewarded.
  tap("Panel_Quest_9/Button_Quest_1");
  EXPECT_TRUE(driver().until(hasBegun, kAsked));
  tap("PopUpUI/Button_OK");
  step(0.5);
  EXPECT_EQ(player()->getDia(), 5);
  EXPECT_EQ(quest("DNet").Reward, 0) << "today's is still ahead";
}

// The next midnight is like any other.
TEST_F(JourneyMidnight, TheLessonsSpareOnlyTheFirstDay) {
  enter();
  data()->TutorialShownFlag = true;
  hub()->GoToMapScene(false);
  achievements()->addQuestCount("DFishTime", 2, true);
  server().control("player", "{\"user_id\": \"" + userId() + "\", \"dailygift\": {\"day\": 0}}");
  data()->requestCheckGameTimeData(true);
  ASSERT_TRUE(driver().until(hasBegun, 2));
  // The lessons were shown on this day, so its beginning leaves the count as it was.
  EXPECT_EQ(quest("DFishTime").Count, 2);
  quest("DFishTime").Reward = 1;
  player()->dailyRecord->DPlayTime = 3000;
  EXPECT_TRUE(hub()->mainScene());
  EXPECT_TRUE(hub()->has("DailyRewardLayer"));

  settle();
  until(1);
  // The sum is a short way to ask that both are back to 0.
  EXPECT_TRUE(
      driver().until([] { return quest("DFishTime").Count + quest("DFishTime").Reward == 0; }, kAsked));
  // Played time starts over from 3000, but some seconds of the new day have already gone by.
  EXPECT_LT(player()->dailyRecord->DPlayTime, 10);
}

// Her first gift is taken, and the calendar left open.
TEST_F(JourneyMidnight, TheDayAfterTheLessonsBeginsUnderTheOpenCalendar) {
  enter();
  data()->TutorialShownFlag = true;
  player()->dailyRecord->MDate = 0;
  GameData::SaveGameData(DB_DAILY, true);
  hub()->GoToDailyRewardLayer();
  tap("Panel_Monthly");
  // The mark set above is off again once the calendar was opened and its gift taken, so the wait
  // below can only be ended by the new day.
  ASSERT_FALSE(hasBegun());
  achievements()->addQuestCount("DFishTime", 2, true);
  until(1);
  EXPECT_TRUE(driver().until(hasBegun, kAsked));
  EXPECT_EQ(quest("DFishTime").Count, 0);
}

}  // namespace
}  // namespace game
