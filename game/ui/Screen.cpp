/*
 * Carries a screen from its layout through openOn() to close(), and has the running scene arrange
 * its bars anew whenever that changes what is on top. ask() counts open requests in `waits_` and
 * lifts the busy overlay when the last is settled. Without a running scene, bars and overlay are
 * left alone.
 */
#include "game/ui/Screen.h"

#include "game/core/Application.h"
#include "game/core/SoundManager.h"

namespace game {

namespace {

RunningScene* runningScene() {
  std::vector<RunningScene*> running = Application::running();
  return running.empty() ? nullptr : running.front();
}

void arrangeBars() {
  if (RunningScene* scene = runningScene()) scene->arrangeBars();
}

}  // namespace

Screen::Screen(std::string_view layout, std::optional<Bars> bars)
    : root_(centredLayout(layout)), bars_(bars) {
  add(root_, 1);
  setKeyboardEnabled(true);
}

void Screen::openOn(Node* parent, int z, std::string_view name) {
  if (closed_) return;
  parent->add(this, z, -1, name);
  arrangeBars();
}

void Screen::setBars(std::optional<Bars> bars) {
  bars_ = bars;
  arrangeBars();
}

void Screen::close() {
  // Removal may drop the last other reference, and `onClose` is still needed after it.
  Ptr<Screen> held(this);
  closed_ = true;
  // Whatever it has asked for, nobody waits for the answer any more.
  if (std::exchange(waits_, 0) > 0) hideBusy();
  removeFromParent();
  arrangeBars();
  if (onClose) std::exchange(onClose, {})();
}

void Screen::onBackKey() {
  RunningScene* scene = runningScene();
  if (scene && !scene->isEnableBackKeyFunc()) return;
  close();
  sounds()->playSoundEffect(Sound::Close);  // no button has clicked
}

void Screen::showBusy(int opacity) {
  if (RunningScene* scene = runningScene()) scene->showIndicator(opacity);
}

void Screen::hideBusy() {
  if (RunningScene* scene = runningScene()) scene->hideIndicator();
}

void Screen::ask(Request request) {
  auto settled = [self = Weak<Screen>(this), over = std::move(request.over)] {
    // With two requests open, the first answer leaves 1 and the overlay stays; the second lifts
    // it. After close() the count is 0, so a late answer hides nothing, but `over` still runs.
    if (Ptr<Screen> held = self.get(); held && held->waits_ > 0 && --held->waits_ == 0) held->hideBusy();
    if (over) over();
  };
  request.over = settled;
  showBusy();
  // Counted before sending, so an answer that comes during send() finds it. If send() fails, the
  // request is settled here.
  ++waits_;
  if (!send(this, std::move(request))) settled();
}

}  // namespace game
