#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"

namespace game {

enum EquipKind {
  kEquipHair,
  kEquipCostume,
  kEquipPole,
  kEquipVehicle,
  kEquipBait,
  kEquipShip,
  kEquipWing,
  kEquipKinds
};
enum EquipState { kEquipNone, kEquipOwned, kEquipWorn };

struct EquipKindInfo {
  const char* word;  // "Hair", as in item names
  const char* key;   // of the player's section: "hair"
  const char* table;
  const char* item;  // names without their number
  int slots;
};
extern const std::array<EquipKindInfo, kEquipKinds> kEquipment;
// The kind whose word the text contains; kEquipKinds for none.
EquipKind equipKind(std::string_view text);

// An item of the catalogue. Slot p of the player's ownership list is the item at position p.
class ObjEquip {
 public:
  std::string name;
  int index = 0;          // from 1
  std::string moneyType;  // a currency, or how else it is won: "gacha", "inapp", "mix"
  int levelLimit = 0;     // the level needed; for vehicles and ships the map to be cleared
  std::string option;     // its effects
  int vehicleKind = 0;    // 1 is ridden, all others are boats; for ships: how high they float
  int money = 0;

  std::string getNowOption() const { return option; }
  int getMoney() const { return money; }
  void read(const Json& table);
};

class DataEquip {
 public:
  std::array<std::vector<ObjEquip>, kEquipKinds> lists;  // by EquipKind

  void setData(const Json& table);
  void resetData();
  ObjEquip* getObjEquipFromName(std::string_view name);
  std::string getEquipIcon(const std::string& item, bool dogLook);
  // What it is called; hair and clothes are called as they look on the player.
  static std::string getEquipName(const std::string& item, bool dogLook);
};

}  // namespace game
