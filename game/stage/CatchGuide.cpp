#include "game/stage/CatchGuide.h"

#include <algorithm>

#include "game/data/Fish.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Ship.h"

namespace game {

namespace {

constexpr int kDots = 18;
constexpr float kDot = 6, kRim = 9, kSeconds = 1.8f, kRest = 0.25f;
constexpr float kTop = 660;  // towards which the bow rises
constexpr float kFishScale = 0.6f;
constexpr Color kGold{255, 184, 48}, kMissed{142, 178, 200}, kEdge{255, 255, 255};
constexpr float kWater = 345;

}  // namespace

CatchGuide::CatchGuide(PlayScene* stage) : stage_(stage), dots_(make<Shapes>()) {
  add(dots_);
  fish_ = Sprite::create(getFishIcon("Normal_1"));
  fish_->setScale(kFishScale);
  add(fish_, 1);
  schedule("fly", 0, [this](float elapsed) {
    flown_ += elapsed / kSeconds;
    if (flown_ > 1 + kRest) flown_ = 0;
    redraw();
  });
  redraw();
}

// While a throw is under way the bow stays as it was, and one that begins then waits for its end.
void CatchGuide::aim() {
  const Hook* hook = stage_->getHook();
  if (hook->isFlying()) return;
  const Rect deck = stage_->getShip()->getCollisionRect();
  aimed_ = true;
  hook_ = hook->position();
  end_.x = hook->fallsAt();
  lands_ = end_.x > deck.left() && end_.x < deck.right();
  end_.y = lands_ ? deck.centre().y : kWater;
}

Vec2 CatchGuide::along(float part) const {
  const Vec2 rise{hook_.x, kTop}, fall{end_.x, kTop};
  const float rest = 1 - part;
  return hook_ * (rest * rest * rest) + rise * (3 * rest * rest * part) + fall * (3 * rest * part * part) +
         end_ * (part * part * part);
}

void CatchGuide::redraw() {
  aim();
  setVisible(aimed_);
  dots_->clear();
  for (int i = 1; i < kDots; ++i) {
    const Vec2 at = along(static_cast<float>(i) / kDots);
    dots_->dot(at, kRim, kEdge);
    dots_->dot(at, kDot, lands_ ? kGold : kMissed);
  }
  const float part = std::min(flown_, 1.0f);
  fish_->setPosition(along(part));
  fish_->setRotation(-90 + 180 * part);
  fish_->setVisible(fish_->y() > kWater);  // below it, it would look like a bite
}

}  // namespace game
