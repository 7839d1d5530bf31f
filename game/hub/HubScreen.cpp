/*
 * Hands a screen's new bars to the hub, and writes the heart texts for screens to share.
 */
#include "game/hub/HubScreen.h"

#include <algorithm>

#include "engine/Format.h"
#include "engine/Widget.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"

namespace game {

void HubScreen::setBars(Bars bars) {
  bars_ = bars;
  hub_->arrangeBars();
}

// With a maximum of 5, 7 hearts give "5/5" and "(+2)"; 3 hearts with 125 seconds left give "3/5"
// and "(02:05)".
void HubScreen::writeHearts(const Node* layout, int64_t hearts, int64_t secondsToNext) {
  const int64_t most = player()->HEART_MAX();
  layout->find<Text>("Text_HeartCount")->setText(format("%d/%d", std::min(hearts, most), most));
  layout->find<Text>("Text_HeartTime")
      ->setText(hearts > most    ? format("(+%d)", hearts - most)
                : hearts == most ? "(MAX)"
                                 : format("(%.2d:%.2d)", secondsToNext / 60, secondsToNext % 60));
}

}  // namespace game
