// Bombs on the kraken, blows on the angler, and what falls into the water.
#include "engine/Label.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/player/StatsManager.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Player.h"
#include "game/stage/StageSounds.h"
#include "game/worldboss/AnglerHealth.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

// Settles both sides of the fight: a bomb's rectangle becomes damage to the kraken, and his blow
// becomes lost health and a thrown angler. checkHitTarget picks the part that was hit by the
// kraken's state and passes the scaled damage to hitBoss, which wounds him, shows the number and
// drops gold. Blows come in through setPlayerHP, which shakes the scene, throws the angler and
// makes him invincible for a while. knocked_ is set while a sideways throw lasts and is cleared by
// the throw's last step.
constexpr float kOnHead = 1.5f, kOnBody = 0.2f, kStrong = 2;
constexpr float kOnDizzyBody = 0.5f;  // while no target shows on the head
constexpr float kInvincible = 1.5f;
// Both the length of a throw and the room it needs at the edge, see knock().
constexpr float kKnock = 100;
constexpr int kGoldPerLevel = 10;
constexpr double kBlastSeconds = 1.5, kKnockSeconds = 0.25, kShakeSeconds = 0.01;

// Only the middle of a target counts.
bool touches(const Skeleton* marker, Rect bomb) {
  // The middle half in both directions: a box 80 wide and 40 high at (100, 200) counts from 120 to
  // 160 across and from 210 to 230 upwards.
  const Rect box = marker->box();
  return marker->visible() &&
         Rect{box.x + box.width / 4, box.y + box.height / 4, box.width / 2, box.height / 2}.meets(bomb);
}

}  // namespace

// --- on the kraken

bool WorldBossScene::checkHitTarget(Rect bomb, int kind, Vec2 position) {
  // With attack data of 100 and a percent factor of 1 a strong bomb starts at 200. That makes 200
  // on an arm's target, 300 on the head's, 100 on a dizzy body and 40 on the body otherwise.
  const float damage = static_cast<float>(stats()->getNowAtkData()) *
                       (kind == BombObject::Strong ? kStrong : 1) * stats()->getKrakenDamagerPercent();
  const int state = boss_->state();
  if (state == LeftArm || state == RightArm) {
    // The first touched marker takes the bomb, so a bomb that covers two uses up one. While an arm
    // is out the body isn't tested at all.
    for (Skeleton* marker : state == LeftArm ? leftArmMarkers_ : rightArmMarkers_) {
      if (!touches(marker, bomb)) continue;
      // Used up: touches() refuses hidden markers until showTarget() brings them back.
      marker->setVisible(false);
      hitBoss(bomb, position, damage);
      return true;
    }
    return false;
  }
  if (state == Slam || state == Dead) return false;
  // While the kraken is dizzy only the target on the head counts, and it stays however often it is hit.
  if (headMarker_->visible()) {
    if (!touches(headMarker_, bomb)) return false;
    hitBoss(bomb, position, damage * kOnHead);
    return true;
  }
  if (!boss_->checkHitBoss(bomb)) return false;
  hitBoss(bomb, position, damage * (state == Groggy ? kOnDizzyBody : kOnBody));
  return true;
}

void WorldBossScene::hitBoss(Rect bomb, Vec2 position, float damage) {
  boss_->bossDamaged(damage);
  showDamage(hud_, position, damage)->setAnchor({0, 0.5f});
  sounds()->playSoundEffect(Sound::Bomb);
  // Gold starts three quarters along the bomb's box in both directions; a kraken of level 3 passes
  // 30 as its amount.
  const Vec2 corner{bomb.x + bomb.width * 0.75f, bomb.y + bomb.height * 0.75f};
  dropGoods(kGoodsGold, boss_->level() * kGoldPerLevel, corner);
}

Node* WorldBossScene::showDamage(Node* parent, Vec2 position, float damage) {
  // The fraction is cut off, not rounded: 12.9 is shown as 12.
  Ptr<BitmapLabel> number =
      make<BitmapLabel>(std::to_string(static_cast<int>(damage)), "Common/Fonts/BossDamage.fnt");
  number->setName("bossDamage");
  number->setPosition(position);
  parent->add(number, 1);
  // It waits 0.3 seconds, rises and fades for 0.3 more, then removes itself, so a caller shouldn't
  // keep the returned pointer.
  number->run(sequence({delay(0.3), together({moveBy(0.3, {0, 100}), fadeTo(0.3, 100)}), removeSelf()}));
  return number.get();
}

