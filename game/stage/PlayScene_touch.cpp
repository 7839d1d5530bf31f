// What hinders the finger, the buttons, and the ways out.
#include <cmath>

#include "engine/Director.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/RunPrice.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr float kBitten = 0.5f;  // how far the angler walks with a bat on his back
constexpr float kChip = 0.2f, kIceReach = 100;
constexpr float kOnlyButtonY = 272;

}  // namespace

bool PlayScene::isSteerable() const { return FishingScene::isSteerable() && freeze_ <= 0 && !shocked_; }

std::vector<Ptr<FishObject>> PlayScene::bats() const {
  std::vector<Ptr<FishObject>> all;
  for (const Ptr<FishObject>& fish : fishes_)
    if (fish->isBatAttached()) all.push_back(fish);
  return all;
}

float PlayScene::agility() const { return bats().empty() ? 1 : kBitten; }

// A bat lets go when it is shaken to and fro.
void PlayScene::walked(bool right) {
  for (const Ptr<FishObject>& bat : bats())
    if ((bat->shakesLeft() % 2 != 0) == right) bat->decreaseVampCount();
}

void PlayScene::pull() {
  if (!hook_->checkCollision()) breakCombo();
  // What was caught may have shocked the angler. A duel holds the cast, which flies on afterwards.
  if (shocked_) return;
  angler_->pullPole();
  hook_->hookMoveAction();
}

// Taps on a frozen angler free him sooner.
bool PlayScene::tookTap(Vec2 finger) {
  if (freeze_ <= kChip) return false;
  Vec2 away = finger - angler_->position();
  if (std::abs(away.x) >= kIceReach || std::abs(away.y) >= kIceReach) return true;
  freeze_ -= kChip;
  showThaw(finger, 0.5f);
  return true;
}

// --- buttons

void PlayScene::setButtonEvent() {
  buttons(this, layout_,
          {{"Panel_UI/Button_Option", [this] { showOption(true); }},
           {"Panel_UI/Btn_Skill", &PlayScene::useNet},
           {"Panel_UI/Btn_Skill_Pet", &PlayScene::specialPet},
           {"Panel_Pause/Button_Continue", [this] { showOption(false); }},
           {"Panel_Pause/Button_Exit", [this] { exitGame(false); }},
           {"Panel_AutoGo/Button_Info", [this] { showBubble(panel("Panel_AutoGo_Info"), kToReadSentences); }},
           {"Panel_Result/Button_OK", [this] { exitGame(false); }},
           {"Panel_Result/Button_Restart", &PlayScene::checkGameReStart}});
  onPress(panel("Panel_AutoGo"), [this](Widget*) { askToStopAutoGame(); }, {1, 1, Sound::None});

  if (data()->getTutorial() > 0) {
    pausePanel_->find("Button_Exit")->setVisible(false);
    pausePanel_->find("Button_Continue")->setY(kOnlyButtonY);
  }
}

void PlayScene::onBackKey() {
  if (data()->getTutorial() == 0 && !isDuel() && isRunning()) showOption(!pausePanel_->visible());
}

// The water stands still in a duel, and has to until its end.
void PlayScene::enterBackground() {
  if (!isDuel()) showOption(true);
}

void PlayScene::askToStopAutoGame() {
  if (!isRunning() && !panel("Panel_Result")->visible()) return;
  unschedule("restartAutoGame");
  panel("Panel_AutoGo")->setVisible(false);
  gamePause();
  ask(bind(this, &PlayScene::cancelStopAutoGame), bind(this, &PlayScene::stopAutoGame), text("T_Py_APopup"),
      PopUpUI::YesNo);
}

// --- ways out

void PlayScene::exitGame(bool keepAutoPlay) {
  if (std::exchange(exiting_, true)) return;
  if (!keepAutoPlay && autoGame_) hubMemory()->AutoPlayEnabled = false;
  if (isTovelSpot() && achievements()->isUntold("Tovel_Clear"))
    hubMemory()->PendingStoryQueue.push_back("Tovel_Clear");
  sounds()->resumeSound();
  sounds()->stopAllEffects();
  sounds()->uncacheEffect_Play();
  SkeletonCache::files().clear();
  Application::CurrentPlayScene.leave(this);
  Director::get().replace(MasterScene::createScene());
}

// The next run is a new scene.
void PlayScene::restart() {
  if (std::exchange(exiting_, true)) return;
  sounds()->resumeSound();
  sounds()->stopAllEffects();
  Director::get().replace(createScene(map_ == 0 ? player()->getMap() : map_, nextMode()));
}

FishingScene::Price PlayScene::priceAgain() const {
  return heartPays(nextMode()) ? Price{true, 1} : Price{false, kRunDia};
}

void PlayScene::GoToDia() {
  hubMemory()->OpenShopOnHub = true;
  exitGame(false);
}

}  // namespace game
