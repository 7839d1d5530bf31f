#include "game/aquarium/CatchFish.h"

#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "game/aquarium/FishBowlLayer.h"
#include "game/aquarium/Swimming.h"
#include "game/core/Chance.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/sync/BowlGold.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr float kShore = 100;  // so far from the edges they turn
constexpr float kRight = kCanvas.width - kShore, kTop = kCanvas.height - kShore;
constexpr float kBossScale = 0.6f, kJetDegrees = 45, kNearFood = 50;
constexpr int kSprintChance = 5, kSprint = 500, kWanderPace = 200, kFoodPace = 150;
constexpr double kWait = 5;
constexpr float kHighestNet = 530;
constexpr Press kNetPress{1, 1, Sound::None};

float between(int low, int high) { return static_cast<float>(Random::range(low, high)); }

// What would lie beyond the shores is replaced by a little way back.
float ashore(float target, float now, float far) {
  if (target >= far) return now - between(0, 100);
  if (target < kShore) return now + between(0, 100);
  return target;
}

}  // namespace

CatchFish::CatchFish(FishBowlLayer* bowl, const std::string& fish, int64_t since)
    : owner_(bowl),
      figure_(Armature::create(fish)),
      menu_(make<Button>("Btn_Out.png")),
      entryTime_(since > 0 ? since : UtilManager::getServerNowTime()),
      goldPerDrop_(player()->getFishProduct(fish, bookLevel(fish))),
      toRemove_(bookLevel(fish) < 1) {
  setName(fish);
  setVisible(!toRemove_);
  if (fish.find("Boss") != fish.npos) size_ = kBossScale;
  figure_->setScale(size_);
  add(figure_);
  menu_->setVisible(false);
  add(menu_, 1, -1, "REMOVEMENU");
  onPress(
      menu_, [this](Widget*) { removeFishData(); }, kNetPress);
  schedule("schSpitMoney", 1, [this](float) { schSpitMoney(); });
}

Rect CatchFish::body() const { return Rect::around(position(), figure_->size()); }

bool CatchFish::jets() const { return name() == "Special_Squid" || name() == "Special_Octopus"; }

// --- its gold

void CatchFish::schSpitMoney() {
  if (toRemove_) return removeFishData();
  // More than one when the device has slept meanwhile.
  const int64_t periods = (UtilManager::getServerNowTime() - entryTime_) / kBowlFishInterval;
  if (periods < 1) return;
  entryTime_ += periods * kBowlFishInterval;
  owner_->actDropMoney(position(), periods * goldPerDrop_);
}

void CatchFish::removeFishData() {
  sounds()->playSoundEffect(Sound::FishTakenOut);
  owner_->removeFishObject(this);
  removeFromParent();
}

// --- swimming

// They are drawn looking to the left.
void CatchFish::turnTo(Vec2 target) { setScaleX(target.x > x() ? -1 : 1); }

void CatchFish::moveAround() {
  if (jets()) return squidMove({});
  figure_->play(swimming(name()), Armature::Loop::Yes);
  const int pace = chance(kSprintChance) ? kSprint : swimmingPace(kWanderPace);
  const Vec2 here = position();
  const float side = chance(50) ? -1 : 1;
  Vec2 target{here.x + side * between(300, 500), 0};
  target.y = here.y + between(-50, 50);
  target = {ashore(target.x, here.x, kRight), ashore(target.y, here.y, kTop)};
  turnTo(target);

  const double time = here.distance(target) / pace;
  const auto next = [this] { moveAround(); };
  const int how = Random::range(0, 5);
  if (how >= 4) {
    run(sequence({delay(time / 2), call(next)}));
  } else {
    run(sequence(
        {how >= 2 ? moveTo(time, target) : swimInBow(time, here, target), delay(time / 4), call(next)}));
  }
}

void CatchFish::moveToPos(Vec2 target) {
  stopActions();
  if (jets()) return squidMove(target);
  figure_->play(swimming(name()), Armature::Loop::Yes);
  const int pace = swimmingPace(kFoodPace);
  target.x += between(-20, 20);
  target.y += between(-20, 20);
  turnTo(target);
  const Vec2 here = position();
  const double time = here.distance(target) / pace;
  run(sequence({Random::range(0, 5) >= 2 ? moveTo(time, target) : swimInBow(time, here, target),
                call([this] { moveAround(); })}));
}

// Jets up and towards the target; without one (x 0) to either side.
void CatchFish::squidMove(Vec2 target) {
  figure_->play("Animation_Move_Aquarium", Armature::Loop::Yes);
  const Vec2 here = position();
  const float way = between(50, 150);
  double time = Random::real(0.25f, 1);
  Vec2 end{target.x, here.y + way};
  if (target.x == 0) {
    end.x = here.x + (chance(50) ? -way : way);
  } else {
    if (std::abs(target.x - here.x) < kNearFood) return squidDown();
    time = here.distance(target) / 200;
  }
  if (end.y >= kTop) return squidDown();
  if (end.x >= kRight)
    end.x = here.x - way;
  else if (end.x < kShore)
    end.x = here.x + way;
  setRotation(end.x > here.x ? kJetDegrees : -kJetDegrees);
  run(sequence({moveTo(time, end), call([this] { squidDown(); })}));
}

void CatchFish::squidDown() {
  figure_->play("Animation_Basic_Aquarium", Armature::Loop::Yes);
  setRotation(0);
  const Vec2 end{x(), y() - between(100, 150)};
  if (end.y < kShore) return squidMove({});
  run(sequence({moveTo(Random::real(1, 1.5f), end), call([this] { squidMove({}); })}));
}

// --- touched

void CatchFish::fishPause() {
  if (toRemove_) return removeFishData();
  paused_ = true;
  stopActions();
  run(sequence({delay(kWait), call([this] { fishResume(); })}));
  // Above it, but below the counters.
  const float above = figure_->size().height * (size_ < 1 ? 0.5f : 1);
  menu_->setPosition(0, std::min(above, kHighestNet - y()));
  menu_->setVisible(true);
}

void CatchFish::fishResume() {
  if (toRemove_) return removeFishData();
  if (!paused_) return;
  paused_ = false;
  stopActions();  // it may have been fed meanwhile
  menu_->setVisible(false);
  moveAround();
}

}  // namespace game
