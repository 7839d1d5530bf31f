/*
 * Checks how the phone layer answers the messages that the game sends as JSON. The fixture
 * collects what Phone hands back, and ask() sends one message, lets time pass on the driver and
 * joins whatever came into one line of text. Tests compare that text, or look at JavaSide directly
 * through its settings, its hooks and the files it writes. The message handler is shared by the
 * whole program, so the fixture takes it off again when a test ends.
 */
#include "phone/JavaSide.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Phone.h"

using namespace engine;

namespace {

class JavaSideTest : public testing::Test {
 protected:
  JavaSideTest() : java(make<phone::JavaSide>()) {
    Phone::onMessage([this](const std::string& json) { answers.push_back(Json::parse(json)); });
  }
  // The handler holds this fixture, so it goes here, before the members that it writes to are
  // destroyed.
  ~JavaSideTest() override { Phone::onMessage(nullptr); }

  // What comes back, as "selector value".
  std::string ask(const std::string& message, const std::string& params = "{}", double seconds = kFrame) {
    // Drops the answers of earlier messages, so the text tells only what arrives from here on.
    answers.clear();
    Phone::send(R"({"calling_method_name": ")" + message + R"(", "calling_method_params": )" + params + "}");
    EXPECT_TRUE(answers.empty()) << "an answer never comes inside the call";
    driver.step(seconds);
    // Each value follows its selector after a space, and several answers run together without a
    // gap. No answer at all gives an empty text.
    std::string text;
    for (const Json& answer : answers) {
      text += answer.text("calling_method_name");
      answer["calling_method_params"].each(
          [&](std::string_view, const Json& value) { text += " " + value.asText(); });
    }
    return text;
  }

  // Declared before java, so it is there when JavaSide is made and outlives it.
  Driver driver;
  Ptr<phone::JavaSide> java;
  std::vector<Json> answers;
};

TEST_F(JavaSideTest, AnswersWhatScreensWaitFor) {
  struct Case {
    const char *message, *params, *answer;
  };
  // The number in type picks the selector that comes back. An empty answer, as in the last case,
  // means that the message is taken but nothing returns.
  for (const Case& one : {
           Case{"loginGuest", "{}", "setLoginUserId false"},
           {"loginGoogle", "{}", "setLoginUserId FAIL"},
           {"isUnityAdsAvailable", "{}", "setUnityAdsAvailable"},
           {"isChartboostAvailable", "{}", "setChartboostAvailable"},
           {"showAdPopcorn", "{}", "adPopcornClosed NO"},
           {"requestPermissions", R"({"type": 81})", "setGetAccountStatePermission"},
           {"checkPermissions", R"({"type": 82})", "setExternalStorageStatePermission"},
           {"showLeaderBoards", "{}", ""},
       })
    EXPECT_EQ(ask(one.message, one.params), one.answer) << one.message;

  java->account = "player-7";
  EXPECT_EQ(ask("loginFacebook"), "setLoginUserId player-7");
  java->permissions = false;
  EXPECT_EQ(ask("requestPermissions", R"({"type": 81})"), "popupPermissionAlarm_Account");
}

TEST_F(JavaSideTest, AVideoIsWatchedAfterTwoSeconds) {
  // 1.9 seconds are still too short. The 0.2 after them make 2.1, and the one answer must come in
  // between.
  EXPECT_EQ(ask("showUnityAds", "{}", 1.9), "");
  driver.step(0.2);
  ASSERT_EQ(answers.size(), 1u);
  EXPECT_EQ(answers[0]["calling_method_params"].text("reward"), "YES");
}

TEST_F(JavaSideTest, TheDeviceStaysTheSame) {
  std::string first = ask("getInitialData");
  EXPECT_EQ(first.substr(0, 15), "setInitialData ");
  EXPECT_NE(first.find(" 1.0.0"), std::string::npos);
  // The old object has to go first. With a plain assignment the new one would be made while the
  // old one still lived.
  java = nullptr;
  java = make<phone::JavaSide>();
  EXPECT_EQ(ask("getInitialData"), first);
}

TEST_F(JavaSideTest, WhatWasPaidOutlastsABadDisk) {
  const std::string list = Files::writable() + "purchases.json", aside = list + ".aside";
  ASSERT_TRUE(Files::write(list, R"({"r1": "d_120"})"));
  std::filesystem::rename(list, aside);
  // The link leads to a folder that doesn't exist, so the list can be neither read nor written
  // through it.
  std::filesystem::create_symlink("/nowhere/at/all", list);
  EXPECT_EQ(ask("restorePurchases"), "");
  ask("finishPurchase", R"({"receipt": "r1"})");
  // Renaming replaces the link itself and brings the old list back. The receipt finished in the
  // meantime must still be on it.
  std::filesystem::rename(aside, list);
  EXPECT_EQ(ask("restorePurchases"), "productPurchased d_120 r1");
}

TEST_F(JavaSideTest, WhatAPhoneWouldShowIsWrittenDown) {
  ask("localPush",
      R"({"to_be_called": "localPush", "second": 3600, "index": 1001, "message": "Hearts\nare full"})");
  ask("setRegisterUserId", R"({"user_id": "secret"})");
  std::string log = Files::read(Files::writable() + "phone.log").value_or("");
  // The whole file is compared, so the user id must leave no line, to_be_called is left out, and
  // the line break in the message has become a space.
  EXPECT_EQ(
      log,
      "2023-11-14 22:13:20 UTC notification planned, second 3600, index 1001, message Hearts are full\n");
}

TEST_F(JavaSideTest, OpensOnlyPagesAndMails) {
  for (const char* address :
       {"https://localhost/terms", "HTTP://localhost/", "mailto:help@localhost", "market://details?id=1"})
    EXPECT_TRUE(Phone::open(address)) << address;
  for (const char* address :
       {"", "file:///etc/passwd", "/bin/sh", "--help", "javascript:alert(1)", "http://a b", "http://a\n"})
    EXPECT_FALSE(Phone::open(address)) << address;
  // Only the four accepted addresses are recorded. The scheme may be in capitals, but a space or a
  // line break in the address refuses it.
  EXPECT_EQ(java->opened().size(), 4u);
}

TEST_F(JavaSideTest, SaysWhenItCannotShowWhatWasAskedFor) {
  int refusals = 0;
  java->refused = [&] { ++refusals; };
  for (const char* message :
       {"showCoupon", "showAdPopcorn", "showLeaderBoards", "loginGoogle", "loginFacebook", "loginApple"})
    ask(message);
  // One refusal for each message, the logins among them because no account is set here.
  EXPECT_EQ(refusals, 6);
  java->opener = [](const std::string&) { return false; };
  Phone::open("https://localhost/terms");
  EXPECT_EQ(refusals, 7);
  java->opener = [](const std::string&) { return true; };
  Phone::open("https://localhost/terms");
  ask("showNotice");  // nobody has asked for it
  EXPECT_EQ(refusals, 7);
}

TEST_F(JavaSideTest, RestartAndEndReachTheDirector) {
  ask("restartGame");
  // A restart is an end as well, so both flags must be set.
  EXPECT_TRUE(Director::get().restarting());
  EXPECT_TRUE(Director::get().ended());
}

}  // namespace
