/*
 * Drives timers frame by frame, at 60 frames a second, and records when they fire. Covered are
 * rounding to frames, replacing and stopping timers from inside their callbacks, the order of
 * one-shots, and timers of objects outside the scene. Callbacks write to locals of the test by
 * reference, so those locals must outlive the timers' last run.
 */
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class SchedulerTest : public Stage {
 protected:
  // The frames (from 1) in which a timer of that interval runs.
  std::vector<int> runsOf(double interval, int count, int firings = Scheduler::kForever, double delay = 0) {
    std::vector<int> runs;
    int frame = 0;
    scene->schedule(
        "x", interval, [&](float) { runs.push_back(frame); }, firings, delay);
    // The callback reads this counter by reference, so each run notes the frame it came in.
    for (frame = 1; frame <= count; ++frame) frames(1);
    // The timer refers to locals of this method and mustn't outlive them.
    scene->unschedule("x");
    return runs;
  }
};

TEST_F(SchedulerTest, RunsAreDueAtWholeMultiplesOfTheInterval) {
  EXPECT_EQ(runsOf(0, 3), (std::vector{1, 2, 3}));
  EXPECT_EQ(runsOf(0.01, 4), (std::vector{1, 2, 3, 4})) << "at most once a frame";
  // Runs are due at 0.02, 0.04 and so on. Frame 7 comes at 0.117 s, before the sixth is due at
  // 0.12, so that one waits for frame 8.
  EXPECT_EQ(runsOf(0.02, 8), (std::vector{2, 3, 4, 5, 6, 8})) << "0.033, 0.05, 0.067 s ...";
  EXPECT_EQ(runsOf(0.05, 10), (std::vector{3, 6, 9})) << "a run that comes a little late delays nothing";
  EXPECT_EQ(runsOf(0.04, 15), (std::vector{3, 5, 8, 10, 12, 15}));
  EXPECT_EQ(runsOf(0.05, 20, 2), (std::vector{3, 6}));
  // The interval counts from the end of the delay: 0.1 + 0.05 = 0.15 s is frame 9.
  EXPECT_EQ(runsOf(0.05, 20, 2, 0.1), (std::vector{9, 12}));
  // An hour's worth of rounding would show here: 3600 frames are 60 s and must give exactly 60
  // runs.
  EXPECT_EQ(runsOf(1, 3600).size(), 60u);
  EXPECT_EQ(runsOf(0.1, 3600).size(), 600u);
}

TEST_F(SchedulerTest, MultiplesMissedWholeAreDropped) {
  int runs = 0;
  scene->schedule("x", 0.1, [&](float) { ++runs; });
  director.scheduler().update(0.57);
  // Five multiples have passed, 0.1 to 0.5, but they give one run. The next stays due at 0.6, not
  // 0.1 after the late run.
  EXPECT_EQ(runs, 1);
  director.scheduler().update(0.02);
  EXPECT_EQ(runs, 1);
  director.scheduler().update(0.02);
  EXPECT_EQ(runs, 2) << "due at 0.6";
}

TEST_F(SchedulerTest, ATimerIsToldTheTimeSinceItsLastRun) {
  std::vector<float> told;
  scene->schedule("x", 0.02, [&](float seconds) { told.push_back(seconds); });
  frames(3);
  ASSERT_EQ(told.size(), 2u);
  // The first run is told the time since scheduling, two frames; the second comes one frame later.
  EXPECT_NEAR(told[0], 2 * kFrame, 1e-6);
  EXPECT_NEAR(told[1], kFrame, 1e-6);
  float once = 0;
  scene->once("y", 0.13, [&](float seconds) { once = seconds; });
  frames(10);
  // A one-shot is told the delay it was given, not the 8 frames, about 0.133 s, that really
  // passed.
  EXPECT_FLOAT_EQ(once, 0.13f);
}

TEST_F(SchedulerTest, TheSameKeyReplacesAlsoFromInside) {
  std::string log;
  scene->schedule("x", 0, [&](float) { log += "old"; });
  scene->schedule("x", 0, [&](float) {
    log += "a";
    // This replaces the callback that is running. The new timer starts in the next frame and ends
    // after two runs, hence one "a" and two "b".
    scene->schedule(
        "x", 0, [&](float) { log += "b"; }, 2);
  });
  frames(5);
  EXPECT_EQ(log, "abb");
  EXPECT_FALSE(scene->isScheduled("x"));
}

TEST_F(SchedulerTest, AOneShotMayArmItselfAgain) {
  int runs = 0;
  std::function<void(float)> again = [&](float seconds) {
    EXPECT_FLOAT_EQ(seconds, 0.05f);
    ++runs;
    scene->once("x", seconds, again);
  };
  scene->once("x", 0.05, again);
  frames(30);
  // Each shot takes three frames, and the next is armed from inside it, so 30 frames hold 10.
  EXPECT_EQ(runs, 10);
}

TEST_F(SchedulerTest, OneShotsOfOneFrameRunAsTheyWereMadeButNeverInTheFrameThatMadeThem) {
  std::string log;
  scene->once("first", 0, [&](float) {
    // The keys are out of alphabetical order, to show that the order of making decides. Each
    // callback copies its letter, since the loop's variable is gone when it runs.
    for (char c : std::string("dacb")) scene->once(std::string(1, c), 0, [&log, c](float) { log += c; });
  });
  frames(1);
  EXPECT_EQ(log, "");
  frames(1);
  EXPECT_EQ(log, "dacb");

  // Queued functions and actions come before the timers of a frame: theirs wait as well.
  log.clear();
  director.scheduler().nextFrame([&] { scene->once("q", 0, [&](float) { log += 'q'; }); });
  scene->run(call([&] { scene->once("a", 0, [&](float) { log += 'a'; }); }));
  frames(1);
  EXPECT_EQ(log, "");
  frames(1);
  // The queued function runs before the action, so its timer was made first.
  EXPECT_EQ(log, "qa");
}

TEST_F(SchedulerTest, ATimerMayStopItselfOthersOrAll) {
  int a = 0, b = 0;
  scene->schedule("a", 0, [&](float) {
    ++a;
    // Timer b was due in this very frame and still mustn't run.
    scene->unscheduleAll();
  });
  scene->schedule("b", 0, [&](float) { ++b; });
  EXPECT_TRUE(scene->isScheduled("a"));
  frames(3);
  EXPECT_EQ(a, 1);
  EXPECT_EQ(b, 0);
  EXPECT_FALSE(scene->isScheduled("b"));
}

TEST_F(SchedulerTest, ObjectsThatAreNoNodesNeedNoScene) {
  struct Service : Ref {};
  auto service = make<Service>();
  int runs = 0;
  director.scheduler().schedule(service, "x", 0, [&](float) { ++runs; });
  frames(2);
  EXPECT_EQ(runs, 2);
  // The timer doesn't keep its owner alive: with the last pointer gone, it stops.
  service = nullptr;
  frames(2);
  EXPECT_EQ(runs, 2);
}

TEST_F(SchedulerTest, TheSwitchHoldsTimersThatComeLaterAndIsNoCounter) {
  auto node = make<Node>();
  int runs = 0;
  node->pauseTimers();
  node->pauseTimers();
  scene->add(node);
  node->schedule("x", 0, [&](float) { ++runs; });
  frames(3);
  EXPECT_EQ(runs, 0);
  // One resume undoes two pauses. The switch was set before the node had a timer or a place in the
  // scene, and held all the same.
  node->resumeTimers();
  frames(3);
  EXPECT_EQ(runs, 3);
}

}  // namespace
