/*
 * Restores a trip from JSON, writes its path back and works out the tile reached at a given time.
 * Nothing is stored per step: the position follows from start, speed and path alone.
 */
#include "game/data/TravelRecord.h"

#include "game/core/ServerClock.h"
#include "game/data/Records.h"

namespace game {

void TravelRecord::read(const Json& section) {
  // A start that lies ahead would hold the boat until then.
  time = std::min(readLong(section["time"]), UtilManager::getServerCurrentMilliTime());
  totaltime = readLong(section["totaltime"]);
  speed = readInt(section["speed"]);
  move = section.flag("move");
  path.clear();
  // A tile needs both its numbers.
  std::vector<int> x = readInts(section["pathx"]), y = readInts(section["pathy"]);
  for (size_t i = 0; i < std::min(x.size(), y.size()); ++i) path.push_back({x[i], y[i]});
}

void TravelRecord::writePath(JsonWriter& json) const {
  std::vector<int> x, y;
  for (Tile tile : path) {
    x.push_back(tile.column);
    y.push_back(tile.row);
  }
  writeInts(json, "pathx", x);
  writeInts(json, "pathy", y);
}

Tile TravelRecord::tileAt(int64_t serverMillis, Tile home) const {
  if (path.empty()) return home;
  int64_t steps = static_cast<int64_t>(path.size()) - 1;
  if (!move || speed <= 0 || serverMillis >= time + steps * speed) return path.front();
  // Counts back from the start at the end of the list. With 5 tiles, 1000 ms each and 2500 ms
  // gone, 4 - 2 gives index 2; before the start the clamp holds index 4.
  return path[std::clamp<int64_t>(steps - (serverMillis - time) / speed, 0, steps)];
}

}  // namespace game
