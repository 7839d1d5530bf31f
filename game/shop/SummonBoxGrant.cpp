// What a drawn reward really is, and giving it.
#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/UtilManager.h"
#include "game/player/MapManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

bool has(const std::string& item, const char* word) { return item.find(word) != std::string::npos; }

void give(SummonSlot& slot, const char* text, std::string icon) {
  slot.text = text;
  slot.icon = std::move(icon);
}

// For what can't grow any more.
void goldInstead(int kind, SummonSlot& slot) {
  int low = 100, high = 1000;
  float growth = player()->getGoldIncreaseMap();
  if (kind == kBoxMap) {
    low = 50 * player()->getMap();
    high = 500 * player()->getMap();
    growth = 1;
  } else if (kind == kBoxMileage || kind == kBoxRare || kind == kBoxGuild) {
    bool much = kind == kBoxMileage || !chance(93.75f);
    low = much ? 10000 : 1000;
    high = much ? 50000 : 10000;
  }
  slot.count = static_cast<int>(static_cast<float>(Random::range(low, high)) * growth);
  slot.item = "Icon_Get_Gold";
  data()->plusUserData("gold", slot.count, true);
  give(slot, "txt_gold", "Icon_Get_Gold.png");
}

// --- treasures: a second whole one becomes pieces

// Boxes hold the first `boxed` of its treasures; who draws another one draws again.
struct Grade {
  const char* word;
  int treasures, boxed, piecesForWhole;
};
constexpr Grade kGrades[] = {
    {"Legend", 8, 6, 5}, {"Hero", 10, 10, 15}, {"Rare", 15, 15, 25}, {"Normal", 20, 20, 35}};

void grantTreasure(int kind, SummonSlot& slot) {
  const Grade* grade = std::find_if(std::begin(kGrades), std::end(kGrades) - 1,
                                    [&](const Grade& g) { return has(slot.item, g.word); });
  int number;
  do number = Random::range(1, grade->treasures);
  while (number > grade->boxed);
  std::string id = format("%s_%d", grade->word, number);
  ObjTrePet* treasure = player()->dataTrePet.getTreasurePage(id);
  if (!treasure || treasure->isLevelMax()) return goldInstead(kind, slot);
  if (has(slot.item, "Piece")) {
    treasure->addCountTreasurePet(slot.count);
  } else if (treasure->getLevel() != 0) {
    slot.item += "_Piece";
    slot.count = grade->piecesForWhole;
    treasure->addCountTreasurePet(slot.count);
  } else {
    treasure->setLevel(1);
  }
  data()->requestSavePetTreasureAllData(kSaveTreasures);
  slot.text = "Treasure_" + id;
  slot.icon = "Icon_Treasure_" + id + ".png";
}

// --- pieces of fish

// The first of each kind, the Brontavel, is in no box.
std::string numberedFish(const char* kind) {
  const std::vector<std::string> fish = DataAchieve::fishesOf(kind);
  return fish[Random::range(1, static_cast<int>(fish.size()) - 1)];
}

std::string anyFish(const std::string& item) {
  if (has(item, "LOCAL_")) {
    const SpawnMapData& sea = *maps()->getMapData();
    const auto& fish = has(item, "Hero") ? sea.special : has(item, "Rare") ? sea.rare : sea.normal;
    return fish.empty() ? std::string() : Random::any(fish);
  }
  if (has(item, "Legend")) return numberedFish("Boss");
  if (has(item, "Hero")) return data()->getFishName(format("Icon_Fish_Hero_%d.png", Random::range(1, 6)));
  return numberedFish(has(item, "Rare") ? "Rare" : "Normal");
}

void grantFish(int kind, SummonSlot& slot) {
  std::string fish = anyFish(slot.item);
  ObjAchieve* page = achievements()->dataAchieve ? achievements()->dataAchieve->getFishPage(fish) : nullptr;
  if (!page || page->isLevelMax()) return goldInstead(kind, slot);
  achievements()->addFishCount(fish, slot.count, true);
  slot.text = fish;
  slot.icon = data()->getFishIcon(fish);
}

// --- pets

void grantPet(int kind, SummonSlot& slot, std::map<std::string, int>& newPets) {
  constexpr const char* kPets[] = {"LoveDragon", "Slime", "Tovel", "Monkey"};
  const char* name = kPets[Random::range(1, 4) - 1];
  ObjTrePet* pet = player()->dataTrePet.getPetPage(name);
  if (!pet || pet->isLevelMax()) return goldInstead(kind, slot);
  if (slot.item == "Pet_Piece") {
    pet->addCountTreasurePet(slot.count);
  } else {
    int level = UtilManager::StringToInt(slot.item.substr(4));
    if (pet->getLevel() != 0) {
      slot.item += "_Piece";
      slot.count = 10 * level;
      pet->addCountTreasurePet(slot.count);
    } else {
      pet->setLevel(level);
      newPets.emplace(name, level);
    }
  }
  data()->requestSavePetTreasureAllData(kSavePets);
  give(slot, name, format("Icon_Pet_%s.png", name));
}

