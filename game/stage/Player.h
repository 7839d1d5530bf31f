#pragma once

#include <string>

#include "engine/Animation.h"
#include "engine/Label.h"
#include "game/core/Game.h"

namespace game {

class StageHost;

// The angler: dressed in what the player wears, with health that drains, a rod to pull, and moods over the
// head. The stage moves and turns him; the line hangs from the tip of his rod.
class Player : public Node {
 public:
  explicit Player(StageHost* host);

  // For a new run, at `position`.
  void valueInit(Vec2 position);

  // --- health. Not clamped by setHP.
  float getHP() const { return hp_; }
  float getMaxHP() const { return maxHp_; }
  void setHP(float hp) { hp_ = hp; }
  void addHP(float change);
  void checkDead();
  bool isDead() const { return dead_; }
  void poisonStart();
  void setInvincible(float seconds);
  void cancelIncible();
  bool isInvincible() const { return invincible_ > 0; }

  // --- moods, over his head. Without force an earlier one goes on.
  enum Mood { Heart = 1, Warning, Cry, Sweat, CriesOn, Healed, Sad, Nice };
  void effectEmoticon(Mood mood, bool force);
  // A picture of a joystick: she has to shake off a bat.
  void showVampIcon();
  void hideVampIcon();

  // --- walking, turning, pulling the rod
  bool facingRight() const { return facingRight_; }
  void turn(bool right);
  void setMoving(bool moving);
  void pullPole();
  // The pull alone, while the boss is reeled in.
  void showPlayerFishingMotion();
  // The tip of the rod and the box for hits and pick-ups, in the parent's space.
  Vec2 getPolePoint() const;
  Rect getCollisionRect() const;
  float width() const { return figure_->size().width; }
  // What hangs on it turns with him.
  Node* getFigure() const { return figure_; }
  // Exchanges him and his shocked self, four times in two seconds.
  void blinkShock();
  void endShock();

  void pauseBranch() override;
  void resumeBranch() override;

 private:
  void schUpdate();
  void drain();
  void watchHealth();
  void die();
  void poisonEffect();
  void endPoison();
  void blink(float elapsed);
  void hideEmoticons();
  void releasePole();
  std::string pose(const char* animation) const;

  StageHost* host_;
  Armature* figure_ = nullptr;
  Armature* shocked_ = nullptr;
  Armature* emoticon_ = nullptr;
  Armature* heal_ = nullptr;
  Armature* joystick_ = nullptr;
  Sprite* bubble_ = nullptr;
  Sprite* nice_ = nullptr;
  Label* poisonLabel_ = nullptr;
  Skeleton* poison_ = nullptr;
  std::string currentEmoticon_;

  float hp_ = 0, maxHp_ = 0, drain_ = 0;
  int drainTicks_ = 0, drainSteps_ = 0, poisonCount_ = 0, blinkTicks_ = 0;
  float invincible_ = 0;
  bool dead_ = false, facingRight_ = false, ridden_ = false, warned_ = false;
  bool pulling_ = false, pendingRelease_ = false;
};

}  // namespace game
