#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Ref.h"
#include "game/core/Game.h"

// Files on the device, and the end of the game there.
namespace game::UtilManager {

bool fileExist(std::string_view file);
// Loads a picture into the player's folder as `name`.png; `done` gets its path, or nothing when there is
// none. An earlier one stays when the download fails.
void UrlFilePath(std::string_view url, std::string_view name, Ref* target,
                 std::function<void(const std::string& path)> done);
// Ends the game and tells the phone.
void finishGame();

}  // namespace game::UtilManager
