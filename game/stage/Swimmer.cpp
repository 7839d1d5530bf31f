#include "game/stage/Swimmer.h"

#include "engine/Random.h"

namespace game {

namespace {

constexpr int kSlowest = 75;
constexpr double kCatchableAgain = 1, kInListStill = 0.25;

}  // namespace

void Swimmer::change(State state) {
  state_ = state;
  stopActions();
}

// A slow draw is drawn again, but is meant to stay rather slow, from 75 to 149. So a bomb may even pass its
// limit.
int Swimmer::drawSpeed(int limit) {
  const int speed = Random::plain() % limit;
  return speed < kSlowest ? kSlowest + Random::plain() % (kSlowest - speed) : speed;
}

void Swimmer::slipOff() {
  catchable_ = false;
  once("resetCatchable", kCatchableAgain, [this](float) { catchable_ = true; });
}

Vec2 Swimmer::placeAside() const {
  auto eitherWay = [](int way) { return static_cast<float>(Random::plain() % 2 == 0 ? way : -way); };
  const int up = Random::plain() % 100, across = Random::plain() % 150 + 100;
  return position() + Vec2{eitherWay(across), eitherWay(up)};
}

void Swimmer::dartTo(Vec2 place) {
  const double speed = Random::plain() % 300 + 150;
  run(sequence({moveTo(position().distance(place) / speed, place), call([this] { moveToDestination(); })}));
}

void Swimmer::removeProcess() {
  change(State::Gone);
  setVisible(false);
  unscheduleAll();
  run(sequence({delay(kInListStill), call([this] { leaveList(); }), delay(kInListStill), removeSelf()}));
}

}  // namespace game
