// The net, the pets, and fishing by itself.
#include <cmath>

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/hub/HubMemory.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/NetCast.h"
#include "game/stage/PetObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int64_t kPetCool = 1000;  // ticks
constexpr double kAskAgain = 3;

// The stat is in seconds, the cooldown in ticks: 30 becomes 3000.
int netCoolMax() { return static_cast<int>(stats()->getNowItemNetCT() * 100); }

// One skill button: how much of its waiting is over.
void drawCool(Widget* button, int64_t cool, int64_t full) {
  bool ready = cool < 1;
  button->setEnabled(ready);
  Text* seconds = button->find<Text>("Text_SkillCool");
  seconds->setVisible(!ready);
  // Whole seconds, rounded down: 250 ticks show 2, and the last 99 show 0 while the button is
  // still locked.
  seconds->setText(std::to_string(cool / 100));
  // With 250 of 1000 ticks left the bar stands at 75. A skill without a cooldown counts as full
  // rather than dividing by zero.
  float done = full > 0 ? 100.0f * (full - cool) / full : 100;
  button->find<LoadingBar>("LoadingBar_SkillCool")->setPercent(ready ? 100 : done);
}

}  // namespace

// --- the net

void PlayScene::useNet() { specialItem(true); }

bool PlayScene::isNetOut() const { return net_.get() != nullptr; }

// Casts a net. An unpaid one costs no item, starts no cooldown and counts for no quest. The
// cooldown isn't tested here; the button that drawCool() disables holds it back.
void PlayScene::specialItem(bool paid) {
  if (angler_->isDead() || !isRunning() || fight_ != BossFight::None || net_) return;
  if (paid && player()->getItem("net") < 1) return;
  // The net also ends frost and shock, which would otherwise keep isSteerable() false.
  freeze_ = 0;
  shocked_ = false;
  if (paid) {
    netCool_ = netCoolMax();
    data()->addItem("net", -1);
    hud("Btn_Skill")->find<Text>("Text_SkillCount")->setText(std::to_string(player()->getItem("net")));
    // Drawn after both the cooldown and the item count have changed, because it shows both.
    drawItemCooltime();
    achievements()->addQuestCount("DNet", 1, kSaveNow);
    achievements()->addAchieveCount("UseItemCount", 1, kSaveNow);
  }
  // Only the clocks stand still: the water goes on below the veil.
  paused_ = true;
  holdCombo();
  net_ = add(make<NetCast>(this, paid), StageZ::Skill);
}

void PlayScene::emptyNet() {
  releaseCombo();
  // Runs over a copy, so that a fish may leave fishes_ while its net action ends.
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) fish->endNetAction();
  net_->end();
  // Emptied before the game resumes, so that standsStill() no longer reports a net.
  net_ = {};
  gameResume();
  spawner_->SpawnNormalWithCount(Random::range(20, 30));
}

// --- pets, one after the other

void PlayScene::specialPet() {
  if (angler_->isDead() || !isRunning() || fight_ != BossFight::None || petCool_ > 0 || petOrder_.empty())
    return;
  int number = petOrder_.back();
  petOrder_.pop_back();
  // The used pet is already off the list, so the button shows the next one or disappears.
  initPetButton();
  petCool_ = kPetCool;
  pets_.push_back(add(make<PetObject>(this, number), StageZ::Pet));
  drawItemCooltime();
}

void PlayScene::initPetButton() {
  Button* button = hud<Button>("Btn_Skill_Pet");
  button->setVisible(!petOrder_.empty());
  button->find("Text_SkillCount")->setVisible(false);
  if (petOrder_.empty()) return;
  // Pet numbers start at 1: number 3 is pets[2].
  const ObjTrePet& pet = player()->dataTrePet.pets[petOrder_.back() - 1];
  std::string skill = pet.getPetSkillName(), off = skill + "_off.png";
  button->find<LoadingBar>("LoadingBar_SkillCool")->setPicture(skill + ".png");
  UtilManager::changeButtonTexture(button, off, off, off);
}

void PlayScene::drawItemCooltime() {
  Widget* net = hud("Btn_Skill");
  drawCool(net, netCool_, netCoolMax());
  // Without a net in stock the button stays locked with an empty bar and no seconds, whatever the
  // cooldown says.
  if (player()->getItem("net") < 1) {
    net->setEnabled(false);
    net->find("Text_SkillCool")->setVisible(false);
    net->find<LoadingBar>("LoadingBar_SkillCool")->setPercent(0);
  }
  drawCool(hud("Btn_Skill_Pet"), petCool_, kPetCool);
}

void PlayScene::petAutoFish() {
  if (fishes_.empty()) return;
  Ptr<FishObject> fish = Random::any(fishes_);
  // A fish outside the canvas or within 10 points of its sides is passed over, and no other is
  // tried in this call.
  if (fish->x() >= 10 && fish->x() <= kCanvas.width - 10) fish->fishnetAction();
}

// --- fishing by itself: the angler rides the ship and pulls as soon as something bites

void PlayScene::schAutoGame() {
  if (!autoGame_) return unschedule("schAutoGame");
  if (paused_ || !isRunning() || fight_ != BossFight::None || net_) return;
  if (!petOrder_.empty() && petCool_ == 0 && chance(1)) specialPet();
  panel("Panel_AutoGo")->setVisible(true);
  angler_->setX(ship_->x());
  if (hook_->isCasting()) {
    // The way since the last call tells which side he should face. Half a point or less is
    // ignored, so small jitter doesn't flip him.
    float way = angler_->x() - autoX_;
    if (std::abs(way) > 0.5f) turnAngler(way > 0);
  } else if (phase_ >= Phase::Fishing && hook_->checkCollision()) {
    // Has to come before the pull: setMoving() does nothing once pulling_ is set.
    angler_->setMoving(false);
    angler_->pullPole();
    hook_->hookMoveAction();
  }
  autoX_ = angler_->x();
}

void PlayScene::restartAutoGame() {
  // Asked again when the timer fires, since the player may have switched it off meanwhile.
  if (!hubMemory()->AutoPlayEnabled) return;
  // Without a heart to pay with, the scene is left, but the auto play setting survives.
  priceAgain().hearts ? restart() : exitGame(true);
}

// The question cancelled the pending restart, so on the result page it is scheduled anew; during a
// run the game simply goes on.
void PlayScene::cancelStopAutoGame() {
  if (panel("Panel_Result")->visible())
    once("restartAutoGame", kAskAgain, [this](float) { restartAutoGame(); });
  else
    gameResume();
  panel("Panel_AutoGo")->setVisible(true);
}

void PlayScene::stopAutoGame() {
  if (!panel("Panel_Result")->visible()) gameResume();
  panel("Panel_AutoGo")->setVisible(false);
  // Both are cleared: one ends this run's automatic fishing, the other keeps restartAutoGame()
  // from starting a new run.
  autoGame_ = hubMemory()->AutoPlayEnabled = false;
  unschedule("schAutoGame");
}

}  // namespace game
