// Opens every screen of the hub as a player would, and tells for each how long she waits, what a frame takes,
// and what the pictures need on the graphics card. It fails when one takes more than the game allows itself.
// Run it alone, with SDL_VIDEODRIVER=offscreen where there is no screen. Stages have benchmarks of their own.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "bench/Await.h"
#include "bench/programs/Words.h"
#include "engine/Sprite.h"
#include "game/core/Application.h"
#include "game/hub/MasterScene.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;

constexpr double kMostToOpen = 100, kMostAFrame = 1000.0 / 60;  // milliseconds
constexpr double kMostPictures = 200;                           // megabytes

constexpr const char* kPlayer =
    R"("player": {"level": 60, "heart": 5, "gold": 5000000, "dia": 9000, "tovel": 900, "dark": 90, "map": 3},
       "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 8, "members": [{"grade": 6}]},
       "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}})";

struct Opening {
  const char* name;
  const char* button = nullptr;  // of the lobby
  void (*open)(MasterScene& hub) = nullptr;
};

constexpr Opening kOpenings[] = {
    {"lobby"},
    {"equipment", "Button_Upgrade"},
    {"ships", "Button_Ship"},
    {"pets", "Button_Pet"},
    {"treasures", "Button_Treasure"},
    {"aquarium", "Button_FishBowl"},
    {"medals", "Button_Medal"},
    {"shop", "Button_Shop"},
    {"kraken's hall", "Button_Worldboss"},
    {"castle", "Button_Castle"},
    {"guild", "Button_Guild"},
    {"settings", "Button_Option"},
    {"achievements", "Button_Achivement"},
    {"ranking", "Button_Rank"},
    {"mailbox", "Button_Mail"},
    {"quests", "Button_Quest"},
    {"chat", "Button_Chat"},
    {"sea map", "Button_Start"},
    {"lands", nullptr, [](MasterScene& hub) { hub.GoToLandScene(); }},
    {"gifts", nullptr, [](MasterScene& hub) { hub.GoToDailyRewardLayer(); }},
    {"offer", nullptr, [](MasterScene& hub) { hub.showEventLayer(); }},
    {"other games", nullptr, [](MasterScene& hub) { hub.showOtherGameLayer(); }},
    {"ten boxes", nullptr,
     [](MasterScene& hub) { hub.showSummonBox({.kind = kBoxRare, .count = 10, .again = true}); }},
    {"a pet's moment", nullptr, [](MasterScene& hub) { hub.showPetEffect("Slime", 1, true); }},
    {"a story", nullptr, [](MasterScene& hub) { hub.GoToStory("Tovel_Clear", true); }},
};

using Watch = std::chrono::steady_clock;
double milliseconds(Watch::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

class Measuring {
 public:
  Measuring() {
    journey_.enterHub(kPlayer);
    // The longest frame is what the player notices of an opening. The server's clock is no part of it.
    journey_.driver.afterFrame = [this, keepClock = journey_.driver.afterFrame] {
      await(windowRenderer());
      longest_ = std::max(longest_, Watch::now() - last_);
      keepClock();
      last_ = Watch::now();
    };
  }

  bool measure(const Opening& opening) {
    Director::get().replace(MasterScene::createScene());
    journey_.driver.step(1);
    Textures::forgetUnused();
    longest_ = {};
    last_ = Watch::now();
    if (opening.open) opening.open(*Application::CurrentMasterScene);
    if (opening.button && !journey_.driver.tap(opening.button)) {
      std::printf("| %s | %s |\n", opening.name, journey_.driver.why().c_str());
      return false;
    }
    journey_.driver.step(1);
    const double opens = milliseconds(longest_), frame = 1000 * secondsPerFrame(journey_.driver);
    const double pictures = static_cast<double>(Textures::bytesOnCard()) / (1 << 20);
    std::printf("| %s | %.0f | %.1f | %.0f |\n", opening.name, opens, frame, pictures);
    std::fflush(stdout);
    return opens <= kMostToOpen && frame <= kMostAFrame && pictures <= kMostPictures;
  }

 private:
  phone::Journey journey_{{.graphics = true}};
  Watch::time_point last_;
  Watch::duration longest_{};
};

}  // namespace

int main(int count, char** given) {
  Words(count, given, "").end();
  std::printf(
      "| screen | longest frame while it opens, ms | a frame, ms | pictures, MB |\n|---|---|---|---|\n");
  Measuring measuring;
  bool good = true;
  for (const Opening& opening : kOpenings) good &= measuring.measure(opening);
  return good ? 0 : 1;
}
