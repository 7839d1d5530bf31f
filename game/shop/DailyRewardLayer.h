#pragma once

#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;
struct Letter;

// Today's gifts: one out of a calendar of 28 for coming by, and four more for playing. When it closes, the
// offers of the day follow.
class DailyRewardLayer : public Screen {
 public:
  explicit DailyRewardLayer(MasterScene* hub);
  // Whether today's gift of the calendar still waits.
  static bool isMonthlyOpen();
  void close() override;

 private:
  void showTab(int tab);
  // --- the calendar
  void drawMonthly();
  void takeMonthly();
  // --- for playing
  void drawDaily();
  void takeDaily();
  // --- both
  void drawCell(Widget* cell, const Letter& gift);
  void give(const Letter& gift);

  MasterScene* hub_;
  Ptr<Tabs> tabs_;
};

}  // namespace game
