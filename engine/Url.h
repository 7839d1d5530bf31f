#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The parts of an address, as the requests' library understands it.
struct Url {
  std::string scheme, host, path;
  int port = 0;  // the usual one where none is written

  // Nothing when the text is no full address, as one without a scheme.
  static std::optional<Url> parse(std::string_view address);

  bool isSecure() const { return scheme == "https" || scheme == "wss"; }
  // Whether it is this machine's own, to which no proxy leads.
  bool isLocal() const { return host == "127.0.0.1" || host == "localhost"; }
};

}  // namespace engine
