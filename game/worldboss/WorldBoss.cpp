/*
 * Runs the kraken as a state machine tied to his animations. A fast timer decides when to cast,
 * strike or recover and starts an animation; its start sets the state and the targets, and its end
 * calls the skill or plays what follows. Blows come in through bossDamaged(), which can interrupt
 * this with a flinch or end it with his death.
 */
#include "game/worldboss/WorldBoss.h"

#include <algorithm>

#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/ui/Artwork.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

constexpr Color kHurt{255, 0, 0};
constexpr double kMelt = 0.22;  // from one pose into the next

// What follows an animation by itself, in a loop.
struct Follow {
  std::string_view after, next;
};
// The loops "skill5_ing" and "skill34_ing" have no follower here: he stays in them until idle() or
// another animation is played.
constexpr Follow kFollows[] = {{"appear", "idle"},
                               {"idle_damage", "idle"},
                               {"groggy_start", "groggy_ing"},
                               {"groggy_damage", "groggy_ing"},
                               {"groggy_end", "idle"},
                               {"skill1_L_cast", "skill1_L_ing"},
                               {"skill1_L_damage", "skill1_L_ing"},
                               {"skill1_L_attack", "idle"},
                               {"skill1_R_cast", "skill1_R_ing"},
                               {"skill1_R_damage", "skill1_R_ing"},
                               {"skill1_R_attack", "idle"},
                               {"skill5_cast", "skill5_ing"}};

// What he does when he is hit meanwhile.
constexpr std::pair<std::string_view, std::string_view> kFlinches[] = {{"skill1_L_ing", "skill1_L_damage"},
                                                                       {"skill1_R_ing", "skill1_R_damage"},
                                                                       {"groggy_ing", "groggy_damage"},
                                                                       {"idle", "idle_damage"}};

// He gets faster with his level, but never too fast.
constexpr double kFastest = 4;
// 7 seconds at level 1, 5 at level 21, and 4 from level 31 on.
float getSkillLimitTime(int level) { return static_cast<float>(std::max(kFastest, 7 - 0.1 * (level - 1))); }
// 6 seconds at level 1, 5 at level 21, and 4 from level 41 on.
float getGroggyLimitTime(int level) { return static_cast<float>(std::max(kFastest, 6 - 0.05 * (level - 1))); }

}  // namespace

WorldBoss::WorldBoss(WorldBossScene* fight) : fight_(fight) {
  skeleton_ = add(Skeleton::create(artwork()->getPlayerSkeletonDataCache("Ani/kraken_boss.json")), 1);
  skeleton_->setMix(kMelt);
  skeleton_->onStart = [this](const std::string& animation) { animStarted(animation); };
  skeleton_->onComplete = [this](const std::string& animation) { animEnded(animation); };
  skeleton_->onEvent = [this](const std::string& event) {
    if (event != "hit") return;
    sounds()->playSoundEffect(Sound::ArmHits);
    // LeftArm stands for both arms, as getDamage() treats them alike.
    fight_->setPlayerHP(-getDamage(LeftArm));
  };
  schedule("schBossState", 0.01, [this](float elapsed) { schBossState(elapsed); });
}

void WorldBoss::resetBoss() {
  level_ = player()->getWBLevel();
  hp_ = static_cast<double>(player()->getWBHp());
  maxHp_ = static_cast<double>(player()->getWBMaxHp());
  atk_ = player()->getWBAtk();
  play("appear");
  pauseBranch();
  pauseTimers();
}

void WorldBoss::startBoss() {
  resumeBranch();
  resumeTimers();
}

// --- what he decides

void WorldBoss::schBossState(float elapsed) {
  // While a skill is carried out for him the clock stands still; it runs again when "idle" starts
  // and animStarted() sets Idle.
  if (state_ != Idle && state_ != LeftArm && state_ != RightArm && state_ != Groggy) return;
  stateTimer_ += elapsed;
  if (state_ == Idle)
    castSkill();
  else if (state_ == Groggy)
    recover();
  else
    strike();
}

void WorldBoss::castSkill() {
  if (stateTimer_ < idleDelay_) return;
  // The first big skill comes after three small ones, later ones after three to five.
  if (idleCount_ == bigSkillAfter_) return threaten();
  constexpr int kSkills[] = {SweepFromLeft, SweepFromLeft, SweepFromRight, SweepFromRight,
                             BothSides,     FallingArms,   FallingArms};
  // Repeated entries are the odds: 2 in 7 for each single sweep and for the falling arms, 1 in 7
  // for both sides. The state is set now, because animEnded() reads it after the cast to know
  // which skill to show.
  setState(kSkills[Random::range(1, 7) - 1]);
  play("skill5_cast");
  idleDelay_ = Random::real(1.5f, 3);
  ++idleCount_;
}

void WorldBoss::threaten() {
  constexpr int kBigSkills[] = {Slam, LeftArm, RightArm};
  // For an arm, the time limit of strike() starts here and not when the targets appear, so the
  // threat and the raising of the arm use up part of it.
  setState(kBigSkills[Random::range(1, 3) - 1]);
  play("skill34_cast");
  idleCount_ = 0;
  bigSkillAfter_ = Random::range(3, 5);
}

