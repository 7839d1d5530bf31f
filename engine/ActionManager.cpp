#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "engine/Action.h"
#include "engine/Node.h"

namespace engine {

namespace {

struct Entry : Ref {
  Ptr<Action> action;
  bool held = false, stopped = false;
  int64_t addedIn = -1;  // the update in which it was added, which doesn't count
};

struct Target : Ref {
  explicit Target(Node* n) : node(n) {}
  Node* node;
  std::vector<Ptr<Entry>> entries;
  bool paused = false, gone = false, untidy = false;

  void stop(Entry& entry) { entry.stopped = untidy = true; }
  void stopAll() {
    for (const Ptr<Entry>& entry : entries) stop(*entry);
  }
  void tidy() {
    if (std::exchange(untidy, false))
      std::erase_if(entries, [](const Ptr<Entry>& entry) { return entry->stopped; });
  }

  bool waits() const { return gone || paused || node->held() || !node->running(); }
};

// Whose callback runs now; null between the updates.
struct Current {
  const Target* target;
  const Entry* entry;
};
const Current* current = nullptr;

bool isInAny(const Node* node, const std::vector<Node*>& branches) {
  return std::ranges::any_of(branches, [node](const Node* branch) { return node->isIn(branch); });
}

}  // namespace

struct ActionManager::State {
  std::vector<Ptr<Target>> order;  // as the nodes got their first action
  std::unordered_map<const Node*, Target*> targets;
  int64_t round = 0;
  bool updating = false;

  Target* find(const Node* node) const {
    auto at = targets.find(node);
    return at == targets.end() ? nullptr : at->second;
  }

  Target& entry(Node* node) {
    if (Target* known = find(node)) return *known;
    order.push_back(make<Target>(node));
    return *(targets[node] = order.back());
  }

  void advance(Target& target, double seconds) {
    Ptr<Node> held(target.node);
    // By index: callbacks add to the list, and only sweep() takes away.
    for (size_t i = 0, count = target.entries.size(); i < count && !target.waits(); ++i) {
      Ptr<Entry> entry = target.entries[i];
      if (entry->stopped || entry->held || entry->addedIn == round) continue;
      Current mine{&target, entry};
      const Current* outer = std::exchange(current, &mine);
      if (entry->action->advance(*target.node, seconds) >= 0) target.stop(*entry);
      current = outer;
    }
  }
};

ActionManager::ActionManager() : state_(std::make_unique<State>()) {}
ActionManager::~ActionManager() = default;

void ActionManager::run(Node* node, Ptr<Action> action) {
  if (!node || !action) return;
  Ptr<Entry> entry = make<Entry>();
  entry->action = std::move(action);
  if (state_->updating) entry->addedIn = state_->round;
  state_->entry(node).entries.push_back(std::move(entry));
}

void ActionManager::stop(Node* node, int tag) {
  if (Target* target = state_->find(node))
    for (auto& entry : target->entries)
      if (entry->action->tag == tag) target->stop(*entry);
}

void ActionManager::stopAll(Node* node) {
  if (Target* target = state_->find(node)) target->stopAll();
}

void ActionManager::forget(Node* node) {
  Target* target = state_->find(node);
  if (!target) return;
  target->stopAll();
  target->gone = true;
  state_->targets.erase(node);
}

void ActionManager::stopEverything() {
  for (auto& target : state_->order) target->stopAll();
}

int ActionManager::running(const Node* node) const {
  const Target* target = state_->find(node);
  if (!target) return 0;
  return static_cast<int>(std::count_if(target->entries.begin(), target->entries.end(),
                                        [](const auto& entry) { return !entry->stopped; }));
}

void ActionManager::pause(Node* node) {
  if (node) state_->entry(node).paused = true;
}

void ActionManager::resume(Node* node) {
  if (Target* target = state_->find(node)) target->paused = false;
}

std::vector<Weak<Node>> ActionManager::pauseRunning(const std::vector<Node*>& spared) {
  std::vector<Weak<Node>> holding;
  for (auto& target : state_->order) {
    if (target->gone) continue;
    bool runs = !target->waits() && !isInAny(target->node, spared), holds = false;
    for (auto& entry : target->entries) {
      if (runs && !entry->stopped) entry->held = true;
      holds |= entry->held && !entry->stopped;
    }
    if (holds) holding.emplace_back(target->node);
  }
  return holding;
}

void ActionManager::resumeRunning(const std::vector<Weak<Node>>& nodes) {
  for (const Weak<Node>& node : nodes)
    if (Target* target = state_->find(node.get()))
      for (auto& entry : target->entries) entry->held = false;
}

void ActionManager::update(double seconds) {
  State& state = *state_;
  ++state.round;
  state.updating = true;
  for (size_t i = 0, count = state.order.size(); i < count; ++i) {
    Ptr<Target> target = state.order[i];
    if (target->entries.empty()) continue;
    if (!target->waits()) state.advance(*target, seconds);
    target->tidy();
  }
  state.updating = false;
  std::erase_if(state.order, [&](const Ptr<Target>& target) {
    bool idle = target->gone || (target->entries.empty() && !target->paused);
    if (idle && !target->gone) state.targets.erase(target->node);
    return idle;
  });
}

bool ActionManager::halted() const {
  return current && (current->entry->stopped || current->entry->held || current->target->waits());
}

}  // namespace engine
