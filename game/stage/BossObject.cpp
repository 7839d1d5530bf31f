/*
 * Moves a stage's boss through its visits and pays out once it is beaten. comeBack starts a visit:
 * BossMoveSide and BossMoveToDestination then call each other through action sequences until the
 * passes are used up and runaway hides it. catched breaks that chain and opens the duel, in which
 * addNowBossHp changes the health. A lost duel goes through releasedFish to runaway; a won one
 * begins with effectTakenFish, and takenFish books the score, counts and goods.
 */
#include "game/stage/BossObject.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/data/Fish.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Odds.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/SpawnManager.h"
#include "game/stage/StageSounds.h"
#include "game/sync/AchManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr float kLeftEnd = -500, kRightEnd = 1636, kMiddle = 568;
constexpr float kFlight = 1700;  // points a second
constexpr double kClearAfter = 4;
constexpr double kSlowest = 700;
constexpr int kPasses = 2;
constexpr float kFirstHealth = 0.4f;                          // the part that is left of it in the lessons
constexpr int64_t kBetweenBlows = 80'000, kInARow = 150'000;  // microseconds, between two that are heard
constexpr float kSoftly = 0.5f;

float inWater(float height) { return std::clamp(height, 70.0f, 330.0f); }
// Draws 30 to 289, so the lowest are raised to 70: a draw of 12 makes 42 and gives 70, one of 200
// gives 230.
float anyDepth() { return inWater(static_cast<float>(Random::plain() % 260 + 30)); }

// The cry of a boss that is beaten, by its sea.
Sound cryOf(int map) {
  switch (map) {
    case 1:
    case 9:
      return Sound::BossCry1;
    case 6:
    case 13:
      return Sound::BossCry6;
    case 7:
    case 12:
      return Sound::BossCry7;
    case 14:
      return Sound::BossCry14;
    default:
      return map >= 2 && map <= 11 ? Sound::BossCry3 : Sound::BossCry15;
  }
}

}  // namespace

BossObject::BossObject(PlayScene* stage) : stage_(stage) {
  const SpawnMapData& table = *maps()->getMapData();
  bool left = Random::plain() % 2 == 0;
  float height = SpawnManager::entryHeight();
  fullHealth_ = health_ = table.bossHealth * (stage->isBossLesson() ? kFirstHealth : 1);
  key_ = stage->isTovelSpot() || table.boss.empty() ? "Boss_0" : table.boss[0];
  score_ = getFishScore(key_) * static_cast<int>(table.level);

  figure_ = add(Armature::create(key_));
  // The place has to be set before comeBack, whose first move reads x() to tell the side.
  setPosition(left ? kLeftEnd : kRightEnd, height);
  comeBack();
  stage->getPlayer()->effectEmoticon(Player::Warning, true);
}

void BossObject::comeBack() {
  stopActions();  // he may still be fleeing, and would be gone at the end of it
  setVisible(true);
  passesLeft_ = kPasses;
  BossMoveSide();
}

// The pictures face left.
void BossObject::face(bool right) { figure_->setScaleX(right ? -1 : 1); }

void BossObject::scaleAniFish() { figure_->setScaleX(figure_->scaleX() == 1 ? -1 : 1); }

void BossObject::BossMoveSide() {
  // The count is tested before it falls: with kPasses at 2 the first and second calls swim, and
  // the third finds 0 and flees.
  if (passesLeft_-- < 1) return runaway();
  // runaway leaves the figure at 150, so a boss that is called again has to be made solid here.
  figure_->setOpacity(255);
  figure_->setSpeed(1);
  figure_->play("Animation_Move", Armature::Loop::Yes);
  bool left = x() < kMiddle;
  face(left);
  run(sequence(
      {moveTo(3, {left ? -300.0f : 1436.0f, anyDepth()}), call([this] { BossMoveToDestination(); })}));
}

// Straight across, in a bow, turning back just before the edge, or doubling back on the way.
void BossObject::BossMoveToDestination() {
  figure_->play("Animation_Move", Armature::Loop::Yes);
  const double speed = std::max<double>(Random::plain() % 1000, kSlowest);
  float height = anyDepth();
  bool right = x() < kMiddle;
  face(right);
  float end = right ? kRightEnd : kLeftEnd, edge = static_cast<float>(Random::range(50, 150));
  float turn = right ? kCanvas.width - edge : edge;
  // Timed for the whole way to the far end: from -300 to 1636 at 700 points a second it takes
  // about 2.8 seconds.
  double seconds = std::abs(end - x()) / speed;
  Vec2 from = position();
  auto rest = [] { return delay(Random::real(0.05f, 0.1f)); };
  auto side = call([this] { BossMoveSide(); });
  auto flip = [this] { return call([this] { scaleAniFish(); }); };
  switch (Random::range(1, 4)) {
    case 1:
      run(sequence({moveTo(seconds, {end, height}), side}));
      break;
    case 2: {
      float bow = (end - from.x) / 10 * Random::real(-1, 1);
      Vec2 middle{(end + from.x) / 2, (height + from.y) / 2 + bow};
      run(sequence({bezierTo(seconds, from, middle, {end, height}), side}));
      break;
    }
    case 3:
      // Past the middle by now, it picks the opposite direction when it calls itself. BossMoveSide
      // isn't reached, so turning back uses up no pass.
      run(sequence({moveTo(seconds, {turn, height}), rest(), call([this] { BossMoveToDestination(); })}));
      break;
    default: {
      float third = (end - from.x) / 3;
      // Two thirds out, one back, two on: from -300 to 1636 it goes to about 991, back to 345,
      // then to the end. The parts add up to 5/3 of the time, which keeps the speed even, and the
      // two flips leave it facing forwards again.
      run(sequence({moveTo(2 * seconds / 3, {from.x + 2 * third, height}), rest(), flip(),
                    moveTo(seconds / 3, {from.x + third, height}), rest(), flip(),
                    moveTo(2 * seconds / 3, {end, from.y}), rest(), side}));
    }
  }
}

