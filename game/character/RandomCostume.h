#pragma once

#include <functional>

#include "game/ui/Screen.h"

namespace game {

class SkinManager;

// A surprise outfit: one thing of each kind out of what the player owns, as often as wished, and free. What
// is chosen is worn and saved. The back key belongs to the equipment below.
class RandomCostume : public Screen {
 public:
  RandomCostume();
  std::function<void()> onWorn;

 private:
  void setRandomSkin();
  void setSkin();

  Ptr<SkinManager> skin_;
};

}  // namespace game
