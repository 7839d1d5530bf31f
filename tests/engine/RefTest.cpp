#include "engine/Ref.h"

#include <gtest/gtest.h>

using namespace engine;

// Whoever registers a callback bound to itself takes it back when it dies.
TEST(RefTest, ADestructorMayDropTheLastWeakPointer) {
  static std::function<void()> callback;
  struct Listener : Ref {
    Listener() {
      callback = weakly(this, [] {});
    }
    ~Listener() override { callback = nullptr; }
  };
  for (int i = 0; i < 100; ++i) make<Listener>();
  EXPECT_FALSE(callback);
}
