#pragma once

#include <functional>
#include <string_view>

#include "engine/Label.h"
#include "game/core/Game.h"

// Texts that are typed out, a letter each `interval`.
namespace game::UtilManager {

constexpr float kTypeInterval = 0.02f;
// `onFinish` comes with the last letter. Typing again on the same label drops what was under way.
void typeMessage(Label* label, std::string_view text, float interval = kTypeInterval, Color color = kWhite,
                 std::function<void()> onFinish = {});
// Shows the rest at once; `onFinish` is not called.
void resetTypeMessage(Label* label);

}  // namespace game::UtilManager
