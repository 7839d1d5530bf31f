// The gauge that every catch charges, and the boss that it calls.
#include <algorithm>

#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/stage/BossLayer.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"

namespace game {

namespace {

constexpr Color kGray{166, 166, 166};
constexpr float kAboveSkills = 190;

}  // namespace

// The gauge doesn't rise at the catch but when the spark arrives, 0.9 to 1.2 seconds later. The
// icon waits the same `seconds` before it blinks, so that both fall together.
void PlayScene::bossParticleEffect(Vec2 position) {
  double seconds = Random::real(0.9f, 1.2f);
  Widget* charge = hud("Boss_charge");
  charge->run(sequence({delay(seconds), repeat(sequence({tintTo(0.1, kGray), tintTo(0.1, kWhite)}), 5)}));
  Ptr<Particles> spark = Particles::create("res/Ani/particle_BossGauge.plist");
  spark->setPosition(position);
  add(spark, StageZ::Caption);
  bossParticles_.push_back(spark);
  // Lies below the screen, which makes the spark swing downwards before it climbs to the gauge.
  Vec2 dip{static_cast<float>(Random::range(0, 1136)), -static_cast<float>(Random::range(300, 600))};
  // `raw` serves only for the comparison in the list. A Ptr held by the spark's own action would
  // keep the spark alive in a circle.
  spark->run(sequence({bezierTo(seconds, position, dip, charge->position()), hide(),
                       call([this] { addCountBossMode(); }), delay(0.5),
                       call([this, raw = spark.get()] { std::erase(bossParticles_, raw); }), removeSelf()}));
  sounds()->playSoundEffect(Sound::BossGauge);
}

void PlayScene::addCountBossMode() {
  // Several sparks may be on their way when the gauge fills. With a target of 3 the third calls
  // the boss and a fourth changes nothing.
  if (fight_ != BossFight::None || fishCount_ >= fishTarget_) return;
  if (++fishCount_ == fishTarget_) callingBoss();
}

void PlayScene::callingBoss() {
  hud("Btn_Skill")->setVisible(false);
  hud("Btn_Skill_Pet")->setVisible(false);
  gameTextEffect(BossWarning);
  fight_ = BossFight::Called;
  spawner_->stopSpawn();
  spawner_->bossSpawn();
  if (net_) return;  // it keeps the fish that it was paid for
  // With the boss in the left half the fish are sent right, otherwise, or without a boss, the
  // other way.
  bool right = boss_ && boss_->x() <= kCentre.x;
  // Loops over a copy, since a fish that leaves may take itself off fishes_.
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) fish->FishOutMoveDirection(right);
}

void PlayScene::initBossPanel() {
  if (isBossTaken() || !boss_) return;
  fight_ = BossFight::Duel;  // also when he is hooked again on his way out
  if (!bossPanel_) bossPanel_ = add(make<BossLayer>(this), StageZ::Duel);
  gameTextEffectStop(false);
  // The hook carries a fish made from the boss's key while he himself is hidden. bossModeRunaway()
  // undoes both after a lost duel.
  hook_->createFish(boss_->key());
  boss_->setVisible(false);
  bossPanel_->initBossPanel();
  hud_->setVisible(false);  // its numbers stand where the boss's are now
}

// Back to fishing. After a lost duel the gauge starts again.
void PlayScene::bossModeRunaway(bool won) {
  // Without a fight there is nothing to end, so a second call after a lost duel does nothing.
  if (fight_ == BossFight::None) return;
  fight_ = won ? BossFight::Won : BossFight::None;
  hud("Btn_Skill")->setVisible(true);
  hud("Btn_Skill_Pet")->setVisible(!petOrder_.empty());
  // After a win the hook keeps its fish until moveBossFish() has brought it in.
  if (won) return;
  fishCount_ = 0;
  // Needed because callingBoss() stopped the spawning.
  spawner_->gameStart(false);
  hook_->removeFish();
  if (boss_) boss_->setVisible(true);
}

void PlayScene::showBossRunaway(Vec2 position) {
  angler_->effectEmoticon(Player::Sad, true);
  Node* miss = child("Miss");
  if (!miss) miss = add(Sprite::create("Miss.png"), StageZ::Mark, -1, "Miss");
  // The sprite is used again, so an earlier fade must not go on. An escape right of the centre at
  // height 120 shows it at 1065, 190.
  miss->stopActions();
  miss->setPosition(position.x > kCentre.x ? 1065 : 75, std::max(position.y, kAboveSkills));
  miss->setVisible(true);
  miss->setOpacity(255);
  miss->run(sequence({delay(0.5), fadeOut(1)}));
}

void PlayScene::effectTakenBossFish() {
  if (!boss_) return;
  if (!bossTakenEffect_)
    bossTakenEffect_ =
        add(Skeleton::create("Ani/Effect_BossClear.json", "Ani/Effect_BossClear.atlas"), StageZ::Mark);
  bossTakenEffect_->setVisible(true);
  bossTakenEffect_->setPosition(boss_->position());
  bossTakenEffect_->setAnimation("animation", false);
}

void PlayScene::setBossCamara(bool on) {
  if (on) {
    drawFishLine(kByForce);
    Size boss = boss_ ? boss_->pictureSize() : Size{};
    Vec2 there = kCentre - hook_->position() + Vec2{boss.width, boss.height} / 2;
    // Further on it would show what lies beyond the sea.
    const Vec2 limit = Vec2{kCanvas.width, kCanvas.height} * ((kCloseUp - 1) / 2);
    // A picture enlarged around its centre spills over evenly: at a factor of 1.5, a width of 1000
    // leaves 250 on each side to move within.
    there.x = std::clamp(there.x, -limit.x, limit.x);
    there.y = std::clamp(there.y, -limit.y, limit.y);
    return closeUp(there);
  }
  endCloseUp();
  drawFishLine(kByForce);
}

void PlayScene::moveBossFish() {
  hook_->moveBossFish(ship_->position(), [this] {
    if (!boss_) return;
    // The real boss takes the place of the hook's fish, at the same spot.
    hook_->removeFish();
    boss_->setPosition(hook_->position());
    boss_->takenFish();
    startFish();
    for (const Ptr<FishObject>& fish : std::vector(fishes_))
      if (fish->isHooked()) fish->takenFish(true);
    // Comes last, after the boss and the hooked fish have been taken.
    payTakings();
  });
}

}  // namespace game
