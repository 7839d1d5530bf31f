#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

namespace engine {

// The end of the mix: however many sounds come together, their sum stays below full scale. It hears what
// comes two blocks ahead, so it has turned down before a peak is there; it turns up again slowly.
class Limiter {
 public:
  // In samples, those of all channels in turn.
  static constexpr size_t kBlock = 128, kDelay = 2 * kBlock;
  static constexpr float kCeiling = 0.89f;  // -1 dB: a card's filters reach a little over the samples

  // Takes a sample, and gives the one that came kDelay before it.
  float pass(float sample) {
    peak_ = std::max(peak_, std::abs(sample));
    const float heard = std::exchange(waiting_[at_], sample) * gain_;
    gain_ += slope_;
    if (++at_ % kBlock == 0) turn();
    return heard;
  }

 private:
  static constexpr float kRise = 0.004f;  // a block: from half to full in a fifth of a second

  // The gain moves evenly through a block, so at each border it has to suit both sides.
  void turn() {
    at_ %= kDelay;
    const float next = std::exchange(allowed_, kCeiling / std::max(peak_, kCeiling));
    peak_ = 0;
    gain_ = goal_;
    goal_ = std::min({goal_ + kRise, next, allowed_});
    slope_ = (goal_ - gain_) / kBlock;
  }

  std::array<float, kDelay> waiting_{};
  size_t at_ = 0;
  float peak_ = 0, allowed_ = 1;
  float gain_ = 1, goal_ = 1, slope_ = 0;
};

}  // namespace engine
