#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// One value for a game text.
class FormatArg {
 public:
  template <class T, class = std::enable_if_t<std::is_integral_v<T>>>
  FormatArg(T value) : whole_(static_cast<int64_t>(value)), kind_(Kind::Whole) {}
  FormatArg(double value) : real_(value), kind_(Kind::Real) {}
  FormatArg(std::string_view value) : text_(value), kind_(Kind::Text) {}
  FormatArg(const char* value) : text_(value), kind_(Kind::Text) {}
  FormatArg(const std::string& value) : text_(value), kind_(Kind::Text) {}

 private:
  friend std::string formatText(std::string_view, std::initializer_list<FormatArg>);
  enum class Kind { Whole, Real, Text };
  std::string text_;
  int64_t whole_ = 0;
  double real_ = 0;
  Kind kind_;
};

std::string formatText(std::string_view text, std::initializer_list<FormatArg> args);

// Puts values into a game text: %d %lld %s %f %lf with width and precision (on whole numbers, too) and %%;
// %'d parts thousands by commas, and %2$d takes the second value, for languages with another order. A value
// converts to what the text asks for; a placeholder without a value stays as it is written.
//
// An object, since a function of this name loses against std::format where a value is a std::string.
struct Format {
  template <class... Args>
  std::string operator()(std::string_view text, const Args&... args) const {
    return formatText(text, {FormatArg(args)...});
  }
};
inline constexpr Format format;

// UTF-8 helpers: characters, not bytes. Bad bytes count as one character each.
int characters(std::string_view text);
std::string_view firstCharacters(std::string_view text, int count);

}  // namespace engine
