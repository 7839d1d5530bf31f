#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"
#include "game/stage/StageHost.h"

namespace game {

class PlayScene;

// The big fish at the end of a boss stage. It crosses the water twice and gets away, unless the hook touches
// it: then a duel decides, and a beaten boss is reeled onto the deck.
class BossObject : public Catchable {
 public:
  explicit BossObject(PlayScene* stage);

  const std::string& key() const { return key_; }
  float health() const { return health_; }
  float fullHealth() const { return fullHealth_; }
  void addNowBossHp(float change);
  Size pictureSize() const { return figure_->size(); }

  // It is called, the first time and after it got away.
  void comeBack();

  Rect catchRect() const override { return Rect::around(position(), figure_->size()); }
  bool isCatchable() const override { return visible(); }
  bool isHooked() const override { return false; }  // a cast never lets it go
  void catched(Node* holder, Vec2 offset) override;
  // The duel is lost.
  void releasedFish() override;
  // The duel is won: the moment stands still, then the boss is landed.
  void effectTakenFish();
  void takenFish();

 private:
  void BossMoveSide();
  void BossMoveToDestination();
  void face(bool right);
  void scaleAniFish();
  void runaway();
  void afterEffectTakenFish();
  void FishToGoods();
  void dropTreasures();
  void hearBlow();

  PlayScene* stage_;
  Armature* figure_ = nullptr;
  std::string key_;
  float health_ = 0, fullHealth_ = 0;
  int score_ = 0, passesLeft_ = 0;
  int64_t lastBlow_ = 0;
};

}  // namespace game
