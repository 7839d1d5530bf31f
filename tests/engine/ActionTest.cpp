/*
 * Checks how actions on nodes are timed, ordered, paused and stopped. The tests share one pattern:
 * put actions on nodes, let frames(n) pass, then look at the nodes, a counter or a log. A frame is
 * 1/60 s here, so frames(30) is half a second and the expected values follow from that. Callbacks
 * inside sequences change the running actions from within an update, which is where order matters.
 */
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class ActionTest : public Stage {
 protected:
  // Made anew for each test. It starts at the origin, on which the expected positions below rest.
  Ptr<Node> node = put();
};

TEST_F(ActionTest, TheFirstStepComesWithTheNextUpdate) {
  int calls = 0;
  node->run(call([&] {
    ++calls;
    node->run(call([&] { ++calls; }));
  }));
  EXPECT_EQ(calls, 0);
  frames(1);
  EXPECT_EQ(calls, 1) << "an action started by another waits, too";
  frames(1);
  EXPECT_EQ(calls, 2);

  // Also on a node whose turn in this update is still to come.
  auto later = put();
  node->run(call([&] { later->run(call([&] { ++calls; })); }));
  // The delay gives this node a running action, and with it a turn in the same update, after that
  // of the node whose callback adds to it. The added call still waits for the frame after.
  later->run(delay(1));
  frames(1);
  EXPECT_EQ(calls, 2);
  frames(1);
  EXPECT_EQ(calls, 3);
}

TEST_F(ActionTest, EndValuesAreExactAlsoWithoutAnyLength) {
  // No length, three frames, a fraction of one, and 20 frames in a value that has no exact binary
  // form. The 21 frames below cover the longest with one to spare.
  for (double seconds : {0.0, 0.05, 0.0001, 1.0 / 3}) {
    SCOPED_TRACE(seconds);
    node->setPosition(0.1f, 0.2f);
    node->run(moveTo(seconds, {333.3f, 77.7f}));
    node->run(scaleTo(seconds, 0.9f, -1.2f));
    node->run(fadeTo(seconds, 150));
    node->run(tintTo(seconds, {77, 0, 200}));
    frames(21);
    // Compared without tolerance: rounded steps added to 0.1f need not land on 333.3f, so the last
    // update has to yield the target itself.
    EXPECT_EQ(node->position(), (Vec2{333.3f, 77.7f}));
    EXPECT_EQ(node->scaleX(), 0.9f);
    EXPECT_EQ(node->scaleY(), -1.2f);
    EXPECT_EQ(node->opacity(), 150);
    EXPECT_EQ(node->color(), (Color{77, 0, 200}));
    EXPECT_EQ(node->runningActions(), 0);
  }
}

