#pragma once

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// The angler's ship, drifting to and fro. What falls onto its deck is caught. In the first fishing lesson it
// comes to where her throws fall.
class Ship : public Node {
 public:
  explicit Ship(PlayScene* stage);

  // The deck, in the stage's space.
  Rect getCollisionRect() const;
  float height() const { return drawn_.height; }

 private:
  void drift(float elapsed);
  void waitForThrows(float elapsed);
  PlayScene* stage_;
  Armature* figure_ = nullptr;
  Size drawn_;
  bool right_ = false;
};

}  // namespace game
