// What the tutorial points at, and what happens when the server is lost.
#include "engine/Director.h"
#include "game/core/ExitReason.h"
#include "game/player/StatsManager.h"
#include "game/stage/Coach.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/SpawnManager.h"
#include "game/story/Lessons.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kFirstRun = 3000;  // hundredths of a second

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

}  // namespace

bool PlayScene::teach() {
  const Lesson& lesson = resumeLessons();
  if (lesson.begins != Lesson::Stage) return false;
  Ptr<TutorialLayer> teacher = make<TutorialLayer>(this, lesson.step);  // silences what played before
  waitForStart();
  timer_ = lesson.step == Lesson::Fishing ? kFirstRun : static_cast<int>(stats()->getNowGameTimeMax());
  writeTime(timer_);
  teacher->openOn(this, StageZ::Story, "TutorialLayer");
  return true;
}

void PlayScene::startPractice() {
  countTrip();
  practising_ = true;
  spawner_->gameStart(false);
  startFish();
}

void PlayScene::startBossLesson() {
  countTrip();
  spawner_->gameStart(false);
  gameTextEffect(ReadyGo);
}

bool PlayScene::isBossLesson() const { return data()->getTutorial() == Lesson::FirstBoss; }

void PlayScene::lessonGoesOn() {
  if (auto* lesson = child<TutorialLayer>("TutorialLayer")) lesson->goOn();
}

void PlayScene::showTutorialLine(bool show) { coach_->lesson.way = show; }

void PlayScene::showTutorialText(bool show) { coach_->lesson.words = show; }

void PlayScene::showTutorialDirection(bool show) {
  coach_->lesson.rowing = show;
  for (const Direction& direction : kDirections) {
    if (Node* arrow = angler_->child(direction.name)) arrow->removeFromParent();
    if (!show) continue;
    Ptr<Sprite> arrow = Sprite::create("Player/Ui_Tuto_Direction.png");
    arrow->setName(direction.name);
    arrow->setPosition(direction.position);
    arrow->setRotation(direction.rotation);
    arrow->setFlipX(direction.mirrored);
    angler_->add(arrow, StageZ::Mark);
  }
}

void PlayScene::feverGenTimer(float seconds) {
  once("feverGen", seconds,
       [this, seconds](float) { paused_ ? feverGenTimer(seconds) : spawner_->SpawnItemFever(); });
}

// --- the server is lost for good

void PlayScene::gameExitWithPopup(int code) {
  if (code != 0 && code != kUpdateNeeded) unscheduleAll();
  FishingScene::gameExitWithPopup(code);
}

}  // namespace game
