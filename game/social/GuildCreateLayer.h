#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// Founding a guild: an emblem, a name that nobody has, and what it takes.
class GuildCreateLayer : public Screen {
 public:
  explicit GuildCreateLayer(MasterScene* hub);
  void refresh() override;

 private:
  static bool checkMakeGuild();
  void chooseMark(int mark);
  void askToMake();
  void requestEnableGuildName(const std::string& name);
  void makeGuild(const std::string& name);

  MasterScene* hub_;
  int mark_ = 1;
};

}  // namespace game
