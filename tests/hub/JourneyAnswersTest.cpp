// Whatever the server answers, the game stands, and what ends it is told.
#include "engine/Director.h"
#include "game/core/ExitReason.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/stage/PlayScene.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyAnswers : public InHub {
 protected:
  // All stories of the kraken have been told.
  static void enterNearKraken() {
    enter(R"("player": {"level": 60, "heart": 9, "mapinfo": {"Map5": {"map_clear": 200}}},
             "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1}})");
  }
  static void enterStage() {
    enter();
    Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
    ASSERT_TRUE(driver().until([] { return Application::CurrentPlayScene && !hub(); }));
  }

  // The last message stands there and can be read; it ends the game.
  static void expectTheEnd(int code) {
    step(3);
    EXPECT_FALSE(Director::get().ended()) << "before it was read";
    EXPECT_EQ(words("Text_Contents"), exitReason(code)) << driver().why();
    tap("Button_OK");
    step(0.1);
    EXPECT_TRUE(Director::get().ended());
  }
};

// A press that was meant for something else comes while the message appears.
TEST_F(JourneyAnswers, AHastyPressDoesNotCloseTheLastMessage) {
  for (const bool fishing : {false, true}) {
    fishing ? enterStage() : enter();
    serverRefuses("SAVE_USER_DATA", -777);
    data()->requestSaveUserData();
    ASSERT_TRUE(driver().until([] { return data()->RequestStopFlag; }));
    for (int press = 0; press < 3; ++press) {
      driver().back();
      driver().tap("Button_OK");
      step(0.25);
    }
    expectTheEnd(-777);
  }
}

// These ask the server while they are being built, and nothing is sent any more.
TEST_F(JourneyAnswers, AFingerThatWasFasterThanTheLastMessageDoesNoHarm) {
  for (const char* button : {"Button_Guild", "Button_Rank", "Button_Mail", "Button_Worldboss"}) {
    SCOPED_TRACE(button);
    enter(R"("player": {"level": 60, "mapinfo": {"Map5": {"map_clear": 200}}},
             "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 8})");
    const Node* place = driver().see(button);
    ASSERT_TRUE(place) << driver().why();
    const Vec2 finger = place->canvasBox().centre();
    driver().press(finger);
    serverRefuses("SAVE_USER_DATA", -777);
    data()->requestSaveUserData();
    ASSERT_TRUE(driver().until([] { return data()->RequestStopFlag; }));
    driver().release();
    expectTheEnd(-777);
  }
}

// The sleeping kraken's hall closes the popup that is open, but not this one.
TEST_F(JourneyAnswers, TheKrakensHallLeavesTheLastMessageAlone) {
  enterNearKraken();
  serverRefuses("CHECK_WB_ENABLE", -444);
  tap("Button_Worldboss");
  settle();
  hub()->removePopup();
  expectTheEnd(-444);
}

TEST_F(JourneyAnswers, NobodyFightsTheKrakenAfterTheEnd) {
  enterNearKraken();
  tap("Button_Worldboss");
  settle();
  const Scene* harbour = Director::get().scene();
  serverRefuses("CHECK_WB_ENABLE", -777);
  tap("Button_Enter");
  settle();
  step(10);
  EXPECT_EQ(Director::get().scene(), harbour);
  EXPECT_EQ(player()->getHeart(), 9);
  expectTheEnd(-777);
}

// Some requests are sent again, and their failures are told; others end the game.
TEST_F(JourneyAnswers, AStageThatHasLostTheServerSaysOneThing) {
  enterStage();
  settle();
  serverAway("*", 1000, true);
  data()->NetworkFailCount = 5;
  data()->requestSaveShopData();
  data()->requestSendMail("rbox", 1);
  for (int i = 0; i < 4; ++i) data()->requestSaveShopData();
  ASSERT_TRUE(driver().until([] { return data()->RequestStopFlag; }, 60));
  settle();
  expectTheEnd(kNetworkFail);
}

// The message dies with its scene when the next one is already on its way; and the world may stand all but
// still when it comes.
TEST_F(JourneyAnswers, TheNextSceneTellsTheEndToo) {
  enter();
  serverRefuses("SAVE_USER_DATA", -222);
  data()->requestSaveUserData();
  settle();
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  step(1);
  EXPECT_EQ(words("Text_Contents"), exitReason(-222));
  Director::get().replace(MasterScene::createScene());
  expectTheEnd(-222);

  enterStage();
  Director::get().scheduler().setTimeScale(0.0015);
  serverRefuses("SAVE_USER_DATA", -777);
  data()->requestSaveUserData();
  settle();
  expectTheEnd(-777);
}

TEST_F(JourneyAnswers, AMailboxWithoutAnAnswerIsNotEmptyAndCanBeLeft) {
  enter();
  const std::string mina = userId();
  server().control("mail", R"({"user_id": ")" + mina + R"(", "type": "dia", "count": 100})");
  server().control("mail",
                   R"({"user_id": ")" + mina + R"(", "type": "gold", "count": 100, "days": 99999999999})");
  serverAway("LOAD_MAIL", 1, true);
  tap("Button_Mail");
  settle();
  step(0.1);
  EXPECT_FALSE(driver().shows("Nomail"));
  tap("MailLayer/Button_Close");
  tap("Button_Mail");
  EXPECT_TRUE(driver().until([] { return driver().shows("Panel_Mail_2/Button_Get"); }, 20));
}

// Who has heard once that the kraken is awake gets into the fight all the same.
TEST_F(JourneyAnswers, AKrakenWhoNeverAnsweredIsAsleep) {
  for (const bool answered : {false, true}) {
    SCOPED_TRACE(answered);
    enterNearKraken();
    if (!answered) serverAway("CHECK_WB_ENABLE", 1, true);
    tap("Button_Worldboss");
    if (!answered) {
      EXPECT_TRUE(driver().until([] { return asks("T_WB_Wait"); }, 40));
      EXPECT_FALSE(hub()->has("WorldBossStartLayer"));
      continue;
    }
    settle();
    serverAway("CHECK_WB_ENABLE", 1, true);
    tap("Button_Enter");
    EXPECT_TRUE(driver().until([] { return Application::CurrentWorldBossScene.get(); }, 40));
  }
}

// The answer to a letter may come late, when she has long opened something else.
TEST_F(JourneyAnswers, AChestWaitsUntilTheOneBeforeWasSeen) {
  enter();
  hub()->showSummonBox({.kind = kBoxRare, .count = 10});
  ASSERT_TRUE(driver().until([] { return driver().shows("SummonItem10_3"); }, 20));
  hub()->showSummonBox({.kind = kBoxNormal});
  for (const char* last : {"SummonItem10_10", "SummonItem10_1"}) {
    // A new pet has the screen to itself in between.
    auto seen = [] {
      driver().tap("SummonLayer/Button_ok");
      return driver().shows("SummonBoxLayer/Button_Ok");
    };
    ASSERT_TRUE(driver().until(seen, 40)) << driver().why();
    EXPECT_TRUE(driver().shows(last));
    EXPECT_EQ(driver().shows("SummonItem10_2"), last == std::string("SummonItem10_10"));
    tap("SummonBoxLayer/Button_Ok");
  }
  step(0.5);
  EXPECT_FALSE(hub()->has("SummonBoxLayer"));
}

}  // namespace
}  // namespace game
