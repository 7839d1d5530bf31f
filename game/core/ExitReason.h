#pragma once

#include <string>

#include "game/core/Game.h"

namespace game {

// Codes that the game gives itself, beside those of the server's replies. The server gives -333, too: it
// doesn't know the player.
constexpr int kUpdateNeeded = -999, kNetworkFail = -333, kNetworkWait = -332;

// The server is closed for a while, or wants a newer version of the game: the player can try again later.
constexpr bool isForNow(int code) { return code == -444 || code == kUpdateNeeded; }

// Codes that are about the player or the server, whatever was asked. Any other is about the one request.
bool hasExitReason(int code);

// Why the game can't go on, by the code of the server's reply, in the player's language.
std::string exitReason(int code);

}  // namespace game
