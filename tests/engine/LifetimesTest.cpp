/*
 * Checks how long nodes live and what may still run once they are gone: strong and weak pointers,
 * timers, actions, touches and the back key. Nodes are counted references, held by their parents,
 * by pointers and by whoever is calling them at the moment. Most tests drop those holds one after
 * another, let some frames pass and then look at flags or counters that lie outside the node,
 * since the node itself can't be asked any more.
 */
#include <cstddef>
#include <memory>

#include "engine/Widget.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

// Reports its own death through a flag, which therefore has to outlive it.
struct Marked : Layer {
  explicit Marked(bool* gone) : gone_(gone) {}
  ~Marked() override { *gone_ = true; }
  // Reads a member after leaving the scene, which works only as long as the caller holds the node.
  void onBackKey() override {
    removeFromParent();
    EXPECT_FALSE(*gone_);
  }
  bool* gone_;
};

class LifetimesTest : public Stage {};

TEST_F(LifetimesTest, ANodeHeldByNobodyDiesAtOnceAndWeakPointersKnowIt) {
  bool gone = false;
  Ptr<Marked> node = make<Marked>(&gone);
  Weak<Marked> weak(node);
  scene->add(node);
  // From here on the scene is the only one to hold it.
  node = nullptr;
  EXPECT_FALSE(gone);
  EXPECT_TRUE(weak);
  scene->removeAllChildren();
  EXPECT_TRUE(gone);
  EXPECT_FALSE(weak);
}

TEST_F(LifetimesTest, ADestructorMayHoldItsOwnObjectForAWhile) {
  struct Careful : Ref {
    explicit Careful(int* deaths) : deaths_(deaths) {}
    ~Careful() override {
      // Raises the count of a dying object and lets it fall to zero again. That must not start a
      // second destruction, which would count two deaths. A weak pointer made at this stage is
      // empty from the start.
      Ptr<Careful> held(this);
      Weak<Careful> weak(this);
      EXPECT_FALSE(weak);
      ++*deaths_;
    }
    int* deaths_;
  };
  int deaths = 0;
  make<Careful>(&deaths);
  EXPECT_EQ(deaths, 1);
}

// Whoever is called may remove itself and go on with a last statement.
TEST_F(LifetimesTest, EveryDispatcherHoldsTheObjectItCalls) {
  // arrange() hooks the node up so that leave() is called from inside the dispatcher; trigger()
  // then sets that dispatcher going.
  struct Case {
    const char* name;
    std::function<void(Marked*, std::function<void()> leave)> arrange;
    std::function<void()> trigger;
  };
  const Case cases[] = {
      {"timer", [](Marked* node, auto leave) { node->once("x", 0, [=](float) { leave(); }); },
       [&] { frames(1); }},
      {"action", [](Marked* node, auto leave) { node->run(call(leave)); }, [&] { frames(1); }},
      {"touch",
       [](Marked* node, auto leave) {
         auto widget = make<Widget>();
         // Covers the whole canvas from its corner, so the touch in the centre hits it.
         widget->setSize(kCanvas);
         widget->setAnchor({0, 0});
         widget->setTouchEnabled(true);
         widget->onTouch([=](Widget* self, TouchPhase) {
           leave();
           // The widget went with its parent in leave(), so this call needs the dispatcher's hold
           // on the widget, too.
           EXPECT_TRUE(self->takesTouches());
         });
         node->add(widget);
       },
       [&] {
         director.touchBegan(0, kCentre);
         director.touchEnded(0, kCentre);
       }},
      {"listener",
       [](Marked* node, auto leave) {
         auto listener = make<TouchListener>();
         listener->began = [=](const Touch&) {
           leave();
           return true;
         };
         node->setTouchListener(listener);
       },
       [&] {
         director.touchBegan(0, kCentre);
         director.touchEnded(0, kCentre);
       }},
      {"back key", [](Marked* node, auto) { node->setKeyboardEnabled(true); },
       [&] {
         // No leave() here: Marked::onBackKey() removes the node and checks the flag itself.
         director.backPressed();
         director.backReleased();
       }},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    frames(30);  // a finger in no hurry
    bool gone = false;
    Ptr<Marked> node = make<Marked>(&gone);
    scene->add(node);
    // Captures a plain pointer on purpose. A counted one would sit in a callback that the node
    // owns, so the node would keep itself alive.
    c.arrange(node, [raw = node.get(), &gone] {
      // A touch calls the widget twice, at its beginning and its end, and the node can be removed
      // just once.
      if (raw->parent()) raw->removeFromParent();
      EXPECT_FALSE(gone);
    });
    // The scene's hold is now the last one, and leave() ends it in the middle of the call.
    node = nullptr;
    c.trigger();
    EXPECT_TRUE(gone);
  }
}

TEST_F(LifetimesTest, CallbacksOfSomebodyGoneDoNothing) {
  struct Popup : Node {
    void answer(int value) { *sum += value; }
    int* sum = nullptr;
  };
  int sum = 0;
  Ptr<Popup> popup = make<Popup>();
  popup->sum = &sum;
  // Both wrappers keep a weak pointer's promise: 1 + 10 arrives while the popup lives, and calls
  // after its death change nothing.
  std::function<void(int)> member = bind(popup.get(), &Popup::answer);
  std::function<void(int)> lambda = weakly(popup.get(), [&](int value) { sum += value; });
  member(1);
  lambda(10);
  EXPECT_EQ(sum, 11);
  popup = nullptr;
  member(1);
  lambda(10);
  EXPECT_EQ(sum, 11);
}

