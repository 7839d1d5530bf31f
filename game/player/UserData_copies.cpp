// What the device keeps of the server's: the downloaded tables, and a copy of each of the player's records,
// written with every save. A copy that is newer than what the server sends at the next login holds progress
// that never reached it, and is used instead.
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/data/DataAchieve.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Handed to ErrorPopup by both loadDownJson and isEnableDownJson when a stored table can't be
// read.
constexpr int kDamagedTable = -1100;

// Leaves the object open, so that the caller can add its own members before store() closes it. A
// stamp of 0 means now by the server's clock. Both members written here are the ones
// checkDBDefault judges a copy by.
JsonWriter beginCopy(int64_t stamp) {
  JsonWriter json;
  json.beginObject().add("times", stamp ? stamp : UtilManager::getServerNowTime());
  json.add("user_id", phone()->getUserId());
  return json;
}

// Closes the object that beginCopy opened and takes its text, so nothing may be added to the
// writer afterwards.
void store(JsonWriter& json, GAMEDATA key) { GameData::SaveGameData(key, json.endObject().take()); }

// Asks only whether the names are there; a member with an odd value or type still passes.
bool hasAll(const Json& copy, const std::vector<std::string>& names) {
  return std::all_of(names.begin(), names.end(), [&](const std::string& name) { return copy.has(name); });
}

}  // namespace

// A table that is absent from the reply is stored as the text "null", so what lay under the key
// before is replaced all the same.
void UserData::saveDownJson(const Json& value, GAMEDATA key) {
  GameData::SaveGameData(key, value.present() ? value.dump() : "null");
}

// The version goes in after the eight tables. Keep that order: written first, it could stand
// beside tables that were not yet replaced.
void UserData::saveDownTables(const Json& reply) {
  constexpr std::pair<const char*, GAMEDATA> kTables[] = {{"dachievement", DB_DOWN_ACHIEVEMENT},
                                                          {"dpet", DB_DOWN_PET},
                                                          {"dtreasure", DB_DOWN_TREASURE},
                                                          {"dmedal", DB_DOWN_MEDAL},
                                                          {"dequip", DB_DOWN_EQUIP},
                                                          {"dmap", DB_DOWN_MAP},
                                                          {"dnshop", DB_DOWN_SHOP},
                                                          {"dbuild", DB_DOWN_BUILD}};
  for (auto [member, key] : kTables) saveDownJson(reply[member], key);
  GameData::SaveGameData(DB_DOWN_VERSION, std::to_string(reply.integer("down")));
}

// A stored "0" counts as no table and gives an empty Json without a popup, even when `report` is
// set. The popup is for text that fails to parse, and callers that pass false must look at the
// result themselves.
Json UserData::loadDownJson(GAMEDATA key, bool report) {
  std::string text = GameData::LoadGameData(key);
  if (text == "0") return {};
  Json json = Json::parse(text);
  if (!json.present() && report) data()->ErrorPopup(kDamagedTable);
  return json;
}

// Parses the table just to answer and throws the result away. Unlike loadDownJson it has no quiet
// mode: each failure raises the popup.
bool UserData::isEnableDownJson(GAMEDATA key) {
  bool good = Json::parse(GameData::LoadGameData(key)).present();
  if (!good) data()->ErrorPopup(kDamagedTable);
  return good;
}

// The names written here and those in checkDBPlayer belong together: a name that is demanded there
// but no longer written here would make every new copy of the player useless. In test mode the
// copy is deleted instead of written.
void UserData::saveUserDataInDB(int64_t stamp) {
  if (GameData::isOn(DB_TESTMODE)) return GameData::DelGameData("DB_PLAYER");
  const DataPlayer& from = dataPlayer;
  JsonWriter json = beginCopy(stamp);
  json.add("nick_name", from.nick_name).add("gender", from.gender).add("level", getLevel());
  json.add("gold", from.gold).add("dia", from.dia).add("tovel", from.tovel).add("dark", from.dark);
  json.add("gmedal", from.gmedal).add("spend", from.spend).add("mileage", from.mileage);
  json.add("heart", from.heart).add("heart_timer", from.heart_timer);
  json.add("af_count", from.af_count).add("af_timer", from.af_timer);
  json.add("ad_count", from.ad_count).add("ad_timer", from.ad_timer);
  json.add("map", from.map).add("lastedmap", getLastedMapNumber());
  dataMap.write(json.key("mapinfo"));
  dataShopInfo.write(json.key("shopinfo"));
  json.add("time", from.trip.time).add("totaltime", from.trip.totaltime);
  json.add("speed", from.trip.speed).add("move", from.trip.move);
  from.trip.writePath(json);
  // Each kind is stored under the key that kEquipment gives it, and checkDBPlayer looks for seven
  // such names, "hair" to "wing". A kind added to one place needs the other too.
  for (EquipKind kind :
       {kEquipHair, kEquipCostume, kEquipPole, kEquipVehicle, kEquipShip, kEquipBait, kEquipWing}) {
    writeInts(json, kEquipment[kind].key, from.equip[kind]);
  }
  writeInts(json, "itemcount", from.itemcount);
  json.add("vip", from.vip);
  store(json, DB_PLAYER);
}

