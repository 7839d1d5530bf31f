#include "game/core/Chance.h"

#include "engine/Random.h"

namespace game {

namespace {

// [0, 99): a chance of p percent comes true in p of 99 cases, and everybody's luck is tuned to that.
float percentRoll() { return static_cast<float>(Random::draw()) * 0x1p-32f * 99.0f; }

}  // namespace

bool chance(float percent) { return percentRoll() < percent; }

}  // namespace game
