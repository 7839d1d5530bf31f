#pragma once

#include <cstdint>

#include "game/ui/Screen.h"

namespace game {

class MasterScene;
enum class Purse;

// The four bowls, each with ten levels to be bought: more fish, and more gold in its chest. One at level 5
// opens the way to the next.
class FishbowlLayer_Bowl : public Screen {
 public:
  explicit FishbowlLayer_Bowl(MasterScene* hub);
  // The first one is a present of the tutorial.
  void freeBowl();

 private:
  struct Price {
    Purse purse;
    int amount;
  };
  static Price getBuyCost(int bowl);
  void initCell(int bowl);
  void isBuyProcess(int bowl);
  void processBuy(int bowl);

  MasterScene* hub_;
};

}  // namespace game
