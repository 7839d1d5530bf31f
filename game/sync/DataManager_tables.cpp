// The downloaded tables that the device keeps.
#include "game/sync/DataManager.h"

namespace game {

namespace {
constexpr int kDamagedTable = -1100;
}  // namespace

void DataManager::saveDownJson(const Json& value, GAMEDATA key) {
  // An absent value overwrites the key as well, with the word null, so no table of an earlier
  // download stays behind.
  GameData::SaveGameData(key, value.present() ? value.dump() : "null");
}

void DataManager::saveDownTables(const Json& reply) {
  constexpr std::pair<const char*, GAMEDATA> kTables[] = {{"dachievement", DB_DOWN_ACHIEVEMENT},
                                                          {"dpet", DB_DOWN_PET},
                                                          {"dtreasure", DB_DOWN_TREASURE},
                                                          {"dmedal", DB_DOWN_MEDAL},
                                                          {"dequip", DB_DOWN_EQUIP},
                                                          {"dmap", DB_DOWN_MAP},
                                                          {"dnshop", DB_DOWN_SHOP},
                                                          {"dbuild", DB_DOWN_BUILD}};
  for (auto [member, key] : kTables) saveDownJson(reply[member], key);
  // The version comes after the tables, so while the loop runs the old number still stands.
  GameData::SaveGameData(DB_DOWN_VERSION, std::to_string(reply.integer("down")));
}

Json DataManager::loadDownJson(GAMEDATA key, bool report) {
  std::string text = GameData::LoadGameData(key);
  // A stored "0" means that there is no table, which is no damage: the result is empty and no
  // popup comes, even with `report` set.
  if (text == "0") return {};
  Json json = Json::parse(text);
  if (!json.present() && report) ErrorPopup(kDamagedTable);
  return json;
}

bool DataManager::isEnableDownJson(GAMEDATA key) {
  // Parses the text only to test it and throws the result away. Each call that fails shows the
  // popup, with no flag to keep it quiet.
  bool good = Json::parse(GameData::LoadGameData(key)).present();
  if (!good) ErrorPopup(kDamagedTable);
  return good;
}

}  // namespace game
