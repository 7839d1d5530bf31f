/*
 * Plays fishing trips on a simulated phone and checks what they cost, what they pay and what is
 * still there after the game was killed or launched anew. The fixture's play() writes a player
 * into the hub, puts a play scene in its place and waits until that runs; this has to come before
 * a test uses stage(). From there a test moves touches and game time on through the driver, and
 * calls the stage directly where a state would take long to reach by playing. The boss tests share
 * a derived fixture that also hooks the boss. Scenes are replaced when a run restarts, so stage()
 * looks up the current one at each call.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Application.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "phone/Angling.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"

namespace game {

using phone::Angling;

namespace {

// A strong player with a net and a pet, in a stage.
class JourneyStage : public testing::Test {
 protected:
  // The player text is a fragment of JSON that is set between the braces of "player", so it
  // carries no braces of its own. The default has five hearts. An ASSERT in here returns from this
  // helper, not from the test that called it.
  void play(StageMode mode, const std::string& player = R"("level": 60, "heart": 5, "dia": 500)") {
    journey_.enterHub("\"player\": {" + player + R"(}, "pet": {"Slime": {"Lv": 1, "Cnt": 0}})");
    Director::get().replace(PlayScene::createScene(1, mode));
    ASSERT_TRUE(driver().until([&] { return stage() && stage()->isRunning(); }, 10));
  }

  Driver& driver() { return journey_.driver; }
  // Null while no trip is on, which some tests use to see that she has left.
  static PlayScene* stage() { return Application::CurrentPlayScene; }
  static UserData* player() { return UserData::getInstance(); }

  phone::Journey journey_;
  // Has to stay below journey_: members are built in the order of their declaration, and this one
  // is given journey_'s driver.
  Angling angling_{journey_.driver};
};

TEST_F(JourneyStage, FishAreLandedPaidOnceAndSaved) {
  play(StageMode::Normal);
  // The default player had five hearts, so starting the trip has taken one.
  EXPECT_EQ(player()->getHeart(), 4);
  int64_t gold = player()->getGold(), stones = player()->getTStone();
  for (int i = 0; i < 12; ++i) {
    if (FishObject* fish = angling_.anyFish()) angling_.pullAt(fish);
    driver().step(2.2);
  }
  // Handed over directly, so that the stones have a known sum to be checked against after the
  // result.
  stage()->catchGoods(kGoodsTStone, 3);
  Player* angler = stage()->getPlayer();
  ASSERT_TRUE(driver().until(
      [&] {
        // Refilled at each look, so that the trip doesn't end for want of health and some is left
        // to be counted in the result.
        angler->setHP(angler->getMaxHP());
        return driver().shows("Panel_Result");
      },
      300));
  // The score on the play panel, before the result adds anything. It is kept as text and compared
  // with the result's own score below.
  const std::string caught = stage()->find("Panel_UI")->find<Text>("Text_Score")->text();
  driver().step(4);
  int64_t paid = player()->getGold();
  EXPECT_GT(paid, gold);
  EXPECT_EQ(player()->getTStone(), stones + 3);
  const auto points = [](std::string text) {
    // stoll stops at the first character that is no digit: "1,234" would be read as 1.
    std::erase(text, ',');
    return std::stoll(text);
  };
  EXPECT_GT(points(stage()->find("Panel_Result")->find<Text>("Text_Score")->text()), points(caught))
      << "the health that is left counts";
  auto* shown = dynamic_cast<Text*>(driver().see("Panel_Result/Text_GetGold"));
  ASSERT_TRUE(shown);
  EXPECT_EQ(paid - gold, std::stoll(shown->text()));
  // The counts of the single kinds of fish must add up to the one total that the achievement
  // keeps.
  int landed = 0;
  for (const ObjAchieve& fish : achievements()->dataAchieve.fishes) landed += fish.Count;
  EXPECT_GT(landed, 0);
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("FishCount")->Count, landed);
  ASSERT_TRUE(driver().tap("Panel_Result/Button_OK"));
  ASSERT_TRUE(driver().until([&] { return Application::CurrentMasterScene.get() != nullptr; }, 10));
  EXPECT_EQ(player()->getGold(), paid);
  driver().step(2);
  // Gold is compared three times: in the result, in the hub and after a new launch. A second
  // payment on the way or a lost save would show as a difference.
  journey_.launch();
  journey_.enterHub();
  EXPECT_EQ(player()->getGold(), paid);
}

TEST_F(JourneyStage, WhatATripHasBroughtIsHersAsItsCaptionStarts) {
  play(StageMode::Normal);
  const int64_t before = player()->getGold();
  stage()->catchGoods(kGoodsGold, 500);
  // These 70 are dropped into the scene and not yet caught when the trip ends, but they count: 500
  // + 70 = 570.
  stage()->dropGoods(kGoodsGold, 70, {568, 200});
  stage()->getPlayer()->setHP(0);
  ASSERT_TRUE(driver().until([&] { return player()->getGold() != before; }, 10));
  // The gold has changed while the result is still hidden, so the payment doesn't wait for the
  // panel.
  EXPECT_FALSE(stage()->find("Panel_Result")->visible());
  // One step is all that the game gets to save the payment before it is killed.
  driver().step();
  journey_.kill();
  journey_.enterHub();
  EXPECT_EQ(player()->getGold(), before + 570);
}

TEST_F(JourneyStage, AShortTapPullsAndADragSteers) {
  play(StageMode::Normal);
  Player* angler = stage()->getPlayer();
  float before = angler->x();
  driver().drag({500, 200}, {600, 200}, 0.4);
  // He goes 1.2 points for each point of the finger: 100 points of drag make 120.
  EXPECT_NEAR(angler->x() - before, 120, 1);
  EXPECT_TRUE(angler->facingRight());
  EXPECT_FALSE(stage()->getHook()->isFlying());
  driver().tapAt({500, 200});
  EXPECT_TRUE(stage()->getHook()->isFlying());
  driver().step(1.6);
  EXPECT_FALSE(stage()->getHook()->isFlying());
  // He faces right from the first drag. Two points to the left leave him so; the three points
  // below turn him, though they are spread over two seconds.
  driver().drag({500, 200}, {498, 200}, 0.2);
  EXPECT_TRUE(angler->facingRight());
  driver().drag({500, 200}, {497, 200}, 2);
  EXPECT_FALSE(angler->facingRight()) << "more than three points turn him, however slowly they come";
}

TEST_F(JourneyStage, ASecondTapOnContinueDoesNotPull) {
  play(StageMode::Normal);
  driver().back();
  driver().step(1);
  ASSERT_TRUE(driver().tap("Button_Continue"));
  // The place of the tap on the button is kept, so that the following taps hit the water at the
  // very same spot.
  const Vec2 button = driver().finger();
  driver().tapAt(button);
  EXPECT_FALSE(stage()->getHook()->isFlying());
  // The same tap that was ignored right after the menu closed throws the hook half a second later.
  driver().step(0.5);
  driver().tapAt(button);
  EXPECT_TRUE(stage()->getHook()->isFlying());
}

// A slow screen hears of a touch late, but not wrongly.
TEST_F(JourneyStage, WhatIsATapDoesNotDependOnTheFrames) {
  play(StageMode::Normal);
  Director& director = Director::get();
  struct Case {
    uint32_t held;
    double heard;  // seconds from one frame that hears something to the next
    bool pulls;
  };
  // What counts is the difference of the timestamps, with the limit between 149 and 150. In the
  // first case 0.2 seconds pass between the frames, but the stamps are 120 apart, so it is a tap;
  // in the third 0.1 seconds pass, but the stamps are 150 apart, so it is none.
  for (const Case& one : {Case{120, 0.2, true}, {149, 0.1, true}, {150, 0.1, false}, {170, 0.1, false}}) {
    director.touchBegan(0, {500, 200}, 1000);
    driver().step(one.heard);
    director.touchEnded(0, {500, 200}, 1000 + one.held);
    EXPECT_EQ(stage()->getHook()->isFlying(), one.pulls) << one.held;
    // Time for the hook to come back, or the next case would find it flying from this one.
    driver().step(1.6);
  }
}

TEST_F(JourneyStage, HeStandsStillWhereverTheFingerLeavesTheWater) {
  play(StageMode::Normal);
  // He has several figures among his children. He walks if a visible one plays an animation with
  // this prefix; children that are no Armature are passed over by the cast.
  auto walks = [] {
    const auto& parts = stage()->getPlayer()->children();
    return std::ranges::any_of(parts, [](const Ptr<Node>& part) {
      const auto* figure = dynamic_cast<const Armature*>(part.get());
      return figure && figure->visible() && figure->animation().starts_with("Animation_Move");
    });
  };
  const Vec2 net = driver().see("Btn_Skill")->canvasBox().centre();
  // Two ways to lose the finger in the middle of a walk: it slides on to a button, or he is frozen
  // under it. The release must end the walk in both.
  for (const bool frozen : {false, true}) {
    SCOPED_TRACE(frozen ? "in the ice" : "on the net's button");
    driver().press({400, 300});
    driver().moveTo({frozen ? 200.0f : 600.0f, 300});  // he starts walking as he turns round
    EXPECT_TRUE(walks());
    frozen ? stage()->CatchProcess_Special(kSquid) : driver().moveTo(net);
    driver().release();
    EXPECT_FALSE(walks());
    driver().step(2);
  }
}

TEST_F(JourneyStage, ADragGoesOnWithoutALeapWhateverHindersHim) {
  play(StageMode::Normal);
  std::vector<Ptr<FishObject>> bats;
  for (int i = 0; i < 8; ++i) {
    FishPlan plan;
    plan.key = "Special_Goldbat";
    plan.category = FishCategory::Special;
    // Eight bats at x = 250, 340 and so on to 880. The first four are sent right and the others
    // left, so that one of them soon meets him.
    plan.start = {250.0f + 90 * static_cast<float>(i), 250};
    plan.right = i < 4;
    bats.push_back(make<FishObject>(stage(), plan));
    stage()->addFish(bats.back());
  }
  // Asks the test's own list of bats, which doesn't depend on what the stage does with its fishes.
  auto bitten = [&] {
    return std::ranges::any_of(bats, [](const auto& bat) { return bat->isBatAttached(); });
  };
  Player* angler = stage()->getPlayer();
  angler->setX(300);
  driver().press({200, 200});
  float finger = 200;
  // How far he goes when the finger goes so far.
  auto follow = [&](float way, double seconds = 0.1) {
    // The finger's place adds up from call to call, as in one long drag without a release. The
    // health is refilled so that the long shaking doesn't end the trip.
    const float before = angler->x();
    driver().moveTo({finger += way, 200}, seconds);
    angler->setHP(angler->getMaxHP());
    return angler->x() - before;
  };
  // Unhindered, 300 points of the finger make 300 * 1.2 = 360.
  EXPECT_NEAR(follow(300), 360, 1);
  ASSERT_TRUE(driver().until(bitten, 30));
  // With a bat on him the factor is 0.6: 200 points back make 120.
  EXPECT_NEAR(follow(-200), -120, 1) << "half as fast, from where the bat has bitten him";
  // The finger goes 60 points to and fro. At full speed that makes 72, so a limit of 73 lets him
  // regain his speed when the bat is off, but not catch up on the way he lost while it held him.
  for (int way = 0; way < 40 && bitten(); ++way)
    EXPECT_LE(std::abs(follow(way % 2 ? -60 : 60, 0.4)), 73) << "nor does he leap when it lets go";
  EXPECT_FALSE(bitten()) << "slow shaking helps, too";
  stage()->CatchProcess_Special(kSquid);
  EXPECT_EQ(follow(200), 0);
  // He thaws within these four seconds. The 200 points that the finger went meanwhile must be
  // forgotten: one more point moves him by 1.2, not by 241.
  driver().step(4);
  EXPECT_NEAR(follow(1), 1.2f, 0.1);
  driver().release();
}

TEST_F(JourneyStage, OneFingerSteersAndTheOthersTap) {
  play(StageMode::Normal);
  Director& director = Director::get();
  Player* angler = stage()->getPlayer();
  director.touchBegan(0, {500, 200});
  driver().step(0.2);
  director.touchMoved(0, {550, 200});
  driver().step();
  const float there = angler->x();
  // The second finger comes down and goes 100 points while the first one is steering. It doesn't
  // move him, and when it is lifted it throws the hook, in spite of its way.
  director.touchBegan(1, {900, 200});
  director.touchMoved(1, {1000, 200});
  EXPECT_EQ(angler->x(), there);
  director.touchEnded(1, {1000, 200});
  EXPECT_TRUE(stage()->getHook()->isFlying());
  // The first finger still steers after the other has come and gone, and while the hook is flying.
  director.touchMoved(0, {600, 200});
  driver().step();
  EXPECT_GT(angler->x(), there);
  director.touchEnded(0, {600, 200});
}

// Trash swims among them, too.
TEST_F(JourneyStage, ARunBeginsWithFifteenSwimmers) {
  for (int run = 0; run < 4; ++run) {
    journey_.enterHub();
    Director::get().replace(PlayScene::createScene(1, StageMode::Boss));
    // Doesn't go through play(), because the swimmers are counted as soon as the scene is there,
    // without waiting for it to run.
    ASSERT_TRUE(driver().until([] { return stage() != nullptr; }));
    EXPECT_EQ(stage()->getFishes().size(), 15u);
  }
}

TEST_F(JourneyStage, PauseHoldsEverything) {
  play(StageMode::Normal);
  driver().back();
  ASSERT_TRUE(driver().shows("Panel_Pause"));
  // Position and health both change by themselves in a running trip, as the checks after Continue
  // show, so they tell whether the pause really holds.
  Vec2 fish = stage()->getFishes().front()->position();
  float health = stage()->getPlayer()->getHP();
  driver().step(3);
  EXPECT_EQ(stage()->getFishes().front()->position(), fish);
  EXPECT_EQ(stage()->getPlayer()->getHP(), health);
  driver().tap("Button_Continue");
  driver().step(1);
  EXPECT_NE(stage()->getFishes().front()->position(), fish);
  EXPECT_LT(stage()->getPlayer()->getHP(), health);
  // Leaving the game silences it at once. Coming back there is sound again, but the trip stays
  // behind the pause panel until she goes on.
  journey_.toBackground();
  EXPECT_TRUE(Audio::playingFiles().empty());
  journey_.toForeground();
  EXPECT_TRUE(driver().shows("Panel_Pause"));
  EXPECT_FALSE(Audio::playingFiles().empty());
}

// "Row away" comes up where she taps the water, and one tap there loses all that the trip has brought.
TEST_F(JourneyStage, RowingAwayIsSeenForASecond) {
  play(StageMode::Normal);
  // Kept to be compared with stage(), to tell whether the trip is still the same one.
  const PlayScene* trip = stage();
  driver().back();
  const Vec2 away = driver().see("Panel_Pause/Button_Exit")->canvasBox().centre();
  // At 0.8 seconds the button must not answer yet. The second tap comes at about 1.3 seconds and
  // is heard.
  driver().step(0.8);
  driver().tapAt(away);
  driver().step(0.5);
  ASSERT_EQ(stage(), trip);
  driver().tapAt(away);
  EXPECT_TRUE(driver().until([] { return !stage(); }, 3));
}

TEST_F(JourneyStage, WithoutHealthTheRunIsOver) {
  play(StageMode::Normal);
  // A last point of health drains by itself, so the run ends without any further help.
  stage()->getPlayer()->setHP(1);
  ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 15));
  EXPECT_TRUE(stage()->getPlayer()->isDead());
}

// "Again" comes up where she taps the water, and one tap there costs a heart.
TEST_F(JourneyStage, AgainIsSeenForASecondAndThenAnswersWhoeverTapsOn) {
  play(StageMode::Normal);
  constexpr int kThumb = 7;
  constexpr Vec2 kWater{300, 200};
  // Two by two by four combinations make sixteen runs, each started by the "Again" of the one
  // before.
  for (const bool thumb : {false, true})
    for (const bool swipes : {false, true})
      for (const double pace : {0.3, 0.5, 1.0, 1.5}) {
        SCOPED_TRACE(format("%.1f s%s%s", pace, thumb ? ", a thumb on the water" : "",
                            swipes ? ", after a swipe over the catch" : ""));
        const PlayScene* over = stage();
        // One heart pays for exactly one more run, and it is given anew in each round.
        player()->setHeart(1);
        // This touch goes down before the run ends and is lifted after the next has begun. A
        // finger resting on the screen must not keep the button from answering another.
        if (thumb) Director::get().touchBegan(kThumb, kWater);
        stage()->getPlayer()->setHP(1);
        ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 15));
        const double seen = Director::get().seconds();
        // Seconds since the result came up. The button's deaf time is measured from there.
        const auto time = [seen] { return Director::get().seconds() - seen; };
        const Vec2 again = stage()->find("Button_Restart")->canvasBox().centre();
        const Vec2 list = stage()->find("ListView_Item")->canvasBox().centre();
        if (swipes) driver().drag(list, list - Vec2{100, 0});
        // The taps are timed from the start and not from one another, so the time that a tap takes
        // doesn't add up. At a pace of 0.3 without a swipe they fall at about 0, 0.3, 0.6, 0.9 and
        // 1.2 seconds, and the fifth is the first that may restart. Tapping on must not put the
        // answer off beyond 2.5 seconds.
        for (int taps = 1; stage() == over && time() < 2.5; ++taps) {
          driver().tapAt(again);
          EXPECT_TRUE(stage() == over || time() >= 1);
          driver().until([&] { return time() >= taps * pace; });
        }
        ASSERT_NE(stage(), over);
        if (thumb) Director::get().touchEnded(kThumb, kWater);
        ASSERT_TRUE(driver().until([&] { return stage() && stage()->isRunning(); }));
      }
}

TEST_F(JourneyStage, TheNetEmptiesTheWater) {
  play(StageMode::Normal);
  int nets = player()->getItem("net");
  ASSERT_GT(nets, 0);
  constexpr int kCombo = 500;  // more than swim there
  // The combo is raised before the net is cast. It can pass 500 at the end only if it outlived the
  // wait for the net and the net's catch was added to it.
  for (int i = 0; i < kCombo; ++i) stage()->CatchProcess_Combo();
  ASSERT_TRUE(driver().tap("Btn_Skill"));
  // The net is taken from her belongings with the tap, before it has caught anything.
  EXPECT_EQ(player()->getItem("net"), nets - 1);
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DNet")->getCount(), 1);
  driver().step(1);
  driver().back();
  ASSERT_TRUE(driver().tap("Button_Continue"));
  EXPECT_TRUE(stage()->isPaused());  // the clock waits for the net
  // The net is at work as long as this panel is there.
  ASSERT_TRUE(driver().until([&] { return !stage()->has("Panel_back"); }, 15));
  driver().step(1);
  EXPECT_FALSE(stage()->isPaused());
  auto* score = dynamic_cast<Text*>(driver().see("Text_Score"));
  ASSERT_TRUE(score);
  EXPECT_NE(score->text(), "0");
  auto* combo = dynamic_cast<BitmapLabel*>(driver().see("Bmf_Combo"));
  ASSERT_TRUE(combo) << "it has waited, too";
  EXPECT_GT(std::stoi(combo->text()), kCombo);

  // Some rods hold one that comes by itself.
  player()->equip(kEquipPole).assign(19, kEquipOwned);
  StatsManager::getInstance()->resetValue();
  // Which catch brings the net isn't fixed, so up to 2000 are tried and the loop ends with the
  // first that does.
  for (int catches = 0; catches < 2000 && !stage()->isNetOut(); ++catches)
    stage()->showDeadEffect({500, 450}, false);
  EXPECT_TRUE(stage()->isNetOut());
  // The net that came by itself isn't taken from her own.
  EXPECT_EQ(player()->getItem("net"), nets - 1);
}

TEST_F(JourneyStage, TheNetFreesWhoIsFrozen) {
  play(StageMode::Normal);
  stage()->CatchProcess_Special(kSquid);
  // The button has to answer although he is frozen and can't be steered.
  ASSERT_TRUE(driver().tap("Btn_Skill")) << driver().why();
  ASSERT_TRUE(driver().until([] { return !stage()->isNetOut(); }, 15));
  driver().step(0.1);
  // This is the schedule that keeps him frozen; the net must have ended it.
  EXPECT_FALSE(stage()->isScheduled("schFreezeEffect"));
}

// A plan for a robot at the given place. What isn't set here keeps the defaults of FishPlan.
FishPlan robotAt(Vec2 start) {
  FishPlan plan;
  plan.key = "Special_Robot";
  plan.category = FishCategory::Special;
  plan.start = start;
  return plan;
}

TEST_F(JourneyStage, TheNetLeavesAloneWhatIsAboard) {
  play(StageMode::Normal);
  const FishPlan plan = robotAt({500, 200});
  Ptr<FishObject> robot = make<FishObject>(stage(), plan);
  stage()->addFish(robot);
  auto landed = [&] { return achievements()->dataAchieve.getFishPage(plan.key)->getCount(); };
  const auto& fishes = stage()->getFishes();
  // The stage may have robots of its own, which the net lands as well. The one added above is in
  // the list, too, and so is part of this number.
  auto robots =
      std::count_if(fishes.begin(), fishes.end(), [&](const auto& f) { return f->key() == plan.key; });
  auto before = landed();
  // Taken aboard after the count was read and before the net is cast. If the net took it once
  // more, the total would be one too high.
  robot->takenFish(true);
  ASSERT_TRUE(driver().tap("Btn_Skill"));
  ASSERT_TRUE(driver().until([&] { return !stage()->has("Panel_back"); }, 15));
  driver().step(1);
  EXPECT_EQ(landed(), before + robots);
}

TEST_F(JourneyStage, RobotsThatWereLetGoCountAnew) {
  play(StageMode::Normal);
  const FishPlan plan = robotAt({1100, 200});
  std::vector<Ptr<FishObject>> robots;
  for (int i = 0; i < 10; ++i) {
    robots.push_back(make<FishObject>(stage(), plan));
    stage()->addFish(robots.back());
  }
  driver().step(3);
  // All ten are hooked and, a moment later, let go. Whoever is still in sight after that must
  // carry the count again.
  for (const auto& robot : robots) robot->catched(stage()->getHook(), {});
  driver().step(0.1);
  for (const auto& robot : robots) robot->releasedFish();
  driver().step(2.5);
  std::erase_if(robots, [](const auto& robot) { return !robot->visible(); });  // swum away
  // Without this, an empty list would pass the loop below without a single check.
  ASSERT_FALSE(robots.empty());
  for (const auto& robot : robots) EXPECT_TRUE(robot->has("Special_Robot_Count"));
}

TEST_F(JourneyStage, AnotherRunCostsWhatItsButtonSays) {
  play(StageMode::Normal, R"("level": 60, "heart": 1, "dia": 500)");
  const int64_t dia = player()->getDia();
  stage()->getPlayer()->setHP(1);
  ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 15));
  // "Again" doesn't answer in the first second after the result has come up.
  driver().step(1.3);
  auto* price = dynamic_cast<Text*>(driver().see("Text_Restart_Need"));
  ASSERT_TRUE(price);
  // The only heart went into this run, so the next one is offered for dia.
  EXPECT_EQ(price->text(), "-10");
  ASSERT_TRUE(driver().tap("Button_Restart"));
  // The tap is tried until the question has come up and its button answers. With "no" nothing is
  // spent, as the last line confirms.
  ASSERT_TRUE(driver().until([&] { return driver().tap("Button_NO"); }, 2)) << driver().why();
  // Sets the heart timer back by one full duration, so that a heart is due now.
  player()->setHeartTimer(UtilManager::getServerNowTime() - player()->HEART_DURATION());
  driver().step(1.1);
  EXPECT_EQ(price->text(), "-1") << "a heart has come meanwhile";
  ASSERT_TRUE(driver().tap("Button_Restart"));
  ASSERT_TRUE(driver().until([&] { return stage() && stage()->isRunning(); }, 10));
  // The heart that came was spent and the dia are untouched: she paid the price the button named
  // last.
  EXPECT_EQ(player()->getHeart(), 0);
  EXPECT_EQ(player()->getDia(), dia);
}

TEST_F(JourneyStage, APetComesHelpsAndLeaves) {
  play(StageMode::Normal);
  ASSERT_TRUE(driver().tap("Btn_Skill_Pet"));
  driver().step(3);
  EXPECT_FALSE(driver().shows("Btn_Skill_Pet"));  // the only one
}

// The second number in Linux's /proc/self/statm counts the pages of the process that are in
// memory. If the file can't be read the result is 0, and the comparison below fails, as 0 is not
// less than 0.
size_t residentPages() {
  size_t all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident;
}

// Half an hour of game time: it restarts by itself as long as there are hearts.
TEST_F(JourneyStage, FishesByItselfStageAfterStage) {
  play(StageMode::Normal, R"("level": 60, "heart": 90)");
  hubMemory()->AutoPlayEnabled = true;
  // The switch is set after the first run has begun, so a new one is started with it.
  stage()->restart();
  // Ten minutes to warm up, so that what is loaded once and kept is already in the first
  // measurement. The twenty that follow may add less than a tenth to it.
  driver().step(600);
  int64_t hearts = player()->getHeart();
  const int64_t gold = player()->getGold();
  size_t before = residentPages();
  driver().step(1200);
  // More than two hearts must be gone, which takes several restarts, even if some hearts have
  // grown back meanwhile.
  EXPECT_LT(player()->getHeart(), hearts - 2);
  ASSERT_TRUE(stage());
  EXPECT_TRUE(stage()->isAutoGame());
  EXPECT_LT(residentPages(), before * 1.1);
  EXPECT_GT(player()->getGold(), gold);
}

// Somebody calls while the game asks whether to go on fishing by itself.
TEST_F(JourneyStage, TheMenuHoldsTheGameWhateverIsAnsweredOverIt) {
  hubMemory()->AutoPlayEnabled = true;
  play(StageMode::Normal);
  ASSERT_TRUE(driver().until([&] { return driver().tap("Panel_AutoGo"); }, 5));
  // Going away and coming back puts the pause menu up while the question is still open. Its answer
  // must not set the game going under the menu; that is left to Continue.
  journey_.toBackground();
  journey_.toForeground();
  ASSERT_TRUE(driver().until([&] { return driver().tap("Button_NO"); }, 5)) << driver().why();
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Continue"); }, 5));
  EXPECT_TRUE(stage()->isPaused());
  EXPECT_TRUE(driver().tap("Button_Continue"));
  EXPECT_FALSE(stage()->isPaused());
}

TEST_F(JourneyStage, WhatIsCountedHidesNothing) {
  play(StageMode::Normal);
  stage()->catchGoods(kGoodsGold, 154'321);
  constexpr float kCoinEnds = 133;
  const Text* gold = stage()->find("Panel_UI")->find<Text>("Text_GetGold");
  // The text ends at its x and grows to the left, so x less the width of its ink is where the
  // first digit starts. Six digits must not reach the coin.
  EXPECT_GT(gold->x() - gold->label()->inkBox().width, kCoinEnds);
}

// The angler's rod reaches over the edge at which he stands.
TEST_F(JourneyStage, AllOfTheHookIsSeenAtTheEdges) {
  play(StageMode::Normal);
  constexpr float kHalf = 20;
  const Hook* hook = stage()->getHook();
  for (const float edge : {5.0f, 1131.0f}) {
    driver().drag({568, 200}, {edge, 200}, 1);
    driver().step(4);
    // The hook is 20 points wide to each side of its x, so it is seen whole as long as x keeps
    // that far from both edges.
    EXPECT_GE(hook->x(), kHalf);
    EXPECT_LE(hook->x(), kCanvas.width - kHalf);
  }
}

// For duels. Tests that need a special player call play() themselves and then hook the boss.
class JourneyStageBoss : public JourneyStage {
 protected:
  void hookBoss() {
    play(StageMode::Boss);
    ASSERT_TRUE(angling_.hookBoss());
  }
};

TEST_F(JourneyStageBoss, ABeatenBossClearsTheMap) {
  // That of the sixth land has a medal, too.
  play(StageMode::Boss, R"("level": 200, "heart": 5, "map": 6)");
  DataAchieve& records = achievements()->dataAchieve;
  // Read before the duel, because the check is for one medal more and not for a fixed number.
  const int64_t medal = records.getStoryPage("Medal_Fighter")->Count;
  ASSERT_TRUE(angling_.hookBoss());
  angling_.winDuel();
  ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 30));
  EXPECT_GE(DataManager::getInstance()->isMapState(), 150);
  EXPECT_TRUE(stage()->isBossTaken());
  EXPECT_EQ(records.getFishPage("Boss_6")->getCount(), 1);
  EXPECT_EQ(records.getQuestPage("DBossGet")->getCount(), 1);
  EXPECT_EQ(records.getStoryPage("Medal_Fighter")->Count, medal + 1);
  // Whatever the duel did to the speed of time must be undone by now, or the next scene would run
  // at that speed.
  EXPECT_EQ(Director::get().scheduler().timeScale(), 1);
}

// The land is cleared by the last blow, and the result comes nine seconds later.
TEST_F(JourneyStageBoss, WhatTheRunHadBroughtIsKeptWithHisLastBlow) {
  for (const bool killed : {true, false}) {
    hookBoss();
    const int64_t before = player()->getGold();
    stage()->catchGoods(kGoodsGold, 500);
    angling_.winDuel();
    // The catch is paid within a second of the last blow, long before the result panel.
    ASSERT_TRUE(driver().until([&] { return player()->getGold() != before; }, 1));
    const int64_t caught = player()->getGold() - before;
    EXPECT_GE(caught, 500);
    EXPECT_GE(data()->isMapState(), kMapCleared);
    driver().step();
    if (killed) {
      journey_.kill();
      journey_.enterHub();
      EXPECT_EQ(player()->getGold() - before, caught);
      EXPECT_GE(data()->isMapState(), kMapCleared);
      // The map was cleared before the kill, but its celebration wasn't shown. It has to come when
      // she next opens the map.
      MasterScene* hub = Application::CurrentMasterScene;
      hub->GoToMapScene(false);
      EXPECT_TRUE(driver().until([&] { return hub->has("LANDCLEAR"); })) << "it is still to be celebrated";
      continue;
    }
    ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 30));
    driver().step(5);
    // If the game lives on, the boss's coins are added to the first payment. The panel must name
    // the sum of both, written with the same delimiters.
    EXPECT_GT(player()->getGold() - before, caught) << "the boss's own coins";
    EXPECT_EQ(UtilManager::numberWithDelimiterChar(player()->getGold() - before),
              dynamic_cast<Text*>(driver().see("Panel_Result/Text_GetGold"))->text());
  }
}

TEST_F(JourneyStageBoss, TheResultNamesWhatABoostHadPaidBeforeItRanOut) {
  hookBoss();
  player()->addBuff("gold", 1);
  const int64_t before = player()->getGold();
  stage()->catchGoods(kGoodsGold, 5000);
  angling_.winDuel();
  ASSERT_TRUE(driver().until([&] { return player()->getGold() != before; }, 1));
  // Ends the boost between the payment and the result. A panel that worked the sum out again now
  // would name less than she was paid.
  player()->dailyRecord->BGold = 0;
  ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 30));
  driver().step(5);
  EXPECT_EQ(UtilManager::numberWithDelimiterChar(player()->getGold() - before),
            dynamic_cast<Text*>(driver().see("Panel_Result/Text_GetGold"))->text());
}

// The result comes six seconds after him.
TEST_F(JourneyStageBoss, WhatHeDropsIsKeptOnceHeLiesOnTheDeck) {
  const auto landed = [] { return achievements()->dataAchieve.getAchievePage("BossCount")->Count; };
  for (const bool killed : {true, false}) {
    hookBoss();
    const int64_t before = player()->getGold(), bosses = landed();
    angling_.winDuel();
    // This count rises when the boss is landed, which is the moment from which his drops must be
    // kept.
    ASSERT_TRUE(driver().until([&] { return landed() > bosses; }));
    driver().step();
    // What is stored one step after the landing. Both ways on, a kill and the ordinary result,
    // must end with the same belongings: nothing lost and nothing given twice.
    const auto had = phone::Belongings().read();
    EXPECT_GT(player()->getGold(), before);
    if (killed) {
      journey_.kill();
      journey_.enterHub();
    } else {
      ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 30));
    }
    const phone::Belongings hers;
    EXPECT_EQ(hers.differences(had, hers.read(), 60), std::vector<std::string>()) << killed;
  }
}

// Of two tries one is left, of one none.
TEST_F(JourneyStageBoss, WithoutATryAgainCostsDia) {
  for (const int tries : {2, 1}) {
    // The tries left and the time they were counted at, joined by a colon. Starting the run uses
    // one. There are hearts enough, so a price of 10 can come only from the lack of tries.
    play(StageMode::Boss, format(R"("heart": 5, "dia": 500, "mapinfo": {"Map1": {"map_boss": "%d:%lld"}})",
                                 tries, UtilManager::getServerNowTime()));
    stage()->getPlayer()->setHP(1);
    ASSERT_TRUE(driver().until([&] { return driver().shows("Panel_Result"); }, 15));
    EXPECT_EQ(stage()->find<Text>("Text_Restart_Need")->text(), tries == 2 ? "-1" : "-10");
  }
}

// The fish flee from him, but the net is paid for.
TEST_F(JourneyStageBoss, ANetKeepsItsFishWhenTheBossComes) {
  play(StageMode::Boss);
  // Enough to bring the boss: he is there within three seconds of the net's being cast.
  for (int i = 0; i < 12; ++i) stage()->bossParticleEffect({500, 200});
  driver().step(0.7);
  const Ptr<FishObject> fish = stage()->getFishes().front();
  // In the middle of the canvas, so that it can't have swum out of sight by itself.
  fish->setX(kCentre.x);
  ASSERT_TRUE(driver().tap("Btn_Skill"));
  ASSERT_TRUE(driver().until([&] { return stage()->getBoss() != nullptr; }, 3));
  driver().step(1.2);
  // The net must still be at work here, or the fish's being visible would prove nothing.
  ASSERT_TRUE(stage()->has("Panel_back"));
  EXPECT_TRUE(fish->visible());
}

// One wrong step is forgiven, the next costs a second; the asked way costs the boss health.
TEST_F(JourneyStageBoss, TheReelWantsToBeTurnedTheAskedWay) {
  // The panel asks either for turning or for tapping. It is set up again until it asks for
  // turning.
  hookBoss();
  while (!angling_.turns()) stage()->initBossPanel();
  BossObject* boss = stage()->getBoss();
  float health = boss->health();
  angling_.turnReel(!angling_.clockwise());
  EXPECT_EQ(boss->health(), health);
  EXPECT_TRUE(driver().shows("Attack_Fail"));
  // The right way, but still within the second that the mistake costs, so it does no harm to the
  // boss.
  angling_.turnReel(angling_.clockwise());
  EXPECT_EQ(boss->health(), health);
  driver().step(1);
  angling_.turnReel(angling_.clockwise());
  EXPECT_LT(boss->health(), health);
}

TEST_F(JourneyStageBoss, EachThumbStrikesThoughTheOtherIsStillDown) {
  hookBoss();
  while (angling_.turns()) stage()->initBossPanel();
  BossObject* boss = stage()->getBoss();
  const float health = boss->health();
  Director& director = Director::get();
  const Node* button = driver().see("Button_Tap");
  const Vec2 place = button->toCanvas(Vec2{button->size().width, button->size().height} / 2);
  // A single tap first, to learn how much health one blow takes.
  director.touchBegan(1, place);
  director.touchEnded(1, place);
  const float blow = health - boss->health();
  EXPECT_GT(blow, 0);
  // Finger 1 goes down, then 2 down and 1 up, 1 down and 2 up, 2 down and 1 up, so one is always
  // down when the next strikes. That makes four blows, and five with the first tap.
  director.touchBegan(1, place);
  for (int thumb : {2, 1, 2}) {
    driver().step(0.05);
    director.touchBegan(thumb, place);
    director.touchEnded(3 - thumb, place);
  }
  director.touchEnded(2, place);
  EXPECT_NEAR(health - boss->health(), 5 * blow, 1);
}

// Each step of the finger is a blow, and forty sounds a second are a roar.
TEST_F(JourneyStageBoss, ATurningReelIsHeardADozenTimesASecond) {
  hookBoss();
  while (!angling_.turns()) stage()->initBossPanel();
  int heard = 0;
  // Counts the sounds of a struck boss by their file name; a match adds 1.
  Audio::setListener(
      [&](const std::string& file) { heard += file.find("Boss_Damage") != std::string::npos; });
  const int64_t began = driver().clock().steadyMicros();
  for (int i = 0; i < 4; ++i) angling_.turnReel(angling_.clockwise());
  const double seconds = static_cast<double>(driver().clock().steadyMicros() - began) / 1e6;
  // The listener refers to a local variable, so it has to be taken off before the test returns.
  Audio::setListener({});
  // Bounded on both sides: too few sounds would seem like a silent reel, too many would run
  // together.
  EXPECT_GE(heard, 5 * seconds);
  EXPECT_LE(heard, 13 * seconds);
}

TEST_F(JourneyStageBoss, ALostDuelBeginsTheGaugeAgain) {
  hookBoss();
  stage()->getBoss()->addNowBossHp(-1);
  journey_.toBackground();
  journey_.toForeground();
  // A duel that was interrupted waits without the pause menu and goes on by itself, until its time
  // runs out and the boss is lost.
  EXPECT_TRUE(stage()->isPaused());
  EXPECT_FALSE(driver().shows("Panel_Pause"));
  ASSERT_TRUE(driver().until([&] { return !driver().shows("Panel_BossUI"); }, 10));
  EXPECT_LT(DataManager::getInstance()->isMapState(), 150);
  EXPECT_FALSE(stage()->isPaused());
  auto* count = dynamic_cast<Text*>(driver().see("Text_FishCount"));
  ASSERT_TRUE(count);
  driver().step(0.1);
  // The count of fish that leads to the boss starts from zero again.
  EXPECT_EQ(count->text().substr(0, 2), "00");
  EXPECT_TRUE(driver().until([&] { return !stage()->getBoss()->visible(); }, 10));
}

TEST_F(JourneyStageBoss, WhoIsCalledWhileHeFleesComesWhole) {
  hookBoss();
  ASSERT_TRUE(driver().until([&] { return !driver().shows("Panel_BossUI"); }, 10));
  // Called anew while the first flight is still going on. Its end must not hide the boss who has
  // just come.
  stage()->getSpawner()->bossSpawn();
  driver().step(4);
  EXPECT_TRUE(stage()->getBoss()->visible());
}

// The warning lies over the controls.
TEST_F(JourneyStageBoss, ADuelWaitsForALostServer) {
  hookBoss();
  stage()->warningPopup();
  // As long as a whole duel lasts at most. If its time ran on under the warning, the panel would
  // be gone after the OK.
  driver().step(10);
  ASSERT_TRUE(driver().tap("Button_OK"));
  driver().step(0.5);
  EXPECT_TRUE(driver().shows("Panel_BossUI"));
  EXPECT_TRUE(driver().until([&] { return !driver().shows("Panel_BossUI"); }, 10));
}

// The pull goes on as if nothing had been, and a boss who is hooked again on his way out duels again.
TEST_F(JourneyStageBoss, ALostDuelLetsTheCastFlyOn) {
  hookBoss();
  Hook* hook = stage()->getHook();
  // While the duel lasts the hook stays exactly here; the second after it proves that.
  const Vec2 held = hook->position();
  driver().step(1);
  EXPECT_EQ(hook->position(), held);
  for (int duel = 0; duel < 2; ++duel) {
    ASSERT_TRUE(driver().until([&] { return !driver().shows("Panel_BossUI"); }, 10));
    EXPECT_TRUE(stage()->getBoss()->visible()) << "he flees";
    EXPECT_TRUE(hook->isFlying());
    driver().step(0.2);
    EXPECT_NE(hook->position(), held);
    // Hooked again in the first round only, while he flees. The second round then sees the same
    // ending once more.
    if (duel == 0) stage()->getBoss()->catched(nullptr, {});
  }
}

}  // namespace
}  // namespace game
