#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/Http.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "phone/Journey.h"

namespace game {

// A girl called Mina in the hub, on a phone of its own. One server serves all tests.
class InHub : public testing::Test {
 protected:
  static void SetUpTestSuite() { journey_ = std::make_unique<phone::Journey>(); }
  static void TearDownTestSuite() { journey_.reset(); }

  void SetUp() override {
    GameData::InitGameData();
    GameData::resetGameData(true);
    server().control("reset", "{}");
    journey_->pass(1);
    phone().videos = phone().permissions = true;
  }

  static void enter(const std::string& sections = {}) {
    journey_->enterHub(sections);
    step(1);
    requests();
  }

  static Driver& driver() { return journey_->driver; }
  static phone::LocalServer& server() { return journey_->server; }
  static phone::JavaSide& phone() { return *journey_->java; }
  static MasterScene* hub() { return Application::CurrentMasterScene; }
  static UserData* player() { return UserData::getInstance(); }
  static int64_t now() { return UtilManager::getServerNowTime(); }

  static void step(double seconds) { driver().step(seconds); }
  static void settle() {
    EXPECT_TRUE(driver().until([] { return Http::waiting() == 0; }, 60));
  }
  // Once everything that popped up stands still.
  static void tap(const char* name) {
    step(0.3);
    EXPECT_TRUE(driver().until([&] { return driver().tap(name); }, 3)) << name << ": " << driver().why();
  }
  // The text of that name that can be seen.
  static std::string words(const char* name) {
    const auto* label = dynamic_cast<Text*>(driver().see(name));
    return label ? label->text() : "";
  }
  static bool asks(const char* key) { return words("Text_Contents") == text(key); }
  // What the server has heard since the last look.
  static std::vector<std::string> requests() {
    settle();
    std::vector<std::string> types;
    server().control("requests")["requests"].each(
        [&](std::string_view, const Json& one) { types.push_back(one.text("request")); });
    return types;
  }
  static Json stored() {
    settle();
    return server().control("player?user_id=" + NativeManager::getInstance()->getUserId())["player"];
  }

  static inline std::unique_ptr<phone::Journey> journey_;
};

}  // namespace game
