#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

// Shows fish in `water`: as many as find room, those named first before the others. A boss has it for
// himself.
void showFish(Node* water, const std::vector<std::string>& fish, bool boss);

}  // namespace game
