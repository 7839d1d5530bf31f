#pragma once

#include "engine/Widget.h"
#include "game/core/Game.h"
#include "game/stage/StageMode.h"

namespace game {

// The way from the hub into a stage or the fight with the kraken: loads its pictures and sounds while a bar
// fills.
class LoadingScene : public Layer {
 public:
  static Ptr<Scene> createScene(int map, StageMode mode);
  static Ptr<Scene> createWorldBossScene();

  // Where it leads.
  struct Goal {
    const char* picture;  // to look at meanwhile
    float scale;
    std::vector<std::string> pictures;  // to be read before
    std::function<Ptr<Scene>()> scene;
  };
  explicit LoadingScene(Goal goal);

 private:
  void fill(float percent);
  void LoadingArmatureData();
  void readPicture();

  Goal goal_;
  Ptr<Widget> layout_;
  HeldSheets sheets_;  // until the stage holds them itself
  float progress_ = 0;
  bool loaded_ = false;
};

}  // namespace game
