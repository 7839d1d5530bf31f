/*
 * Plays the fish bowls of the hub through their widgets and checks the balances, the bowls and
 * what the server has stored. Each test enters with a player written as pieces of Json, most often
 * through open(), which also goes to the bowls. Time is moved by step() and pass(), and a fish
 * pays once in 300 seconds, from which the expected amounts follow. Several tests leave for the
 * background or enter again in between, because what was earned must be neither lost nor paid
 * twice there.
 */
#include <gtest/gtest.h>

#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// Reward is the last threshold whose level was taken. Normal_0 has got as far as 25; Normal_1 has
// a Count of 25 but no level yet, so it can still be raised.
constexpr const char* kBook =
    R"("achievement": {"Normal_0": {"Count": 1, "Reward": 25}, "Normal_1": {"Count": 25, "Reward": 0},
                       "Rare_0": {"Count": 0, "Reward": 1}})";

class JourneyAquarium : public InHub {
 protected:
  // The pieces are joined as they are: bowls, when given, must end with a comma, because kBook
  // follows it.
  static void open(const std::string& wallet, const std::string& bowls = "") {
    enter(R"("player": {"level": 20, )" + wallet + "}, " + bowls + kBook);
    tap("Button_FishBowl");
    step(0.5);
  }
  static int level(const char* fish) { return bookLevel(fish); }
  static Json storedBowl(const char* bowl) {
    settle();
    return known()["bowl"][bowl];
  }
  // Every fish gets the same time: aBowl(2, 100, 0, 3) gives {"fish": ["Normal_0", "Normal_0"],
  // "time": [100, 100], "savegold": 0, "level": 3}.
  static std::string aBowl(int fish, int64_t since, int gold, int level) {
    std::string names, times;
    for (int i = 0; i < fish; ++i) {
      names += std::string(i ? ", " : "") + R"("Normal_0")";
      times += (i ? ", " : "") + std::to_string(since);
    }
    return R"({"fish": [)" + names + R"(], "time": [)" + times + R"(], "savegold": )" + std::to_string(gold) +
           R"(, "level": )" + std::to_string(level) + "}";
  }
};

// The operator has changed the book's thresholds since she reached hers.
TEST_F(JourneyAquarium, FishStayWhenTheBookChanges) {
  enter(R"("bowl": {"bowl1": )" + aBowl(1, now(), 0, 5) +
        R"(}, "achievement": {"Normal_0": {"Count": 1, "Reward": 30}})");
  // Her Reward of 30 is none of these thresholds. It has passed 5, 10, 15 and 25 but not 40, which
  // makes level 4. Changed before the bowls are opened, so that they already meet the new book.
  achievements()->dataAchieve.getFishPage("Normal_0")->Max = {5, 10, 15, 25, 40};
  tap("Button_FishBowl");
  step(2);
  EXPECT_EQ(bowlOf(1).fish.size(), 1u);
  EXPECT_EQ(level("Normal_0"), 4) << "as with 25";
}

