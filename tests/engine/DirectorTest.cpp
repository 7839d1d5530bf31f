/*
 * Drives the director frame by frame and checks what a game relies on: when scenes change, how
 * real time becomes steps of 1/60 s, and how it ends. Timers on the scene count the steps, and
 * frames() takes the length of a frame as its second argument to play screens of other speeds. The
 * last test watches the heap over many scene changes.
 */
#include <malloc.h>

#include <cmath>
#include <thread>

#include "engine/SourceDir.h"
#include "engine/Widget.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class DirectorTest : public Stage {};

// Writes + on entering and - on being destroyed, so the log shows the order of both. The log must
// outlive the scene.
struct Logged : Scene {
  Logged(std::string* log, char name) : log_(log), name_(name) {}
  ~Logged() override { *log_ += std::string("-") + name_; }
  void onEnter() override { *log_ += std::string("+") + name_; }
  std::string* log_;
  char name_;
};

TEST_F(DirectorTest, ScenesChangeAtTheEndOfTheFrameAndTheLastOfSeveralWins) {
  std::string log;
  scene->once("x", 0, [&](float) {
    director.replace(make<Logged>(&log, 'a'));
    director.replace(make<Logged>(&log, 'b'));
    EXPECT_EQ(director.scene(), scene.get());
  });
  frames(1);
  EXPECT_EQ(log, "-a+b");
  // The new scene is complete before the old one goes, and the old one is gone before the new one enters.
  director.replace(make<Logged>(&log, 'c'));
  frames(1);
  EXPECT_EQ(log, "-a+b-b+c");
  // Needed before the test returns: the director holds the last scene, whose destructor writes
  // into the local log.
  director.shutDown();
  EXPECT_EQ(log, "-a+b-b+c-c");
}

// Its timer runs as often, and is told as much time.
TEST_F(DirectorTest, AGameIsTheSameHoweverOftenItIsDrawn) {
  int runs = 0;
  double passed = 0;
  scene->schedule("x", 0.01, [&](float seconds) {
    ++runs;
    passed += seconds;
  });
  for (const double rate : {12.0, 20.0, 26.0, 30.0, 50.0, 59.94, 60.0, 75.0, 90.0, 120.0, 144.0, 240.0}) {
    SCOPED_TRACE(rate);
    runs = 0;
    passed = 0;
    frames(static_cast<int>(std::lround(10 * rate)), 1 / rate);
    // A timer runs once a step at most, so an interval of 0.01 s gives 600 runs in 10 s and not
    // 1000; the seconds it is told make up for that.
    EXPECT_NEAR(runs, 600, 1);
    EXPECT_NEAR(passed, 10, 0.02);
  }
}

// No screen is exactly as fast as the steps, and no frame as long as the one before.
TEST_F(DirectorTest, AScreenOfSixtyFramesShowsEveryStepOnce) {
  int runs = 0, uneven = 0;
  scene->schedule("x", 0, [&](float) { ++runs; });
  for (int frame = 0; frame < 6000; ++frame) {
    const int before = runs;
    // The 2 ms more or less cancel out over three frames. 6000 frames at 59.9 a second last 100.17
    // s, which is 6010 steps, so ten frames have to show a second one.
    frames(1, 1 / 59.9 + (frame % 3 - 1) * 0.002);
    if (runs != before + 1) ++uneven;
  }
  EXPECT_EQ(uneven, 10) << "the time that a slower screen loses, and no more";
}

TEST_F(DirectorTest, NoTimePassesWhilePausedAndVeryLongFramesSlowTheGameDown) {
  int runs = 0;
  auto runsOf = [&](double seconds) {
    runs = 0;
    frames(1, seconds);
    return runs;
  };
  scene->schedule("x", 0, [&](float) { ++runs; });
  EXPECT_EQ(runsOf(0.1), 6);
  director.pause();
  EXPECT_EQ(runsOf(10), 0);
  director.resume();
  // The first frame after a pause is worth one step, however long it was. Later ones are cut to 12
  // steps, 0.2 s.
  EXPECT_EQ(runsOf(300), 1);
  EXPECT_EQ(runsOf(300), 12);
  EXPECT_LE(runsOf(kFrame), 2) << "what was too long isn't made up for";
}

