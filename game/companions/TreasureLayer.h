#pragma once

#include <array>
#include <string>

#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;
class ObjTrePet;

// The treasures, by grade in four tabs. The chosen one stands at the left: enough pieces summon it, more of
// them and gold raise its level, and what it does counts everywhere.
class TreasureLayer : public Screen {
 public:
  explicit TreasureLayer(MainScene* lobby);
  void close() override;
  void onExit() override;

 private:
  // --- the list
  void initTabs();
  void showTab(int grade);
  void drawCell(Widget* cell);
  void choose(Widget* cell);

  // --- the chosen one
  void drawChosen();
  void drawInfo(bool full);

  // --- summoning and raising it
  void askToSummon();
  void askToLevelUp();
  void processSummon(const std::string& name);
  void processLevelUp(const std::string& name);
  void playLevelUp(int needed, int pieces);
  void endLevelUp();

  MainScene* lobby_;
  MasterScene* hub_;
  Ptr<Tabs> tabs_;
  std::array<Ptr<Widget>, 4> lists_;  // null until the tab was shown
  std::string chosen_;
  Widget* chosenCell_ = nullptr;
  bool infoFull_ = false;
};

}  // namespace game
