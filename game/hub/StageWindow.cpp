#include "game/hub/StageWindow.h"

#include <algorithm>

#include "engine/Animation.h"

namespace game {

namespace {

constexpr float kLane = 80, kWidest = 92, kEdge = 12;  // points
constexpr float kLaneShare = 0.8f;                     // of a lane: fins reach further than the fish
constexpr float kBossShare = 0.74f;                    // of the water's width and height
constexpr float kSlowest = 16, kFaster = 5;  // points a second, and how much more each next one makes of it
constexpr float kFirstPlaces[] = {0.62f, 0.3f, 0.76f, 0.44f, 0.22f, 0.58f};  // of the water's width

struct Swimmer {
  Ptr<Armature> figure;
  float way;  // points a second; they are drawn looking to the left
};

Ptr<Armature> addFish(Node* water, const std::string& name, Size room) {
  Ptr<Armature> fish = Armature::create(name);
  fish->setScale(std::min({1.0f, room.width / fish->size().width, room.height / fish->size().height}));
  fish->play("Animation_Move", Armature::Loop::Yes);
  water->add(fish);
  return fish;
}

void swim(std::vector<Swimmer>& swimmers, float width, float seconds) {
  for (Swimmer& one : swimmers) {
    Armature* fish = one.figure;
    fish->setX(fish->x() + one.way * seconds);
    const float outside = fish->size().width / 2;
    if (one.way < 0 ? fish->x() > -outside : fish->x() < width + outside) continue;
    one.way = -one.way;
    fish->setScaleX(-fish->scaleX());
  }
}

}  // namespace

void swimIn(Node* water, const std::vector<std::string>& fish, bool boss) {
  const Size size = water->size();
  if (fish.empty()) return;
  if (boss) {
    Ptr<Armature> king = addFish(water, fish.front(), {size.width * kBossShare, size.height * kBossShare});
    king->setPosition(size.width / 2, size.height / 2 - 3);
    king->run(forever(sequence({moveBy(1.4, {0, 6}), moveBy(1.4, {0, -6})})));
    return;
  }
  const size_t lanes =
      std::clamp<size_t>(static_cast<size_t>(size.height / kLane), 1, std::size(kFirstPlaces));
  const size_t count = std::min(lanes, fish.size());
  std::vector<Swimmer> swimmers;
  for (size_t i = 0; i < count; ++i) {
    const float number = static_cast<float>(i);
    const float lane = (size.height - 2 * kEdge) / static_cast<float>(count);
    Ptr<Armature> one = addFish(water, fish[i], {kWidest, lane * kLaneShare});
    one->setPosition(size.width * kFirstPlaces[i], size.height - kEdge - lane * (number + 0.5f));
    const bool right = i % 2 == 1;
    if (right) one->setScaleX(-one->scaleX());
    swimmers.push_back({one, (right ? 1 : -1) * (kSlowest + kFaster * number)});
  }
  water->schedule("swim", 0, [swimmers = std::move(swimmers), width = size.width](float seconds) mutable {
    swim(swimmers, width, seconds);
  });
}

}  // namespace game
