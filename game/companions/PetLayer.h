#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;

// The four pets. Each is summoned once, grows with its pieces and money, and awakens at last; what they bring
// counts everywhere.
class PetLayer : public Screen {
 public:
  explicit PetLayer(MainScene* lobby);
  void close() override;

 private:
  void initCell(int number);
  void drawGauge(Widget* panel, int number);
  void drawButtons(Widget* panel, int number);

  void checkProcess(int number);
  void raise(int number);
  void processAwake(int number);
  void GoToMaxLevelup(int number);

  MasterScene* hub_;
};

}  // namespace game
