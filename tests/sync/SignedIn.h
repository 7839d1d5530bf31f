#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/Http.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"
#include "phone/Journey.h"

namespace game {

// A hub that shows nothing and notes what it is told.
class QuietHub : public MasterScene {
 public:
  QuietHub() { Application::CurrentMasterScene.enter(this); }
  ~QuietHub() override { Application::CurrentMasterScene.leave(this); }
  void warningPopup() override { ++warnings; }
  void gameExitWithPopup(int code) override { exits.push_back(code); }
  int warnings = 0;
  std::vector<int> exits;
};

// A new player, signed in at a real server, and the services without any screen. One server serves all tests
// of a suite.
class SignedIn : public testing::Test {
 protected:
  struct Sent {
    std::string type, body;
    int code = 0;
  };

  static void SetUpTestSuite() { journey_ = std::make_unique<phone::Journey>(); }
  static void TearDownTestSuite() { journey_.reset(); }

  void SetUp() override {
    GameData::InitGameData();
    GameData::resetGameData(true);
    control("reset", "{}");
    journey_->pass(1);
    start();
    ask("INIT_PLAYER", [](JsonWriter& body) { body.add("nick_name", "Mina").add("gender", 2); });
    signIn();
    sent();
  }
  void TearDown() override { application_.reset(); }

  // Services as at the start of the process; what the device stored is still there.
  void start() {
    application_.reset();
    application_ = std::make_unique<Application>();
    NativeManager::getInstance();
    step(0.1);
  }

  void signIn() {
    Json reply = ask("GET_FIRST_CONNECT",
                     [](JsonWriter& body) { body.add("setplayer", true).add("down_version", 0); });
    player()->saveDownTables(reply);
    data()->userDataSetup(reply);
  }

  // Asks the server outside the game's own requests.
  Json ask(const std::string& type, const std::function<void(JsonWriter&)>& fields) {
    Json answer;
    send(data(), {.body =
                      [&](JsonWriter& body) {
                        body.add("request_type", type);
                        data()->writeDefault(body, true, false);
                        fields(body);
                      },
                  .done = [&](const THttpResult& reply) { answer = reply.doc; }});
    settle();
    if (answer.has("sso_key")) GameData::SaveGameData(DB_SSO_KEY, answer.text("sso_key"));
    return answer;
  }

  static void step(double seconds) { journey_->driver.step(seconds); }
  static void pass(double seconds) { journey_->pass(seconds); }
  // Until nothing is under way any more.
  static void settle() {
    EXPECT_TRUE(journey_->driver.until([] { return Http::waiting() == 0; }, 60));
  }
  static Json control(std::string_view request, const std::string& body = {}) {
    return journey_->server.control(request, body);
  }
  static Json stored() { return control("player?user_id=" + NativeManager::getInstance()->getUserId()); }
  // What has reached the server since the last look.
  static std::vector<Sent> sent() {
    settle();
    std::vector<Sent> list;
    control("requests")["requests"].each([&](std::string_view, const Json& one) {
      if (one.text("request") != "CHECK_MAIL")
        list.push_back({one.text("request"), one.text("body"), one.integer("code")});
    });
    return list;
  }
  static std::vector<std::string> sentTypes() {
    std::vector<std::string> types;
    for (const Sent& one : sent()) types.push_back(one.type);
    return types;
  }

  static DataManager* data() { return DataManager::getInstance(); }
  static UserData* player() { return UserData::getInstance(); }
  static AchManager* achievements() { return AchManager::getInstance(); }

  static inline std::unique_ptr<phone::Journey> journey_;

 private:
  std::unique_ptr<Application> application_;
};

}  // namespace game
