#pragma once

#include <cstdint>
#include <functional>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

// One finger on the canvas.
struct Touch {
  int id = 0;
  Vec2 start, previous, position;
  uint32_t held = 0;  // milliseconds from its beginning to its end; known then
};

enum class TouchPhase { Began = 0, Moved = 1, Ended = 2, Cancelled = 3 };

// Hears the touches of a whole layer, with the drawing order as priority. Derive from it for gestures.
class TouchListener : public Ref {
 public:
  // Whether a claimed touch is hidden from what lies below. One that isn't hidden lets a scroll view below
  // it scroll.
  bool swallows = false;

  // The result claims the touch: only then do the others follow.
  std::function<bool(const Touch&)> began;
  std::function<void(const Touch&)> moved, ended, cancelled;

  virtual bool onBegan(const Touch& touch) { return began && began(touch); }
  virtual void onMoved(const Touch& touch) {
    if (moved) moved(touch);
  }
  virtual void onEnded(const Touch& touch) {
    if (ended) ended(touch);
  }
  virtual void onCancelled(const Touch& touch) {
    if (cancelled) cancelled(touch);
  }
};

}  // namespace engine
