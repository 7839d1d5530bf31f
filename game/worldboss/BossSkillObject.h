#pragma once

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class WorldBossScene;

// A tentacle that strikes for the kraken, or the great wave with the one safe place in it. The fight has
// several, and each plays one skill at a time.
class BossSkillObject : public Node {
 public:
  explicit BossSkillObject(WorldBossScene* fight);

  // One of the skills of WorldBossState. Where two come from both sides, `fromLeft` tells them apart and
  // `sway` how they go to and fro.
  void playSkill(int skill, bool fromLeft = false, int sway = 0);
  void endProcess();

 private:
  void sweep();
  void moveSideAttack();
  void moveSideBoth(bool fromLeft, int sway);
  void schCheckDamage();
  void checkDamage();
  void hurt();

  WorldBossScene* fight_;
  Skeleton* skeleton_ = nullptr;
  int skill_ = 0;
  float previousAnglerX_ = 0;
};

}  // namespace game
