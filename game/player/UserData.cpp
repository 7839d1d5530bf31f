/*
 * Reads the player's record into dataPlayer, writes it back, and answers what follows from it,
 * such as the level in force, worn items, locks, map progress and hearts. Tables of names and
 * member pointers drive both directions, so a number added to one of them is read and written
 * without further code. setUserData() replaces the state at login. writeUserData() builds the
 * whole record from smaller writers that can also be used alone.
 */
#include "game/player/UserData.h"

#include <limits>
#include <span>

#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"

namespace game {

namespace {

constexpr size_t kGivenNames = 100;
constexpr int kShortestHeart = 60;  // seconds
constexpr int kFirstItems[kItemSlots] = {10, 10, 30, 0, 0};

// A number of the player's own, under the name that it has on the device and at the server.
struct PlayerNumber {
  // The key in the JSON, for reading and writing alike. Renaming it would make values saved before
  // read as 0.
  const char* name;
  int64_t DataPlayer::*value;
  // What is kept and sent stays within these.
  int64_t least = std::numeric_limits<int64_t>::min(), most = std::numeric_limits<int64_t>::max();
};

// Sent and kept in this order. Missing ones are 0.
constexpr PlayerNumber kValues[] = {{"level", &DataPlayer::level, 0, DataPlayer::kTopLevel},
                                    {"gold", &DataPlayer::gold},
                                    {"mileage", &DataPlayer::mileage},
                                    {"tovel", &DataPlayer::tovel},
                                    {"dark", &DataPlayer::dark},
                                    {"gmedal", &DataPlayer::gmedal},
                                    {"dia", &DataPlayer::dia},
                                    {"heart", &DataPlayer::heart},
                                    {"heart_timer", &DataPlayer::heart_timer},
                                    {"ad_timer", &DataPlayer::ad_timer},
                                    {"ad_count", &DataPlayer::ad_count},
                                    {"spend", &DataPlayer::spend}};
// Kept out of kValues so that writeValues() doesn't write them and setCharges() can restore them
// alone.
constexpr PlayerNumber kCharges[] = {{"af_count", &DataPlayer::af_count},
                                     {"af_timer", &DataPlayer::af_timer}};

// Reads without limits, so a level above the top stays in memory as it is; getLevel() and
// writeNumbers() bring it into range.
void readNumbers(std::span<const PlayerNumber> numbers, const Json& from, DataPlayer& to) {
  for (const PlayerNumber& number : numbers) to.*number.value = readLong(from[number.name]);
}

void writeNumbers(std::span<const PlayerNumber> numbers, const DataPlayer& from, JsonWriter& json) {
  for (const PlayerNumber& number : numbers)
    json.add(number.name, std::clamp(from.*number.value, number.least, number.most));
}

// At least one item of a kind is worn.
std::vector<int> readEquip(const Json& owned, int slots) {
  std::vector<int> states = readInts(owned);
  // Only short lists are filled up. Longer ones keep their extra entries, though a worn item among
  // those doesn't count below.
  if (static_cast<int>(states.size()) < slots) states.resize(slots, kEquipNone);
  if (std::find(states.begin(), states.begin() + slots, kEquipWorn) == states.begin() + slots) {
    states.front() = kEquipWorn;
  }
  return states;
}

std::vector<int> readItems(const Json& counts, bool fromLocal) {
  std::vector<int> items = readInts(counts);
  // Counts from the device are taken as they stand, as is a null. Any other short list gets the
  // first items for its missing places: {4, 5} becomes {4, 5, 30, 0, 0}.
  if (fromLocal || counts.isNull()) return items;
  while (items.size() < kItemSlots) items.push_back(kFirstItems[items.size()]);
  return items;
}

}  // namespace

void UserData::setUserData(const Json& player, bool fromLocal) {
  DataPlayer& to = dataPlayer;
  to.nick_name = player.text("nick_name");
  to.gender = readInt(player["gender"]);
  // Has to be kept before readNumbers(), which sets a missing number to 0.
  const int64_t medals = to.gmedal;
  readNumbers(kValues, player, to);
  readNumbers(kCharges, player, to);
  // Old servers don't send guild medals: what is there stays.
  if (!player.has("gmedal")) to.gmedal = medals;
  to.ad_timer = UtilManager::notAhead(to.ad_timer);
  to.map = readInt(player["map"]);
  dataMap.setData(player["mapinfo"]);
  to.trip.read(player);
  to.itemcount = readItems(player["itemcount"], fromLocal);
  for (int kind = 0; kind < kEquipKinds; ++kind) {
    // From here on each kind has at least as many states as it has slots, with one of them worn.
    to.equip[kind] = readEquip(player[kEquipment[kind].key], kEquipment[kind].slots);
  }
  to.vip = player.integer("vip");
  // Without this a second login would add its names to those of the first.
  to.given.clear();
  player["given"].each([&](std::string_view, const Json& name) { to.given.push_back(name.asText()); });
  // The shop table comes from the device's storage, so it must be saved there before this call.
  // The record itself brings only the purchases.
  dataShopInfo.setData(Json::parse(GameData::LoadGameData(DB_DOWN_SHOP)), player["shopinfo"]);
}

// Replaces both numbers; one that the copy lacks becomes 0.
void UserData::setCharges(const Json& copy) { readNumbers(kCharges, copy, dataPlayer); }

bool UserData::isCharge(std::string_view name) {
  // As name is a string_view, this compares the text and not the pointers.
  return std::ranges::count(kCharges, name, &PlayerNumber::name) > 0;
}

void UserData::writeUserData(JsonWriter& json) const {
  json.add("nick_name", dataPlayer.nick_name).add("gender", dataPlayer.gender);
  writeValues(json);
  // Added here and not in writeValues(), so that part can be sent without them.
  writeNumbers(kCharges, dataPlayer, json);
  writeTrip(json);
  writeEquip(json);
  dataShopInfo.write(json.key("shopinfo"));
}

void UserData::writeValues(JsonWriter& json) const {
  writeNumbers(kValues, dataPlayer, json);
  writeInts(json, "itemcount", dataPlayer.itemcount);
  json.add("vip", dataPlayer.vip);
  // A missing list reads back as an empty one, since setUserData() clears it first.
  if (dataPlayer.given.empty()) return;
  json.key("given").beginArray();
  for (const std::string& name : dataPlayer.given) json.value(name);
  json.endArray();
}

void UserData::writeTrip(JsonWriter& json) const {
  const TravelRecord& trip = dataPlayer.trip;
  json.add("time", trip.time).add("totaltime", trip.totaltime).add("move", trip.move);
  // "lastedmap" has no field of its own; it is worked out from the map progress at each write.
  json.add("speed", trip.speed).add("map", dataPlayer.map).add("lastedmap", getLastedMapNumber());
  dataMap.write(json.key("mapinfo"));
  trip.writePath(json);
}

void UserData::noteGiven(const std::string& name) {
  std::vector<std::string>& given = dataPlayer.given;
  given.push_back(name);
  // The oldest name makes room: when the 101st comes, the first is dropped, and wasGiven() no
  // longer knows it.
  if (given.size() > kGivenNames) given.erase(given.begin());
}

bool UserData::wasGiven(const std::string& name) const {
  return std::ranges::count(dataPlayer.given, name) > 0;
}

void UserData::writeEquip(JsonWriter& json, std::string_view only) const {
  for (EquipKind kind :
       {kEquipHair, kEquipCostume, kEquipPole, kEquipVehicle, kEquipShip, kEquipBait, kEquipWing}) {
    const char* key = kEquipment[kind].key;
    // A name that is no equipment key writes nothing at all.
    if (only.empty() || only == key) writeInts(json, key, dataPlayer.equip[kind]);
  }
}

// Sends the slot numbers of what is worn. Bait and ship are not part of the look.
void UserData::writeLook(JsonWriter& json) const {
  json.key("avatar").beginObject().add("g", getGender()).add("h", getNowEquipHead());
  json.add("b", getNowEquipBody()).add("w", getNowEquipWing());
  json.add("p", getNowEquipPole()).add("v", getNowEquipVehicle()).endObject();
}

int UserData::getLevel() const {
  // Clamped while still 64 bits wide, so a huge level ends at the top and doesn't wrap in the
  // cast; a negative one gives 0.
  return static_cast<int>(std::clamp<int64_t>(dataPlayer.level, 0, DataPlayer::kTopLevel));
}

int UserData::wornSlot(EquipKind kind) const {
  const std::vector<int>& states = dataPlayer.equip[kind];
  auto worn = std::find(states.begin(), states.end(), kEquipWorn);
  // If several are marked as worn the first one counts, and slot 0 if none is.
  return worn == states.end() ? 0 : static_cast<int>(worn - states.begin());
}

// The old item is taken off first, or two would be worn; it stays owned. The slot isn't checked,
// so the caller must pass one within the list.
void UserData::wear(EquipKind kind, int slot) {
  std::vector<int>& states = dataPlayer.equip[kind];
  std::ranges::replace(states, int{kEquipWorn}, int{kEquipOwned});
  states[slot] = kEquipWorn;
}

bool UserData::isLocked(EquipKind kind, const ObjEquip& item) {
  if (kind != kEquipVehicle) return getLevel() < item.levelLimit;
  // For a vehicle levelLimit is the number of a map, not a level. Below 1 it is free; otherwise it
  // stays locked until that map is cleared, also when there is no such map.
  const ObjMapData* land = dataMap.getMapPage(item.levelLimit);
  return item.levelLimit >= 1 && (!land || land->map_clear < kMapCleared);
}

int UserData::getLastedMapNumber() const {
  int last = 0;
  for (const ObjMapData& map : dataMap.maps) {
    if (map.map_clear > 0) last = std::max(last, map.index);
  }
  // Before there is progress on any map, the current one counts.
  return last > 0 ? last : dataPlayer.map;
}

float UserData::getGoldIncreaseMap() const {
  // Map 1 gives a factor of 1, and each further map adds 0.2, so map 6 gives 2.
  return static_cast<float>(1 + 0.2 * (getLastedMapNumber() - 1.0));
}

std::string UserData::getMapName() {
  ObjMapData* map = dataMap.getMapPage(dataPlayer.map);
  // A current map without an entry takes the name of map 1; if that is missing, too, the name is
  // empty.
  if (!map) map = dataMap.getMapPage(1);
  return map ? map->name : "";
}

int UserData::bought(std::string_view product) {
  ShopInfo* info = dataShopInfo.findShopInfoData(product);
  // A product that the shop table doesn't describe counts as not bought.
  return info ? info->count : 0;
}

int UserData::HEART_MAX() {
  // With "h_forever", VIP and three purchases of "h_count" it is 12 + 5 + 3 = 20.
  return addInt(bought("h_count"), (bought("h_forever") >= 1 ? 12 : 10) + (isVip() ? 5 : 0));
}

int UserData::HEART_DURATION() {
  // Two purchases of "h_cooltime" make 900 - 120 = 780 seconds. From the 14th on, or the 12th with
  // "h_forever", the shortest time holds. The product is 64 bits wide, so a huge count can't
  // overflow.
  int64_t seconds = (bought("h_forever") >= 1 ? 780 : 900) - int64_t{60} * bought("h_cooltime");
  return toInt(std::max<int64_t>(seconds, kShortestHeart));
}

// These days are stored on the device under keys of their own, so writeUserData() doesn't contain
// them.
void UserData::set30Gold(int days) { GameData::SaveGameData(DB_30GOLD, std::to_string(days)); }
int UserData::get30Gold() const { return UtilManager::StringToInt(GameData::LoadGameData(DB_30GOLD)); }
void UserData::set30Dia(int days) { GameData::SaveGameData(DB_30DIA, std::to_string(days)); }
int UserData::get30Dia() const { return UtilManager::StringToInt(GameData::LoadGameData(DB_30DIA)); }

void UserData::resetGameTime() {
  // Before the first login there is no record, and nothing happens.
  if (dailyRecord) dailyRecord->DLastTime = UtilManager::getServerNowTime();
}

}  // namespace game
