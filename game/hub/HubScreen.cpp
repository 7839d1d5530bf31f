#include "game/hub/HubScreen.h"

#include "game/hub/MasterScene.h"

namespace game {

void HubScreen::setBars(Bars bars) {
  bars_ = bars;
  hub_->arrangeBars();
}

}  // namespace game