// --- equipment: one that can't be bought and isn't owned yet

struct EquipChance {
  EquipKind kind;
  float percent;
};
constexpr EquipChance kEquipChances[] = {{kEquipBait, 27},    {kEquipPole, 23}, {kEquipHair, 17},
                                         {kEquipCostume, 17}, {kEquipWing, 10}, {kEquipVehicle, 7}};

// These two belong to a package.
bool isPackaged(const std::string& name) { return name == "Costume_21" || name == "Hair_21"; }

std::vector<const ObjEquip*> missing(EquipKind kind) {
  std::vector<const ObjEquip*> items;
  const std::vector<int>& states = player()->equip(kind);
  for (const ObjEquip& item : player()->dataEquip.lists[kind])
    if (item.moneyType == "gacha" && !isPackaged(item.name) && item.index >= 1 &&
        item.index <= static_cast<int>(states.size()) && states[item.index - 1] == kEquipNone)
      items.push_back(&item);
  return items;
}

void grantEquip(int kind, SummonSlot& slot) {
  std::array<std::vector<const ObjEquip*>, kEquipKinds> items;
  bool any = false;
  for (const EquipChance& one : kEquipChances) any |= !(items[one.kind] = missing(one.kind)).empty();
  if (!any) {
    slot.item = "Treasure_Legend_Piece";
    slot.count = 5;
    return grantTreasure(kind, slot);
  }
  // Each roll is made, whether there is something to win or not.
  const EquipChance* chosen = nullptr;
  while (!chosen)
    for (const EquipChance& one : kEquipChances)
      if (chance(one.percent) && !items[one.kind].empty()) {
        chosen = &one;
        break;
      }
  const ObjEquip& item = *Random::any(items[chosen->kind]);
  player()->equip(chosen->kind)[item.index - 1] = kEquipOwned;
  data()->requestSaveEquipData(kEquipment[chosen->kind].key, false);
  bool dog = data()->isDog();
  bool looks = chosen->kind == kEquipCostume || chosen->kind == kEquipHair;
  const char* word = kEquipment[chosen->kind].word;
  slot.text =
      looks ? format("%s_%s_%d", word, dog ? "dog" : "cat", item.index) : format("%s_%d", word, item.index);
  slot.icon = data()->getEquipIcon(item.name, dog);
}

// --- currencies and items

struct Simple {
  const char* word;
  const char* wallet;  // null: an item
  const char* item;
  const char* text;
  const char* icon;
};
constexpr Simple kSimple[] = {{"Gold", "gold", nullptr, "txt_gold", "Icon_Get_Gold.png"},
                              {"Dia", "dia", nullptr, "txt_dia", "Icon_Get_Dia.png"},
                              {"TovelStone", "tstone", nullptr, "txt_tstone", "Icon_Get_TovelStone.png"},
                              {"Sweep", nullptr, "sweep", "txt_ticket", "Icon_Get_Sweep.png"},
                              {"Item_Chat", nullptr, "chat", "txt_chat", "Icon_Item_Speaker.png"},
                              {"Item_Net", nullptr, "net", "txt_net", "Icon_Item_Skill_Net.png"},
                              {"Item_Ship", nullptr, "ship", "txt_makeship", "Icon_Material_Blueprint.png"},
                              {"Item_Spirit", nullptr, "spirit", "txt_spirit", "Icon_Material_Bless.png"}};

}  // namespace

void grantSummonSlot(int kind, SummonSlot& slot, std::map<std::string, int>& newPets) {
  for (const Simple& simple : kSimple) {
    if (!has(slot.item, simple.word)) continue;
    if (simple.wallet)
      data()->plusUserData(simple.wallet, slot.count, true);
    else
      player()->addItem(simple.item, slot.count);
    return give(slot, simple.text, simple.icon);
  }
  if (has(slot.item, "Heart")) {
    data()->addHeart(slot.count, true);
    return give(slot, "txt_heart", "Icon_Get_Heart.png");
  }
  if (has(slot.item, "Treasure")) return grantTreasure(kind, slot);
  if (has(slot.item, "Fish")) return grantFish(kind, slot);
  if (has(slot.item, "Pet")) return grantPet(kind, slot, newPets);
  if (has(slot.item, "Equip")) return grantEquip(kind, slot);
  slot.icon = "Icon_Random_Rare.png";
}

}  // namespace game
