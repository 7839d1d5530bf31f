/*
 * Pins down the pattern language of the name generator: bracketed text is literal, a bare letter
 * such as v draws from a list, | separates choices, ! capitalises and ~ reverses what follows. It
 * also checks refusals, odds and the counts of possible names.
 */
#include <gtest/gtest.h>

#include <map>
#include <stdexcept>

#include "game/core/NameGen.h"

namespace game {
namespace {

using NameGen::Generator;

TEST(Names, FollowTheirPattern) {
  struct {
    const char *pattern, *name;
  } cases[] = {{"", ""},          {"!(fish)", "Fish"}, {"(a!b~)", "a!b~"}, {"x-", "x-"},
               {"~(abc)", "cba"}, {"!~(abc)", "Cba"},  {"!(abc)!", "Abc"}, {"((a)(b))", "ab"}};
  for (auto& c : cases) EXPECT_EQ(Generator(c.pattern).toString(), c.name) << c.pattern;
  // With the flag set, long runs of a letter shrink: three e's or z's to two, three a's to one.
  EXPECT_EQ(Generator("(eeezzzaaab)", true).toString(), "eezzab");
}

TEST(Names, BrokenPatternsAreRefused) {
  struct {
    const char *pattern, *reason;
  } cases[] = {{")", "Unbalanced brackets"},
               {"(a>", "Unexpected '>' in pattern"},
               {"<a)", "Unexpected ')' in pattern"},
               {"(a", "Missing closing bracket"}};
  for (auto& c : cases) try {
      Generator broken(c.pattern);
      // Reached when the constructor didn't throw, which would otherwise pass unnoticed.
      ADD_FAILURE() << c.pattern;
    } catch (const std::invalid_argument& refusal) {
      EXPECT_STREQ(refusal.what(), c.reason);
    }
}

TEST(Names, TheEndsOfAListComeHalfAsOften) {
  Generator vowels("v");
  std::map<std::string, int> drawn;
  constexpr int kDraws = 50'000;
  for (int i = 0; i < kDraws; ++i) ++drawn[vowels.toString()];
  // Two ends at 0.1 and four inner letters at 0.2 add up to 1. With 50,000 draws the margin of
  // 0.01 is over five standard deviations, so chance rarely fails this.
  for (const char* end : {"a", "y"}) EXPECT_NEAR(drawn[end] / double{kDraws}, 0.1, 0.01);
  for (const char* inner : {"e", "i", "o", "u"}) EXPECT_NEAR(drawn[inner] / double{kDraws}, 0.2, 0.01);
}

TEST(Names, CountWhatIsPossible) {
  Generator names("(a|bcd)v");
  // Two choices times six vowels. The shortest name is "a" plus a vowel, the longest "bcd" plus
  // one.
  EXPECT_EQ(names.combinations(), 2u * 6u);
  EXPECT_EQ(names.min(), 2u);
  EXPECT_EQ(names.max(), 4u);
  const std::pair<char, int> counts[] = {{'s', 115}, {'v', 6},  {'V', 22}, {'c', 21}, {'B', 43}, {'C', 36},
                                         {'i', 47},  {'m', 43}, {'M', 23}, {'D', 21}, {'d', 36}};
  for (auto [symbol, count] : counts) EXPECT_EQ(Generator(std::string(1, symbol)).combinations(), count);
  for (int i = 0; i < 500; ++i) EXPECT_GE(UtilManager::randNickNameString().size(), 2u);
}

}  // namespace
}  // namespace game
