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

  // Opens a page or a mail outside the game; false when the phone refuses the address or has no opener.
  static bool open(std::string_view address);
  static void setOpener(std::function<bool(const std::string& address)> opener);
};

}  // namespace engine