TEST_F(LifetimesTest, ADeadNodesTimersAndActionsNeverRun) {
  int runs = 0;
  {
    auto node = put();
    node->schedule("x", 0, [&](float) { ++runs; });
    node->run(call([&] { ++runs; }));
    // Removal without clean-up leaves timers and actions in place, so it is the node's death at
    // the end of this block that has to stop them.
    node->removeFromParent(false);
  }
  frames(3);
  EXPECT_EQ(runs, 0);
}

TEST_F(LifetimesTest, ANodeInADeadOnesPlaceTakesNothingOver) {
  struct Reborn : Node {
    // Gives out the same memory each time, so the second node has the address of the first.
    // Records kept by address would then be taken for its own. Only one may live at a time, and
    // none may add members, as the place is no larger than a Node.
    static void* operator new(size_t) {
      alignas(Node) static std::byte place[sizeof(Node)];
      return place;
    }
    static void operator delete(void*) {}
  };
  int runs = 0;
  auto node = put<Reborn>();
  node->schedule("x", 0, [&](float) { ++runs; });
  node->run(forever(call([&] { ++runs; })));
  // Leaves a timer, an endless action and a pause behind at this address.
  node->pauseTimers();
  node->removeFromParent(false);
  node = nullptr;

  node = put<Reborn>();
  EXPECT_FALSE(node->isScheduled("x"));
  EXPECT_EQ(node->runningActions(), 0);
  node->once("x", 0, [&](float) { runs += 10; });
  frames(3);
  // Exactly 10: an inherited pause would leave 0, and inherited timers or actions would add ones.
  EXPECT_EQ(runs, 10);
}

TEST_F(LifetimesTest, WhatDiesWithATimerOrAnActionMayStopOthers) {
  struct Last : Node {
    explicit Last(Node* node) : other(node) {}
    // Runs when the callback that holds it is thrown away, which is while the engine is going
    // through its timers or actions. It then takes entries of another node out of the same lists.
    ~Last() override {
      other->unscheduleAll();
      other->stopActions();
    }
    Ptr<Node> other;
  };
  auto stopped = put(), goesOn = put();
  // Fires in the first frame and is done, which destroys the captured object; the action below
  // does the same for the list of actions.
  goesOn->once("x", 0, [last = make<Last>(stopped)](float) {});
  goesOn->run(call([last = make<Last>(stopped)] {}));
  for (const Ptr<Node>& node : {stopped, goesOn}) {
    node->schedule("y", 0, [](float) {});
    node->run(forever(delay(1)));
  }
  frames(3);
  EXPECT_FALSE(stopped->isScheduled("y"));
  EXPECT_EQ(stopped->runningActions(), 0);
  EXPECT_TRUE(goesOn->isScheduled("y"));
  // Its endless delay remains; the finished call is gone.
  EXPECT_EQ(goesOn->runningActions(), 1);
}

TEST_F(LifetimesTest, WhatStartsBeforeTheSceneWaitsForIt) {
  auto node = make<Node>();
  int timers = 0, calls = 0;
  node->schedule(
      "x", 0.05, [&](float) { ++timers; }, 1);
  node->run(sequence({delay(0.05), call([&] { ++calls; })}));
  // Sixty frames are far more than 0.05 s, but outside of a scene no time passes for the node.
  frames(60);
  EXPECT_EQ(timers + calls, 0);
  scene->add(node);
  frames(2);
  EXPECT_EQ(timers + calls, 0);
  // The third frame in the scene completes the 0.05 s, for timer and action alike; had earlier
  // time counted, they would have come sooner.
  frames(1);
  EXPECT_EQ(timers, 1);
  EXPECT_EQ(calls, 1);
}

TEST_F(LifetimesTest, RemovingWithCleanUpStopsTimersAndActionsBelow) {
  auto parent = put();
  auto child = make<Node>();
  parent->add(child);
  int runs = 0;
  child->schedule("x", 0, [&](float) { ++runs; });
  child->run(forever(call([&] { ++runs; })));

  // Without clean-up the child's timer and action merely rest, and go on when the parent returns:
  // two frames with two calls each make 4.
  parent->removeFromParent(false);
  frames(2);
  EXPECT_EQ(runs, 0);
  scene->add(parent);
  frames(2);
  EXPECT_EQ(runs, 4);

  // Clean-up is the default and reaches the children, so returning to the scene wakes nothing and
  // the count stays at 4.
  parent->removeFromParent();
  scene->add(parent);
  frames(2);
  EXPECT_EQ(runs, 4);
}

TEST_F(LifetimesTest, ShuttingDownKillsTheSceneWhileServicesStillLive) {
  auto service = std::make_unique<int>(7);
  int seen = 0;
  struct Saving : Node {
    // Uses the service while dying, as a screen that saves its state would; the service must
    // therefore be destroyed later.
    ~Saving() override { *seen = *service; }
    const int* service;
    int* seen;
  };
  auto node = put<Saving>();
  node->service = service.get();
  node->seen = &seen;
  // Drops the local hold, or the node would outlive the shutdown and die at the end of the test.
  node = nullptr;
  scene = nullptr;
  director.shutDown();
  // Still zero if the node had survived shutDown().
  EXPECT_EQ(seen, 7);
}

}  // namespace
