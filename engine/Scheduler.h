#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Ref.h"

namespace engine {

// Timers by object and key. A timer runs at most once a frame and is told the time since its last run (a
// one-shot: the delay it was given). Runs are due at whole multiples of the interval after scheduling;
// multiples missed whole are dropped.
class Scheduler {
 public:
  using Function = std::function<void(float elapsed)>;
  static constexpr int kForever = -1;

  Scheduler();
  ~Scheduler();

  // Replaces a timer of the same object and key, also from inside its own call. Interval 0: every frame.
  // The first run comes `delay` + one interval from now. Timers of nodes wait until the node runs.
  void schedule(Ref* target, std::string_view key, double interval, Function function, int firings = kForever,
                double delay = 0);
  void once(Ref* target, std::string_view key, double delay, Function function);
  void stop(Ref* target, std::string_view key);
  void stopAll(Ref* target);
  bool runs(Ref* target, std::string_view key) const;

  // A switch, not a counter; it holds for timers made later, too.
  void pause(Ref* target);
  void resume(Ref* target);

  // From any thread: run on the main thread at the start of the next frame.
  void nextFrame(std::function<void()> function);

  // Slows timers, actions, armatures and skeletons together; 1 is normal.
  void setTimeScale(double scale);
  double timeScale() const;

  // Called by the director: the queued functions, then (with the frame's length in real seconds) the timers.
  void beginFrame();
  void update(double seconds);
  void endFrame();

  // Drops the target's timers and its switch; for objects that die.
  void forget(Ref* target);
  void stopEverything();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
