#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

class Node;

// Something that a node does over time. An action belongs to one node and one run; build it anew to run it
// again. It takes its first step in the next update, never inside the call that starts it.
class Action : public Ref {
 public:
  static constexpr int kNoTag = -1;
  int tag = kNoTag;
  Action* tagged(int value) {
    tag = value;
    return this;
  }

  // Takes `seconds` and returns what is left over; a negative result means that it goes on. The first call
  // begins it, and so does the next after its end: what is repeated begins anew.
  double advance(Node& node, double seconds);

 protected:
  static constexpr double kGoesOn = -1;
  virtual void begin(const Node& /*node*/) {}
  virtual double goOn(Node& node, double seconds) = 0;

 private:
  friend class ActionManager;
  bool begun_ = false, held_ = false, stopped_ = false;
  int64_t startedIn_ = 0;  // the round of the manager
};

// Goes from 0 to 1 over a length of time.
class Interval : public Action {
 public:
  // What to do at `t`. 1 is exactly the end; a curve may lead beyond 0 and 1 on the way.
  using Step = std::function<void(Node& node, double t)>;
  using Curve = std::function<double(double t)>;

  // `plan` gives the step, by what the node is like when the interval begins.
  Interval(double seconds, std::function<Step(const Node& node)> plan);
  Interval* eased(Curve curve) {
    curve_ = std::move(curve);
    return this;
  }

 private:
  void begin(const Node& node) override;
  double goOn(Node& node, double seconds) override;

  double seconds_, elapsed_ = 0;
  std::function<Step(const Node& node)> plan_;
  Step step_;
  Curve curve_;
};

using Actions = std::vector<Ptr<Action>>;

// Moves apply only their own displacement since the last step, so that two of them, or a move and other
// code, add up.
Ptr<Interval> moveTo(double seconds, Vec2 position);
Ptr<Interval> moveBy(double seconds, Vec2 way);
Ptr<Interval> jumpBy(double seconds, Vec2 way, float height, int jumps);
// Control points and end are absolute in the parent.
Ptr<Interval> bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 end);

Ptr<Interval> scaleTo(double seconds, float scale);
Ptr<Interval> scaleTo(double seconds, float scaleX, float scaleY);
Ptr<Interval> rotateBy(double seconds, float degrees);
Ptr<Interval> fadeIn(double seconds);
Ptr<Interval> fadeOut(double seconds);
Ptr<Interval> fadeTo(double seconds, int opacity);
Ptr<Interval> tintTo(double seconds, Color color);
Ptr<Interval> blink(double seconds, int times);
Ptr<Interval> delay(double seconds);

// t becomes t^rate; a rate below 1 starts fast.
Ptr<Interval> easeIn(Ptr<Interval> action, float rate);
Ptr<Interval> backIn(Ptr<Interval> action);
Ptr<Interval> backOut(Ptr<Interval> action);

// Done at once.
Ptr<Action> show();
Ptr<Action> hide();
Ptr<Action> call(std::function<void()> function);
Ptr<Action> removeSelf();

Ptr<Action> sequence(Actions steps);
Ptr<Action> together(Actions parts);
Ptr<Action> repeat(Ptr<Action> action, int times);
Ptr<Action> forever(Ptr<Action> action);

// Runs the actions of all nodes, one node after another, and those of a node in the order in which they were
// added.
class ActionManager {
 public:
  void run(Node* node, Ptr<Action> action);
  void stop(Node* node, int tag);
  void stopAll(Node* node);
  void stopEverything();
  int running(const Node* node) const;

  // Holds every action that runs now, but those of the nodes below the `spared` ones. Actions started later
  // run. Gives the nodes that hold any, also those still held from an earlier call; resuming takes the list.
  // Weakly, since the node that keeps the list is often on it.
  std::vector<Weak<Node>> pauseRunning(const std::vector<Node*>& spared = {});
  void resumeRunning(const std::vector<Weak<Node>>& nodes);

  void update(double seconds);
  // Whether the action that runs now was stopped or paused by what it has just called: its next steps wait.
  bool halted() const;

 private:
  struct Turn;
  std::vector<Weak<Node>> acting_;  // those with actions, as they got their first
  const Turn* current_ = nullptr;
  int64_t round_ = 0;
};

}  // namespace engine
