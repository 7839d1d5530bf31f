// What a catch does: score, combo, coins, health, and the surprises.
#include <algorithm>

#include "engine/Random.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/data/DataTrePet.h"
#include "game/data/Fish.h"
#include "game/player/StatsManager.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/SpawnManager.h"
#include "game/stage/StageSounds.h"
#include "game/sync/MapManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr int kRapid = 500;     // milliseconds
constexpr int kPraiseFrom = 2;  // quick ones after the first
constexpr int kBigCombo = 11;
constexpr double kDeadEffectSeconds = 3;
constexpr float kPotion = 0.15f, kFreezeSeconds = 2.5f;
constexpr int kMoreTime = 1000;

}  // namespace

void PlayScene::CatchProcess_Combo() {
  int64_t now = UtilManager::getServerCurrentMilliTime();
  // A catch exactly 4500 milliseconds after the last still continues the combo; one at 4501 begins
  // again at 1.
  combo_ = lastCatch_ + kComboWindow < now ? 1 : combo_ + 1;
  if (comboPanel_->visible()) {
    comboPanel_->stopActions();
    comboPanel_->setOpacity(100);
    // Always starts 10 below home, not from where the panel is, so quick catches that cut the
    // movement short can't make it wander.
    comboPanel_->setPosition(comboHome_ - Vec2{0, 10});
    comboPanel_->run(together({moveBy(0.2, {0, 10}), fadeTo(0.2, 255)}));
  }
  // Counts catches that follow each other within 500 milliseconds. The first leaves the counter at
  // 0, the second and third raise it to 1 and 2, and the fourth finds 2, earns the praise and
  // starts the count over.
  if (lastCatch_ + kRapid < now) {
    rapidCatches_ = 0;
  } else if (rapidCatches_++ >= kPraiseFrom) {
    sounds()->playSoundEffect(
        Random::any<Sound>({Sound::Praise1, Sound::Praise2, Sound::Praise3, Sound::Praise4}));
    angler_->effectEmoticon(Player::Nice, false);
    rapidCatches_ = 0;
  }
  // Set last, because both checks above compare with the catch before.
  lastCatch_ = now;
}

void PlayScene::CatchProcess_Score(int64_t score, bool comboBonus) {
  if (score == 0) return;
  // Whole factors: twice from a combo of 99 on.
  won_.score += score * (comboBonus ? (combo_ + 101) / 100 : 1);
  hud<Text>("Text_Score")->setText(UtilManager::numberWithComma(won_.score));
}

void PlayScene::CatchProcess_HP(float change, bool raw) {
  if (change == 0) return;
  // Healing is scaled by the recovery in percent unless `raw` is set: 40 at a recovery of 150
  // gives 60. Harm isn't scaled, and it alone brings the cry.
  if (change > 0) return angler_->addHP(raw ? change : change * stats()->getNowRecoveryData() / 100);
  angler_->addHP(change);
  cryOfPain();
}

// --- drops

bool PlayScene::takesGoods(int type) const {
  return type >= kGoodsGold && type <= kGoodsAddTime && type != kGoodsDStone;
}

Vec2 PlayScene::goodsCounter(int type) const {
  const char* counter = type == kGoodsGold  ? "Text_GetGold"
                        : type == kGoodsDia ? "Text_GetDia"
                                            : "Text_Score";
  return hud(counter)->position();
}

// The three surprises return early, as they change neither purse. All else is booked by
// FishingScene, and then both counters are written from won_.
void PlayScene::catchGoods(int type, int value) {
  switch (type) {
    case kGoodsFever:
      return CatchProcess_Special(kItemFever);
    case kGoodsPotion:
      return CatchProcess_Special(kItemPotion);
    case kGoodsAddTime:
      return CatchProcess_Special(kItemAddTime);
    default:
      FishingScene::catchGoods(type, value);
  }
  hud<Text>("Text_GetGold")->setText(UtilManager::numberWithDelimiterChar(won_.gold));
  hud<Text>("Text_GetDia")->setText(UtilManager::numberWithComma(won_.dia));
}

void PlayScene::GoldGoods(int count, Vec2 from) {
  for (int i = 0; i < count; ++i) dropGoods(kGoodsGold, static_cast<int>(maps()->getCoinValue()), from);
}

void PlayScene::dropTreasure(Vec2 from, int type, int number, int count, int goldInstead) {
  const ObjTrePet* record = recordOfPiece(type, number);
  // A piece without a record, or one whose pet is fully grown, becomes coins. With `count` 3 and
  // `goldInstead` 5, five coins fall instead of three pieces.
  if (!record || record->isLevelMax()) return GoldGoods(goldInstead, from);
  for (int i = 0; i < count; ++i) dropGoods(type, number, from);
}

// --- the surprises. What is landed while the stage waits takes effect afterwards, once.

