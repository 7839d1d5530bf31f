#pragma once

#include "game/core/Screen.h"

namespace game {

class MasterScene;

// A panel for those who work on the game: balances, lands and collections change at a touch. Only the
// launcher's option opens it. What it changed of the player's record is sent when it closes; the rest lives
// until something else saves it.
class TestLayer : public Screen {
 public:
  explicit TestLayer(MasterScene* hub);
  void close() override;

 private:
  void requesetReset();

  MasterScene* hub_;
};

}  // namespace game
