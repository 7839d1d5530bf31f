#pragma once

#include "engine/Sprite.h"
#include "game/core/Game.h"

namespace game {

// A thin black line between two points: the fishing lines of the crew on the dock.
class LineDraw : public Shapes {
 public:
  LineDraw(Vec2 from, Vec2 to) { redraw(from, to); }
  void redraw(Vec2 from, Vec2 to) {
    clear();
    line(from, to, 1, kBlack);
  }
};

}  // namespace game
