/*
 * Draws the angler's health as a bar in a frame with the numbers on top, both refreshed by one
 * call.
 */
#include "game/worldboss/AnglerHealth.h"

#include "engine/Format.h"

namespace game {

namespace {
constexpr Size kFrameSize{134, 18}, kBarSize{128, 12};
constexpr Color kPale{255, 255, 137};
}  // namespace

AnglerHealth::AnglerHealth() {
  add(make<Picture>("WorldBoss_HP_Me_Bg.png"))->setSize(kFrameSize);
  bar_ = add(make<LoadingBar>("WorldBoss_HP_Me.png"));
  bar_->setSize(kBarSize);
  words_ = add(make<Label>(
      "", TextStyle{.font = "Common/Fonts/LILITAONE-REGULAR.TTF", .size = 12, .color = kPale, .outline = 1}));
}

void AnglerHealth::show(float health, float full) {
  // 45 of 60 fills 75 percent; a full health of 0 empties the bar instead of dividing by it.
  bar_->setPercent(full > 0 ? health / full * 100 : 0);
  words_->setText(format("%.0f/%.0f", health, full));
}

}  // namespace game
