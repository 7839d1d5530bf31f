#pragma once

#include <functional>
#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

// What hangs on a catch's hook when there is nothing left to bait it with.
inline constexpr const char* kGoldCatch = "gold";

// The hook of an angler on the jetty. It bobs in the water and is swung up to him, with a catch or without.
class AutoHook : public Node {
 public:
  // Everything is in the angler's space. `reel`: where the hook is pulled to. `landed` hears what hung on it.
  AutoHook(Vec2 reel, std::function<void(const std::string& fish)> landed);

  // False, and nothing bites, while another one hangs on it.
  bool createFish(const std::string& fish);
  // Up to the angler, who takes the catch off, and back into the water.
  void autoPlayMoveNPCAction();
  // For who walks or turns.
  static constexpr double kOut = 0.35;
  void pullOut(Vec2 rodTip);
  void drop();

 private:
  void removeFish();

  Vec2 reel_;
  std::function<void(const std::string&)> landed_;
  std::string fishName_;
  Ptr<Armature> fish_;
};

}  // namespace game
