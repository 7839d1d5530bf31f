#pragma once

#include "game/player/UserData.h"
#include "game/stage/StageMode.h"
#include "game/sync/MapManager.h"

namespace game {

// What a run costs: a heart, or dia for who has none. A boss also takes one of the day's tries; without one
// left, dia pays.
constexpr int kRunDia = 10;
inline bool heartPays(StageMode mode) {
  return player()->getHeart() >= 1 && (mode != StageMode::Boss || maps()->getBossCount() >= 1);
}

}  // namespace game
