#pragma once

#include <functional>

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

// The maker's logo, for two seconds; then the scene that `next` makes.
class QuorvelScene : public Layer {
 public:
  using Next = std::function<Ptr<Scene>()>;
  static Ptr<Scene> createScene(Next next);
  explicit QuorvelScene(Next next);
};

}  // namespace game
