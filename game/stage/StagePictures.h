#pragma once

#include <string>
#include <vector>

#include "game/stage/StageMode.h"

namespace game {

// The pictures of a stage, and of the fight with the kraken, that are large enough to be felt when they are
// read in the middle of a run: to be read before it, one by one.
std::vector<std::string> stagePictures(int map, StageMode mode);
std::vector<std::string> fightPictures();

}  // namespace game
