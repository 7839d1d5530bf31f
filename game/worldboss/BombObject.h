#pragma once

#include "engine/Sprite.h"
#include "game/core/Game.h"
#include "game/stage/Hold.h"
#include "game/stage/StageHost.h"

namespace game {

class WorldBossScene;

// A bomb that swims. It blows up on the kraken while it hangs on the hook or the line, and flees when a cast
// ends before that.
class BombObject : public Catchable {
 public:
  enum Kind { Normal, Strong };
  BombObject(WorldBossScene* fight, Kind kind, Vec2 start, bool right);

  Rect catchRect() const override { return Rect::around(position(), sprite_->size()); }
  bool isCatchable() const override { return catchable_ && !hooked_ && !removed_; }
  bool isHooked() const override { return hooked_; }
  void catched(Node* holder, Vec2 offset) override;
  void releasedFish() override;

  void bombPause();
  void bombResume();

 private:
  void setAnimation();
  void moveToDestination();
  void schUpdate();
  void runaway();
  void removeProcess();

  WorldBossScene* fight_;
  Sprite* sprite_ = nullptr;
  Kind kind_;
  Hold hold_;
  bool right_, hooked_ = false, catchable_ = true, removed_ = false, paused_ = false;
};

}  // namespace game
