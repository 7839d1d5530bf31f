// The end of a run: health becomes score, the result counts up, and everything is saved.
#include "engine/Format.h"
#include "game/character/SkinManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/stage/Odds.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/RunResult.h"
#include "game/story/Lessons.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr double kNextRunAfter = 5;  // while the game fishes by itself
constexpr Vec2 kHpBonusAt{245, 570};
// On the beach, beside the result.
constexpr Vec2 kAnglerAt{228, 88};
constexpr float kAnglerScale = 2;
constexpr float kOnlyButtonX = 756;

}  // namespace

// About a second for the whole bar, however full it was.
void PlayScene::hpToScore() {
  LoadingBar* bar = hud<LoadingBar>("LoadingBar_HP");
  Text* health = hud<Text>("Text_HP");
  float percent = bar->percent(), full = angler_->getMaxHP();
  drawGlint(percent);
  if (percent > 0) {
    bar->setPercent(percent - 1);
    return health->setText(format("HP %.0f/%.0f", percent * full / 100, full));
  }
  health->setText(format("HP %.0f/%.0f", 0.0, full));
  unschedule("hpToScore");
  Ptr<Widget> bonus = hud<Text>("Text_GetDia")->clone();
  bonus->setName("Text_HpBonus");
  bonus->setPosition(kHpBonusAt);
  bonus->setOpacity(0);
  static_cast<Text*>(bonus.get())->setText(format("Bonus +%.0f%%", hpBonus_));
  hud_->add(bonus, 10);
  bonus->run(
      sequence({together({moveBy(0.5, {0, 50}), fadeIn(0.35)}), delay(0.45), fadeOut(0.15), removeSelf()}));
}

void PlayScene::gameResult() {
  gamePause();
  sounds()->stopAllEffects();
  sounds()->playSoundEffect(Sound::Result);
  const bool lost = isBossStage() && !isBossTaken();
  Widget* result = showResult(lost);
  showBeach(lost);
  moveTutorialOn();
  listGains(result, itemResults_, fishResults_);
  countUpRun(result, paid_.score, paid_.dia, paid_.gold);
  once("restartAutoGame", kNextRunAfter, [this](float) { restartAutoGame(); });
}

void PlayScene::showBeach(bool lost) {
  auto* beach = panel("Panel_Result")->find<Widget>("Beach");
  if (Node* before = beach->child("Angler")) before->removeFromParent();
  Ptr<SkinManager> skins = make<SkinManager>();
  Ptr<Armature> angler = skins->createIdlePlayer();
  if (lost) angler->play(skins->isVehicleA ? "Animation_Sad_A" : "Animation_Sad");
  angler->setPosition(kAnglerAt);
  angler->setScale(kAnglerScale);
  beach->add(angler, 0, -1, "Angler");

  for (const char* fish : {"Jump_Left", "Jump_Middle", "Jump_Right"}) panel(fish)->setVisible(!lost);
}

// A stage of the tutorial leads on to its next step; the one with the boss is played until he is beaten.
void PlayScene::moveTutorialOn() {
  int step = data()->getTutorial();
  if (step < 1) return;
  hubMemory()->ReturnToMapFlag = 1;
  if (step == Lesson::Fishing || step == Lesson::FirstBoss) data()->setTutorial(++step);
  const bool again = step == Lesson::BossAgain;
  Widget* result = panel("Panel_Result");
  result->find("Button_Restart")->setVisible(false);
  result->find("Button_OK")->setX(kOnlyButtonX);
  result->find<Text>("Text_OK")->setText(text(again ? "T_Py_Restart" : "T_OK"));
  if (again) make<TutorialLayer>(this, step)->openOn(this, StageZ::Story, "TutorialLayer");
}

float PlayScene::scoreBonus() const { return FishingScene::scoreBonus() + hpBonus_; }

float PlayScene::goldBonus() const { return FishingScene::goldBonus() * Odds::goldTimes(mode_); }

}  // namespace game
