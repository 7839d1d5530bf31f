#pragma once

#include "game/hub/SweepResult.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// Sweeps the stage under the avatar, and shows what it brought: at once, and again with its button. A sweep
// costs a ticket or two hearts.
class GameResult : public Screen {
 public:
  // Whether there is something to sweep, and something to pay with.
  static bool checkSweepResult();
  // Writes on the button that sweeps what pays the next sweep, and how much of it she has.
  static void showPrice(Widget* button);

  explicit GameResult(MasterScene* hub);
  // Writes the button's price anew: tickets may have been bought.
  void refresh() override;

 private:
  void sweep();
  void sweepAgain();
  void spendSweepTicket();
  float goldPercent() const;
  void addBonuses();
  void initGameResult();
  void SaveUserData();

  MasterScene* hub_;
  Node* panel_;
  SweepResult result_;
  bool IsCounting = false;
};

}  // namespace game
