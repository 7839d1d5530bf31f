// The finger on the water, the buttons, and the ways out.
#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Buttons.h"
#include "game/core/Effects.h"
#include "game/core/UtilManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/stage/BossLayer.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/StageSounds.h"
#include "game/stage/VRope.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr float kFollow = 1.2f;      // the angler and the hook go further than the finger
constexpr float kBitten = 0.5f;      // and only half as far with a bat on the back
constexpr float kTurnFrom = 3;       // points before he turns round
constexpr int64_t kTapMillis = 149;  // a touch that short pulls the rod
constexpr float kHookLow = 10, kHookHigh = 335, kHookEdge = 10, kSteep = 10;
constexpr float kChip = 0.2f, kIceReach = 100;
constexpr double kInfoStays = 4.6;
constexpr float kOnlyButtonY = 286;

}  // namespace

void PlayScene::listen() {
  Ptr<TouchListener> finger = make<TouchListener>();
  finger->swallows = true;
  finger->began = [this](const Touch& touch) { return touchBegan(touch); };
  finger->moved = [this](const Touch& touch) { touchMoved(touch); };
  finger->ended = [this](const Touch& touch) { touchEnded(touch); };
  finger->cancelled = [this](const Touch& touch) { touchCancelled(touch); };
  setTouchListener(finger);
}

// One finger steers; others only tap.
bool PlayScene::touchBegan(const Touch& touch) {
  if (autoGame_) return false;
  touchTimes_[touch.id] = UtilManager::getServerCurrentMilliTime();
  if (dragging_) return true;
  dragging_ = true;
  dragger_ = touch.id;
  anglerStart_ = angler_->position();
  dragStart_ = lastTouch_ = touch.position;
  return true;
}

void PlayScene::touchMoved(const Touch& touch) {
  if (autoGame_ || freeze_ > 0 || shocked_ || paused_ || angler_->isDead()) return;
  if (!dragging_ || touch.id != dragger_ || !dragEnabled_) return;
  dragAngler(touch.position);
  dragHook(touch.position);
  line_->resetWithPoints(angler_->getPolePoint(), hook_->tip());
  line_->updateSprites();
  lastTouch_ = touch.position;
}

void PlayScene::turnAngler(bool right) {
  if (angler_->facingRight() == right) return;
  angler_->turn(right);
  angler_->setMoving(true);
  hook_->setScaleX(right ? -1 : 1);
}

void PlayScene::dragAngler(Vec2 finger) {
  std::vector<Ptr<FishObject>> bats;
  for (const Ptr<FishObject>& fish : fishes_)
    if (fish->isBatAttached()) bats.push_back(fish);
  float way = (finger.x - dragStart_.x) * kFollow * (bats.empty() ? 1 : kBitten);
  float target = anglerStart_.x + way;
  if (std::abs(target - angler_->x()) > kTurnFrom) {
    bool right = target > angler_->x();
    turnAngler(right);
    // A bat lets go when it is shaken to and fro.
    for (const Ptr<FishObject>& bat : bats)
      if ((bat->bitesLeft() % 2 != 0) == right) bat->decreaseVampCount();
  }
  float margin = angler_->width() / 4;
  angler_->setX(std::clamp(target, margin, kCanvas.width - margin));
}

void PlayScene::dragHook(Vec2 finger) {
  Vec2 way = finger - lastTouch_;
  if (hook_->isFlying()) {
    // The flight is steered until the hook has passed the rod.
    float ahead = (angler_->getPolePoint().x - hook_->x()) * (angler_->facingRight() ? 1 : -1);
    if (ahead >= 0) data()->HookDragDelta = way.x;
    return;
  }
  way = way * kFollow;
  float x = std::abs(way.y) > kSteep ? hook_->x() : hook_->x() + way.x;
  hook_->setPosition(std::clamp(x, kHookEdge, kCanvas.width - kHookEdge),
                     std::clamp(hook_->y() + way.y, kHookLow, kHookHigh));
}

void PlayScene::touchEnded(const Touch& touch) {
  if (autoGame_) return;
  const int64_t held = UtilManager::getServerCurrentMilliTime() - touchTimes_[touch.id];
  if (touch.id == dragger_) dragging_ = false;
  if (chipIce(touch.position)) return;
  if (shocked_ || paused_ || angler_->isDead()) return;
  if (held <= kTapMillis && pullEnabled_ && !hook_->isFlying()) pull();
  if (!dragging_) angler_->setMoving(false);
}

void PlayScene::touchCancelled(const Touch& touch) {
  if (autoGame_ || touch.id != dragger_) return;
  dragging_ = false;
  dragStart_ = touch.position;
  if (!angler_->isDead()) angler_->setMoving(false);
}

void PlayScene::pull() {
  if (!hook_->checkCollision()) breakCombo();
  // What was caught may have shocked him. A duel holds the cast, which flies on afterwards.
  if (shocked_) return;
  angler_->pullPole();
  hook_->hookMoveAction();
}

// Taps on a frozen angler free him sooner.
bool PlayScene::chipIce(Vec2 finger) {
  if (freeze_ <= kChip) return false;
  Vec2 away = finger - angler_->position();
  if (std::abs(away.x) >= kIceReach || std::abs(away.y) >= kIceReach) return true;
  freeze_ -= kChip;
  if (ice_) {
    ice_->stopActions();
    ice_->run(sequence({scaleTo(0.05, 1.3f), scaleTo(0.1, 1.2f)}));
  }
  showThaw(finger, 0.5f);
  return true;
}

