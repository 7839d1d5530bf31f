/*
 * Checks how one touch is told apart as a tap, a long tap or a swipe. Touches are handed straight
 * to the listener, while the device's clock and the director's frames are moved on by hand, so no
 * real time is waited for. The first test runs a table of cases, each with a new listener, and
 * compares the words its callbacks note; the second drags a finger slowly.
 */
#include <gtest/gtest.h>

#include "engine/Director.h"
#include "game/aquarium/EventListenerGesture.h"
#include "tests/player/Device.h"

namespace game {
namespace {

TEST(Gesture, TellsTapsLongTapsAndSwipesApart) {
  struct Case {
    Vec2 way;
    double seconds;
    const char* told;
    bool cancelled = false;
  };
  // The pairs lie close to the limits: 0.9 and 1.1 seconds around the long tap, 150 and 151 around
  // the swipe. A cancelled touch gives neither "tap" nor "end". Upwards is positive, and with 160
  // both ways the horizontal one wins.
  const Case cases[] = {{{0, 0}, 0.9, "", true},   {{0, 0}, 1.1, "long", true}, {{0, 0}, 0.9, "tap"},
                        {{0, 0}, 1.1, "long,end"}, {{150, 0}, 0.1, "tap"},      {{151, 0}, 0.1, "right"},
                        {{-151, 10}, 0.1, "left"}, {{10, -160}, 0.1, "down"},   {{10, 160}, 0.1, "up"},
                        {{160, 160}, 0.1, "right"}};
  Device device;
  Director::get().shutDown();
  Director::get().run(make<Scene>());
  for (const Case& c : cases) {
    std::string told;
    auto note = [&](const char* word) { told += (told.empty() ? "" : ",") + std::string(word); };
    Ptr<EventListenerGesture> gesture = make<EventListenerGesture>();
    gesture->onTap = [&](Vec2) { note("tap"); };
    gesture->onLongTapBegan = [&](Vec2) { note("long"); };
    gesture->onLongTapEnded = [&](Vec2) { note("end"); };
    gesture->onSwipe = [&](SwipeDirection way) {
      // Indexed by the enumerator's value; the empty word fills place 0.
      constexpr const char* kWords[] = {"", "up", "down", "left", "right"};
      note(kWords[static_cast<int>(way)]);
    };
    Touch touch{0, {500, 300}, {500, 300}, {500, 300}};
    EXPECT_TRUE(gesture->onBegan(touch));
    EXPECT_FALSE(gesture->onBegan(touch));  // a second finger
    if (c.way != Vec2{}) {
      // The whole way comes in a single move, right after the touch began.
      touch.position += c.way;
      gesture->onMoved(touch);
    }
    for (double t = 0; t < c.seconds; t += kFrame) {
      // The clock goes first, so that each frame already sees the new time.
      device.clock.advance(kFrame);
      Director::get().frame(kFrame);
    }
    c.cancelled ? gesture->onCancelled(touch) : gesture->onEnded(touch);
    EXPECT_EQ(told, c.told) << c.way.x << " " << c.way.y << " " << c.seconds;
  }
  Director::get().shutDown();
}

TEST(Gesture, AFingerThatMovesSlowlyIsHeld) {
  Device device;
  Director::get().shutDown();
  Director::get().run(make<Scene>());
  Ptr<EventListenerGesture> gesture = make<EventListenerGesture>();
  int longTaps = 0, swipes = 0;
  gesture->setLongTapThreshouldSeconds(0.2f);
  gesture->onLongTapBegan = [&](Vec2) { ++longTaps; };
  gesture->onSwipe = [&](SwipeDirection) { ++swipes; };
  Touch touch{0, {500, 300}, {500, 300}, {500, 300}};
  gesture->onBegan(touch);
  for (; touch.position.x < 700; touch.position.x += 5) {  // for two thirds of a second
    gesture->onMoved(touch);
    device.clock.advance(kFrame);
    Director::get().frame(kFrame);
  }
  gesture->onEnded(touch);
  // After 0.2 seconds, some 12 frames, the finger has gone about 60, too little for a swipe, and
  // the long tap begins. The 200 it covers in the end would be a swipe if they came at once, but
  // the touch is already held.
  EXPECT_EQ(longTaps, 1);
  EXPECT_EQ(swipes, 0);
  Director::get().shutDown();
}

}  // namespace
}  // namespace game
