#pragma once

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// A panel for those who work on the game: balances, lands and collections change at a touch. Only a build
// with the option DEVELOPER opens it. What it changed of the player's record is sent when it closes; the rest
// lives until something else saves it.
class TestLayer : public Screen {
 public:
  explicit TestLayer(MasterScene* hub);
  // Above all screens, and below what they ask.
  static void open(MasterScene* hub);
  void close() override;

 private:
  void askToReset();
  void requesetReset();

  MasterScene* hub_;
};

}  // namespace game
