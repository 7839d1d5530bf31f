#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Random names out of patterns. "<...>" holds symbols, each a list of syllables; "(...)" fixed text; "|"
// separates alternatives; in symbols "!" makes the next element begin with a capital and "~" reverses it.
namespace game::NameGen {

class Generator {
 public:
  using Part = std::unique_ptr<Generator>;
  using Parts = std::vector<Part>;

  Generator() = default;
  explicit Generator(Parts parts) : parts_(std::move(parts)) {}
  // Throws std::invalid_argument when brackets don't match. `collapse` shortens runs of one letter.
  explicit Generator(std::string_view pattern, bool collapse = false);
  virtual ~Generator() = default;

  void add(Part part) { parts_.push_back(std::move(part)); }

  // How many names there are, with repetitions, and how short and long they can be.
  virtual uint64_t combinations() const;
  virtual uint64_t min() const;
  virtual uint64_t max() const;
  virtual std::string toString() const;

 protected:
  Parts parts_;
};

}  // namespace game::NameGen
