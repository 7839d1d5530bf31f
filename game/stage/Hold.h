#pragma once

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

// How a catch hangs: on the hook or on a segment of the line, a little beside its middle. Both live as long
// as the scene.
class Hold {
 public:
  void take(Node* holder, Vec2 offset);
  // Where that is now, in the space of `scene`.
  Vec2 place(const Node* scene) const;

 private:
  Node* holder_ = nullptr;
  Vec2 offset_;
};

}  // namespace game
