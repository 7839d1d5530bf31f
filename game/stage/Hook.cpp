#include "game/stage/Hook.h"

#include <algorithm>
#include <cmath>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/player/UserData.h"
#include "game/stage/Player.h"
#include "game/stage/StageHost.h"
#include "game/stage/VRope.h"

namespace game {

namespace {

constexpr int kCast = 99;  // the tag of the throw
constexpr double kTick = 0.01;
constexpr float kDrift = 120;  // points a second, up or down to where it rests

// The throw: high over the angler, and down on his other side.
constexpr double kCastSeconds = 1.4, kCastRest = 0.6, kReelSeconds = 1.0;
constexpr float kCastHeight = 1400, kReelHeight = 1000, kCastEase = 0.7f, kSwing = 100, kTurnPoint = 60;

// How far from the rod the hook steps how much towards it.
struct Step {
  float distance, way;
};
constexpr Step kSteps[] = {{200, 13}, {20, 4}, {10, 0.5f}};
constexpr float kInset = 30;  // from the edges, so that all of the hook can be seen

}  // namespace

Hook::Hook(StageHost* host, Vec2 position) : host_(host) {
  setPosition(position);
  hook_ = add(Sprite::create("Player/Fishing_Hook.png"), 1);
  hook_->setAnchor({0.5f, 1});

  HeldSheets baits({"Ani/Bait0.plist"});
  bait_ = hook_->add(Sprite::create(format("Bait_%d.png", player()->wornSlot(kEquipBait) + 1)));
  bait_->setScale(0.3f);
  bait_->setPosition(12, 22);

  idle();
  schedule("schPlayScene", kTick, [this](float elapsed) {
    if (held() || host_->isPaused() || host_->holdsHook()) return;
    flying_ ? steer() : follow(elapsed);
  });
}

void Hook::idle() {
  bait_->run(forever(sequence({scaleTo(0.2, 0.3f, 0.32f), scaleTo(0.2, 0.3f, 0.28f)})));
  run(forever(sequence({moveBy(1.2, {0, 20}), moveBy(1.2, {0, -20})})));
}

// The finger steers the flight; the line keeps the hook in reach.
void Hook::steer() {
  float finger = std::exchange(drag_, 0);
  Vec2 angler = host_->getPlayer()->position();
  float distance = angler.distance(position()), middle = (angler.x + x()) / 2;
  if (distance > 350)
    setX(middle + finger / 2.4f);
  else if (distance > 300)
    setX(middle + finger / 2.1f);
  else
    setX(x() + finger / 1.3f);
}

void Hook::follow(float elapsed) {
  if (!host_->isDragging()) {
    StageHost::Band band = host_->hookBand();
    float before = y();
    if (y() > band.high)
      setY(y() - kDrift * elapsed);
    else if (y() < band.low)
      setY(y() + kDrift * elapsed);
    host_->hookDrifted(before - y());
  }
  float gap = rodOnScreen() - x();
  for (const Step& step : kSteps)
    if (std::abs(gap) > step.distance) return setX(x() + std::copysign(step.way, gap));
}

// At an edge the angler's rod reaches beyond it. While he still rows in from there, the hook stays with him.
float Hook::rodOnScreen() const {
  const Player* angler = host_->getPlayer();
  const float rod = angler->getPolePoint().x;
  return angler->x() > kCanvas.width ? rod : std::clamp(rod, kInset, kCanvas.width - kInset);
}

void Hook::hookMoveAction() {
  if (flying_) return;
  flying_ = casting_ = true;
  const Player* angler = host_->getPlayer();
  int across = Random::range(0, 99), up = Random::range(0, 49);
  const float turn = rodOnScreen() + (angler->facingRight() ? -kTurnPoint : kTurnPoint);
  const bool left = x() < turn;
  Vec2 swing{x() + (left ? -kSwing : kSwing), y()};
  Vec2 top{2 * turn - swing.x, kCastHeight};
  Vec2 end{angler->x() + (left ? across + 50.0f : -(across + 50.0f)), up + 40.0f};
  drag_ = 0;
  run(sequence({easeIn(bezierTo(kCastSeconds, swing, top, end), kCastEase), call([this] { finishMove(); }),
                delay(kCastRest), call([this] { casting_ = false; })}))
      ->tagged(kCast);
}

void Hook::stopCast() {
  stopAction(kCast);
  flying_ = casting_ = false;
}

void Hook::finishMove() {
  flying_ = false;
  for (const Ptr<Catchable>& fish : host_->catchables())
    if (fish->isHooked()) fish->releasedFish();
  host_->castEnded();
}

Vec2 Hook::placeOf(Node* sprite) const {
  return parent() ? parent()->fromCanvas(sprite->parent()->toCanvas(sprite->position())) : position();
}

bool Hook::checkCollision() {
  bool any = false;
  for (const Ptr<Catchable>& fish : host_->catchables()) {
    if (!fish->isCatchable()) continue;
    Rect box = fish->catchRect();
    // A holder's size around its place: neither scale nor rotation count.
    auto catchOn = [&](Node* holder, Vec2 centre, Size size) {
      const Vec2 place = placeOf(holder);
      if (!Rect::around(place + centre, size).meets(box)) return false;
      fish->catched(holder, fish->position() - place);
      return any = true;
    };
    auto onLine = [&](const Ptr<Node>& stick) { return catchOn(stick.get(), {}, stick->size()); };
    // The hook hangs below its place, and catches a little above it, too.
    const Size hook = hook_->size();
    if (std::ranges::none_of(host_->getLine()->sticks(), onLine))
      catchOn(hook_, {0, -hook.height / 4}, {hook.width, hook.height * 1.5f});
  }
  return any;
}

void Hook::moveBossFish(Vec2 ship, std::function<void()> landed) {
  flying_ = true;
  casting_ = false;  // it is cut short by this pull
  host_->getPlayer()->showPlayerFishingMotion();
  stopActions();
  const Player* angler = host_->getPlayer();
  Vec2 home{angler->getPolePoint().x + (angler->facingRight() ? 30 : -30), y()};
  run(sequence({easeIn(bezierTo(kReelSeconds, position(), {angler->x(), kReelHeight}, ship), kCastEase),
                call([this, landed] {
                  landed();
                  flying_ = false;
                }),
                moveTo(0.3, home)}));
}

void Hook::createFish(const std::string& name) {
  if (fish_) return;
  Ptr<Armature> fish = Armature::create(name == "gold" ? "Ani_Gold" : name);
  fish->play(name == "gold" ? "Animation_Idle" : "Animation_Catch", Armature::Loop::Yes);
  fish->setPosition(hook_->position() + Vec2{10, 0});
  fish->setSpared(true);  // it fights while the stage waits
  add(fish, 0);
  fish_ = fish;
}

void Hook::removeFish() {
  if (fish_) fish_->removeFromParent();
  fish_ = nullptr;
}

void Hook::resumeBranch() {
  if (host_->holdsHook()) return;  // a shock: its end lets the hook go
  Node::resumeBranch();
  resumeActions();
}

}  // namespace game
