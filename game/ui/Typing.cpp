/*
 * Types a text onto a label by laying it out whole with its letters invisible, then uncovering one
 * letter at each tick of a timer on that label. The timer's closure holds the progress, so
 * removing the timer drops a typing under way together with its callback.
 */
#include "game/ui/Typing.h"

namespace game {

namespace {

constexpr const char* kTyping = "typeMessage";

void setLetters(Label* label, int opacity) {
  for (int i = 0; i < label->letters(); ++i) label->setLetterOpacity(i, opacity);
}

}  // namespace

void UtilManager::typeMessage(Label* label, std::string_view text, float interval, Color color,
                              std::function<void()> onFinish) {
  label->unschedule(kTyping);
  label->setText(text);
  setLetters(label, 0);
  label->setVisible(true);
  const int count = label->letters();
  if (count == 0) {
    if (onFinish) onFinish();
    return;
  }
  label->schedule(kTyping, interval,
                  [label, color, count, next = 0, onFinish = std::move(onFinish)](float) mutable {
                    label->setLetterOpacity(next, 255);
                    label->setLetterColor(next, color);
                    if (++next < count) return;
                    // Taken out of the closure before the timer that owns it is removed, so the
                    // call below needs nothing from the captures.
                    auto finished = std::move(onFinish);
                    label->unschedule(kTyping);
                    if (finished) finished();
                  });
}

void UtilManager::resetTypeMessage(Label* label) {
  setLetters(label, 255);
  label->setVisible(true);
  label->unschedule(kTyping);
}

}  // namespace game