// The kind is used directly as the index into kCopies, so the order of that array has to follow
// the values of TrePetSaveKind. In test mode all three copies go, whichever kind was asked for.
void UserData::saveTPMDataInDB(int kind, int64_t stamp) {
  constexpr GAMEDATA kCopies[] = {DB_PET, DB_TREASURE, DB_MEDAL};
  if (GameData::isOn(DB_TESTMODE)) {
    for (const char* copy : {"DB_PET", "DB_TREASURE", "DB_MEDAL"}) GameData::DelGameData(copy);
    return;
  }
  // Keeps the index within kCopies and the cast below meaningful; any other kind is ignored
  // without a word.
  if (kind < kSavePets || kind > kSaveMedals) return;
  JsonWriter json = beginCopy(stamp);
  for (const ObjTrePet& record : dataTrePet.list(static_cast<TrePetSaveKind>(kind))) record.write(json);
  store(json, kCopies[kind]);
}

// checkDBBuilding accepts the copy only with an entry for each name in DataBuild::names() and with
// "Tiled", so both the loop and writeTiled are needed.
void UserData::saveBuildingDataInDB(int64_t stamp) {
  if (GameData::isOn(DB_TESTMODE)) return GameData::DelGameData("DB_BUILDING");
  JsonWriter json = beginCopy(stamp);
  for (const ObjBuild& building : dataBuild.buildings) building.write(json);
  dataBuild.writeTiled(json);
  store(json, DB_BUILDING);
}

// The three writers fill one object side by side, so their member names must not collide.
// checkDBGuild wants eight of them before it accepts the copy.
void UserData::saveGuildDataInDB(int64_t stamp) {
  if (GameData::isOn(DB_TESTMODE)) return GameData::DelGameData("DB_GUILD");
  JsonWriter json = beginCopy(stamp);
  dataGuild.writeHead(json);
  dataGuild.writeMembers(json);
  dataGuild.writeRecruits(json);
  store(json, DB_GUILD);
}

// In test mode it returns at once, so it deletes nothing, whereas the single saves do delete their
// copies.
void UserData::saveAllDataInDB() {
  if (GameData::isOn(DB_TESTMODE)) return;
  // Read once and passed on, so that all copies of one save carry the same "times" and none looks
  // newer than another at the next login.
  int64_t now = UtilManager::getServerNowTime();
  saveUserDataInDB(now);
  for (int kind : {kSavePets, kSaveMedals, kSaveTreasures}) saveTPMDataInDB(kind, now);
  saveBuildingDataInDB(now);
  saveGuildDataInDB(now);
  AchManager::getInstance()->saveAchieveInDB(now);
}

// The common part of all the checks below: both sides must be objects, and the copy must be
// strictly newer. With 1000 on both sides the server wins; with 1001 in the copy and 1000 from the
// server the copy may be used.
bool UserData::checkDBDefault(const Json& local, const Json& server) const {
  if (GameData::isOn(DB_TESTMODE) || !local.isObject() || !server.isObject()) return false;
  // A server that doesn't know when it was told can't be older.
  int64_t ours = local["times"].asCount(), theirs = server["times"].asCount();
  if (!local.has("times") || theirs == 0 || ours <= theirs) return false;
  // One device can hold the copy of another account, which must not replace this player's records.
  // An id that isn't stored as text is refused before the comparison.
  return local["user_id"].isText() && local.text("user_id") == phone()->getUserId();
}

// One missing member rejects the whole copy, since a partial one would leave gaps in the player's
// record. "nick_name" and "gender" are written too but not demanded.
bool UserData::checkDBPlayer(const Json& local, const Json& server) const {
  static const std::vector<std::string> kMembers = {
      "level",   "gold",      "dia",         "tovel",     "dark",     "gmedal",    "spend",
      "mileage", "heart",     "heart_timer", "af_count",  "af_timer", "ad_count",  "ad_timer",
      "map",     "lastedmap", "mapinfo",     "shopinfo",  "time",     "totaltime", "speed",
      "move",    "pathx",     "pathy",       "hair",      "costume",  "pole",      "vehicle",
      "ship",    "bait",      "wing",        "itemcount", "vip"};
  return checkDBDefault(local, server) && hasAll(local, kMembers);
}

bool UserData::checkDBAchieve(const Json& local, const Json& server) const {
  if (!checkDBDefault(local, server)) return false;
  for (AchieveKind kind : {kPageFish, kPageAchieve, kPageQuest, kPageStory}) {
    // The exception looks at the ending alone: a missing name that ends in "_0" is forgiven, but
    // one in "_10" or "_1" is not.
    for (const std::string& name : DataAchieve::names(kind)) {
      // Copies of earlier versions lack the first fish of each kind.
      if (!local.has(name) && !name.ends_with("_0")) return false;
    }
  }
  return true;
}

// This check and the next two differ only in the kind whose names they demand. saveTPMDataInDB
// writes each kind into a copy of its own, so each is accepted or refused by itself.
bool UserData::checkDBPet(const Json& local, const Json& server) const {
  return checkDBDefault(local, server) && hasAll(local, DataTrePet::names(kSavePets));
}

bool UserData::checkDBTreasure(const Json& local, const Json& server) const {
  return checkDBDefault(local, server) && hasAll(local, DataTrePet::names(kSaveTreasures));
}

bool UserData::checkDBMedal(const Json& local, const Json& server) const {
  return checkDBDefault(local, server) && hasAll(local, DataTrePet::names(kSaveMedals));
}

bool UserData::checkDBBuilding(const Json& local, const Json& server) const {
  return checkDBDefault(local, server) && hasAll(local, DataBuild::names()) && local.has("Tiled");
}

bool UserData::checkDBGuild(const Json& local, const Json& server) const {
  return checkDBDefault(local, server) &&
         hasAll(local, {"make", "name", "emblem", "level", "score", "skill", "members", "recruits"});
}

}  // namespace game