TEST_F(ActionTest, EveryWayEndsWhereItShould) {
  struct Case {
    const char* name;
    Ptr<Action> action;
    Vec2 half, end;
  };
  // All start at (100, 100) and take 1 s. One jump is at its top after half of it, while two are
  // on the ground between them. The curve's middle is (start + 3 * first + 3 * second + end) / 8,
  // for y (100 + 600 + 600 + 100) / 8 = 175. Easing by 3 turns 0.5 into 0.125, and 80 * 0.125
  // gives 110.
  const Case cases[] = {
      {"by", moveBy(1, {40, 20}), {120, 110}, {140, 120}},
      {"jump", jumpBy(1, {40, 0}, 50, 1), {120, 150}, {140, 100}},
      {"two jumps", jumpBy(1, {40, 0}, 50, 2), {120, 100}, {140, 100}},
      {"curve", bezierTo(1, {100, 200}, {200, 200}, {200, 100}), {150, 175}, {200, 100}},
      {"slow start", easeIn(moveBy(1, {80, 0}), 3), {110, 100}, {180, 100}},
      {"fast start", easeIn(moveBy(1, {80, 0}), 0.5f), {156.5685f, 100}, {180, 100}},
      {"swings back", backIn(moveBy(1, {80, 0})), {100 + 80 * -0.0876975f, 100}, {180, 100}},
      {"overshoots", backOut(moveBy(1, {80, 0})), {100 + 80 * 1.0876975f, 100}, {180, 100}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    node->setPosition(100, 100);
    node->run(c.action);
    frames(30);
    EXPECT_NEAR(node->x(), c.half.x, 0.01);
    EXPECT_NEAR(node->y(), c.half.y, 0.01);
    frames(31);
    EXPECT_NEAR(node->x(), c.end.x, 1e-4);
    EXPECT_NEAR(node->y(), c.end.y, 1e-4);
  }
}

TEST_F(ActionTest, TimeLeftOverGoesToTheNextStep) {
  // Steps of 0.025 s: without their rests 40 of them would take 80 frames.
  Actions steps;
  // A step is 1.5 frames long. The half frame left at its end counts for its successor, so 40
  // steps need 60 frames, and the call without length comes in the 60th as well.
  for (int i = 0; i < 40; ++i) steps.push_back(moveBy(0.025, {1, 0}));
  bool done = false;
  steps.push_back(call([&] { done = true; }));
  node->run(sequence(steps));
  frames(30);
  EXPECT_NEAR(node->x(), 20, 0.01);
  frames(29);
  EXPECT_FALSE(done);
  frames(1);
  EXPECT_TRUE(done);
  EXPECT_FLOAT_EQ(node->x(), 40);
}

TEST_F(ActionTest, MovesAddUpAndOtherCodesShiftsPersist) {
  node->run(moveTo(1, {100, 0}));
  node->run(moveBy(0.5, {0, 40}));
  frames(10);
  // The moves add their share to the position they find, so this shift stays: x ends at 100 + 5
  // although moveTo names 100, and y at 40 + 5.
  node->setPosition(node->position() + Vec2{5, 5});
  frames(60);
  EXPECT_NEAR(node->x(), 105, 1e-3);
  EXPECT_NEAR(node->y(), 45, 1e-3);
}

// Their order decides who draws the next random number.
TEST_F(ActionTest, NodesTakeTurnsAsTheyBeganAndActionsOfANodeAsTheyWereAdded) {
  std::string log;
  auto write = [&log](Node* node, char letter) {
    node->run(sequence({delay(0.1), call([&log, letter] { log += letter; })}));
  };
  auto other = put();
  write(node, 'c');
  write(other, 'x');
  write(node, 'a');
  write(node, 'b');
  frames(10);
  EXPECT_EQ(log, "cabx");

  log.clear();
  write(other, 'x');
  write(node, 'a');
  // other loses its action here but not its place: with a new one added before the next update, y
  // still comes ahead of a.
  other->stopActions();
  write(other, 'y');
  frames(10);
  EXPECT_EQ(log, "ya");
}

TEST_F(ActionTest, RepeatsAndBlinks) {
  int rounds = 0;
  node->run(repeat(sequence({delay(0.01), call([&] { ++rounds; })}), 5));
  frames(10);
  EXPECT_EQ(rounds, 5);
  rounds = 0;
  node->run(forever(sequence({delay(0.005), call([&] { ++rounds; })})));
  frames(10);
  EXPECT_EQ(rounds, 10) << "endless rounds end at most once a frame";
  node->stopActions();
  node->run(forever(easeIn(rotateBy(0.5, 90), 2)));
  frames(120);
  EXPECT_NEAR(node->rotation(), 360, 0.01);
  // Half of a round: eased by the square of 0.5 it has turned a quarter of its 90 degrees, 22.5.
  frames(15);
  EXPECT_NEAR(node->rotation(), 360 + 90.0 / 4, 0.1) << "each round is eased";
  node->run(blink(0.5, 3));
  bool hidden = false;
  for (int i = 0; i < 31; ++i) {
    frames(1);
    hidden |= !node->visible();
  }
  EXPECT_TRUE(hidden);
  EXPECT_TRUE(node->visible());
}

TEST_F(ActionTest, TaggedActionsCanBeStoppedAlone) {
  node->run(moveBy(1, {100, 0}));
  Ptr<Action> cast = moveBy(1, {0, 100});
  cast->tagged(99);
  node->run(cast);
  frames(30);
  EXPECT_EQ(node->runningActions(), 2);
  node->stopAction(99);
  EXPECT_EQ(node->runningActions(), 1);
  frames(31);
  EXPECT_FLOAT_EQ(node->x(), 100);
  EXPECT_NEAR(node->y(), 50, 0.01);
}

TEST_F(ActionTest, CallbacksMayStopStartAndRemoveAnything) {
  std::string log;
  auto rest = [&] { return sequence({call([&] { log += "!"; })}); };
  node->run(sequence({call([&] {
                        // Stops the very sequence that makes this call, and the node's second
                        // action, whose turn is still to come. What is added afterwards isn't
                        // touched.
                        node->stopActions();
                        node->run(call([&] { log += "new"; }));
                      }),
                      rest()}));
  node->run(rest());
  frames(2);
  EXPECT_EQ(log, "new");

  auto other = put();
  other->run(sequence({delay(0.1), call([&] { log += "!"; })}));
  node->run(sequence({call([&] { director.actions().stopEverything(); }), rest()}));
  frames(20);
  EXPECT_EQ(log, "new");

  node->run(sequence({removeSelf(), rest()}));
  frames(2);
  EXPECT_EQ(log, "new");
  EXPECT_EQ(node->parent(), nullptr);
}

TEST_F(ActionTest, PausingWhatRunsHoldsOnlyThat) {
  auto popup = put();
  auto inPopup = make<Node>();
  popup->add(inPopup);
  std::string log;
  int timers = 0;
  node->schedule("x", 0, [&](float) { ++timers; });
  std::vector<Weak<Node>> first, second;

  auto other = put();
  other->run(moveBy(0.1, {100, 0}));
  inPopup->run(moveBy(0.1, {100, 0}));
  // The call is itself a step of the sequence that it pauses, so hide() and the next call, which
  // would need no time, are held within the same update.
  node->run(sequence({call([&] { first = director.actions().pauseRunning({popup}); }), hide(),
                      call([&] { log += "rest"; })}));
  frames(20);
  EXPECT_EQ(log, "") << "the sequence from which the call came waits, steps without length included";
  EXPECT_TRUE(node->visible());
  EXPECT_LT(other->x(), 100);
  EXPECT_FLOAT_EQ(inPopup->x(), 100) << "spared";
  EXPECT_EQ(timers, 20) << "timers go on";
  EXPECT_EQ(first.size(), 2u);

  other->run(moveBy(0.1, {0, 30}));
  frames(20);
  EXPECT_FLOAT_EQ(other->y(), 30) << "a new action runs beside the held one";
  popup->run(forever(delay(1)));
  second = director.actions().pauseRunning();
  // These are node and other, held since the first call, and popup with its endless delay. The
  // move of inPopup has ended, so it doesn't count.
  EXPECT_EQ(second.size(), 3u) << "a second call gives what the first still holds, too";

  // Pauses aren't counted: this one resume frees both nodes, though two calls have held them.
  director.actions().resumeRunning(first);
  frames(20);
  EXPECT_EQ(log, "rest");
  EXPECT_FALSE(node->visible());
  EXPECT_FLOAT_EQ(other->x(), 100);
}

TEST_F(ActionTest, ANodesOwnSwitchHoldsNewActionsTooAndIsNoCounter) {
  auto late = make<Node>();
  late->pauseActions();
  late->pauseActions();
  scene->add(late);
  late->run(moveBy(0, {10, 0}));
  frames(3);
  EXPECT_EQ(late->x(), 0);
  late->resumeActions();
  frames(1);
  EXPECT_EQ(late->x(), 10);
}

TEST_F(ActionTest, APausedBranchHoldsAllBelowButWhatIsSpared) {
  auto root = put();
  auto add = [&](const Ptr<Node>& parent) {
    auto node = make<Node>();
    parent->add(node);
    node->run(forever(moveBy(1, {60, 0})));
    return node;
  };
  auto below = add(root), deep = add(below), spared = add(below), switchedOff = add(root);
  spared->setSpared(true);
  switchedOff->pauseActions();
  int timers = 0;
  deep->schedule("x", 0, [&](float) { ++timers; });

  root->pauseBranch();
  deep->run(moveBy(0, {0, 10}));
  // The pause takes in the nodes that are there when it is called, so this one moves although its
  // parent is held.
  auto late = add(below);
  frames(30);
  EXPECT_EQ(below->x(), 0);
  EXPECT_EQ(deep->position(), Vec2()) << "new actions wait, too";
  EXPECT_TRUE(deep->held());
  EXPECT_GT(spared->x(), 0);
  EXPECT_GT(late->x(), 0) << "what comes later goes on";
  EXPECT_EQ(timers, 30) << "timers go on";

  root->resumeBranch();
  frames(30);
  EXPECT_GT(below->x(), 0);
  EXPECT_EQ(deep->y(), 10);
  EXPECT_EQ(switchedOff->x(), 0) << "a node's own switch is another matter";
}

}  // namespace
