// What the tutorial points at, and what happens when the server is lost.
#include "game/core/ExitReason.h"
#include "game/player/StatsManager.h"
#include "game/stage/CatchGuide.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kFirstRun = 3000;    // hundredths of a second
constexpr float kFirstShip = 820;  // clear of whoever speaks
constexpr Vec2 kFingerAt{470, 20}, kArrowAt{0, 60};
constexpr float kArrowTextBelow = 162;  // in the water, where the angler doesn't hide it

struct Direction {
  const char* name;
  Vec2 position;
  float rotation;
  bool mirrored;
};
constexpr Direction kDirections[] = {{"Direction_1", {-115, 35}, 0, false},
                                     {"Direction_2", {115, 35}, 0, true},
                                     {"Direction_3", {0, -130}, 90, false},
                                     {"Direction_4", {0, -270}, 90, true}};

void removeChild(Node* parent, const char* name) {
  if (Node* child = parent->child(name)) child->removeFromParent();
}

Armature* guide(Node* parent, const char* figure, const char* name, Vec2 position) {
  Ptr<Armature> armature = Armature::create(figure);
  armature->setName(name);
  armature->setPosition(position);
  armature->play("Animation1");
  parent->add(armature, StageZ::Caption);
  return armature;
}

}  // namespace

// Two lessons are played on the water. Who left after the fight begins it again.
bool PlayScene::teach() {
  if (data()->getTutorial() == kBossStageAgain) data()->setTutorial(kBossStageStep);
  const int step = data()->getTutorial();
  if (step != kFirstStageStep && step != kBossStageStep) return false;
  waitForStart();
  timer_ = step == kFirstStageStep ? kFirstRun : static_cast<int>(stats()->getNowGameTimeMax());
  writeTime(timer_);
  ship_->setX(kFirstShip);
  make<TutorialLayer>(this, step)->openOn(this, StageZ::Story, "TutorialLayer");
  return true;
}

void PlayScene::startPractice() {
  spawner_->gameStart(false);
  practising_ = true;
  startFish();
}

void PlayScene::startBossLesson() {
  spawner_->gameStart(false);
  gameTextEffect(ReadyGo, true, true);
}

void PlayScene::showTutorialDirection(bool show) {
  Text* words = layout_->find<Text>("Text_Tuto");
  words->setVisible(show);
  for (const Direction& direction : kDirections) {
    removeChild(angler_, direction.name);
    if (!show) continue;
    Ptr<Sprite> arrow = Sprite::create("Player/Ui_Tuto_Direction.png");
    arrow->setName(direction.name);
    arrow->setPosition(direction.position);
    arrow->setRotation(direction.rotation);
    arrow->setFlipX(direction.mirrored);
    angler_->add(arrow, StageZ::Mark);
  }
  if (!show) return;
  words->setText(text("T_Py_Tuto_drag"));
  words->setY(515);
}

void PlayScene::showTutorialLine(bool show) {
  removeChild(this, "sprGuide");
  if (!show) return;
  add(make<CatchGuide>(this), StageZ::Mark, -1, "sprGuide");
}

void PlayScene::showTutorialText(bool show) {
  Text* words = layout_->find<Text>("Text_Tuto");
  words->setVisible(show);
  removeChild(words, "Tutorial_Finger");
  removeChild(ship_, "Tutorial_Arrow");
  if (!show) return;
  words->setText(text("T_Py_Tuto_touch"));
  words->setY(100);
  guide(words, "Ani_Effect_Tutorial", "Tutorial_Finger", kFingerAt);
  Armature* arrow = guide(ship_, "Ani_Effect_Tutorial_Arrow", "Tutorial_Arrow", kArrowAt);
  Ptr<Label> deck = make<Label>(
      text("T_Py_Tuto_arrow"),
      TextStyle{
          .size = 23, .outline = 3, .align = Align::Center, .valign = VAlign::Center, .area = {400, 30}});
  deck->setPosition(arrow->size().width / 2, -kArrowTextBelow);
  arrow->add(deck);
}

void PlayScene::feverGenTimer(float seconds) {
  once("feverGen", seconds,
       [this, seconds](float) { paused_ ? feverGenTimer(seconds) : spawner_->SpawnItemFever(); });
}

// --- the server is lost for good, or for now

void PlayScene::gameExitWithPopup(int code) {
  if (code != 0 && code != kUpdateNeeded) unscheduleAll();
  FishingScene::gameExitWithPopup(code);
}

void PlayScene::warningPopup() {
  if (std::exchange(data()->NetworkWaitShown, true)) return;
  auto close = [] { data()->NetworkWaitShown = false; };
  ask(close, close, text("P_NetworkWait"), PopUpUI::Ok);
  schedule("schCheckConnect", 0.1, [this](float) { schCheckConnect(); });
}

// The stage stays in its pause menu until the player goes on.
void PlayScene::schCheckConnect() {
  if (data()->NetworkFailCount < 1) return unschedule("schCheckConnect");
  if (clockRunning_ && !paused_) showOption(true);
}

}  // namespace game
