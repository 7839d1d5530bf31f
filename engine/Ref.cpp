#include "engine/Ref.h"

namespace engine {

namespace {
// While an object dies, its own destructor may hold and release it again: that must not destroy it twice.
constexpr int kDying = 1 << 30;
}  // namespace

Ref::~Ref() {
  if (!life_) return;
  life_->alive = false;
  life_->drop();
}

void Ref::release() const {
  if (--count_ != 0) return;
  count_ = kDying;
  if (life_) life_->alive = false;
  delete this;
}

void Ref::Life::drop() {
  if (--holders == 0) delete this;
}

Ref::Life* Ref::life() const {
  // The object holds it, too: its destructor may be what drops the last weak pointer.
  if (!life_) life_ = new Life{1, count_ < kDying / 2};
  return life_;
}

}  // namespace engine
