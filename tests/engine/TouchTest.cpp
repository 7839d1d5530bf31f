/*
 * Plays fingers and the back key into the director and checks who hears of them, in what order and
 * in which phase. Boxes, listeners and layers all write short words into one log, such as "xb xe "
 * for a press and release on x, and most checks compare that log as a whole. Time passes only
 * through frames(), which matters because quick taps, rolling lists and the delivery of moves
 * depend on it. Later tests cover scroll views, the rate of moves and the back key.
 */
#include <cmath>
#include <numbers>

#include "engine/Widget.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class TouchTest : public Stage {
 protected:
  // A touch-enabled box that writes its name and the phase into the log.
  Ptr<Panel> box(std::string name, Rect place, Node* parent = nullptr, int z = 0) {
    auto panel = make<Panel>();
    panel->setPosition(place.x, place.y);
    panel->setSize({place.width, place.height});
    panel->setTouchEnabled(true);
    // The phase's number picks the letter: 0 to 3 give b, m, e and c for began, moved, ended and
    // cancelled. Another order in TouchPhase would change every expected log.
    panel->onTouch(
        [this, name](Widget*, TouchPhase phase) { log += name + "bmec"[static_cast<int>(phase)] + " "; });
    (parent ? parent : scene.get())->add(panel, z);
    return panel;
  }
  // The 30 frames are more than the time for which a quick second tap is held back, so each tap
  // stands by itself.
  std::string tap(Vec2 from, Vec2 to) {
    frames(30);  // nobody is in a hurry
    return tapHastily(from, to);
  }
  // Runs no frame between press and release. A move in between is still heard, because the release
  // brings along what is pending.
  std::string tapHastily(Vec2 from, Vec2 to) {
    log.clear();
    director.touchBegan(0, from);
    if (from != to) director.touchMoved(0, to);
    director.touchEnded(0, to);
    return log;
  }
  std::string tap(Vec2 at) { return tap(at, at); }
  std::string back() {
    log.clear();
    director.backPressed();
    director.backReleased();
    return log;
  }
  // What began answers decides whether the listener follows the touch; it writes its b either way.
  Ptr<TouchListener> listener(std::string name, bool claims = true, bool swallows = false) {
    auto result = make<TouchListener>();
    auto heard = [this, name](char phase) {
      return [this, name, phase](const Touch&) { log += name + phase + " "; };
    };
    result->swallows = swallows;
    result->began = [=, this](const Touch&) {
      log += name + "b ";
      return claims;
    };
    result->moved = heard('m');
    result->ended = heard('e');
    result->cancelled = heard('c');
    return result;
  }
  // At its top, filled by one item that takes touches and hears taps.
  Ptr<ScrollView> longList() {
    constexpr float kLength = 10000;
    auto view = put<ScrollView>();
    view->setTouchEnabled(true);
    view->setSize({300, 200});
    view->setInnerSize({300, kLength});
    view->jumpToPercent(0, 0);
    // The item hears each finger twice, as a widget and through its listener, so the log shows
    // which of them a touch reached.
    box("item", {0, 0, 300, kLength}, view->inner())->setTouchListener(listener("tap"));
    return view;
  }
  // Upwards, and lets go in the middle of it.
  void flick() {
    director.touchBegan(0, {100, 50});
    // Ten moves of 10 points, one frame apart. There is no rest before the release, so the list
    // keeps rolling.
    for (float y = 60; y <= 150; y += 10) {
      frames(1);
      director.touchMoved(0, {100, y});
    }
    director.touchEnded(0, {100, 150});
  }
  std::string log;
};

