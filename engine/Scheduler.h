#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// Timers by object and key. A timer runs at most once a step, of which a frame may have several, and is told
// the time since its last run (a one-shot: the delay it was given). Runs are due at whole multiples of the
// interval after scheduling; multiples missed whole are dropped.
class Scheduler {
 public:
  using Function = std::function<void(float elapsed)>;
  static constexpr int kForever = -1;

  Scheduler();
  ~Scheduler();

  // Replaces a timer of the same object and key, also from inside its own call. Interval 0: every step.
  // The first run comes `delay` + one interval from now. Timers of nodes wait until the node runs.
  void schedule(Ref* target, std::string_view key, double interval, Function function, int firings = kForever,
                double delay = 0);
  void once(Ref* target, std::string_view key, double delay, Function function);
  void stop(const Ref* target, std::string_view key);
  void stopAll(const Ref* target);
  void stopEverything();
  bool runs(const Ref* target, std::string_view key) const;

  // From any thread: run on the main thread at the start of the next step.
  void nextFrame(std::function<void()> function);

  // Slows timers, actions, armatures and skeletons together; 1 is normal.
  void setTimeScale(double scale) { timeScale_ = scale; }
  double timeScale() const { return timeScale_; }

  // Called by the director: the queued functions, then (with the step's length in real seconds) the timers.
  void beginFrame();
  void update(double seconds);

 private:
  struct Timer;
  struct Queue;
  using Timers = std::vector<Ptr<Timer>>;
  Timer* find(const Ref* target, std::string_view key) const;

  Timers timers_;                                         // as they were made
  std::unordered_multimap<const Ref*, Timer*> byTarget_;  // also of who died at the same address
  // Those that were there when the step began; what is made in a step waits for the next.
  std::optional<Timers> present_;
  double timeScale_ = 1;
  std::unique_ptr<Queue> queue_;
};

}  // namespace engine
