// The phone's disk fills up in the middle of the game.
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "engine/Files.h"
#include "engine/Store.h"
#include "game/stage/PlayScene.h"
#include "game/sync/DataManager.h"
#include "game/worldboss/WorldBossScene.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// No file of this process may grow beyond that: to the game it looks like a full disk.
void setRoom(rlim_t bytes) {
  ::signal(SIGXFSZ, SIG_IGN);
  // The current limits are read first so that the hard limit goes back unchanged. Only the soft
  // one moves, and a process may raise that again up to the hard one.
  rlimit limit{};
  ::getrlimit(RLIMIT_FSIZE, &limit);
  // Asking for more than the hard limit would make setrlimit fail, so RLIM_INFINITY ends up as
  // whatever the hard limit allows.
  limit.rlim_cur = std::min(bytes, limit.rlim_max);
  ::setrlimit(RLIMIT_FSIZE, &limit);
}
// With the signal ignored, a write to a regular file then fails with an error instead of ending
// the process.
constexpr rlim_t kNone = 0;

class JourneyRoom : public InHub {
 protected:
  // The limit belongs to the process and would outlast the test, also when an ASSERT leaves it
  // early.
  void TearDown() override { setRoom(RLIM_INFINITY); }
  static void restart() {
    setRoom(RLIM_INFINITY);
    journey_->kill();
    enter();
    settle();
  }
};

TEST_F(JourneyRoom, ALetterPaysOnceWhateverFillsTheDisk) {
  struct {
    const char* when;
    bool beforeItIsOpened;
  } cases[] = {{"before it is opened", true}, {"before its answer comes", false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.when);
    // gtest calls this once per test, but the second case needs a new player and an empty server
    // too.
    OnPhone::SetUp();
    enter(R"("player": {"dia": 100})");
    server().control("mail", R"({"user_id": ")" + userId() + R"(", "type": "dia", "count": 70})");
    tap("Button_Mail");
    ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Mail_1/Button_Get"); }, 5));
    if (c.beforeItIsOpened) setRoom(kNone);
    EXPECT_TRUE(driver().tap("Panel_Mail_1/Button_Get"));
    // Changes nothing in the first case. In the second the tap still had room, and the disk fills
    // before the answer is handled.
    setRoom(kNone);
    // The result of the wait is dropped on purpose, since the starts below judge the outcome.
    c.beforeItIsOpened ? step(3) : void(driver().until([] { return player()->getDia() == 170; }, 3));
    for (int start = 0; start < 3; ++start) {
      restart();
      // Either the letter is still there and 100 is unchanged, or it is gone and 100 + 70 = 170.
      // Paid twice, it would show 240.
      EXPECT_EQ(player()->getDia(), mails() ? 100 : 170) << "at start " << start;
      EXPECT_EQ(stored().count("dia"), player()->getDia());
    }
  }
}

// Nothing leaves the phone, she reads why, and nothing is lost once there is room.
TEST_F(JourneyRoom, TheGameWaitsForIt) {
  enter(R"("player": {"gold": 500})");
  // Empties the list, so that the count below covers only the time without room.
  takeWarnings();
  setRoom(kNone);
  data()->addUserData(Purse::Gold, 11, true);
  ASSERT_TRUE(driver().until([] { return asks("P_NoRoom"); }, 5));
  EXPECT_FALSE(driver().tap("Button_Start")) << "the game goes on";
  step(120);
  // At most 11 warnings in 120 seconds, so the tries must lie some ten seconds apart on average.
  EXPECT_LT(takeWarnings().size(), 12u) << "tried all the time";
  EXPECT_EQ(known()["player"].count("gold"), 500);
  journey_->toBackground();
  setRoom(RLIM_INFINITY);
  journey_->toForeground();
  ASSERT_TRUE(driver().until([] { return !hub()->has("PopUpUI"); }, 1));
  // 500 + 11: what was earned without room is kept.
  EXPECT_EQ(stored().count("gold"), 511);
  tap("Button_Start");
}

TEST_F(JourneyRoom, ARunWaitsInItsMenuAndTheHubAfterIt) {
  for (const bool kraken : {false, true}) {
    SCOPED_TRACE(kraken ? "the kraken's fight" : "a stage");
    setRoom(RLIM_INFINITY);
    enter(R"("player": {"level": 60, "heart": 9}, "achievement": {"WB_Start": {"Count": 1, "Reward": 1}})");
    Director::get().replace(kraken ? WorldBossScene::createScene()
                                   : PlayScene::createScene(1, StageMode::Normal));
    // Both pointers become the common base first, as the conditional needs one type. Null means
    // that the scene is not there yet.
    auto runs = [&] {
      const FishingScene* stage = Application::CurrentPlayScene;
      const FishingScene* fight = Application::CurrentWorldBossScene;
      const FishingScene* run = kraken ? fight : stage;
      return run && run->isRunning();
    };
    ASSERT_TRUE(driver().until(runs, 40));
    setRoom(kNone);
    data()->addUserData(Purse::Gold, 11, true);
    ASSERT_TRUE(driver().until([] { return asks("P_NoRoom"); }, 5));
    auto inMenu = [] {
      driver().tap("PopUpUI/Button_OK");  // comes again, as long as there is none
      return driver().shows("Panel_Pause/Button_Continue");
    };
    EXPECT_TRUE(driver().until(inMenu, 5));
    step(10);  // the next try is some seconds away
    Director::get().replace(MasterScene::createScene());
    step(0.5);
    EXPECT_TRUE(asks("P_NoRoom"));
  }
}

// Told once, and then the menu is hers. Who wants to go on hears it again.
TEST_F(JourneyRoom, NobodyIsHeldAtSeaWithoutAServer) {
  enter(R"("player": {"level": 60, "heart": 9})");
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  auto runs = [] { return Application::CurrentPlayScene && Application::CurrentPlayScene->isRunning(); };
  ASSERT_TRUE(driver().until(runs, 40));
  serverAway();
  data()->addUserData(Purse::Gold, 11, true);
  // Continue comes first: the run goes on, and the message must appear anew before Exit gets its
  // turn.
  for (const char* way : {"Panel_Pause/Button_Continue", "Panel_Pause/Button_Exit"}) {
    ASSERT_TRUE(driver().until([] { return asks("P_NetworkWait"); }, 60)) << way;
    tap("PopUpUI/Button_OK");
    // If the message came back by itself in this time, it would cover the menu and the next tap
    // would fail.
    step(10);
    EXPECT_TRUE(driver().tap(way)) << driver().why();
  }
  // The server is still away here, so leaving must not depend on an answer.
  EXPECT_TRUE(driver().until([] { return hub() != nullptr; }, 10));
  serverBack();
}

TEST_F(JourneyRoom, TheTitleSaysWhatItWaitsFor) {
  setRoom(kNone);
  journey_->launch();
  GameData::SaveGameData(DB_TERMS, "YES");
  EXPECT_TRUE(driver().until([] { return asks("P_NoRoom"); }, 5));
}

}  // namespace
}  // namespace game
