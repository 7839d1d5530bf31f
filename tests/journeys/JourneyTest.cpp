/*
 * Checks the harness that the journeys use: server and game clock must agree through frames and a
 * wait of hours, the game must start twice in one process, and the language asked for must win
 * over the environment's.
 */
#include "phone/Journey.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/Files.h"
#include "game/core/NativeManager.h"

using namespace engine;

// What every journey stands on: the real game, the real server, and one clock for both.
TEST(JourneyGround, GameAndServerKeepOneTime) {
  phone::Journey journey;
  journey.launch();
  EXPECT_TRUE(journey.driver.shows("sprLogo"));
  auto offset = [&] {
    return journey.server.control("clock").count("now") - journey.driver.clock().wallMicros() / 1'000'000;
  };
  EXPECT_EQ(offset(), 0);
  journey.driver.step(5);
  // Both times are cut to whole seconds, so after plain frames they may differ by one; after
  // pass() they must match exactly.
  EXPECT_LE(std::abs(offset()), 1);
  int64_t before = journey.server.control("clock").count("now");
  journey.pass(8 * 3600);
  EXPECT_EQ(offset(), 0);
  EXPECT_GE(journey.server.control("clock").count("now") - before, 8 * 3600);

  journey.toBackground();
  journey.toForeground();
  journey.launch();
  EXPECT_TRUE(journey.driver.shows("sprLogo")) << "a second start in the same process";
}

TEST(JourneyGround, SpeaksTheLanguageThatWasAskedFor) {
  ::setenv("LC_ALL", "ko_KR.UTF-8", 1);
  phone::Journey journey({.language = "en"});
  EXPECT_EQ(game::NativeManager::getLocale(), "en");
}
