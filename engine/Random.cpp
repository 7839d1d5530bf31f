/*
 * Keeps two separate Mersenne Twisters, so that plain() never advances the sequence behind draw()
 * and range().
 */
#include "engine/Random.h"

#include <random>

namespace engine {

namespace {

std::mt19937& shared() {
  static std::mt19937 generator{std::random_device{}()};
  return generator;
}

std::mt19937& plainOne() {
  static std::mt19937 generator{std::random_device{}()};
  return generator;
}

}  // namespace

void Random::seed(uint32_t seed) { shared().seed(seed); }

uint32_t Random::draw() { return static_cast<uint32_t>(shared()()); }

int Random::range(int low, int high) {
  // Drawn before the check, so an empty range uses up one draw as well.
  uint64_t drawn = draw();
  if (high <= low) return low;
  // Needs 64 bits, as the full int range counts 2^32 values.
  uint64_t count = static_cast<uint64_t>(static_cast<int64_t>(high) - low) + 1;
  // Scales the draw to the count: for 1 to 6, a draw of 2^31 gives 3, hence 4.
  return static_cast<int>(low + static_cast<int64_t>(drawn * count >> 32));
}

// Dropping one bit keeps the result from being negative.
int Random::plain() { return static_cast<int>(plainOne()() >> 1); }

void Random::seedPlain(uint32_t seed) { plainOne().seed(seed); }

}  // namespace engine
