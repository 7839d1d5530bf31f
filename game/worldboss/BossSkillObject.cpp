/*
 * Plays the kraken's skills on one reusable, normally hidden skeleton. playSkill() shows it and
 * picks the animation; falling arms and the slam end with their animation, while sweeps loop and
 * end with their chain of moves. Both ways lead through endProcess(), which clears up and then
 * tells the fight.
 */
#include "game/worldboss/BossSkillObject.h"

#include <algorithm>

#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/stage/Player.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

constexpr float kSweepSpeed = 0.75f, kFastest = 1.6f;  // of the animations
constexpr float kReach = 360, kLongestReach = 390;     // into the sea, when two come

// How two tentacles go to and fro together.
struct Sway {
  double seconds;
  float way;
};
// The second five mirror the first, so index 5 swings like index 0 but starts to the other side.
constexpr Sway kSways[] = {{0.6, 80},  {0.7, 100},  {0.8, 120},  {0.9, 140},  {1.0, 160},
                           {0.6, -80}, {0.7, -100}, {0.8, -120}, {0.9, -140}, {1.0, -160}};

float levelsAbove() { return static_cast<float>(player()->getWBLevel() - 1); }

// Slow first, then it shoots forward.
Ptr<Action> lunge(double seconds, float way) { return easeIn(moveBy(seconds, {way, 0}), Random::real(3, 6)); }

}  // namespace

BossSkillObject::BossSkillObject(WorldBossScene* fight) : fight_(fight) {
  skeleton_ = add(Skeleton::create("Ani/kraken_throw.json", "Ani/kraken_throw.atlas"));
  skeleton_->onComplete = [this](const std::string& animation) {
    if (animation == "skill3" || animation == "skill4") endProcess();
  };
  skeleton_->onEvent = [this](const std::string& event) {
    if (event != "hit") return;
    if (skill_ == Slam) sounds()->playSoundEffect(Sound::Slam);
    if (skill_ == FallingArms) sounds()->playSoundEffect(Sound::ArmFalls);
    checkDamage();
  };
  setVisible(false);
}

void BossSkillObject::playSkill(int skill, bool fromLeft, int sway) {
  skill_ = skill;
  // Gives the first tick of a sweep a true earlier place to compare with, not one left from the
  // previous skill.
  previousAnglerX_ = fight_->getPlayer()->x();
  setVisible(true);
  // The object is used again, so the mirroring of an earlier sweep from the left has to go.
  setScaleX(1);
  // Lasts for falling arms and the slam only, as sweep() sets its own. Level 6 gives 1.2; from
  // level 16 on it stays 1.6.
  skeleton_->setSpeed(std::min(1 + 0.04f * levelsAbove(), kFastest));
  if (skill == FallingArms) return skeleton_->setAnimation("skill3", false);
  if (skill == Slam) return skeleton_->setAnimation("skill4", false);
  if (skill == SweepFromLeft || (skill == BothSides && fromLeft)) setScaleX(-1);
  sweep();
  skill == BothSides ? moveSideBoth(fromLeft, sway) : moveSideAttack();
}

void BossSkillObject::sweep() {
  sounds()->playSoundEffect(Sound::Sweep, true);
  skeleton_->setSpeed(kSweepSpeed);  // at every level
  skeleton_->setAnimation("skill5", true);
  schedule("schCheckDamage", 0.01, [this](float) { schCheckDamage(); });
}

void BossSkillObject::moveSideAttack() {
  const float side = skill_ == SweepFromLeft ? 1 : -1;
  const auto way = static_cast<float>(Random::range(769, 819));
  const double there = Random::real(1, 1.5f);
  Ptr<Action> in = lunge(there, side * way);
  const double stay = Random::real(1, 1.5f);
  run(sequence({delay(0.3), in, delay(stay), moveBy(0.75, {-side * kCanvas.width, 0}),
                call([this] { endProcess(); })}));
}

void BossSkillObject::moveSideBoth(bool fromLeft, int number) {
  const float side = fromLeft ? 1 : -1;
  // Level 1 reaches 360 points, level 11 reaches 375, and from level 21 on it stays 390.
  const float reach = std::min(kReach + 1.5f * levelsAbove(), kLongestReach);
  const Sway& sway = kSways[number >= 0 && number <= 9 ? number : 0];
  auto rest = [] { return delay(0.5); };
  // The swings cancel out: 80, -160 and 80 for the first entry. The double way takes double the
  // time, so the pace stays the same.
  run(sequence({delay(0.3), lunge(1, side * reach), rest(), moveBy(sway.seconds, {sway.way, 0}), rest(),
                moveBy(2 * sway.seconds, {-2 * sway.way, 0}), rest(), moveBy(sway.seconds, {sway.way, 0}),
                rest(), moveBy(0.5, {-side * kCanvas.width, 0}), call([this] { endProcess(); })}));
}

// Between two ticks the angler may have jumped right through the tentacle.
void BossSkillObject::schCheckDamage() {
  // A crossing is a change of side relative to where the tentacle is now. If there was none, the
  // boxes of the skeleton decide.
  const float before = previousAnglerX_, now = fight_->getPlayer()->x();
  (now < x() && x() < before) || (now > x() && x() > before) ? hurt() : checkDamage();
  previousAnglerX_ = now;
}

// The wave hurts everywhere but under its dome.
void BossSkillObject::checkDamage() {
  const Vec2 angler = skeleton_->fromCanvas(fight_->toCanvas(fight_->getPlayer()->position()));
  // Two rules in one comparison: the slam hurts when no box holds the angler, the other skills
  // when one does.
  if (skeleton_->boxAt(angler).empty() == (skill_ == Slam)) hurt();
}

void BossSkillObject::hurt() { fight_->hitBySkill(skill_); }

void BossSkillObject::endProcess() {
  sounds()->stopEffect(Sound::Sweep);
  stopActions();
  unschedule("schCheckDamage");
  setVisible(false);
  fight_->endSkill();
}

}  // namespace game
