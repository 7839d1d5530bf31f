#pragma once

#include <string>

namespace game {

// What a fish looks like, and whose icon it is; empty for anything else.
std::string getFishIcon(const std::string& fish);
std::string getFishName(const std::string& icon);
// What it is worth at sea. The word of its kind, as "Rare", is enough.
int getFishScore(const std::string& fish);
int getFishHp(const std::string& fish);

}  // namespace game
