#pragma once

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// Lies over everything while the game waits, and takes every touch and the back key, also when nothing of it
// can be seen. Hidden at first.
class IndicatorLayer : public Layer {
 public:
  IndicatorLayer();

  // 255 is the full animation, 64 a faint shade, 0 only blocks.
  void showLayer(int opacity);
  void hideLayer();
};

}  // namespace game
