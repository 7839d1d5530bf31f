#pragma once

#include <vector>

#include "engine/Sprite.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// Shows a new player the way of a catch: a fish flies along a dotted bow from the hook over the angler's head
// onto the ship's deck, again and again. The bow follows them wherever they go.
class CatchGuide : public Node {
 public:
  explicit CatchGuide(PlayScene* stage);

 private:
  void draw();
  Vec2 along(float part) const;

  PlayScene* stage_;
  Ptr<Shapes> dots_;
  Ptr<Sprite> fish_;
  float flown_ = 0;  // of the way, 0 to 1
};

}  // namespace game
