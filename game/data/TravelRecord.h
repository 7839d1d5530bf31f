#pragma once

#include <cstdint>
#include <vector>

#include "engine/Json.h"
#include "engine/TileMap.h"
#include "game/core/Game.h"

namespace game {

// A trip of the avatar over a tile map: the sea map's and the castle's.
class TravelRecord {
 public:
  int64_t time = 0;       // start, server milliseconds
  int64_t totaltime = 0;  // milliseconds
  int speed = 0;          // milliseconds per tile; the castle's trips keep none
  bool move = false;
  std::vector<Tile> path;  // destination first

  void read(const Json& section);
  // The members "pathx" and "pathy".
  void writePath(JsonWriter& json) const;
  // Where the avatar is; `home` when there is no path.
  Tile tileAt(int64_t serverMillis, Tile home) const;
};

}  // namespace game
