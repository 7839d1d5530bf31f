#include "engine/Scheduler.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <string>
#include <utility>

#include "engine/Node.h"

namespace engine {

namespace {

// A run that would come this little after a frame comes with it.
constexpr double kTolerance = 0.0005;

}  // namespace

struct Scheduler::Timer : Ref {
  Weak<Ref> target;
  Node* node = nullptr;  // the target, when it is one: its timers wait for the scene
  std::string key;
  Function function;
  double interval = 0;
  int firings = kForever;
  bool once = false, stopped = false;

  double age = 0, lastRun = 0;  // both begin below 0 where there is a delay
  double multiple = 1;          // of the interval, at which the next run is due

  bool over() const { return stopped || !target; }
  bool waits() const { return over() || (node && !node->ticks()); }

  // Goes on by `step`, and calls the function when a run is due.
  void advance(double step, double tolerance) {
    age += step;
    if (age + tolerance < multiple * interval) return;
    if (interval > 0) multiple = std::max(multiple, std::floor((age + tolerance) / interval)) + 1;
    const double elapsed = (once ? interval : age) - std::exchange(lastRun, age);
    if (firings > 0 && --firings == 0) stopped = true;
    Ptr<Ref> held(target.get());
    HeldBranch branch(node);
    function(static_cast<float>(elapsed));
  }
};

struct Scheduler::Queue {
  std::mutex mutex;
  std::vector<std::function<void()>> functions;

  std::vector<std::function<void()>> take() {
    std::lock_guard lock(mutex);
    return std::exchange(functions, {});
  }
};

Scheduler::Scheduler() : queue_(std::make_unique<Queue>()) {}
Scheduler::~Scheduler() = default;

void Scheduler::schedule(Ref* target, std::string_view key, double interval, Function function, int firings,
                         double delay) {
  if (!target || firings == 0) return;
  stop(target, key);
  Ptr<Timer> timer = make<Timer>();
  timer->target = target;
  timer->node = dynamic_cast<Node*>(target);
  timer->key = key;
  timer->function = std::move(function);
  timer->interval = std::max(interval, 0.0);
  timer->firings = firings;
  timer->once = firings == 1;
  timer->age = timer->lastRun = -delay;
  byTarget_.emplace(target, timer);
  timers_.push_back(std::move(timer));
}

void Scheduler::once(Ref* target, std::string_view key, double delay, Function function) {
  schedule(target, key, delay, std::move(function), 1);
}

Scheduler::Timer* Scheduler::find(const Ref* target, std::string_view key) const {
  const auto [begin, end] = byTarget_.equal_range(target);
  const auto at = std::find_if(
      begin, end, [key](const auto& entry) { return !entry.second->over() && entry.second->key == key; });
  return at == end ? nullptr : at->second;
}

void Scheduler::stop(const Ref* target, std::string_view key) {
  if (Timer* timer = find(target, key)) timer->stopped = true;
}

void Scheduler::stopAll(const Ref* target) {
  const auto [begin, end] = byTarget_.equal_range(target);
  for (auto at = begin; at != end; ++at) at->second->stopped = true;
}

void Scheduler::stopEverything() {
  for (const Ptr<Timer>& timer : timers_) timer->stopped = true;
  queue_->take();
}

bool Scheduler::runs(const Ref* target, std::string_view key) const { return find(target, key) != nullptr; }

void Scheduler::nextFrame(std::function<void()> function) {
  std::lock_guard lock(queue_->mutex);
  queue_->functions.push_back(std::move(function));
}

void Scheduler::beginFrame() {
  present_ = timers_;
  // What is over dies with `present_`, when nobody goes through the list: its end may stop others.
  if (std::erase_if(timers_, [](const Ptr<Timer>& timer) { return timer->over(); }))
    std::erase_if(byTarget_, [](const auto& entry) { return entry.second->over(); });
  for (const std::function<void()>& function : queue_->take()) function();
}

void Scheduler::update(double seconds) {
  if (!present_) beginFrame();
  const Timers present = *std::exchange(present_, std::nullopt);
  const double step = seconds * timeScale_;
  // In slow motion half a millisecond can be a third of a second.
  const double tolerance = kTolerance * std::min(timeScale_, 1.0);
  for (const Ptr<Timer>& timer : present)
    if (!timer->waits()) timer->advance(step, tolerance);
}

}  // namespace engine
