// What a drawn reward really is, and giving it.
#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/data/Fish.h"
#include "game/player/UserData.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

using Prize = BoxPrize;

// Fills in only what is shown of the slot. Its prize and count are set by the callers, which may
// change both while granting.
void describe(SummonSlot& slot, const std::string& text, std::string icon) {
  slot.text = text;
  slot.icon = std::move(icon);
}

// Gives gold in place of what can't grow any more.
void goldInstead(int kind, SummonSlot& slot) {
  // These bounds go through drawSummonGold, which raises them with her progress; the branches
  // below only choose other bounds.
  int low = 100, high = 1000;
  if (kind == kBoxMap) {
    low = 50;
    high = 500;
  } else if (kind == kBoxMileage || kind == kBoxRare || kind == kBoxGuild) {
    // A mileage box takes the high range without a roll. A rare or guild box takes it when the
    // 93.75 percent roll fails, so in 6.25 percent of cases, and gets 10000 to 50000 instead of
    // 1000 to 10000.
    bool much = kind == kBoxMileage || !chance(93.75f);
    low = much ? 10000 : 1000;
    high = much ? 50000 : 10000;
  }
  slot.count = drawSummonGold(kind, low, high);
  // A fresh prize also resets grade, pieces and level, so the slot now passes isCounted() and is
  // shown as an amount.
  slot.prize = {Prize::Gold};
  data()->plusUserData(Purse::Gold, slot.count, kSaveLater);
  describe(slot, "txt_gold", "Icon_Get_Gold.png");
}

// Pieces are counted, and a second whole one becomes pieces.
void collect(ObjTrePet& record, SummonSlot& slot, int level, int piecesForWhole) {
  const bool whole = !slot.prize.pieces;
  // Level 0 means she doesn't have it yet. This way out leaves pieces false, which is how grantPet
  // sees that the pet is new.
  if (whole && record.getLevel() == 0) return record.setLevel(level);
  // Only a whole one is converted; a slot drawn as pieces keeps the count it came with.
  if (whole) slot.count = piecesForWhole;
  slot.prize.pieces = true;
  record.addCountTreasurePet(slot.count);
}

// --- treasures

struct TreasureGrade {
  // Both the key for treasureCount and the first half of the treasure's id.
  const char* word;
  int piecesForWhole;
  int inNoBox = 0;  // the last of its treasures; who draws one of them draws again
};
// By BoxPrize::Grade.
constexpr TreasureGrade kGrades[] = {{"Normal", 35}, {"Rare", 25}, {"Hero", 15}, {"Legend", 5, 2}};

void grantTreasure(int kind, SummonSlot& slot) {
  const TreasureGrade& grade = kGrades[slot.prize.grade];
  const int treasures = DataTrePet::treasureCount(grade.word);
  int number;
  // Numbers start at 1. If Legend had 12 treasures, 11 and 12 would be rolled again and 1 to 10
  // kept. A grade must have more treasures than inNoBox, or the loop finds no number to end on.
  do number = Random::range(1, treasures);
  while (number > treasures - grade.inNoBox);
  std::string id = format("%s_%d", grade.word, number);
  ObjTrePet* treasure = player()->dataTrePet.getTreasurePage(id);
  if (!treasure || treasure->isLevelMax()) return goldInstead(kind, slot);
  // A first whole treasure starts at level 1; a second Hero one turns into 15 pieces.
  collect(*treasure, slot, 1, grade.piecesForWhole);
  describe(slot, "Treasure_" + id, "Icon_Treasure_" + id + ".png");
}

// --- pieces of fish

// The first of each kind, the Brontavel, is in no box.
std::string numberedFish(const char* kind) {
  const std::vector<std::string> fish = DataAchieve::fishesOf(kind);
  // Index 0 is left out by starting at 1, so the list needs at least two fish.
  return fish[Random::range(1, static_cast<int>(fish.size()) - 1)];
}

// Local fish come from the lists of the map she is on, the others from the lists of the whole
// game. Special fish are picked from their full list, without leaving out the first.
std::string anyFish(const Prize& prize) {
  const bool hero = prize.grade == Prize::Hero, rare = prize.grade == Prize::Rare;
  if (prize.kind == Prize::LocalFish) {
    const SpawnMapData& sea = *maps()->getMapData();
    return SpawnMapData::any(hero ? sea.specialFish() : rare ? sea.rare : sea.normal);
  }
  if (prize.grade == Prize::Legend) return numberedFish("Boss");
  if (hero) return Random::any(DataAchieve::fishesOf("Special"));
  return numberedFish(rare ? "Rare" : "Normal");
}

void grantFish(int kind, SummonSlot& slot) {
  std::string fish = anyFish(slot.prize);
  ObjAchieve* page = achievements()->dataAchieve.getFishPage(fish);
  // Checked before anything is booked, so a fish that can't grow leaves no count behind and the
  // slot becomes gold.
  if (!page || page->isLevelMax()) return goldInstead(kind, slot);
  achievements()->addFishCount(fish, slot.count, kSaveLater);
  describe(slot, fish, getFishIcon(fish));
}

// --- pets

void grantPet(int kind, SummonSlot& slot, std::map<std::string, int>& newPets) {
  const std::string& name = Random::any(DataTrePet::names(kSavePets));
  ObjTrePet* pet = player()->dataTrePet.getPetPage(name);
  if (!pet || pet->isLevelMax()) return goldInstead(kind, slot);
  const int level = slot.prize.level;
  // A pet she has already is worth ten pieces a level: a second one drawn at level 3 gives 30.
  collect(*pet, slot, level, 10 * level);
  // Must follow collect(), which sets pieces on a duplicate. Only a pet that is whole after it was
  // new, and the layer presents those in this map.
  if (!slot.prize.pieces) newPets.emplace(name, level);
  describe(slot, name, "Icon_Pet_" + name + ".png");
}

