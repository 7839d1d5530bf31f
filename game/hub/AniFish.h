#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

// A fish that swims to and fro below the jetty, out of anybody's reach.
class AniFish : public Node {
 public:
  explicit AniFish(const std::string& fish);
  void startAutoPlayLayer();

 private:
  // One way across, and then the next.
  void moveAroundAutoPlayScne();

  std::string fish_;
  Ptr<Armature> figure_;
};

}  // namespace game
