#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <random>

#include "engine/Director.h"
#include "engine/Driver.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "phone/Angling.h"

namespace game {

// How well somebody plays. Times are seconds.
struct Skill {
  double reacts, lateBy;  // she is late by that deviation
  float aimsBeside;       // by so many points
  float overlooks;        // of the trash
  // A duel: until she knows what it asks for, from tap to tap, once round the reel; how often she loses the
  // reel in a round.
  double reads, tapEvery, round;
  float losesReel;
};
constexpr Skill kAverage{0.25, 0.08, 25, 0.15f, 0.7, 0.17, 0.85, 0.15f};
// Half as accurate, and slower.
constexpr Skill kClumsy{0.4, 0.16, 50, 0.3f, 1.1, 0.25, 1.25, 0.3f};

// Plays a stage as most people do, unless another skill is given: sees what swims at her line, pulls a little
// late and a little beside it, and overlooks some of the trash.
class AverageHand {
 public:
  AverageHand(engine::Driver& driver, unsigned seed, const Skill& skill = kAverage)
      : driver_(driver), random_(seed), skill_(skill) {}

  // A run from "Ready, go!" to its result.
  void play(int map, StageMode mode) {
    Director::get().replace(PlayScene::createScene(map, mode));
    driver_.until([] { return stage() && stage()->isRunning(); }, 30);
    damage = 0;
    while (!stage()->find<Widget>("Panel_Result")->visible()) {
      if (const BossObject* boss = stage()->getBoss()) damage = boss->fullHealth() - boss->health();
      if (stage()->isPaused() && driver_.shows("Panel_BossUI"))
        duel();
      else if (!stage()->isRunning() || stage()->isPaused())
        driver_.step(kLook);
      else
        fish();
    }
  }

  // What the boss of the last run has lost.
  float damage = 0;

 private:
  static constexpr double kLook = 0.1, kFindsReel = 0.3;  // seconds

  static constexpr float kFinger = 1.2f;  // how much further than the finger the angler goes
  static constexpr float kReel = 120, kBehind = 45, kNearShip = 80, kRodHeight = 450, kBlast = 240;
  static constexpr Vec2 kWater{568, 300};  // where nothing else takes a touch

  static PlayScene* stage() { return Application::CurrentPlayScene; }
  double around(double middle, double deviation) {
    return std::normal_distribution<double>(middle, deviation)(random_);
  }
  bool happens(float chance) { return std::uniform_real_distribution<float>(0, 1)(random_) < chance; }

  // What a swimmer is to her.
  static float worth(const FishObject& fish) {
    const bool hurts = fish.key() == "Special_Blowfish" || fish.key() == "Special_Villain";
    switch (fish.category()) {
      case FishCategory::Trash:
        return -5;
      case FishCategory::Special:
        return hurts ? -3.0f : 3.0f;
      case FishCategory::Rare:
        return 4;
      case FishCategory::Item:
        return 3;
      default:
        return 1;
    }
  }

  void fish() {
    if (shakeOff() || dodge()) return;
    const Hook& hook = *stage()->getHook();
    if (hook.isFlying()) return driver_.step(kLook);
    look();
    if (stayByShip()) return;
    if (BossObject* boss = stage()->getBoss(); boss && boss->visible()) return chase(*boss);

    float best = 0.5f, depth = 0;
    for (const float candidate : {200.0f, 130.0f, 60.0f}) {
      const float value = valueAt(hook.x(), std::min(candidate, hook.y()));
      if (value > best + 0.5f) {
        best = value;
        depth = candidate;
      }
    }
    if (depth == 0) return driver_.step(kLook);
    if (hook.y() - depth > 40) lower(depth);
    driver_.step(std::max(0.02, around(skill_.reacts, skill_.lateBy)));
    driver_.tapAt(kWater);
  }

  // A bat holds on until she has walked to and fro.
  bool shakeOff() {
    auto clings = [] {
      return std::ranges::any_of(stage()->getFishes(),
                                 [](const Ptr<FishObject>& fish) { return fish->isBatAttached(); });
    };
    if (!clings()) return false;
    driver_.step(skill_.reacts);
    driver_.press(kWater);
    for (int way = 0; way < 12 && clings() && !stage()->isPaused(); ++way)
      driver_.moveTo(kWater + Vec2{way % 2 ? -60.0f : 60.0f, 0}, 0.15);
    driver_.release();
    return true;
  }

  // A robot that counts no more flies to where she stands, and bursts there.
  bool dodge() {
    const float x = stage()->getPlayer()->x();
    const bool comes = std::ranges::any_of(stage()->getFishes(), [](const Ptr<FishObject>& fish) {
      return fish->key() == "Special_Robot" && fish->isCatchable() && !fish->child("Special_Robot_Count") &&
             fish->y() < kRodHeight;
    });
    if (!comes) return false;
    driver_.step(skill_.reacts);
    const float way = (x < kCanvas.width / 2 ? kBlast : -kBlast) / kFinger;
    driver_.drag(kWater - Vec2{way / 2, 0}, kWater + Vec2{way / 2, 0}, 0.25);
    driver_.step(0.5);
    return true;
  }

