#pragma once

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// Celebrates a cleared map and says what that brings. The map's last story follows, unless the popup was only
// opened for some seconds: then it waits for nobody.
class LandClear : public Screen {
 public:
  LandClear(MasterScene* hub, float seconds);
  // The land has been cleared, and she hasn't seen this to its end.
  static bool isDue();
  void onBackKey() override {}

 private:
  void initAni();
  void initText();
  void GoToExit();

  MasterScene* hub_;
  bool leavesByItself_;
};

}  // namespace game
