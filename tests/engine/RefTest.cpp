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

// A screen that asks while it is being built may be answered at once.
TEST(RefTest, AConstructorMayHandItselfOut) {
  struct Asking : Ref {
    explicit Asking(int* deaths) : deaths_(deaths) {
      weakly(this, [] {})();
      Ptr<Asking> held(this);
    }
    ~Asking() override { ++*deaths_; }
    int* deaths_;
  };
  int deaths = 0;
  Ptr<Asking> made = make<Asking>(&deaths);
  EXPECT_EQ(deaths, 0);
  EXPECT_EQ(made->references(), 1);
  made = nullptr;
  EXPECT_EQ(deaths, 1);
}

// `Sprite* s = make<Sprite>();` would point to nothing at once.
static_assert(!std::is_convertible_v<Ptr<Ref>, Ref*>);
static_assert(std::is_convertible_v<Ptr<Ref>&, Ref*>);
