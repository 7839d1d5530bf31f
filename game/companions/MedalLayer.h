#pragma once

#include "game/ui/Screen.h"

namespace game {

class MainScene;
class MasterScene;

// The five medals of the story, in the order of their cases. A story gives each of them; from then on it can
// be improved. The stories that are due begin as soon as the screen opens.
class MedalLayer : public Screen {
 public:
  explicit MedalLayer(MainScene* lobby);
  void close() override;
  void refresh() override;

 private:
  void initCell(int index);
  void touchMedal(int index);
  void showPopup(int index);
  void checkMedalStory();

  MainScene* lobby_;
  MasterScene* hub_;
};

// The wreath and the grade below a medal, "+1" from level 2 on.
void drawMedalGrade(Node* panel, int level);

}  // namespace game
