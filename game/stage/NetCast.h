#pragma once

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// One throw of the net: the angler cries, thunder stuns all that swims, and the net carries it over the
// ship's deck. A veil darkens everything else meanwhile. The stage's clocks wait, and it empties the net at
// the end.
class NetCast : public Node {
 public:
  // The angler calls for it; sometimes it comes by itself.
  NetCast(PlayScene* stage, bool called);
  void end();

 private:
  void cry();
  void darken();
  void thunder();
  void gather();
  void carry(Skeleton* net);
  Skeleton* play(const char* effect);

  PlayScene* stage_;
  Ptr<Panel> veil_;
};

}  // namespace game