  // Remembers where everybody was, to know where they swim.
  void look() {
    std::map<const Node*, Vec2> now;
    const double seconds = static_cast<double>(driver_.clock().wallMicros() - lookedAt_) / 1e6;
    speeds_.clear();
    for (const Ptr<Catchable>& swimmer : stage()->catchables()) {
      now[swimmer.get()] = swimmer->position();
      if (auto before = seen_.find(swimmer.get()); before != seen_.end() && seconds < 1)
        speeds_[swimmer.get()] = (swimmer->position() - before->second) * static_cast<float>(1 / seconds);
    }
    seen_ = std::move(now);
    lookedAt_ = driver_.clock().wallMicros();
  }

  Rect soon(const Catchable& swimmer, double seconds) const {
    const auto speed = speeds_.find(&swimmer);
    Rect box = swimmer.catchRect();
    if (speed == speeds_.end()) return box;
    const Vec2 middle = box.centre() + speed->second * static_cast<float>(seconds);
    return Rect::around(middle, {box.right() - box.left(), box.top() - box.bottom()});
  }

  // What a pull is worth to her with the line at x, down to that depth.
  float valueAt(float x, float depth) {
    float value = 0;
    for (const Ptr<FishObject>& swimmer : stage()->getFishes()) {
      if (!swimmer->isCatchable()) continue;
      const Rect box = soon(*swimmer, skill_.reacts);
      const float aim = x + static_cast<float>(around(0, skill_.aimsBeside));
      if (box.left() > aim || box.right() < aim || box.top() < depth) continue;
      const float found = worth(*swimmer);
      if (found > 0 || !happens(skill_.overlooks)) value += found;
    }
    return value;
  }

  // A catch flies over her and falls behind her back: the ship has to be there.
  bool stayByShip() {
    const float ship = stage()->getShip()->x(), x = stage()->getPlayer()->x();
    const float falls = stage()->getHook()->x() < x ? x + kBehind : x - kBehind;
    if (std::abs(falls - ship) < kNearShip) return false;
    const float right = ship + kBehind, left = ship - kBehind;
    const bool goRight = right > x && (left >= x || right - x < x - left) && right < kCanvas.width - 60;
    const float way =
        ((goRight ? right : left) - x + static_cast<float>(around(0, skill_.aimsBeside))) / kFinger;
    driver_.drag(kWater - Vec2{way / 2, 0}, kWater + Vec2{way / 2, 0}, 0.3);
    return true;
  }

  void lower(float depth) {
    const float way = (stage()->getHook()->y() - depth) / kFinger;
    driver_.drag(kWater, kWater - Vec2{0, way}, 0.2);
  }

  // A boss is fast: she waits for him at his depth.
  void chase(BossObject& boss) {
    const Hook& hook = *stage()->getHook();
    if (std::abs(hook.y() - boss.y()) > 60) lower(std::clamp(boss.y(), 40.0f, 330.0f));
    const float way = hook.x() - boss.x(), speed = speeds_.count(&boss) ? speeds_[&boss].x : 0;
    if (speed * way <= 0) return driver_.step(kLook / 2);
    const double left = way / speed;
    if (left > 0.6) return driver_.step(kLook / 2);
    driver_.step(std::max(0.02, around(left, skill_.lateBy)));
    driver_.tapAt(kWater);
  }

  void duel() {
    driver_.step(skill_.reads);
    const Node* reel = driver_.see("Image_Reel");
    reel ? turn(*reel) : tap();
  }

  void tap() {
    while (driver_.tap("Button_Tap")) driver_.step(std::max(0.02, around(skill_.tapEvery - 0.07, 0.02)));
    driver_.step(kLook);
  }

  void turn(const Node& reel) {
    const bool right = phone::Angling(driver_).clockwise();
    const Vec2 centre = reel.toCanvas(Vec2{reel.size().width, reel.size().height} / 2);
    constexpr float kFull = 2 * std::numbers::pi_v<float>;
    while (driver_.shows("Image_Reel")) {
      auto at = [&](float part) {
        const float angle = (right ? -kFull : kFull) * part;
        return centre + Vec2{std::cos(angle), std::sin(angle)} * kReel;
      };
      driver_.press(at(0));
      const int steps = static_cast<int>(skill_.round / kFrame);
      for (int i = 1; i < steps && stage()->isPaused(); ++i)
        driver_.moveTo(at(static_cast<float>(i) / static_cast<float>(steps)), kFrame);
      driver_.release();
      if (happens(skill_.losesReel)) driver_.step(kFindsReel);
    }
  }

  Driver& driver_;
  std::mt19937 random_;
  Skill skill_;
  std::map<const Node*, Vec2> seen_, speeds_;
  int64_t lookedAt_ = 0;
};

}  // namespace game
