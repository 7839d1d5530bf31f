#pragma once

#include <vector>

#include "engine/Sprite.h"
#include "game/core/Game.h"

namespace game {

class StageHost;

// The fishing line: a chain of points that hangs between the tip of the rod and the hook. Fish are caught on
// it, too.
class VRope : public Node {
 public:
  // Between the host's angler and hook.
  explicit VRope(StageHost* host);
  void onEnter() override;

  // One step of a hundredth of a second with both ends held. A paused line moves only by force.
  void updateWithPoints(Vec2 rodTip, Vec2 hook, bool force = false);
  // Straight and at rest.
  void resetWithPoints(Vec2 rodTip, Vec2 hook);
  void updateSprites(bool force = false);

  // From the rod to the hook: what is drawn, and what a fish is caught on.
  const std::vector<Ptr<Sprite>>& segments() const { return segments_; }
  const std::vector<Ptr<Node>>& sticks() const { return sticks_; }
  std::vector<Vec2> points() const;

 private:
  struct Point {
    Vec2 at, before;
    void rest(Vec2 place) { at = before = place; }
  };
  void fall(Point& point);
  void contract(Point& a, Point& b);

  StageHost* host_;
  std::vector<Point> points_;
  Vec2 rodTip_, hook_;
  std::vector<Ptr<Sprite>> segments_;
  std::vector<Ptr<Node>> sticks_;
  Shapes* thread_ = nullptr;
};

}  // namespace game
