#include <malloc.h>

#include <thread>

#include "SourceDir.h"
#include "engine/Widget.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class DirectorTest : public Stage {};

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
  director.shutDown();
  EXPECT_EQ(log, "-a+b-b+c-c");
}

TEST_F(DirectorTest, NoTimePassesWhilePausedAndLongFramesArePassedOnWhole) {
  std::vector<float> steps;
  scene->schedule("x", 0, [&](float seconds) { steps.push_back(seconds); });
  frames(1, 0.5);
  director.pause();
  frames(10);
  director.resume();
  frames(1, 300);
  frames(1, 2);
  ASSERT_EQ(steps.size(), 3u);
  EXPECT_FLOAT_EQ(steps[0], 0.5f);
  EXPECT_FLOAT_EQ(steps[1], static_cast<float>(kFrame));
  EXPECT_FLOAT_EQ(steps[2], 2);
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
  EXPECT_NEAR(timerAt, 80, 21);  // half a millisecond of tolerance is a third of a second here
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
    button->onTouch([weak = Weak<Layer>(popup)](Widget*, TouchPhase) {});
    popup->add(button);
    popup->add(make<Text>("Coins: 100",
                          TextStyle{.font = SOURCE_DIR "/assets/res/Common/Fonts/NanumGothicBold.ttf"}));
    popup->schedule("clock", 0.01, [](float) {});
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
  change(500);
  size_t before = heap();
  change(10'000);
  EXPECT_LT(heap(), before + 20'000);
}

}  // namespace
