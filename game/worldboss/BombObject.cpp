#include "game/worldboss/BombObject.h"

#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

constexpr float kLeftEnd = -100, kRightEnd = 1236, kSurface = 127;
constexpr int kFleeing = 150;  // opacity

}  // namespace

BombObject::BombObject(WorldBossScene* fight, Kind kind, Vec2 start, bool right)
    : fight_(fight), kind_(kind), right_(right) {
  Ptr<Sprite> sprite = Sprite::create(kind == Strong ? "AniFish/bombB.png" : "AniFish/bombA.png");
  sprite_ = sprite;
  add(sprite);
  setPosition(start);
  setAnimation();
  moveToDestination();
  schedule("schUpdate", 0.01, [this](float) { schUpdate(); });
}

void BombObject::setAnimation() {
  sprite_->stopActions();
  sprite_->run(forever(sequence({scaleTo(0.5, 1, 1), scaleTo(0.5, 1, 0.95f)})));
}

void BombObject::moveToDestination() {
  sprite_->setOpacity(255);
  sprite_->setFlipX(right_);
  const auto height = static_cast<float>(Random::range(40, static_cast<int>(kSurface)));
  int speed = Random::plain() % 120;
  if (speed < 75) speed = 75 + Random::plain() % (75 - speed);
  const Vec2 end{right_ ? kRightEnd : kLeftEnd, height};
  run(sequence({moveTo(std::abs(end.x - x()) / speed, end), call([this] { removeProcess(); })}));
}

void BombObject::schUpdate() {
  if (paused_ || removed_ || !hooked_) return;
  if (hold_) setPosition(hold_.place(fight_));
  if (!fight_->checkHitTarget(catchRect(), kind_, position())) return;
  fight_->showBombEffect(position(), kind_);
  removeProcess();
}

void BombObject::catched(Node* holder, Vec2 offset) {
  if (removed_) return;
  stopActions();
  hooked_ = true;
  hold_.take(holder, offset);
}

void BombObject::releasedFish() {
  if (removed_ || !std::exchange(hooked_, false)) return;
  hold_.letGo();
  setY(std::min(y(), kSurface));
  runaway();
}

void BombObject::runaway() {
  stopActions();
  setAnimation();
  catchable_ = false;
  sprite_->setOpacity(kFleeing);
  once("resetCatchable", 1, [this](float) { catchable_ = true; });
  auto signedPlain = [](int size) { return static_cast<float>(Random::plain() % 2 == 0 ? size : -size); };
  const int across = Random::plain() % 150 + 100, up = Random::plain() % 100;
  Vec2 end = position() + Vec2{signedPlain(across), signedPlain(up)};
  end.y = std::min(end.y, kSurface);
  right_ = end.x > x();
  sprite_->setFlipX(right_);
  const double speed = Random::plain() % 300 + 150;
  run(sequence({moveTo(position().distance(end) / speed, end), call([this] { moveToDestination(); })}));
}

// Hidden at once; it stays in the fight's list a little, for whoever walks through it now.
void BombObject::removeProcess() {
  if (std::exchange(removed_, true)) return;
  stopActions();
  setVisible(false);
  unscheduleAll();
  run(sequence({delay(0.25), call([this] { fight_->removeBombObject(this); }), delay(0.25), removeSelf()}));
}

void BombObject::bombPause() {
  paused_ = true;
  pauseActions();
  pauseTimers();
  sprite_->pauseActions();
}

void BombObject::bombResume() {
  paused_ = false;
  resumeActions();
  resumeTimers();
  sprite_->resumeActions();
}

}  // namespace game
