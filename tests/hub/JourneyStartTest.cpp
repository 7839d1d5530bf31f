/*
 * Plays the way into the game, from the logo through terms, sign-in and the choice of a name to
 * the hub, and what happens when the server, the sign-in or the files on the phone fail. The tests
 * save the state they need in GameData, launch, and then tap and wait, since answers arrive only
 * while time is stepped. fault() and serverAway() disturb single requests. What one launch has
 * saved is there for the next launch of the same test, which several tests build on.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Director.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/story/Lessons.h"
#include "game/sync/DataManager.h"
#include "tests/journeys/OnPhone.h"

namespace game {
namespace {

class JourneyStart : public OnPhone {
 protected:
  static void launch() {
    journey_->launch();
    // Asked only to empty the list of requests, so that a test that counts them later doesn't
    // count those of an earlier start.
    server().control("requests");
  }
  // Adds 0.3 seconds after the tap for the window to react. Where touches have to follow one
  // another without that pause, the tests call driver().tap() instead.
  static void tap(const char* name) {
    OnPhone::tap(name);
    step(0.3);
  }
  static bool sees(const char* name, double seconds = 30) {
    return driver().until([&] { return driver().shows(name); }, seconds);
  }
  static std::string words(const char* name) {
    sees(name, 3);
    return OnPhone::words(name);
  }
  // The fault is a piece of JSON without braces that is set in behind the request: "how":
  // "garbage" for STATUS becomes {"request": "STATUS", "how": "garbage"}.
  static void fault(const std::string& request, const std::string& fault) {
    server().control("fault", "{\"request\": \"" + request + "\", " + fault + "}");
  }
  // The terms are agreed to, and the sign-in is over.
  static void launchAsGuest() {
    GameData::SaveGameData(DB_TERMS, "YES");
    GameData::SaveGameData(DB_SIGN, "YES");
    launch();
  }
  static void giveName(const char* name) {
    driver().until([&] { return driver().tap("TextField_NickName"); }, 3);
    driver().type(name);
    tap("Button_Yes");
  }
  static bool inHub() {
    return driver().until([] { return Application::CurrentMasterScene.get() != nullptr; }, 30);
  }
};

TEST_F(JourneyStart, FromTheLogoToTheHubAndBackAgain) {
  launch();
  EXPECT_TRUE(driver().shows("sprLogo"));
  tap("Button_Terms_1");
  EXPECT_EQ(java().opened().back(), GameConfig::TERMS_ADDR);
  tap("Button_Agree");
  EXPECT_FALSE(driver().shows("Button_Agree"));
  tap("Button_Guest");
  tap("Bg_Title_1/Button_Start");
  tap("Button_Boy");
  tap("Button_CreatCharacter");
  giveName("Pip O\n");
  ASSERT_TRUE(inHub());
  EXPECT_EQ(player()->getNickName(), "Pip O");
  EXPECT_TRUE(player()->isDog());
  EXPECT_EQ(DataManager::getInstance()->getTutorial(), Lesson::Sailing);
  player()->setGold(4711);
  DataManager::getInstance()->requestSaveUserData();
  requests("");

  // The second start needs one touch, and finds everything as it was left.
  launch();
  tap("Bg_Title_1/Button_Start");
  ASSERT_TRUE(inHub());
  EXPECT_EQ(player()->getGold(), 4711);
  EXPECT_EQ(player()->getNickName(), "Pip O");
}

TEST_F(JourneyStart, ANameIsCheckedAndOnlyTheCheckedOneCounts) {
  server().control("player", R"({"user_id": "other", "player": {"nick_name": "Mina"}})");
  launchAsGuest();
  tap("Bg_Title_1/Button_Start");
  tap("Button_CreatCharacter");

  const std::string bad = texts()->BadWordList.front();
  // Nothing, blanks, a word from the game's own list and a name that another player has. Only the
  // last one needs the server, hence the single ENABLE_NICKNAME counted below. Each refusal closes
  // the name window, so the loop opens it again.
  const std::pair<std::string, const char*> refused[] = {
      {"", "T_Ch_InputName"}, {"   ", "T_Ch_InputName"}, {bad, "T_Ch_NoWord"}, {"Mina", "T_Ch_SameName"}};
  for (const auto& [name, why] : refused) {
    SCOPED_TRACE(name);
    giveName(name.c_str());
    EXPECT_EQ(words("Text_Contents"), text(why));
    tap("Button_OK");
    tap("Button_No");
    tap("Button_CreatCharacter");
  }
  EXPECT_EQ(requests("ENABLE_NICKNAME").size(), 1u) << "the others are no question for the server";

  // Impatient fingers, and a lost answer: still one player with the name that was checked.
  fault("ENABLE_NICKNAME", R"("how": "slow", "seconds": 2)");
  serverAway("INIT_PLAYER", 1, true);
  // These touches come without the fixture's pause, so that "po" is typed while the two-second
  // check of "Pip" is still running. The player must get the name that was sent, not what stands
  // in the field when the answer comes.
  driver().tap("TextField_NickName");
  driver().type("Pip\n");
  driver().tap("Button_Yes");
  driver().tap("TextField_NickName");
  driver().type("po\n");
  driver().tap("Button_Yes");
  ASSERT_TRUE(inHub());
  EXPECT_EQ(player()->getNickName(), "Pip");
  EXPECT_FALSE(player()->isDog());
}

TEST_F(JourneyStart, ANameIsAskedForUntilTheServerIsBack) {
  launchAsGuest();
  tap("Bg_Title_1/Button_Start");
  tap("Button_CreatCharacter");
  // The server goes away only once the name window is open. For ten seconds no message may appear,
  // and after serverBack() the game has to go on without another touch.
  serverAway();
  giveName("Pip");
  EXPECT_FALSE(driver().until([] { return driver().shows("Text_Contents"); }, 10));
  serverBack();
  EXPECT_TRUE(inHub());
}

TEST_F(JourneyStart, ANameThatWasTakenBackIsNobodys) {
  launchAsGuest();
  tap("Bg_Title_1/Button_Start");
  tap("Button_CreatCharacter");
  fault("ENABLE_NICKNAME", R"("how": "slow", "seconds": 2)");
  driver().tap("TextField_NickName");
  driver().type("Anna\n");
  driver().tap("Button_Yes");
  // Closes the window while the slow answer for Anna is still on its way. When it comes, it must
  // not make a player of that name, as Bea is entered next.
  driver().tap("Button_No");
  tap("Button_CreatCharacter");
  giveName("Bea\n");
  ASSERT_TRUE(inHub());
  EXPECT_EQ(player()->getNickName(), "Bea");
}

TEST_F(JourneyStart, ASignInThatFailsCanBeTriedAgain) {
  GameData::SaveGameData(DB_TERMS, "YES");
  launch();
  tap("Button_Google");
  driver().step(2);
  EXPECT_EQ(java().count("loginGoogle"), 1);
  EXPECT_FALSE(driver().shows("Text_Contents"));
  // Nobody is signed in yet: the service that was touched last is asked again until somebody is.
  java().account = "NO";
  tap("Button_Facebook");
  driver().step(2.2);
  // tap() has already stepped 0.3 seconds, so this is 2.5 seconds after the touch, with the
  // sign-in asked for at least four times.
  EXPECT_GE(java().count("loginFacebook"), 4);
  java().account = "Gmina";
  EXPECT_TRUE(driver().until([&] { return !driver().shows("Button_Guest"); }, 3));
  EXPECT_EQ(userId(), "Gmina");

  tap("Bg_Title_1/Button_Start");
  EXPECT_TRUE(sees("Button_CreatCharacter"));
}

TEST_F(JourneyStart, AnImpatientGuestGetsIn) {
  GameData::SaveGameData(DB_TERMS, "YES");
  launch();
  tap("Button_Guest");
  for (int i = 0; i < 10 && driver().shows("Button_Guest"); ++i) {
    driver().tap("Button_Guest");
    driver().step(0.2);
  }
  EXPECT_FALSE(driver().shows("Button_Guest"));
}

TEST_F(JourneyStart, WhatTheServerSaysBeforeTheGame) {
  struct Row {
    const char *request, *fault;
    std::vector<const char*> says;
    // Whether the game ends without a touch. The message then stands for at least 2.5 seconds and
    // the end comes within the next one; otherwise it waits for Button_OK.
    bool endsByItself = true;
  };
  const Row rows[] = {
      {"STATUS", R"("answer": {"code": -444})", {"P_Overhaul"}},
      {"STATUS", R"("answer": {"code": -999})", {"P_NeedUpdate"}, false},
      {"STATUS", R"("answer": {"code": 0})", {"T_Sl_NoServer"}, false},
      {"STATUS", R"("set": {"time": "late"})", {"T_Sl_NoServer"}, false},
      {"STATUS", R"("how": "garbage")", {"T_Sl_NoServer"}, false},
      {"GET_FIRST_CONNECT", R"("how": "silent")", {"T_Sl_NoServer"}, false},
      {"GET_FIRST_CONNECT", R"("answer": {"code": -1200})", {"P_TimeWrong", "P_Terminated"}},
      {"GET_FIRST_CONNECT", R"("answer": {"code": -222})", {"P_Ban"}},
  };
  for (const Row& row : rows) {
    SCOPED_TRACE(std::string(row.request) + row.fault);
    launchAsGuest();
    fault(row.request, row.fault);
    std::string reason;
    for (const char* key : row.says) reason += text(key);
    ASSERT_TRUE(sees("Text_Contents"));
    EXPECT_EQ(words("Text_Contents"), reason);
    driver().step(2.5);
    EXPECT_FALSE(Director::get().ended());
    driver().step(1);
    EXPECT_EQ(Director::get().ended(), row.endsByItself);
    if (row.endsByItself) continue;
    const size_t opened = java().opened().size();
    tap("Button_OK");
    EXPECT_TRUE(Director::get().ended());
    // Only the call for an update opens a page. The string_view makes this a comparison of the
    // text, where two const char* would compare addresses.
    EXPECT_EQ(java().opened().size() - opened,
              row.says.front() == std::string_view("P_NeedUpdate") ? 1u : 0u);
  }
}

// A link that leads nowhere is there and can't be read, as a file on a bad disk.
TEST_F(JourneyStart, ALogbookThatCantBeReadStaysAsItIs) {
  const char* const phone = "hers";
  const std::string folder = driver().scratch() + "/" + phone + "/", aside = folder + "aside";
  journey_->takePhone(phone);
  journey_->enterHub(R"("player": {"gold": 777})");
  const std::string id = userId();
  for (const std::string file : {"device", "store", "store.key"}) {
    SCOPED_TRACE(file);
    // The files are exchanged while this phone is put down, so that the game meets the link when
    // it is taken up again and launched.
    journey_->takePhone("");
    std::filesystem::rename(folder + file, aside);
    std::filesystem::create_symlink("/nowhere/at/all", folder + file);
    journey_->takePhone(phone);
    launch();
    ASSERT_TRUE(sees("Text_Contents"));
    EXPECT_EQ(words("Text_Contents"), format(text("T_Sl_Unreadable"), folder));
    EXPECT_EQ(driver().overflowing(), std::vector<std::string>());
    tap("Button_OK");
    EXPECT_TRUE(Director::get().ended());
    EXPECT_EQ(requests(), std::vector<std::string>()) << "somebody else signed in";
    journey_->takePhone("");
    EXPECT_TRUE(std::filesystem::is_symlink(folder + file)) << "written over";
    // Renaming onto the link replaces the link itself with the true file, so the next round starts
    // from a whole folder again.
    std::filesystem::rename(aside, folder + file);
  }
  journey_->takePhone(phone);
  journey_->enterHub();
  EXPECT_EQ(userId(), id);
  EXPECT_EQ(player()->getGold(), 777);
  journey_->takePhone("");
}

TEST_F(JourneyStart, TablesThatAreDamagedHereComeAgain) {
  journey_->enterHub();
  requests("");
  // With down at 0 the answer brings no tables, so the broken copy below is what the game has to
  // read. It finds the damage and signs in a second time with down_version 0, and that answer
  // brings them.
  fault("GET_FIRST_CONNECT", R"("set": {"down": 0})");
  GameData::SaveGameData(DB_DOWN_MAP, "{half");
  launch();
  tap("Bg_Title_1/Button_Start");
  ASSERT_TRUE(inHub());
  std::vector<Json> logins = requests("GET_FIRST_CONNECT");
  ASSERT_EQ(logins.size(), 2u);
  // The -1 stands for a missing field, so that it can't pass for a 0 that was sent.
  EXPECT_EQ(logins[1].integer("down_version", -1), 0);
  EXPECT_TRUE(Json::parse(GameData::LoadGameData(DB_DOWN_MAP)).isObject());
  driver().step(2);
  EXPECT_FALSE(driver().shows("Text_Contents")) << "nothing is wrong any more";
  EXPECT_FALSE(DataManager::getInstance()->RequestStopFlag);

  // A server that never sends them isn't asked for ever.
  fault("GET_FIRST_CONNECT", R"("set": {"down": 0}, "times": 9)");
  GameData::SaveGameData(DB_DOWN_MAP, "{half");
  launch();
  ASSERT_TRUE(sees("Text_Contents"));
  EXPECT_EQ(words("Text_Contents"), text("T_Sl_NoServer"));
  // After three sign-ins without tables the game gives up and tells so. Nine faults were ordered,
  // so the rest are lifted afterwards.
  EXPECT_EQ(requests("GET_FIRST_CONNECT").size(), 3u);
  serverBack("GET_FIRST_CONNECT");
}

TEST_F(JourneyStart, TheTutorialGoesOnInItsStage) {
  journey_->enterHub();
  DataManager::getInstance()->setTutorial(Lesson::BossAgain);
  launch();
  tap("Bg_Title_1/Button_Start");
  EXPECT_TRUE(sees("LoadingBar", 3));
  // BossAgain was saved, but the start puts the lesson back to FirstBoss and goes straight into a
  // stage at tile 13, 5. That is why CurrentPlayScene is awaited here and not the hub.
  EXPECT_EQ(DataManager::getInstance()->getTutorial(), Lesson::FirstBoss);
  EXPECT_EQ(DataManager::getInstance()->getNowTileMapIndex(), (Tile{13, 5}));
  EXPECT_TRUE(driver().until([] { return Application::CurrentPlayScene.get() != nullptr; }, 30));
}

TEST_F(JourneyStart, BackAsksBeforeItEnds) {
  launch();
  ASSERT_TRUE(sees("Button_Agree"));
  driver().back();
  EXPECT_EQ(words("Text_Contents"), text("P_FinishGame"));
  // A second back takes the question away and the game goes on; the third asks anew, for
  // Button_YES to answer.
  driver().back();
  driver().step(0.5);
  EXPECT_TRUE(driver().shows("Button_Agree"));
  driver().back();
  tap("Button_YES");
  EXPECT_TRUE(Director::get().ended());
}

}  // namespace
}  // namespace game
