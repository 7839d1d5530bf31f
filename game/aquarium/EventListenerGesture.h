#pragma once

#include <functional>

#include "engine/Input.h"
#include "game/core/Game.h"

namespace game {

enum class SwipeDirection { Up = 1, Down, Left, Right };

// Tells taps, long taps and swipes of one finger apart. A cancelled touch tells nothing more.
class EventListenerGesture : public TouchListener {
 public:
  ~EventListenerGesture() override;

  std::function<void(Vec2)> onTap, onLongTapBegan, onLongTapMoved, onLongTapEnded;
  std::function<void(SwipeDirection)> onSwipe;

  // 0 or less: the default, 1 second and 150 points.
  void setLongTapThreshouldSeconds(float seconds);
  void setSwipeThreshouldDistance(float points);

  bool onBegan(const Touch& touch) override;
  void onMoved(const Touch& touch) override;
  void onEnded(const Touch& touch) override;
  void onCancelled(const Touch& touch) override;

 private:
  enum class State { None, LongTap, Swiped };
  void watch();
  void finish();
  float longTap_ = 1, swipe_ = 150;
  int64_t began_ = 0;
  Vec2 start_, now_;
  State state_ = State::None;
  bool active_ = false;
};

}  // namespace game
