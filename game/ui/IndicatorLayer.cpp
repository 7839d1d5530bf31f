/*
 * Switches the waiting layer's visibility, opacity and key handling together, so that it takes the
 * back key only while it is up.
 */
#include "game/ui/IndicatorLayer.h"

namespace game {

IndicatorLayer::IndicatorLayer() {
  add(centredLayout("Csb/IndicatorLayer.csb"));
  hideLayer();
}

void IndicatorLayer::showLayer(int opacity) {
  setKeyboardEnabled(true);
  setOpacity(opacity);
  setVisible(true);
}

void IndicatorLayer::hideLayer() {
  setKeyboardEnabled(false);
  setOpacity(255);
  setVisible(false);
}

}  // namespace game