void BossObject::catched(Node*, Vec2) {
  stopActions();
  stage_->gamePause();
  figure_->play("Animation_Catch", Armature::Loop::Yes);
  stage_->initBossPanel();
}

void BossObject::releasedFish() {
  setY(belowSurface(y()));
  runaway();
}

void BossObject::runaway() {
  stage_->bossModeRunaway(false);
  stage_->showBossRunaway(position());
  stopActions();
  figure_->setOpacity(150);
  figure_->play("Animation_Move", Armature::Loop::Yes);
  float way = static_cast<float>(Random::plain() % 100);
  if (Random::plain() % 2 != 0) way = -way;
  // Flees to the nearer end, up to 99 points higher or lower but within the water. At 1700 points
  // a second, 850 points take half a second.
  Vec2 end{x() < kMiddle ? kLeftEnd : kRightEnd, inWater(y() + way)};
  face(end.x > x());
  run(sequence({moveTo(position().distance(end) / kFlight, end), hide()}));
}

// A turning reel strikes forty times a second. So many sounds are a roar: a dozen are heard, and softer than
// a single one.
void BossObject::hearBlow() {
  const Sound sound = chance(50) ? Sound::BossHit1 : Sound::BossHit2;
  const int64_t now = Clock::get().steadyMicros(), since = now - lastBlow_;
  if (since < kBetweenBlows) return;
  // Only a blow that is heard moves the mark. With blows every 25 milliseconds, those at 25, 50
  // and 75 are dropped and the one at 100 sounds softly; if dropped ones counted too, a steady
  // turn would stay silent.
  lastBlow_ = now;
  sounds()->playSoundEffect(sound, false, since < kInARow ? kSoftly : 1);
}

// A negative change is a blow and is heard. The health stays between 0 and full, and reaching 0
// starts nothing here: the caller has to look at health().
void BossObject::addNowBossHp(float change) {
  if (change < 0) hearBlow();
  health_ = std::clamp(health_ + change, 0.0f, fullHealth_);
}

void BossObject::effectTakenFish() {
  sounds()->playSoundEffect(cryOf(player()->getMap()));
  stage_->endPlay();
  stage_->effectTakenBossFish();
  stage_->getPlayer()->effectEmoticon(Player::Heart, true);
  stage_->setBossCamara(true);
  once("afterEffectTakenFish", PlayScene::kMoment, [this](float) { afterEffectTakenFish(); });
}

void BossObject::afterEffectTakenFish() {
  stage_->setBossCamara(false);
  if (hasVoices() && chance(30))
    sounds()->playSoundEffect(chance(50) ? Sound::VoiceBossLanded1 : Sound::VoiceBossLanded2);
  stage_->moveBossFish();
}

void BossObject::takenFish() {
  stage_->CatchProcess_Score(score_, false);
  achievements()->addAchieveCount("BossCount", 1, kSaveNow);
  achievements()->addFishCount(key_, 1, kSaveNow);
  stage_->showDeadEffect(position(), false);
  achievements()->addQuestCount("DBossGet", 1, kSaveNow);
  if (key_ == "Boss_6") achievements()->addStoryCount("Medal_Fighter", 1);
  FishToGoods();
}

void BossObject::FishToGoods() {
  stage_->insertFishResult(key_);
  if (key_ == "Boss_0") {
    for (int i = Odds::kTovelStones.draw(); i > 0; --i) stage_->dropGoods(kGoodsTStone, 1, position());
    if (chance(Odds::kCrown)) stage_->dropTreasure(position(), kGoodsTreasureLegend, Odds::kCrownNumber);
  }
  stage_->GoldGoods(Odds::kBossCoins.draw(), position());
  for (int i = Odds::kBossDia.draw(); i > 0; --i) stage_->dropGoods(kGoodsDia, 1, position());
  if (chance(Odds::kBossTreasures)) dropTreasures();
  if (chance(Odds::kBossPet)) {
    int pet = Odds::petOfBoss(player()->getMap());
    for (int i = Odds::kBossPieces.draw(); i > 0; --i) stage_->dropGoods(pet, 1, position());
  }
  // Gone, but the stage goes on until everything has been picked up.
  setVisible(false);
  // Runs on the hidden boss itself, so removing it or stopping its actions within these four
  // seconds would keep Clear from being shown.
  run(sequence({delay(kClearAfter), call([this] { stage_->gameTextEffect(PlayScene::Clear); })}));
}

void BossObject::dropTreasures() {
  for (int i = Odds::kBossPieces.draw(); i > 0; --i) {
    const Odds::Piece piece = Odds::pieceOfBoss(player()->getMap());
    stage_->dropTreasure(position(), piece.type, piece.number);
  }
}

}  // namespace game
