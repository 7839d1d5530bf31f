#pragma once

#include <vector>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// The parts of a figure and its clothes share one canvas, most of it empty. This lays such pictures over one
// another, so large that what can be seen of them fills `place` in their parent.
void fitTogether(const std::vector<Picture*>& pictures, Rect place);

}  // namespace game
