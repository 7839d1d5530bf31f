/*
 * Keeps what belongs to the current sea map and works out its fishing spots, boss tries and fog.
 * loadMapData() takes the map's entry from the player's map data and drops the cached tiles, which
 * are read again when next asked for. The server sends a list of numbers for an hour; the active
 * window and the map pick one, and it decides both the kind of spot and its tile. Spot use, boss
 * tries and fog are kept in the player's map records.
 */
#include "game/sync/MapManager.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Device.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Request.h"

namespace game {

namespace {

constexpr const char* kFirstMapFile = "TileMap/Map_1.tmx";
constexpr int kWindows = 5;
// Five windows of 720 seconds fill the hour exactly. Each is open for 600 seconds, followed by a
// pause of 120.
constexpr int kWindowEvery = 720, kWindowLength = 600, kHour = 3600, kDay = 86400;  // seconds

// The number drawn for a spot says what it is: up to `gold` gold, up to `rare` rare fish, up to `tovel`
// tovel stones, and nothing above. Further maps have richer spots, but fewer.
struct SpotOdds {
  int lastMap, gold, rare, tovel;
};
// On map 4 the second row holds, so a 42 is above 25 and 40 but within 45: tovel stones. The last
// row must reach kLands, because the search in getSpotType() has no other end.
constexpr SpotOdds kSpotOdds[] = {{3, 30, 50, 50}, {5, 25, 40, 45}, {kLands, 20, 35, 40}};

bool contains(const std::vector<Tile>& tiles, Tile tile) {
  return std::find(tiles.begin(), tiles.end(), tile) != tiles.end();
}

std::vector<Tile> tilesOf(const TileMap& map, const char* layer) {
  TileLayer* found = map.layer(layer);
  return found ? found->tiles() : std::vector<Tile>();
}

// "3:1700000000"
struct BossTries {
  int count = 0;
  int64_t day = -1;  // -1: never given
  // Text with fewer than two parts keeps day at -1, so getBossCount() gives new tries. A day that
  // was read is at least 0 and can't be mistaken for that mark.
  explicit BossTries(const std::string& text) {
    std::vector<std::string> parts = UtilManager::tokenize(text, ":");
    if (parts.size() < 2) return;
    count = UtilManager::StringToInt(parts[0]);
    day = std::max<int64_t>(UtilManager::StringToLL(parts[1]), 0);
  }
  BossTries(int count, int64_t day) : count(count), day(day) {}
  std::string text() const { return format("%d:%lld", count, day); }
};

}  // namespace

MapTiles::MapTiles(const TileMap& map) {
  std::vector<Tile> starts = tilesOf(map, "Start"), bridges = tilesOf(map, "Bridge");
  if (!starts.empty()) start = starts.front();
  boss = tilesOf(map, "Point");
  const std::vector<Tile> whirlpools = tilesOf(map, "Portal");
  for (Tile tile : tilesOf(map, "Water")) {
    if (tile == start || contains(boss, tile) || contains(bridges, tile)) continue;
    // A whirlpool would carry her away from a spot; the tile before it stands in, so that the others stay.
    water.push_back(contains(whirlpools, tile) && !water.empty() ? water.back() : tile);
  }
}

// Returns false and changes nothing when the player's map data has no entry of that name.
bool MapManager::loadMapData(std::string_view mapName) {
  UserData* user = player();
  Json entry = Json::parse(user->getMapJson())[mapName];
  if (!entry.present()) return false;
  if (entry.isObject()) spawn_ = SpawnMapData(entry);

  ObjMapData* map = user->dataMap.getMapPage(mapName);
  if (map && map->index != user->getMap()) data()->changeMap(map->index);
  if (!spotsLoaded_) requestSpotPoint();
  // The new map may have another file; tiles() reads it on the next call.
  tiles_.reset();
  return true;
}

SpawnMapData* MapManager::getMapData() {
  static SpawnMapData none;
  if (!spawn_) loadMapData(player()->getMapName());
  return spawn_ ? &*spawn_ : &(none = {});
}

std::string MapManager::getMapFile() { return fileOf(*getMapData()); }

// The name was downloaded: it may not lead out of the game's own files.
std::string MapManager::fileOf(const SpawnMapData& spawn) {
  const std::string& file = spawn.file;
  bool own = !file.empty() && file.front() != '/' && file.find("..") == file.npos;
  return own && UtilManager::fileExist(file) ? file : kFirstMapFile;
}

// A map that can't be read is remembered as empty tiles and not tried again until loadMapData()
// resets them.
const MapTiles& MapManager::tiles() const {
  if (!tiles_) {
    Ptr<TileMap> map = TileMap::create(spawn_ ? fileOf(*spawn_) : kFirstMapFile);
    tiles_ = map ? MapTiles(*map) : MapTiles();
  }
  return *tiles_;
}

bool MapManager::isBossPoint(Tile tile) const { return contains(tiles().boss, tile); }

Tile MapManager::findNowMapStartIndex() const { return tiles().start; }

void MapManager::requestSpotPoint() {
  auto done = [this](const THttpResult& reply) { readSpots(reply.doc["nansu"]); };
  send(this, data()->request("GET_SPOT15", {}, {.done = done}));
}

// An answer without an array leaves the spots unloaded, and checkSpotHour() asks again. The
// windows count from the hour noted here.
void MapManager::readSpots(const Json& numbers) {
  spotsLoaded_ = numbers.isArray();
  if (!spotsLoaded_) return;
  spotNumbers_ = readInts(numbers);
  spotHour_ = UtilManager::getSeverNowHourToSec();
}

int64_t MapManager::windowStart(int window) const { return spotHour_ + window * kWindowEvery; }

// Both ends are excluded: window 1 is open from second 721 to 1319 of the hour. In the pauses the
// result is -1.
int MapManager::activeWindow() const {
  if (!spotsLoaded_) return -1;
  int64_t now = UtilManager::getServerNowTime();
  for (int window = 0; window < kWindows; ++window) {
    if (now > windowStart(window) && now < windowStart(window) + kWindowLength) return window;
  }
  return -1;
}

std::optional<int> MapManager::spotNumber(int map) const {
  int window = activeWindow();
  if (window < 0 || map < 1 || map > kLands) return {};
  // Five numbers for each map in turn: map 3 in window 2 has place (3 - 1) * 5 + 2 = 12.
  size_t place = static_cast<size_t>((map - 1) * kWindows + window);
  if (place >= spotNumbers_.size()) return {};
  return spotNumbers_[place];
}

int MapManager::getSpotType(int map) const {
  if (map == -1) map = player()->getMap();
  // Only the last two digits draw the kind, so 142 counts as 42. No number, or one that ends in
  // 00, means no spot.
  int drawn = spotNumber(map).value_or(0) % 100;
  if (drawn < 1) return kSpotNone;
  const SpotOdds* odds = kSpotOdds;
  while (map > odds->lastMap) ++odds;
  return drawn <= odds->gold    ? kSpotGold
         : drawn <= odds->rare  ? kSpotRare
         : drawn <= odds->tovel ? kSpotTovel
                                : kSpotNone;
}

bool MapManager::enableSpot(int map) const {
  ObjMapData* record = player()->getMapPage(map);
  return spotsLoaded_ && record && !record->tutorial && record->spot == 0;
}

int64_t MapManager::getSpotTime(bool start) const {
  int window = activeWindow();
  if (window < 0) return 0;
  return windowStart(window) + (start ? 0 : kWindowLength);
}

// Keeps the time of use rather than a mere mark, so that checkSpotHour() can tell an earlier
// window from the present one.
void MapManager::setSpotState(bool used, int map) {
  ObjMapData* record = player()->getMapPage(map);
  if (!spotsLoaded_ || !record) return;
  record->spot = used ? UtilManager::getServerNowTime() : 0;
  data()->requestSaveTileData();
}

// The same number gives every player the same tile.
Tile MapManager::getSpotPos() const {
  std::optional<int> number = spotNumber(player()->getMap());
  if (!number || !enableSpot() || tiles().water.empty()) return {};
  // Takes the whole number, not its last two digits: 142 with 30 water tiles gives tile 22.
  // Unsigned, so a negative number can't give a negative index.
  return tiles().water[static_cast<uint64_t>(int64_t{*number}) % tiles().water.size()];
}

bool MapManager::isSpotPoint(Tile tile) const { return spotsLoaded_ && getSpotPos() == tile; }

void MapManager::checkSpotHour() {
  if (!spotsLoaded_) return requestSpotPoint();
  if (UtilManager::getServerNowTime() >= spotHour_ + kHour) {
    // Cleared before asking, so the old spots are closed until the answer is there.
    spotsLoaded_ = false;
    return requestSpotPoint();
  }
  // A spot that was used in an earlier window is free again.
  int64_t window = getSpotTime(true);
  for (ObjMapData& map : player()->dataMap.maps) {
    if (!map.tutorial && map.spot >= 1 && map.spot < window) setSpotState(false, map.index);
  }
}

int MapManager::getBossCount(int map) {
  ObjMapData* record = player()->getMapPage(map);
  if (!record) return 0;
  BossTries tries(record->map_boss);
  const int64_t now = UtilManager::getServerNowTime();
  // New tries are due if none were ever given, if their day lies in the future, or once 86400
  // seconds have passed since it.
  if (tries.day < 0 || tries.day > now || now - kDay >= tries.day) {
    tries = {stats()->getNowBossDaysMaxCount(), data()->getTodayStartTime()};
    record->map_boss = tries.text();
  }
  return tries.count;
}

// Doesn't renew the tries: a record that getBossCount() has never filled gives false. The result
// goes by the count before this try was taken.
bool MapManager::spendBossCount() {
  ObjMapData* record = player()->getMapPage();
  if (!record) return false;
  BossTries tries(record->map_boss);
  if (tries.day < 0) return false;
  record->map_boss = BossTries(addInt(tries.count, -1), tries.day).text();
  data()->requestSaveTileData();
  return tries.count > 0;
}

// "3,4,5,6" gives the tiles (3, 4) and (5, 6); a number left without a partner is dropped. "0"
// stands for no fog, and setMapCloud() writes it for an empty list.
std::vector<Tile> MapManager::getMapCloud(int map) const {
  std::vector<Tile> tiles;
  ObjMapData* record = player()->getMapPage(map);
  if (!record || record->cloud == "0") return tiles;
  std::vector<std::string> numbers = UtilManager::tokenize(record->cloud, ",");
  for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
    tiles.push_back({UtilManager::StringToInt(numbers[i]), UtilManager::StringToInt(numbers[i + 1])});
  }
  return tiles;
}

void MapManager::setMapCloud(const std::vector<Tile>& tiles, int map) {
  ObjMapData* record = player()->getMapPage(map);
  if (!record) return;
  std::string text;
  for (Tile tile : tiles) {
    if (!text.empty()) text += ',';
    text += std::to_string(tile.column) + ',' + std::to_string(tile.row);
  }
  record->cloud = text.empty() ? "0" : text;
}

}  // namespace game