TEST_F(TouchTest, TheTopmostTouchEnabledWidgetTakesTheTouch) {
  auto below = box("below", {0, 0, 200, 200});
  // Added later, so it is drawn over the first box where both cover 100 to 200.
  auto above = box("above", {100, 100, 200, 200});
  const Vec2 both{150, 150};
  EXPECT_EQ(tap(both), "aboveb abovee ");
  EXPECT_EQ(tap({50, 50}), "belowb belowe ");
  EXPECT_EQ(tap({500, 50}), "");

  above->setOpacity(0);
  EXPECT_EQ(tap(both), "aboveb abovee ") << "opacity 0 hides from no touch";
  above->setZ(-1);
  EXPECT_EQ(tap(both), "belowb belowe ");
  above->setZ(1);

  struct Case {
    const char* name;
    std::function<void()> set, unset;
  };
  // Each case takes the upper box out of reach and puts it back. The second tap shows that nothing
  // of the change remains.
  for (const Case& c :
       {Case{"hidden", [&] { above->setVisible(false); }, [&] { above->setVisible(true); }},
        Case{"disabled", [&] { above->setEnabled(false); }, [&] { above->setEnabled(true); }},
        Case{"no touch", [&] { above->setTouchEnabled(false); }, [&] { above->setTouchEnabled(true); }},
        Case{"flat", [&] { above->setScale(0); }, [&] { above->setScale(1); }}}) {
    SCOPED_TRACE(c.name);
    c.set();
    EXPECT_EQ(tap(both), "belowb belowe ");
    c.unset();
    EXPECT_EQ(tap(both), "aboveb abovee ");
  }
}

TEST_F(TouchTest, ADisabledChildLetsTheTouchThroughToItsParent) {
  auto parent = box("parent", {0, 0, 200, 200});
  auto child = box("child", {50, 50, 50, 50}, parent);
  EXPECT_EQ(tap({60, 60}), "childb childe ");
  child->setEnabled(false);
  EXPECT_EQ(tap({60, 60}), "parentb parente ");
  parent->setVisible(false);
  // The child can take touches again, so only its hidden parent can be what keeps them away.
  child->setEnabled(true);
  EXPECT_EQ(tap({60, 60}), "") << "children of what is hidden get no touches";
}

// It taps again while something else comes up below it.
TEST_F(TouchTest, AnImpatientFingerReachesOnlyWhatLayThereBefore) {
  constexpr int kHaste = 24;  // frames
  const Vec2 at{150, 150}, beside{165, 140}, elsewhere{250, 250};
  auto tapAt = [this](Vec2 point) { return tapHastily(point, point); };
  auto below = box("below", {0, 0, 300, 300});
  tap(at);
  // No frame has passed since the last tap, yet it is heard, since the same box lay there before.
  EXPECT_EQ(tapAt(beside), "belowb belowe ") << "the same thing hears every tap";
  auto popup = box("popup", {100, 100, 100, 100});
  frames(kHaste / 2);
  EXPECT_FALSE(director.heeds(at));
  EXPECT_EQ(tapAt(at), "");
  // This point is about 18 points from the first, near enough to count as the same place.
  EXPECT_EQ(tapAt(beside), "") << "a finger never comes down at quite the same place";
  // Now 25 frames have passed since the popup came up, but only 13 since the refused taps. Those
  // don't start the wait again.
  frames(kHaste / 2 + 1);
  EXPECT_EQ(tapAt(at), "popupb popupe ") << "who goes on tapping waits no longer";

  popup->setVisible(false);
  EXPECT_EQ(tapAt(at), "") << "what was covered wasn't there, either";
  // About 141 points away, so the quick tap before it doesn't matter here.
  EXPECT_EQ(tapAt(elsewhere), "belowb belowe ");

  // Taps the lower box first, so that the popup is new at this place again. Being wakeful, it
  // answers without the wait.
  tap(at);
  popup->setVisible(true);
  popup->setWakeful(true);
  EXPECT_EQ(tapAt(at), "popupb popupe ");
  auto layer = put<Layer>();
  layer->setTouchListener(listener("layer", true, true));
  EXPECT_EQ(tapAt(at), "") << "a layer that listens is a thing like others";
}

TEST_F(TouchTest, WhatIgnoresTouchesStillTakesThem) {
  auto panel = box("panel", {0, 0, 200, 200}), button = box("button", {50, 50, 100, 100}, panel);
  box("below", {0, 0, 300, 300}, nullptr, -1);
  panel->ignoreTouches(1);
  // The panel hears nothing, and neither does its button nor the box behind it: the touch is used
  // up.
  EXPECT_EQ(tap({100, 100}), "");
  EXPECT_EQ(tap({250, 250}), "belowb belowe ");
  // Each tap lets 30 frames go by first, so 90 have passed since the call and the button hears
  // again.
  EXPECT_EQ(tap({100, 100}), "buttonb buttone ");
}

