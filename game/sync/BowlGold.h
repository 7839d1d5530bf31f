#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "game/data/DataPlayer.h"

namespace game {

// What the fish of a bowl have earned by now, by the server's clock.
struct BowlGold {
  int64_t gold = 0;            // with what was saved before, and no more than the bowl keeps
  int64_t most = 0;            // what it keeps
  int64_t hourly = 0;          // what all its fish earn in an hour
  std::vector<int64_t> since;  // by fish: when the period began that isn't over yet

  BowlGold(const StructBowl& bowl, int number);
  bool full() const { return gold >= most; }
  // Until the bowl is full; 0 when it is or never will be.
  int64_t secondsLeft() const { return hourly > 0 ? (most - gold) * 3600 / hourly : 0; }
};

// How often its level in the fish book was raised; a fish without any earns nothing.
int bookLevel(std::string_view fish);
// Bowls are numbered from 1. One that the player doesn't have is closed.
const StructBowl& bowlOf(int number);
// To change it; null when she doesn't have it.
StructBowl* ownBowl(int number);

}  // namespace game