// --- buttons

void PlayScene::setButtonEvent() {
  auto whileRunning = [this](void (PlayScene::*act)()) {
    return [this, act] {
      if (clockRunning_) (this->*act)();
    };
  };
  buttons(this, layout_,
          {{"Panel_UI/Button_Option", [this] { showOption(true); }},
           {"Panel_UI/Btn_Skill", whileRunning(&PlayScene::useNet)},
           {"Panel_UI/Btn_Skill_Pet", whileRunning(&PlayScene::specialPet)},
           {"Panel_Pause/Button_Continue", [this] { showOption(false); }},
           {"Panel_Pause/Button_Exit", [this] { exitGame(false); }},
           {"Panel_AutoGo/Button_Info", [this] { showBubble(panel("Panel_AutoGo_Info"), kInfoStays); }},
           {"Panel_Result/Button_OK", &PlayScene::leaveResult},
           {"Panel_Result/Button_Restart", &PlayScene::checkGameReStart}});
  onPress(panel("Panel_AutoGo"), [this](Widget*) { askToStopAutoGame(); }, {1, 1, kNoSound});

  const std::pair<const char*, const char*> kTexts[] = {
      {"Panel_Pause/Button_Continue/Text_Continue", "T_Py_Continue"},
      {"Panel_Pause/Button_Exit/Text_Exit", "T_Py_Exit"},
      {"Panel_AutoGo/Text_AutoGo", "T_Py_AGo"},
      {"Panel_AutoGo/Text_Cancel", "T_Py_ACancel"},
      {"Panel_AutoGo/Panel_AutoGo_Info/Text_Info", "T_Py_AInfo"}};
  for (const auto& [path, key] : kTexts)
    if (auto* label = dynamic_cast<Text*>(widgetAt(layout_, path))) label->setText(text(key));
  pausePanel_->setZ(100);
  widgetAt(layout_, "Panel_AutoGo/Panel_AutoGo_Info")->setVisible(false);
  if (data()->getTutorial() > 0) {
    pausePanel_->find("Button_Exit")->setVisible(false);
    pausePanel_->find("Button_Continue")->setY(kOnlyButtonY);
  }
  hud("Btn_Skill")->find<Text>("Text_SkillCount")->setText(std::to_string(player()->getItem("net")));
  hud("Btn_Skill")->setVisible(true);
  initPetButton();
  drawItemCooltime();
}

void PlayScene::showOption(bool show) {
  if (show == pausePanel_->visible() || (show && !clockRunning_)) return;
  pausePanel_->setVisible(show);
  show ? gamePause() : gameResume();
  show ? sounds()->pauseSound() : sounds()->resumeSound();
}

bool PlayScene::isDuel() const { return bossPanel_ && bossPanel_->visible(); }

void PlayScene::onBackKey() {
  if (data()->getTutorial() == 0 && !isDuel() && clockRunning_) showOption(!pausePanel_->visible());
}

// The water stands still in a duel, and has to until its end.
void PlayScene::enterBackground() {
  if (!isDuel()) showOption(true);
}

void PlayScene::ask(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message, int kind) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup(std::move(cancel), std::move(confirm), message, kind, false);
  popup->showOn(this, StageZ::Popup);
}

void PlayScene::askToStopAutoGame() {
  if (!clockRunning_ && !panel("Panel_Result")->visible()) return;
  unschedule("restartAutoGame");
  panel("Panel_AutoGo")->setVisible(false);
  gamePause();
  ask(bind(this, &PlayScene::cancelStopAutoGame), bind(this, &PlayScene::stopAutoGame), text("T_Py_APopup"),
      PopUpUI::YesNo);
}

// --- ways out

void PlayScene::exitGame(bool keepAutoPlay) {
  if (std::exchange(exiting_, true)) return;
  if (!keepAutoPlay && autoGame_) data()->AutoPlayEnabled = false;
  if (isTovelSpot() && AchManager::getInstance()->dataAchieve) {
    ObjAchieve* story = AchManager::getInstance()->dataAchieve->getStoryPage("Tovel_Clear");
    if (story && !story->isWatchStory()) data()->PendingStoryQueue.push_back("Tovel_Clear");
  }
  sounds()->resumeSound();
  sounds()->stopAllEffects();
  sounds()->uncacheEffect_Play();
  SkeletonCache::files().clear();
  Application::CurrentPlayScene.leave(this);
  Director::get().replace(MasterScene::createScene());
}

void PlayScene::leaveResult() { exitGame(false); }

// The next run is a new scene.
void PlayScene::restart() {
  if (std::exchange(exiting_, true)) return;
  sounds()->resumeSound();
  sounds()->stopAllEffects();
  Director::get().replace(createScene(map_ == 0 ? player()->getMap() : map_, nextMode()));
}

void PlayScene::checkGameReStart() {
  if (heartPays(nextMode() == StageMode::Boss)) return restart();
  if (player()->getDia() < kRunDia) return showShopPopup();
  ask({}, bind(this, &PlayScene::restart), format(text("T_GS_IsSpendDia"), kRunDia), PopUpUI::YesNo);
}

void PlayScene::showShopPopup() {
  ask({},
      weakly(this,
             [this] {
               data()->OpenShopOnHub = true;
               exitGame(false);
             }),
      text("P_NoDia"), PopUpUI::YesNo);
}

}  // namespace game
