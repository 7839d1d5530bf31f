/*
 * Grades every gap between letters by how well a line may end there. ICU's line iterator decides
 * whether a break is allowed at all, and a word or phrase iterator then parts good breaks from
 * poor ones. The iterators are static and take a new text on each call, so calls must not run at
 * the same time.
 */
#include "engine/LineBreaks.h"

#include <unicode/brkiter.h>

#include <algorithm>
#include <memory>

#include "engine/Files.h"

namespace engine {

namespace {

using Breaker = std::unique_ptr<icu::BreakIterator>;

Breaker make(icu::BreakIterator* (*create)(const icu::Locale&, UErrorCode&), const char* language) {
  UErrorCode error = U_ZERO_ERROR;
  Breaker breaker(create(icu::Locale::forLanguageTag(language, error), error));
  if (U_FAILURE(error)) warn(std::string("no line breaks: ") + u_errorName(error));
  return U_FAILURE(error) ? nullptr : std::move(breaker);
}

bool isKana(char32_t c) { return c >= 0x3041 && c < 0x3100; }
bool isHangul(char32_t c) { return c >= 0xAC00 && c < 0xD7A4; }
bool endsClause(char32_t c) {
  return std::u32string_view(U"、。，．！？；：…」』）》”,.!?;:").find(c) != std::u32string_view::npos;
}

}  // namespace

std::vector<LineEnd> lineEnds(std::u32string_view text) {
  static const Breaker lines = make(icu::BreakIterator::createLineInstance, "zh"),
                       phrases = make(icu::BreakIterator::createLineInstance, "ja-u-lw-phrase"),
                       words = make(icu::BreakIterator::createWordInstance, "zh");
  // Index 0 stays Never, since no line can end before the first letter; without iterators, all the
  // others do too.
  std::vector<LineEnd> ends(text.size(), LineEnd::Never);
  if (!lines || !phrases || !words) return ends;

  icu::UnicodeString units;
  for (char32_t letter : text) units.append(static_cast<UChar32>(letter));
  icu::BreakIterator& whole = std::ranges::any_of(text, isKana) ? *phrases : *words;
  lines->setText(units);
  whole.setText(units);
  int32_t unit = 0;
  for (size_t i = 1; i < text.size(); ++i) {
    // ICU counts UTF-16 units, so a letter above 0xFFFF moves the offset by two while i moves by
    // one.
    unit += text[i - 1] > 0xFFFF ? 2 : 1;
    if (!lines->isBoundary(unit)) continue;
    // Blanks are passed over to find what really ends the line: in "Hi, you" the break before "y"
    // (i = 4) looks back to the comma at 2 and becomes Clause.
    size_t last = i - 1;
    while (last > 0 && text[last] == ' ') --last;
    // Punctuation wins over a blank, and a blank over the iterator. Without a blank, a break
    // before a Hangul syllable is Poor even at a word boundary.
    if (endsClause(text[last]))
      ends[i] = LineEnd::Clause;
    else if (text[i - 1] == ' ')
      ends[i] = LineEnd::Word;
    else
      ends[i] = whole.isBoundary(unit) && !isHangul(text[i]) ? LineEnd::Word : LineEnd::Poor;
  }
  return ends;
}

}  // namespace engine
