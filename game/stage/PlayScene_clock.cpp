// Time, combo, pause, the big captions, and frost.
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Buttons.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/player/StatsManager.h"
#include "game/shop/AchManager.h"
#include "game/stage/BossLayer.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PetObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/StageSounds.h"
#include "game/stage/VRope.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kHurry = 1000;  // the last ten seconds are red
constexpr Color kLate{255, 79, 109};
constexpr float kGaugePointsAPercent = 2.5f;
constexpr double kPullsAfter = 1.2;
constexpr Vec2 kIceAt{0, 50}, kThawAt{0, 30}, kIceFinger{61, 130};

struct Caption {
  const char* animation;
  int sound;
};
constexpr Caption kCaptions[] = {{},
                                 {"Animation_ReadyGo", kSoundReadyGo},
                                 {"Animation_Clear", kSoundClear},
                                 {"Animation_GameOver", kSoundGameOver},
                                 {"Animation_TimeOver", kSoundTimeOver},
                                 {"Animation_BossWarning", kSoundBossWarning},
                                 {"Animation_Warning", kSoundLowHealth},
                                 {"Animation_Fever", kVoiceFever}};

bool isEnd(int effect) {
  return effect == PlayScene::Clear || effect == PlayScene::GameOver || effect == PlayScene::TimeOver;
}

bool isEnd(const std::string& animation) {
  for (int effect : {PlayScene::Clear, PlayScene::GameOver, PlayScene::TimeOver})
    if (animation == kCaptions[effect].animation) return true;
  return false;
}

bool hasVoices() { return phone()->getDBLocale() != 2; }

// Now and then somebody says it.
int captionSound(int effect) {
  auto chance = [](float percent) { return UtilManager::isCalculateProbability(percent); };
  int sound = kCaptions[effect].sound;
  if (!hasVoices() || (effect != PlayScene::GameOver && effect != PlayScene::TimeOver) || !chance(30))
    return sound;
  if (effect == PlayScene::TimeOver) return kVoiceTimeOver;
  return kVoiceGameOver + (data()->isDog() ? 2 : 0) + (chance(50) ? 0 : 1);
}

}  // namespace

// --- the clocks. One tick of the stage is a hundredth, however long it took.

void PlayScene::schduleLine() {
  if (!active_) {
    hook_->hookPause();
    line_->vropePause();
    return;
  }
  if (!paused_ && line_->isPaused()) {
    hook_->hookResume();
    line_->vropeResume();
  }
  line_->updateWithPoints(angler_->getPolePoint(), hook_->tip());
  line_->updateSprites();
}

void PlayScene::drawFishLine(bool reset, bool force) {
  if (reset) line_->resetWithPoints(angler_->getPolePoint(), hook_->tip());
  line_->updateWithPoints(angler_->getPolePoint(), hook_->tip(), force);
  line_->updateSprites(force);
}

void PlayScene::schduleUpdate() {
  if (paused_) return;
  bool bitten = false;
  for (const Ptr<FishObject>& fish : fishes_) bitten |= fish->isBatAttached();
  bitten ? angler_->showVampIcon() : angler_->hideVampIcon();

  if (clockRunning_ && data()->getTutorial() != kBossStageStep) {
    --timer_;
    for (int64_t* cool : {&netCool_, &petCool_})
      if (*cool > 0) --*cool;
    writeTime();
    drawItemCooltime();
  }
  if (angler_->isDead() || timer_ < 1) {
    if (bossTaken_) return;
    gameTextEffect(angler_->isDead() ? GameOver : TimeOver, true, true);
  }
  if (isBossStage()) drawBossGauge();
}

void PlayScene::writeTime() {
  Text* time = hud<Text>("Text_Timer");
  time->setText(format("%d:%.2d", timer_ / 6000, timer_ / 100 % 60));
  time->setTextColor(timer_ > kHurry ? kWhite : kLate);
}

void PlayScene::drawBossGauge() {
  float percent = fishTarget_ > 0 ? 100.0f * fishCount_ / fishTarget_ : 0;
  hud<Text>("Text_FishCount")->setText(format("%.2d/%.2d", fishCount_, fishTarget_));
  hud<LoadingBar>("LoadingBar_Bossgauge")->setPercent(percent);
  hud("Icon_fish")->setPosition(fishIconHome_ + Vec2{percent * kGaugePointsAPercent, 0});
  if (!boss_) return;
  // Beyond the edge an arrow tells how far away it is.
  int x = static_cast<int>(boss_->x()), edge = static_cast<int>(kCanvas.width);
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
  bool runs = combo_ != 0 && lastCatch_ + kComboWindow >= UtilManager::getServerCurrentMilliTime();
  if (!runs) combo_ = 0;
  comboPanel_->setVisible(runs);
  comboPanel_->find<BitmapText>("Bmf_Combo")->setText(std::to_string(combo_));
}