TEST_F(TouchTest, AButtonThatShrinksUnderTheFingerIsReleased) {
  auto panel = box("x", {0, 0, 200, 100});
  director.touchBegan(0, {195, 50});
  // The box shrinks from 200 to 180 wide, so the resting finger at 195 is now beyond its edge. It
  // still counts as a release, because the finger didn't leave by itself.
  panel->setScale(0.9f);
  director.touchEnded(0, {195, 50});
  EXPECT_EQ(log, "xb xe ");
}

TEST_F(TouchTest, ReleasedOutsideMeansCancelled) {
  auto panel = box("x", {0, 0, 100, 100});
  EXPECT_EQ(tap({50, 50}, {90, 90}), "xb xm xe ");
  // Start and last position can still be read after the release.
  EXPECT_EQ(panel->touch().start, (Vec2{50, 50}));
  EXPECT_EQ(panel->touch().position, (Vec2{90, 90}));
  EXPECT_EQ(tap({50, 50}, {150, 50}), "xb xm xc ");
}

TEST_F(TouchTest, WhatIsClippedAwayTakesNoTouches) {
  auto view = box("view", {0, 0, 100, 100});
  view->setClipping(true);
  // Reaches from 50 to 250, but the view shows only the part up to 100.
  box("item", {50, 0, 200, 100}, view);
  auto below = box("below", {0, 0, 300, 300}, nullptr, -1);
  EXPECT_EQ(tap({75, 50}), "itemb iteme ");
  EXPECT_EQ(tap({150, 50}), "belowb belowe ");
  // 150 is inside the item's own bounds, but that part is clipped, so the release cancels.
  EXPECT_EQ(tap({75, 50}, {150, 50}), "itemb itemm itemc ") << "a release on the clipped part is one outside";
}

TEST_F(TouchTest, WhileOneFingerHoldsAWidgetNoOtherGetsOne) {
  auto one = box("one", {0, 0, 100, 100}), two = box("two", {200, 0, 100, 100});
  director.touchBegan(0, {50, 50});
  // A second finger on the same box and a third on another both hear nothing while the first one
  // holds.
  director.touchBegan(1, {60, 50});
  director.touchBegan(2, {250, 50});
  director.touchEnded(2, {250, 50});
  director.touchEnded(1, {60, 50});
  director.touchEnded(0, {50, 50});
  EXPECT_EQ(log, "oneb onee ");
  EXPECT_EQ(tap({250, 50}), "twob twoe ");

  log.clear();
  director.touchBegan(0, {50, 50});
  one->removeFromParent();
  director.touchBegan(1, {250, 50});
  director.touchEnded(1, {250, 50});
  EXPECT_EQ(log, "oneb twob twoe ") << "a widget that has gone holds nobody back";
  director.touchEnded(0, {50, 50});

  auto three = box("three", {0, 0, 100, 100});
  log.clear();
  director.touchBegan(0, {50, 50});
  three->setVisible(false);
  director.touchBegan(1, {250, 50});
  director.touchEnded(1, {250, 50});
  // Shown again before the finger lifts, but the touch was already cancelled, so no release
  // follows.
  three->setVisible(true);
  director.touchEnded(0, {50, 50});
  EXPECT_EQ(log, "threeb threec twob twoe ") << "nor does one that was hidden, which has let go";

  // A panel without a touch handler stands for the background here. It takes the first finger
  // without keeping the second from its box.
  auto ground = make<Panel>();
  ground->setSize({100, 100});
  ground->setTouchEnabled(true);
  scene->add(ground);
  log.clear();
  director.touchBegan(0, {50, 50});
  director.touchBegan(1, {250, 50});
  director.touchEnded(1, {250, 50});
  EXPECT_EQ(log, "twob twoe ") << "nor does a thumb on the background";
}

TEST_F(TouchTest, TwoThumbsDrumInTurn) {
  auto drum = box("drum", {0, 0, 100, 100}), other = box("other", {200, 0, 100, 100});
  drum->setDrummed(true);
  director.touchBegan(0, {50, 50});
  // Each pass puts one thumb down before the other lifts. With the first press that makes four,
  // and the log must show four full pairs, never two presses in a row.
  for (int thumb : {1, 0, 1}) {
    director.touchBegan(thumb, {50, 50});
    director.touchEnded(1 - thumb, {50, 50});
  }
  // The drum is still held by a thumb, so the other box hears nothing.
  director.touchBegan(2, {250, 50});
  director.touchEnded(2, {250, 50});
  director.touchEnded(1, {50, 50});
  EXPECT_EQ(log, "drumb drume drumb drume drumb drume drumb drume ");

  log.clear();
  director.touchBegan(0, {250, 50});
  director.touchBegan(1, {50, 50});
  director.touchEnded(1, {50, 50});
  director.touchEnded(0, {250, 50});
  EXPECT_EQ(log, "otherb othere ") << "a finger elsewhere holds it back, too";
}

