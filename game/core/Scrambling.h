#pragma once

#include <string>
#include <string_view>

#include "game/core/Game.h"

namespace game {

std::string base64_encode(std::string_view bytes);
// Decodes up to the first character that isn't base64.
std::string base64_decode(std::string_view text);

// What the device stores is scrambled with a key of its own.
namespace UtilManager {

std::string xorEncrypt(std::string data, std::string_view key);
std::string base64XorEncoding(std::string_view text);
std::string base64XorDecoding(std::string_view text);
// False when it can be neither read nor made.
bool hasStoreKey();

}  // namespace UtilManager
}  // namespace game
