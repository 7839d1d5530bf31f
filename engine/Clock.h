#pragma once

#include <cstdint>

namespace engine {

// The one source of time: frames, the server clock, gestures and the time-outs of tests read it.
class Clock {
 public:
  virtual ~Clock() = default;
  // Microseconds since 1970, UTC, as the phone's owner has set them.
  virtual int64_t wallMicros() const = 0;
  // Microseconds that only ever grow, and stand still while the phone sleeps.
  virtual int64_t steadyMicros() const = 0;
  // Microseconds since the phone was switched on, its sleep included. No player can set them.
  virtual int64_t bootMicros() const = 0;

  static Clock& get();
  // The clock of a test; null brings the machine's own back. Not owned.
  static void use(Clock* clock);
};

// A clock that stands still until told otherwise.
class ManualClock : public Clock {
 public:
  explicit ManualClock(int64_t wallMicros = 1'700'000'000'000'000) : wall_(wallMicros) {}
  int64_t wallMicros() const override { return wall_; }
  int64_t steadyMicros() const override { return steady_; }
  int64_t bootMicros() const override { return steady_ + slept_; }
  void advance(double seconds);
  void sleep(double seconds);
  void setWall(int64_t micros) { wall_ = micros; }

 private:
  int64_t wall_, steady_ = 0, slept_ = 0;
  double exact_ = 0;
};

}  // namespace engine
