#pragma once

#include <utility>
#include <vector>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class BossObject;
class PlayScene;

// The duel with a hooked boss: the player turns the reel in the asked direction, or taps as fast as she can,
// before the time runs out. Made once a stage and opened for every duel.
class BossLayer : public Layer {
 public:
  explicit BossLayer(PlayScene* stage);
  void initBossPanel();

 private:
  void tick();
  void makeRoom();
  void showHit(int damage, float percent);
  void setBossSwingMode();
  void setBossTapMode();
  void onTouchBossSwing(Widget* panel, TouchPhase phase);
  void onTouchBossTap(TouchPhase phase);
  void turn(Vec2 finger);
  void hit(float share);
  void watchIdle();
  void bossWarning();
  void bossWarningStop();
  void failEffectExit();
  void exitBossPanel(bool won);
  template <class T = Widget>
  T* ui(std::string_view name) const {
    return panel_->find<T>(name);
  }

  PlayScene* stage_;
  Widget* panel_ = nullptr;
  std::vector<std::pair<Widget*, float>> controls_;  // each with its place on the right
  MotionStreak* streak_ = nullptr;
  int timeLeft_ = 100, spareMisses_ = 1;
  bool clockwise_ = true, active_ = false, started_ = false;
  float angle_ = 0, lastHealth_ = 0;
};

}  // namespace game
