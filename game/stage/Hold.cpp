/*
 * Keeps the node that a catch hangs on and an offset from it, and works out the catch's present
 * place from both.
 */
#include "game/stage/Hold.h"

#include <cmath>

#include "engine/Random.h"

namespace game {

namespace {

constexpr int kSpread = 15;

// 15.9 is cut to 15 and stays as it is; -40 gives way to a random remainder of 15.
float spread(float offset) {
  return std::abs(std::trunc(offset)) > kSpread ? static_cast<float>(Random::plain() % kSpread) : offset;
}

}  // namespace

void Hold::take(Node* holder, Vec2 offset) {
  holder_ = holder;
  offset_.x = spread(offset.x);
  offset_.y = spread(offset.y);
}

// Goes by way of the canvas, as the holder may have another parent. take() must come first.
Vec2 Hold::place(const Node* scene) const {
  return scene->fromCanvas(holder_->parent()->toCanvas(holder_->position())) + offset_;
}

}  // namespace game