TEST_F(TouchTest, ListenersHearByDrawingOrder) {
  auto low = put<Layer>(), high = put<Layer>();
  low->setTouchListener(listener("low"));
  high->setTouchListener(listener("high"));
  // Both claim the touch, so both follow it to the end, the upper one first in each phase.
  EXPECT_EQ(tap({10, 10}), "highb lowb highe lowe ");
  high->setTouchListener(listener("high", false));
  EXPECT_EQ(tap({10, 10}), "highb lowb lowe ") << "only a claimed touch is followed";
  high->setTouchListener(listener("high", true, true));
  EXPECT_EQ(tap({10, 10}), "highb highe ") << "a swallowed one is hidden from what lies below";
  box("button", {0, 0, 100, 100});
  EXPECT_EQ(tap({10, 10}), "buttonb buttone ") << "widgets in front come first";
  high->setVisible(false);
  // Beside the button, which is 100 wide. A hidden layer neither hears nor swallows, so the lower
  // one gets the touch.
  EXPECT_EQ(tap({500, 10}), "lowb lowe ");
}

TEST_F(TouchTest, AScrollViewTakesTheTouchOverFromButtonAndTapListener) {
  auto view = longList();
  float before = view->innerPosition().y;

  log.clear();
  flick();
  EXPECT_GT(view->innerPosition().y, before + 50);
  // Once the drag turns into scrolling, the listener and the item are both cancelled, so letting
  // go doesn't count as a tap.
  EXPECT_TRUE(log.ends_with("tapc itemc ")) << log;
}

TEST_F(TouchTest, AListGoesAsFarAsTheFingerThatDragsItWhileAnotherTaps) {
  auto view = longList();
  float y = 0;
  // Moves the first finger 50 points further on each call, as y carries over from one call to the
  // next.
  auto drag = [&] {
    for (int i = 0; i < 5; ++i) {
      director.touchMoved(0, {100, y += 10});
      frames(1);
    }
  };
  director.touchBegan(0, {100, 0});
  drag();
  director.touchBegan(1, {200, 100});
  drag();
  director.touchEnded(1, {200, 100});
  const float before = view->innerPosition().y;
  // Lifting the second finger must not set the list rolling while the first is still down.
  frames(3);
  EXPECT_EQ(view->innerPosition().y, before) << "the first finger rests on it";
  drag();
  EXPECT_EQ(view->innerPosition().y, before + 50);
}

TEST_F(TouchTest, AListComesBackFromBeyondItsEndAlsoWhenTappedOnTheWay) {
  auto view = longList();
  view->setBounce(true);
  // The list starts at its top, so this is the end it has to return to.
  const float end = view->innerPosition().y;
  director.touchBegan(0, {100, 180});
  // Pulls 160 points down, past the top, and lets go; three frames later the list is still on its
  // way back.
  director.touchMoved(0, {100, 20});
  frames(1);
  director.touchEnded(0, {100, 20});
  frames(3);
  ASSERT_LT(view->innerPosition().y, end);
  // This touch stops the list halfway. After its release the list must still find its way to the
  // exact end.
  director.touchBegan(0, {200, 100});
  frames(3);
  director.touchEnded(0, {200, 100});
  frames(120);
  EXPECT_EQ(view->innerPosition().y, end);
}

TEST_F(TouchTest, ATapOnWhatRushesPastOnlyStopsIt) {
  auto view = longList();
  flick();
  frames(6);
  // Taps without waiting, while the list still rolls. The listener hears a press that is
  // cancelled, and the item hears nothing.
  EXPECT_EQ(tapHastily({100, 50}, {100, 50}), "tapb tapc ");
  const Vec2 stopped = view->innerPosition();
  frames(30);
  EXPECT_EQ(view->innerPosition(), stopped);
  // With the list at rest, the same tap reaches both again.
  EXPECT_EQ(tap({100, 50}), "tapb itemb tape iteme ");
}

