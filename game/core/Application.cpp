/*
 * Gathers the scenes that have entered their slots, in the order hub, stage, fight; empty slots
 * are left out.
 */
#include "game/core/Application.h"

namespace game {

std::vector<RunningScene*> Application::running() {
  std::vector<RunningScene*> scenes;
  for (RunningScene* scene :
       {CurrentMasterScene.running(), CurrentPlayScene.running(), CurrentWorldBossScene.running()})
    if (scene) scenes.push_back(scene);
  return scenes;
}

}  // namespace game
