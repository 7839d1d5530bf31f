#include <gtest/gtest.h>

#include <cstdlib>

#include "game/hub/MasterScene.h"
#include "phone/Journey.h"

namespace game {
namespace {

TEST(JourneyHub, Opens) {
  phone::Journey journey({.graphics = true});
  journey.enterHub(R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320})");
  journey.driver.step(1);
  EXPECT_TRUE(journey.driver.shows("Button_Start"));
  if (const char* folder = std::getenv("PICTURES")) journey.driver.picture(std::string(folder) + "/hub.png");
}

}  // namespace
}  // namespace game
