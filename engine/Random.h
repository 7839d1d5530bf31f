#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

// The game's one random generator, a 32-bit Mersenne Twister, seeded by the machine.
class Random {
 public:
  static void seed(uint32_t seed);
  static uint32_t draw();
  // Both ends included; one draw.
  static int range(int low, int high);
  // [0, 1); one draw.
  static double unit() { return draw() / 4294967296.0; }
  // From low to high, both may come; one draw.
  static float real(float low, float high) { return low + (high - low) * static_cast<float>(unit()); }
  // One of them, of which there must be one; one draw.
  template <class T>
  static const T& any(const std::vector<T>& items) {
    return items[range(0, static_cast<int>(items.size()) - 1)];
  }

  // Plain random numbers for things that must not disturb the order of the draws above.
  static int plain();  // 0 .. 2^31 - 1
  static void seedPlain(uint32_t seed);

  template <class T>
  static void shuffle(std::vector<T>& items) {
    for (int i = static_cast<int>(items.size()) - 1; i > 0; --i) std::swap(items[i], items[range(0, i)]);
  }
};

}  // namespace engine
