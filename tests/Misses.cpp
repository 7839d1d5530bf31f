#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Node.h"

namespace {

// Whatever its fixture is, a test fails that met a widget or a text that isn't there.
class Misses : public testing::EmptyTestEventListener {
  void OnTestEnd(const testing::TestInfo&) override { look(); }
  void OnTestSuiteEnd(const testing::TestSuite&) override { look(); }
  static void look() {
    EXPECT_EQ(engine::takeMisses(), std::vector<std::string>{}) << "no such widgets or texts";
  }
};

// The last listener is the first to hear that a test has ended, and the one that names the failed test has
// its place only now.
class Watch : public testing::Environment {
  void SetUp() override { testing::UnitTest::GetInstance()->listeners().Append(new Misses); }
};

const testing::Environment* const kWatch = testing::AddGlobalTestEnvironment(new Watch);

}  // namespace
