#pragma once

#include "engine/Widget.h"
#include "game/core/Game.h"
#include "game/stage/PlayScene.h"

namespace game {

// The way from the hub into a stage: loads its pictures and sounds while a bar fills.
class LoadingScene : public Layer {
 public:
  static Ptr<Scene> createScene(int map, StageMode mode);
  LoadingScene(int map, StageMode mode);

 private:
  void fill(float elapsed);
  void LoadingArmatureData();
  void readPicture();

  int map_;
  StageMode mode_;
  Ptr<Widget> layout_;
  std::vector<std::string> pictures_;  // still to be read
  HeldSheets sheets_;                  // until the stage holds them itself
  float progress_ = 0;
  bool loaded_ = false;
};

}  // namespace game
