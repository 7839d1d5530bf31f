// The finger on the water: one steers, a short tap pulls the rod.
#include <algorithm>
#include <cmath>

#include "game/stage/FishingScene.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/VRope.h"

namespace game {

namespace {

constexpr float kFollow = 1.2f;       // the angler and the hook go further than the finger
constexpr float kStep = 3;            // points before he turns round or walks on
constexpr uint32_t kTapMillis = 149;  // a touch that short pulls the rod, also when it has steered
constexpr int kBehindAll = -1;
constexpr float kHookLow = 10, kHookEdge = 10, kSteep = 10;

}  // namespace

void FishingScene::listen() {
  Ptr<TouchListener> finger = make<TouchListener>();
  finger->swallows = true;
  finger->began = [this](const Touch& touch) { return touchBegan(touch); };
  finger->moved = [this](const Touch& touch) { touchMoved(touch); };
  finger->ended = [this](const Touch& touch) { touchEnded(touch); };
  finger->cancelled = [this](const Touch& touch) { touchCancelled(touch); };
  Ptr<Layer> water = make<Layer>();
  water->setTouchListener(finger);
  add(water, kBehindAll);
}

bool FishingScene::isSteerable() const { return phase_ >= Phase::Rowing && !paused_ && !angler_->isDead(); }

// One finger steers; others only tap.
bool FishingScene::touchBegan(const Touch& touch) {
  if (!hearsFinger()) return false;
  if (dragging_) return true;
  dragging_ = true;
  dragger_ = touch.id;
  startDrag(touch.position);
  return true;
}

void FishingScene::startDrag(Vec2 finger) {
  anglerFrom_ = walkedFrom_ = angler_->x();
  dragFrom_ = finger.x;
  lastTouch_ = finger;
  dragAgility_ = agility();
}

void FishingScene::touchMoved(const Touch& touch) {
  if (!dragging_ || touch.id != dragger_) return;
  // The way that the finger goes while it can't steer is not made up for later.
  if (!isSteerable()) return startDrag(touch.position);
  // When he becomes slower or faster, that counts for the way from here on.
  if (agility() != dragAgility_) startDrag(lastTouch_);
  dragAngler(touch.position);
  dragHook(touch.position);
  straightenFishLine();
  line_->updateSprites();
  lastTouch_ = touch.position;
}

void FishingScene::turnAngler(bool right) {
  if (angler_->facingRight() == right) return;
  angler_->turn(right);
  angler_->setMoving(true);
  hook_->setScaleX(right ? -1 : 1);
}

// Reckoned from where the drag began, so neither the finger's speed nor the number of its reports matters.
void FishingScene::dragAngler(Vec2 finger) {
  const float target = anglerFrom_ + (finger.x - dragFrom_) * kFollow * agility();
  const float margin = angler_->width() / 4;
  angler_->setX(std::clamp(target, margin, kCanvas.width - margin));

  if (std::abs(target - walkedFrom_) <= kStep) return;
  const bool right = target > walkedFrom_;
  turnAngler(right);
  walked(right);
  walkedFrom_ = angler_->x();
}

void FishingScene::dragHook(Vec2 finger) {
  Vec2 way = finger - lastTouch_;
  if (hook_->isFlying()) {
    // The flight is steered until the hook has passed the rod.
    float ahead = (angler_->getPolePoint().x - hook_->x()) * (angler_->facingRight() ? 1 : -1);
    if (ahead >= 0) hook_->drag(way.x);
    return;
  }
  way = way * kFollow;
  // A fast move up or down takes the hook only that way, however far the finger goes aside.
  float x = std::abs(way.y) > kSteep ? hook_->x() : hook_->x() + way.x;
  hook_->setPosition(std::clamp(x, kHookEdge, kCanvas.width - kHookEdge),
                     std::clamp(hook_->y() + way.y, kHookLow, hookHighest()));
}

void FishingScene::touchEnded(const Touch& touch) {
  if (!hearsFinger() && !dragging_) return;
  if (touch.id == dragger_) dragging_ = false;
  const bool taken = tookTap(touch.position);
  if (angler_->isDead()) return;
  if (!taken && touch.held <= kTapMillis && !paused_ && mayPull() && !hook_->isFlying()) pull();
  if (!dragging_) angler_->setMoving(false);
}

void FishingScene::touchCancelled(const Touch& touch) {
  if (touch.id != dragger_) return;
  dragging_ = false;
  if (!angler_->isDead()) angler_->setMoving(false);
}

void FishingScene::pull() {
  hook_->checkCollision();
  angler_->pullPole();
  hook_->hookMoveAction();
}

}  // namespace game