// A finger goes round a quarter of a circle, and its device tells of it more or less often.
TEST_F(TouchTest, AFingerMovesOnceAStepHoweverOftenItsDeviceReports) {
  std::vector<Vec2> moves;
  auto panel = box("x", {0, 0, 1000, 600});
  panel->onTouch([&](Widget* widget, TouchPhase phase) {
    if (phase == TouchPhase::Moved) moves.push_back(widget->touch().position);
  });
  for (const int steps : {1, 2, 3})
    for (const int reports : {1, 2, 3, 4, 16, 50}) {
      SCOPED_TRACE(testing::Message() << reports << " reports in " << steps << " steps");
      // A point on a circle of radius 300, from (300, 0) at part 0 to (0, 300) at part 1.
      auto at = [](double part) {
        const double angle = part * std::numbers::pi / 2;
        return Vec2{static_cast<float>(300 * std::cos(angle)), static_cast<float>(300 * std::sin(angle))};
      };
      moves.clear();
      director.touchBegan(0, at(0));
      for (int i = 1; i <= reports; ++i) director.touchMoved(0, at(1.0 * i / reports));
      // Reports are held back until a frame runs.
      EXPECT_TRUE(moves.empty());
      // One long frame that covers several steps, each of which must bring exactly one move,
      // whether there was 1 report or 50.
      frames(1, steps * kFrame);
      ASSERT_EQ(moves.size(), steps);
      EXPECT_EQ(moves.back(), at(1));
      // Only with many reports is the curve known well enough. In two steps, a straight line from
      // start to end would be about 88 points off the arc at its middle.
      for (int i = 0; reports >= 16 && i < steps; ++i)
        EXPECT_LT(moves[i].distance(at(1.0 * (i + 1) / steps)), 2) << "along its way, not across";
      // The rest of the way comes with the release.
      director.touchMoved(0, at(0.5));
      // The last report and the release are at different places, but one move comes, and it
      // carries the place of the release.
      director.touchEnded(0, at(0.2));
      EXPECT_EQ(moves.size(), steps + 1);
      EXPECT_EQ(moves.back(), at(0.2));
    }
}

// A layer that writes its letter when it gets the back key and then runs acts, if set, so a test
// can change the scene from within the call.
struct Keyed : Layer {
  Keyed(std::string* log, char name) : log_(log), name_(name) { setKeyboardEnabled(true); }
  void onBackKey() override {
    *log_ += name_;
    if (acts) acts();
  }
  std::function<void()> acts;
  std::string* log_;
  char name_;
};

TEST_F(TouchTest, TheBackKeyGoesToTheTopmostVisibleLayerWithItsKeysOn) {
  auto hub = put<Keyed>(&log, 'h'), screen = put<Keyed>(&log, 's'), popup = make<Keyed>(&log, 'p');
  // The popup is a child of the screen, so it is drawn above it and is lost with it when the
  // screen is hidden.
  screen->add(popup);
  EXPECT_EQ(back(), "p");
  popup->setOpacity(0);
  EXPECT_EQ(back(), "p") << "opacity 0 hides from no key";
  popup->setVisible(false);
  EXPECT_EQ(back(), "s");
  screen->setVisible(false);
  popup->setVisible(true);
  EXPECT_EQ(back(), "h") << "what lies below a hidden node hears no keys";
  hub->setKeyboardEnabled(false);
  EXPECT_EQ(back(), "");
}

TEST_F(TouchTest, WhoGetsTheBackKeyIsSettledWhenThePressStarts) {
  auto screen = put<Keyed>(&log, 's'), popup = put<Keyed>(&log, 'p');
  screen->setKeyboardEnabled(false);
  // Closes itself and turns on the keys of the screen below, which would then be next in line for
  // the same press.
  popup->acts = [&] {
    popup->removeFromParent();
    screen->setKeyboardEnabled(true);
  };
  EXPECT_EQ(back(), "p") << "one press never closes the popup and the screen below it";
  scene->add(popup);
  log.clear();
  director.backPressed();
  // The popup was chosen at the press but is gone before the release, when the key takes effect.
  // The press is lost and doesn't pass to the screen, though its keys are on by now.
  popup->removeFromParent();
  director.backReleased();
  EXPECT_EQ(log, "");
}

}  // namespace
