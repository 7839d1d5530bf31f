#pragma once

#include <string>

#include "game/core/Game.h"

namespace game {

constexpr int kUpdateNeeded = -999;

// Why the game can't go on, by the code of the server's reply, in the player's language.
std::string exitReason(int code);

}  // namespace game
