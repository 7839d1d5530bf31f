#include "engine/LineBreaks.h"

#include <gtest/gtest.h>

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
    std::u32string text;
    std::string found;
    for (char32_t letter : decodeUtf8(marked))
      if (letter != '|') text += letter;
    const std::vector<LineEnd> ends = lineEnds(text);
    size_t at = 0;
    const std::string_view plain = marked;
    for (size_t i = 0; i < plain.size();) {
      if (plain[i] == '|') {
        ++i;
        continue;
      }
      if (at > 0 && ends[at] == LineEnd::Clause) found += "||";
      if (at > 0 && ends[at] == LineEnd::Word) found += "|";
      size_t next = i + 1;
      while (next < plain.size() && (plain[next] & 0xC0) == 0x80) ++next;
      found += plain.substr(i, next - i);
      i = next;
      ++at;
    }
    EXPECT_EQ(found, marked);
  }
}
