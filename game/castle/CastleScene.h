#pragma once

#include <string>

#include "engine/TileMap.h"
#include "engine/Widget.h"
#include "game/hub/HubScreen.h"

namespace game {

class ObjBuild;
class TileCastleLayer;

// The castle: its island in a view that scrolls and zooms, what its buildings bring, and the lists to buy and
// to improve them (_buildings.cpp). The controls go when nobody touches the island for a while.
class CastleScene : public HubScreen {
 public:
  explicit CastleScene(MasterScene* hub);
  ~CastleScene() override;

  MasterScene* hub() const { return hub_; }
  bool leave() override;

  // --- for the island
  void showUI(bool show);
  void showDirectMoveButton(bool show);
  void initEffectInfo();
  void showBuyLayer(int size, Tile site);
  void showUpgradePopup(const std::string& name);

 private:
  void setButtonEvent();
  void schUI();
  void setZoom(int step);
  void showEffect(bool show);
  void showEditMode(bool edit);
  void goDirectMove();
  void exit();
  void arrange();

  // --- buildings
  bool panelOpen() const;
  void closePanels();
  void leavePanel();  // by its cross
  void initBuyCell(Widget* row, ObjBuild* building);
  void checkBuyPopup(ObjBuild* building);
  void processBuy(ObjBuild* building);
  void processSelect(ObjBuild* building);
  void drawUpgrade(const ObjBuild& building);
  void drawEffects(const ObjBuild& building);
  void checkUpgradePopup(ObjBuild* building);
  void processUpgrade(ObjBuild* building);
  void aniLevelUp();

  Ptr<Widget> root_;
  Widget *ui_, *buyPanel_, *upgradePanel_;
  Ptr<TileCastleLayer> island_;
  Tile site_;  // whose list is open
  int zoom_ = 0, idle_ = 0;
};

}  // namespace game
