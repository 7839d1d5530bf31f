#include "engine/Scheduler.h"

#include <cmath>
#include <mutex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/Node.h"

namespace engine {

namespace {

// A run that would come this little after a frame comes with it.
constexpr double kTolerance = 0.0005;

struct Timer {
  Weak<Ref> target;
  Node* node = nullptr;  // the target, when it is one: its timers wait for the scene
  std::string key;
  Scheduler::Function function;
  double interval = 0, delay = 0;
  int left = Scheduler::kForever;
  bool once = false, stopped = false;

  double age = 0, lastRun = 0;
  double multiple = 1;  // of the interval, at which the next run is due
  int64_t madeIn = 0;   // the frame in which it was made, which doesn't count

  bool due(double tolerance) const { return age + tolerance >= delay + multiple * interval; }
};
using TimerPtr = std::shared_ptr<Timer>;

struct Target {
  Weak<Ref> object;
  std::vector<TimerPtr> timers;
  bool paused = false;
};

}  // namespace

struct Scheduler::State {
  std::vector<TimerPtr> order;  // as they were made
  std::unordered_map<const Ref*, Target> targets;
  double timeScale = 1;
  int64_t frame = 0;
  bool inFrame = false, untidy = false;

  std::mutex mutex;
  std::vector<std::function<void()>> queue;

  Target* find(const Ref* target) {
    auto at = targets.find(target);
    return at == targets.end() || !at->second.object ? nullptr : &at->second;
  }

  Target& entry(Ref* target) {
    Target& known = targets[target];
    // What an object left that died at the same address isn't this one's.
    if (!known.object) known = {target, {}, false};
    return known;
  }

  Timer* find(const Ref* target, std::string_view key) {
    if (Target* known = find(target))
      for (const TimerPtr& timer : known->timers)
        if (!timer->stopped && timer->key == key) return timer.get();
    return nullptr;
  }

  void sweep() {
    if (!std::exchange(untidy, false)) return;
    std::erase_if(order, [](const TimerPtr& timer) { return timer->stopped || !timer->target; });
    for (auto at = targets.begin(); at != targets.end();) {
      Target& target = at->second;
      std::erase_if(target.timers, [](const TimerPtr& timer) { return timer->stopped; });
      bool idle = !target.object || (target.timers.empty() && !target.paused);
      at = idle ? targets.erase(at) : std::next(at);
    }
  }

  void run(const TimerPtr& timer, double tolerance) {
    double elapsed = timer->once ? timer->delay + timer->interval : timer->age - timer->lastRun;
    timer->lastRun = timer->age;
    if (timer->interval > 0) {
      double passed = std::floor((timer->age - timer->delay + tolerance) / timer->interval);
      timer->multiple = std::max(timer->multiple, passed) + 1;
    }
    if (timer->left > 0 && --timer->left == 0) timer->stopped = untidy = true;
    HeldBranch held(timer->node);
    timer->function(static_cast<float>(elapsed));
  }
};

Scheduler::Scheduler() : state_(std::make_unique<State>()) {}
Scheduler::~Scheduler() = default;

void Scheduler::schedule(Ref* target, std::string_view key, double interval, Function function, int firings,
                         double delay) {
  if (!target || firings == 0) return;
  stop(target, key);
  auto timer = std::make_shared<Timer>();
  timer->target = target;
  timer->node = dynamic_cast<Node*>(target);
  timer->key = key;
  timer->function = std::move(function);
  timer->interval = std::max(interval, 0.0);
  timer->delay = std::max(delay, 0.0);
  timer->left = firings;
  timer->once = firings == 1;
  timer->madeIn = state_->inFrame ? state_->frame : -1;
  state_->entry(target).timers.push_back(timer);
  state_->order.push_back(std::move(timer));
}

void Scheduler::once(Ref* target, std::string_view key, double delay, Function function) {
  schedule(target, key, delay, std::move(function), 1);
}

void Scheduler::stop(Ref* target, std::string_view key) {
  if (Timer* timer = state_->find(target, key)) timer->stopped = state_->untidy = true;
}

void Scheduler::stopAll(Ref* target) {
  Target* known = state_->find(target);
  if (!known) return;
  for (const TimerPtr& timer : known->timers) timer->stopped = true;
  known->timers.clear();
  state_->untidy = true;
}

void Scheduler::forget(Ref* target) {
  stopAll(target);
  state_->targets.erase(target);
}

void Scheduler::stopEverything() {
  for (const TimerPtr& timer : state_->order) timer->stopped = true;
  state_->targets.clear();
  state_->untidy = true;
  std::lock_guard lock(state_->mutex);
  state_->queue.clear();
}

bool Scheduler::runs(Ref* target, std::string_view key) const { return state_->find(target, key) != nullptr; }

void Scheduler::pause(Ref* target) {
  if (target) state_->entry(target).paused = true;
}

void Scheduler::resume(Ref* target) {
  if (Target* known = state_->find(target)) known->paused = false;
}

void Scheduler::nextFrame(std::function<void()> function) {
  std::lock_guard lock(state_->mutex);
  state_->queue.push_back(std::move(function));
}

void Scheduler::setTimeScale(double scale) { state_->timeScale = std::max(scale, 0.0); }
double Scheduler::timeScale() const { return state_->timeScale; }

void Scheduler::beginFrame() {
  ++state_->frame;
  state_->inFrame = true;
  std::vector<std::function<void()>> queue;
  {
    std::lock_guard lock(state_->mutex);
    queue.swap(state_->queue);
  }
  for (auto& function : queue) function();
}

void Scheduler::endFrame() { state_->inFrame = false; }

void Scheduler::update(double seconds) {
  State& state = *state_;
  bool alone = !state.inFrame;
  if (alone) beginFrame();
  const double step = seconds * state.timeScale;
  // In slow motion half a millisecond can be a third of a second.
  const double tolerance = kTolerance * std::min(state.timeScale, 1.0);
  // Timers made meanwhile stand behind `count` and wait for the next frame.
  for (size_t i = 0, count = state.order.size(); i < count; ++i) {
    TimerPtr timer = state.order[i];
    if (timer->stopped || timer->madeIn == state.frame) continue;
    Ptr<Ref> held(timer->target.get());
    if (!held) state.untidy = true;
    if (!held || (timer->node && !timer->node->running())) continue;
    Target* target = state.find(held.get());
    if (!target || target->paused) continue;
    timer->age += step;
    if (timer->due(tolerance)) state.run(timer, tolerance);
  }
  state.sweep();
  if (alone) endFrame();
}

}  // namespace engine
