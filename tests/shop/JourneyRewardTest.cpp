/*
 * Follows the gifts of the day through the hub: the monthly calendar, the gifts for playing time,
 * and the offers that open after them. The fixture lets the game begin in the morning, when the
 * calendar opens by itself, and the tests move the clock across midnight to get the next gift.
 * MCount in the daily record tells how many monthly gifts were taken, and DCount how many for
 * playing. Gifts are checked both by the marks on the calendar and by what the player owns.
 */
#include <gtest/gtest.h>

#include "engine/Format.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr double kDay = 86400;

// She comes in the morning, and the gifts of the day are waiting.
class JourneyReward : public InHub {
 protected:
  // The base has to set up first, since it provides journey_. The flag must stand before a test
  // calls enter.
  void SetUp() override {
    InHub::SetUp();
    journey_->morning = true;
  }
  // The flag is lowered again, so that it doesn't outlast the test.
  void TearDown() override { journey_->morning = false; }

  static DailyRewardRecord& today() { return *player()->dailyRecord; }
  // Reads the mark on the day's button, so the calendar has to be open.
  static bool isTaken(int day) {
    return hub()->find(format("Button_Monthly_%d", day))->find("UI_Monthly_Complete")->visible();
  }
  // Takes a gift that opens the reward window. A day with a box opens a chest instead and is
  // handled in the test itself.
  static void takeMonthly() {
    tap("Panel_Monthly");
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
    tap("Button_OK");
    step(0.3);
  }
  // Goes one second past the end of the day and then lets the game run, so that it notices. At
  // 20:00 that is 14,401 seconds.
  static void untilMidnight() {
    pass(static_cast<double>(data()->getTodayStartTime() + 86400 - now()) + 1);
    step(61);
    settle();
    step(0.5);
    // The calendar that was open has closed for the new one, and the offers lie above.
    while (hub()->has("VipLayer") || hub()->has("EventLayer")) {
      // Closes the offers one by one until neither is left, so the calendar below can be touched.
      driver().back();
      step(0.5);
    }
  }
};

TEST_F(JourneyReward, ADayHasOneGiftAndTheMonthTwentyEight) {
  // Twenty gifts are taken, so the next is day 21, a gift of boxes.
  enter(R"("dailyreward": {"MCount": 20})");
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  tap("Panel_Monthly");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_Ok"); }, 20));
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("Lotto")->Count, 3) << "as many boxes as it says";

  // A fresh phone, so that the first part leaves nothing behind for this one.
  OnPhone::SetUp();
  // With 26 taken, day 26 is marked and day 27 is the gift of today.
  enter(R"("player": {"gold": 0, "dia": 0}, "dailyreward": {"MCount": 26})");
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  EXPECT_TRUE(isTaken(26));
  EXPECT_FALSE(isTaken(27));
  takeMonthly();
  EXPECT_EQ(player()->getGold(), 5000);
  EXPECT_TRUE(isTaken(27));
  tap("Panel_Monthly");
  step(0.5);
  EXPECT_EQ(player()->getGold(), 5000) << "one a day";

  // The next day begins with the calendar open; its last gift is a box. Then a new month.
  untilMidnight();
  EXPECT_FALSE(isTaken(28));
  tap("Panel_Monthly");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_Ok"); }, 20));
  tap("Button_Ok");
  step(0.3);
  // The calendar isn't emptied with the last gift but at the next midnight.
  EXPECT_TRUE(isTaken(1) && isTaken(28)) << "full until tomorrow";
  untilMidnight();
  EXPECT_FALSE(isTaken(1) || isTaken(28));
  const int64_t gold = player()->getGold();
  takeMonthly();
  EXPECT_EQ(player()->getGold(), gold + 1000);
  // The count goes on beyond 28 and doesn't begin again: 29 is day 1 of the second round.
  EXPECT_EQ(today().MCount, 29);
  // Three days have been attended: the one she started on and the two after each midnight.
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("Attend")->Count, 3);

  // After a restart the calendar is as she left it, and nothing opens by itself.
  settle();
  enter();
  step(1);
  EXPECT_FALSE(driver().shows("Panel_Monthly"));
  EXPECT_EQ(today().MCount, 29);
}

