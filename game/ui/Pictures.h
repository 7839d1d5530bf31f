#pragma once

#include <vector>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// The parts of a figure and its clothes share one canvas, most of it empty. This lays such pictures over one
// another, so large that what can be seen of them fills `place` in their parent.
void fitTogether(const std::vector<Picture*>& pictures, Rect place);

// Smaller letters where the words need more lines than the label has room for.
void fitHeight(Text* label, float smallest);

// The direct child of that name; `make` makes it when it isn't there.
template <class T, class Make>
T* childOf(Node* parent, std::string_view name, int z, Make make) {
  T* old = parent->child<T>(name);
  return old ? old : parent->add(make(), z, -1, name);
}

// A small mark in the corner of a picture: only a piece of it is won or asked for.
enum class Piece { None, Fish, Pet, Treasure };
void markPiece(Node* picture, Piece piece);

}  // namespace game
