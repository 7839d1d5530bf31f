#pragma once

#include <functional>

#include "engine/Driver.h"

namespace game {
class PlayScene;
}

namespace phone {

// Plays the lessons as a new player does: touches what the finger shows, reads what is said, and fishes when
// the water is free.
class Pupil {
 public:
  explicit Pupil(engine::Driver& driver) : driver_(driver) {}

  void play(int touches);
  // Until that step of the lessons has come, 0 after the last. False when nothing goes on any more.
  bool playTo(int step);
  // Until a stage has shown what it has to, and she may fish. False when it doesn't let her.
  bool playToTheWater();

  // Called whenever she is about to touch what she is shown or told.
  std::function<void()> look = [] {};

 private:
  void touch();
  void fish(game::PlayScene* stage);
  engine::Driver& driver_;
};

}  // namespace phone
