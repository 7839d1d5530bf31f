#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/DataEquip.h"
#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;
class SkinManager;

// The character and what it wears: gold becomes levels at the left, and six tabs of equipment stand at the
// right. Every change is saved at once.
//
// UpgradeLayer.cpp: the character, its levels and the tabs. _rows: what a row shows. _buy: buying and
// wearing.
class UpgradeLayer : public Screen {
 public:
  explicit UpgradeLayer(MainScene* lobby);
  void close() override;

  // --- the character
  void checkLevelUp();
  void processLevelUp();

 private:
  void initPlayerCell();
  void initPlayerInfo();
  void aniLevelUp();
  void showInfo();
  void showRandomCostume();

  // --- the tabs, one for each kind of equipment
  void initTabs();
  void showTab(int kind);
  ListView* initListView(EquipKind kind);
  // After a level-up: rows that it has opened.
  void refreshRows();

  // --- a row. Items are numbered from 1.
  void initCell(EquipKind kind, int number);
  void drawPictures(EquipKind kind, int number, Widget* row);
  void drawPrice(EquipKind kind, int number, Widget* row);

  // --- buying and wearing
  void touchBuy(EquipKind kind, int number);
  void checkBuyPopup(EquipKind kind, int number);
  void processBuy(EquipKind kind, int number);
  void processSelect(EquipKind kind, int number);
  void wear(EquipKind kind, int number);
  void saveServerEquipState(EquipKind kind);

  MainScene* lobby_;
  MasterScene* hub_;
  Ptr<SkinManager> skin_;
  Ptr<Tabs> tabs_;
  std::array<Ptr<ListView>, kEquipKinds> lists_;  // null until the tab was shown
};

}  // namespace game
