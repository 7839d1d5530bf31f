#pragma once

#include <string>

#include "engine/Driver.h"
#include "game/core/Application.h"
#include "game/stage/PlayScene.h"

namespace game {
class FishObject;
}

namespace phone {

// Fishes on the stage that runs, as a good player would.
class Angling {
 public:
  explicit Angling(engine::Driver& driver) : driver_(driver) {}

  static game::PlayScene* stage() { return game::Application::CurrentPlayScene; }
  static game::FishObject* anyFish();
  static bool inReach(const engine::Node* swimmer);
  // Beside the ship, on whose deck a catch has to fall. Everything that swims at the hook hangs on it then.
  void pullAt(const engine::Node* swimmer);
  // Catches until the gauge is full, then hooks the boss; false when he doesn't come or doesn't bite.
  bool hookBoss();

  // --- the duel
  bool turns() const { return driver_.shows("Image_Reel"); }
  bool clockwise() const;
  void turnReel(bool right);  // half a circle
  void winDuel();

  // A boss stage from its beginning to its result: what all that the player owns comes to on the water.
  struct Run {
    float health = 0, blow = 0;  // what one blow takes from the boss
    std::string gold;
  };
  Run beatBoss();

 private:
  engine::Driver& driver_;
};

}  // namespace phone
