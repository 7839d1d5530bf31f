#pragma once

#include <cstdint>

#include "game/ui/Screen.h"

namespace game {

class MasterScene;
class ObjTrePet;
enum class Purse;

// Improves one medal, a level at a time. The higher it stands, the dearer an attempt, the smaller its chance,
// and the more a failure costs; two gems, paid in dia, help. The back key belongs to the medals below.
class MedalEnchantLayer : public Screen {
 public:
  // Medals are numbered from 1.
  MedalEnchantLayer(MasterScene* hub, int index);
  void onExit() override;

 private:
  enum class Result { Success, Fail, Down };
  struct Price {
    int gold = 0, dia = 0, stones = 0;
  };

  void initPopupLayer();
  void drawMedal();
  void drawPrice();
  void drawGem(const char* row, int dia, bool used);
  void toggle(bool& gem);

  // --- an attempt
  Price price() const;
  bool isEnableUpgrade();
  void askToUpgrade();
  void upgradeProcess();
  Result roll();
  void play(Result result);

  MasterScene* hub_;
  const int index_;
  ObjTrePet* medal_;
  const Purse stones_;
  bool ruby_ = false, topaz_ = false, playing_ = false;
};

}  // namespace game
