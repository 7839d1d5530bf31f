// The avatar's trip over the sea map, which goes on while the game is closed, and how far she has come: in
// the maps and the lessons.
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr int kNoSuchMap = -100;
}  // namespace

Tile DataManager::getNowTileMapIndex() {
  const TravelRecord& trip = player()->dataPlayer.trip;
  // A trip without a path has the map's start tile as its home, any other the first tile of its
  // path.
  Tile home = trip.path.empty() ? maps()->findNowMapStartIndex() : trip.path.front();
  Tile now = trip.tileAt(UtilManager::getServerCurrentMilliTime(), home);
  if (ObjMapData* map = player()->getMapPage()) map->map_pos = now;
  return now;
}

void DataManager::setTileTotalTime(int64_t millis) {
  player()->dataPlayer.trip.totaltime = millis;
  pushSetting(kPushArrival, toInt(millis));
}

void DataManager::stopTileMoving() {
  // The place is worked out first, because it comes from the trip that the next line replaces. The
  // new trip has a path of this one tile, which is its home from now on, and the total time of 0
  // also goes to the arrival push.
  Tile here = getNowTileMapIndex();
  player()->dataPlayer.trip = {.path = {here}};
  setTileTotalTime(0);
  requestSaveTileData();
}

int DataManager::isMapState(int map) const {
  ObjMapData* found = player()->getMapPage(map);
  return found ? found->map_clear : kNoSuchMap;
}

// Once a day: whoever opened one right after midnight doesn't find it closed again.
void DataManager::closeChests() {
  DataMap& progress = player()->dataMap;
  const int64_t today = getTodayStartTime();
  // MapDate is the start of the day on which the chests were last closed. Any other day, an
  // earlier one too, closes them again.
  if (progress.MapDate == today) return;
  progress.MapDate = today;
  progress.resetMapTreasure();
}

int DataManager::isTreasureState(int map) {
  // Has to come before the lookup, or a chest opened yesterday would still be reported as it was.
  closeChests();
  ObjMapData* found = player()->getMapPage(map);
  return found ? found->map_treasure : 0;
}

void DataManager::processMapClear(bool fogRemoved) {
  ObjMapData* map = player()->getMapPage();
  if (!map) return;
  if (fogRemoved) {
    maps()->setMapCloud({});
    map->map_clear = kMapFogRemoved;
    return requestSaveTileData();
  }
  ObjMapData* next = player()->dataMap.getMapPage(map->index + 1);
  // The next map is opened before the check whether this one was cleared already, and it is never
  // set back: at kMapOpen or beyond it keeps its state.
  if (next && next->map_clear < kMapOpen) next->map_clear = kMapOpen;
  if (map->map_clear >= kMapCleared) return;
  map->map_clear = kMapCleared;
  requestSaveTileData();
}

void DataManager::changeMap(int map) {
  player()->setMap(map);
  player()->setTileTime(0);
  player()->setTileIsMove(false);
  // Without a path, getNowTileMapIndex falls back on findNowMapStartIndex and not on a tile of the
  // old map.
  player()->dataPlayer.trip.path.clear();
}

bool DataManager::changeMap(const std::string& name) {
  maps()->MapAvatarFacing = true;
  return maps()->loadMapData(name);
}

int DataManager::getTutorial() const { return UtilManager::StringToInt(GameData::LoadGameData(DB_TUTORIAL)); }

void DataManager::setTutorial(int step) { GameData::SaveGameData(DB_TUTORIAL, std::to_string(step)); }

}  // namespace game
