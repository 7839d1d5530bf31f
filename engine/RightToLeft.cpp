/*
 * Prepares text for drawing with ICU. joined() replaces runs of Arabic letters by their joined
 * forms, which can shorten the text, so it has to run before visualOrder() counts places in it.
 * Both convert through units(), which keeps one unit for each letter, so that ICU's places are
 * also places in the text.
 */
#include "engine/RightToLeft.h"

#include <unicode/ubidi.h>
#include <unicode/ushape.h>

#include <algorithm>
#include <memory>

namespace engine {

namespace {

constexpr char32_t kHebrew = 0x0590, kArabic = 0x0600, kArabicEnd = 0x0900;
constexpr char32_t kForms = 0xFB1D, kFormsEnd = 0xFEFD;  // of their letters, beside others

bool isArabic(char32_t letter) { return letter >= kArabic && letter < kArabicEnd; }
bool isFromTheRight(char32_t letter) {
  return (letter >= kHebrew && letter < kArabicEnd) || (letter >= kForms && letter < kFormsEnd);
}

// One unit for each letter. Emoji and rare signs, which need two, stand where they are put.
std::u16string units(std::u32string_view letters) {
  std::u16string text;
  for (char32_t letter : letters) text += static_cast<char16_t>(letter < 0x10000 ? letter : U'*');
  return text;
}

}  // namespace

std::u32string joined(std::u32string letters) {
  for (auto first = letters.begin();
       (first = std::find_if(first, letters.end(), isArabic)) != letters.end();) {
    const auto end = std::find_if_not(first, letters.end(), isArabic);
    const std::u16string word = units({first, end});
    // The same size is enough, as shaping can shorten a run but not lengthen it.
    std::u16string forms(word.size(), 0);
    UErrorCode error = U_ZERO_ERROR;
    const int length = u_shapeArabic(word.data(), static_cast<int>(word.size()), forms.data(),
                                     static_cast<int>(forms.size()),
                                     U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK, &error);
    if (U_FAILURE(error)) return letters;
    // A run of 5 with one pair merged returns 4: these overwrite the first four, and the fifth is
    // erased. The search goes on behind them.
    const auto rest = std::copy_n(forms.begin(), length, first);
    first = letters.erase(rest, end);  // two may have become one
  }
  return letters;
}

std::vector<size_t> visualOrder(std::u32string_view line) {
  if (std::ranges::none_of(line, isFromTheRight)) return {};
  const std::u16string text = units(line);
  const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_open(), ubidi_close);
  std::vector<int32_t> places(text.size());
  UErrorCode error = U_ZERO_ERROR;
  // The first letter with a direction decides that of the line; without one it runs from the left.
  ubidi_setPara(order.get(), text.data(), static_cast<int>(text.size()), UBIDI_DEFAULT_LTR, nullptr, &error);
  // Two Latin letters followed by two Hebrew ones give 0, 1, 3, 2.
  ubidi_getVisualMap(order.get(), places.data(), &error);
  if (U_FAILURE(error)) return {};
  return {places.begin(), places.end()};
}

}  // namespace engine
