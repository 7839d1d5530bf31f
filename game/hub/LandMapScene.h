#pragma once

#include <string>

#include "engine/Widget.h"
#include "game/hub/HubScreen.h"

namespace game {

// The seventeen lands in a row, to sail to one that is open. Each shows the day's tries at its boss, its
// chests, and the fishing spot of the hour. The world boss and the castle are reached from here, too.
class LandMapScene : public HubScreen {
 public:
  explicit LandMapScene(MasterScene* hub);

 private:
  void openLands();
  void setButtonEvent();
  void initLandNode();
  void fill(Widget* button, int land);
  void showPlayer(Widget* button);
  void schSideBT();
  void drawSpot(int land);
  void drawDay(int land);

  void slide(const char* button, float percent);
  void move(const char* button, float percent);
  void sailTo(int land);
  Widget* landButton(int land) const;

  Ptr<Widget> root_;
  ScrollView* strip_;
};

}  // namespace game
