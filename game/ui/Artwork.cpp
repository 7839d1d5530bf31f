/*
 * Reads the game's sheets, armatures and skeletons from lists of names, and lets the armatures go
 * again by the same lists. Sheets stay as long as the members hold them, and a repeated call
 * replaces them. Armatures go to the engine by file name, so a call with false undoes the one with
 * true. Skeletons are collected in two caches, one for figures and one for effects, and are handed
 * out from there.
 */
#include "game/ui/Artwork.h"

#include "game/data/DataAchieve.h"
#include "game/data/DataTrePet.h"

namespace game {

namespace {

// The folder is put in front as it stands, so it needs its own slash and may also hold the start
// of the file's name: "Ani/Ani_Pet_" and "Summon" give "Ani/Ani_Pet_Summon.ExportJson".
void addArmatures(const char* folder, std::initializer_list<const char*> names, bool load) {
  for (const char* name : names) {
    std::string file = std::string(folder) + name + ".ExportJson";
    // Both arms of the conditional have to be void, so the result of addFile() is dropped.
    load ? static_cast<void>(Armature::addFile(file)) : Armature::removeFile(file);
  }
}

// The names are known only at run time and an initializer list has a fixed length, so each fish
// goes in as a list of one.
void addFish(const char* kind, bool load) {
  for (const std::string& fish : DataAchieve::fishesOf(kind)) addArmatures("AniFish/", {fish.c_str()}, load);
}

// One name stands for two files: "Effect_Boss" reads "Ani/Effect_Boss.json" with
// "Ani/Effect_Boss.atlas".
void addSkeletons(SkeletonCache& cache, std::initializer_list<const char*> names) {
  for (const char* name : names) {
    std::string path = std::string("Ani/") + name;
    cache.add(path + ".json", path + ".atlas");
  }
}

}  // namespace

// Let go first: another language may have its own pictures under the same names.
void Artwork::addCostumePlist() {
  // An assignment builds its right side first, so without this line the old sheets would still be
  // held while the new ones are read.
  costumeSheets_ = {};
  costumeSheets_ = HeldSheets({"Ani/Hair_Dog0.plist", "Ani/Costume_Dog0.plist", "Ani/Hair0.plist",
                               "Ani/Costume0.plist", "Ani/Wing0.plist", "Ani/Pole0.plist",
                               "Ani/Vehicle_Basic0.plist", "Ani/Ship0.plist", "Ani/Ship1.plist"});
}

void Artwork::addMainPlist() {
  // Emptied first for the same reason as the costumes.
  mainSheets_ = {};
  mainSheets_ = HeldSheets({"UI/MainScene0.plist", "UI/GameStartPopup0.plist", "UI/GameResultPopup0.plist",
                            "UI/MapScene0.plist", "UI/Icon_Shop0.plist", "UI/Icon_Shop_20.plist",
                            "UI/Icon_Fish0.plist", "UI/Icon_Treasure0.plist", "UI/Icon_Costume0.plist",
                            "UI/UpgradeScene0.plist", "UI/RankScene0.plist", "UI/ShopScene0.plist"});
  // What the hub shows at once; the others are read when their screens open.
  for (const char* picture : {"UI/MainScene0.png", "UI/Decor0.png"}) Textures::warm(picture);
}

void Artwork::addNoramlArmature(bool load) { addFish("Normal", load); }
void Artwork::addRareArmature(bool load) { addFish("Rare", load); }
void Artwork::addBossArmature(bool load) { addFish("Boss", load); }

void Artwork::addTrashArmature(bool load) {
  addArmatures("AniFish/",
               {"Trash_Apple", "Trash_Banana", "Trash_Beer", "Trash_Can", "Trash_Fishbone", "Trash_Slipper",
                "Trash_Snackpack"},
               load);
}

void Artwork::addSpecialArmature(bool load) {
  addArmatures("AniFish/", {"Item_Fever", "Item_HPpotion", "Item_AddTime", "Item_Box", "Special_Robot_Count"},
               load);
  // These come from the fish data; the list above holds what is named here by hand.
  addFish("Special", load);
}

void Artwork::addPetArmature(bool load) {
  addArmatures("Ani/Ani_Pet_", {"Summon"}, load);
  // Each pet has two files, one plain and one ending in "_Awake", while the summoning is shared.
  // The joined name is a temporary that lives until the call returns, which is long enough for its
  // pointer.
  for (const std::string& pet : DataTrePet::names(kSavePets))
    addArmatures("Ani/Ani_Pet_", {pet.c_str(), (pet + "_Awake").c_str()}, load);
}

// The names begin in different ways, so the prefix is the bare folder and each name is written out
// in full.
void Artwork::addEffectArmature(bool load) {
  addArmatures("Ani/",
               {"Ani_Player_Cat", "Ani_NPC_Lavi", "Ani_NPC_Beta", "Ani_NPC_Revu", "Ani_Get_FinishedItem",
                "Effect_MonsterDead", "Ani_TextEffect", "Ani_Effect_Emoticon", "Ani_Effect_Heal",
                "Ani_Effect_Spot", "Ani_Gold", "Ani_Effect_AutoFishingTouch", "Ani_Effect_Tutorial",
                "Ani_Effect_Frozen", "Ani_Effect_Tutorial_Arrow", "Ani_Effect_Joystick"},
               load);
}

// What is added here is found through getPlayerSkeletonDataCache(); the effects have a cache of
// their own.
void Artwork::addPlayerSpineAtlas() {
  addSkeletons(playerSkeletons_, {"Live2d_Beta", "Live2d_Rado", "Live2d_Revu", "Live2d_Vovi", "Prince_main",
                                  "Princess_main", "kraken_boss"});
}

void Artwork::addEffectSpineAtlas() {
  addSkeletons(effectSkeletons_, {"Effect_teleport",
                                  "Effect_Boss",
                                  "Effect_Warp",
                                  "Effect_TreasureLevelup",
                                  "Effect_TreasureLevelup_2",
                                  "Effect_Levelup",
                                  "Effect_Treasure",
                                  "Effect_Ship",
                                  "Effect_Awake",
                                  "Effect_Summon",
                                  "Effect_PetLevelup",
                                  "Effect_PetStar",
                                  "Effect_LandClear",
                                  "Effect_fishing",
                                  "Effect_TouchChar",
                                  "Auto_Vuzo",
                                  "Ani_Feed",
                                  "Effect_Treasure_Open",
                                  "Effect_Medal",
                                  "Effect_Medal2"});
}

BoneDataPtr Artwork::getPlayerSkeletonDataCache(const std::string& json) const {
  return playerSkeletons_.get(json);
}

BoneDataPtr Artwork::getEffectSkeletonDataCache(const std::string& json) const {
  return effectSkeletons_.get(json);
}

}  // namespace game
