#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <vector>

#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Label.h"
#include "engine/Phone.h"
#include "engine/Store.h"
#include "game/core/Application.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"

namespace game {

// The services without a scene: an empty store, and an English phone that writes down what it is told.
class GameFixture : public ::testing::Test {
 protected:
  GameFixture() {
    ::setenv("LC_ALL", "en.UTF-8", 1);
    Phone::setHost([this](const std::string& json) { told.push_back(Json::parse(json)); });
    Files::setSearchPaths({"locale/en", "res"});
    for (const char* font : {"ui", "title"}) Fonts::alias(font, "Common/Fonts/NanumGothicBold.ttf");
    Store::get().open(Files::writable() + "store");
  }
  ~GameFixture() override { Phone::setHost({}); }

  // The phone's answer, taken in.
  void phone(const std::string& selector, const std::string& params = "{}") {
    Phone::deliver(R"({"calling_method_name": ")" + selector + R"(", "calling_method_params": )" + params +
                   "}");
    driver.step();
  }
  std::string lastTold() const { return told.empty() ? "" : told.back().dump(); }

  Driver driver;
  std::vector<Json> told;
  Application application;  // drops the services at its end
};

}  // namespace game
