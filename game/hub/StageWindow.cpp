/*
 * Places fish pictures in a node, scaled to fit. A boss stands alone in the middle; other fish get
 * one horizontal lane each, from the top down, at staggered widths.
 */
#include "game/hub/StageWindow.h"

#include <algorithm>

#include "engine/Animation.h"

namespace game {

namespace {

constexpr float kLane = 80, kWidest = 92, kEdge = 12;  // points
constexpr float kLaneShare = 0.8f;                     // of a lane: fins reach further than the fish
constexpr float kBossShare = 0.74f;                    // of the water's width and height
constexpr float kPlaces[] = {0.62f, 0.3f, 0.76f, 0.44f, 0.22f, 0.58f};  // of the water's width

// The smallest ratio wins, so a fish keeps its proportions; the 1 keeps small ones from being
// enlarged.
Armature* addFish(Node* water, const std::string& name, Size room) {
  Armature* fish = water->add(Armature::create(name));
  fish->setScale(std::min({1.0f, room.width / fish->size().width, room.height / fish->size().height}));
  return fish;
}

}  // namespace

void showFish(Node* water, const std::vector<std::string>& fish, bool boss) {
  const Size size = water->size();
  if (fish.empty()) return;
  if (boss) {
    Armature* king = addFish(water, fish.front(), {size.width * kBossShare, size.height * kBossShare});
    king->setPosition(size.width / 2, size.height / 2);
    return;
  }
  // At least one lane, at most one for each entry of kPlaces, which is indexed by lane below.
  const size_t lanes = std::clamp<size_t>(static_cast<size_t>(size.height / kLane), 1, std::size(kPlaces));
  const size_t count = std::min(lanes, fish.size());
  for (size_t i = 0; i < count; ++i) {
    const float lane = (size.height - 2 * kEdge) / static_cast<float>(count);
    Armature* one = addFish(water, fish[i], {kWidest, lane * kLaneShare});
    // With a height of 264 and three fish, a lane is 80 high and the centres lie at 212, 132 and
    // 52.
    one->setPosition(size.width * kPlaces[i], size.height - kEdge - lane * (static_cast<float>(i) + 0.5f));
    if (i % 2 == 1) one->setScaleX(-one->scaleX());
  }
}

}  // namespace game
