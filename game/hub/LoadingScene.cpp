#include "game/hub/LoadingScene.h"

#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Effects.h"
#include "game/core/SoundManager.h"
#include "game/core/UtilManager.h"
#include "game/stage/StagePictures.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr double kTick = 0.1;
constexpr float kSpeed = 20;
constexpr float kLoadsFrom = 10;  // percent
constexpr float kPictureScale = 1.11f;

}  // namespace

Ptr<Scene> LoadingScene::createScene(int map, StageMode mode) {
  Ptr<Scene> scene = make<Scene>();
  scene->add(make<LoadingScene>(map, mode));
  return scene;
}

LoadingScene::LoadingScene(int map, StageMode mode) : map_(map), mode_(mode) {
  bool dog = UtilManager::isCalculateProbability(50);
  Ptr<Sprite> picture =
      Sprite::create(dog ? "UI/LoadingImage/loading_dog.png" : "UI/LoadingImage/loading_cat.png");
  picture->setPosition(kCentre);
  picture->setScale(kPictureScale);
  add(picture);
  layout_ = centredLayout("Csb/LoadingScene.csb");
  add(layout_, 99);
  sounds()->stopAllEffects();
  sounds()->stopAllBgms();
  fill(0);
  schedule("update", kTick, [this](float elapsed) { fill(elapsed); });
}

void LoadingScene::fill(float elapsed) {
  progress_ += elapsed * kSpeed * Random::range(2, 5);
  layout_->find<Text>("Text_Loading")->setText(format(text("T_Sl_Loading"), progress_));
  fillLoadingBar(layout_, progress_);
  if (progress_ > kLoadsFrom && !loaded_) LoadingArmatureData();
  // One at a time, so that the bar keeps moving.
  if (loaded_) readPicture();
  if (progress_ < 100) return;
  while (!pictures_.empty()) readPicture();
  unschedule("update");
  data()->stopTileMoving();
  Director::get().replace(PlayScene::createScene(map_, mode_));
}

void LoadingScene::LoadingArmatureData() {
  loaded_ = true;
  sheets_ = HeldSheets({"UI/PlayScene0.plist"});
  sounds()->preLoadEffect_Play();
  Textures::forgetUnused();  // the hub's are no longer needed
  pictures_ = stagePictures(map_, mode_);
}

void LoadingScene::readPicture() {
  if (pictures_.empty()) return;
  Textures::warm(pictures_.back());
  pictures_.pop_back();
}

}  // namespace game
