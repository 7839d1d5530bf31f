/*
 * Checks the talk between NativeManager and the phone, which goes both ways as JSON naming a
 * method and its parameters. What the game sends is read back from told or lastTold(); the phone's
 * answers are played in with phone() or Phone::deliver. Around that, the tests cover what the
 * manager keeps from the answers, such as device id, account and language, and how GameConfig
 * picks a server by a saved switch.
 */
#include <optional>

#include "game/core/GameConfig.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

class NativeManagerTest : public GameFixture {
 protected:
  NativeManager* native = NativeManager::getInstance();
};

// The question for the initial data is already out when the test body starts, and DeviceId stays
// empty until the answer comes.
TEST_F(NativeManagerTest, TellsWhoItIsOnceAsked) {
  EXPECT_EQ(
      lastTold(),
      R"({"calling_method_name":"getInitialData","calling_method_params":{"to_be_called":"getInitialData"}})");
  EXPECT_EQ(native->DeviceId, "");
  struct {
    const char* text;
    // Each part of the version gets two digits: 1.2.3 is 1*10000 + 2*100 + 3 = 10203. Missing
    // parts count as 0, so 2.10 is 21000.
    int number;
  } versions[] = {{"1.2.3", 10203}, {"2.10", 21000}, {"", 0}};
  for (auto& version : versions) {
    phone("setInitialData",
          std::string(R"({"device_id": "dev-1", "app_version": ")") + version.text + R"("})");
    EXPECT_EQ(native->AppVersionNumber, version.number);
  }
  EXPECT_EQ(native->DeviceId, "dev-1");
  // A device_id that isn't a string is passed over and the known one stays.
  phone("setInitialData", R"({"device_id": 5})");
  EXPECT_EQ(native->DeviceId, "dev-1");
}

TEST_F(NativeManagerTest, SignInLeavesAnAccountOrAGuest) {
  // The device id has to be known first, because a guest plays under it.
  phone("setInitialData", R"({"device_id": "dev-1", "app_version": "1.0.0"})");
  struct {
    const char* answer;
    SignIn result;
    const char* user;
  } cases[] = {{"FAIL", SignIn::Failed, "dev-1"},
               {"GNO123", SignIn::Done, "GNO123"},
               {"ANO", SignIn::NotReady, "GNO123"},
               {"false", SignIn::Done, "dev-1"}};
  for (auto& c : cases) {
    std::optional<SignIn> result;
    native->loginGoogle([&](SignIn answer) { result = answer; });
    phone("setLoginUserId", std::string(R"({"userid": ")") + c.answer + R"("})");
    EXPECT_EQ(result, c.result) << c.answer;
    // A finished sign-in just fills Account; playAs makes it the user in play.
    if (result == SignIn::Done) native->playAs(native->Account);
    EXPECT_EQ(native->getUserId(), c.user) << c.answer;
  }
  EXPECT_EQ(GameData::LoadGameData(DB_SIGN), "YES");
  EXPECT_EQ(told.back().text("calling_method_name"), "setRegisterUserId");
  phone("setLoginUserId", R"({"userid": "Glate"})");
  EXPECT_EQ(native->Account, "false") << "nobody waits for it any more";
}

// Neither waiting callback may fire for text that isn't an object, a name that is missing or a
// number, absent parameters, a reward of 1 or an unknown method. Both share one flag, so one check
// covers them.
TEST_F(NativeManagerTest, StrangeMessagesChangeNothing) {
  bool answered = false;
  native->showUnityAds([&](bool) { answered = true; });
  native->loginGoogle([&](SignIn) { answered = true; });
  for (const char* message :
       {"", "[]", "{}", R"({"calling_method_name": 7})", R"({"calling_method_name": "videoCompleted"})",
        R"({"calling_method_name": "videoCompleted", "calling_method_params": {"reward": 1}})",
        R"({"calling_method_name": "formatDisk", "calling_method_params": {}})"}) {
    Phone::deliver(message);
    // Gives the delivered message its turn before the flag is read.
    driver.step();
    EXPECT_FALSE(answered) << message;
  }
}

TEST_F(NativeManagerTest, NotificationsOnlyWhereTheyAreWanted) {
  told.clear();
  // Ten seconds is too short to be worth a notification, eleven is enough.
  native->localPush(10, "Hearts!", 1001);
  EXPECT_TRUE(told.empty());
  native->localPush(11, "Hearts!", 1001);
  EXPECT_EQ(lastTold(), R"({"calling_method_name":"localPush","calling_method_params":)"
                        R"({"to_be_called":"localPush","second":11,"index":1001,"message":"Hearts!"}})");
  // "TRUE" under DB_PUSH switches notifications off, so the count stays at the one already sent.
  GameData::SaveGameData(DB_PUSH, "TRUE");
  native->localPush(600, "Hearts!", 1001);
  EXPECT_EQ(told.size(), 1u);
  // Here calling_method_name and to_be_called differ, unlike in the other messages checked in this
  // file.
  native->igawCancelEnd();
  EXPECT_EQ(
      lastTold(),
      R"({"calling_method_name":"hideExitPopup","calling_method_params":{"to_be_called":"prepareEndPopup"}})");
}

TEST_F(NativeManagerTest, TheFirstLanguageIsTheDevicesAndStays) {
  for (const auto& [language, read] : {std::pair("zh_TW.UTF-8", kTaiwanese), {"zh_CN.UTF-8", kChinese}}) {
    ::setenv("LC_ALL", language, 1);
    // The system locale is read anew at each call, and the region decides between the two Chinese
    // scripts.
    EXPECT_EQ(native->getSystemLocale(), read) << language;
  }
  ::setenv("LC_ALL", "ja_JP.UTF-8", 1);
  // The first call stores what it found, which is why the change to ko below has no effect.
  EXPECT_EQ(native->getDBLocale(), kJapanese);
  EXPECT_EQ(GameConfig::get_SYSTEMFONT(), "Common/Fonts/NasuM-Bold-20141215.ttf");
  ::setenv("LC_ALL", "ko", 1);
  EXPECT_EQ(native->getDBLocale(), kJapanese);
  // A number outside the known languages is logged as English.
  native->setDBLocale(7);
  EXPECT_EQ(native->getDBLocaleLog(), "en");
}

TEST_F(NativeManagerTest, TestModeChoosesTheTestServer) {
  std::string file = Files::writable() + "settings.json";
  Files::write(file, R"({"GAME_SERVER": "https://live", "GAME_SERVER_TEST": "https://test"})");
  ASSERT_TRUE(GameConfig::load(file));
  EXPECT_EQ(GameConfig::get_GAME_SERVER(), "https://live");
  // The switch is looked up at each get, so it works without loading the settings again.
  GameData::SaveGameData(DB_TESTMODE, "true");
  EXPECT_EQ(GameConfig::get_GAME_SERVER(), "https://test");
  EXPECT_FALSE(GameConfig::load(Files::writable() + "nowhere.json"));
  Files::write(file, "<html>");
  EXPECT_FALSE(GameConfig::load(file));
}

}  // namespace
}  // namespace game
