#pragma once

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

// The maker's logo, for two seconds.
class QuorvelScene : public Layer {
 public:
  static Ptr<Scene> createScene();
  QuorvelScene();

 private:
  void GoToSplash();
};

}  // namespace game
