/*
 * Keeps the nodes that have actions and gives each action its seconds once per update. Stopping
 * and pausing only set flags, so callbacks may do either while update() goes through the lists;
 * ended and stopped actions leave at its end. A node is in acting_ just as long as its own list
 * has entries, which run() relies on.
 */
#include <algorithm>
#include <utility>

#include "engine/Action.h"
#include "engine/Node.h"

namespace engine {

// Holds node and action strongly, so that both outlive a callback that removes the node.
struct ActionManager::Turn {
  Ptr<Node> node;
  Ptr<Action> action;
  bool waits() const { return !node->acts() || action->held_ || action->stopped_; }
};

void ActionManager::run(Node* node, Ptr<Action> action) {
  if (!action) return;
  if (node->actions_.empty()) acting_.emplace_back(node);
  // Started between updates, it runs in the next one, which counts up first; started within an
  // update, it carries the current round and waits.
  action->startedIn_ = round_;
  node->actions_.push_back(std::move(action));
}

void ActionManager::stop(Node* node, int tag) {
  for (const Ptr<Action>& action : node->actions_)
    if (action->tag == tag) action->stopped_ = true;
}

void ActionManager::stopAll(Node* node) {
  for (const Ptr<Action>& action : node->actions_) action->stopped_ = true;
}

void ActionManager::stopEverything() {
  for (const Weak<Node>& node : acting_)
    if (node) stopAll(node.get());
}

int ActionManager::running(const Node* node) const {
  return static_cast<int>(
      std::ranges::count_if(node->actions_, [](const Ptr<Action>& action) { return !action->stopped_; }));
}

std::vector<Weak<Node>> ActionManager::pauseRunning(const std::vector<Node*>& spared) {
  std::vector<Weak<Node>> holding;
  for (const Weak<Node>& node : acting_) {
    if (!node) continue;
    auto above = [&](const Node* branch) { return node->isIn(branch); };
    const bool runs = node->acts() && std::ranges::none_of(spared, above);
    bool holds = false;
    for (const Ptr<Action>& action : node->actions_) {
      // What was held before stays held, even where nothing runs now.
      action->held_ |= runs;
      holds |= action->held_ && !action->stopped_;
    }
    if (holds) holding.push_back(node);
  }
  return holding;
}

void ActionManager::resumeRunning(const std::vector<Weak<Node>>& nodes) {
  for (const Weak<Node>& node : nodes)
    if (node)
      for (const Ptr<Action>& action : node->actions_) action->held_ = false;
}

void ActionManager::update(double seconds) {
  ++round_;
  // By index: what is called here starts others, which wait for the next round.
  for (size_t i = 0, count = acting_.size(); i < count; ++i) {
    const Ptr<Node> node(acting_[i].get());
    for (size_t j = 0; node && j < node->actions_.size(); ++j) {
      const Turn turn{node, node->actions_[j]};
      // Later entries were added later still, so none of them can be due.
      if (turn.action->startedIn_ == round_) break;
      if (turn.waits()) continue;
      current_ = &turn;
      if (turn.action->advance(*node, seconds) >= 0) turn.action->stopped_ = true;
      current_ = nullptr;
    }
  }
  Actions over;  // dies last, when nobody goes through a list: its end may stop others, or start some
  std::erase_if(acting_, [&](const Weak<Node>& node) {
    if (!node) return true;
    std::erase_if(node->actions_, [&](const Ptr<Action>& action) {
      if (action->stopped_) over.push_back(action);
      return action->stopped_;
    });
    // Leaving together with the last action keeps run() from listing a node twice.
    return node->actions_.empty();
  });
}

// Outside of an action's turn there is nothing to halt.
bool ActionManager::halted() const { return current_ && current_->waits(); }

}  // namespace engine
