#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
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

  // Begins on `node`, as late as possible: a step of a sequence begins when the one before it has ended.
  virtual void start(Node* node) { node_ = node; }
  // Takes `seconds` and returns what is left over; a negative result means that it goes on.
  virtual double advance(double seconds) = 0;
  // A fresh copy that has not begun, for repetition.
  virtual Ptr<Action> copy() const = 0;
  // In seconds; 0 for what is done at once.
  virtual double length() const { return 0; }

 protected:
  // Whether the action that runs now was stopped or paused by what it has just called: its next steps wait.
  static bool halted();
  Node* node_ = nullptr;
};

using Actions = std::vector<Ptr<Action>>;

// Moves apply only their own displacement since the last step, so that two of them, or a move and other
// code, add up.
Ptr<Action> moveTo(double seconds, Vec2 position);
Ptr<Action> moveBy(double seconds, Vec2 way);
Ptr<Action> jumpBy(double seconds, Vec2 way, float height, int jumps);
// Control points and end are absolute in the parent.
Ptr<Action> bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 end);

Ptr<Action> scaleTo(double seconds, float scale);
Ptr<Action> scaleTo(double seconds, float scaleX, float scaleY);
Ptr<Action> rotateBy(double seconds, float degrees);
Ptr<Action> fadeIn(double seconds);
Ptr<Action> fadeOut(double seconds);
Ptr<Action> fadeTo(double seconds, int opacity);
Ptr<Action> tintTo(double seconds, Color color);
Ptr<Action> blink(double seconds, int times);

Ptr<Action> show();
Ptr<Action> hide();
Ptr<Action> delay(double seconds);
Ptr<Action> call(std::function<void()> function);
Ptr<Action> removeSelf();

Ptr<Action> sequence(Actions steps);
Ptr<Action> together(Actions parts);
Ptr<Action> repeat(Ptr<Action> action, int times);
Ptr<Action> forever(Ptr<Action> action);

// t becomes t^rate; a rate below 1 starts fast.
Ptr<Action> easeIn(Ptr<Action> action, float rate);
Ptr<Action> backIn(Ptr<Action> action);
Ptr<Action> backOut(Ptr<Action> action);

// Runs the actions of all nodes, those of one node in the order in which they were added.
class ActionManager {
 public:
  ActionManager();
  ~ActionManager();

  void run(Node* node, Ptr<Action> action);
  void stop(Node* node, int tag);
  void stopAll(Node* node);
  void stopEverything();
  int running(const Node* node) const;

  // A node's own switch: holds its actions, new ones too.
  void pause(Node* node);
  void resume(Node* node);

  // Holds every action that runs now, but those of the nodes below the `spared` ones. Actions started later
  // run. Gives the nodes that hold any, also those still held from an earlier call; resuming takes the list.
  // Weakly: who keeps it is often on it.
  std::vector<Weak<Node>> pauseRunning(const std::vector<Node*>& spared = {});
  void resumeRunning(const std::vector<Weak<Node>>& nodes);

  void update(double seconds);
  // Drops the node's actions and its switch; for nodes that die.
  void forget(Node* node);

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
