// Time, combo, pause and frost.
#include "engine/Format.h"
#include "game/core/ServerClock.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/NetCast.h"
#include "game/stage/PetObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/VRope.h"
#include "game/sync/AchManager.h"

namespace game {

namespace {

// A full gauge moves the fish icon 250 points to the right of its home.
constexpr float kGaugePointsAPercent = 2.5f;
constexpr float kIceScale = 1.2f;
constexpr Vec2 kIceAt{0, 50}, kThawAt{0, 30}, kIceFinger{61, 105};

}  // namespace

// --- the clocks

void PlayScene::schduleLine() {
  if (!line_->held()) drawFishLine();
}

// One call is one tick. The run's time and both skill cooldowns count these calls, not seconds, so
// a pause or the boss lesson halts all three together.
void PlayScene::schduleUpdate() {
  if (paused_) return;
  bats().empty() ? angler_->hideVampIcon() : angler_->showVampIcon();

  if (isRunning() && !isBossLesson()) {
    writeTime(--timer_);
    for (int64_t* cool : {&netCool_, &petCool_})
      if (*cool > 0) --*cool;
    drawItemCooltime();
  }
  // Death comes first: if health and time run out in the same tick, the caption is GameOver. A
  // boss already taken rules out both, and the early return skips the gauge as well.
  if (angler_->isDead() || timer_ < 1) {
    if (isBossTaken()) return;
    gameTextEffect(angler_->isDead() ? GameOver : TimeOver);
  }
  if (isBossStage()) drawBossGauge();
}

void PlayScene::drawBossGauge() {
  // With 3 of 12 fish this gives 25 percent and shifts the icon by 62.5 points. A target of zero
  // would divide by zero, so it counts as an empty gauge.
  float percent = fishTarget_ > 0 ? 100.0f * fishCount_ / fishTarget_ : 0;
  hud<Text>("Text_FishCount")->setText(format("%.2d/%.2d", fishCount_, fishTarget_));
  hud<LoadingBar>("LoadingBar_Bossgauge")->setPercent(percent);
  hud("Icon_fish")->setPosition(fishIconHome_ + Vec2{percent * kGaugePointsAPercent, 0});
  if (!boss_) return;
  // Beyond the edge an arrow tells how far away it is.
  int x = static_cast<int>(boss_->x()), edge = static_cast<int>(kCanvas.width);
  // A boss at x = -250 lights the left arrow with "25 m". Both arrows stay hidden while he himself
  // is invisible.
  auto point = [&](const char* name, bool shown, int distance) {
    Widget* arrow = hud(name);
    arrow->setVisible(shown && boss_->visible());
    arrow->setY(boss_->y());
    arrow->find<Text>("Text_Distance")->setText(format("%d m", distance / 10));
  };
  point("Boss_come_Left", x <= 0, -x);
  point("Boss_come_Right", x >= edge, x - edge);
}

void PlayScene::schduleCombo() {
  if (paused_) return;
  // The window is measured from the last catch in server time. That is why releaseCombo() moves
  // lastCatch_ forward by the length of a pause.
  bool runs = combo_ != 0 && lastCatch_ + kComboWindow >= UtilManager::getServerCurrentMilliTime();
  if (!runs) combo_ = 0;
  comboPanel_->setVisible(runs);
  comboPanel_->find<BitmapLabel>("Bmf_Combo")->setText(std::to_string(combo_));
}

// Player::schUpdate() acts on this answer. The lesson is tested before the pause, so its bar is
// still drawn while the game is paused.
StageHost::HealthClock PlayScene::healthClock() const {
  if (isBossLesson()) return HealthClock::Shown;
  if (paused_) return HealthClock::Held;
  if (fight_ != BossFight::None) return HealthClock::Shown;
  return isRunning() ? HealthClock::Running : HealthClock::Stands;
}

// Player::checkDead() asks this before it lets the angler die. A refusal only postpones death:
// castEnded() and the health tick ask again.
bool PlayScene::isEnableDead() const { return !hook_->isFlying() && !isBossTaken() && !net_; }

// An angler without health lives until his cast is over: what it catches may heal him.
void PlayScene::castEnded() { angler_->checkDead(); }

// After the boss is taken, only a forced call redraws the bar, whose percentage startEnd() turns
// into the bonus.
void PlayScene::updateHPBar(bool force) {
  if (!angler_ || (isBossTaken() && !force)) return;
  drawHealth(angler_->getHP(), angler_->getMaxHP());
}

// --- pause

bool PlayScene::standsStill() const { return isNetOut(); }

void PlayScene::gamePause() {
  FishingScene::gamePause();
  holdCombo();
  for (const Ptr<Particles>& charge : bossParticles_) charge->stop();
}

// A combo doesn't run out while the stage stands still.
void PlayScene::holdCombo() {
  // Only the first hold counts. A menu opened while the net is out must not overwrite the earlier
  // start.
  if (pauseStart_ == 0) pauseStart_ = UtilManager::getServerCurrentMilliTime();
}

// A catch at 10000 and a pause from 11000 to 15000 move lastCatch_ to 14000, so one second of the
// window is still used up, as before the pause.
void PlayScene::releaseCombo() {
  if (pauseStart_ != 0)
    lastCatch_ += UtilManager::getServerCurrentMilliTime() - std::exchange(pauseStart_, 0);
}

void PlayScene::goOn() {
  FishingScene::goOn();
  if (!paused_) releaseCombo();
  for (const Ptr<Particles>& charge : bossParticles_) charge->start();
  // The pending pull is only consumed once the game really runs; if paused_ is still set, it waits
  // for the next call.
  if (paused_ || !std::exchange(pullPending_, false)) return;
  hook_->hookMoveAction();
  angler_->pullPole();
}

std::vector<Node*> PlayScene::actors() const {
  std::vector<Node*> all = FishingScene::actors();
  all.insert(all.end(), fishes_.begin(), fishes_.end());
  all.insert(all.end(), pets_.begin(), pets_.end());
  all.push_back(ship_);
  if (boss_) all.push_back(boss_);
  if (net_) all.push_back(net_.get());
  return all;
}

// --- the captions

int PlayScene::captionInstead(int effect) { return isDuel() ? 0 : effect; }

void PlayScene::captionShown(int effect) {
  if (effect == ReadyGo) {
    gameResume();
    reach(Phase::Rowing);
    spendUserData();
    run(sequence({delay(kPullsAfter), call([this] { startFish(); })}));
  } else if (effect == Clear && boss_) {
    // The pointer is cleared with the node because drawBossGauge() and actors() take a null boss_
    // to mean that he is gone.
    boss_->removeFromParent();
    boss_ = nullptr;
  } else if (effect == TimeOver) {
    // This achievement is about time: a trip that ends without health doesn't count.
    achievements()->addAchieveCount("GameOver", 1, kSaveNow);
  }
}

// What health is left turns into score, and what still lies on the deck flies home.
void PlayScene::startEnd() {
  // Read before the base class ends the run, since scoreBonus() adds it. With 40 percent left,
  // hpToScore() runs every 0.025 seconds and takes off one percent each time.
  hpBonus_ = hud<LoadingBar>("LoadingBar_HP")->percent();
  if (hpBonus_ > 0) schedule("hpToScore", 1 / hpBonus_, [this](float) { hpToScore(); });
  FishingScene::startEnd();
  saveRun(paid_.score);
}

// --- frost

void PlayScene::freeze(float seconds) {
  // A second frost lengthens the first: 2 seconds left plus 3 new ones make 5.
  if (isScheduled("schFreezeEffect")) {
    freeze_ += seconds;
    return;
  }
  freeze_ = seconds;
  // A first step of no length shows the ice at once instead of at the next timer call.
  schFreezeEffect(0);
  schedule("schFreezeEffect", 0.01, [this](float elapsed) { schFreezeEffect(elapsed); });
}

void PlayScene::schFreezeEffect(float elapsed) {
  if (paused_ || angler_->isDead()) return;
  // Taps shorten freeze_ too, and the net sets it to zero. Either way the ice breaks here, at the
  // next step that isn't paused.
  freeze_ -= elapsed;
  if (freeze_ <= 0) {
    unschedule("schFreezeEffect");
    if (ice_) ice_->setVisible(false);
    return showThaw(angler_->position() + kThawAt, 1);
  }
  if (!ice_) {
    ice_ = add(Sprite::create("Player/Ice.png"), StageZ::Mark);
    ice_->setScale(kIceScale);
    Armature* finger = ice_->add(Armature::create("Ani_Effect_Tutorial"), 1);
    finger->setPosition(kIceFinger);
    finger->setScale(0.5f);
    finger->setRotation(180);
    finger->play("Animation1");
  }
  ice_->setPosition(angler_->position() + kIceAt);
  ice_->setVisible(true);
}

void PlayScene::showThaw(Vec2 position, float scale) {
  if (!thaw_) thaw_ = add(Armature::create("Ani_Effect_Frozen"), StageZ::Mark);
  thaw_->setVisible(true);
  thaw_->setPosition(position);
  thaw_->setScale(scale);
  thaw_->play("Animation1");
  // An earlier thaw may still be waiting to hide this shared figure and would cut the new one
  // short.
  thaw_->stopActions();
  thaw_->run(sequence({delay(1), hide()}));
}

}  // namespace game
