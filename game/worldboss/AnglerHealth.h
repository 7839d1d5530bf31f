#pragma once

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// The little bar over the angler's head.
class AnglerHealth : public Node {
 public:
  AnglerHealth();
  void show(float health, float full);

 private:
  LoadingBar* bar_ = nullptr;
  Label* words_ = nullptr;
};

}  // namespace game
