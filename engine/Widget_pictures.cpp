// The widgets that show a picture: Button, Picture, LoadingBar.
#include "engine/Director_input.h"
#include "engine/Widget.h"

namespace engine {

namespace {

void drawPicture(Renderer& renderer, const Frame& frame, const Affine& transform, Size size, Color tint,
                 bool flipX = false) {
  // Mirrors within the picture's own box: x becomes width - x, so at a width of 100 the left edge
  // 0 lands on 100 and 100 on 0.
  Affine place = flipX ? transform * Affine{-1, 0, 0, 1, size.width, 0} : transform;
  if (size == frame.size)
    renderer.frame(frame, place, tint);
  else
    renderer.stretched(frame, place, size, tint);
}

}  // namespace

// ---------------------------------------------------------------- Button

Button::Button(std::string_view normal, std::string_view pressed, std::string_view disabled) : Button() {
  setPicture(State::Normal, normal);
  setPicture(State::Pressed, pressed);
  setPicture(State::Disabled, disabled);
}

void Button::setPicture(State state, std::string_view picture) {
  if (picture.empty()) return;
  FramePtr frame = Sheets::find(picture);
  if (!frame) return;
  // Goes to the base's setSize() so that sized_ stays false and a later normal picture may change
  // the size again.
  if (state == State::Normal && !sized_) Widget::setSize(frame->size);
  names_[static_cast<int>(state)] = picture;
  frames_[static_cast<int>(state)] = std::move(frame);
}

void Button::setSize(Size size) {
  sized_ = true;
  Widget::setSize(size);
}

void Button::setEnabled(bool enabled) {
  // Otherwise a button disabled under the finger would look pressed once it is enabled again.
  if (!enabled) pressed_ = false;
  Widget::setEnabled(enabled);
}

void Button::touched(TouchPhase phase, const Touch& touch) {
  const bool held = phase == TouchPhase::Began || phase == TouchPhase::Moved;
  // Worked out afresh in each phase, so a finger that slides off releases the look and one that
  // returns presses it again. It is done before the base calls the handler, which may remove this
  // button.
  pressed_ = enabled() && held && isOn(*this, touch);
  Widget::touched(phase, touch);
}

void Button::draw(Renderer& renderer, const Affine& transform, Color tint) {
  State state = !enabled() ? State::Disabled : pressed_ ? State::Pressed : State::Normal;
  const FramePtr& own = frames_[static_cast<int>(state)];
  // A state without a picture of its own shows the normal one.
  const FramePtr& frame = own ? own : frames_[0];
  if (frame) drawPicture(renderer, *frame, transform, size(), tint);
}

void Button::copyFrom(const Widget& other) {
  Widget::copyFrom(other);
  const auto& button = static_cast<const Button&>(other);
  for (int i = 0; i < 3; ++i) {
    names_[i] = button.names_[i];
    frames_[i] = button.frames_[i];
  }
  // Must come after the base's copy, whose setSize() call lands in the override here and sets
  // sized_ even if the source never had a size set by hand.
  sized_ = button.sized_;
}

// ---------------------------------------------------------------- Picture

Picture::Picture(std::string_view picture) { setPicture(picture); }

void Picture::setPicture(std::string_view picture) {
  if (!picture.empty()) setFrame(Sheets::find(picture));
}

void Picture::setFrame(FramePtr frame) {
  if (!frame) return;
  frame_ = std::move(frame);
  // As in Button, the base's setSize() leaves sized_ false, so the next frame may bring its own
  // size.
  if (!sized_) Widget::setSize(frame_->size);
}

void Picture::setSize(Size size) {
  sized_ = true;
  Widget::setSize(size);
}

void Picture::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (frame_) drawPicture(renderer, *frame_, transform, size(), tint, flipX_);
}

void Picture::copyFrom(const Widget& other) {
  Widget::copyFrom(other);
  const auto& picture = static_cast<const Picture&>(other);
  frame_ = picture.frame_;
  // Copied last for the same reason as in Button: the base's copy has just set it to true.
  sized_ = picture.sized_;
  flipX_ = picture.flipX_;
}

// ---------------------------------------------------------------- LoadingBar

void LoadingBar::setPercent(float percent) {
  // Written so that "not a number" gives 0.
  percent_ = percent > 0 ? std::min(percent, 100.0f) : 0;
}

void LoadingBar::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (percent_ <= 0) return;
  if (percent_ >= 100) return Picture::draw(renderer, transform, tint);
  // Cut off rather than squeezed, so that its end keeps its shape on the way.
  float width = size().width * percent_ / 100;
  // At 25 percent of a width of 200 the visible strip is 50 wide and starts at 0, or at 150 when
  // it fills from the right.
  float left = fromRight_ ? size().width - width : 0;
  // The whole picture is drawn at full size inside the clip; the transform carries the strip from
  // the bar's own coordinates to where it is drawn.
  renderer.pushClip(transform * Rect{left, 0, width, size().height});
  Picture::draw(renderer, transform, tint);
  renderer.popClip();
}

void LoadingBar::copyFrom(const Widget& other) {
  Picture::copyFrom(other);
  const auto& bar = static_cast<const LoadingBar&>(other);
  percent_ = bar.percent_;
  fromRight_ = bar.fromRight_;
}

}  // namespace engine
