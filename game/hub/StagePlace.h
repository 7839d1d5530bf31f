#pragma once

#include "game/core/Game.h"
#include "game/stage/StageMode.h"

namespace game {

// What the stage is about that waits under the avatar on the sea map.
struct StagePlace {
  bool spot = false;  // the hour's fishing spot; it may lie on a boss's tile
  bool boss = false;
  StageMode mode = StageMode::Normal;

  static StagePlace here();
  // Its boss was caught: from then on its stages can be swept.
  static bool seaCleared();
};

}  // namespace game
