#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;
class ObjEquip;

// The twenty ships: each can be had once the one before it is, and once its land is cleared. All of them
// count; one is sailed.
class ShipLayer : public Screen {
 public:
  explicit ShipLayer(MainScene* lobby);
  void close() override;
  void refresh() override;

 private:
  void initCell(int number);
  void drawSpeed();

  void touchBuy(int number);
  bool processBuy(int number);
  void makeShip(int number);
  void processSelect(int number);

  MasterScene* hub_;
};

}  // namespace game