// With all targets of that arm hit in time, he is dizzy and strikes nobody.
void WorldBoss::strike() {
  const bool left = state_ == LeftArm;
  const std::string& now = skeleton_->animation();
  if (!fight_->hasTarget(left)) {
    // Only the waiting loops lead to dizziness. The attack hides the targets too, but then its own
    // animation is playing, and he doesn't get dizzy from it.
    if (now == "skill1_L_ing" || now == "skill1_R_ing") play("groggy_start");
    return;  // he still flinches, or raises the arm
  }
  if (stateTimer_ < getSkillLimitTime(level_)) return;
  stateTimer_ = 0;
  play(left ? "skill1_L_attack" : "skill1_R_attack");
}

void WorldBoss::recover() {
  if (stateTimer_ < getGroggyLimitTime(level_)) return;
  // He stays Groggy until "idle" starts, so without this the next tick would begin "groggy_end"
  // anew.
  stateTimer_ = 0;
  play("groggy_end");
}

void WorldBoss::setState(int state) {
  // The timer restarts only on a real change. After a flinch "idle" starts again in the same
  // state, so hitting him doesn't put off his next skill.
  if (std::exchange(state_, state) != state) stateTimer_ = 0;
}

// --- how he shows it

void WorldBoss::play(std::string_view animation, bool loop) { skeleton_->setAnimation(animation, loop); }

void WorldBoss::animStarted(const std::string& animation) {
  // Death is final: an animation that starts later can't bring back another state or its targets.
  if (state_ == Dead) return;
  if (animation == "appear") setState(Appearing);
  if (animation == "idle") {
    setState(Idle);
    fight_->hideTarget();
  } else if (animation == "dead") {
    setState(Dead);
    fight_->hideTarget();
    fight_->stopSkill();
  } else if (animation == "groggy_start") {
    setState(Groggy);
    fight_->showTarget(WorldBossScene::Head);
  } else if (animation == "skill1_L_cast") {
    fight_->showTarget(WorldBossScene::OnLeftArm);
  } else if (animation == "skill1_R_cast") {
    fight_->showTarget(WorldBossScene::OnRightArm);
  } else if (animation == "skill1_L_attack" || animation == "skill1_R_attack") {
    fight_->hideTarget();
  }
}

void WorldBoss::animEnded(const std::string& animation) {
  if (state_ == Dead) {
    if (animation == "dead") fight_->gameTextEffect(FishingScene::Clear);
    return;
  }
  if (animation == "appear") fight_->showPlayer();
  if (animation == "skill5_cast") fight_->showSkill(state_);
  if (animation == "skill34_cast") {
    // All three big skills share this threat, and only the state tells which one comes.
    if (state_ == LeftArm) return play("skill1_L_cast");
    if (state_ == RightArm) return play("skill1_R_cast");
    if (state_ != Slam) return;
    fight_->showSkill(Slam);
    return play("skill34_ing", true);
  }
  for (const Follow& follow : kFollows)
    if (animation == follow.after) return play(follow.next, true);
}

// --- blows

void WorldBoss::bossDamaged(float amount) {
  // Set with the deadly blow itself, while the state Dead follows from the start of the animation.
  // Further blows neither count nor score.
  if (dead_) return;
  if (amount > 0) showDamageAni();
  hp_ -= amount;
  fight_->addScore(static_cast<int64_t>(amount));  // in full, also what the last blow takes beyond his health
  if (hp_ <= 0) {
    hp_ = 0;
    dead_ = true;
    // Replaces the flinch that showDamageAni() may just have started.
    play("dead");
    fight_->getClearReward();
  }
}

void WorldBoss::showDamageAni() {
  // Only these calm loops give way to a flinch, so a blow doesn't cut off an attack, a cast or a
  // flinch under way.
  for (const auto& [calm, flinch] : kFlinches)
    if (skeleton_->animation() == calm) {
      play(flinch);
      break;
    }
  // One shake at a time, since its moves are relative: -20, 40 and -20 bring him back to where he
  // was.
  if (std::exchange(shaking_, true)) return;
  constexpr double kShake = 0.0266, kBlush = 0.04;
  skeleton_->run(sequence(
      {together({sequence({moveBy(kShake, {-20, 0}), moveBy(kShake, {40, 0}), moveBy(kShake, {-20, 0})}),
                 sequence({tintTo(kBlush, kHurt), tintTo(kBlush, kWhite)})}),
       call([this] { shaking_ = false; })}));
}

// With an attack of 100 and a full health of 1000, an arm takes 125 + 250 = 375, a sweep 100, the
// slam 550 and falling arms 250. The sweeps are matched as a range, so the order of WorldBossState
// matters.
float WorldBoss::getDamage(int state) const {
  struct Blow {
    float attack;
    double share;  // of the angler's full health
  };
  const Blow blow = state == LeftArm || state == RightArm          ? Blow{1.25f, 0.25}
                    : state >= SweepFromLeft && state <= BothSides ? Blow{0.5f, 0.05}
                    : state == Slam                                ? Blow{1.5f, 0.4}
                                                                   : Blow{1, 0.15};
  return blow.attack * atk_ + static_cast<float>(blow.share * stats()->getNowHpData());
}

Vec2 WorldBoss::getPosBone(std::string_view name) const {
  return fight_->fromCanvas(skeleton_->toCanvas(skeleton_->bonePosition(name)));
}

bool WorldBoss::checkHitBoss(Rect bomb) const {
  return !skeleton_->boxAt(skeleton_->fromCanvas(fight_->toCanvas(bomb.centre()))).empty();
}

}  // namespace game
