/*
 * Plays by looking at the scene again before each touch and choosing one thing to do. play() lets
 * time pass and calls touch(), which follows the finger first, then a spoken hint, and fishes only
 * if neither asks for anything. playTo() and playToTheWater() repeat single touches until their
 * goal is reached or their limit runs out.
 */
#include "phone/Pupil.h"

#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/sync/DataManager.h"
#include "phone/Angling.h"

namespace phone {

using namespace engine;

namespace {

constexpr double kThinks = 0.3;                         // seconds before each touch
// As each touch takes 0.3 seconds of the driver's time, 60 of them allow about 18 seconds.
constexpr int kToTheNextStep = 1500, kToTheWater = 60;  // touches
constexpr Vec2 kAnywhere{568, 400};

}  // namespace

void Pupil::play(int touches) {
  for (; touches > 0; --touches) {
    driver_.step(kThinks);
    touch();
  }
}

bool Pupil::playTo(int step) {
  // If the step is already there, nothing is touched.
  for (int i = 0; i < kToTheNextStep && game::data()->getTutorial() != step; ++i) play(1);
  return game::data()->getTutorial() == step;
}

bool Pupil::playToTheWater() {
  const auto isFree = [] {
    const game::PlayScene* stage = game::Application::CurrentPlayScene;
    return stage && stage->isRunning();
  };
  for (int i = 0; i < kToTheWater && !isFree(); ++i) play(1);
  return isFree();
}

void Pupil::touch() {
  Node* scene = Director::get().scene();
  constexpr const char* kHand = "ArmatureNode_Finger";
  const Node* hand = scene->has(kHand) ? scene->find(kHand) : nullptr;
  const bool isShown = hand && hand->shown(), isTold = driver_.shows("Button_Touch");
  if (isShown || isTold) look();
  // A finger that is shown but not running isn't followed; the hint or the fishing gets its turn
  // instead.
  if (isShown && hand->running()) return driver_.tapAt(hand->position());
  if (isTold) return driver_.tapAt(kAnywhere);
  if (game::PlayScene* stage = game::Application::CurrentPlayScene; stage && scene->has("Panel_Result"))
    fish(stage);
}

void Pupil::fish(game::PlayScene* stage) {
  if (driver_.shows("Panel_Result")) return static_cast<void>(driver_.tap("Panel_Result/Button_OK"));
  Angling angling(driver_);
  if (driver_.shows("Panel_BossUI")) return angling.winDuel();
  // Filled up before each pull, so that she doesn't run out of strength during a lesson.
  stage->getPlayer()->setHP(stage->getPlayer()->getMaxHP());
  // A visible boss goes before any fish.
  const Node* swimmer = stage->getBoss() && stage->getBoss()->visible()
                            ? static_cast<Node*>(stage->getBoss())
                            : static_cast<Node*>(angling.anyFish());
  // With nothing in reach this turn passes without a touch, and the next one looks again.
  if (swimmer && Angling::inReach(swimmer)) angling.pullAt(swimmer);
}

}  // namespace phone