void PlayScene::CatchProcess_Special(int kind) {
  if (paused_) {
    pendingSpecials_.push_back(kind);
    // One timer serves the whole list, however many surprises are waiting.
    if (!isScheduled("schSpecial")) schedule("schSpecial", 0.1, [this](float) { schSpecial(); });
    return;
  }
  switch (kind) {
    case kBlowfish:
      soundEffectLookup();
      angler_->effectEmoticon(Player::Cry, true);
      return angler_->poisonStart();
    case kOctopus:
      soundEffectLookup();
      sounds()->playSoundEffect(Sound::Ink);
      angler_->effectEmoticon(Player::Cry, true);
      for (int i = 0; i < 3; ++i) inkBlot();
      return;
    case kSquid:
      soundEffectLookup();
      return freeze(kFreezeSeconds);
    case kItemFever:
      angler_->effectEmoticon(Player::Heart, true);
      gameTextEffect(Fever);
      spawner_->feverSpawn();
      return flash(this, kCentre, StageZ::Caption);
    case kItemPotion:
      angler_->effectEmoticon(Player::Healed, true);
      // Raw, so a potion heals 15 percent of the full health whatever the recovery is: 300 of
      // 2000.
      return CatchProcess_HP(angler_->getMaxHP() * kPotion, true);
    case kItemAddTime:
      angler_->effectEmoticon(Player::Heart, true);
      // The limit is a plain trip's, also in a boss stage, which begins with less.
      timer_ = std::min(timer_ + kMoreTime, static_cast<int>(stats()->getNowGameTimeMax()));
      return;
    default:
      return;
  }
}

void PlayScene::schSpecial() {
  if (paused_) return;
  // Must come before the loop. If a surprise pauses the stage, those after it go back to the list,
  // which the exchange has emptied, and CatchProcess_Special() can schedule the timer again.
  unschedule("schSpecial");
  for (int kind : std::exchange(pendingSpecials_, {})) CatchProcess_Special(kind);
}

void PlayScene::inkBlot() {
  Ptr<Sprite> ink = Sprite::create("res/Effect/ink.png");
  ink->setPosition(
      Vec2{static_cast<float>(Random::range(105, 986)), static_cast<float>(Random::range(140, 260))});
  ink->setName("sprInk");
  ink->setScale(0);
  ink->setRotation(Random::real(0, 360));
  add(ink, StageZ::Mark);
  // The list keeps the blots so that clearWater() can remove them. Each one is gone from sight
  // after 4.5 to 5.8 seconds.
  inkBlots_.push_back(ink);
  ink->run(sequence({delay(Random::real(0, 0.3f)), scaleTo(1, Random::real(0.6f, 1.4f)),
                     delay(Random::real(3, 4)), fadeOut(0.5)}));
}

void PlayScene::soundEffectLookup() { sounds()->playSoundEffect(Sound::VoiceLookout); }

void PlayScene::shockEffect(float seconds) {
  // Tests and sets the flag in one step. A second shock during the first neither restarts nor
  // lengthens it.
  if (std::exchange(shocked_, true)) return;
  sounds()->playSoundEffect(Sound::Shock, true, 3);
  angler_->blinkShock();
  hook_->pauseActions();
  // The wait runs on the angler, not on the hook, whose actions have just been paused.
  angler_->run(sequence({delay(seconds), call([this] { shockExit(); })}));
}

// The angler pulls as soon as the shock lets him go.
void PlayScene::shockExit() {
  // Cleared first, because mayPull() and holdsHook() go by it.
  shocked_ = false;
  angler_->endShock();
  // Cuts off the sound of the shock, together with all other effects that are playing.
  sounds()->stopAllEffects();
  hook_->resumeBranch();
  if (paused_) {
    // In a paused stage the pull is only noted.
    pullPending_ = true;
    return;
  }
  hook_->hookMoveAction();
  angler_->pullPole();
}

// The hook lies deeper while the game fishes by itself.
StageHost::Band PlayScene::hookBand() const { return autoGame_ ? Band{50, 55} : Band{200, 205}; }

void PlayScene::showDeadEffect(Vec2 position, bool bad) {
  // The first catch on the deck ends the practice. The exchange clears the flag, so later catches
  // don't move the lesson on again.
  if (std::exchange(practising_, false)) lessonGoesOn();
  bool big = combo_ >= kBigCombo;
  // A bad catch sounds and looks bad even in a combo of 11 or more.
  sounds()->playSoundEffect(bad ? Sound::BadCatch : big ? Sound::BigCatch : Sound::Catch);
  showBurst(position, bad ? "fishing_bad" : big ? "fishing_combo" : "fishing_normal", kDeadEffectSeconds);

  // The net that comes by itself is thrown only during plain fishing: no pause, no fight with the
  // boss, no other net out, and no boss in sight. isEnableActItemNet() is asked last, once all of
  // this holds.
  bool quiet = !paused_ && isRunning() && fight_ == BossFight::None && !net_;
  if (quiet && !(boss_ && boss_->visible()) && stats()->isEnableActItemNet()) specialItem(false);
}

// --- rows of the result

void PlayScene::insertFishResult(const std::string& fish) { ++fishResults_[getFishIcon(fish)]; }

void PlayScene::insertItemResult(const std::string& picture, int count) { itemResults_[picture] += count; }

}  // namespace game
