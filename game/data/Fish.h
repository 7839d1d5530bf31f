#pragma once

#include <string>

namespace game {

// What a fish looks like, and what it is worth at sea. Special fish are called by their icons, too.
std::string getFishIcon(const std::string& fish);
std::string getFishName(const std::string& icon);
int getFishScore(const std::string& fish);
int getFishHp(const std::string& fish);

}  // namespace game
