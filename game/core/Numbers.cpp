/*
 * Reads numbers out of texts, writes them the way players see them, and does small text work such
 * as splitting, replacing and URL decoding. The functions share no state and report no errors: a
 * text that holds no number reads as 0, and whole numbers too large for their type are clamped.
 */
#include "game/core/Numbers.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

#include "engine/Format.h"

namespace game {

namespace {

constexpr std::string_view kBlanks = " \t\n\v\f\r";

// The whole number that the text begins with, clamped to the type.
template <class T>
T wholeNumber(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  // The sign is kept for the clamp, because from_chars leaves number at 0 when the value doesn't
  // fit: as an int, -99999999999 gives the smallest int.
  bool negative = text.starts_with('-');
  // from_chars takes a minus but no plus.
  if (text.starts_with('+')) text.remove_prefix(1);
  T number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc::result_out_of_range) return number;
  return negative ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
}

int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

bool isLetterOrDigit(char c) {
  return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

}  // namespace

std::vector<std::string> UtilManager::tokenize(std::string_view text, std::string_view delimiters) {
  std::vector<std::string> fields;
  // Starting at a non-delimiter is what drops empty fields: 1..2 split at dots gives 1 and 2, so a
  // field's place can shift.
  size_t start = text.find_first_not_of(delimiters);
  while (start != std::string_view::npos) {
    size_t end = std::min(text.find_first_of(delimiters, start), text.size());
    fields.emplace_back(text.substr(start, end - start));
    start = text.find_first_not_of(delimiters, end);
  }
  return fields;
}

int UtilManager::StringToInt(std::string_view text) { return wholeNumber<int>(text); }
int64_t UtilManager::StringToLL(std::string_view text) { return wholeNumber<int64_t>(text); }

float UtilManager::StringToFloat(std::string_view text) {
  float number = static_cast<float>(std::strtod(std::string(text).c_str(), nullptr));
  // strtod also reads inf and nan; these give 0.
  return std::isfinite(number) ? number : 0;
}

std::string UtilManager::FloatToString(float number) {
  char text[32];
  std::snprintf(text, sizeof text, "%g", static_cast<double>(number));
  return text;
}

std::string UtilManager::numberWithComma(int64_t number) { return format("%'d", number); }

std::string UtilManager::numberWithDelimiterChar(int64_t number) {
  constexpr int64_t kLongest = 9'999'999;
  // Cut, not rounded: 10,999,999 reads 10,999K. Negative numbers are written in full, however
  // large.
  return number <= kLongest ? numberWithComma(number) : numberWithComma(number / 1000) + "K";
}

std::string UtilManager::numberWithDelimiterCharNonePoint(int64_t number) {
  // Rounded as usual: 2,999,999 reads 3.00M, and 999,999 reads 1000.00K. The two largest divisors are
  // single-precision values: players know these figures.
  static constexpr struct {
    int64_t from;
    double divisor;
    const char* text;
  } kUnits[] = {{1'000'000'000'000'000, 999'999'986'991'104, "%.2fQ"},
                {1'000'000'000'000, 999'999'995'904, "%.2fT"},
                {1'000'000'000, 1e9, "%.2fB"},
                {1'000'000, 1e6, "%.2fM"},
                {1'000, 1e3, "%.2fK"}};
  // Largest unit first, so the first match is the right one: 1,500,000 passes over Q, T and B and
  // reads 1.50M. Negative numbers match none.
  for (const auto& unit : kUnits)
    if (number >= unit.from) return format(unit.text, static_cast<double>(number) / unit.divisor);
  return numberWithComma(number);
}

std::string UtilManager::ToLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
  return lower;
}

std::string UtilManager::replaceAll(std::string_view text, std::string_view from, std::string_view to) {
  std::string changed(text);
  // An empty text is found at every place, so the loop below would not end.
  if (from.empty()) return changed;
  // Goes on behind what was put in, so a replacement that contains the sought text isn't replaced
  // again.
  for (size_t at = 0; (at = changed.find(from, at)) != std::string::npos; at += to.size())
    changed.replace(at, from.size(), to);
  return changed;
}

std::string UtilManager::urlDecode(std::string_view text) {
  constexpr std::string_view kKeptEscaped = "!$&'()*+,-./:;=?_@";
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      decoded += text[i] == '+' ? ' ' : text[i];
      continue;
    }
    int high = i + 2 < text.size() ? hexDigit(text[i + 1]) : -1;
    int low = i + 2 < text.size() ? hexDigit(text[i + 2]) : -1;
    char value = high >= 0 && low >= 0 ? static_cast<char>(high << 4 | low) : '%';
    // Escapes of letters, digits and the kept marks stay as they are, and so do broken ones: %20
    // becomes a space, %2F stays %2F. Just the percent sign is added here; what follows it comes
    // as plain characters in the next rounds.
    if (high < 0 || low < 0 || isLetterOrDigit(value) || kKeptEscaped.find(value) != std::string_view::npos) {
      decoded += '%';
      continue;
    }
    decoded += value;
    i += 2;
  }
  return decoded;
}

bool UtilManager::onlySpaces(std::string_view text) { return text.find_first_not_of(' ') == text.npos; }

}  // namespace game
