#pragma once

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// The angler's ship, drifting to and fro. What falls onto its deck is caught.
class Ship : public Node {
 public:
  explicit Ship(PlayScene* stage);

  // The deck, in the stage's space.
  Rect getCollisionRect() const;
  float height() const { return drawn_.height; }
  // Who is shown the way is met: the ship doesn't drift, but waits until she has rowed so close, and then
  // comes to where her throws fall.
  static constexpr float kCall = 180;
  float wayToThrows() const;

 private:
  void drift(float elapsed);
  void meet(float elapsed);
  PlayScene* stage_;
  Armature* figure_ = nullptr;
  Size drawn_;
  bool right_ = false;
};

}  // namespace game
