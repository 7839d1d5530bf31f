/*
 * Translates between the names of fish and their icon files, and rates fish by kind. getFishIcon
 * and getFishName work in opposite directions: both try the pairs of kFishIcons first, then swap
 * Boss and Legend.
 */
#include "game/data/Fish.h"

#include <string_view>
#include <utility>

#include "game/core/Numbers.h"

namespace game {

namespace {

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
constexpr FishClass kFishClasses[] = {
    {"Normal", 100, 5}, {"Rare", 300, 10}, {"Special", 500, 0}, {"Boss", 5000, 50}};

FishClass classOf(std::string_view fish) {
  // The word may stand anywhere in the text, so Rare and Rare_4 both give 300 points. A text
  // without such a word gets zeros.
  for (const FishClass& each : kFishClasses) {
    if (fish.find(each.word) != fish.npos) return each;
  }
  return {};
}

bool has(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

}  // namespace

std::string getFishIcon(const std::string& fish) {
  auto icon = [](std::string_view name) { return std::string(kFishIcon).append(name).append(kPicture); };
  // Must come before the general rule, which would turn Boss_0 into Legend_0 instead of
  // Legend_Brontavel.
  for (const auto& [key, name] : kFishIcons) {
    if (fish == key) return icon(name);
  }
  if (!has(fish, "Normal") && !has(fish, "Rare") && !has(fish, "Boss")) return "";
  // Boss_3 becomes Icon_Fish_Legend_3.png.
  return icon(UtilManager::replaceAll(fish, "Boss", "Legend"));
}

std::string getFishName(const std::string& icon) {
  std::string_view name = icon;
  if (!name.starts_with(kFishIcon) || !name.ends_with(kPicture)) return "";
  // The prefix ends in an underscore and the suffix starts with a dot, so they cannot overlap and
  // both cuts stay within the name.
  name.remove_prefix(kFishIcon.size());
  name.remove_suffix(kPicture.size());
  for (const auto& [key, known] : kFishIcons) {
    if (name == known) return std::string(key);
  }
  if (!has(name, "Normal") && !has(name, "Rare") && !has(name, "Legend")) return "";
  return UtilManager::replaceAll(name, "Legend", "Boss");
}

int getFishScore(const std::string& fish) { return classOf(fish).score; }
int getFishHp(const std::string& fish) { return classOf(fish).health; }

}  // namespace game
