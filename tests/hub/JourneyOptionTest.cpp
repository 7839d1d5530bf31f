/*
 * Uses the settings as a player would: switches, notifications, support mail, sign-in and
 * language. Choices are read back both from the buttons and from GameData, and the hub or the
 * whole game is started again to see that they last. Signing in and out or changing the language
 * ends in a restart, after which journey_->launch() has to bring the game up before anything can
 * be tapped. Sign-ins are answered by the simulated phone, which can refuse, stay silent or answer
 * late through Phone::deliver().
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "engine/Audio.h"
#include "engine/Phone.h"
#include "game/hub/MainScene.h"
#include "game/player/StatsManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr const char* kShownOn = "Option_Btn_On.png";

// In the settings of the hub.
class JourneyOption : public InHub {
 protected:
  void SetUp() override {
    InHub::SetUp();
    open();
  }
  // Enters the hub again each time, so a test can call it to see whether a setting outlives the
  // screen.
  static void open() {
    enter();
    tap("Button_Option");
  }
  static bool hearsMusic() {
    return std::ranges::any_of(Audio::playingFiles(),
                               [](const std::string& file) { return file.starts_with("Sound/BGM/"); });
  }
  // False also when the name isn't visible or isn't a button, because the cast then gives null.
  static bool isShownOn(const char* name) {
    const auto* button = dynamic_cast<Button*>(driver().see(name));
    return button && button->picture(Button::State::Normal) == kShownOn;
  }
  // Keeps the order in which the phone was told, so the last entry is the latest.
  static std::vector<std::string> cancelled() {
    std::vector<std::string> notices;
    for (const auto& message : java().messages())
      if (message.name == "cancelPush") notices.push_back(message.params["index"].asWritten());
    return notices;
  }
};

TEST_F(JourneyOption, SwitchesActAtOnceAndStay) {
  // The chat switch needs its path, since the lobby has a Button_Chat of its own.
  const std::pair<const char*, GAMEDATA> switches[] = {{"Button_EffectSound", DB_EFFECT},
                                                       {"Button_BGM", DB_BGM},
                                                       {"Button_Vibrate", DB_VIBRATE},
                                                       {"OptionLayer/Button_Chat", DB_CHAT}};
  for (const auto& [name, key] : switches) {
    EXPECT_TRUE(isShownOn(name)) << name;
    tap(name);
    EXPECT_EQ(GameData::LoadGameData(key), "false") << name;
  }
  EXPECT_TRUE(Audio::playingFiles().empty()) << "neither music nor the waves go on";
  open();
  EXPECT_FALSE(hub()->find("Button_Chat")->visible());
  const float fishWithoutChat = hub()->find("Panel_Fish")->x();
  for (const auto& [name, key] : switches) EXPECT_FALSE(isShownOn(name)) << name;

  // The row does it as well.
  tap("Row_BGM");
  EXPECT_TRUE(isShownOn("Button_BGM"));
  EXPECT_TRUE(hearsMusic());
  tap("Row_Chat");
  tap("Button_Close");
  EXPECT_TRUE(hub()->find("Button_Chat")->visible());
  // The fish panel makes room of 45 for the chat button, measured against its place without it.
  EXPECT_FLOAT_EQ(hub()->find("Panel_Fish")->x() - fishWithoutChat, 45);
}

TEST_F(JourneyOption, NotificationsByKind) {
  // Ten digits: first the five buttons, then the five stored keys in the same order. "1010010100"
  // therefore says twice that the main switch and the bowl are on, so switching on one kind brings
  // the main switch with it.
  auto states = [&] {
    std::string text;
    for (const char* name : {"Button_1", "Button_3", "Button_4", "Button_5", "Button_6"})
      text += isShownOn(name) ? '1' : '0';
    for (GAMEDATA key : {DB_PUSH, DB_PUSH_HEART, DB_PUSH_BOWL, DB_PUSH_MOVE, DB_PUSH_AUTOFISH})
      text += GameData::isOn(key) ? '1' : '0';
    return text;
  };
  tap("Button_Push");
  EXPECT_EQ(states(), "1111111111");
  tap("Button_1");
  EXPECT_EQ(states(), "0000000000");
  std::vector<std::string> gone = cancelled();
  // Four entries are needed before end() - 4 may be formed. They are compared as a set, because
  // their order doesn't matter.
  ASSERT_GE(gone.size(), 4u);
  EXPECT_EQ(std::set<std::string>(gone.end() - 4, gone.end()),
            (std::set<std::string>{"1001", "1002", "1003", "1004"}));
  tap("Button_4");
  EXPECT_EQ(states(), "1010010100") << "the bowl alone";
  EXPECT_EQ(cancelled().back(), "1003");
  tap("Button_Ok");
  EXPECT_TRUE(driver().shows("Button_CopyID"));
}

TEST_F(JourneyOption, EveryTripToTheBackgroundPlansTheWayBack) {
  player()->dataPlayer.heart = player()->HEART_MAX() - 3;
  step(1);
  constexpr int kTrip = 5;  // seconds
  int64_t before = 0;
  // Each trip starts five seconds after the one before, so the time until the hearts are full must
  // shrink by as much: 1000 seconds would become 995. A plan that starts over every time would
  // give a difference of 0.
  for (int trip = 0; trip < 4; ++trip) {
    const size_t heard = java().messages().size();
    journey_->toBackground();
    int64_t full = 0;  // seconds
    // Begins at the messages of this trip; those of earlier ones would hide a notice that wasn't
    // planned again.
    for (size_t i = heard; i < java().messages().size(); ++i)
      if (const auto& one = java().messages()[i];
          one.name == "localPush" && one.params.integer("index") == kPushHearts)
        full = one.params.count("second");
    EXPECT_GT(full, 0) << "trip " << trip;
    // The first trip has nothing to compare with, so it is given the expected value.
    const int64_t sooner = trip > 0 ? before - full : kTrip;
    EXPECT_NEAR(static_cast<double>(sooner), kTrip, 1);
    before = full;
    journey_->toForeground();
    step(kTrip);
  }

  // But for what she has switched off.
  GameData::SaveGameData(DB_PUSH_HEART, "OFF");
  const int planned = java().count("localPush");
  journey_->toBackground();
  EXPECT_EQ(java().count("localPush"), planned);
  journey_->toForeground();
}

TEST_F(JourneyOption, TheMailToldWhoWrites) {
  // In a mail link & and = separate fields. Left as they are, this name would add a bcc; escaped
  // as %26 and %3D it stays part of the text.
  player()->setNickName("a&bcc=x");
  tap("Button_CS");
  const std::string mail = java().opened().back();
  EXPECT_TRUE(mail.starts_with("mailto:support@localhost?subject=%5BBRONTAVEL%5DFeedback&cc="));
  EXPECT_NE(mail.find("UserName%20%3A%20a%26bcc%3Dx%0A"), mail.npos);
  tap("Button_CopyID");
  EXPECT_EQ(java().messages().back().params.text("content"), userId());
}

TEST_F(JourneyOption, AGuestMovesToAnAccountAndSignsOutAgain) {
  const std::string guest = userId();
  java().refused = [] { ADD_FAILURE() << "the settings say so themselves"; };
  // No account is set on the phone yet, so this sign-in fails. Requests must not stay stopped
  // afterwards, or nothing would be saved any more.
  tap("Button_Login_GG");
  step(1);
  EXPECT_EQ(words("Text_Contents"), text("P_LoginFail"));
  EXPECT_FALSE(data()->RequestStopFlag);
  tap("Button_OK");

  // The server doesn't want it: still the guest, also for the next save.
  java().account = "Gmina";
  serverRefuses("CHANGE_USERID", -5);
  tap("Button_Login_GG");
  ASSERT_TRUE(driver().until([&] { return driver().shows("Text_Contents"); }));
  EXPECT_EQ(userId(), guest);
  EXPECT_FALSE(data()->RequestStopFlag);
  tap("Button_OK");
  requests();

  // The server moves the guest with all that she has by now, and its answer is lost.
  player()->setGold(4711);
  serverAway("CHANGE_USERID", 1, true);
  tap("Button_Login_GG");
  ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }));
  EXPECT_TRUE(data()->RequestStopFlag) << "nothing is saved meanwhile";
  std::vector<Json> asked = requests("CHANGE_USERID");
  // The first answer is lost, so the same question is asked a second time. The new account goes as
  // user_id and the guest to be moved as device_id.
  ASSERT_EQ(asked.size(), 2u);
  EXPECT_EQ(asked[0].text("user_id"), "Gmina");
  EXPECT_EQ(asked[0].text("device_id"), guest);

  journey_->launch();
  tap("Bg_Title_1/Button_Start");
  ASSERT_TRUE(driver().until([] { return hub() != nullptr; }));
  EXPECT_EQ(player()->getGold(), 4711);
  player()->setGold(4712);
  tap("Button_Option");
  EXPECT_EQ(words("Text_GG"), "Sign out");
  EXPECT_FALSE(driver().tap("Button_Login_FB"));
  tap("Button_Login_GG");
  ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }));
  // The gold was changed after the sign-in and must reach the account before the game forgets it.
  EXPECT_EQ(known("Gmina")["player"].integer("gold"), 4712);
  journey_->launch();
  EXPECT_TRUE(driver().until([&] { return driver().shows("Button_Agree"); }, 5)) << "a new guest";
}

TEST_F(JourneyOption, APhoneThatNeverAnswersASignInHoldsNobody) {
  const std::string guest = userId();
  java().answersSignIn = false;
  tap("Button_Login_FB");
  // After one minute the settings still wait and can't be closed; after 121 seconds they must have
  // given up by themselves.
  step(60);
  EXPECT_FALSE(driver().tap("Button_Close")) << "the player may still be typing a password";
  step(61);
  EXPECT_EQ(words("Text_Contents"), text("P_LoginFail"));
  EXPECT_FALSE(data()->RequestStopFlag);
  tap("Button_OK");

  tap("Button_Login_FB");
  // Closed directly, because its button can't be tapped while a sign-in waits. The answer
  // delivered below comes when the settings are open again, and these must not take it for their
  // own.
  hub()->mainScene()->child<Screen>("OptionLayer")->close();
  EXPECT_FALSE(data()->RequestStopFlag);
  tap("Button_Option");
  Phone::deliver(
      R"({"calling_method_name": "setLoginUserId", "calling_method_params": {"userid": "Flate"}})");
  step(1);
  EXPECT_EQ(userId(), guest);
}

TEST_F(JourneyOption, AFilmThatEndsLateIsNoAnswerToASignIn) {
  java().answersSignIn = false;
  tap("Button_Login_FB");
  requests();
  // A film's end comes in through the same entry as a sign-in, so the wait must tell the two
  // apart.
  Phone::deliver(R"({"calling_method_name": "videoCompleted", "calling_method_params": {"reward": "YES"}})");
  step(2);
  EXPECT_TRUE(requests("CHANGE_USERID").empty()) << "nobody has signed in yet";
  EXPECT_FALSE(driver().tap("Button_Close")) << "the sign-in still waits";

  Phone::deliver(
      R"({"calling_method_name": "setLoginUserId", "calling_method_params": {"userid": "Fmina"}})");
  ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }));
  const std::vector<Json> asked = requests("CHANGE_USERID");
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].text("user_id"), "Fmina");
}

TEST_F(JourneyOption, AnotherLanguageAsksFirst) {
  tap("Button_Locale");
  tap("Button_Ok");
  EXPECT_TRUE(driver().shows("Button_CopyID")) << "the same language changes nothing";
  tap("Button_Locale");
  tap("Row_1");
  tap("Button_Ok");
  EXPECT_EQ(words("Text_Contents"), text("P_ChangeLocale"));
  tap("Button_NO");
  EXPECT_TRUE(driver().shows("Text_5"));
  // The choice is stored before the question is answered, and NO doesn't take it back. The texts
  // on screen change only with the next start.
  EXPECT_EQ(NativeManager::getInstance()->getDBLocale(), kKorean) << "from the next start on";
  tap("Button_Ok");
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }));
  journey_->launch();
  EXPECT_EQ(text("T_Op_Setting"), "설정");
}

// From the title on, whatever is spoken.
TEST_F(JourneyOption, EveryLanguageLeadsToTheSameScreens) {
  const std::string guest = userId();
  for (int language : {kKorean, kJapanese, kChinese, kTaiwanese, kEnglish}) {
    SCOPED_TRACE(language);
    // With both answers taken back, the title asks for the terms and the sign-in again, as the
    // taps below expect.
    GameData::SaveGameData(DB_TERMS, "NO");
    GameData::SaveGameData(DB_SIGN, "NO");
    journey_->launch();
    tap("Button_Locale");
    // The rows are counted from one and the languages from zero, so Row_1 stands for kKorean.
    tap(("Row_" + std::to_string(language + 1)).c_str());
    tap("Button_Ok");
    driver().back();
    ASSERT_TRUE(driver().until([] { return Director::get().restarting(); })) << "back doesn't undo it";
    journey_->launch();
    EXPECT_EQ(NativeManager::getInstance()->getDBLocale(), language);
    // The names in the order of the way: through the title, into the hub, to the settings and the
    // notifications, and back. They are the same in every language, so none of these taps depends
    // on a translated text.
    for (const char* name : {"Button_Agree", "Button_Guest", "Bg_Title_1/Button_Start", "Button_Option",
                             "Button_Push", "Button_Ok", "Button_Close"})
      tap(name);
    EXPECT_TRUE(driver().shows("Button_MoreMenu"));
    EXPECT_EQ(userId(), guest);
  }
}

}  // namespace
}  // namespace game
