#pragma once

#include <functional>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class StageHost;

// The hook with its bait: hangs below the rod, follows the finger, flies over the angler when the rod is
// pulled, and decides at that moment what is caught.
class Hook : public Node {
 public:
  Hook(StageHost* host, Vec2 position);

  // Bobs and wobbles; to be started again after all actions were stopped.
  void idle();
  // The cast: nothing happens while another is under way.
  void hookMoveAction();
  void stopCast();
  // The finger's way steers the flight.
  void drag(float way) { drag_ = way; }
  // Hooks everything that the hook or the line touches; false when there was nothing.
  bool checkCollision();
  // Reels the beaten boss onto the deck at `ship`; `landed` runs there.
  void moveBossFish(Vec2 ship, std::function<void()> landed);

  // A figure that hangs on the hook; one at a time.
  void createFish(const std::string& armature);
  void removeFish();

  bool isFlying() const { return flying_; }
  // Whether a cast is under way or has only just ended.
  bool isCasting() const { return casting_; }
  // Where the line ends.
  Vec2 tip() const { return position(); }

  void resumeBranch() override;

 private:
  void follow(float elapsed);
  float rodOnScreen() const;
  void steer();
  void finishMove();
  Vec2 placeOf(Node* sprite) const;

  StageHost* host_;
  Sprite* hook_ = nullptr;
  Sprite* bait_ = nullptr;
  Ptr<Node> fish_;
  bool flying_ = false, casting_ = false;
  float drag_ = 0;  // that it has not followed yet
};

}  // namespace game
