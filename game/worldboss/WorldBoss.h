#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class WorldBossScene;

// What the kraken is doing. Those from FallingArms to Slam are skills that others carry out for him.
enum WorldBossState {
  Appearing = 1,
  Idle,
  FallingArms,
  SweepFromLeft,
  SweepFromRight,
  BothSides,
  Slam,
  LeftArm,
  RightArm,
  Groggy,
  Dead
};

// The kraken of the fight: he waits, threatens, strikes and gets dizzy when every target on his arm is hit.
// His level and health are the player's own and outlast the fight.
class WorldBoss : public Node {
 public:
  explicit WorldBoss(WorldBossScene* fight);

  // As the player's record has him, frozen until the fight begins.
  void resetBoss();
  void startBoss();
  void idle() { play("idle", true); }

  int state() const { return state_; }
  bool isDead() const { return dead_; }
  int level() const { return level_; }
  double hp() const { return hp_; }
  double maxHp() const { return maxHp_; }

  void bossDamaged(float amount);
  // What a blow takes from the angler's health, by the skill that hits him.
  float getDamage(int state) const;

  // In the fight's space: a bone of his, and whether a bomb's middle lies on him.
  Vec2 getPosBone(std::string_view name) const;
  bool checkHitBoss(Rect bomb) const;

 private:
  void schBossState(float elapsed);
  void castSkill();
  void threaten();
  void strike();
  void recover();
  void setState(int state);
  void play(std::string_view animation, bool loop = false);
  void animStarted(const std::string& animation);
  void animEnded(const std::string& animation);
  void showDamageAni();

  WorldBossScene* fight_;
  Skeleton* skeleton_ = nullptr;
  int level_ = 1, state_ = 0;
  double hp_ = 0, maxHp_ = 0;
  float atk_ = 0;
  float stateTimer_ = 0, idleDelay_ = 1.5f;  // seconds
  int idleCount_ = 0, bigSkillAfter_ = 3;
  bool shaking_ = false, dead_ = false;
};

}  // namespace game
