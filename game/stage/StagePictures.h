#pragma once

#include <string>
#include <vector>

#include "game/stage/PlayScene.h"

namespace game {

// The pictures of a stage that are large enough to be felt when they are read in the middle of a run: to be
// read before it, one by one.
std::vector<std::string> stagePictures(int map, StageMode mode);

}  // namespace game