TEST_F(JourneyAquarium, FromTheFirstBowlToTheSecond) {
  open(R"("gold": 150000)");
  tap("Button_FishBowl_Fish");
  EXPECT_TRUE(asks("T_FB_NeedBowl"));
  driver().back();

  tap("Button_FishBowl_Upgrade");
  tap("Panel_Ship_1/Button_Buy_1_gold");
  tap("Button_YES");
  EXPECT_EQ(bowlOf(1).level, 1);
  EXPECT_FALSE(driver().tap("Panel_Ship_2/Button_Buy_1_gold")) << "the first one must be at level 5";
  // Four more levels for gold, up to the 5 that the second bowl asks for.
  for (int next = 2; next <= 5; ++next) {
    tap("Panel_Ship_1/Button_Buy_1_gold");
    tap("Button_YES");
  }
  // Whatever the price is, exactly 5000 must be left after it.
  player()->setDia(5000 + std::stoi(words("Panel_Ship_1/Text_cost_1_dia")));
  tap("Panel_Ship_1/Button_Buy_1_dia");
  tap("Button_YES");
  EXPECT_EQ(player()->getDia(), 5000);
  // The gold levels took 46250 together, which leaves 103750; the level bought with dia took no
  // gold.
  EXPECT_EQ(player()->getGold(), 150000 - 2500 - 6250 - 12500 - 25000);
  tap("Panel_Ship_2/Button_Buy_1_gold");
  EXPECT_TRUE(asks("P_IsBuy"));
  tap("Button_YES");
  EXPECT_EQ(bowlOf(2).level, 1);
  // The second bowl costs 100000 of the 103750.
  EXPECT_EQ(player()->getGold(), 3750);
  driver().back();

  // The book's first level of a fish lets one into a bowl, and no more.
  achievements()->dataAchieve.getFishPage("Normal_0")->Max = {5, 10, 15, 25};
  tap("Button_FishBowl");
  // The thresholds of Normal_0 now end at the 25 it has already been rewarded for.
  EXPECT_EQ(words("Text_Upgrade_Reward"), text("levelmax"));
  tap("Tab_Rare");
  tap("Tab_Normal");
  tap("Normal_1");
  EXPECT_EQ(words("Text_Upgrade_Reward"), text("T_FB_levelReward"));
  tap("Button_LevelUp");
  tap("Button_OK");
  EXPECT_EQ(level("Normal_1"), 1);
  // The new level of the fish brought 5.
  EXPECT_EQ(player()->getDia(), 5005);
  EXPECT_FALSE(driver().tap("Button_LevelUp"));
  // Both bowls are filled directly, each up to its size at its level, so that the fish chosen next
  // finds no room.
  for (int bowl : {1, 2})
    ownBowl(bowl)->fish.assign(player()->getMaxSizeInBowl(bowl, bowlOf(bowl).level), "Normal_0");
  tap("Button_Change");
  tap("Normal_1");
  EXPECT_EQ(player()->countFishAllBowl("Normal_1"), 0) << "the bowl is full";
  tap("Button_Reset");
  tap("Normal_1");
  // At level 1 a single Normal_1 is let in, so the second tap finds nothing to press.
  EXPECT_FALSE(driver().tap("Normal_1"));
  EXPECT_EQ(bowlOf(1).fish, std::vector<std::string>{"Normal_1"});

  // The phone takes the game with the panel open: what was placed is safe, and no bowl appears below it.
  journey_->toBackground();
  journey_->toForeground();
  EXPECT_EQ(storedBowl("bowl1")["fish"][0].asText(), "Normal_1");
  EXPECT_FALSE(hub()->has("Button_Gold"));
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_Gold"));

  // A night later.
  pass(8 * 3600);
  const int64_t before = player()->getGold();
  step(5);
  tap("Button_Gold");
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DBowlGold")->Count, 1);
  // Eight hours have twelve spans of 300 seconds each, and the single Normal_1 earns 4 in a span:
  // 384.
  EXPECT_EQ(player()->getGold(), before + 8 * 12 * 4);
  EXPECT_EQ(bowlOf(1).savegold, 0);
  driver().back();
  settle();
  // Entered again from what the server has: the night must not be paid a second time.
  enter();
  EXPECT_EQ(player()->getGold(), before + 8 * 12 * 4);
  EXPECT_EQ(bowlOf(1).level, 6);
  EXPECT_EQ(bowlOf(1).fish.size(), 1u);
  EXPECT_EQ(bowlOf(2).level, 1);
}

