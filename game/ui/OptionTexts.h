#pragma once

#include <string>
#include <string_view>

#include "game/core/Game.h"

// Lines that tell what "atk:5|hp:10" does.
namespace game::UtilManager {

std::string setTextOption(std::string_view options);
// Two lines at most, each cut to the width.
std::string setTextOptionCut(std::string_view options, std::string_view font, float width, int fontSize);
// 3 and 6: values with one decimal, 4 and 7: whole values, others: lines; from 5 on each ends with a new line
// where `newline` is set.
std::string setTextMedalOption(std::string_view options, int type, bool newline);
// Any text: ends in "..." where it is wider than the width less 30 points.
std::string GetStringCut(std::string_view text, std::string_view font, float width, int fontSize);

}  // namespace game::UtilManager
