#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "phone/Journey.h"

namespace game {

// The whole game for every test: a phone on which it was just installed, and a server that knows nobody. One
// phone and one server serve all tests of a suite.
class OnPhone : public testing::Test {
 protected:
  static void SetUpTestSuite() { journey_ = std::make_unique<phone::Journey>(); }
  static void TearDownTestSuite() { journey_.reset(); }

  void SetUp() override {
    journey_->java = nullptr;  // before the next one listens
    journey_->java = make<phone::JavaSide>();
    GameData::InitGameData();
    GameData::resetGameData();
    server().control("reset", "{}");
    pass(1);
  }

  static Driver& driver() { return journey_->driver; }
  static phone::LocalServer& server() { return journey_->server; }
  static phone::JavaSide& java() { return *journey_->java; }
  static MasterScene* hub() { return Application::CurrentMasterScene; }
  static UserData* player() { return UserData::getInstance(); }
  static std::string userId() { return NativeManager::getInstance()->getUserId(); }

  static void step(double seconds) { driver().step(seconds); }
  static void pass(double seconds) { journey_->pass(seconds); }
  // Until nothing is under way any more.
  static void settle() {
    EXPECT_TRUE(driver().until([] { return Http::waiting() == 0; }, 60));
  }
  // Once everything that popped up stands still.
  static void tap(const char* name) {
    step(0.3);
    EXPECT_TRUE(driver().until([&] { return driver().tap(name); }, 30)) << name << ": " << driver().why();
  }
  // The text of that name that can be seen.
  static std::string words(const char* name) {
    const auto* label = dynamic_cast<Text*>(driver().see(name));
    return label ? label->text() : "";
  }

  // As LocalServer::goAway.
  static void serverAway(const std::string& request = "*", int times = 1000, bool handled = false) {
    server().goAway(request, times, handled);
  }
  static void serverBack(const std::string& request = "*") { server().comeBack(request); }
  // All that it has of a player by now.
  static Json known(const std::string& id = userId()) { return server().control("player?user_id=" + id); }
  // It does nothing of what the next such requests want, and answers with this code.
  static void serverRefuses(const std::string& request, int code, int times = 1) {
    server().control(
        "fault", format(R"({"request": "%s", "answer": {"code": %d}, "times": %d})", request, code, times));
  }

  // What the server has heard since the last look: the kinds, or what the requests of one kind said.
  static std::vector<std::string> requests() {
    std::vector<std::string> types;
    heard([&](const Json& one) { types.push_back(one.text("request")); });
    std::erase(types, "HISTORY");  // the chat's comes whenever it is ready
    return types;
  }
  static std::vector<Json> requests(std::string_view type) {
    std::vector<Json> bodies;
    heard([&](const Json& one) {
      if (one.text("request") == type) bodies.push_back(Json::parse(one.text("body")));
    });
    return bodies;
  }
  template <class F>
  static void heard(F tell) {
    settle();
    server().control("requests")["requests"].each([&](std::string_view, const Json& one) { tell(one); });
  }

  // Answers come, and the game's clock stands still. Failures wait for that clock, so they never come.
  template <class F>
  static void waitWithoutTime(F condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) throw std::runtime_error("no answer within a minute");
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Http::update();
    }
  }

  // --- the same player on another phone, while this one sleeps or plays on

  static Json askAs(const std::string& phone, const std::string& key, const std::string& members) {
    const std::string body = format(
        R"({"user_id": "%s", "times": %d, "device_id": "%s", "os_type": "A", "new_os_type": "A", "locale": "en",
            "app_version": 1, "sso_key": "%s", %s})",
        userId(), UtilManager::getServerNowTime(), phone, key, members);
    const Ptr<Ref> asker = make<Ref>();
    std::optional<Json> answer;
    Http::sendNow({.url = GameConfig::get_GAME_SERVER(), .body = body}, asker,
                  [&](const HttpResponse& reply) { answer = Json::parse(reply.body); });
    waitWithoutTime([&] { return answer.has_value(); });
    EXPECT_EQ(answer->integer("code", -1), 0) << answer->dump();
    return *answer;
  }
  // Gives the key of that login.
  static std::string signInAs(const std::string& phone) {
    return askAs(phone, "", R"("request_type": "GET_FIRST_CONNECT", "down_version": 0)").text("sso_key");
  }

  static inline std::unique_ptr<phone::Journey> journey_;
};

}  // namespace game
