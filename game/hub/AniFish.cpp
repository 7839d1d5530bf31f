#include "game/hub/AniFish.h"

#include <limits>

#include "engine/Director.h"
#include "engine/Random.h"
#include "game/aquarium/Swimming.h"

namespace game {

namespace {

constexpr int kSide = 100;  // turns that far outside, and begins that far inside
constexpr int kHeights = 40;
constexpr int kSlowest = 100, kSpeeds = 200;  // points a second
// Where the water is open, above the lobby's menu, and how things look that far down.
constexpr Vec2 kLane{0, 92};
constexpr float kDeepScale = 0.75f;
constexpr Color kDeep{150, 205, 235};
constexpr int kDeepOpacity = 215;

float height() { return static_cast<float>(Random::range(-kHeights, kHeights)); }

int speed() {
  const int drawn = Random::range(0, std::numeric_limits<int>::max()) % kSpeeds;
  return drawn >= kSlowest ? drawn : kSlowest + Random::plain() % (kSlowest - drawn);
}

}  // namespace

AniFish::AniFish(const std::string& fish) : fish_(fish), figure_(Armature::create(fish)) {
  figure_->setPosition(kLane);
  figure_->setScale(kDeepScale);
  figure_->setColor(kDeep);
  figure_->setOpacity(kDeepOpacity);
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
  const bool toRight = x() < kCentre.x;
  const Vec2 target{toRight ? kCanvas.width + kSide : -static_cast<float>(kSide), height()};
  figure_->setScaleX(toRight ? -kDeepScale : kDeepScale);

  const double seconds = position().distance(target) / pace;
  run(sequence({Random::range(0, 2) == 0 ? moveTo(seconds, target) : swimInBow(seconds, position(), target),
                call([this] { moveAroundAutoPlayScne(); })}));
}

}  // namespace game
