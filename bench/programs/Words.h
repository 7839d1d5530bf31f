#pragma once

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>

// What stands behind a program's name, taken one word after another. Where something else stands than belongs
// there, the program tells how it is called, and ends.
class Words {
 public:
  Words(int count, char** words, std::string usage)
      : name_(words[0]), next_(words + 1), end_(words + count), usage_(std::move(usage)) {}

  // Empty after the last one.
  std::string text() { return next_ == end_ ? "" : *next_++; }

  template <class Number>
  Number number(Number otherwise) {
    if (next_ == end_) return otherwise;
    const std::string_view word = *next_++;
    const char* end = word.data() + word.size();
    Number value{};
    const auto [read, error] = std::from_chars(word.data(), end, value);
    if (error != std::errc() || read != end || !(value >= 0)) refuse();
    return value;
  }

  // Takes that word if it is the next one.
  bool take(std::string_view word) {
    const bool there = next_ != end_ && *next_ == word;
    next_ += there;
    return there;
  }

  void end() const {
    if (next_ != end_) refuse();
  }

  [[noreturn]] void refuse() const {
    std::fprintf(stderr, "%s %s\n", name_, usage_.c_str());
    std::exit(2);
  }

 private:
  const char* name_;
  char** next_;
  char** end_;
  std::string usage_;
};
