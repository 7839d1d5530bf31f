#include "engine/Scripts.h"

#include <unicode/normalizer2.h>
#include <unicode/ubidi.h>
#include <unicode/ushape.h>

#include <algorithm>
#include <memory>

namespace engine {

namespace {

constexpr char32_t kHebrew = 0x0590, kArabic = 0x0600, kArabicEnd = 0x0900;
constexpr char32_t kForms = 0xFB1D, kFormsEnd = 0xFEFD;  // of their letters, beside others

constexpr char32_t kJoiner = 0x200D;
constexpr std::u32string_view kThaiTones = U"\u0E48\u0E49\u0E4A\u0E4B\u0E4C";
constexpr std::u32string_view kThaiAbove = U"\u0E31\u0E34\u0E35\u0E36\u0E37\u0E4D";
constexpr float kThaiRise = 0.2f;

bool isOneOf(std::u32string_view letters, char32_t letter) { return letters.find(letter) != letters.npos; }
bool isVowelSign(char32_t letter) { return letter >= 0x064B && letter <= 0x0652; }
bool isArabic(char32_t letter) { return letter >= kArabic && letter < kArabicEnd; }
// Their digits run from the left.
bool isFromTheRight(char32_t letter) {
  if ((letter >= 0x0660 && letter <= 0x0669) || (letter >= 0x06F0 && letter <= 0x06F9)) return false;
  return (letter >= kHebrew && letter < kArabicEnd) || (letter >= kForms && letter < kFormsEnd);
}

// One unit for each letter. Emoji and rare signs, which need two, stand where they are put.
std::u16string units(std::u32string_view letters) {
  std::u16string text;
  for (char32_t letter : letters) text += static_cast<char16_t>(letter < 0x10000 ? letter : U'*');
  return text;
}

icu::UnicodeString plain(const icu::UnicodeString& text) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* forms = icu::Normalizer2::getNFKCInstance(error);
  return U_SUCCESS(error) ? forms->normalize(text, error) : text;
}

}  // namespace

std::u32string asDrawn(std::u32string letters) {
  std::erase_if(letters, isVowelSign);
  for (size_t at = 0; (at = letters.find(kJoiner, at)) != letters.npos; ++at)
    if (at + 1 < letters.size() && (letters[at + 1] == U'♀' || letters[at + 1] == U'♂'))
      letters.erase(at + 1, 1);
  for (auto first = letters.begin();
       (first = std::find_if(first, letters.end(), isArabic)) != letters.end();) {
    const auto end = std::find_if_not(first, letters.end(), isArabic);
    const std::u16string word = units({first, end});
    std::u16string forms(word.size(), 0);
    UErrorCode error = U_ZERO_ERROR;
    const int length = u_shapeArabic(word.data(), static_cast<int>(word.size()), forms.data(),
                                     static_cast<int>(forms.size()),
                                     U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK, &error);
    if (U_FAILURE(error)) return letters;
    const auto rest = std::copy_n(forms.begin(), length, first);
    first = letters.erase(rest, end);  // two may have become one
  }
  return letters;
}

std::vector<size_t> visualOrder(std::u32string_view line) {
  // Only a word turns a line round. A single letter is the arm of a face, as in (و •̀ᴗ•́)و.
  const auto inWord = [](char32_t left, char32_t right) {
    return isFromTheRight(left) && isFromTheRight(right);
  };
  if (std::ranges::adjacent_find(line, inWord) == line.end()) return {};
  const std::u16string text = units(line);
  const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), ubidi_close);
  std::vector<int32_t> places(text.size());
  UErrorCode error = U_ZERO_ERROR;
  ubidi_setPara(order.get(), text.data(), static_cast<int>(text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
  ubidi_getVisualMap(order.get(), places.data(), &error);
  if (U_FAILURE(error)) return {};
  return {places.begin(), places.end()};
}

float riseOf(std::u32string_view line, size_t at) {
  if (!isOneOf(kThaiTones, line[at])) return 0;
  // The ring of the vowel after it, too, stands over the letter before it.
  const bool crowded = (at > 0 && isOneOf(kThaiAbove, line[at - 1])) || line.substr(at + 1, 1) == U"\u0E33";
  return crowded ? kThaiRise : 0;
}

std::string plainForm(const std::string& text) {
  std::string result;
  return plain(icu::UnicodeString::fromUTF8(text)).toUTF8String(result);
}

std::u32string plainForm(std::u32string_view letters) {
  icu::UnicodeString text;
  for (char32_t letter : letters) text.append(static_cast<UChar32>(letter));
  text = plain(text);
  std::u32string result;
  for (int32_t at = 0; at < text.length(); at = text.moveIndex32(at, 1)) {
    const auto letter = static_cast<char32_t>(text.char32At(at));
    // A voice mark that belongs to no letter stands for itself, as in (ﾟДﾟ).
    result += letter == U'\u3099' || letter == U'\u309a' ? letter + 2 : letter;
  }
  return result;
}

}  // namespace engine
