// The bar, what is read while it fills, and the touch that leads into the game.
#include "engine/Director.h"
#include "engine/Random.h"
#include "game/character/CharacterScene.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/LoadingScene.h"
#include "game/hub/MasterScene.h"
#include "game/hub/SplashScreen.h"
#include "game/player/UserData.h"
#include "game/story/Lessons.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr int kBarZ = 2, kSlowest = 2, kFastest = 5;  // percent in a tenth of a second
constexpr double kBlink = 1.2;

// Read as soon as the bar has passed `above`.
struct Load {
  float above;
  void (*load)();
};
constexpr Load kLoads[] = {
    {30,
     [] {
       artwork()->addCostumePlist();
       artwork()->addMainPlist();
       artwork()->addEffectSpineAtlas();
     }},
    {40,
     [] {
       sounds()->preLoadBGM();
       sounds()->preLoadEffect_Main();
     }},
    {50,
     [] {
       artwork()->addNoramlArmature(true);
       artwork()->addPetArmature(true);
       artwork()->addPlayerSpineAtlas();
     }},
    {60,
     [] {
       artwork()->addRareArmature(true);
       artwork()->addSpecialArmature(true);
     }},
    {70,
     [] {
       artwork()->addTrashArmature(true);
       artwork()->addBossArmature(true);
       artwork()->addEffectArmature(true);
     }},
};
constexpr int kLoadCount = std::size(kLoads);

// Lessons on the water lead straight to their stage.
Ptr<Scene> firstScene() {
  const Lesson& lesson = resumeLessons();
  if (lesson.begins != Lesson::Stage) return MasterScene::createScene();
  data()->changeMap(kFirstMap);
  if (ObjMapData* sea = player()->dataMap.getMapPage(kFirstMap)) sea->map_pos = lesson.place;
  player()->dataPlayer.trip.path = {lesson.place};
  return LoadingScene::createScene(1, lesson.mode);
}

}  // namespace

void SplashScreen::initLoading() {
  loading_ = add(centredLayout("Csb/LoadingScene.csb"), kBarZ);
  progress_ = 0;
  showProgress();
  requestCurrentServer();
}

void SplashScreen::showProgress() {
  fillLoadingBar(loading_, progress_);
  loading_->find<Text>("Text_Loading")
      ->setText(text("T_Sl_Loading") + UtilManager::FloatToString(progress_) + "%");
}

void SplashScreen::schLoading(float elapsed) {
  progress_ += elapsed * 10 * static_cast<float>(Random::range(kSlowest, kFastest));
  showProgress();
  if (progress_ >= 100) {
    unschedule("schLoading");
    for (int stage = 0; stage < kLoadCount; ++stage) load(stage);
    return setTouchToStart();
  }
  // One at a time, so that the bar keeps moving.
  for (int stage = kLoadCount - 1; stage >= 0; --stage) {
    if (progress_ <= kLoads[stage].above || (loaded_ & 1u << stage)) continue;
    return load(stage);
  }
}

void SplashScreen::load(int stage) {
  if (loaded_ & 1u << stage) return;
  loaded_ |= 1u << stage;
  kLoads[stage].load();
  // A new player has no sea yet.
  if (stage == kLoadCount - 1 && !isNewPlayer_) maps()->getMapData();
}

void SplashScreen::setTouchToStart() {
  Ptr<Panel> area = make<Panel>();
  area->setSize(kCanvas);
  area->setTouchEnabled(true);
  area->onTouch(weakly(this, [this](Widget*, TouchPhase phase) {
    if (phase == TouchPhase::Ended) start();
  }));
  root()->find("Bg_Title_1")->add(area, 0, -1, "Button_Start");

  Node* words = root()->find("Text_Start");
  words->setVisible(true);
  words->run(forever(blink(kBlink, 1)));
  loading_->setVisible(false);
  // Who lets it wait isn't playing yet: no boost runs down here.
  schedule("wait", 1, [](float) { player()->resetGameTime(); });
}

void SplashScreen::start() {
  if (std::exchange(leaving_, true)) return;
  phone()->setRegisterUserId();
  // Tables that were of no use have stopped the saves.
  data()->RequestStopFlag = false;
  Director::get().replace(isNewPlayer_ ? CharacterScene::createScene() : firstScene());
}

}  // namespace game