TEST_F(JourneyAquarium, CoinsAreCountedOnceOnEveryWay) {
  // 250 of the first 300 seconds are over, so the two fish of the first bowl drop their coins
  // after another 50, within the 60 waited for below.
  const int64_t since = now() - 250;
  open(R"("gold": 0)", R"("bowl": {"bowl1": )" + aBowl(2, since, 0, 3) + R"(, "bowl2": )" +
                           aBowl(1, since - 3600, 0, 5) + R"(, "bowl3": )" + aBowl(1, 1, 0, 1) + "}, ");
  // Depends on the fish's level in the book, so it is asked for and not written as a number.
  const int yield = player()->getFishProduct("Normal_0", level("Normal_0"));
  const auto inChest = [] { return std::stoi(words("Text_GoldCount")); };
  const auto coinFalls = [] { return hub()->has("ANI"); };
  // One is touched as it sinks, the other rushes into the chest.
  ASSERT_TRUE(driver().until(coinFalls, 60));
  driver().tapAt(hub()->find("ANI")->parent()->position());
  step(0.1);
  // The touched coin counts at once; the other one gets into the chest by itself during the next
  // ten seconds.
  EXPECT_EQ(inChest(), yield);
  step(10);
  EXPECT_EQ(inChest(), 2 * yield);
  ASSERT_TRUE(driver().until(coinFalls, 300));
  // In the air while the bowl is left: saved all the same, and not paid again by their flight.
  journey_->toBackground();
  journey_->toForeground();
  // Two coins from the first fall and two from the second, which were still on their way.
  EXPECT_EQ(storedBowl("bowl1").number("savegold"), 4 * yield);
  tap("Button_Gold");
  EXPECT_EQ(player()->getGold(), 4 * yield);
  tap("Button_SlideRight");
  step(1);
  tap("Button_Gold");
  // The second bowl's fish is 3600 seconds older. With the 250 at the start and some 350 played
  // since, that makes 4200 seconds, or 14 spans.
  EXPECT_EQ(player()->getGold(), (4 + 14) * yield);
  tap("Button_SlideRight");
  step(1);
  tap("Button_Gold");
  // The third bowl's fish has been there since second 1 of the clock, so the limit of a bowl at
  // level 1 decides, not the time.
  const int64_t all = (4 + 14) * yield + player()->getMaxGoldInBowl(3, 1);
  EXPECT_EQ(player()->getGold(), all) << "of years, what fits into the bowl";
  tap("Button_SlideLeft");
  step(1);
  tap("Button_Gold");
  EXPECT_EQ(player()->getGold(), all) << "the same hour again";
  settle();
  enter();
  EXPECT_EQ(player()->getGold(), all);
}

TEST_F(JourneyAquarium, AFishSaysWhatItEarns) {
  open(R"("gold": 0)", R"("bowl": {"bowl1": )" + aBowl(1, now() - 3600, 0, 1) + "}, ");
  tap("Button_Gold");
  // An hour's gold over 60 minutes, divided as a floating number because the panel shows a tenth.
  const double minute = static_cast<double>(player()->getGold()) / 60;
  tap("Button_FishBowl_Fish");
  step(0.5);
  EXPECT_EQ(words("Text_GetGold"), format("%.1f/m", minute));
}

TEST_F(JourneyAquarium, AnEmptiedBowlKeepsWhatItsFishHaveEarned) {
  open(R"("gold": 0)", R"("bowl": {"bowl1": )" + aBowl(1, now(), 0, 1) + R"(, "bowl2": )" +
                           aBowl(1, now() - 3600, 0, 1) + "}, ");
  tap("Button_FishBowl_Fish");
  tap("Button_Right");  // to a bowl that nobody has looked into yet
  tap("Button_Reset");
  tap("Button_Close");
  step(0.5);
  EXPECT_TRUE(bowlOf(2).fish.empty());
  tap("Button_Gold");
  // The first bowl's fish has only just begun, so all of this is the second bowl's hour: twelve
  // spans, paid although its fish is gone.
  EXPECT_EQ(player()->getGold(), 12 * player()->getFishProduct("Normal_0", level("Normal_0")));
}

TEST_F(JourneyAquarium, OneBowlComesBackWhateverWasOpen) {
  const int64_t since = now();
  open(R"("gold": 0)",
       R"("bowl": {"bowl1": )" + aBowl(1, since, 0, 3) + R"(, "bowl2": )" + aBowl(1, since, 0, 1) + "}, ");
  for (const char* panel : {"Button_FishBowl", "Button_FishBowl_Fish", "Button_FishBowl_Upgrade"}) {
    SCOPED_TRACE(panel);
    tap(panel);
    journey_->toBackground();
    journey_->toForeground();
    step(1);
    // Coming back must not put a bowl below the open panel; it appears when the panel is closed.
    EXPECT_FALSE(hub()->has("Button_Gold"));
    tap("Button_Close");
    step(0.5);
    EXPECT_TRUE(driver().shows("Button_Gold"));
  }
  // Another app while the next bowl slides in, then there and back before that has ended.
  tap("Button_SlideRight");
  journey_->toBackground();
  journey_->toForeground();
  EXPECT_FALSE(driver().shows("Button_SlideRight"));
  tap("Button_SlideLeft");
  // Its result isn't checked: during the slide the button may not be ready for a tap.
  driver().tap("Button_SlideRight");
  step(1);

  // A second bowl below would drop coins of its own.
  pass(static_cast<double>(since + 310 - now()));
  step(5);
  const int yield = player()->getFishProduct("Normal_0", level("Normal_0"));
  // 310 seconds hold one whole span, so one fish has paid once. Twice the yield would mean that
  // two bowls were running.
  EXPECT_EQ(bowlOf(1).savegold, yield);
  tap("Button_Gold");
  EXPECT_EQ(player()->getGold(), yield);
}

