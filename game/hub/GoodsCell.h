#pragma once

#include <string>
#include <string_view>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// A fish, a treasure or anything else that can be won, in a cell of a list: its picture "Icon" in the frame
// "Grade" of its rarity, with a small mark where only a piece of it is won.
enum class Piece { None, Fish, Pet, Treasure };
void showGoods(Widget* cell, const std::string& icon, Piece piece = Piece::None);

}  // namespace game
