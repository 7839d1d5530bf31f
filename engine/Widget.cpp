/*
 * Copies widget trees, hands touches on to a widget's handler, and paints and clips panels.
 * Copying starts at clone(): the virtual blank() picks the class, then the virtual copyFrom()
 * fills the copy and clones the child widgets in turn. A subclass with fields of its own therefore
 * needs both overrides, and its copyFrom() has to call the base's.
 */
#include "engine/Widget.h"

namespace engine {

// ---------------------------------------------------------------- Widget

Ptr<Widget> Widget::clone() const {
  Ptr<Widget> copy = blank();
  copy->copyFrom(*this);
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
  // The cast is needed because content() isn't const; the source is only read here.
  Widget* from = const_cast<Widget&>(other).content();
  for (const Ptr<Node>& child : from->children())
    if (auto* widget = dynamic_cast<Widget*>(child.get())) content()->add(widget->clone());
}

void Widget::touched(TouchPhase phase, const Touch& touch) {
  // Stored before the handler runs, which gets just the phase and finds the places through
  // touch().
  touch_ = touch;
  if (phase == TouchPhase::Ended && !takesTouches()) phase = TouchPhase::Cancelled;
  if (!handler_) return;
  // The handler may replace itself or remove this widget.
  Ptr<Widget> held(this);
  // Called through a copy, since assigning handler_ during the call would destroy the function
  // that is running.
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
  // Pushed around the whole visit, so the clip holds for the children too; the returns above come
  // before the push, which keeps push and pop in pairs.
  renderer.pushClip(canvasBox());
  Widget::visit(renderer, parent, tint);
  renderer.popClip();
}

bool Panel::lets(Vec2 canvas) const { return !clip_ || canvasBox().contains(canvas); }

void Panel::copyFrom(const Widget& other) {
  Widget::copyFrom(other);
  // The cast holds because clone() pairs this object with a blank() of its own class.
  const auto& panel = static_cast<const Panel&>(other);
  fill_ = panel.fill_;
  picture_ = panel.picture_;
  clip_ = panel.clip_;
}

}  // namespace engine