TEST_F(DirectorTest, WhatAStepEndsIsNotPlayedOn) {
  for (const auto& end :
       {std::function<void()>([&] { director.pause(); }), std::function<void()>([&] { director.end(); }),
        std::function<void()>([&] { director.replace(make<Scene>()); })}) {
    int runs = 0;
    scene->schedule("x", 0, [&](float) { ++runs == 2 ? end() : void(); });
    frames(1, 0.1);
    EXPECT_EQ(runs, 2);
    // Drops the old scene with its timer, which refers to this round's counter, and clears the
    // pause or end for the next round.
    director.shutDown();
    director.run(scene = make<Scene>());
  }
}

TEST_F(DirectorTest, TheTimeScaleSlowsTimersAndActionsTogether) {
  int frame = 0, timerAt = 0, actionAt = 0;
  director.scheduler().setTimeScale(0.0015);
  scene->once("x", 0.002, [&](float) { timerAt = frame; });
  auto node = put();
  node->run(sequence({moveBy(0.002, {10, 0}), call([&] { actionAt = frame; })}));
  for (frame = 1; frame <= 120; ++frame) frames(1);
  // 0.002 s of the game's time are 1.33 s: 80 frames.
  EXPECT_NEAR(actionAt, 80, 1);
  EXPECT_NEAR(timerAt, 80, 1);
  EXPECT_FLOAT_EQ(node->x(), 10);
}

TEST_F(DirectorTest, EndingLetsTheRunningCodeGoOn) {
  bool after = false;
  scene->once("x", 0, [&](float) {
    director.restart();
    after = true;
  });
  frames(1);
  EXPECT_TRUE(after);
  EXPECT_TRUE(director.ended());
  EXPECT_TRUE(director.restarting());
  director.shutDown();
  EXPECT_FALSE(director.ended());
}

TEST_F(DirectorTest, AnyThreadMayQueueWorkForTheNextFrame) {
  std::vector<int> order;
  std::thread([&] { director.scheduler().nextFrame([&] { order.push_back(1); }); }).join();
  EXPECT_TRUE(order.empty());
  director.scheduler().nextFrame([&] {
    order.push_back(2);
    director.scheduler().nextFrame([&] { order.push_back(3); });
  });
  frames(1);
  EXPECT_EQ(order, (std::vector{1, 2}));
  frames(1);
  EXPECT_EQ(order, (std::vector{1, 2, 3}));
}

// Bytes that the program has taken from the heap and not given back.
size_t heap() { return mallinfo2().uordblks; }

TEST_F(DirectorTest, TenThousandSceneChangesLeaveMemoryFlat) {
  auto screen = [] {
    auto next = make<Scene>();
    auto popup = make<Layer>();
    popup->setKeyboardEnabled(true);
    auto button = make<Button>();
    button->setName("Button_OK");
    button->setSize({200, 80});
    button->setPosition(kCentre);
    // Held weakly, since the popup holds the button and the button this function: a strong pointer
    // would close a ring that is never freed.
    button->onTouch([weak = Weak<Layer>(popup)](Widget*, TouchPhase) {});
    popup->add(button);
    popup->add(make<Text>("Coins: 100",
                          TextStyle{.font = sourceDir() + "/assets/res/Common/Fonts/NanumGothicBold.ttf"}));
    popup->schedule("clock", 0.01, [](float) {});
    // Still waiting when the scene goes after two frames, as are the delay and the endless
    // turning, so destroying the scene has to free them.
    popup->once("late", 30, [](float) {});
    popup->run(sequence({show(), scaleTo(0.1, 1.05f), scaleTo(0.05, 1), delay(10)}));
    button->run(forever(rotateBy(1, 360)));
    next->add(popup);
    return next;
  };
  auto change = [&](int times) {
    for (int i = 0; i < times; ++i) {
      director.replace(screen());
      frames(2);
      director.touchBegan(0, kCentre);
      director.actions().resumeRunning(director.actions().pauseRunning());
    }
  };
  scene = nullptr;
  // Lets caches and containers reach their lasting size before the heap is measured.
  change(500);
  size_t before = heap();
  change(10'000);
  // That is 2 bytes a change: a single block of 16 bytes lost in each would already make 160,000.
  EXPECT_LT(heap(), before + 20'000);
}

}  // namespace
