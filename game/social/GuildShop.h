#pragma once

#include "game/social/GuildLayer.h"

namespace game {

// What only guild medals buy: the guild's chest, and the finest clothes there are.
class GuildShop : public GuildPage {
 public:
  explicit GuildShop(GuildLayer* owner);
  struct Goods;

 private:
  void refresh();
  void drawPictures(Widget* cell, const Goods& goods);
  void askToBuy(const Goods& goods);
  void buyEquip(const Goods& goods);
  void buyBox();
};

}  // namespace game
