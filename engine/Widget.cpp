#include "engine/Widget.h"

namespace engine {

// ---------------------------------------------------------------- Widget

Ptr<Widget> Widget::clone() const {
  Ptr<Widget> copy = blank();
  if (copy) copy->copyFrom(*this);
  return copy;
}

void Widget::copyFrom(const Widget& other) {
  setName(other.name());
  setTag(other.tag());
  setZ(other.z());
  setAnchor(other.anchor());
  setPosition(other.position());
  setSize(other.size());
  setScale(other.scaleX(), other.scaleY());
  setRotation(other.rotation());
  setVisible(other.visible());
  setOpacity(other.opacity());
  setColor(other.color());
  touchEnabled_ = other.touchEnabled_;
  enabled_ = other.enabled_;
  Widget* from = const_cast<Widget&>(other).content();
  for (const Ptr<Node>& child : from->children())
    if (auto* widget = dynamic_cast<Widget*>(child.get()))
      if (Ptr<Widget> copy = widget->clone()) content()->add(copy);
}

void Widget::touched(TouchPhase phase, const Touch& touch) {
  touch_ = touch;
  if (phase == TouchPhase::Ended && !takesTouches()) phase = TouchPhase::Cancelled;
  if (!handler_) return;
  // The handler may replace itself or remove this widget.
  Ptr<Widget> held(this);
  TouchHandler handler = handler_;
  handler(this, phase);
}

// ---------------------------------------------------------------- Panel

void Panel::setPicture(std::string_view picture) {
  if (FramePtr frame = Sheets::find(picture)) picture_ = std::move(frame);
}

void Panel::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (fill_.a > 0) renderer.rectangle(transform, {0, 0, size().width, size().height}, fill_ * tint);
  if (picture_) renderer.stretched(*picture_, transform, size(), tint);
}

void Panel::visit(Renderer& renderer, const Affine& parent, Color tint) {
  if (!clip_) return Widget::visit(renderer, parent, tint);
  if (!visible()) return;
  renderer.pushClip(canvasBox());
  Widget::visit(renderer, parent, tint);
  renderer.popClip();
}

bool Panel::lets(Vec2 canvas) const { return !clip_ || canvasBox().contains(canvas); }

void Panel::copyFrom(const Widget& other) {
  Widget::copyFrom(other);
  const auto& panel = static_cast<const Panel&>(other);
  fill_ = panel.fill_;
  picture_ = panel.picture_;
  clip_ = panel.clip_;
}

// ---------------------------------------------------------------- MenuItem

MenuItem::MenuItem() {
  setTouchEnabled(true);
  setCascade(false);
}

MenuItem::MenuItem(Ptr<Node> normal, Ptr<Node> pressed, std::function<void(MenuItem*)> chosen) : MenuItem() {
  normal_ = std::move(normal);
  pressed_ = std::move(pressed);
  chosen_ = std::move(chosen);
  if (normal_) setSize(normal_->size());
  for (Node* picture : {normal_.get(), pressed_.get()}) {
    if (!picture) continue;
    picture->setAnchor({0.5f, 0.5f});
    picture->setPosition(size().width / 2, size().height / 2);
    add(picture);
  }
  showPressed(false);
}

void MenuItem::setOpacity(int opacity) {
  Widget::setOpacity(opacity);
  for (Node* picture : {normal_.get(), pressed_.get()})
    if (picture) picture->setOpacity(opacity);
}

void MenuItem::setColor(Color color) {
  Widget::setColor(color);
  for (Node* picture : {normal_.get(), pressed_.get()})
    if (picture) picture->setColor(color);
}

void MenuItem::showPressed(bool pressed) {
  if (!pressed_) return;
  pressed_->setVisible(pressed);
  if (normal_) normal_->setVisible(!pressed);
}

void MenuItem::touched(TouchPhase phase, const Touch& touch) {
  Ptr<MenuItem> held(this);
  showPressed(phase == TouchPhase::Began ||
              (phase == TouchPhase::Moved && canvasBox().contains(touch.position)));
  Widget::touched(phase, touch);
  if (phase == TouchPhase::Ended && takesTouches() && chosen_) {
    auto chosen = chosen_;
    chosen(this);
  }
}

}  // namespace engine
