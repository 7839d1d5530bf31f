#pragma once

#include <functional>

#include "game/ui/Screen.h"

namespace game {

class ShopInfo;

// Lavi holds a product up: what is in it, what it costs, and whether the player wants it.
class ShopConfirm : public Screen {
 public:
  ShopConfirm(const ShopInfo& product, std::function<void()> buy);

 private:
  void drawPrice(const ShopInfo& product);
  void confirm();
  std::function<void()> buy_;
};

}  // namespace game
