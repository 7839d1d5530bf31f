#pragma once

#include "engine/Sprite.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// Shows a new player the way of a catch: a fish flies along a dotted bow from the hook over the angler's head
// to where a throw from there comes down, again and again. It is golden while that is the ship's deck.
class CatchGuide : public Node {
 public:
  explicit CatchGuide(PlayScene* stage);

 private:
  void redraw();
  void aim();
  Vec2 along(float part) const;

  PlayScene* stage_;
  Ptr<Shapes> dots_;
  Ptr<Sprite> fish_;
  float flown_ = 0;  // of the way, 0 to 1
  Vec2 hook_, end_;
  bool aimed_ = false, lands_ = false;
};

}  // namespace game
