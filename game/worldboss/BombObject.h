#pragma once

#include "engine/Sprite.h"
#include "game/core/Game.h"
#include "game/stage/Swimmer.h"

namespace game {

class WorldBossScene;

// A bomb that swims. It blows up on the kraken while it hangs on the hook or the line, and flees when a cast
// ends before that.
class BombObject : public Swimmer {
 public:
  enum Kind { Normal, Strong };
  // Of either kind, from either side, by chance.
  explicit BombObject(WorldBossScene* fight);

  Rect catchRect() const override { return Rect::around(position(), sprite_->size()); }
  void catched(Node* holder, Vec2 offset) override;
  void releasedFish() override;

 private:
  void setAnimation();
  void moveToDestination() override;
  void leaveList() override;
  void schUpdate();
  void runaway();

  WorldBossScene* fight_;
  Sprite* sprite_ = nullptr;
  Kind kind_;
  bool right_;
};

}  // namespace game