StageHost::HealthClock PlayScene::healthClock() const {
  if (data()->getTutorial() == kBossStageStep) return HealthClock::Shown;
  if (paused_) return HealthClock::Held;
  if (bossFight_) return HealthClock::Shown;
  return clockRunning_ ? HealthClock::Running : HealthClock::Stands;
}

bool PlayScene::isEnableDead() const { return !hook_->isFlying() && !bossTaken_ && !netRunning_; }

void PlayScene::updateHPBar(bool force) {
  if (!angler_ || (bossTaken_ && !force)) return;
  float hp = angler_->getHP(), full = angler_->getMaxHP();
  float percent = full > 0 ? std::clamp(hp / full * 100, 0.0f, 100.0f) : 0;
  hud<LoadingBar>("LoadingBar_HP")->setPercent(percent);
  hud<Text>("Text_HP")->setText(format("HP %.0f/%.0f", hp, full));
  drawGlint(percent);
}

void PlayScene::drawGlint(float percent) {
  Widget* glint = hud("GaugeEffect");
  glint->setX(percent * 4.98f + 337);
  glint->setVisible(glint->x() >= 350 && glint->x() <= 825);
}

// --- pause. Timers go on and look at the flag; actions and animations are held apart from each other.

void PlayScene::gamePause() {
  Node* popup = child("PopUpUI");
  pausedNodes_ =
      Director::get().actions().pauseRunning(popup ? std::vector<Node*>{popup} : std::vector<Node*>());
  active_ = false;
  paused_ = true;
  startPause();
  drawFishLine(false, true);
  for (const Ptr<FishObject>& fish : fishes_) fish->fishPause();
  for (const Ptr<GoodsObject>& goods : goods_) goods->goodsPause();
  for (const Ptr<PetObject>& pet : pets_) pet->petPause();
  for (const Ptr<Particles>& charge : bossParticles_) charge->stop();
  if (boss_) boss_->fishPause();
  ship_->shipPause();
  angler_->playerPause();
  line_->vropePause();
  hook_->hookPause();
  for (Skeleton* effect : effects()) effect->pausePlayback();
}

// A combo doesn't run out while the stage stands still.
void PlayScene::startPause() {
  if (pauseStart_ == 0) pauseStart_ = UtilManager::getServerCurrentMilliTime();
}

void PlayScene::endPause() {
  if (pauseStart_ != 0)
    lastCatch_ += UtilManager::getServerCurrentMilliTime() - std::exchange(pauseStart_, 0);
}

void PlayScene::gameResume() {
  Director::get().actions().resumeRunning(std::exchange(pausedNodes_, {}));
  paused_ = child("Panel_back") != nullptr;  // the net is still at work
  active_ = true;
  if (!paused_) endPause();
  for (const Ptr<FishObject>& fish : fishes_) fish->fishResume();
  for (const Ptr<GoodsObject>& goods : goods_) goods->goodsResume();
  for (const Ptr<PetObject>& pet : pets_) pet->petResume();
  for (const Ptr<Particles>& charge : bossParticles_) charge->start();
  if (boss_) boss_->fishResume();
  ship_->shipResume();
  angler_->playerResume();
  hook_->hookResume();
  line_->vropeResume();
  hud_->setVisible(true);
  for (Skeleton* effect : effects()) effect->resumePlayback();
  if (paused_ || !std::exchange(pullPending_, false)) return;
  hook_->hookMoveAction();
  angler_->pullPole();
}

std::vector<Skeleton*> PlayScene::effects() const {
  std::vector<Skeleton*> all = deadEffects_;
  for (const Weak<Skeleton>& effect : {introEffect_, thunderEffect_, netEffect_})
    if (effect) all.push_back(effect.get());
  return all;
}

void PlayScene::turnBossCharge() {
  if (isBossStage()) hud("Boss_charge")->run(forever(rotateBy(5, 360)));
}

