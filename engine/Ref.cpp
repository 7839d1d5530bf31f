#include "engine/Ref.h"

namespace engine {

namespace {
// While an object dies, its own destructor may hold and release it again: that must not destroy it twice.
constexpr int kDying = 1 << 30;
}  // namespace

Ref::~Ref() {
  if (!life_) return;
  life_->alive = false;
  if (life_->holders == 0) delete life_;
}

void Ref::release() const {
  if (--count_ != 0) return;
  count_ = kDying;
  if (life_) life_->alive = false;
  delete this;
}

void Ref::Life::drop() {
  if (--holders == 0 && !alive) delete this;
}

Ref::Life* Ref::life() const {
  if (!life_) life_ = new Life{0, count_ < kDying / 2};
  return life_;
}

}  // namespace engine
