// The phone's clock is the player's to set, the game's is not.
#include <filesystem>

#include "engine/Format.h"
#include "engine/Store.h"
#include "game/player/StatsManager.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr int64_t kDay = 86400, kMicros = 1'000'000;

class JourneyClock : public InHub {
 protected:
  // As in the phone's settings.
  static void setPhoneClock(double days) {
    ManualClock& clock = driver().clock();
    clock.setWall(clock.wallMicros() + static_cast<int64_t>(days * kDay * kMicros));
  }
  static ShopInfo* freeBox() { return player()->dataShopInfo.findShopInfoData("g_rare"); }
};

TEST_F(JourneyClock, BringsNothingWhenItIsSet) {
  for (const double days : {1.0, -1.0}) {
    SCOPED_TRACE(days > 0 ? "ahead" : "back");
    OnPhone::SetUp();
    const std::string since = std::to_string(now());
    enter(R"("player": {"heart": 3, "heart_timer": )" + since + R"(, "af_count": 10, "af_timer": )" + since +
          R"(, "shopinfo": {"g_rare": {"c": 1, "d": )" + since + "}}}");
    const int64_t before = now();
    setPhoneClock(days);
    EXPECT_NEAR(now(), before, 1);
    data()->addUserData(Purse::Gold, 1, false);
    step(61);
    EXPECT_EQ(player()->getHeart(), 3);
    EXPECT_LE(player()->getAutoFishCount(), 10 + 62 / stats()->getNowAutoFishDuration());
    EXPECT_FALSE(freeBox()->isEnableFree());
    const Json kept = stored();
    EXPECT_EQ(kept.count("heart"), 3);
    EXPECT_NEAR(kept.count("times"), now(), 62) << "a save from another day";
    setPhoneClock(-days);
    // Hearts come as ever, also while the phone sleeps.
    driver().clock().sleep(player()->HEART_DURATION());
    step(1);
    EXPECT_EQ(player()->getHeart(), 4);
  }
}

// Some have just been used when she leaves, or there is room for more since a moment ago.
TEST_F(JourneyClock, BringsChargesFromTheFirstThatIsMissing) {
  for (const bool used : {true, false}) {
    SCOPED_TRACE(used ? "used" : "room for more");
    OnPhone::SetUp();
    enter(R"("player": {"af_count": 300, "af_timer": 0})");
    if (used) {
      data()->addUserData(Purse::AutoFishCount, -3, false);
    } else {
      player()->equip(kEquipBait)[10] = kEquipOwned;
      data()->requestSaveEquipData({}, true);
      settle();
      stats()->resetValue();
      step(1);
    }
    journey_->kill();
    pass(3600);
    enter();
    EXPECT_EQ(player()->getAutoFishCount(), used ? 300 : 400);
  }
}

// Her bait makes room for 250 more of them, and brings ten in the time of nine. The start knows it, too.
TEST_F(JourneyClock, BringsTheChargesOfANightToWhoHasRoomForMore) {
  constexpr int64_t kAway = 900;
  for (const auto& [had, has] : {std::pair(100, 200), {305, 405}, {540, 550}}) {
    SCOPED_TRACE(had);
    OnPhone::SetUp();
    enter(format(R"("player": {"af_count": %d, "af_timer": %lld,
                               "bait": [2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 1]})",
                 had, now() - kAway));
    EXPECT_GE(player()->getAutoFishCount(), has);
    EXPECT_LE(player()->getAutoFishCount(), has + 2);
  }
}

// Neither a clock that goes back, nor the stamp that one has left which was ahead, makes a newer copy look
// old.
TEST_F(JourneyClock, LosesNothingWhenItGoesBack) {
  for (const bool ahead : {false, true}) {
    SCOPED_TRACE(ahead ? "it was ahead" : "it is set back");
    OnPhone::SetUp();
    enter(format(R"("player": {"gold": 100, "times": %lld})", now() + (ahead ? kDay : 0)));
    if (!ahead) setPhoneClock(-1);
    serverAway("SAVE_USER_DATA");
    data()->addUserData(Purse::Gold, 50, true);
    step(2);
    journey_->kill();
    serverBack("SAVE_USER_DATA");
    enter();
    EXPECT_EQ(player()->getGold(), 150);
    EXPECT_EQ(stored().count("gold"), 150);
  }
}

