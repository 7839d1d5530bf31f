#pragma once

#include <functional>
#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

// What an angler's hook may bring up once no charge is left.
inline constexpr const char* kGoldCatch = "gold";

// The hook of an angler on the jetty. It bobs in the water and is swung up to him, with a catch or without.
class AutoHook : public Node {
 public:
  // Everything is in the angler's space. `reel`: where the hook is pulled to. `landed`: a catch is there.
  AutoHook(Vec2 reel, std::function<void()> landed);

  void createFish(const std::string& fish);
  // Up to the angler, who takes the catch off, and back into the water.
  void autoPlayMoveNPCAction();

 private:
  void removeFish();

  Vec2 reel_;
  std::function<void()> landed_;
  Ptr<Armature> fish_;
};

}  // namespace game
