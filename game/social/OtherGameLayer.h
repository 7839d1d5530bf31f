#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

// The publisher's other games, as their service tells them: the newest large, the others in a list. A touch
// opens a game's page. What the service says comes from outside: links and pictures lead to safe places only.
class OtherGameLayer : public Screen {
 public:
  OtherGameLayer();

 private:
  struct GameInfo {
    std::string name, img, url;
  };

  void showIcons(bool show);
  void requestList();
  void initPage(const Json& links);
  void initCell(int index, const GameInfo& game);
  void loadPicture(Picture* icon, const GameInfo& game, Text* name = nullptr);
};

}  // namespace game
