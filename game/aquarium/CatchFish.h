#pragma once

#include <cstdint>
#include <string>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class FishBowlLayer;

// A caught fish in its bowl. It wanders about, comes to be fed, drops a coin every five minutes, and can be
// taken out when it was touched. Squid and octopus rise in jets and sink in between.
class CatchFish : public Node {
 public:
  // `since` is the server second at which its period began.
  CatchFish(FishBowlLayer* bowl, const std::string& fish, int64_t since);

  int64_t entryTime() const { return entryTime_; }
  // In the bowl's space.
  Rect body() const;

  void moveAround();
  void moveToPos(Vec2 target);
  // Waits a while with the button that takes it out.
  void fishPause();
  void fishResume();
  void removeFishData();

 private:
  void schSpitMoney();
  void squidMove(Vec2 target);
  void squidDown();
  void turnTo(Vec2 target);
  bool jets() const;

  FishBowlLayer* owner_;
  Ptr<Armature> figure_;
  Ptr<Button> menu_;
  int64_t entryTime_;
  int goldPerDrop_;
  float size_ = 1;
  bool paused_ = false;
  const bool toRemove_;  // the fish book doesn't know it
};

}  // namespace game
