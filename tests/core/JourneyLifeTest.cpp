/*
 * Follows the whole application through its life: the logo, going to the background and back,
 * boosts that run only during play, and a second launch. Each test owns a Journey, which launches
 * the game and moves its time on by step or pass, so hours away cost no real waiting. The checks
 * go to the singletons, which the second launch must have renewed.
 */
#include <gtest/gtest.h>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/hub/QuorvelScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/SocketManager.h"
#include "phone/Journey.h"

namespace game {
namespace {

TEST(JourneyLife, TheLogoStaysTwoSecondsAndHandsOver) {
  phone::Journey journey;
  journey.launch();
  // An empty scene is enough, as only its identity is compared: not yet there after 1.9 seconds,
  // there after 2.1.
  Ptr<Scene> next = make<Scene>();
  Director::get().replace(QuorvelScene::createScene([&] { return next; }));
  journey.driver.step();
  journey.driver.step(1.9);
  EXPECT_NE(Director::get().scene(), next);
  journey.driver.step(0.2);
  EXPECT_EQ(Director::get().scene(), next);
}

TEST(JourneyLife, GoesAwayAndComesBack) {
  phone::Journey journey;
  journey.launch();
  journey.driver.step(0.5);
  SoundManager::getInstance()->playBGM(Music::Title);
  SocketManager* chat = SocketManager::getInstance();
  // Connecting takes time, so this waits for the chat instead of asking once.
  auto talks = [&] { return journey.driver.listen([&] { return chat->checkConnect(); }); };
  ASSERT_TRUE(talks());

  journey.toBackground();
  EXPECT_TRUE(Director::get().paused());
  EXPECT_FALSE(chat->checkConnect());
  // A sound asked for in the background must not play now, nor be caught up later: after the
  // return only the title music is heard.
  SoundManager::getInstance()->playSoundEffect(Sound::Click);
  EXPECT_EQ(Audio::playingFiles().size(), 0u);

  journey.toForeground();
  EXPECT_FALSE(Director::get().paused());
  EXPECT_EQ(Audio::playingFiles(), std::vector<std::string>{"Sound/BGM/BGM_Title.m4a"});
  EXPECT_TRUE(talks());

  // Without the chat nobody connects.
  GameData::SaveGameData(DB_CHAT, false);
  // The connection is closed by hand, so any later one could only come from the return to the
  // foreground.
  chat->closeSocket();
  journey.toBackground();
  journey.toForeground();
  EXPECT_FALSE(talks());
}

TEST(JourneyLife, BoostsWaitForThePlayer) {
  phone::Journey journey;
  journey.enterHub(R"("player": {"map": 1}, "dailyreward": {"BGold": 3600, "BMove": 3600})");
  MasterScene* hub = Application::CurrentMasterScene;
  constexpr int kPlays = 30;
  int played = 0;
  // Plays for 30 seconds, then stays away for 8 hours. Only the 30 may count, so after the third
  // place about 90 are played and 3510 of the 3600 remain; the tolerance of 5 covers the steps in
  // between.
  const auto awayIn = [&](const char* place) {
    journey.pass(kPlays);
    journey.toBackground();
    journey.pass(8 * 3600);
    journey.toForeground();
    played += kPlays;
    EXPECT_NEAR(player()->dailyRecord->DPlayTime, played, 5) << place;
    EXPECT_NEAR(player()->dailyRecord->BGold, 3600 - played, 5) << place;
    EXPECT_NEAR(player()->dailyRecord->BMove, 3600 - played, 5) << place;
  };
  awayIn("the lobby");
  hub->GoToMapScene(false);
  awayIn("the sea");
  hub->GoToCastleScene(false);
  awayIn("the castle");

  // On the title nobody plays yet.
  journey.launch();
  Driver& driver = journey.driver;
  ASSERT_TRUE(driver.until([&] { return driver.shows("Bg_Title_1/Button_Start"); }));
  // Ten minutes pass on the title after this reading, and the boost must still be the same once
  // the hub has opened.
  const int boost = player()->getBuff(&DailyRewardRecord::BGold);
  journey.pass(600);
  driver.tap("Bg_Title_1/Button_Start");
  ASSERT_TRUE(driver.until([] { return Application::CurrentMasterScene.get() != nullptr; }));
  EXPECT_NEAR(player()->getBuff(&DailyRewardRecord::BGold), boost, 5);
}

TEST(JourneyLife, ARestartBeginsWithFreshServices) {
  phone::Journey journey;
  journey.launch();
  // Leaves traces in the running game that the second launch must treat differently: the flag has
  // to be gone, while the saved language has to take effect.
  DataManager::getInstance()->RequestStopFlag = true;
  GameData::SaveGameData(DB_LOCALE, "jp");
  const std::string english = text("T_Sp_Cancel");
  journey.launch();
  EXPECT_FALSE(DataManager::getInstance()->RequestStopFlag);
  EXPECT_NE(text("T_Sp_Cancel"), english);
  // The id is empty right after the launch and is filled in during the first steps, so nothing may
  // rely on it earlier.
  EXPECT_EQ(NativeManager::getInstance()->DeviceId, "");
  journey.driver.step(0.1);
  EXPECT_NE(NativeManager::getInstance()->DeviceId, "");
}

}  // namespace
}  // namespace game
