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
};

}  // namespace engine
