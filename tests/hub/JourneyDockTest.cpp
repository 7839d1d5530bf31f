/*
 * Plays the dock in the hub, where a crew fishes by itself, and checks that charges, fish, quests
 * and gold agree. A test enters with a given number of charges, notes the counters, lets time pass
 * and compares the differences. fish() keeps new charges from arriving and ends with finish(),
 * which brings the crew to rest, so that nothing is half done when the counters are read. Two
 * tests also build a dock of their own, to look at its crew or to hand it a catch directly.
 */
#include <gtest/gtest.h>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Random.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/hub/AutoHook.h"
#include "game/hub/AutoNPC.h"
#include "game/hub/AutoPlayLayer.h"
#include "game/hub/MainScene.h"
#include "game/player/StatsManager.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/PlayScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyDock : public InHub {
 protected:
  void SetUp() override {
    InHub::SetUp();
    journey_->crew = true;
  }
  // The further sections are pasted in behind the player's, so they have to begin with a comma.
  // The seed is set after entering, so what entering draws doesn't matter, and fish(0) clears away
  // what has begun meanwhile.
  static void enterDock(int charges, const std::string& more = "") {
    enter(R"("player": {"gold": 1000, "map": 3, "af_count": )" + std::to_string(charges) + "}" + more);
    Random::seed(1);
    fish(0);
  }
  // Charges don't come back meanwhile.
  static void fish(int seconds) {
    for (; seconds > 0; --seconds) {
      // Set anew before each second: over a long run a single reset would leave time enough for a
      // charge to return. The one after the loop covers the seconds that finish() takes.
      player()->setAutoFishTimer(now());
      step(1);
    }
    player()->setAutoFishTimer(now());
    finish();
  }
  // Nobody begins anything new, and what flies comes down.
  static void finish() {
    // This value of the stored tutorial holds the crew back. It is reset after five seconds, so
    // that the next call finds them fishing again.
    GameData::SaveGameData(DB_TUTORIAL, "99");
    step(5);
    GameData::SaveGameData(DB_TUTORIAL, "0");
  }
  static int64_t gold() { return player()->dataPlayer.gold; }
  // The share is 5 percent and 5 more for each step of the local factor: with 1000 gold and a
  // factor of 3 it is 1000 / 100 * 20 = 200.
  static int coinValue() {
    return static_cast<int>(StatsManager::getInstance()->getNowGoldData() / 100 *
                            (MapManager::getInstance()->getLocalFactor() * 5 + 5));
  }
  // As many as the lobby's panel counts.
  static int landed() {
    const SpawnMapData* sea = MapManager::getInstance()->getMapData();
    std::vector<std::string> fish = sea->normal;
    // Only the first of the rare ones is looked up, and names for which the panel has no text are
    // passed over.
    fish.push_back(sea->rare.front());
    fish.insert(fish.end(), sea->special.begin(), sea->special.end());
    int sum = 0;
    for (const std::string& name : fish)
      if (Text* count = hub()->find("Panel_Fish")->child<Text>(name))
        sum += UtilManager::StringToInt(count->text());
    return sum;
  }
  static int64_t quest(const char* name) { return achievements()->dataAchieve.getQuestPage(name)->Count; }
  // The container is found through the plus button, which is a child of it. The pointers are
  // borrowed and good only while that dock stands.
  template <class T>
  static std::vector<T*> on(Node* dock) {
    std::vector<T*> found;
    for (const Ptr<Node>& child : dock->find("AddIcon")->parent()->children())
      if (T* one = dynamic_cast<T*>(child.get())) found.push_back(one);
    return found;
  }
  // Fish on the hooks.
  static int64_t hanging() {
    // Gold on a hook is left out, as it is no fish and costs no charge.
    return std::ranges::count_if(on<AutoNPC>(hub()), [](const AutoNPC* angler) {
      return !angler->bitten().empty() && angler->bitten() != kGoldCatch;
    });
  }
};

