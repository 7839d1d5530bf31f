/*
 * Feeds the limiter one sample at a time and checks two things: no output passes the ceiling
 * however the input begins, and a signal with enough room comes out unchanged, only later. Each
 * sound starts with a fresh limiter, because its state carries over from sample to sample.
 */
#include "engine/Limiter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

using engine::Limiter;

namespace {

constexpr int kSecond = 2 * 44100;

TEST(Limiter, NothingIsLouderThanItsCeiling) {
  std::mt19937 random(1);
  std::uniform_real_distribution<float> any(-4, 4);
  const std::pair<const char*, std::function<float(int)>> sounds[] = {
      {"begins at once", [](int i) { return i < 1000 ? 0.0f
                                            : i % 2  ? 4.0f
                                                     : -4.0f; }},
      {"a single click", [](int i) { return i % 5000 == 77 ? 3.0f : 0.1f; }},
      {"swells",
       [](int i) { return 1e-4f * static_cast<float>(i) * std::sin(0.05f * static_cast<float>(i)); }},
      {"noise", [&](int) { return any(random); }},
  };
  for (const auto& [name, sound] : sounds) {
    Limiter limiter;
    float loudest = 0;
    for (int i = 0; i < kSecond; ++i) loudest = std::max(loudest, std::abs(limiter.pass(sound(i))));
    EXPECT_LE(loudest, Limiter::kCeiling * 1.0001f) << name;
    // A limiter that muted everything would pass the check above; the loud inputs must still come
    // out loud.
    EXPECT_GT(loudest, 0.6f) << name;
  }
}

TEST(Limiter, WhatHasRoomPassesAsItIsAlsoAfterABlow) {
  Limiter limiter;
  const auto sound = [](int i) { return 0.8f * std::sin(0.1f * static_cast<float>(i)); };
  const auto passes = [&] {
    constexpr int kLater = Limiter::kDelay;
    for (int i = 0; i < kLater; ++i) limiter.pass(sound(i));
    // Output i belongs to input i - kDelay, so the first kDelay outputs are leftovers and aren't
    // compared.
    for (int i = kLater; i < 2000; ++i) ASSERT_NEAR(limiter.pass(sound(i)), sound(i - kLater), 1e-4f) << i;
  };
  passes();
  for (int i = 0; i < 1000; ++i) limiter.pass(3);
  // Silence gives the gain time to recover from the blow.
  for (int i = 0; i < kSecond / 2; ++i) limiter.pass(0);
  passes();
}

}  // namespace
