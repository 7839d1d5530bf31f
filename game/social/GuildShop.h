#pragma once

#include "game/social/GuildLayer.h"

namespace game {

// What only guild medals buy: the guild's chest, and the finest clothes there are.
class GuildShop : public GuildPage {
 public:
  explicit GuildShop(GuildLayer* owner);

 private:
  void refresh();
  void drawPictures(Widget* cell, const std::string& goods);
  void askToBuy(const std::string& goods);
  void buyEquip(const std::string& item);
  void buyBox();
};

}  // namespace game
