/*
 * Checks the generator against a known first number, the draws used up by calls, and the bounds of
 * its ranges.
 */
#include "engine/Random.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Random, OneDrawForEachNumberInAClosedRange) {
  Random::seed(5489);
  EXPECT_EQ(Random::draw(), 3499211612u);  // the generator's published first number
  Random::seed(1);
  uint32_t second = (Random::draw(), Random::draw());
  Random::seed(1);
  Random::range(1, 6);
  Random::plain();
  // Range and plain together may use up only one draw, so this must be the second.
  EXPECT_EQ(Random::draw(), second);
  bool low = false, high = false;
  for (int i = 0; i < 1000; ++i) {
    int n = Random::range(-1, 2);
    ASSERT_TRUE(n >= -1 && n <= 2);
    low |= n == -1;
    high |= n == 2;
  }
  EXPECT_TRUE(low && high);
  EXPECT_EQ(Random::range(4, 4), 4);
  // This range holds 2^32 numbers, one more than 32 bits can count.
  Random::range(INT32_MIN, INT32_MAX);
}

}  // namespace
