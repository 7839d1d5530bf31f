/*
 * Drives the shared director with a clock moved by hand: each step advances the clock and then
 * runs one frame of the same length. Every test starts with an empty scene of its own.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Director.h"

// A running scene without a window, stepped frame by frame.
class Stage : public testing::Test {
 protected:
  Stage() {
    engine::Clock::use(&clock_);
    director.renderer().rest();  // an earlier test's window stays open
    director.shutDown();
    scene = engine::make<engine::Scene>();
    director.run(scene);
  }
  // The scene and the director go first, while the clock they ran on, a member here, still exists.
  ~Stage() override {
    scene = nullptr;
    director.shutDown();
    engine::Clock::use(nullptr);
  }

  void frames(int count, double seconds = engine::kFrame) {
    for (int i = 0; i < count; ++i) {
      clock_.advance(seconds);
      director.frame(seconds);
    }
  }

  template <class T = engine::Node, class... Args>
  engine::Ptr<T> put(Args&&... args) {
    engine::Ptr<T> node = engine::make<T>(std::forward<Args>(args)...);
    scene->add(node);
    return node;
  }

  engine::Director& director = engine::Director::get();
  engine::Ptr<engine::Scene> scene;

 private:
  engine::ManualClock clock_;
};
