/*
 * Sends a fish across the canvas again and again, each time at a new speed and height. The node
 * does the travelling, while the figure inside it keeps a fixed offset and is mirrored.
 */
#include "game/hub/AniFish.h"

#include <limits>

#include "engine/Random.h"
#include "game/aquarium/Swimming.h"

namespace game {

namespace {

constexpr int kSide = 100;  // turns that far outside, and begins that far inside
constexpr int kHeights = 40;
constexpr int kSlowest = 100, kSpeeds = 200;  // points a second
constexpr Vec2 kLane{0, 92};                  // where the water is open, above the lobby's menu

float height() { return static_cast<float>(Random::range(-kHeights, kHeights)); }

int speed() {
  const int drawn = Random::range(0, std::numeric_limits<int>::max()) % kSpeeds;
  // Draws from 100 up are kept. A lower one is replaced: 30 gives 100 plus a remainder of 70, and
  // 99 a remainder of 1, so the divisor is never 0.
  return drawn >= kSlowest ? drawn : kSlowest + Random::plain() % (kSlowest - drawn);
}

}  // namespace

AniFish::AniFish(const std::string& fish) : fish_(fish), figure_(Armature::create(fish)) {
  figure_->setPosition(kLane);
  add(figure_);
}

void AniFish::startAutoPlayLayer() {
  const int x = Random::range(kSide, static_cast<int>(kCanvas.width) - kSide);
  setPosition(static_cast<float>(x), height());
  moveAroundAutoPlayScne();
}

void AniFish::moveAroundAutoPlayScne() {
  figure_->play(swimming(fish_));
  const auto pace = static_cast<float>(speed());
  // Having left on one side, the fish is in that half and so heads for the other.
  const bool toRight = x() < kCentre.x;
  const Vec2 target{toRight ? kCanvas.width + kSide : -static_cast<float>(kSide), height()};
  figure_->setScaleX(toRight ? -1 : 1);

  const double seconds = position().distance(target) / pace;
  run(sequence({Random::range(0, 2) == 0 ? moveTo(seconds, target) : swimInBow(seconds, position(), target),
                call([this] { moveAroundAutoPlayScne(); })}));
}

}  // namespace game
