#include "game/worldboss/AnglerHealth.h"

#include "engine/Format.h"

namespace game {

namespace {
constexpr Size kFrameSize{134, 18}, kBarSize{128, 12};
constexpr Color kPale{255, 255, 137};
}  // namespace

AnglerHealth::AnglerHealth() {
  Ptr<Picture> back = make<Picture>("WorldBoss_HP_Me_Bg.png");
  back->setSize(kFrameSize);
  add(back);
  Ptr<LoadingBar> bar = make<LoadingBar>("WorldBoss_HP_Me.png");
  bar_ = bar;
  bar->setSize(kBarSize);
  add(bar);
  Ptr<Label> words = make<Label>(
      "", TextStyle{.font = "Common/Fonts/LILITAONE-REGULAR.TTF", .size = 12, .color = kPale, .outline = 1});
  words_ = words;
  add(words);
}

void AnglerHealth::show(float health, float full) {
  bar_->setPercent(full > 0 ? health / full * 100 : 0);
  words_->setText(format("%.0f/%.0f", health, full));
}

}  // namespace game
