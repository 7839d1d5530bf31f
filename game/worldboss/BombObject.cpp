/*
 * Swims a bomb from one side of the sea to the other and takes it out of the fight when it
 * arrives. Once hooked, it follows its holder, and a fast timer tests it against the kraken until
 * it blows up or is let go and flees.
 */
#include "game/worldboss/BombObject.h"

#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

constexpr float kSurface = 127;
constexpr int kFastest = 120;       // points a second
constexpr float kStrongBombs = 10;  // percent

float anyHeight() { return static_cast<float>(Random::range(40, static_cast<int>(kSurface))); }

}  // namespace

BombObject::BombObject(WorldBossScene* fight) : fight_(fight), right_(chance(50)) {
  setPosition(right_ ? kLeftEnd : kRightEnd, anyHeight());
  kind_ = chance(kStrongBombs) ? Strong : Normal;
  sprite_ = add(Sprite::create(kind_ == Strong ? "AniFish/bombB.png" : "AniFish/bombA.png"));
  setAnimation();
  moveToDestination();
  schedule("schUpdate", 0.01, [this](float) { schUpdate(); });
}

void BombObject::setAnimation() {
  // Stops the sprite's own actions only; the swim runs on the node and goes on.
  sprite_->stopActions();
  sprite_->run(forever(sequence({scaleTo(0.5, 1, 1), scaleTo(0.5, 1, 0.95f)})));
}

void BombObject::moveToDestination() {
  sprite_->setOpacity(255);
  sprite_->setFlipX(right_);
  const float height = anyHeight();
  const int speed = drawSpeed(kFastest);
  const Vec2 end{right_ ? kRightEnd : kLeftEnd, height};
  // Distance over speed gives the seconds: 600 points at 100 a second take 6.
  run(sequence({moveTo(std::abs(end.x - x()) / speed, end), call([this] { removeProcess(); })}));
}

void BombObject::schUpdate() {
  if (state_ != State::Hooked) return;
  // Moved before the test, which reads the rectangle and position of this tick.
  setPosition(hold_.place(fight_));
  if (!fight_->checkHitTarget(catchRect(), kind_, position())) return;
  fight_->showBombEffect(position(), kind_);
  removeProcess();
}

void BombObject::catched(Node* holder, Vec2 offset) {
  change(State::Hooked);
  hold_.take(holder, offset);
}

void BombObject::releasedFish() {
  if (state_ != State::Hooked) return;
  change(State::Swimming);
  // Let go above the water, at 300 say, it drops to 127 before it flees.
  setY(std::min(y(), kSurface));
  runaway();
}

void BombObject::runaway() {
  setAnimation();
  slipOff();
  sprite_->setOpacity(kFleeing);
  Vec2 end = placeAside();
  end.y = std::min(end.y, kSurface);
  right_ = end.x > x();
  sprite_->setFlipX(right_);
  dartTo(end);
}

void BombObject::leaveList() { fight_->removeBombObject(this); }

}  // namespace game
