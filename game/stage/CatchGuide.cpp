#include "game/stage/CatchGuide.h"

#include <algorithm>

#include "engine/Director.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kDots = 18;
constexpr float kDot = 6, kRim = 9, kSeconds = 1.8f, kRest = 0.25f;
constexpr float kTop = 660;  // towards which the bow rises
constexpr float kFishScale = 0.6f;
constexpr Color kGold{255, 184, 48}, kEdge{255, 255, 255};

}  // namespace

CatchGuide::CatchGuide(PlayScene* stage) : stage_(stage), dots_(make<Shapes>()) {
  add(dots_);
  fish_ = Sprite::create(data()->getFishIcon("Normal_1"));
  fish_->setScale(kFishScale);
  add(fish_, 1);
  schedule("fly", 0, [this](float elapsed) {
    flown_ += elapsed / kSeconds;
    if (flown_ > 1 + kRest) flown_ = 0;
    draw();
  });
  draw();
}

Vec2 CatchGuide::along(float part) const {
  const Vec2 hook = stage_->getHook()->position(), ship = stage_->getShip()->position();
  const Vec2 rise{hook.x, kTop}, fall{ship.x, kTop};
  const float rest = 1 - part;
  return hook * (rest * rest * rest) + rise * (3 * rest * rest * part) + fall * (3 * rest * part * part) +
         ship * (part * part * part);
}

void CatchGuide::draw() {
  dots_->clear();
  for (int i = 1; i < kDots; ++i) {
    const Vec2 at = along(static_cast<float>(i) / kDots);
    dots_->dot(at, kRim, kEdge);
    dots_->dot(at, kDot, kGold);
  }
  const float part = std::min(flown_, 1.0f);
  fish_->setPosition(along(part));
  fish_->setRotation(-90 + 180 * part);
}

}  // namespace game
