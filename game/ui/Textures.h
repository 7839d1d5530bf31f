#pragma once

#include <string_view>

#include "engine/Sprite.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

// The pictures of widgets. What isn't there leaves the old picture.
namespace game::UtilManager {

// Exchanges the two looks of a tab or toggle: normal and pressed against disabled.
void ButtonDisableToNormal(Button* button);
void changeButtonTexture(Button* button, std::string_view normal, std::string_view pressed,
                         std::string_view disabled);
void changeSpriteTexture(Sprite* sprite, std::string_view frame);
void changeImageViewTexture(Picture* view, std::string_view frame);

}  // namespace game::UtilManager
