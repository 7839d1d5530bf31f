#pragma once

#include "game/core/Game.h"

namespace game {

// One draw; 100 always succeeds, 0 never, and p in p of 99 cases.
bool chance(float percent);

namespace UtilManager {
inline bool isCalculateProbability(float percent) { return chance(percent); }
}  // namespace UtilManager

}  // namespace game
