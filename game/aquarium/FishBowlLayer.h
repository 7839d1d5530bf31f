#pragma once

#include <cstdint>
#include <vector>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class CatchFish;

// One bowl on the screen: its fish, the coins that they drop, and the chest that gathers them. Each time a
// bowl is shown it is built anew, and the fish are credited what they earned meanwhile. The player's record
// of the bowl follows every change; the server hears when the bowl is emptied or left.
class FishBowlLayer : public Layer {
 public:
  explicit FishBowlLayer(int bowlNumber);
  // The pictures of the bowls are large. They stay for paging, until the aquarium is left.
  static void forgetWater();

  // Copies, because a fish may leave while they are told something.
  std::vector<Ptr<CatchFish>> fishList() const { return fish_; }
  // A coin sinks to the sand and rushes into the chest; touched on its way it is there at once.
  void actDropMoney(Vec2 position, int64_t gold);
  void removeFishObject(CatchFish* fish);
  void saveBowlFishInfo();
  void exitLayer();
  // Darkens it while it slides away.
  void setToneDown();

 private:
  void setButtonEvent();
  void setBG();
  void water(const char* half, int z, const char* name);
  void createFish();
  void schCount();
  void Button_Gold();
  void insertGold(int64_t gold);
  void effectGetGold(int64_t gold);
  void keep() const;

  int number_;
  Ptr<Widget> root_;
  Button* chest_;
  int64_t goldInBowl_, goldInFlight_ = 0, goldCap_, goldPerHour_;
  std::vector<Ptr<CatchFish>> fish_;
};

}  // namespace game
