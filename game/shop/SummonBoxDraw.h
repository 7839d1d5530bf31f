#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/core/Game.h"

namespace game {

enum SummonBoxKind { kBoxMap = 1, kBoxMileage, kBoxNormal, kBoxRare, kBoxTovel, kBoxGuild };

// What one box gave. The key names a kind of reward until it is granted: only then is it settled which
// treasure, fish or item it is.
struct SummonSlot {
  std::string item;  // "Treasure_Hero_Piece"
  int count = 0;
  std::string text;  // the key of its name, once granted
  std::string icon;  // likewise
};

// Draws one reward for each box, and a bonus for ten; all by weight.
std::vector<SummonSlot> drawSummonBoxes(int kind, int count);

// Gives a reward to the player and saves it. New pets are noted with their level. What can't grow any more is
// gold instead.
void grantSummonSlot(int kind, SummonSlot& slot, std::map<std::string, int>& newPets);

}  // namespace game
