#pragma once

#include "game/player/UserData.h"
#include "game/stage/StageMode.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

// What a run costs: a heart, or dia for who has none. A boss also takes one of the day's tries; without one
// left, no heart helps and dia pays. The lessons go on by themselves, also when the game is opened again:
// there a heart is enough, and who has none pays nothing.
constexpr int kRunDia = 10;
inline bool isTaught() { return data()->getTutorial() > 0; }
inline int heartsFor(StageMode mode) {
  return mode == StageMode::Boss && maps()->getBossCount() < 1 && !isTaught() ? 0 : 1;
}
inline bool heartPays(StageMode mode) {
  return heartsFor(mode) > 0 && player()->getHeart() >= heartsFor(mode);
}

}  // namespace game