// --- equipment: one that can't be bought and isn't owned yet

struct EquipChance {
  EquipKind kind;
  float percent;
};
// Not shares of one roll: the kinds are tried in this order, each with its own roll, so the
// numbers needn't add up to 100. If both have something left, bait wins a pass with 27 percent and
// pole with 23 percent of the other 73, about 16.8.
constexpr EquipChance kEquipChances[] = {{kEquipBait, 27},    {kEquipPole, 23}, {kEquipHair, 17},
                                         {kEquipCostume, 17}, {kEquipWing, 10}, {kEquipVehicle, 7}};

// An item's index counts from 1 and its state lies at index - 1, so the range is tested before the
// state is read. The pointers lead into the player's own lists and are good only while those stay
// unchanged.
std::vector<const ObjEquip*> missing(EquipKind kind) {
  std::vector<const ObjEquip*> items;
  const std::vector<int>& states = player()->equip(kind);
  for (const ObjEquip& item : player()->dataEquip.lists[kind])
    if (item.moneyType == "gacha" && std::ranges::count(kNavyClothes, item.name) == 0 && item.index >= 1 &&
        item.index <= static_cast<int>(states.size()) && states[item.index - 1] == kEquipNone)
      items.push_back(&item);
  return items;
}

void grantEquip(int kind, SummonSlot& slot) {
  std::array<std::vector<const ObjEquip*>, kEquipKinds> items;
  bool any = false;
  // The |= calls missing() for each kind even after one has been found; with || the later lists
  // would stay empty and their items could not be won.
  for (const EquipChance& one : kEquipChances) any |= !(items[one.kind] = missing(one.kind)).empty();
  if (!any) {
    // With nothing left to own she gets five pieces of a Legend treasure, which grantTreasure may
    // still turn into gold.
    slot.prize = piecesOf(Prize::Treasure, Prize::Legend);
    slot.count = 5;
    return grantTreasure(kind, slot);
  }
  // Each roll is made, whether there is something to win or not.
  const EquipChance* chosen = nullptr;
  // Ends because at least one list has items and its kind can be rolled. A hit on a kind with
  // nothing left is passed over, and the next kind is rolled.
  while (!chosen)
    for (const EquipChance& one : kEquipChances)
      if (chance(one.percent) && !items[one.kind].empty()) {
        chosen = &one;
        break;
      }
  const ObjEquip& item = *Random::any(items[chosen->kind]);
  // Marked at once, so missing() leaves it out when the next box of the same opening is granted.
  player()->equip(chosen->kind)[item.index - 1] = kEquipOwned;
  const bool dog = player()->isDog();
  const bool looks = chosen->kind == kEquipCostume || chosen->kind == kEquipHair;
  // Costumes and hair have a name for each animal: index 4 ends in "_cat_4" for a cat, while a
  // pole with that index ends in just "_4".
  const char* look = !looks ? "" : dog ? "_dog" : "_cat";
  describe(slot, format("%s%s_%d", kEquipment[chosen->kind].word, look, item.index),
           player()->dataEquip.getEquipIcon(item.name, dog));
}

// --- currencies and items

struct Counted {
  Prize::Kind kind;
  Purse purse;
  const char* item;  // null: it goes into the purse
  const char* text;
  const char* icon;
};
// Needs a row for each kind up to Spirit, since grantCounted uses what it finds without a test.
// The order of the rows doesn't matter.
constexpr Counted kCounted[] = {
    {Prize::Gold, Purse::Gold, nullptr, "txt_gold", "Icon_Get_Gold.png"},
    {Prize::Dia, Purse::Dia, nullptr, "txt_dia", "Icon_Get_Dia.png"},
    {Prize::TovelStone, Purse::TStone, nullptr, "txt_tstone", "Icon_Get_TovelStone.png"},
    {Prize::Heart, Purse::Heart, nullptr, "txt_heart", "Icon_Get_Heart.png"},
    {Prize::Sweep, Purse::None, "sweep", "txt_ticket", "Icon_Get_Sweep.png"},
    {Prize::Speaker, Purse::None, "chat", "txt_chat", "Icon_Item_Speaker.png"},
    {Prize::Net, Purse::None, "net", "txt_net", "Icon_Item_Skill_Net.png"},
    {Prize::Blueprint, Purse::None, "ship", "txt_makeship", "Icon_Material_Blueprint.png"},
    {Prize::Spirit, Purse::None, "spirit", "txt_spirit", "Icon_Material_Bless.png"}};

void grantCounted(SummonSlot& slot) {
  const Counted& one = *std::ranges::find(kCounted, slot.prize.kind, &Counted::kind);
  if (one.item)
    player()->addItem(one.item, slot.count);
  else
    data()->plusUserData(one.purse, slot.count, kSaveLater);
  describe(slot, one.text, one.icon);
}

}  // namespace

// The slot is rewritten in place: after the call, prize and count tell what she really got, which
// may be pieces or gold instead of what was drawn.
void grantSummonSlot(int kind, SummonSlot& slot, std::map<std::string, int>& newPets) {
  switch (slot.prize.kind) {
    case Prize::Treasure:
      return grantTreasure(kind, slot);
    case Prize::Fish:
    case Prize::LocalFish:
      return grantFish(kind, slot);
    case Prize::Pet:
      return grantPet(kind, slot, newPets);
    case Prize::Equipment:
      return grantEquip(kind, slot);
    // Takes the counted kinds. A new kind after Spirit needs a case of its own above, as kCounted
    // has no row for it.
    default:
      return grantCounted(slot);
  }
}

}  // namespace game
