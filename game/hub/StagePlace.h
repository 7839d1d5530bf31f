#pragma once

#include "engine/TileMap.h"
#include "game/player/MapManager.h"

namespace game {

// What kind of stage it is: a SpotType, or this one where a boss lives.
constexpr int kBossStage = 0;

// The tile of the sea map under the avatar, and what its stage is about.
struct StagePlace {
  Tile tile;
  bool spot = false;  // the hour's fishing spot; it may lie on a boss's tile
  bool boss = false;
  int mode = kSpotNone;

  static StagePlace here();
  // A stage of the same kind waits at both.
  bool sameKind(const StagePlace& other) const { return spot == other.spot && boss == other.boss; }
};

}  // namespace game
