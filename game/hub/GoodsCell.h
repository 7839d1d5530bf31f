#pragma once

#include <string>
#include <string_view>

#include "game/ui/Pictures.h"

namespace game {

// A fish, a treasure or anything else that can be won, in a cell of a list: its picture "Icon" in the frame
// "Grade" of its rarity.
void showGoods(Widget* cell, const std::string& icon, Piece piece = Piece::None);

}  // namespace game
