#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// One value for a game text, as each kind of placeholder wants it.
struct FormatArg {
  template <class T, class = std::enable_if_t<std::is_integral_v<T>>>
  FormatArg(T value)
      : whole(static_cast<long long>(value)), real(static_cast<double>(whole)), text(std::to_string(whole)) {}
  FormatArg(double value);
  FormatArg(std::string_view value);
  FormatArg(const char* value) : FormatArg(std::string_view(value)) {}
  FormatArg(const std::string& value) : FormatArg(std::string_view(value)) {}

  long long whole = 0;
  double real = 0;
  std::string text;
  bool isNumber = true;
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

// Without its decimals. What 64 bits can't hold becomes the nearest that they can, and what is no number 0.
int64_t toWhole(double value);

// UTF-8 helpers: characters, not bytes. Bad bytes count as one character each.
int characters(std::string_view text);
std::string_view firstCharacters(std::string_view text, int count);

}  // namespace engine
