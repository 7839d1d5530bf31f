#include "game/ui/IndicatorLayer.h"

#include "engine/Animation.h"
#include "engine/Director.h"

namespace game {

namespace {

constexpr int kShade = 160;

Ptr<Widget> loadRoot() {
  Armature::addFile("Ani/Ani_Indicator.ExportJson");
  return centredLayout("Csb/IndicatorLayer.csb");
}

}  // namespace

IndicatorLayer::IndicatorLayer() : root_(loadRoot()) {
  add(root_);

  Node* animation = root_->find("ArmatureNode_1");
  animation->setVisible(true);
  auto shade = make<Panel>();
  shade->setAnchor({0.5f, 0.5f});
  shade->setPosition(kCentre);
  shade->setSize(kCanvas);
  shade->setFill(kBlack);
  shade->setFillOpacity(kShade);
  shade->setTouchEnabled(true);
  root_->add(shade, animation->z() - 1);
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
