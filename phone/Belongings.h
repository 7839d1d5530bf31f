#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace phone {

// All that the player owns and has done, as numbers with names: for whoever compares it before and after.
// Only while she is signed in, and made anew for each sign-in.
class Belongings {
 public:
  using Values = std::vector<int64_t>;  // in the order of names()

  Belongings();
  const std::vector<std::string>& names() const { return names_; }
  size_t size() const { return names_.size(); }
  // Allocates nothing, so that it may interrupt the game anywhere.
  void read(int64_t* into) const;
  Values read() const;

  // "gold: 500, now 300", for each that differs by more than time alone brings or takes within `seconds`.
  std::vector<std::string> differences(const Values& before, const Values& after, int64_t seconds) const;

 private:
  // What time does to it: brings one more in so many seconds, or takes one in each.
  static constexpr int kStands = 0, kRunsOut = -1;
  void add(std::string name, std::function<int64_t()> value, int time = kStands);

  std::vector<std::string> names_;
  std::vector<std::function<int64_t()>> values_;
  std::vector<int> times_;
};

}  // namespace phone
