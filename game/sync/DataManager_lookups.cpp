// What a fish, an item or a feeling looks like, and what a fish is worth.
#include "game/core/Texts.h"
#include "game/core/UtilManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Both ends are shared by getFishIcon(), which adds them, and getFishName(), which strips them, so
// that one undoes the other: "Rare_0" becomes "Icon_Fish_Rare_Brontavel.png" and comes back as
// "Rare_0".
constexpr std::string_view kFishIcon = "Icon_Fish_", kPicture = ".png";
// The first of each kind is the Brontavel, and special fish have numbers.
constexpr std::pair<std::string_view, std::string_view> kFishIcons[] = {
    {"Normal_0", "Normal_Brontavel"}, {"Rare_0", "Rare_Brontavel"},  {"Boss_0", "Legend_Brontavel"},
    {"Special_Octopus", "Hero_1"},    {"Special_Robot", "Hero_2"},   {"Special_Blowfish", "Hero_3"},
    {"Special_Villain", "Hero_4"},    {"Special_Goldbat", "Hero_5"}, {"Special_Squid", "Hero_6"}};

struct FishClass {
  std::string_view word;
  int score = 0, health = 0;
};
// The word may stand anywhere in the fish's name, so "Boss_2" scores 5000 and has 50 health. If a
// name held two of these words, the earlier entry would win.
constexpr FishClass kFishClasses[] = {
    {"Normal", 100, 5}, {"Rare", 300, 10}, {"Special", 500, 0}, {"Boss", 5000, 50}};

FishClass classOf(std::string_view fish) {
  for (const FishClass& each : kFishClasses) {
    if (fish.find(each.word) != fish.npos) return each;
  }
  // An unknown fish gets the defaults of FishClass, a score and a health of 0, so callers need no
  // separate check.
  return {};
}

bool has(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

}  // namespace

// Gives an empty string for a fish without a picture, which includes a special one that isn't in
// the table. Ordinary numbers pass through, and only the word for bosses changes: "Boss_3" becomes
// "Icon_Fish_Legend_3.png".
std::string DataManager::getFishIcon(const std::string& fish) const {
  auto icon = [](std::string_view name) { return std::string(kFishIcon).append(name).append(kPicture); };
  // The table must be asked before the general rule, which would turn "Boss_0" into "Legend_0"
  // instead of "Legend_Brontavel".
  for (const auto& [key, name] : kFishIcons) {
    if (fish == key) return icon(name);
  }
  if (!has(fish, "Normal") && !has(fish, "Rare") && !has(fish, "Boss")) return "";
  return icon(UtilManager::replaceAll(fish, "Boss", "Legend"));
}

std::string DataManager::getFishName(const std::string& icon) const {
  std::string_view name = icon;
  // Both ends are checked before either is cut. They can't overlap, as the front part holds no
  // dot, so the two cuts below never take more than is there.
  if (!name.starts_with(kFishIcon) || !name.ends_with(kPicture)) return "";
  name.remove_prefix(kFishIcon.size());
  name.remove_suffix(kPicture.size());
  for (const auto& [key, known] : kFishIcons) {
    if (name == known) return std::string(key);
  }
  // The test is for "Legend" here, not "Boss", because this is the wording of the pictures. A hero
  // that isn't in the table, such as "Hero_7", ends here with an empty string.
  if (!has(name, "Normal") && !has(name, "Rare") && !has(name, "Legend")) return "";
  return UtilManager::replaceAll(name, "Legend", "Boss");
}

// The number in the picture's name is the item's index in the catalogue, not the number in its own
// name. The dog or cat look matters only for costumes and hair.
std::string DataManager::getEquipIcon(const std::string& item, bool dogLook) const {
  DataEquip& catalogue = player()->dataEquip;
  ObjEquip* found = catalogue.getObjEquipFromName(item);
  // Vehicles are also called without their letter.
  if (!found) found = catalogue.getObjEquipFromName(UtilManager::replaceAll(item, "_", "_A_"));
  if (!found) return "";
  std::string look = dogLook ? "Icon_Dog_" : "Icon_Cat_", number = std::to_string(found->index) + ".png";
  // The kind is read from the catalogue's name, since the item may have been found only under its
  // second spelling.
  switch (equipKind(found->name)) {
    case kEquipCostume:
      return look + "Body_" + number;
    case kEquipHair:
      return look + "Hair_" + number;
    case kEquipWing:
      return "Icon_Wing_" + number;
    case kEquipPole:
      return "Icon_Pole_" + number;
    case kEquipBait:
      return "Icon_Bait_" + number;
    case kEquipVehicle:
      return "Icon_Vehicle_A_" + number;
    default:
      return "";
  }
}

// Hair and costumes have a text for each of the two looks, so the key gets "_dog_" or "_cat_" in
// place of the underscore. For other items "_A_" shrinks to "_", the reverse of the second search
// in getEquipIcon().
std::string DataManager::getEquipName(const std::string& item) const {
  const EquipKind kind = equipKind(item);
  if (kind == kEquipHair || kind == kEquipCostume)
    return text(UtilManager::replaceAll(item, "_", isDog() ? "_dog_" : "_cat_"));
  return text(UtilManager::replaceAll(item, "_A_", "_"));
}

int DataManager::getFishScore(const std::string& fish) const { return classOf(fish).score; }
int DataManager::getFishHp(const std::string& fish) const { return classOf(fish).health; }

// The type is the position in the list, so the order must stay, and 3 and 5 share one animation.
// Type 0, a negative one and anything from 9 up give an empty string.
std::string DataManager::getEmoticonType(int type) const {
  constexpr const char* kFeelings[] = {"",
                                       "Animation_Heart",
                                       "Animation_Warning",
                                       "Animation_Cry",
                                       "Animation_Sweat",
                                       "Animation_Cry",
                                       "Animation1",
                                       "Animation_Sad",
                                       "Animation_Nice"};
  return type >= 0 && type < static_cast<int>(std::size(kFeelings)) ? kFeelings[type] : "";
}

}  // namespace game
