#pragma once

#include <string>

#include "game/story/ScriptPlayer.h"

namespace game {

// Tells a story once, with the music of its places, and lets it change the game where it says so. Shown again
// from the menu it changes nothing.
class StoryLayer : public ScriptPlayer {
 public:
  StoryLayer(ScriptHost host, std::string name, bool replay = false);
  void close() override;

 private:
  void begin() override;
  void perform(int id) override;
  void hear(Music music) override;
  void giveMedal();

  const std::string name_;
};

}  // namespace game
