#include "game/aquarium/EventListenerGesture.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Director.h"

namespace game {

namespace {
constexpr double kWatchSeconds = 0.05;
constexpr const char* kWatch = "longTap";
}  // namespace

EventListenerGesture::~EventListenerGesture() { Director::get().scheduler().stopAll(this); }

void EventListenerGesture::setLongTapThreshouldSeconds(float seconds) {
  longTap_ = seconds > 0 ? seconds : 1;
}

void EventListenerGesture::setSwipeThreshouldDistance(float points) { swipe_ = points > 0 ? points : 150; }

bool EventListenerGesture::onBegan(const Touch& touch) {
  if (active_) return false;
  active_ = true;
  began_ = Clock::get().steadyMicros();
  start_ = now_ = touch.position;
  Director::get().scheduler().schedule(this, kWatch, kWatchSeconds, [this](float) { watch(); });
  return true;
}

void EventListenerGesture::watch() {
  if (state_ != State::None) return Director::get().scheduler().stop(this, kWatch);
  if ((Clock::get().steadyMicros() - began_) / 1e6 <= longTap_) return;
  state_ = State::LongTap;
  if (onLongTapBegan) onLongTapBegan(now_);
}

void EventListenerGesture::onMoved(const Touch& touch) {
  if (state_ == State::LongTap) {
    if (onLongTapMoved) onLongTapMoved(touch.position);
    return;
  }
  if (state_ == State::Swiped) return;
  now_ = touch.position;
  Vec2 way = now_ - start_;
  float across = std::trunc(std::abs(way.x)), along = std::trunc(std::abs(way.y));
  if (std::max(across, along) <= swipe_) return;
  state_ = State::Swiped;
  SwipeDirection direction = across < along ? (way.y >= 0 ? SwipeDirection::Up : SwipeDirection::Down)
                                            : (way.x >= 0 ? SwipeDirection::Right : SwipeDirection::Left);
  if (onSwipe) onSwipe(direction);
}

void EventListenerGesture::onEnded(const Touch&) {
  State state = state_;
  finish();
  const auto& tell = state == State::LongTap ? onLongTapEnded : onTap;
  if (state != State::Swiped && tell) tell(now_);
}

void EventListenerGesture::onCancelled(const Touch&) { finish(); }

void EventListenerGesture::finish() {
  Director::get().scheduler().stop(this, kWatch);
  state_ = State::None;
  active_ = false;
}

}  // namespace game
