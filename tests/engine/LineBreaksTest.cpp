/*
 * Compares the computed line ends of phrases in several languages with hand-marked ones. The bars
 * are stripped, the plain text is analysed, and the bars are then put back from the result, so a
 * failure shows both versions side by side.
 */
#include "engine/LineBreaks.h"

#include <gtest/gtest.h>

#include "engine/Format.h"
#include "engine/Glyphs.h"

using namespace engine;

// Bars stand where a line may end: one between words or phrases, two after a clause.
TEST(LineBreaksTest, LinesEndWhereAReaderWouldPause) {
  for (const char* marked : {
           "Land |the |fish, ||then |rest. ||It's |10,000 |gold!",
           "クラーケンへの|ダメージが|増えます。||さあ、||釣ろう！",
           "ただの|中古|じゃないさ、||これは|伝説の|船だ。",
           "可|別說|出去！||這是|我們|的|秘密。",
           "你想|用|100|颗|钻石|打开|宝箱|吗？",
           "크라켄에게 |주는 |피해가 |늘어납니다. ||지금 |가세요!",
           "Apple로 |로그인할 |수 |없어요.",
       }) {
    std::u32string text = decodeUtf8(marked);
    std::erase(text, U'|');
    const std::vector<LineEnd> ends = lineEnds(text);
    std::string found;
    size_t at = 0;
    for (std::string_view rest = marked; !rest.empty();) {
      const std::string_view letter = firstCharacters(rest, 1);
      rest.remove_prefix(letter.size());
      if (letter == "|") continue;
      if (ends[at] == LineEnd::Clause) found += "||";
      // An entry speaks of the gap before its character: in "Land |the" the bar comes from
      // ends[5], at the "t".
      if (ends[at] == LineEnd::Word) found += "|";
      found += letter;
      ++at;
    }
    EXPECT_EQ(found, marked);
  }
}
