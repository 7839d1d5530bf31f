#include "engine/Format.h"

#include <algorithm>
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
  char kind = 0;  // d, f, s or %
  size_t length = 0;
};

int number(std::string_view text, size_t& at, int most) {
  int value = 0;
  for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at) {
    value = std::min(value * 10 + (text[at] - '0'), most);
  }
  return value;
}

// `text` begins with "%". A kind of 0 says that this is no placeholder.
Placeholder read(std::string_view text) {
  Placeholder p;
  size_t at = 1;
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
  if (at < text.size() && text[at] == '.') p.precision = number(text, ++at, kWidest);
  while (at < text.size() && (text[at] == 'l' || text[at] == 'h' || text[at] == 'z')) ++at;
  if (at == text.size()) return p;
  switch (text[at]) {
    case 'd':
    case 'i':
    case 'u':
      p.kind = 'd';
      break;
    case 'f':
    case 'F':
      p.kind = 'f';
      break;
    case 's':
      p.kind = 's';
      break;
    case '%':
      p.kind = '%';
      break;
    default:
      return p;
  }
  p.length = at + 1;
  return p;
}

int64_t toWhole(double value) {
  if (std::isnan(value)) return 0;
  if (value >= 9.2233720368547758e18) return std::numeric_limits<int64_t>::max();
  if (value <= -9.2233720368547758e18) return std::numeric_limits<int64_t>::min();
  return static_cast<int64_t>(value);
}

std::string fixed(double value, int decimals) {
  char buffer[400];
  int length = std::snprintf(buffer, sizeof buffer, "%.*f", std::min(decimals, kMostDecimals), value);
  return std::string(buffer, std::clamp<int>(length, 0, sizeof buffer - 1));
}

// A number's text with sign, zeros and width.
std::string padded(const Placeholder& p, std::string digits, bool mayFillWithZeros) {
  std::string sign;
  if (!digits.empty() && digits[0] == '-') {
    sign = "-";
    digits.erase(0, 1);
  } else if (p.plus && p.kind != 's') {
    sign = "+";
  }
  int missing = p.width - characters(digits) - static_cast<int>(sign.size());
  if (missing <= 0) return sign + digits;
  if (p.left) return sign + digits + std::string(missing, ' ');
  if (p.zeros && mayFillWithZeros) return sign + std::string(missing, '0') + digits;
  return std::string(missing, ' ') + sign + digits;
}

void separateThousands(std::string& digits) {
  const size_t first = digits.starts_with('-') ? 1 : 0;
  for (size_t at = std::min(digits.find('.'), digits.size()); at > first + 3;) digits.insert(at -= 3, 1, ',');
}

bool parse(std::string_view text, double& value) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

}  // namespace

std::string formatText(std::string_view text, std::initializer_list<FormatArg> args) {
  using Kind = FormatArg::Kind;
  std::string out;
  out.reserve(text.size() + 16 * args.size());
  auto next = args.begin();
  for (size_t at = 0; at < text.size();) {
    size_t percent = std::min(text.find('%', at), text.size());
    out += text.substr(at, percent - at);
    at = percent;
    if (at == text.size()) break;

    Placeholder p = read(text.substr(at));
    if (p.kind == '%') {
      out += '%';
      at += p.length;
      continue;
    }
    const auto given = p.position == 0 ? next : args.begin() + std::min(p.position - 1, args.size());
    if (p.kind == 0 || given == args.end()) {
      size_t length = std::max<size_t>(p.length, 1);
      out += text.substr(at, length);
      at += length;
      continue;
    }
    at += p.length;

    const FormatArg& arg = *given;
    if (p.position == 0) ++next;
    double parsed = 0;
    Kind kind = arg.kind_;
    double real = kind == Kind::Real ? arg.real_ : static_cast<double>(arg.whole_);
    int64_t whole = kind == Kind::Real ? toWhole(arg.real_) : arg.whole_;
    bool isNumber = kind != Kind::Text;
    if (!isNumber && p.kind != 's' && parse(arg.text_, parsed)) {
      isNumber = true;
      real = parsed;
      int64_t exact = 0;
      const char* end = arg.text_.data() + arg.text_.size();
      auto result = std::from_chars(arg.text_.data(), end, exact);
      whole = result.ec == std::errc() && result.ptr == end ? exact : toWhole(parsed);
    }

    if (p.kind == 's' || !isNumber) {
      std::string shown = kind == Kind::Text    ? arg.text_
                          : kind == Kind::Whole ? std::to_string(arg.whole_)
                                                : fixed(arg.real_, 6);
      if (kind == Kind::Real) {  // 2.500000 reads as 2.5
        shown.erase(shown.find_last_not_of('0') + 1);
        if (!shown.empty() && shown.back() == '.') shown.pop_back();
      }
      if (p.kind == 's' && p.precision >= 0) shown = firstCharacters(shown, p.precision);
      int missing = p.width - characters(shown);
      std::string blanks(std::max(missing, 0), ' ');
      out += p.left ? shown + blanks : blanks + shown;
    } else if (p.kind == 'd') {
      std::string digits = std::to_string(whole);
      size_t sign = digits[0] == '-' ? 1 : 0;
      if (int missing = p.precision - static_cast<int>(digits.size() - sign); missing > 0) {
        digits.insert(sign, missing, '0');
      }
      if (p.commas) separateThousands(digits);
      out += padded(p, digits, p.precision < 0);
    } else {
      std::string digits = fixed(real, p.precision < 0 ? 6 : p.precision);
      if (p.commas) separateThousands(digits);
      out += padded(p, digits, std::isfinite(real));
    }
  }
  return out;
}

namespace {

// Bytes of the character that begins `text`; 1 for bytes that begin none.
size_t characterLength(std::string_view text) {
  auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  size_t length = byte(0) < 0x80             ? 1
                  : (byte(0) & 0xe0) == 0xc0 ? 2
                  : (byte(0) & 0xf0) == 0xe0 ? 3
                  : (byte(0) & 0xf8) == 0xf0 ? 4
                                             : 1;
  if (length > text.size()) return 1;
  for (size_t i = 1; i < length; ++i) {
    if ((byte(i) & 0xc0) != 0x80) return 1;
  }
  return length;
}

}  // namespace

int characters(std::string_view text) {
  int count = 0;
  for (; !text.empty(); ++count) text.remove_prefix(characterLength(text));
  return count;
}

std::string_view firstCharacters(std::string_view text, int count) {
  size_t at = 0;
  for (; count > 0 && at < text.size(); --count) at += characterLength(text.substr(at));
  return text.substr(0, at);
}

}  // namespace engine
