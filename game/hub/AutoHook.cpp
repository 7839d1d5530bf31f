/*
 * Swings a hook from the water to the angler and back, and reports a catch at the top of the
 * swing. createFish() has to run before the hook arrives there, 1.2 seconds after the swing
 * begins.
 */
#include "game/hub/AutoHook.h"

#include <cmath>

#include "engine/Sprite.h"

namespace game {

namespace {

constexpr Vec2 kInWater{-50, -250}, kBob{0, 20}, kFishPlace{10, 0};
constexpr double kBobSeconds = 1.2, kUpSeconds = 1.2, kDownSeconds = 0.5;
constexpr float kHookScale = 0.5f;
constexpr float kSwing = 800;

}  // namespace

AutoHook::AutoHook(Vec2 reel, std::function<void()> landed) : reel_(reel), landed_(std::move(landed)) {
  setPosition(kInWater);
  Ptr<Sprite> hook = Sprite::create("Player/Fishing_Hook.png");
  hook->setAnchor({0.5f, 1});
  hook->setScale(kHookScale);
  add(hook, 1);
  run(forever(sequence({moveBy(kBobSeconds, kBob), moveBy(kBobSeconds, kBob * -1)})));
}

void AutoHook::createFish(const std::string& fish) {
  const bool gold = fish == kGoldCatch;
  fish_ = Armature::create(gold ? "Ani_Gold" : fish);
  fish_->play(gold ? "Animation_Idle" : "Animation_Catch");
  fish_->setPosition(kFishPlace);
  add(fish_, 0);
}

void AutoHook::autoPlayMoveNPCAction() {
  const float aside = x() - 100;
  // From x -50, aside is -150 and the second control point lies at -150 + 210 * 1.5 = 165, so the
  // hook flies in a high arc.
  run(sequence(
      {easeIn(bezierTo(kUpSeconds, {aside, y()}, {aside + std::abs(60 - aside) * 1.5f, kSwing}, reel_), 0.7f),
       call([this] { removeFish(); }), easeIn(bezierTo(kDownSeconds, reel_, {reel_.x, 0}, kInWater), 0.5f)}));
}

void AutoHook::removeFish() {
  if (!fish_) return;
  // The member is emptied before the callback runs, so one fish is reported once; a bare hook
  // reports nothing.
  std::exchange(fish_, nullptr)->removeFromParent();
  landed_();
}

}  // namespace game
