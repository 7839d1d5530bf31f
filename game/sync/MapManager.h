#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/TileMap.h"
#include "game/core/Service.h"
#include "game/data/SpawnMapData.h"

namespace game {

enum SpotType { kSpotNone = 1, kSpotGold, kSpotRare, kSpotTovel };

// The tiles of a sea map that mean something, each list column by column.
struct MapTiles {
  Tile start;
  std::vector<Tile> boss;
  std::vector<Tile> water;  // where a fishing spot can be: no start, boss, bridge or whirlpool
  MapTiles() = default;
  explicit MapTiles(const TileMap& map);
};

// What holds for the current sea map: what swims there, its special tiles, the fishing spots of the hour,
// the day's boss tries and the fog. A map of -1 is the current one.
class MapManager : public Service<MapManager> {
 public:
  bool MapAvatarFacing = true;  // towards larger x

  bool loadMapData(std::string_view mapName);
  std::string getMapFile();
  // Never null; empty when the map can't be loaded.
  SpawnMapData* getMapData();
  float getLocalFactor() { return getMapData()->level; }
  float getCoinValue() { return getLocalFactor() * 5 + 5; }
  float getDamagePerSec() { return getMapData()->damage * 0.5f; }

  // --- fishing spots: five windows of ten minutes in an hour
  void requestSpotPoint();
  void checkSpotHour();
  int getSpotType(int map = -1) const;
  bool enableSpot(int map = -1) const;
  int64_t getSpotTime(bool start) const;  // 0 outside the windows
  void setSpotState(bool used, int map = -1);
  Tile getSpotPos() const;  // (0, 0): none
  bool isSpotPoint(Tile tile) const;

  bool isBossPoint(Tile tile) const;
  Tile findNowMapStartIndex() const;

  int getBossCount(int map = -1);
  // False when there was no try left; it counts all the same.
  bool spendBossCount();

  // The tiles still under fog.
  std::vector<Tile> getMapCloud(int map = -1) const;
  void setMapCloud(const std::vector<Tile>& tiles, int map = -1);

 private:
  void readSpots(const Json& numbers);
  // Read when somebody asks; most of the hub never does.
  const MapTiles& tiles() const;
  static std::string fileOf(const SpawnMapData& spawn);
  int64_t windowStart(int window) const;
  int activeWindow() const;  // -1: none
  std::optional<int> spotNumber(int map) const;

  std::optional<SpawnMapData> spawn_;
  bool spotsLoaded_ = false;
  std::vector<int> spotNumbers_;  // five for each map
  int64_t spotHour_ = 0;
  mutable std::optional<MapTiles> tiles_;
};

inline MapManager* maps() { return MapManager::getInstance(); }

}  // namespace game
