#pragma once

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// The choice of the game's language, over the settings or over the title. A choice is kept at once; with OK
// the game starts again in it, and otherwise with its next start.
class LocaleLayer : public Screen {
 public:
  // Over the title there is no hub: null.
  explicit LocaleLayer(MasterScene* hub);

 private:
  void toggleLocale(int id);
  void GoToOk();
  void restartGame();

  MasterScene* hub_;
  int before_;
};

}  // namespace game