void WorldBossScene::showBombEffect(Vec2 position, int kind) {
  showBurst(position, kind == BombObject::Strong ? "bombB" : "bombA", kBlastSeconds);
}

void WorldBossScene::removeBombObject(BombObject* bomb) { std::erase(bombs_, bomb); }

// --- on the angler

StageHost::HealthClock WorldBossScene::healthClock() const {
  // The pause is asked first, so a paused scene is Held whether it runs or not.
  if (paused_) return HealthClock::Held;
  return isRunning() ? HealthClock::Steady : HealthClock::Stands;
}

void WorldBossScene::updateHPBar(bool) {
  if (health_) health_->show(angler_->getHP(), angler_->getMaxHP());
}

void WorldBossScene::setPlayerHP(float amount) {
  // A blow that gets through sets 1.5 seconds of invincibility below, so an arm that goes on
  // touching him costs health once in that time.
  if (!isRunning() || angler_->isInvincible() || boss_->isDead()) return;
  shake(boss_->state());
  sounds()->vibrate(1);
  worldBossDamageEffect(boss_->state());
  angler_->addHP(amount);
  showDamage(health_, {0, 18}, amount);
  angler_->setInvincible(kInvincible);
  cryOfPain();
}

// The moves of a case add up to zero, so the scene ends where it began: for an arm -20 + 15 - 15 +
// 20 = 0. A new case has to keep to that, or the scene would drift with the blows.
void WorldBossScene::shake(int state) {
  auto shaking = [this](std::initializer_list<Vec2> ways) {
    Actions steps;
    for (Vec2 way : ways) steps.push_back(moveBy(kShakeSeconds, way));
    run(sequence(steps));
  };
  switch (state) {
    case FallingArms:
      return shaking({{0, 15}, {0, -15}, {0, 15}, {0, -15}});
    case SweepFromLeft:
      return shaking({{10, 0}, {-10, 0}, {10, 0}, {-10, 0}});
    case SweepFromRight:
      return shaking({{-10, 0}, {10, 0}, {-10, 0}, {10, 0}});
    case LeftArm:
    case RightArm:
      return shaking({{0, -20}, {0, 15}, {0, -15}, {0, 20}});
    default:
      return shaking({{0, -5}, {0, 5}, {0, -5}, {0, 5}});
  }
}

// A sweep throws the angler away from where it came, an arm towards its own side.
void WorldBossScene::worldBossDamageEffect(int state) {
  if (state == FallingArms || state == Slam) {
    // Up for half the time and down for the other half, so his height is the same afterwards.
    angler_->run(sequence({moveBy(kKnockSeconds / 2, {0, kKnock}), moveBy(kKnockSeconds / 2, {0, -kKnock})}));
  } else if (state == SweepFromLeft || state == RightArm) {
    knock(kKnock);
  } else if (state == SweepFromRight || state == LeftArm) {
    knock(-kKnock);
  } else if (state == BothSides) {
    knock(chance(50) ? kKnock : -kKnock);
  }
}

// The angler can't be steered meanwhile, and the finger goes on with him from where he lands.
void WorldBossScene::knock(float way) {
  // Without room for the whole throw there is none, instead of a shorter one. On the way left he
  // is thrown from 100 to 0, but at 99 he stays and can still be steered.
  if (way > 0 ? angler_->x() > kCanvas.width - kKnock : angler_->x() < kKnock) return;
  knocked_ = true;
  angler_->run(sequence({moveBy(kKnockSeconds, {way, 0}), call([this] {
                           knocked_ = false;
                           startDrag(lastTouch_);
                         })}));
}

// --- drops

bool WorldBossScene::takesGoods(int type) const {
  return type == kGoodsGold || type == kGoodsDia || type == kGoodsDStone || type == kGoodsTreasureLegend;
}

}  // namespace game
