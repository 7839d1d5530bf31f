/*
 * Plays the world boss through the whole game: from the hub into his hall, through the fight to
 * the result, and back. A test writes the save as JSON through enterHall, starts with enterFight,
 * then throws bombs or lets the angler fall, and reads screen texts, player data and the requests
 * sent. Many tests kill or relaunch the game, because what counts is what was saved by then. Time
 * is moved by hand, step for the running game and pass for the clock. Tests that cross midnight
 * move on past the closed quarter of an hour, so that the next one finds the hall open.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Audio.h"
#include "engine/Format.h"
#include "game/core/Application.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/sync/AchManager.h"
#include "game/worldboss/BossSkillObject.h"
#include "game/worldboss/WorldBossScene.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// Members of a JSON object without the braces, as enterHall sets them into a larger one. A fight
// costs 2 hearts, so 4 are enough for two.
constexpr const char* kStrong = R"("level": 60, "heart": 4, "dia": 500)";

class JourneyWorldBoss : public InHub {
 protected:
  // Null while no fight exists, so waits test it before they use it. Ask again after a scene
  // change instead of keeping the pointer.
  static WorldBossScene* fight() { return Application::CurrentWorldBossScene; }

  // Where every story has been told.
  static void enterHall(const std::string& mina = kStrong,
                        const std::string& boss = R"("level": 1, "hp": -1)") {
    // Both arguments are pasted between braces. The one for the player is followed by a comma, so
    // it may not be empty.
    enter(
        format(R"("player": {%s, "mapinfo": {"Map5": {"map_clear": 150}}}, "worldboss": {%s}, "achievement": {
                    "WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1},
                    "WB_Clear": {"Count": 1, "Reward": 1}, "WB_Fail": {"Count": 1, "Reward": 1}})",
               mina, boss));
    hub()->GoToWorldBoss(false);
    settle();
  }
  static void enterFight() {
    tap("Button_Enter");
    // A failed ASSERT leaves only this helper; the test that called it goes on.
    ASSERT_TRUE(driver().until([] { return fight() && fight()->isRunning(); }, 40));
  }
  // Hooks a bomb and pulls; all that swims there hangs on the hook then.
  static bool pullBomb() {
    // Takes the first bomb that can be caught and lies well inside the picture, puts the hook
    // right on it and taps to pull. False means that none was in reach, and nothing was touched.
    for (const Ptr<BombObject>& bomb : fight()->bombs()) {
      if (!bomb->isCatchable() || bomb->x() < 50 || bomb->x() > 1080) continue;
      fight()->getHook()->setPosition(bomb->position());
      driver().tapAt({1000, 300});
      return true;
    }
    return false;
  }
  // A pulled bomb gets 1.6 seconds to reach him; without one, half a second passes until the next
  // look.
  static void throwBomb() { step(pullBomb() ? 1.6 : 0.5); }
  // Until one has hurt him; gives the health that he has left.
  static int64_t hitBoss() {
    const double full = fight()->boss()->hp();
    // Gives up after 20 tries, so a boss who cannot be hurt fails the check below instead of
    // hanging the test. The health is cut to whole points, the form in which it is compared with
    // the save.
    for (int i = 0; i < 20 && fight()->boss()->hp() == full; ++i) throwBomb();
    EXPECT_LT(fight()->boss()->hp(), full);
    return static_cast<int64_t>(fight()->boss()->hp());
  }
  static void loseHealth() {
    fight()->getPlayer()->setHP(1);
    // Goes on frame by frame until he counts as dead, and does not rely on a single blow being
    // enough.
    while (!fight()->getPlayer()->isDead()) {
      fight()->setPlayerHP(-10);
      step(kFrame);
    }
  }
  static void fall() {
    loseHealth();
    ASSERT_TRUE(driver().until(over, 20));
  }
  // The start of the server's present day plus 86400 seconds. Once the clock has passed midnight
  // this means the next one, so work out the distance before moving time.
  static int64_t midnight() { return UtilManager::getSeverNowDayToSec() + 86400; }
  static bool over() { return driver().shows("Panel_Result"); }
  static bool talks() { return driver().shows("Button_Touch"); }
  // Taps through a story where that button lies below it, and once too often.
  static void tapAway(const char* below) {
    // The spot is fixed before the first tap, so every tap falls on the same place even when the
    // screen changes.
    const Vec2 finger = Director::get().scene()->find(below)->canvasBox().centre();
    bool told;
    do {
      // Read before the tap: when the story is already gone, one more tap still follows, and it
      // falls on the button beneath.
      told = !talks();
      driver().tapAt(finger);
      step(0.5);
    } while (!told);
  }
};

TEST_F(JourneyWorldBoss, TheHallKnowsHimAndHisHunters) {
  enterHall(kStrong, R"("level": 12, "hp": 17864200, "index": 3)");
  EXPECT_EQ(words("Text_Name"), "Kraken Lv 12");
  EXPECT_EQ(words("Text_HP"), "17,864,200/25,200,000");
  // Called for its effect: it forgets the requests so far, so front() below is the first one after
  // this.
  requests();
  serverAway("GET_RANK_AVATAR", 1);
  tap("Tab_Ranking");
  EXPECT_FALSE(hub()->find("Panel_Rank_1")->visible()) << "nobody is known yet";
  EXPECT_EQ(hub()->find("Panel_MyRank")->find<Text>("Text_Score_2")->text(), "");
  // Group 3 has its ranking under type 103, while type 6 adds up everybody's fights.
  EXPECT_EQ(requests("GET_RANK_AVATAR").front().integer("type"), 103);
  EXPECT_TRUE(driver().shows("Score_1"));
  EXPECT_TRUE(hub()->has("Panel_Rank_100"));
  // Here all fights are added up, for as long as she plays.
  server().control("rank", format(R"({"user_id": "%s", "type": 6, "score": 12345678901})", userId()));
  serverAway("GET_RANK_AVATAR", 1);
  tap("Button_Worldrank");
  EXPECT_EQ(hub()->find("Panel_MyRank")->find<Text>("Text_Score_2")->text(), "0")
      << "until the other is there";
  EXPECT_EQ(requests("GET_RANK_AVATAR").front().integer("type"), 6);
  EXPECT_EQ(words("Text_Group"), text("T_WB_All"));
  EXPECT_EQ(words("Panel_MyRank/Text_Score_2"), "12,345,678,901");
  tap("Tab_Ranking");
  settle();
  EXPECT_EQ(words("Text_Group"), format(text("T_WB_Group"), 3)) << "her own again";
  driver().back();
  EXPECT_EQ(requests("SAVE_WORLDBOSS").front().integer("level"), 12);
  EXPECT_TRUE(driver().shows("Button_Start"));
}

TEST_F(JourneyWorldBoss, TheDaysOfferLiesBelowTheQuestion) {
  enterHall(R"("level": 60, "heart": 0, "dia": 500)");
  GameData::SaveGameData(DB_EVENTPOPUP, "");
  tap("Button_Enter");
  step(0.5);
  EXPECT_TRUE(hub()->has("EventLayer"));
  // No closes the question alone; the offer beneath it has to survive the tap.
  tap("Button_NO");
  EXPECT_TRUE(hub()->has("EventLayer"));
}

TEST_F(JourneyWorldBoss, WhoLeavesFromThePauseHearsTheHarbour) {
  enterHall();
  enterFight();
  tap("Button_Option");
  step(0.5);
  EXPECT_TRUE(Audio::playingFiles().empty());
  tap("Panel_Pause/Button_Exit");
  ASSERT_TRUE(driver().until([] { return hub() != nullptr; }));
  step(1);
  // Some music must play again, and it may not be the boss's own track.
  EXPECT_TRUE(std::ranges::any_of(Audio::playingFiles(), [](const std::string& file) {
    return file.starts_with("Sound/BGM/") && !file.ends_with("WorldBoss.m4a");
  }));
}

TEST_F(JourneyWorldBoss, AFightThatIsLeftWhilePausedIsGone) {
  enterHall();
  tap("Button_Enter");
  // Does not wait for isRunning: the fight is left as soon as the angler has come into the
  // picture.
  ASSERT_TRUE(driver().until([] { return fight() && fight()->getPlayer()->x() < kCanvas.width; }, 40));
  // A weak pointer keeps nothing alive, so it is still set at the end if anything holds on to the
  // paused scene.
  const Weak<WorldBossScene> left = fight();
  fight()->showOption(true);
  tap("Panel_Pause/Button_Exit");
  ASSERT_TRUE(driver().until([] { return hub() != nullptr; }));
  EXPECT_FALSE(left);
}

TEST_F(JourneyWorldBoss, HeartsPayOrDiaOrNobodyEnters) {
  struct Row {
    const char* mina;
    const char* price;
    const char* question;
  };
  // One heart is too few, so the price is 20 dia: 19 lead to the shop question, 20 to the question
  // whether to spend them. The second row must stay last, because its question is answered after
  // the loop.
  const Row rows[] = {{R"("heart": 1, "dia": 19)", "-20", "P_NoDia"},
                      {R"("heart": 1, "dia": 20)", "-20", "T_GS_IsSpendDia"}};
  for (const Row& row : rows) {
    enterHall(row.mina);
    EXPECT_EQ(words("Text_dia"), row.price);
    tap("Button_Enter");
    step(0.5);
    EXPECT_TRUE(words("Text_Contents").starts_with(format(text(row.question), 20)));
  }
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return fight() && fight()->isRunning(); }, 40));
  EXPECT_EQ(player()->getDia(), 0);

  fall();
  tap("Panel_Result/Button_Restart");
  EXPECT_TRUE(driver().until([] { return asks("P_NoDia"); }));
  // The fight took the last 20 dia, so Yes leads to the shop, and the start layer of the fight
  // must not be open there.
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return driver().shows("ListView_Shop_4"); }, 20));
  EXPECT_FALSE(hub()->has("WorldBossStartLayer"));
  Director::get().replace(MasterScene::createScene());
  EXPECT_TRUE(driver().until([] { return driver().shows("Button_Enter"); }, 20))
      << "the next hub opens his hall";
}

// "Enter" comes up where she has just tapped his story away, or "OK".
TEST_F(JourneyWorldBoss, AfterAStoryOrAFightTheHallIsSeenForASecondBeforeTheNext) {
  enterHall();
  hub()->GoToStory("WB_Enter", true);
  tapAway("Button_Enter");
  ASSERT_TRUE(driver().shows("Button_Enter")) << "no fight begins";
  enterFight();
  fall();
  step(0.5);
  tap("Panel_Result/Button_OK");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_Enter"); }));
  step(0.8);
  // After 0.8 seconds the button is visible but takes no touch; after a full second it does.
  EXPECT_FALSE(driver().tap("Button_Enter"));
  step(0.2);
  enterFight();
}

TEST_F(JourneyWorldBoss, HeartsThatComeMeanwhilePayForTheNextFight) {
  enterHall(R"("heart": 1, "dia": 20)");
  // One heart grows to two, so the price changes from 20 dia to 2 hearts while the hall is open.
  pass(player()->HEART_DURATION());
  step(1);
  EXPECT_EQ(words("Text_dia"), "-2");
  enterFight();
  fall();
  step(1.3);
  EXPECT_EQ(words("Text_Restart_Need"), "-20");
  // The label still said -20 a moment ago. Two hearts have come since, and they must pay: hearts
  // end at 0 and the 20 dia are untouched.
  pass(2 * player()->HEART_DURATION());
  tap("Panel_Result/Button_Restart");
  ASSERT_TRUE(driver().until([] { return fight() && fight()->isRunning(); }, 40));
  EXPECT_EQ(player()->getHeart(), 0);
  EXPECT_EQ(player()->getDia(), 20);
}

TEST_F(JourneyWorldBoss, ABeatenKrakenPaysOnceAndComesBackStronger) {
  enterHall(kStrong, R"("level": 1, "hp": 300)");
  enterFight();
  EXPECT_EQ(player()->getHeart(), 2);
  // Taken after the hearts are paid and before any bomb, since the rewards are checked as
  // differences.
  const int64_t stones = player()->getDStone(), gold = player()->getGold();
  player()->addBuff("gold", 1);
  for (int i = 0; i < 30 && !fight()->boss()->isDead(); ++i) throwBomb();
  ASSERT_TRUE(fight()->boss()->isDead());
  player()->dailyRecord->BGold = 0;  // the boost has paid already when it runs out
  int coins = 0;
  for (const Ptr<Node>& node : fight()->children()) {
    const auto* drop = dynamic_cast<const GoodsObject*>(node.get());
    // Skips what is not gold, and coins that carry no value.
    if (!drop || drop->type() != kGoodsGold || drop->value() == 0) continue;
    ++coins;
    EXPECT_EQ(drop->value(), 10) << "the next one's gold";
  }
  EXPECT_GT(coins, 0);
  driver().back();
  EXPECT_FALSE(driver().shows("Panel_Pause")) << "the reward is not saved yet";
  ASSERT_TRUE(driver().until(over, 20));
  EXPECT_TRUE(driver().shows("Ribbon"));
  EXPECT_EQ(player()->getDStone() - stones, 5);
  EXPECT_GE(player()->getGold() - gold, 10000);
  step(3);
  EXPECT_EQ(words("Panel_Result/Text_GetGold"), UtilManager::numberWithComma(player()->getGold() - gold));
  const std::vector<Json> scores = requests("ADD_RANK_SCORE");
  // One win sends two scores, first for the ranking of all and then for her group, 101.
  ASSERT_EQ(scores.size(), 2u);
  EXPECT_EQ(scores[0].integer("type"), 6);
  EXPECT_EQ(scores[1].integer("type"), 101);

  // A fresh start reads everything back: he is at level 2 with full health, and the 5 stones have
  // not been paid a second time.
  journey_->launch();
  journey_->enterHub();
  EXPECT_EQ(player()->getWBLevel(), 2);
  EXPECT_EQ(player()->getWBHp(), player()->getWBMaxHp(2));
  EXPECT_EQ(player()->getDStone() - stones, 5);
}

TEST_F(JourneyWorldBoss, BeatenInTheLastSecondTheClockStandsAtZero) {
  enterHall();
  enterFight();
  ASSERT_TRUE(driver().until(
      [] {
        // Heals the angler at every look, or he would fall long before the clock runs out.
        fight()->getPlayer()->setHP(100000);
        return words("Text_Timer") == "0:00";
      },
      200));
  step(1);
  // The blow falls a second after the clock first showed 0:00, and the 3 seconds that follow may
  // not move it any more.
  fight()->boss()->bossDamaged(1e9f);
  step(3);
  EXPECT_EQ(words("Text_Timer"), "0:00");
}

// The game is killed while he sinks.
TEST_F(JourneyWorldBoss, HisDefeatAndWhatHeLeavesAreSavedTogether) {
  // The game ends 0.1 seconds after his death in the first round and 4 in the second; both must
  // leave the same kind of save.
  for (const auto& [later, level] : {std::pair{0.1, 4}, {4.0, 5}}) {
    SCOPED_TRACE(later);
    OnPhone::SetUp();
    enterHall(kStrong, format(R"("level": %d, "hp": 300)", level));
    enterFight();
    // The reward depends on his level, so it is read before he is beaten and the level rises.
    const int64_t stones = player()->getDStone() + player()->getWBClearReward("dstone");
    for (int i = 0; i < 30 && !fight()->boss()->isDead(); ++i) throwBomb();
    ASSERT_TRUE(fight()->boss()->isDead());
    step(later);
    EXPECT_FALSE(over());
    // Looks the page up at each call, because the player is loaded anew between the two readings.
    const auto treasure = [] { return player()->dataTrePet.getTreasurePage("Legend_8")->getCount(); };
    const int pieces = treasure();
    journey_->kill();
    enter();
    EXPECT_EQ(player()->getWBLevel(), level + 1);
    EXPECT_EQ(player()->getDStone(), stones);
    EXPECT_EQ(treasure(), pieces);
    // The comparison counts as 0 or 1: beating level 5 brings one medal, beating level 4 none.
    EXPECT_EQ(achievements()->dataAchieve.getStoryPage("Medal_Kraken")->Count, level == 5) << "his medal";
  }
}

TEST_F(JourneyWorldBoss, TheGroupIsPaidForTheDayBefore) {
  enterHall();
  server().control("rank", format(R"({"user_id": "%s", "type": 101, "score": 99000000})", userId()));
  const int64_t stones = player()->getDStone();
  // She leads the group, but the day is not over, so a second visit pays nothing.
  enterHall();
  EXPECT_EQ(player()->getDStone(), stones) << "others may still pass her";
  tap("Tab_Ranking");
  settle();
  EXPECT_EQ(words("Panel_MyRank/Text_MyRank"), "1");

  pass(86400);
  // One request for the reward goes wrong, yet both visits show 50 stones more: the failure does
  // not lose it, and coming again does not double it.
  serverAway("GET_WB_REWARD", 1, true);
  for (int visit = 0; visit < 2; ++visit) {
    enterHall();
    EXPECT_EQ(player()->getDStone(), stones + 50);
  }
}

TEST_F(JourneyWorldBoss, WhatWasHitStaysHitWhenTheAnglerFalls) {
  enterHall();
  enterFight();
  const int64_t left = hitBoss();
  // The phone takes the game away in the middle of it.
  journey_->toBackground();
  journey_->pass(600);
  journey_->toForeground();
  // Ten minutes in the background must not leave the fight paused.
  EXPECT_FALSE(fight()->isPaused());
  // The first attempt to save fails, so the health found later must have come through another one.
  serverAway("SAVE_WORLDBOSS", 1);
  fall();
  EXPECT_FALSE(driver().shows("Ribbon"));
  // The fall is shown in slow motion; the speed must be back to normal by the time the result is
  // up.
  EXPECT_EQ(Director::get().scheduler().timeScale(), 1);
  tap("Panel_Result/Button_OK");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_Enter"); }, 20)) << "back in the hall";
  settle();
  EXPECT_EQ(player()->getWBHp(), left);
  journey_->launch();
  journey_->enterHub();
  EXPECT_EQ(player()->getWBHp(), left);
}

TEST_F(JourneyWorldBoss, HisLastStoryBeginsWithTheCaption) {
  for (const bool won : {false, true}) {
    SCOPED_TRACE(won ? "won" : "lost");
    // WB_Clear and WB_Fail are left out here, so the closing story is still to be told, whichever
    // way the fight ends.
    enter(R"("player": {"level": 60, "heart": 8, "mapinfo": {"Map5": {"map_clear": 150}}},
             "worldboss": {"level": 1, "hp": -1},
             "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1}})");
    hub()->GoToWorldBoss(false);
    settle();
    enterFight();
    won ? fight()->boss()->bossDamaged(1e9f) : loseHealth();
    ASSERT_TRUE(driver().until(talks, 20));
    const Node* result = fight()->find("Panel_Result");
    EXPECT_FALSE(result->visible());
    ASSERT_TRUE(driver().until([&] { return result->visible(); }, 5));
    step(1);
    const int hearts = player()->getHeart();
    // The taps fall where Button_Restart lies under the story. The last one comes after it has
    // ended, and unchanged hearts show that it bought no fight.
    tapAway("Button_Restart");
    step(1);
    EXPECT_TRUE(over());
    EXPECT_EQ(player()->getHeart(), hearts) << "no other fight begins";
  }
}

// While the camera goes back there is no pause menu to be seen: nobody could leave it.
TEST_F(JourneyWorldBoss, WhoPausesAsTheAnglerFallsSeesTheResult) {
  enterHall();
  enterFight();
  loseHealth();
  const auto isSlow = [] { return Director::get().scheduler().timeScale() < 1; };
  // Slow motion has to begin and end first; the pause is tried in the stretch between that and the
  // result.
  ASSERT_TRUE(driver().until(isSlow, 1));
  ASSERT_TRUE(driver().until([&] { return !isSlow(); }, 5));
  EXPECT_TRUE(driver().until(
      [] {
        // Presses back only while no pause panel is visible. If one did open, the pressing would
        // stop and the wait would run out.
        if (!fight()->find("Panel_Pause")->visible()) driver().back();
        return over();
      },
      20));
}

TEST_F(JourneyWorldBoss, HisWoundsAndWhatTheyBroughtAreHersAsTheCaptionStarts) {
  enterHall();
  enterFight();
  const int64_t gold = player()->getGold(), left = hitBoss();
  loseHealth();
  // The health reaches the player's data before the result panel is visible, and the gold is there
  // by the same moment.
  ASSERT_TRUE(driver().until([&] { return player()->getWBHp() == left; }, 20));
  EXPECT_FALSE(fight()->find("Panel_Result")->visible());
  const int64_t paid = player()->getGold();
  EXPECT_GT(paid, gold);
  // One frame later the game is killed, so the save cannot wait for the result.
  step(kFrame);
  journey_->kill();
  enter();
  EXPECT_EQ(player()->getWBHp(), left);
  EXPECT_EQ(player()->getGold(), paid);
}

TEST_F(JourneyWorldBoss, AFightThatIsLeftOrKilledHasBroughtNothing) {
  for (const bool killed : {false, true}) {
    SCOPED_TRACE(killed ? "killed" : "rows away");
    OnPhone::SetUp();
    enterHall();
    enterFight();
    // Both are noted before the first hit. Whatever the fight brings belongs to the fight until it
    // ends, so these must come back unchanged.
    const int64_t gold = player()->getGold(), health = player()->getWBHp();
    hitBoss();
    step(2);  // its coins are caught
    journey_->toBackground();
    if (killed) {
      journey_->kill();
      enter();
    } else {
      journey_->toForeground();
      tap("Button_Option");
      tap("Panel_Pause/Button_Exit");
      ASSERT_TRUE(driver().until([] { return driver().shows("Button_Enter"); }, 20)) << "back in the hall";
    }
    settle();
    EXPECT_EQ(player()->getGold(), gold);
    EXPECT_EQ(player()->getWBHp(), health);
    EXPECT_TRUE(requests("ADD_RANK_SCORE").empty());
  }
}

TEST_F(JourneyWorldBoss, TheWaveHurtsAllButWhoIsUnderItsDome) {
  for (const bool safe : {true, false}) {
    enterHall();
    enterFight();
    fight()->showSkill(Slam);
    BossSkillObject* wave = nullptr;
    // The skill has no name to look for, so the visible object of that type among the children is
    // taken.
    for (const Ptr<Node>& node : fight()->children())
      if (auto* skill = dynamic_cast<BossSkillObject*>(node.get()); skill && skill->visible()) wave = skill;
    ASSERT_TRUE(wave);
    Player* angler = fight()->getPlayer();
    // Under the dome he stands at the wave's own x. Otherwise he goes 400 towards the side with
    // room: a wave at 700 puts him at 300, one at 300 puts him at 700.
    angler->setX(safe ? wave->x() : wave->x() > 568 ? wave->x() - 400 : wave->x() + 400);
    // Ends as soon as he is hurt or the wave is gone; the check below tells which it was.
    driver().until([&] { return !wave->visible() || angler->getHP() < angler->getMaxHP(); }, 5);
    EXPECT_EQ(angler->getHP() == angler->getMaxHP(), safe);
  }
}

// The finger goes on meanwhile, and would bring the angler back under the arm.
TEST_F(JourneyWorldBoss, ABlowIsNotSteeredAgainst) {
  enterHall();
  enterFight();
  const auto sweeps = [] {
    // Refills his health at every look, since the sweep may take up to 90 seconds to come.
    fight()->getPlayer()->setHP(1000);
    return fight()->boss()->state() == SweepFromLeft;
  };
  ASSERT_TRUE(driver().until(sweeps, 90));
  // Ends any protection from earlier hits, which could otherwise make the blow count for nothing.
  fight()->getPlayer()->setInvincible(0);
  fight()->getPlayer()->setX(500);
  constexpr int kFinger = 3;
  Director::get().touchBegan(kFinger, {600, 250});
  step(0.05);
  const float from = fight()->getPlayer()->x();
  fight()->hitBySkill(0);
  for (int i = 1; i <= 30; ++i) {
    // The finger trembles between 599 and 600, so moves keep arriving for 0.6 seconds. Steering by
    // them would cancel the push to the right.
    Director::get().touchMoved(kFinger, {600.0f - static_cast<float>(i % 2), 250});
    step(0.02);
  }
  Director::get().touchEnded(kFinger, {600, 250});
  EXPECT_GT(fight()->getPlayer()->x(), from + 50);
}

// He sleeps from midnight on, and wakes a quarter of an hour later.
TEST_F(JourneyWorldBoss, AtMidnightTheHallCloses) {
  enterHall();
  // Two minutes are left: a fight is still possible, but the question about the time comes first.
  pass(static_cast<double>(midnight() - now() - 120));
  step(1);
  tap("Button_Enter");
  step(0.5);
  EXPECT_TRUE(asks("T_WB_LimitTime"));
  driver().back();
  pass(125);
  step(2);
  EXPECT_FALSE(driver().shows("Button_Enter"));
  enterHall();
  // The hall is known to be closed from the clock alone, without asking the server.
  EXPECT_TRUE(requests("CHECK_WB_ENABLE").empty());
  step(1);
  EXPECT_TRUE(asks("T_WB_Wait"));
  EXPECT_FALSE(driver().shows("Button_Enter"));
  tap("Button_OK");
  pass(780);  // two minutes before he wakes, whatever the server says
  // The server would now call the hall open. The clock still decides, so no request goes out and
  // she is told to wait.
  server().control("fault", R"({"request": "CHECK_WB_ENABLE", "times": 9,
      "answer": {"code": 0, "flag": true, "index": 1, "level": 1, "hp": 1000}})");
  requests();
  tap("Button_Worldboss");
  step(1);
  EXPECT_TRUE(requests("CHECK_WB_ENABLE").empty());
  EXPECT_TRUE(asks("T_WB_Wait"));
  serverBack("CHECK_WB_ENABLE");
  // Together with the 125 and 780 seconds before, this passes the 900 for which he sleeps.
  pass(180);
  enterHall();
  EXPECT_TRUE(driver().shows("Button_Enter"));
}

TEST_F(JourneyWorldBoss, AFightThatWouldBeginAfterMidnightCostsNothing) {
  enterHall();
  pass(static_cast<double>(midnight() - now() - 5));
  const int64_t hearts = player()->getHeart();
  tap("Button_Enter");
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return fight() != nullptr; }));
  // The scene is there but the fight has not begun when midnight comes. Hearts are taken at the
  // beginning, so none are gone.
  pass(5);
  EXPECT_TRUE(driver().until([] { return asks("T_WB_Wait"); }, 10));
  EXPECT_EQ(player()->getHeart(), hearts);
  pass(960);
}

TEST_F(JourneyWorldBoss, AfterMidnightAFightPaysButHurtsHimNoMore) {
  for (const bool won : {false, true}) {
    SCOPED_TRACE(won ? "won" : "lost");
    enterHall();
    pass(static_cast<double>(midnight() - now() - 60));
    tap("Button_Enter");
    tap("Button_YES");
    ASSERT_TRUE(driver().until([] { return fight() && fight()->isRunning(); }, 40));
    const int64_t gold = player()->getGold(), health = player()->getWBHp();
    hitBoss();
    // Midnight passes during the fight, after the boss was hit.
    pass(60);
    requests();
    won ? fight()->boss()->bossDamaged(1e9f) : loseHealth();
    ASSERT_TRUE(driver().until([] { return asks("T_WB_LimitPlay"); }, 20));
    tap("PopUpUI/Button_OK");
    step(0.5);
    const std::vector<std::string> saves = requests();
    // Both rankings still get their score, but his health and level are not saved, not even after
    // a win.
    EXPECT_EQ(std::ranges::count(saves, "ADD_RANK_SCORE"), 2);
    EXPECT_EQ(std::ranges::count(saves, "SAVE_WORLDBOSS"), 0);
    EXPECT_GT(player()->getGold(), gold);
    EXPECT_EQ(player()->getWBHp(), health);
    EXPECT_EQ(player()->getWBLevel(), 1);
    EXPECT_FALSE(driver().shows("Button_Restart"));
    EXPECT_EQ(driver().see("Panel_Result/Button_OK")->canvasBox().centre().x,
              driver().see(won ? "Panel_Result/Ribbon" : "Panel_Result/Plate")->canvasBox().centre().x)
        << "alone, it stands in the middle";
    pass(960);
  }
}

TEST_F(JourneyWorldBoss, JustBeforeMidnightAgainAsksFirst) {
  enterHall();
  enterFight();
  fall();
  pass(static_cast<double>(midnight() - now() - 90));
  tap("Panel_Result/Button_Restart");
  step(0.5);
  EXPECT_TRUE(asks("T_WB_LimitTime"));
  // The question stays open over midnight, so Yes is judged by the time of the answer and leads to
  // the notice to wait.
  pass(95);
  tap("Button_YES");
  step(0.5);
  EXPECT_TRUE(asks("T_WB_Wait"));
  pass(3600);  // for the next test the hall is open again
}

}  // namespace
}  // namespace game
