#pragma once

#include "engine/Ref.h"
#include "game/core/Game.h"

namespace game {

// A service of the whole game: made at its first use, gone when the application ends. Derive as
// `class SoundManager : public Service<SoundManager>`. Its timers run without a scene, and replies to it are
// dropped once it is gone.
template <class T>
class Service : public Ref {
 public:
  static T* getInstance() {
    if (!instance_) instance_ = new T;
    return instance_;
  }
  static void destroyInstance() {
    if (T* old = std::exchange(instance_, nullptr)) old->release();
  }
  static bool exists() { return instance_ != nullptr; }

 private:
  static inline T* instance_ = nullptr;
};

}  // namespace game
