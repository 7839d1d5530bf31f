/*
 * Reads, holds and writes the player's progress on the sea maps. setData fills the records under a
 * fixed list of map names, and write puts them beside MapDate in one object, the shape setData
 * reads.
 */
#include "game/data/DataMap.h"

#include "game/core/ServerClock.h"

namespace game {

namespace {
constexpr int kLocked = -100;
}

void ObjMapData::read(const Json& mine) {
  // Map 1 is open to new players.
  map_clear = readInt(mine["map_clear"], !mine.isObject() && index == 1 ? 0 : kLocked);
  map_treasure = readInt(mine["map_treasure"]);
  spot = UtilManager::notAhead(readLong(mine["spot"]));
  map_boss = mine.text("map_boss", "0");
  cloud = mine.text("cloud", "0");
  map_pos = {readInt(mine["map_pos"]["x"]), readInt(mine["map_pos"]["y"])};
  // Stays empty when the record lacks it, and write then leaves it out again, so absent and false
  // remain distinct.
  if (mine.has("celebrate")) celebrate = mine.flag("celebrate");
}

void ObjMapData::write(JsonWriter& json) const {
  json.key(name).beginObject();
  json.add("map_clear", map_clear).add("map_treasure", map_treasure).add("spot", spot);
  json.add("map_boss", map_boss).add("cloud", cloud);
  json.key("map_pos").beginObject().add("x", map_pos.column).add("y", map_pos.row).endObject();
  if (celebrate) json.add("celebrate", *celebrate);
  json.endObject();
}

void DataMap::setData(const Json& mapinfo) {
  static const std::vector<std::string> names = recordNames({{"Map", 1, kLands}, {kTutorialMap}});
  int index = 0;
  maps = readRecords<ObjMapData>(names, [&](ObjMapData& map) {
    map.tutorial = map.name == kTutorialMap;
    // Set before read, which opens Map1 by its index. The tutorial takes 0 and no number from the
    // count.
    map.index = map.tutorial ? 0 : ++index;
    map.read(mapinfo[map.name]);
    return true;
  });
  MapDate = readLong(mapinfo["MapDate"]);
}

ObjMapData* DataMap::getMapPage(int index) {
  // Searched by index, not position: the tutorial has index 0 but stands last.
  auto found = std::find_if(maps.begin(), maps.end(), [&](const ObjMapData& m) { return m.index == index; });
  return found == maps.end() ? nullptr : &*found;
}

void DataMap::resetMapTreasure() {
  for (ObjMapData& map : maps) map.map_treasure = 0;
}

void DataMap::write(JsonWriter& json) const {
  json.beginObject().add("MapDate", MapDate);
  for (const ObjMapData& map : maps) map.write(json);
  json.endObject();
}

}  // namespace game
