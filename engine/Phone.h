#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// The road to and from the phone's own side: JSON texts both ways. What the phone answers arrives in the
// next frame, never inside the call that sends.
class Phone {
 public:
  using Receiver = std::function<void(const std::string& json)>;

  // The game's side.
  static void send(std::string_view json);
  static void onMessage(Receiver receiver);

  // The phone's side: the launcher, or a test that records.
  static void setHost(Receiver host);
  static void deliver(std::string_view json);

  // The one question that the phone answers inside the call: a text for a text and a number, and none without
  // a phone.
  using Answerer = std::function<std::string(const std::string& text, int number)>;
  static std::string ask(std::string_view text, int number);
  static void setAnswerer(Answerer answerer);

  // Opens a page or a mail outside the game; false when the phone refuses the address or has no opener.
  static bool open(std::string_view address);
  static void setOpener(std::function<bool(const std::string& address)> opener);
};

}  // namespace engine
