/*
 * Plays a boss stage through the driver, from the first catch to the result panel. beatBoss() is
 * the whole path: it opens the stage, has hookBoss() bring the boss to the hook, measures one blow
 * and leaves the rest to winDuel(), which chooses between reel and button anew in each round. The
 * other steps reach into the running stage through stage(), so the scene has to run before they
 * are called.
 */
#include "phone/Angling.h"

#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "game/core/Texts.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"

namespace phone {

using namespace engine;
using namespace game;

bool Angling::inReach(const Node* swimmer) { return swimmer->x() > 100 && swimmer->x() < 1000; }

FishObject* Angling::anyFish() {
  for (const Ptr<FishObject>& fish : stage()->getFishes())
    if (fish->category() == FishCategory::Normal && fish->isCatchable() && inReach(fish)) return fish;
  return nullptr;
}

void Angling::pullAt(const Node* swimmer) {
  stage()->getPlayer()->setX(stage()->getShip()->x());
  stage()->getHook()->setPosition(swimmer->position());
  driver_.tapAt({900, 500});
}

bool Angling::hookBoss() {
  // At most 60 rounds of 2.2 seconds, 132 in all, with the health refilled in each so that it
  // doesn't run out over the wait.
  for (int i = 0; i < 60 && !stage()->getBoss(); ++i) {
    if (FishObject* fish = anyFish()) pullAt(fish);
    driver_.step(2.2);
    stage()->getPlayer()->setHP(stage()->getPlayer()->getMaxHP());
  }
  // The hook follows him every 0.05 seconds, for 100 seconds at most. The loop also ends when he
  // leaves, so only the panel tells success.
  for (int i = 0; i < 2000 && stage()->getBoss() && !driver_.shows("Panel_BossUI"); ++i) {
    BossObject* boss = stage()->getBoss();
    if (inReach(boss)) {
      stage()->getHook()->setPosition(boss->position());
      driver_.tapAt({900, 500});
    }
    driver_.step(0.05);
  }
  return driver_.shows("Panel_BossUI");
}

// "Anticlockwise" holds the other word, too.
bool Angling::clockwise() const {
  // A missing text counts as anticlockwise.
  auto* order = dynamic_cast<Text*>(driver_.see("Text_Swing"));
  return order && order->text().find(text("Boss_Left_1")) == std::string::npos;
}

void Angling::turnReel(bool right) {
  constexpr float kReach = 120, kStep = 0.35f;
  Node* reel = driver_.see("Image_Reel");
  if (!reel) return warn("there is no reel to turn");
  const Vec2 centre = reel->toCanvas(Vec2{reel->size().width, reel->size().height} / 2);
  // Nine steps of 0.35 make 3.15 radians, just over half a circle, on a radius of 120 around the
  // centre.
  auto at = [&](int step) {
    const float angle = (right ? -kStep : kStep) * static_cast<float>(step);
    return centre + Vec2{std::cos(angle), std::sin(angle)} * kReach;
  };
  driver_.press(at(0));
  for (int i = 1; i <= 9; ++i) driver_.moveTo(at(i), 0.03);
  driver_.release();
}

void Angling::winDuel() {
  for (int i = 0; i < 40 && stage()->getBoss()->health() > 0; ++i)
    turns() ? turnReel(clockwise()) : static_cast<void>(driver_.tap("Button_Tap"));
}

// An empty Run means that the stage didn't start; one with health alone, that the boss wasn't
// hooked.
Angling::Run Angling::beatBoss() {
  Director::get().replace(PlayScene::createScene(1, StageMode::Boss));
  if (!driver_.until([] { return stage() && stage()->isRunning(); }, 10)) return {};
  Run run{.health = stage()->getPlayer()->getMaxHP()};
  if (!hookBoss()) return run;
  while (turns()) stage()->initBossPanel();
  const float before = stage()->getBoss()->health();
  driver_.tap("Button_Tap");
  run.blow = before - stage()->getBoss()->health();
  // With a blow of 40 and 960 health left this adds 20 - 960 = -940, so 20 remain for winDuel().
  stage()->getBoss()->addNowBossHp(run.blow / 2 - stage()->getBoss()->health());  // half a blow is left
  winDuel();
  driver_.until([&] { return driver_.shows("Panel_Result"); }, 60);
  if (auto* bonus = dynamic_cast<Text*>(driver_.see("Text_BonusGold"))) run.gold = bonus->text();
  return run;
}

}  // namespace phone
