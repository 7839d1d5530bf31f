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
  // In the lessons, and while she is shown the way, it doesn't drift: it waits until she has rowed close, and
  // then comes to where her throws fall.
  void meetAngler(bool meets = true) { meets_ = meets; }
  static constexpr float kCall = 180;
  float wayToThrows() const;

 private:
  void drift(float elapsed);
  void meet(float elapsed);
  PlayScene* stage_;
  Armature* figure_ = nullptr;
  Size drawn_;
  bool right_ = false, meets_ = false;
};

}  // namespace game
