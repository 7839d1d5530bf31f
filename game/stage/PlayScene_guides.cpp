// What the tutorial points at, and what happens when the server is lost.
#include "game/core/ExitReason.h"
#include "game/core/Texts.h"
#include "game/player/StatsManager.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/story/Lessons.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kFirstRun = 3000;    // ticks
constexpr float kFirstShip = 936;  // the right end of its range, clear of whoever speaks
constexpr Vec2 kLineAt{85, 194}, kFingerAt{470, 20}, kArrowAt{0, 60};
constexpr float kDragWordsY = 515, kTouchWordsY = 100;
constexpr float kArrowTextY = -162;  // in the water, where the angler doesn't hide it

// The name lets showTutorialDirection() find and remove an arrow again.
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

// A missing child is no error, so the guides can be taken away without knowing whether they were
// ever shown.
void removeChild(Node* parent, const char* name) {
  if (Node* child = parent->child(name)) child->removeFromParent();
}

// The parent keeps the guide alive; the returned pointer is good only until the guide is removed
// from it.
Armature* point(Node* parent, const char* figure, const char* name, Vec2 position) {
  Ptr<Armature> guide = Armature::create(figure);
  guide->setPosition(position);
  guide->play("Animation1");
  parent->add(guide, StageZ::Caption, -1, name);
  return guide.get();
}

}  // namespace

// Opens the lesson over the stage if the current one begins here. False means that nothing was set
// up.
bool PlayScene::teach() {
  const Lesson& lesson = resumeLessons();
  if (lesson.begins != Lesson::Stage) return false;
  Ptr<TutorialLayer> teacher = make<TutorialLayer>(this, lesson.step);  // silences what played before
  waitForStart();
  timer_ = static_cast<int>(stats()->getNowGameTimeMax());
  if (lesson.step == Lesson::Fishing) {
    // The first fishing lesson replaces the usual time with its own. The clock is written after
    // this choice, so it shows the right one at once.
    timer_ = kFirstRun;
    practising_ = true;
    ship_->setX(kFirstShip);
  }
  writeTime(timer_);
  teacher->openOn(this, StageZ::Story, "TutorialLayer");
  return true;
}

// Practice starts the fish directly. The boss lesson goes through the ReadyGo caption instead, and
// captionShown() then resumes the game and starts them after a delay.
void PlayScene::startPractice() {
  countTrip();
  spawner_->gameStart(false);
  startFish();
}

void PlayScene::startBossLesson() {
  countTrip();
  spawner_->gameStart(false);
  gameTextEffect(ReadyGo);
}

// While this holds, schduleUpdate() leaves the time alone and healthClock() has the health drawn
// but not drained.
bool PlayScene::isBossLesson() const { return data()->getTutorial() == Lesson::FirstBoss; }

void PlayScene::lessonGoesOn() {
  // The layer may already be closed, and then there is nothing to go on with.
  if (auto* lesson = child<TutorialLayer>("TutorialLayer")) lesson->goOn();
}

// The drag and touch hints share this one text, so the latest call decides its words, its height
// and whether it is seen at all.
void PlayScene::showWords(bool show, const char* sentence, float y) {
  Text* words = layout_->find<Text>("Text_Tuto");
  words->setVisible(show);
  words->setText(text(sentence));
  words->setY(y);
}

void PlayScene::showTutorialDirection(bool show) {
  showWords(show, "T_Py_Tuto_drag", kDragWordsY);
  for (const Direction& direction : kDirections) {
    // Old arrows go first even when new ones follow, or repeated calls would stack them up.
    removeChild(angler_, direction.name);
    if (!show) continue;
    Ptr<Sprite> arrow = Sprite::create("Player/Ui_Tuto_Direction.png");
    arrow->setPosition(direction.position);
    arrow->setRotation(direction.rotation);
    arrow->setFlipX(direction.mirrored);
    angler_->add(arrow, StageZ::Mark, -1, direction.name);
  }
}

// Her throw: from the tip of her rod over her head onto the deck.
void PlayScene::showTutorialLine(bool show) {
  removeChild(angler_->getFigure(), "sprGuide");
  if (!show) return;
  Ptr<Sprite> line = Sprite::create("Player/Ui_Tuto_Guide.png");
  line->setPosition(kLineAt);
  angler_->getFigure()->add(line, StageZ::Mark, -1, "sprGuide");
}

void PlayScene::showTutorialText(bool show) {
  showWords(show, "T_Py_Tuto_touch", kTouchWordsY);
  // Finger and arrow are removed in both cases, so showing them twice leaves one of each.
  removeChild(panel("Text_Tuto"), "Tutorial_Finger");
  removeChild(ship_, "Tutorial_Arrow");
  if (!show) return;
  point(panel("Text_Tuto"), "Ani_Effect_Tutorial", "Tutorial_Finger", kFingerAt);
  Armature* arrow = point(ship_, "Ani_Effect_Tutorial_Arrow", "Tutorial_Arrow", kArrowAt);
  Ptr<Label> deck = make<Label>(
      text("T_Py_Tuto_arrow"),
      TextStyle{
          .size = 23, .outline = 3, .align = Align::Center, .valign = VAlign::Center, .area = {400, 30}});
  deck->setPosition(arrow->size().width / 2, kArrowTextY);
  // As a child of the arrow, the label disappears together with it.
  arrow->add(deck);
}

// If the time is up during a pause, the whole wait starts again: a timer of 10 seconds asks once
// more 10 seconds later.
void PlayScene::feverGenTimer(float seconds) {
  once("feverGen", seconds,
       [this, seconds](float) { paused_ ? feverGenTimer(seconds) : spawner_->SpawnItemFever(); });
}

// --- the server is lost for good

void PlayScene::gameExitWithPopup(int code) {
  // For code 0 and for a needed update the scene's timers keep running; any other code stops them
  // before the popup opens.
  if (code != 0 && code != kUpdateNeeded) unscheduleAll();
  FishingScene::gameExitWithPopup(code);
}

}  // namespace game