// --- the captions

void PlayScene::gameTextEffect(int effect, bool force, bool sound) {
  if (bossPanel_ && bossPanel_->isActive()) return;
  if (!textEffect_) {
    Ptr<Armature> caption = Armature::create("Ani_TextEffect");
    textEffect_ = caption;
    caption->setPosition(kCentre);
    caption->onEvent([this](Armature*, Armature::Event event, const std::string& animation) {
      textEffectEvent(event, animation);
    });
    add(caption, StageZ::Caption);
  }
  if (textEffect_->playing() && !force) return;
  textEffect_->setVisible(true);
  if (isEnd(effect)) {
    gamePause();
    endPlay();
  }
  if (sound) stageSound(captionSound(effect));
  textEffect_->play(kCaptions[effect].animation);

  if (effect == ReadyGo) {
    gameResume();
    dragEnabled_ = true;
    spendUserData();
    run(sequence({delay(kPullsAfter), call([this] { startFish(); })}));
  } else if (effect == Clear && boss_) {
    boss_->removeFromParent();
    boss_ = nullptr;
  } else if (effect == TimeOver) {
    AchManager::getInstance()->addAchieveCount("GameOver", 1, true);
  }
}

void PlayScene::gameTextEffectStop(bool onlyWarning) {
  if (!textEffect_ || (onlyWarning && textEffect_->animation() != kCaptions[Warning].animation)) return;
  textEffect_->stop();
  textEffect_->setVisible(false);
}

void PlayScene::textEffectEvent(Armature::Event event, const std::string& animation) {
  if (event == Armature::Event::Started) {
    if (isEnd(animation)) startEnd();
  } else if (event == Armature::Event::LoopCompleted) {
    if (animation == kCaptions[Warning].animation) gameTextEffectStop(true);
  } else if (isEnd(animation)) {
    gameResult();
  } else if (animation == kCaptions[ReadyGo].animation && !pausePanel_->visible()) {
    if (paused_) gameResume();
    clockRunning_ = true;
    startFish();
    if (hasVoices() && UtilManager::isCalculateProbability(30)) stageSound(kVoiceStart);
  }
}

// What health is left turns into score, and what still lies on the deck flies home.
void PlayScene::startEnd() {
  hpBonus_ = hud<LoadingBar>("LoadingBar_HP")->percent();
  if (hpBonus_ > 0) schedule("hpToScore", 1 / hpBonus_, [this](float) { hpToScore(); });
  for (const Ptr<GoodsObject>& goods : goods_) {
    if (goods->isRemoved()) continue;
    goods->goodsResume();
    goods->CatchGoods(1);
  }
}

// --- frost

void PlayScene::freeze(float seconds) {
  if (isScheduled("schFreezeEffect")) {
    freeze_ += seconds;
    return;
  }
  freeze_ = seconds;
  schFreezeEffect(0);
  schedule("schFreezeEffect", 0.01, [this](float elapsed) { schFreezeEffect(elapsed); });
}

void PlayScene::schFreezeEffect(float elapsed) {
  if (paused_ || angler_->isDead()) return;
  freeze_ -= elapsed;
  if (freeze_ <= 0) {
    unschedule("schFreezeEffect");
    if (ice_) ice_->setVisible(false);
    return showThaw(angler_->position() + kThawAt, 1);
  }
  if (!ice_) {
    Ptr<Sprite> ice = Sprite::create("Player/Ice.png");
    ice_ = ice;
    ice->setScale(1.2f);
    add(ice, StageZ::Mark);
    Ptr<Armature> finger = Armature::create("Ani_Effect_Tutorial");
    finger->setPosition(kIceFinger);
    finger->setScale(0.5f);
    finger->setRotation(180);
    finger->play("Animation1");
    ice->add(finger, 1);
  }
  ice_->setPosition(angler_->position() + kIceAt);
  ice_->setVisible(true);
}

void PlayScene::showThaw(Vec2 position, float scale) {
  if (!thaw_) {
    Ptr<Armature> thaw = Armature::create("Ani_Effect_Frozen");
    thaw_ = thaw;
    add(thaw, StageZ::Mark);
  }
  thaw_->setVisible(true);
  thaw_->setPosition(position);
  thaw_->setScale(scale);
  thaw_->play("Animation1");
  thaw_->stopActions();
  thaw_->run(sequence({delay(1), hide()}));
}

}  // namespace game