TEST_F(JourneyDock, EveryFishCostsAChargeAndPaysGold) {
  enterDock(200);
  const int64_t charges = player()->getAutoFishCount(), gold = this->gold(), counted = quest("DAutoFish");
  const int before = landed();
  fish(600);
  const int64_t spent = charges - player()->getAutoFishCount();
  EXPECT_GT(spent, 15);
  EXPECT_EQ(landed() - before, spent);
  EXPECT_EQ(quest("DAutoFish") - counted, spent);
  EXPECT_GT(this->gold(), gold);
  // Gold comes in whole coins, so whatever was earned divides evenly by the value of one.
  EXPECT_EQ((this->gold() - gold) % coinValue(), 0);
}

// Equipment, treasures, medals and the guild have the dock built anew when they close.
TEST_F(JourneyDock, ItsMinutesAreAnAchievement) {
  enterDock(200);
  const auto count = [] { return achievements()->dataAchieve.getAchievePage("AutoFishHour")->Count; };
  const int before = count();
  // Six times 30 seconds are three minutes. A dock that began counting from nothing whenever it is
  // rebuilt would never get to a full minute.
  for (int part = 0; part < 6; ++part) {
    step(30);
    hub()->mainScene()->refreshAutoFish();
  }
  EXPECT_NEAR(count() - before, 3, 1);
}

// She has signed out, and the game is about to begin anew.
TEST_F(JourneyDock, WhatNobodyWouldKeepDoesNotCount) {
  enterDock(200);
  const auto minutes = [] { return achievements()->dataAchieve.getAchievePage("AutoFishHour")->Count; };
  const int64_t before = gold(), counted = minutes();
  // The 100 seconds that follow would otherwise bring gold and more than one minute.
  data()->RequestStopFlag = true;
  fish(100);
  EXPECT_EQ(gold(), before);
  EXPECT_EQ(minutes(), counted);
}

TEST_F(JourneyDock, WhatHasBittenIsKeptWhenSheSetsSail) {
  enterDock(200);
  while (hanging() == 0) {
    player()->setAutoFishTimer(now());
    step(0.1);
  }
  // What is counted already and what still hangs must both be there after the restart. Only one
  // frame passes before the game is killed, so the catch has to be kept right when she leaves.
  const int64_t landed = quest("DAutoFish") + hanging();
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  driver().step();
  journey_->kill();
  enter();
  EXPECT_EQ(quest("DAutoFish"), landed);
}

// A game that ends at any moment keeps both or neither.
TEST_F(JourneyDock, NoChargeGoesWithoutItsFish) {
  enterDock(200);
  const int64_t charges = player()->getAutoFishCount(), counted = quest("DAutoFish");
  // Looks every tenth of a second, so a charge taken at the cast or the bite, before its fish
  // counts, would show up.
  auto expectEven = [&] { ASSERT_EQ(charges - player()->getAutoFishCount(), quest("DAutoFish") - counted); };
  for (int trip = 0; trip < 10; ++trip) {
    while (hanging() == 0) {
      player()->setAutoFishTimer(now());
      step(0.1);
      expectEven();
    }
    const int64_t landed = quest("DAutoFish"), there = hanging();
    hub()->GoToCastleScene(false);
    EXPECT_EQ(quest("DAutoFish"), landed + there) << "what has bitten is landed at once";
    expectEven();
    hub()->GoToMainScene(false);
  }
}

// Four cast at once.
TEST_F(JourneyDock, TheLastChargesBringOneFishEach) {
  // Five to nine leave each possible remainder when four cast together, so the last round is often
  // short of charges. The count is read after entering, since entering may have used some.
  for (int few = 5; few <= 9; ++few) {
    enterDock(few);
    const int64_t charges = player()->getAutoFishCount();
    const int before = landed();
    fish(200);
    EXPECT_EQ(landed() - before, charges - player()->getAutoFishCount());
  }
}

TEST_F(JourneyDock, WithoutChargesOnlyGoldBites) {
  enterDock(0);
  const int64_t gold = this->gold();
  fish(120);
  EXPECT_EQ(player()->getAutoFishCount(), 0);
  EXPECT_EQ(landed(), 0);
  EXPECT_GT(this->gold(), gold);
}