TEST_F(JourneyAquarium, AFishThatWasTouchedAndFedStaysInTheBowl) {
  open(R"("gold": 0)", R"("bowl": {"bowl1": )" + aBowl(1, now(), 0, 1) + "}, ");
  const Node* fish = hub()->find("Normal_0");
  for (int i = 0; i < 12; ++i) {
    driver().tapAt(fish->position());
    EXPECT_TRUE(driver().shows("REMOVEMENU"));
    // The food lies on the far side of the middle, so a fish that followed it would have to cross
    // the water; with its menu open it stays, and the menu with it.
    const Vec2 food{fish->x() < kCentre.x ? 900.0f : 240.0f, 300};
    driver().press(food);
    step(1.5);
    driver().release();
    EXPECT_TRUE(driver().shows("REMOVEMENU"));
    driver().tapAt({fish->x() < kCentre.x ? 900.0f : 240.0f, 500});
    EXPECT_FALSE(driver().shows("REMOVEMENU"));
    // Looked at twice a second for five seconds, as it could leave the canvas only for a moment.
    for (int look = 0; look < 10; ++look) {
      step(0.5);
      EXPECT_TRUE((Rect{0, 0, kCanvas.width, kCanvas.height}.contains(fish->position()))) << fish->x();
    }
  }
}

TEST_F(JourneyAquarium, OverlappingFishAllWait) {
  const std::string since = std::to_string(now());
  open(R"("gold": 0)", R"("bowl": {"bowl1": {"fish": ["Normal_0", "Rare_0"], "time": [)" + since + ", " +
                           since + R"(], "savegold": 0, "level": 2}}, )");
  Node *one = hub()->find("Normal_0"), *other = hub()->find("Rare_0");
  // Exactly on top of each other, so that one tap meets both.
  other->setPosition(one->position());
  driver().tapAt(one->position());
  // Searched below each fish, since both menus have the same name.
  EXPECT_TRUE(one->find("REMOVEMENU")->visible());
  EXPECT_TRUE(other->find("REMOVEMENU")->visible());
}

TEST_F(JourneyAquarium, WhoLeavesWithAFingerInTheWaterFeedsNobody) {
  open(R"("gold": 0)");
  driver().press({300, 300});
  driver().back();
  step(0.5);
  // The finger is lifted after the bowl was left, so its end must not reach anything that belonged
  // to it.
  driver().release();
  EXPECT_TRUE(hub()->mainScene());
}

TEST_F(JourneyAquarium, AFishIsFedTouchedAndTakenOut) {
  open(R"("gold": 0)", R"("bowl": {"bowl1": )" + aBowl(1, now(), 0, 1) + "}, ");
  Node* fish = hub()->find("Normal_0");
  driver().press({300, 300});
  // Closer than 40 to the finger counts as having come to the food.
  auto fed = [&] { return fish->position().distance({300, 300}) < 40; };
  EXPECT_TRUE(driver().until(fed, 40)) << "it comes to the food";
  driver().release();
  driver().tapAt(fish->position());
  tap("REMOVEMENU");
  EXPECT_TRUE(bowlOf(1).fish.empty());
  // Taking a fish out is stored while the bowl is still open, without leaving it first.
  EXPECT_EQ(storedBowl("bowl1")["fish"].size(), 0u);
}

}  // namespace
}  // namespace game
