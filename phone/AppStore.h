#pragma once

#include <functional>
#include <string>
#include <vector>

namespace phone {

struct Purchase {
  std::string product, receipt;
};

// The phone's store. Nothing is charged: a small window asks the player whether to pay. What was paid is kept
// in the game's writable folder until the game says that it has been delivered.
class AppStore {
 public:
  using Deliver = std::function<void(const Purchase&)>;

  // Over whatever scene runs. `deliver` runs when the player pays; when she doesn't, nothing does.
  static void offer(const std::string& product, const std::string& title, const std::string& price,
                    Deliver deliver);
  // What has been paid and not delivered yet.
  static std::vector<Purchase> open();
  static void finish(const std::string& receipt);
};

}  // namespace phone