TEST_F(JourneyDock, TheGuildsCrewStandsBesideThePlayer) {
  struct Row {
    const char* guild;
    std::vector<float> places;
    float button;
  };
  // A guild of one changes nothing. Three more members stand 120 apart to the right of 600, and
  // the plus follows 120 after the last. The hair is the largest 32-bit number, which must not
  // upset the building of the crew.
  const Row rows[] = {
      {"", {600, 200, 400, 800}, 1016},
      {R"(, "guild": {"make": true, "members": [{"grade": 6}]})", {600, 200, 400, 800}, 1016},
      {R"(, "guild": {"make": true, "members": [{"grade": 6}, {"grade": 1, "hair": 2147483647}, {"grade": 1}, {"grade": 2}]})",
       {600, 720, 840, 960, 105, 270, 435},
       1080},
  };
  for (const Row& row : rows) {
    enter(R"("player": {"af_count": 5})" + std::string(row.guild));
    const Ptr<AutoPlayLayer> dock = make<AutoPlayLayer>(hub()->mainScene());
    std::vector<float> places;
    for (AutoNPC* angler : on<AutoNPC>(dock)) places.push_back(angler->x());
    EXPECT_EQ(places, row.places) << row.guild;
    EXPECT_EQ(dock->find("AddIcon")->x(), row.button);
  }
}

// The plus stands beside the last of the crew, beyond the screen's edge until the dock is dragged.
TEST_F(JourneyDock, ThePlusTellsWhereMoreCrewComesFrom) {
  enter(
      R"("guild": {"make": true, "members": [{"grade": 6}, {"grade": 1}, {"grade": 1}, {"grade": 1}, {"grade": 1}]})");
  // Pulls the dock 300 to the left; without this the plus is off the screen and the tap would
  // fail.
  driver().drag({700, 250}, {400, 250});
  step(1);
  tap("AddIcon");
  step(0.5);
  EXPECT_TRUE(asks("P_MoreCrew")) << words("Text_Contents");
}

TEST_F(JourneyDock, ACatchPaysByItsKind) {
  enterDock(5);
  struct Row {
    const char* fish;
    int fewest, most;
    const char* quest;  // counted beside "DAutoFish"; none for what is no fish
    int catches = 1;
  };
  // One plain fish may bring no coin at all, so a hundred are landed as well: 70 to 80 coins mean
  // about three in four. Gold pays one coin and counts for no quest.
  const Row rows[] = {{"gold", 1, 1, nullptr},
                      {"Normal_1", 0, 1, "DFish1000"},
                      {"Normal_1", 70, 80, "DFish1000", 100},
                      {"Rare_0", 2, 3, "DRareGet"},
                      {"Special_Octopus", 5, 10, "DFish1000"}};
  for (const Row& row : rows) {
    SCOPED_TRACE(row.fish);
    const int64_t fish = quest("DAutoFish"), kind = row.quest ? quest(row.quest) : 0;
    // A new dock for each kind holds no coins yet, and the sounds are stopped so that only this
    // row's catches are heard. The seed makes the draws repeat.
    const Ptr<AutoPlayLayer> dock = make<AutoPlayLayer>(nullptr);
    sounds()->stopAllEffects();
    Random::seed(1);
    for (int i = 0; i < row.catches; ++i) dock->catchEffect({500, 275}, row.fish);
    EXPECT_EQ(std::ranges::count(Audio::playingFiles(), SoundManager::getEffectFileName(Sound::Catch)),
              row.catches);
    const auto coins = static_cast<int>(on<GoodsObject>(dock).size());
    EXPECT_TRUE(coins >= row.fewest && coins <= row.most) << coins;
    EXPECT_EQ(quest("DAutoFish") - fish, row.quest ? row.catches : 0);
    if (row.quest) {
      EXPECT_EQ(quest(row.quest) - kind, row.catches);
    }
  }
}

}  // namespace
}  // namespace game