TEST_F(JourneyReward, ACalendarIsFullWhileItsFirstGiftIsAway) {
  enter();
  // Without a gift waiting the calendar shows its first and last day as taken, as it does after
  // the 28th gift.
  GameData::SaveGameData(DB_DAILY, false);
  hub()->GoToDailyRewardLayer();
  EXPECT_TRUE(isTaken(1) && isTaken(28));
}

// Each land adds a fifth.
TEST_F(JourneyReward, ItsGoldGrowsWithTheLands) {
  enter(R"("player": {"gold": 0, "map": 9}, "dailyreward": {"MCount": 8})");
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  // 7800 is 3000 and eight fifths of it, one for each land after the first. The label and the
  // payment have to agree.
  EXPECT_EQ(words("Button_Monthly_9/Text_Count"), "7800");
  takeMonthly();
  EXPECT_EQ(player()->getGold(), 7800);
}

TEST_F(JourneyReward, PlayingPaysFourTimesADay) {
  enter(R"("player": {"gold": 0, "dia": 0, "tovel": 0, "heart": 10}, "dailyreward": {"MCount": 1})");
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  takeMonthly();
  // The second day's gift is five hearts.
  EXPECT_EQ(player()->getHeart(), 15);
  // Noted after the monthly gift, so only the gifts for playing are measured below.
  const int64_t gold = player()->getGold();
  const int nets = player()->getItem("net");
  tap("Button_Daily");
  EXPECT_FALSE(driver().tap("Button_Daily_1")) << "hardly played";
  // One after the other, whichever is touched.
  const std::pair<int, const char*> kTouched[] = {
      {5, "Button_Daily_1"}, {10, "Button_Daily_2"}, {45, "Button_Daily_4"}, {0, "Button_Daily_4"}};
  // The waits add up to 5, 15 and 60 minutes, and the fourth gift needs no further wait. The
  // touched cell doesn't decide which gift comes, so the last two are taken with the same one.
  for (const auto& [minutes, cell] : kTouched) {
    pass(60 * minutes);
    // The clock has jumped; the game still has to run on before the cell can be touched.
    step(31);
    tap(cell);
    tap("Button_OK");
  }
  // One gift of each kind: gold, nets, dia and stones.
  EXPECT_EQ(player()->getGold(), gold + 500);
  EXPECT_EQ(player()->getItem("net"), nets + 2);
  EXPECT_EQ(player()->getDia(), 10);
  EXPECT_EQ(player()->getTStone(), 2);
  EXPECT_EQ(today().DCount, 4);
}

TEST_F(JourneyReward, OffersFollowOnceADayAndLeadIntoTheShop) {
  enter();
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  takeMonthly();
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Text_Popup_1"));
  EXPECT_TRUE(hub()->has("Text_Sale"));
  // The second offer exists already but is hidden, so the two never lie over each other.
  EXPECT_FALSE(hub()->find("Text_Sale")->shown()) << "the other offer waits below";
  driver().back();
  step(0.5);
  EXPECT_EQ(words("Text_SalePrice_2"), priceText(*player()->dataShopInfo.findShopInfoData("h_forever")));
  // Leads to the shelf where h_forever lies and doesn't buy it at once.
  tap("Text_Buy");
  step(0.5);
  EXPECT_TRUE(driver().shows("ListView_Shop_7"));
  driver().back();
  step(0.5);
  tap("Button_MoreMenu");
  // The calendar is opened by hand a second time on the same day, and closing it must not bring
  // the offers back.
  tap("Button_LoginReward");
  step(0.5);
  driver().back();
  step(0.5);
  EXPECT_FALSE(driver().shows("Text_Popup_1") || driver().shows("Text_Sale"));

  // The next morning the pass leads to the deals, and the other offer is gone with it.
  pass(kDay);
  enter();
  ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Monthly"); }));
  driver().back();
  step(0.5);
  tap("Panel_VIP_1/Button_OK");
  step(0.5);
  EXPECT_TRUE(driver().shows("ListView_Shop_1"));
  driver().back();
  step(0.5);
  // One step back reaches the harbour, so no second offer was left waiting under the shop.
  EXPECT_TRUE(driver().shows("Button_Start"));
}

}  // namespace
}  // namespace game
