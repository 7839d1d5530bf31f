/*
 * Reads the phone's clocks through one replaceable pointer, and moves the manual clock by hand,
 * keeping its three times in step.
 */
#include "engine/Clock.h"

#include <chrono>
#include <ctime>

namespace engine {

namespace {

template <class C>
int64_t microsOf() {
  return std::chrono::duration_cast<std::chrono::microseconds>(C::now().time_since_epoch()).count();
}

class MachineClock : public Clock {
 public:
  int64_t wallMicros() const override { return microsOf<std::chrono::system_clock>(); }
  int64_t steadyMicros() const override { return microsOf<std::chrono::steady_clock>(); }
  int64_t bootMicros() const override {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec * 1'000'000 + now.tv_nsec / 1000;
  }
};

MachineClock machine;
Clock* current = &machine;

}  // namespace

Clock& Clock::get() { return *current; }

// The caller must keep the clock alive until another or null replaces it.
void Clock::use(Clock* clock) { current = clock ? clock : &machine; }

void ManualClock::advance(double seconds) {
  // Rounded on the sum, so that sixty frames make a whole second.
  exact_ += seconds * 1e6;
  int64_t steady = static_cast<int64_t>(exact_ + 0.5);
  // The wall gets the same whole microseconds: two frames of 1/60 s add 16667, then 16666.
  wall_ += steady - steady_;
  steady_ = steady;
}

void ManualClock::sleep(double seconds) {
  const auto micros = static_cast<int64_t>(seconds * 1e6);
  // Steady time stays put; boot time grows through `slept_`.
  wall_ += micros;
  slept_ += micros;
}

}  // namespace engine
