#pragma once

#include <string>
#include <vector>

#include "engine/Random.h"
#include "game/core/Game.h"
#include "game/stage/StageMode.h"

// What a catch brings, fished or swept. The odds of both stand here; those of what only a rod brings, a box
// and the stones of two fish, in FishObject_loot.cpp. Each of the two draws in an order of its own, which is
// part of the balance, too: whoever changes it changes what a seed brings.
namespace game::Odds {

// Percent.
constexpr float kNormalCoin = 75, kRareTreasure = 10, kSpecialTreasure = 5;
constexpr float kBossTreasures = 50, kBossPet = 30, kCrown = 10;

struct Count {
  int least, most;
  int draw() const { return Random::range(least, most); }
};
constexpr Count kRareCoins{2, 10}, kSpecialCoins{1, 10}, kBossCoins{30, 90};
constexpr Count kBossDia{1, 5}, kBossPieces{1, 2}, kTovelStones{1, 3};

// Of the legendary treasures, the one that only the boss of a tovel spot has.
constexpr int kCrownNumber = 7;

// A piece of a treasure: the type of the drop, and the treasure's number.
struct Piece {
  int type, number;
};
Piece pieceOfRareFish();
Piece pieceOfSpecialFish();
Piece pieceOfBoss(int map);
// The type of the drop that is a piece of that boss's pet.
int petOfBoss(int map);

// Of up to three normal fish of a sea, the first is the most frequent. Empty where there are none.
std::string normalFish(const std::vector<std::string>& keys);

// How many times its gold a run is worth.
constexpr float goldTimes(StageMode mode) { return mode == StageMode::GoldSpot ? 2 : 1; }

}  // namespace game::Odds
