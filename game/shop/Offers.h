#pragma once

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// The two offers of a day, one over the other. Both lead into the shop.

// Rado offers more hearts, at what they cost in the shop and what they would cost one by one.
class EventLayer : public Screen {
 public:
  explicit EventLayer(MasterScene* hub);

 private:
  void goToShop();
  MasterScene* hub_;
};

// What a captain gets who has paid once.
class VipLayer : public Screen {
 public:
  explicit VipLayer(MasterScene* hub);
  void close() override;

 private:
  void goToShop();
  MasterScene* hub_;
};

}  // namespace game
