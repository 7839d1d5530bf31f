#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Random.h"

// What the sanitizers find ends the test like a crash.
extern "C" const char* __asan_default_options() { return "abort_on_error=1"; }
extern "C" const char* __ubsan_default_options() { return "abort_on_error=1"; }

namespace {

constexpr unsigned kLongestTest = 900;  // seconds of the real clock; what takes longer has no end

std::string running;  // the suite, or the test
struct sigaction before[NSIG];

// Afterwards the signal does what it does without this.
void tell(int signal) {
  ::dprintf(STDERR_FILENO, "[  FAILED  ] %s (%s)\n", running.c_str(),
            signal == SIGALRM ? "hangs" : "crashes");
  ::sigaction(signal, &before[signal], nullptr);
  if (signal == SIGALRM) ::raise(signal);
}

// Holds for every test, whatever its fixture is.
class Watch : public testing::EmptyTestEventListener {
  void OnTestSuiteStart(const testing::TestSuite& suite) override { begin(suite.name()); }
  void OnTestStart(const testing::TestInfo& test) override {
    begin(std::string(test.test_suite_name()) + "." + test.name());
    // One that passes today doesn't meet a rare draw tomorrow.
    engine::Random::seed(1);
    engine::Random::seedPlain(1);
  }
  // An ASSERT in a helper ends the test, too. An exception, which has already done so, comes without a file.
  void OnTestPartResult(const testing::TestPartResult& result) override {
    if (result.fatally_failed() && result.file_name()) throw testing::AssertionException(result);
  }
  void OnTestEnd(const testing::TestInfo& test) override {
    look();
    begin(test.test_suite_name());
  }
  void OnTestSuiteEnd(const testing::TestSuite& suite) override {
    look();
    // Its failures name no test.
    if (suite.ad_hoc_test_result().Failed()) std::printf("[  FAILED  ] %s\n", suite.name());
  }
  static void begin(std::string name) {
    running = std::move(name);
    ::alarm(kLongestTest);
  }
  // It fails when it has met a widget or a text that isn't there.
  static void look() {
    EXPECT_EQ(engine::takeMisses(), std::vector<std::string>{}) << "no such widgets or texts";
  }
};

class Begin : public testing::Environment {
 public:
  Begin() {
    static char room[1 << 16];  // where functions that call one another without end leave none
    const stack_t stack{.ss_sp = room, .ss_size = sizeof room};
    ::sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_handler = tell;
    action.sa_flags = SA_ONSTACK;
    for (const int signal : {SIGALRM, SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT})
      ::sigaction(signal, &action, &before[signal]);
  }

 private:
  // The last listener is the first to hear that a test has ended, and the one that names the failed test has
  // its place only now.
  void SetUp() override { testing::UnitTest::GetInstance()->listeners().Append(new Watch); }
};

const testing::Environment* const kBegin = testing::AddGlobalTestEnvironment(new Begin);

}  // namespace
