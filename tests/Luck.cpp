#include <gtest/gtest.h>

#include "engine/Random.h"

namespace {

// Every test begins with the same luck: one that passes today doesn't meet a rare draw tomorrow.
class Luck : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    engine::Random::seed(1);
    engine::Random::seedPlain(1);
  }
};

const bool appended = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new Luck);
  return true;
}();

}  // namespace
