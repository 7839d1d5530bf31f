#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"
#include "game/data/TravelRecord.h"

namespace game {

constexpr int kLands = 17;
constexpr const char *kTutorialMap = "Map0", *kFirstMap = "Map1";

// Steps of ObjMapData::map_clear: locked below the first, its boss beaten from the second on.
constexpr int kMapOpen = 0, kMapCleared = 150, kMapFogRemoved = 200;

// The player's progress on one sea map.
class ObjMapData {
 public:
  std::string name;
  bool tutorial = false;  // has no fishing spots
  int index = 0;
  int map_clear = 0;     // below 0 locked, 0 to 100 fog cleared, 150 cleared, 200 cleared without fog
  int map_treasure = 0;  // bit n - 1: chest n was opened today
  int64_t spot = 0;      // server second at which the fishing spot was used, 0 free
  std::string map_boss;  // tries left and the day they were given: "3:1700000000"
  std::string cloud;     // what fog is left: "x,y,x,y", or "0"
  Tile map_pos;
  // Whether she still has to see that the land is cleared. Nothing if it never was, and in old records.
  std::optional<bool> celebrate;

  void read(const Json& mine);
  void write(JsonWriter& json) const;
};

// The sea maps: Map1 to Map17 for the lands, then Map0, the tutorial's.
class DataMap {
 public:
  std::vector<ObjMapData> maps;
  int64_t MapDate = 0;  // start of the day on which the chests were last closed

  void setData(const Json& mapinfo);
  ObjMapData* getMapPage(std::string_view name) { return findRecord(maps, name); }
  ObjMapData* getMapPage(int index);
  void resetMapTreasure();
  void resetData() { maps.clear(); }
  // The whole "mapinfo" object.
  void write(JsonWriter& json) const;
};

// One chest on the sea map's open page.
class ObjTreasure {
 public:
  std::vector<Tile> tiles;
  bool closed = false;  // can still be opened today
  std::string name;     // of its layer
};

class DataTreasure {
 public:
  std::vector<ObjTreasure> chests;
  void setData(bool closed, std::vector<Tile> tiles, std::string_view name) {
    chests.push_back({std::move(tiles), closed, std::string(name)});
  }
  void resetData() { chests.clear(); }
};

}  // namespace game
