#pragma once

#include "game/core/ServerClock.h"
#include "game/player/UserData.h"

namespace game::WorldBossRules {

// What a fight costs: hearts, or dia for who has too few.
constexpr int kHearts = 2, kDia = 20;
inline bool heartsPay() { return player()->getHeart() >= kHearts; }

// The kraken sleeps for the first sixteen minutes of the day, until 0:16; then a new round of scores begins.
inline bool isAsleep() { return UtilManager::isBetweenTime(0, 0, 0, 15); }

// The rankings: one for all, one for each group of players.
constexpr int kBoardOfAll = 6, kGroupBoards = 100;

}  // namespace game::WorldBossRules