// As earlier versions left it, whose time was the phone's.
TEST_F(JourneyClock, WasAheadForAWhile) {
  const int64_t later = now() + 30 * kDay;
  enter(format(
      R"("player": {"level": 30, "dia": 90000, "heart": 3, "heart_timer": %lld, "ad_timer": %lld, "map": 1,
                             "mapinfo": {"Map1": {"map_clear": 100}}, "move": true, "time": %lld, "totaltime": 20000,
                             "speed": 5000, "pathx": [12, 11, 10, 9, 8], "pathy": [5, 5, 5, 5, 5]})",
      later, later, later * 1000));
  EXPECT_LT(player()->getHeartTimer(), now() + 1);
  pass(player()->HEART_DURATION());
  step(1);
  EXPECT_EQ(player()->getHeart(), 4);
  EXPECT_EQ(data()->getNowTileMapIndex(), (Tile{12, 5})) << "the boat doesn't sail";
  EXPECT_TRUE(driver().see("Button_ADS") && dynamic_cast<Widget*>(driver().see("Button_ADS"))->enabled());
}

// While she played, by forty days, and right again when she comes back.
TEST_F(JourneyClock, WasAheadWithTheServers) {
  enter(R"("player": {"level": 60, "mapinfo": {"Map5": {"map_clear": 150}}},
           "achievement": {"Rare_1": {"Count": 30, "Reward": 10}, "WB_Enter": {"Count": 1, "Reward": 1}},
           "bowl": {"bowl1": {"fish": [], "time": [], "savegold": 0, "level": 1}},
           "build": {"M_Windmill": {"Lv": 1, "Set": [2], "IX": [23], "IY": [18], "Time": [0]}})");
  journey_->morning = true;
  const auto inStep = std::exchange(driver().afterFrame, nullptr);
  server().control("clock", format(R"({"advance": %lld})", 40 * kDay));
  enter();
  const auto monthly = [] { return player()->dataShopInfo.findShopInfoData("p_tresure"); };
  const auto mill = [] { return player()->dataBuild.getBuildPage("M_Windmill")->copies.data(); };
  freeBox()->buyProcess(true);
  monthly()->buyProcess(false);
  player()->setADCount(5);
  player()->dailyRecord->MDate = now();
  player()->dataWorldBoss.paid = now() - kDay;
  player()->addFishInBowl("Rare_1", 0);
  mill()->time = now();
  player()->dataPlayer.trip = {now() * 1000, 3600'000, 1800'000, true, {{12, 5}, {11, 5}, {10, 5}}};
  ledger()->sendOwed();
  settle();

  driver().afterFrame = inStep;
  step(1);
  enter();
  EXPECT_TRUE(driver().until(DailyRewardLayer::isMonthlyOpen, 5)) << "a new day";
  EXPECT_EQ(player()->getADCount(), 0);
  EXPECT_TRUE(freeBox()->isEnableFree());
  EXPECT_TRUE(monthly()->isEnableBuy());
  server().control("rank", format(R"({"user_id": "%s", "type": 101, "score": 99000000})", userId()));
  // What takes hours counts on while she is away.
  journey_->kill();
  pass(2 * 3600);
  enter();
  EXPECT_GT(BowlGold(player()->bowls[0], 1).gold, 0);
  EXPECT_LT(mill()->time, now() - 3600);
  EXPECT_EQ(data()->getNowTileMapIndex(), (Tile{12, 5}));

  const int64_t stones = player()->getDStone();
  journey_->kill();
  pass(kDay);
  enter();
  journey_->morning = false;
  hub()->GoToWorldBoss(false);
  settle();
  EXPECT_EQ(player()->getDStone(), stones + 50) << "for the kraken's group";
}

// Full hearts and charges, and nobody touches anything: the store is written when something happens.
TEST_F(JourneyClock, AnIdleHourWritesNothing) {
  enter();
  step(61);
  settle();
  auto written = [] { return std::filesystem::last_write_time(Store::get().path()); };
  auto last = written();
  int writes = 0;
  for (int second = 0; second < 3600; ++second) {
    second < 300 ? step(1) : pass(1);
    if (second % 60 == 0) settle();
    writes += std::exchange(last, written()) != last;
  }
  EXPECT_EQ(writes, 0);
  EXPECT_GT(player()->dailyRecord->DPlayTime, 3600);
  const int64_t played = player()->dailyRecord->DPlayTime;
  data()->spendHeart();
  step(0.1);
  EXPECT_NE(written(), last);
  journey_->kill();
  enter();
  EXPECT_NEAR(player()->dailyRecord->DPlayTime, played, 62);
}

}  // namespace
}  // namespace game
