/*
 * Shows a picture and a bar, and does the loading in pieces between the bar's steps. A Goal
 * carries the pictures to read and the function that builds the next scene, so stage and world
 * boss share one path. The timer calls fill(), which loads sheet and sounds once above 10 percent,
 * reads one picture a step, and at 100 reads the rest before it changes scene.
 */
#include "game/hub/LoadingScene.h"

#include "engine/Director.h"
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/stage/PlayScene.h"
#include "game/stage/StagePictures.h"
#include "game/sync/DataManager.h"
#include "game/ui/Effects.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

constexpr double kTick = 0.1;
constexpr float kSpeed = 20;
constexpr float kLoadsFrom = 10;  // percent
constexpr float kPictureScale = 1.11f;

}  // namespace

Ptr<Scene> LoadingScene::createScene(int map, StageMode mode) {
  const char* picture = chance(50) ? "UI/LoadingImage/loading_dog.png" : "UI/LoadingImage/loading_cat.png";
  // Only called once the bar is full, so the boat's trip isn't stopped before then.
  auto stage = [=] {
    data()->stopTileMoving();
    return PlayScene::createScene(map, mode);
  };
  return make<Scene>(make<LoadingScene>(Goal{picture, kPictureScale, stagePictures(map, mode), stage}));
}

Ptr<Scene> LoadingScene::createWorldBossScene() {
  return make<Scene>(make<LoadingScene>(
      Goal{"UI/LoadingImage/loading_worldboss.png", 1, fightPictures(), &WorldBossScene::createScene}));
}

LoadingScene::LoadingScene(Goal goal) : goal_(std::move(goal)) {
  Ptr<Sprite> picture = Sprite::create(goal_.picture);
  picture->setPosition(kCentre);
  picture->setScale(goal_.scale);
  add(picture);
  layout_ = add(centredLayout("Csb/LoadingScene.csb"), 99);
  sounds()->stopAllEffects();
  sounds()->stopAllBgms();
  fill(0);
  // A tick of 0.1 seconds adds 4 to 10 percent, so the bar needs roughly 1 to 2.5 seconds.
  schedule("update", kTick, [this](float elapsed) { fill(elapsed * kSpeed * Random::range(2, 5)); });
}

void LoadingScene::fill(float percent) {
  progress_ += percent;
  fillLoadingBar(layout_, progress_);
  if (progress_ > kLoadsFrom && !loaded_) LoadingArmatureData();
  // One at a time, so that the bar keeps moving.
  if (loaded_) readPicture();
  if (progress_ < 100) return;
  while (!goal_.pictures.empty()) readPicture();
  // Stopped first, so that no further tick can build the next scene twice.
  unschedule("update");
  Director::get().replace(goal_.scene());
}

void LoadingScene::LoadingArmatureData() {
  loaded_ = true;
  sheets_ = HeldSheets({"UI/PlayScene0.plist"});
  sounds()->preLoadEffect_Play();
  // Runs before the first readPicture(), so it can't drop a picture warmed for the next scene.
  Textures::forgetUnused();  // the hub's are no longer needed
}

void LoadingScene::readPicture() {
  if (goal_.pictures.empty()) return;
  Textures::warm(goal_.pictures.back());
  goal_.pictures.pop_back();
}

}  // namespace game
