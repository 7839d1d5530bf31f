#pragma once

#include <sys/types.h>

#include <string>
#include <string_view>

#include "engine/Json.h"

namespace phone {

// The game server on this machine, started for this process and ended with it.
class LocalServer {
 public:
  // Everything it keeps lies in `folder`. A test server can be told by control() what to do.
  explicit LocalServer(std::string folder, bool test = false);
  ~LocalServer();
  LocalServer(const LocalServer&) = delete;

  // Waits until it answers. False, with the reason in the log, when it doesn't.
  bool start();
  // It gets ready while the caller does something else; start() waits for the rest.
  bool begin();
  // Takes the one that another process runs in this folder. It stays there when this one leaves.
  bool join();
  // After it, start() brings the same server back on the same addresses.
  void stop();
  // Brings back one that has died by itself, without waiting for it. Somebody else may have its port
  // meanwhile: ask again and again.
  void revive();
  bool running() const { return process_ != 0 || joined_; }
  // The file with the addresses that the game needs.
  const std::string& settings() const { return settings_; }
  // One of the requests in server/README.md: control("clock", R"({"advance": 60})"). Without a body it asks.
  engine::Json control(std::string_view request, const std::string& body = {}) const;
  // The next `times` requests of that kind get lost, or with `handled` only the answers to them.
  void goAway(const std::string& request = "*", int times = 1000, bool handled = false) const;
  // Also from any other fault of that kind. "*" leaves those that were set for a single kind.
  void comeBack(const std::string& request = "*") const;

 private:
  bool rememberPorts();
  std::string log() const { return folder_ + "/server.log"; }
  std::string folder_, settings_;
  bool test_, joined_ = false;
  pid_t process_ = 0;
  std::string port_ = "0", chatPort_;  // empty: the server's choice
};

}  // namespace phone
