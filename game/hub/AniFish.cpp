#include "game/hub/AniFish.h"

#include <limits>

#include "engine/Director.h"
#include "engine/Random.h"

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

// These crawl in a stage and swim only for their looks.
const char* swimming(const std::string& fish) {
  for (const char* crawler : {"Special_Villain", "Special_Octopus", "Special_Blowfish", "Special_Squid"})
    if (fish == crawler) return "Animation_Move_Aquarium";
  return "Animation_Move";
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

  const Vec2 way = target - position();
  const double seconds = way.length() / pace;
  Ptr<Action> swim;
  if (Random::range(0, 2) == 0) {
    swim = moveTo(seconds, target);
  } else {
    const float bow = way.x / 10 * static_cast<float>(Random::unit() * 2 - 1);
    swim = bezierTo(seconds, position(), position() + way * 0.5f + Vec2{0, bow}, target);
  }
  run(sequence({swim, call([this] { moveAroundAutoPlayScne(); })}));
}

}  // namespace game
