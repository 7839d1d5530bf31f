#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Store.h"
#include "game/core/NativeManager.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/journeys/OnPhone.h"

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

// A new player, signed in at a real server, and the services without any screen.
class SignedIn : public OnPhone {
 protected:
  struct Sent {
    std::string type, body;
    int code = 0;
  };

  void SetUp() override {
    OnPhone::SetUp();
    Files::setSearchPaths({"locale/en", "res"});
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

  // As the phone ends a game a second later: nothing more is written or sent. The services are there again.
  void kill() {
    step(1.1);
    const std::string path = Store::get().path(), kept = Files::read(path).value_or("");
    serverAway();
    application_.reset();
    serverBack();
    Files::write(path, kept);
    Store::get().open(path);
    start();
  }

  void signIn() {
    Json reply = ask("GET_FIRST_CONNECT", [](JsonWriter& body) { body.add("down_version", 0); });
    data()->saveDownTables(reply);
    data()->userDataSetup(reply);
  }

  // Asks the server outside the game's own requests.
  Json ask(const std::string& type, const std::function<void(JsonWriter&)>& fields) {
    Json answer;
    auto done = [&](const THttpResult& reply) { answer = reply.doc; };
    send(data(), data()->request(type, fields, {.done = done}, kLogin));
    settle();
    if (answer.has("sso_key")) GameData::SaveGameData(DB_SSO_KEY, answer.text("sso_key"));
    return answer;
  }

  static Json control(std::string_view request, const std::string& body = {}) {
    return server().control(request, body);
  }
  // What has reached the server since the last look.
  static std::vector<Sent> sent() {
    std::vector<Sent> list;
    heard([&](const Json& one) {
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

 private:
  std::unique_ptr<Application> application_;
};

}  // namespace game
