#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;

// The theatre of the lobby: lessons and stories that the player has seen can be watched again. It stays open
// below them.
class StorySelectLayer : public Screen {
 public:
  explicit StorySelectLayer(MainScene* lobby);

 private:
  void initCell(Widget* cell, const std::string& name);
  void watch(const std::string& name);

  MasterScene* hub_;
};

}  // namespace game
