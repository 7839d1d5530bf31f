/*
 * Passes JSON texts between the game and its host through two replaceable receivers. send() calls
 * the host at once, while deliver() queues the text for the scheduler's next frame.
 */
#include "engine/Phone.h"

#include <utility>

#include "engine/Director.h"

namespace engine {

namespace {

Phone::Receiver game, host;
std::function<bool(const std::string&)> opener;

// A copy is called: the receiver may set another one, or none, from inside.
void hand(const Phone::Receiver& receiver, const std::string& json) {
  if (Phone::Receiver held = receiver) held(json);
}

}  // namespace

void Phone::send(std::string_view json) { hand(host, std::string(json)); }

void Phone::onMessage(Receiver receiver) { game = std::move(receiver); }

void Phone::setHost(Receiver receiver) { host = std::move(receiver); }

void Phone::deliver(std::string_view json) {
  // The text is copied because the view may not last until then. The receiver is looked up when
  // the call runs, so one set in the meantime gets the message.
  Director::get().scheduler().nextFrame([text = std::string(json)] { hand(game, text); });
}

bool Phone::open(std::string_view address) { return opener && opener(std::string(address)); }

void Phone::setOpener(std::function<bool(const std::string&)> function) { opener = std::move(function); }

}  // namespace engine
