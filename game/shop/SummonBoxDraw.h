#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/core/Game.h"
#include "game/data/Goods.h"

namespace game {

// What a box can hold. Which treasure, fish, pet or piece of equipment it is, is settled when it is granted.
struct BoxPrize {
  enum Kind {
    Gold,
    Dia,
    TovelStone,
    Heart,
    Sweep,
    Speaker,
    Net,
    Blueprint,
    Spirit,
    Treasure,  // from here on not counted
    Fish,
    LocalFish,
    Pet,
    Equipment
  };
  enum Grade { Normal, Rare, Hero, Legend };

  Kind kind = Gold;
  Grade grade = Normal;  // of a treasure or a fish
  bool pieces = false;   // not the whole one
  int level = 0;         // of a whole pet

  bool isCounted() const { return kind <= Spirit; }
};

constexpr BoxPrize piecesOf(BoxPrize::Kind kind, BoxPrize::Grade grade = BoxPrize::Normal) {
  return {.kind = kind, .grade = grade, .pieces = true};
}

// What one box gave.
struct SummonSlot {
  BoxPrize prize;
  int count = 0;
  std::string text = {};  // the key of its name, once granted
  std::string icon = {};  // likewise
};

// Draws one reward for each box, and a bonus for ten; all by weight.
std::vector<SummonSlot> drawSummonBoxes(int kind, int count);
// Gold between two amounts, which grow with her way through the lands; in a land's chest with the land alone.
int drawSummonGold(int kind, int low, int high);

// Gives the player a reward. Who calls this saves her record once all rewards are given. New pets are noted
// with their level. What can't grow any more is gold instead.
void grantSummonSlot(int kind, SummonSlot& slot, std::map<std::string, int>& newPets);

}  // namespace game
