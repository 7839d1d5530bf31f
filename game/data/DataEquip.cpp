/*
 * Builds the catalogue of wearable things and turns item names into icons and display texts.
 * setData makes one list for each row of kEquipment, and getObjEquipFromName and getEquipIcon
 * search these lists, so they find nothing before it or after resetData. getEquipName needs no
 * catalogue, only the name.
 */
#include "game/data/DataEquip.h"

#include "game/core/Numbers.h"
#include "game/core/Texts.h"

namespace game {

// Rows stand in the order of EquipKind: equipKind returns a row's position, and setData uses it
// for lists.
const std::array<EquipKindInfo, kEquipKinds> kEquipment = {
    {{"Hair", "hair", "equip_hair", "Hair_", 36},
     {"Costume", "costume", "equip_costume", "Costume_", 36},
     {"Pole", "pole", "equip_pole", "Pole_", 22},
     {"Vehicle", "vehicle", "equip_vehicle", "Vehicle_A_", 18},
     {"Bait", "bait", "equip_bait", "Bait_", 20},
     {"Ship", "ship", "equip_ship", "Ship_", 20},
     {"Wing", "wing", "equip_wing", "Wing_", 15}}};

EquipKind equipKind(std::string_view text) {
  int kind = 0;
  while (kind < kEquipKinds && text.find(kEquipment[kind].word) == text.npos) ++kind;
  return static_cast<EquipKind>(kind);
}

void ObjEquip::read(const Json& table) {
  moneyType = table.text("t", "gold");
  money = readInt(table["m"]);
  levelLimit = readInt(table["l"]);
  vehicleKind = readInt(table["y"]);
  option = table.text("Op", "none:0");
}

void DataEquip::setData(const Json& table) {
  for (int kind = 0; kind < kEquipKinds; ++kind) {
    const EquipKindInfo& info = kEquipment[kind];
    Json section = table[info.table];
    int index = 0;
    lists[kind] = readRecords<ObjEquip>(recordNames({{info.item, 1, info.slots}}), [&](ObjEquip& item) {
      // Starts again for each kind and runs with the number in the name: Hair_3 gets 3.
      item.index = ++index;
      item.read(section[item.name]);
      return true;
    });
  }
}

void DataEquip::resetData() {
  for (auto& list : lists) list.clear();
}

ObjEquip* DataEquip::getObjEquipFromName(std::string_view name) {
  for (auto& list : lists) {
    if (ObjEquip* item = findRecord(list, name)) return item;
  }
  return nullptr;
}

std::string DataEquip::getEquipIcon(const std::string& item, bool dogLook) {
  // The name is tried as given first, or Vehicle_A_3 would get more letters; Vehicle_3 becomes
  // Vehicle_A_3 only when nothing was found.
  ObjEquip* found = getObjEquipFromName(item);
  // Vehicles are also called without their letter.
  if (!found) found = getObjEquipFromName(UtilManager::replaceAll(item, "_", "_A_"));
  if (!found) return "";
  const EquipKind kind = equipKind(found->name);
  if (kind == kEquipShip) return "";
  const std::string look = dogLook ? "Icon_Dog_" : "Icon_Cat_";
  // Costume_4 on a dog gives Icon_Dog_Body_4.png.
  if (kind == kEquipCostume) return look + "Body_" + std::to_string(found->index) + ".png";
  return (kind == kEquipHair ? look : "Icon_") + found->name + ".png";
}

std::string DataEquip::getEquipName(const std::string& item, bool dogLook) {
  const EquipKind kind = equipKind(item);
  if (kind == kEquipHair || kind == kEquipCostume)
    return text(UtilManager::replaceAll(item, "_", dogLook ? "_dog_" : "_cat_"));
  // Vehicle_A_3 is looked up as Vehicle_3; names without the letter pass unchanged.
  return text(UtilManager::replaceAll(item, "_A_", "_"));
}

}  // namespace game
