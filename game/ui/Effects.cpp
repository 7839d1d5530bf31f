/*
 * Gives nodes their short effects as action sequences, skeletons or armatures that then play by
 * themselves. What can be asked for again while it still runs starts over instead of piling up:
 * showBubble, flash and beatArrow stop the old actions first, and flash and showLevelUp find their
 * light again by its name under the parent. countUp works otherwise, as a scheduled function that
 * carries its own progress.
 */
#include "game/ui/Effects.h"

#include <algorithm>

#include "engine/Animation.h"
#include "game/core/SoundManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Pictures.h"

namespace game {

namespace {

constexpr double kGrow = 0.1, kSettle = 0.05;
constexpr double kFade = 0.2;

}  // namespace

void popIn(Node* window) {
  window->run(sequence({show(), scaleTo(kGrow, 1.05f), scaleTo(kSettle, 1)}));
  // The sum of both steps, 0.15 seconds, so a changed step changes the wait with it.
  window->ignoreTouches(kGrow + kSettle);
}

void showBubble(Node* bubble, double seconds) {
  // Read before the lines below overwrite both. A bubble that is just fading out still counts as
  // showing: it jumps back to full opacity and skips the fade in.
  const bool shows = bubble->visible() && bubble->opacity() > 0;
  bubble->stopActions();
  bubble->setVisible(true);
  bubble->setOpacity(shows ? 255 : 0);
  if (shows)
    bubble->run(sequence({delay(seconds), fadeOut(kFade), hide()}));
  else
    bubble->run(sequence({fadeIn(kFade), delay(seconds), fadeOut(kFade), hide()}));
}

void flash(Node* parent, Vec2 position, int z) {
  Node* light = parent->child("IMG_LIGHT");
  // One light for each parent. `z` counts only when it is made; afterwards it stays there at
  // opacity 0 for the next flash.
  if (!light) light = parent->add(Sprite::create("Effect/light.png"), z, -1, "IMG_LIGHT");
  light->stopActions();
  light->setPosition(position);
  light->setScale(0);
  light->setOpacity(0);
  light->run(sequence({together({easeIn(fadeIn(0.5), 2), easeIn(scaleTo(0.5, 10), 2)}), fadeOut(0.7)}));
}

void showLevelUp(Node* panel, Vec2 position, int z) {
  auto* light = childOf<Skeleton>(panel, "Effect_Levelup", z, [] {
    return Skeleton::create(artwork()->getEffectSkeletonDataCache("Ani/Effect_Levelup.json"));
  });
  light->setPosition(position);
  light->setAnimation("animation", false);
  sounds()->playSoundEffect(Sound::LevelUp);
}

void showSummoning(Node* figure) {
  Ptr<Armature> light = Armature::create("Ani_Pet_Summon");
  light->play("Animation_Move", Armature::Loop::No);
  light->onEvent([](Armature* done, Armature::Event event, const std::string&) {
    // Uses the armature it is handed: a captured `light` would make the armature hold itself.
    if (event == Armature::Event::Completed) done->removeFromParent();
  });
  light->setSpared(true);  // over in a moment, it waits for no pause
  figure->add(light);
}

void beatArrow(Node* arrow, bool canRise) {
  arrow->setVisible(canRise);
  arrow->stopActions();
  // An arrow stopped in mid-stretch would otherwise keep that height.
  arrow->setScale(1);
  if (canRise) arrow->run(forever(sequence({scaleTo(0.5, 1, 1.2f), scaleTo(0.5, 1)})));
}

void fillLoadingBar(Node* layout, float percent) {
  auto* bar = layout->find<LoadingBar>("LoadingBar");
  bar->setPercent(percent);
  // The fish stands at the filled end, counted from the bar's anchor. With x 400, width 600,
  // anchor 0.5 and 25 percent: 400 + 600 * (0.25 - 0.5) = 250.
  layout->find("Fish")->setX(bar->x() + bar->size().width * (bar->percent() / 100 - bar->anchor().x));
}

void countUp(Text* text, int64_t total, std::function<std::string(int64_t)> write, std::function<void()> then,
             int pace) {
  // A negative total is shown as 0.
  const int64_t last = std::max<int64_t>(total, 0);
  text->schedule("countUp", 0,
                 [text, last, pace, shown = int64_t{0}, write = std::move(write),
                  then = std::move(then)](float) mutable {
                   // Whole divisions: at pace 2339 a total of 1000 gives steps of 0 + 12 + 3 = 15
                   // and is there after 67 of them. The 3 keeps small totals moving, and the
                   // minimum stops the last step at the total.
                   shown = std::min(last, shown + last / pace + last / 83 + 3);
                   text->setText(write(shown));
                   if (shown < last) return;
                   // Moved out first, since unscheduling can destroy this closure and what it
                   // holds. Run last, `then` may start another count on the same text.
                   auto finished = std::move(then);
                   text->unschedule("countUp");
                   if (finished) finished();
                 });
}

std::string getEmoticonType(int type) {
  constexpr const char* kFeelings[] = {"",
                                       "Animation_Heart",
                                       "Animation_Warning",
                                       "Animation_Cry",
                                       "Animation_Sweat",
                                       "Animation_Cry",
                                       "Animation1",
                                       "Animation_Sad",
                                       "Animation_Nice"};
  // The check keeps numbers outside 0 to 8 from reading beyond the table.
  return type >= 0 && type < static_cast<int>(std::size(kFeelings)) ? kFeelings[type] : "";
}

}  // namespace game
