#pragma once

#include <string>

#include "game/aquarium/FishPages.h"

namespace game {

class FishBowlScene;

// Which fish swim in which bowl. The fish book says how many of a kind there may be in all bowls together.
class FishbowlLayer_Fish : public FishPages {
 public:
  explicit FishbowlLayer_Fish(FishBowlScene* aquarium);
  void GoToBookLayer();
  // Puts one more of it into the bowl that is shown, as far as there is room and there is one left.
  void setAddFish(const std::string& fish);

 private:
  void showPage() override;
  void drawCell(const std::string& fish, Widget* column);
  void initBowlCell();
  void changeBowl(bool next);
  void resetBowl();

  FishBowlScene* aquarium_;
};

}  // namespace game
