#pragma once

#include <string>
#include <string_view>

#include "game/aquarium/FishPages.h"

namespace game {

class FishBowlScene;
class MasterScene;

// The fish book: how many of each were caught. Enough of them raise its level, which pays dia, brings more
// gold in the bowls, and at times lets another one of its kind in.
class FishbowlLayer_Book : public FishPages {
 public:
  FishbowlLayer_Book(FishBowlScene* aquarium, MasterScene* hub);
  void GoToFishLayer();

  // --- for the tutorial
  void selectTutorialButton();
  void drawTutorialLevelUp(const std::string& fish);

 private:
  void showPage() override;
  void drawButtonList(const std::string& fish, Widget* cell);
  void drawSelection(const std::string& fish, Widget* cell);
  void select(const std::string& fish);
  void drawFishCell();
  void initFishInfo();
  void showInfo();
  void askForReward();
  void getReward();
  void raise(const std::string& fish);

  FishBowlScene* aquarium_;
  MasterScene* hub_;
  std::string selected_;
  bool rewardPending_ = false;
};

// What raising a fish to that level pays.
int getRewardDiaNumber(std::string_view fish, int level);

}  // namespace game
