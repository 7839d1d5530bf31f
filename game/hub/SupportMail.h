#pragma once

#include <string_view>

#include "game/core/Game.h"

namespace game {

// Opens a mail to the support, in which stands already who writes and which version she plays. Without a name
// before there is a player.
void openSupportMail(std::string_view subject, std::string_view playerName = {});

}  // namespace game
