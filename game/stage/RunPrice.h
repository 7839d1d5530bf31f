#pragma once

#include "game/player/UserData.h"
#include "game/stage/StageMode.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

// What a run costs: a heart, or dia for who has none. A boss also takes one of the day's tries; without one
// left, no heart helps and dia pays. The lessons lead on by themselves, so they never take more than a heart.
constexpr int kRunDia = 10;
inline bool heartPays(StageMode mode) {
  if (data()->getTutorial() > 0) return true;
  return player()->getHeart() > 0 && (mode != StageMode::Boss || maps()->getBossCount() > 0);
}

}  // namespace game
