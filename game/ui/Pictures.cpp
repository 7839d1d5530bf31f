/*
 * Fits pictures and labels into the room they have, and puts marks on pictures. fitTogether goes
 * over its pictures twice: it first joins their visible parts, then gives all of them the same
 * zoom and shift, so that they stay aligned. Pictures without a frame are passed over both times.
 */
#include "game/ui/Pictures.h"

#include <algorithm>
#include <utility>

namespace game {

namespace {

// What isn't empty of a picture's canvas, measured from the canvas's centre.
Rect visiblePart(const Frame& frame) {
  const float scale = frame.texture->pixelsPerPoint();
  return Rect::around(frame.offset, {frame.pixels.width / scale, frame.pixels.height / scale});
}

constexpr Vec2 kPiecePlace{15, 85};
// Indexed by Piece, so it must keep the order of that enum.
constexpr const char* kPieces[] = {"", "Icon_Piece_Fish.png", "Icon_Piece_Pet.png",
                                   "Icon_Piece_Treasure.png"};

Rect joined(Rect a, Rect b) {
  const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.right(), b.right()) - x, std::max(a.top(), b.top()) - y};
}

}  // namespace

void fitTogether(const std::vector<Picture*>& pictures, Rect place) {
  Rect seen;
  for (const Picture* picture : pictures) {
    if (!picture->frame()) continue;
    const Rect part = visiblePart(*picture->frame());
    seen = seen.width > 0 ? joined(seen, part) : part;
  }
  if (seen.width <= 0 || seen.height <= 0) return;
  // The tighter side decides: 100 by 200 in a place of 300 by 300 gets 1.5, not 3.
  const float zoom = std::min(place.width / seen.width, place.height / seen.height);
  for (Picture* picture : pictures) {
    if (!picture->frame()) continue;
    const Size canvas = picture->frame()->size;
    picture->setSize({canvas.width * zoom, canvas.height * zoom});
    // The visible part may lie off the canvas's centre. If its centre is 10 to the right, at zoom
    // 1.5 the canvas moves 15 to the left.
    picture->setPosition(place.centre() - seen.centre() * zoom);
  }
}

void fitHeight(Text* label, float smallest) {
  TextStyle style = label->style();
  // Without a fixed height the trial labels grow with their lines and can be compared with the
  // room. Only this copy of the style changes.
  const float room = std::exchange(style.area.height, 0.0f);
  while (style.size > smallest && make<Label>(label->text(), style)->size().height > room) --style.size;
  label->setFontSize(style.size);
}

void markPiece(Node* picture, Piece piece) {
  // Don't make a mark only to hide it.
  if (piece == Piece::None && !picture->child("Icon_Piece")) return;
  Sprite* mark = childOf<Sprite>(picture, "Icon_Piece", 1, [] {
    Ptr<Sprite> made = make<Sprite>();
    made->setPosition(kPiecePlace);
    return made;
  });
  mark->setVisible(piece != Piece::None);
  if (mark->visible()) mark->setPicture(kPieces[static_cast<int>(piece)]);
}

}  // namespace game
