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

// All its parts, one after another.
class Sequence : public Generator {
 public:
  using Generator::Generator;
};

// One of its parts, drawn by chance.
class Random : public Generator {
 public:
  using Generator::Generator;
  uint64_t combinations() const override;
  uint64_t min() const override;
  uint64_t max() const override;
  std::string toString() const override;
};

class Literal : public Generator {
 public:
  explicit Literal(std::string text) : text_(std::move(text)) {}
  uint64_t combinations() const override { return 1; }
  uint64_t min() const override { return text_.size(); }
  uint64_t max() const override { return text_.size(); }
  std::string toString() const override { return text_; }

 private:
  std::string text_;
};

// Each of these changes the text of one part.
class Wrapper : public Generator {
 public:
  explicit Wrapper(Part part) { add(std::move(part)); }
};

class Reverser : public Wrapper {
 public:
  using Wrapper::Wrapper;
  std::string toString() const override;
};

class Capitalizer : public Wrapper {
 public:
  using Wrapper::Wrapper;
  std::string toString() const override;
};

class Collapser : public Wrapper {
 public:
  using Wrapper::Wrapper;
  std::string toString() const override;
};

}  // namespace game::NameGen

namespace game::UtilManager {
std::string randNickNameString();
}  // namespace game::UtilManager
