#pragma once

#include <cmath>
#include <cstdio>
#include <optional>
#include <stdexcept>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Json.h"
#include "engine/SourceDir.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "tests/engine/Scratch.h"
#include "tests/engine/Shell.h"

namespace game {

// {"Slime": VALUE, "Tovel": VALUE, ...}
inline std::string each(const std::vector<std::string>& names, const std::string& value) {
  std::string text = "{";
  for (const std::string& name : names) text += (text.size() > 1 ? ",\"" : "\"") + name + "\":" + value;
  return text + "}";
}

// A phone on which the game was never started, at a time that stands still. Nothing leaves it.
class Device {
 public:
  static constexpr int64_t kNow = 1'700'000'000;  // 2023-11-15 07:13:20 in the game's time zone
  static constexpr const char* kUser = "dev-1";

  Device() {
    clock.setWall(kNow * 1'000'000);
    Clock::use(&clock);
    Files::setWritable(scratch.path());
    Files::setRoot(sourceDir() + "/assets");
    Files::setSearchPaths({scratch.path(), "locale/en", "res"});
    restart();
  }
  ~Device() {
    application_.reset();
    Files::setWritable("");
    Clock::use(nullptr);
  }

  // What is stored stays, all else is forgotten.
  void restart() {
    application_.reset();
    application_.emplace();
    NativeManager::getInstance()->DeviceId = kUser;
    DataManager::getInstance()->RequestStopFlag = true;
  }

  void step(double seconds) {
    for (long frames = std::lround(seconds / kFrame); frames > 0; --frames) {
      clock.advance(kFrame);
      Director::get().frame(kFrame);
    }
  }

  // As the title scene does it: first the tables, then the player.
  void login(const Json& reply) {
    DataManager::getInstance()->saveDownTables(reply);
    DataManager::getInstance()->userDataSetup(reply);
  }

  // The local server's own answer to a player who has everything.
  static std::string loginReply(int foggyColumns = 5) {
    std::string command = "/usr/bin/python3 " + shellWord(sourceDir() + "/tests/player/login_reply.py") +
                          " " + std::to_string(foggyColumns),
                text;
    std::FILE* script = ::popen(command.c_str(), "r");
    char buffer[65536];
    while (size_t got = script ? std::fread(buffer, 1, sizeof buffer, script) : 0) text.append(buffer, got);
    if (!script || ::pclose(script) != 0) throw std::runtime_error("no login reply");
    return text;
  }

  ManualClock clock;
  Scratch scratch;

 private:
  std::optional<Application> application_;  // drops the services at its end
};

}  // namespace game
