/*
 * Fills printf-like placeholders in a text with values. formatText() copies what lies between
 * them, has read() take each one apart and write() turn the fitting FormatArg into text. Such a
 * value carries its whole, real and written forms together, so the text decides which is used,
 * whatever type the caller passed. A placeholder that can't be read or has no value is copied as
 * it stands. Widths, and the precision of %s, count UTF-8 characters rather than bytes.
 */
#include "engine/Format.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <limits>

namespace engine {

namespace {

constexpr int kWidest = 200, kMostDecimals = 20;

struct Placeholder {
  bool left = false, plus = false, zeros = false, commas = false;
  size_t position = 0;  // of its value, from 1; 0 is the next one
  int width = 0, precision = -1;
  char kind = 0;  // d, f, s or %; 0 when this is none
  size_t length = 1;
};

int number(std::string_view text, size_t& at, int most) {
  int value = 0;
  for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at) {
    // Capped at every digit, so the int can't overflow however many follow: "99999" with a limit
    // of 200 gives 200, and all its digits are consumed.
    value = std::min(value * 10 + (text[at] - '0'), most);
  }
  return value;
}

// `text` begins with "%".
Placeholder read(std::string_view text) {
  Placeholder p;
  size_t at = 1;
  // Digits are a position only when "$" follows. Otherwise reading starts over, as they may be
  // flags and a width: in "%05d", 0 is a flag and 5 the width.
  if (const int position = number(text, at, kWidest); position > 0 && at < text.size() && text[at] == '$') {
    p.position = static_cast<size_t>(position);
    ++at;
  } else {
    at = 1;
  }
  for (; at < text.size(); ++at) {
    if (text[at] == '-')
      p.left = true;
    else if (text[at] == '+')
      p.plus = true;
    else if (text[at] == '0')
      p.zeros = true;
    else if (text[at] == '\'')
      p.commas = true;
    else
      break;
  }
  p.width = number(text, at, kWidest);
  // A point without digits means precision 0, while no point at all leaves -1.
  if (at < text.size() && text[at] == '.') p.precision = number(text, ++at, kWidest);
  while (at < text.size() && (text[at] == 'l' || text[at] == 'h' || text[at] == 'z')) ++at;
  // The text ends inside the placeholder: kind 0 and length 1 make formatText() copy just the "%"
  // and go on behind it.
  if (at == text.size()) return p;
  // The two strings go together by index, so i and u become d, and F becomes f.
  constexpr std::string_view kLetters = "diufFs%", kKinds = "dddffs%";
  if (const size_t kind = kLetters.find(text[at]); kind != kLetters.npos) {
    p.kind = kKinds[kind];
    p.length = at + 1;
  }
  return p;
}

// The whole text has to be a number: "12" is one, but "12 kg", " 12" and "+12" aren't.
template <class Number>
bool parse(std::string_view text, Number& number) {
  const char* end = text.data() + text.size();
  const auto [at, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && at == end;
}

// `how` takes the precision and the number.
template <class Number>
std::string print(const char* how, int precision, Number number) {
  // Holds the longest double: a sign, 309 digits, the point and kMostDecimals decimals make 331.
  // Raising the limits above means checking this size again.
  char buffer[400];
  const int length = std::snprintf(buffer, sizeof buffer, how, precision, number);
  return std::string(buffer, static_cast<size_t>(length));
}

size_t signOf(std::string_view number) { return number.starts_with('-') || number.starts_with('+') ? 1 : 0; }

void separateThousands(std::string& number) {
  const size_t first = signOf(number);
  // Starts at the decimal point, or at the end without one, and goes left by threes: 1234567
  // becomes 1234,567 and then 1,234,567. The bound keeps a comma from following the sign directly,
  // so -123 stays as it is.
  for (size_t at = std::min(number.find('.'), number.size()); at > first + 3;) number.insert(at -= 3, 1, ',');
}

std::string write(const Placeholder& p, const FormatArg& value) {
  std::string text = value.text;
  bool zeros = false;
  if (p.kind == 's') {
    if (p.precision >= 0) text = firstCharacters(text, p.precision);
  } else if (value.isNumber) {
    if (p.kind == 'd') {
      // At least 1, as printf writes nothing at all for the value 0 with precision 0.
      text = print(p.plus ? "%+.*lld" : "%.*lld", std::max(p.precision, 1), value.whole);
      // As in printf, a given precision turns off the padding with zeros.
      zeros = p.zeros && p.precision < 0;
    } else {
      const int decimals = p.precision < 0 ? 6 : std::min(p.precision, kMostDecimals);
      text = print(p.plus ? "%+.*f" : "%.*f", decimals, value.real);
      // Infinity and NaN are padded with spaces, since zeros would make no sense before them.
      zeros = p.zeros && std::isfinite(value.real);
    }
    if (p.commas) separateThousands(text);
  }
  // Commas count towards the width. Zeros go behind the sign: at width 6, -42 becomes -00042.
  const int missing = std::max(p.width - characters(text), 0);
  if (p.left) return text.append(missing, ' ');
  return zeros ? text.insert(signOf(text), missing, '0') : text.insert(0, missing, ' ');
}

}  // namespace

FormatArg::FormatArg(double value) : whole(toWhole(value)), real(value), text(print("%.*f", 6, value)) {
  // 2.500000 reads as 2.5.
  text.erase(text.find_last_not_of('0') + 1);
  // 100.000000 is "100." by now; the point has kept the zeros before it from being erased.
  if (text.ends_with('.')) text.pop_back();
}

// isNumber has to stay declared after `real` in FormatArg: members are set up in that order, and
// the default of `real` would otherwise wipe what parse() put there.
FormatArg::FormatArg(std::string_view value) : text(value), isNumber(parse(value, real)) {
  // Whole numbers are parsed directly, since a double would round 9007199254740993. "2.5" fails
  // that and becomes 2.
  if (isNumber && !parse(value, whole)) whole = toWhole(real);
}

std::string formatText(std::string_view text, std::initializer_list<FormatArg> args) {
  std::string out;
  out.reserve(text.size() + 16 * args.size());
  auto next = args.begin();
  for (size_t at = 0; at < text.size();) {
    const size_t percent = std::min(text.find('%', at), text.size());
    out += text.substr(at, percent - at);
    at = percent;
    if (at == text.size()) break;

    const Placeholder p = read(text.substr(at));
    // A position past the last value ends up at end(), so with two values "%5$s" stays as written.
    // Placeholders with a position don't move `next`.
    const auto given = p.position == 0 ? next : args.begin() + std::min(p.position - 1, args.size());
    if (p.kind == '%') {
      out += '%';
    } else if (p.kind == 0 || given == args.end()) {
      out += text.substr(at, p.length);
    } else {
      out += write(p, *given);
      if (p.position == 0) ++next;
    }
    at += p.length;
  }
  return out;
}

int64_t toWhole(double value) {
  // The cast at the end is undefined for NaN and for what 64 bits can't hold, so these go first.
  // The limit is 2^63, which itself no longer fits, hence >=.
  if (std::isnan(value)) return 0;
  if (value >= 9.2233720368547758e18) return std::numeric_limits<int64_t>::max();
  if (value <= -9.2233720368547758e18) return std::numeric_limits<int64_t>::min();
  return static_cast<int64_t>(value);
}

namespace {

// Bytes of the character that begins `text`; 1 for bytes that begin none.
size_t characterLength(std::string_view text) {
  // `text` must not be empty, as its first byte is read unchecked.
  auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  // The leading one bits of the first byte give the length: 0xC3 has two and begins two bytes.
  // None is plain ASCII, and a single one marks a byte from the middle of a character.
  const int ones = std::countl_one(byte(0));
  const size_t length = ones >= 2 && ones <= 4 ? ones : 1;
  if (length > text.size()) return 1;
  for (size_t i = 1; i < length; ++i) {
    if ((byte(i) & 0xc0) != 0x80) return 1;
  }
  return length;
}

}  // namespace

int characters(std::string_view text) {
  int count = 0;
  // Each length is at least 1 and no more than what is left, so the loop ends on bad bytes too.
  for (; !text.empty(); ++count) text.remove_prefix(characterLength(text));
  return count;
}

// The result points into `text` and must not outlive it. A count of 0 or less gives an empty view.
std::string_view firstCharacters(std::string_view text, int count) {
  size_t at = 0;
  for (; count > 0 && at < text.size(); --count) at += characterLength(text.substr(at));
  return text.substr(0, at);
}

}  // namespace engine
