/*
 * Merges the player's saved buildings with the downloaded table of kinds, and writes the player's
 * part back. DataBuild::setData reads the walk and the opened areas first, then one ObjBuild for
 * each known name that the save holds. Copies move from none to stock to installed and back to
 * stock, and each move goes through copyIn(), which refuses a wrong state. Prices, options and
 * limits are texts such as "gold:500", looked up by level and split when asked for. Limits look
 * beyond the building, at the player's level, the maps and the castle.
 */
#include "game/player/DataBuild.h"

#include <algorithm>
#include <array>

#include "engine/Format.h"
#include "game/core/GameData.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"

namespace game {

namespace {

// Bounds both the saved list and the table's number of places, so neither can make the copies grow
// beyond it.
constexpr size_t kMostCopies = 1000;

// "lv:10": what is needed and how much of it.
struct Limit {
  std::string kind;
  int number = 0;
};
// "lv:10" becomes kind "lv" and number 10. Text without a colon gives an empty kind, which
// isLimit() treats as not met.
Limit readLimit(const std::string& text) {
  std::vector<std::string> parts = UtilManager::tokenize(text, ":");
  if (text.find(':') == text.npos || parts.empty()) return {};
  return {parts.front(), UtilManager::StringToInt(parts.back())};
}

// What a level costs or does, as "gold:500"; empty where the table has nothing.
std::string entryOf(const std::vector<std::string>& entries, int index) {
  // An index below 0 means the first entry. That is why levels 0 and 1 have the same price:
  // cost(0) asks for -1, cost(1) for 0.
  const size_t at = std::max(index, 0);
  return at < entries.size() && entries[at].find(':') != std::string::npos ? entries[at] : "";
}

}  // namespace

bool isProduction(std::string_view option) {
  return std::ranges::any_of(std::array{"gph", "dph", "tvph", "dsph"},
                             [&](const char* key) { return option.find(key) != option.npos; });
}

// Size 3 with picture 7 gives "3x3_7.png"; the castle has one fixed picture.
std::string ObjBuild::getBuildFile() const {
  return name == "Castle" ? "MainCastle.png" : format("%dx%d_%d.png", size, size, picture);
}

// The number of prices is the top level: with five entries in costs, the level stops at 5. Nothing
// is paid here.
void ObjBuild::levelUp() {
  if (!isLevelMax()) ++level;
}

int ObjBuild::count(BuildCopyState state) const {
  return static_cast<int>(
      std::count_if(copies.begin(), copies.end(), [&](const Copy& copy) { return copy.state == state; }));
}

int ObjBuild::firstOf(BuildCopyState state) const {
  for (size_t i = 0; i < copies.size(); ++i) {
    if (copies[i].state == state) return static_cast<int>(i);
  }
  return -1;
}

// The range is checked before the copy is touched. The pointer leads into the vector and holds
// only until copies is resized.
ObjBuild::Copy* ObjBuild::copyIn(BuildCopyState state, int index) {
  if (index < 0 || index >= getMaxBuild() || copies[index].state != state) return nullptr;
  return &copies[index];
}

bool ObjBuild::processBuy(int index) {
  Copy* copy = copyIn(kCopyNone, index);
  if (!copy) return false;
  *copy = {kCopyInStock, {}, 0};
  // Only the first purchase sets the level; a later copy shares the one already reached.
  if (level == 0) level = 1;
  return true;
}

// Only the state of the copy is checked; the tile is taken as given.
bool ObjBuild::processSelect(int index, Tile tile) {
  Copy* copy = copyIn(kCopyInStock, index);
  if (!copy) return false;
  *copy = {kCopyInstalled, tile, 0};
  return true;
}

// Tile and time are cleared, so a period of production that had begun is lost.
bool ObjBuild::processCancel(int index) {
  Copy* copy = copyIn(kCopyInstalled, index);
  if (!copy) return false;
  *copy = {kCopyInStock, {}, 0};
  return true;
}

bool ObjBuild::isLimit() const {
  // Once a copy is owned the limit no longer counts, even if its condition isn't met.
  if (getTotalBuyCount() > 0 || limit == "none") return false;
  Limit need = readLimit(limit);
  if (need.kind == "lv") return player()->getLevel() < need.number;
  if (need.kind == "map") {
    const ObjMapData* map = player()->getMapPage(need.number);
    // A beaten boss isn't enough here: the land's fog must be gone, too.
    return !map || map->map_clear <= kMapCleared;
  }
  if (need.kind == "c") {
    ObjBuild* castle = player()->dataBuild.getBuildPage("Castle");
    return !castle || castle->level < need.number;
  }
  // An unknown kind of limit keeps the building locked, and getLimitText() has no words for it.
  return true;
}

std::string ObjBuild::getLimitText() const {
  Limit need = readLimit(limit);
  const char* key = need.kind == "lv"    ? "T_Up_NeedLevel"
                    : need.kind == "map" ? "T_Up_NeedStage"
                    : need.kind == "c"   ? "T_SNS_NeedCastle"
                                         : nullptr;
  return key ? format(text(key), need.number) : "";
}

// Prices are stored from level 1 at index 0. At level 3, -1 reads costs[3], the price of level 4;
// at the top level that index lies past the end and the entry is empty.
std::string ObjBuild::cost(int ofLevel) const { return entryOf(costs, ofLevel < 0 ? level : ofLevel - 1); }

std::string ObjBuild::getMoneyType(int ofLevel) const {
  const std::string entry = cost(ofLevel);
  return entry.empty() ? "none" : entry.substr(0, entry.find(':'));
}

int ObjBuild::getMoneyAmountInt(int ofLevel) const {
  const std::string entry = cost(ofLevel);
  // Without a colon rfind gives npos, and npos + 1 wraps to 0, so substr takes the whole text
  // instead of throwing. This covers the empty entry, too.
  return UtilManager::StringToInt(entry.substr(entry.rfind(':') + 1));
}

std::string ObjBuild::getMoneyAmount(int ofLevel, bool comma) const {
  int amount = getMoneyAmountInt(ofLevel);
  return comma ? UtilManager::numberWithComma(amount) : UtilManager::numberWithDelimiterChar(amount);
}

std::string ObjBuild::getOption(int ofLevel) const {
  // Options describe the level itself, not the next one: level 3 reads options[2].
  return entryOf(options, (ofLevel < 0 ? level : ofLevel) - 1);
}

bool ObjBuild::checkProduction() const {
  // The first level's option stands for the whole kind.
  return period > 0 && !options.empty() && isProduction(options.front());
}

// Looks, prices and options come from the table; level and copies come from the save. The saved
// lists run in parallel, so index i is the same copy in all of them.
void ObjBuild::read(const Json& mine, const Json& table) {
  size = std::clamp(readInt(table["Sz"], 1), 1, 5);
  limit = table.text("l", "none");
  period = static_cast<float>(table["t"].asAmount());
  picture = readInt(table["ix"]);
  height = readInt(table["h"]);
  costs = readTexts(table["Up"]);
  options = readTexts(table["Op"]);

  level = std::max(readInt(mine["Lv"]), 0);
  std::vector<int> states = readInts(mine["Set"]), x = readInts(mine["IX"]), y = readInts(mine["IY"]);
  Json times = mine["Time"];
  copies.resize(std::min(states.size(), kMostCopies));
  for (size_t i = 0; i < copies.size(); ++i) {
    copies[i].state = states[i];
    // A copy gets its tile only if both coordinates are there; otherwise it keeps the default.
    if (i < std::min(x.size(), y.size())) copies[i].tile = {x[i], y[i]};
    copies[i].time = UtilManager::notAhead(readLong(times[i]));
  }
  // What was bought stays, however few there may be by now; only empty places go.
  const int most = readInt(table["Mx"], std::max(static_cast<int>(copies.size()), 1));
  // std::clamp needs its low bound not to exceed the high one; that holds because copies was cut
  // to kMostCopies above. With five saved copies, three of them bought, and 2 in the table, places
  // is 3.
  const size_t places = std::clamp<size_t>(std::max(most, 0), getTotalBuyCount(), kMostCopies);
  // Runs from the back, so erasing doesn't shift the copies still to be looked at.
  for (size_t i = copies.size(); i-- > 0 && copies.size() > places;)
    if (copies[i].state != kCopyInStock && copies[i].state != kCopyInstalled)
      copies.erase(copies.begin() + static_cast<ptrdiff_t>(i));
  // By now there are no more copies than places, so this only appends empty ones.
  copies.resize(places);
}

// Writes only what read() takes from the save. One list per field, all in the order of copies,
// keeps the indexes matched.
void ObjBuild::write(JsonWriter& json) const {
  auto list = [&](const char* key, auto value) {
    json.key(key).beginArray();
    for (const Copy& copy : copies) json.value(value(copy));
    json.endArray();
  };
  json.key(name).beginObject().add("Lv", level);
  list("Set", [](const Copy& copy) { return copy.state; });
  list("IX", [](const Copy& copy) { return copy.tile.column; });
  list("IY", [](const Copy& copy) { return copy.tile.row; });
  list("Time", [](const Copy& copy) { return copy.time; });
  json.endObject();
}

const std::vector<std::string>& DataBuild::names() {
  static const std::vector<std::string> names = {
      "Castle",     "FerrisWheel", "K_Institute",  "L_Shop",       "LegendTree",   "D_Fountain",
      "M_Windmill", "Snowball",    "Quorvel",      "S_House",      "W_Restaurant", "P_Bank",
      "F_Temple",   "P_Shop",      "Pond",         "Balloon",      "JustTree",     "Slight_A",
      "Daisy",      "Ginkgo",      "B_Hydrangea",  "P_Hydrangea",  "MapleTree",    "Y_Rose",
      "R_Rose",     "PalmTree",    "LavenderPool", "FlyingStatue", "Camellia",     "DogStatue",
      "Slight_B",   "CatStatue",   "CherryTree"};
  return names;
}

// The walk and areas are read even when the save holds no buildings. The callback's result says
// whether the save has the kind; read() runs only if it does.
void DataBuild::setData(const Json& section) {
  setTiledParser(section);
  Json table = Json::parse(GameData::LoadGameData(DB_DOWN_BUILD));
  buildings = readRecords<ObjBuild>(names(), [&](ObjBuild& building) {
    Json mine = section[building.name];
    if (mine.present()) building.read(mine, table[building.name]);
    return mine.present();
  });
}

void DataBuild::setTiledParser(const Json& section) {
  Json tiled = section["Tiled"];
  cloud = readInt(tiled["cloud"]);
  trip.read(tiled);
}

// The keys must stay those that setTiledParser() and the trip read.
void DataBuild::writeTiled(JsonWriter& json) const {
  json.key("Tiled").beginObject();
  json.add("cloud", cloud).add("time", trip.time).add("totaltime", trip.totaltime).add("move", trip.move);
  trip.writePath(json);
  json.endObject();
}

}  // namespace game
