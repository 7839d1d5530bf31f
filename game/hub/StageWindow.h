#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

// Lets fish swim through `water`, which clips them: as many as find room, those named first before the
// others. A boss has it for itself.
void swimIn(Node* water, const std::vector<std::string>& fish, bool boss);

}  // namespace game
