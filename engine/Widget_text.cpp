// The widgets that show or take letters: Text, TextField.
#include "engine/Clock.h"
#include "engine/Format.h"
#include "engine/Widget.h"

namespace engine {

// ---------------------------------------------------------------- Text

Text::Text(std::string_view text, TextStyle style) : label_(make<Label>(text, std::move(style))) {
  label_->setAnchor({0, 0});
  add(label_);
  fit();
}

void Text::setText(std::string_view text) {
  label_->setText(text);
  fit();
}

void Text::setStyle(TextStyle style) {
  label_->setStyle(std::move(style));
  fit();
}

namespace {

template <class T>
void set(Text& text, T TextStyle::*member, T value) {
  TextStyle style = text.style();
  style.*member = std::move(value);
  text.setStyle(std::move(style));
}

}  // namespace

void Text::setFont(std::string_view font) { set(*this, &TextStyle::font, std::string(font)); }
void Text::setFontSize(float size) { set(*this, &TextStyle::size, size); }
void Text::setTextColor(Color color) { set(*this, &TextStyle::color, color); }
void Text::setArea(Size area) { set(*this, &TextStyle::area, area); }

void Text::setOutline(Color color, float width) {
  TextStyle style = this->style();
  style.outlineColor = color;
  style.outline = width;
  setStyle(std::move(style));
}

void Text::setAlign(Align align, VAlign valign) {
  TextStyle style = this->style();
  style.align = align;
  style.valign = valign;
  setStyle(std::move(style));
}

void Text::copyFrom(const Widget& other) {
  Widget::copyFrom(other);
  const auto& from = static_cast<const Text&>(other);
  label_->setStyle(from.style());
  setText(from.text());
}

// ---------------------------------------------------------------- TextField

namespace {

TextField* openField = nullptr;
constexpr int kPlaceholderOpacity = 128;
constexpr float kCaretWidth = 2;
constexpr int64_t kBlinkMicros = 500'000;

}  // namespace

TextField::TextField() : label_(make<Label>()) {
  setTouchEnabled(true);
  label_->setAnchor({0, 0.5f});
  add(label_);
}

TextField::~TextField() {
  if (openField == this) openField = nullptr;
}

TextField* TextField::active() { return openField; }

void TextField::setPlaceholder(std::string_view text) {
  placeholder_ = text;
  refresh();
}

void TextField::setText(std::string_view text) {
  text_ = limit_ > 0 ? firstCharacters(text, limit_) : text;
  refresh();
}

void TextField::setStyle(TextStyle style) {
  if (style.area.width > 0) Widget::setSize(style.area);
  style_ = std::move(style);
  style_.area = {};
  refresh();
}

void TextField::setSize(Size size) {
  Widget::setSize(size);
  refresh();
}

void TextField::open() {
  if (openField == this) return;
  if (openField) openField->close();
  openField = this;
  refresh();
}

void TextField::close() {
  if (openField != this) return;
  openField = nullptr;
  // What she reads there counts, also while its last syllable could still change. Half a phrase doesn't.
  const std::string whole = text_ + std::exchange(composing_, {});
  setText(limit_ > 0 && characters(whole) > limit_ ? text_ : whole);
}

void TextField::enter() {
  Ptr<TextField> held(this);
  close();
  if (auto entered = onEnter) entered();
}

void TextField::typed(std::string_view text) {
  std::string clean;
  for (char c : text)
    if (static_cast<unsigned char>(c) >= ' ' && c != 0x7f) clean += c;
  composing_.clear();
  setText(text_ + clean);
  Ptr<TextField> held(this);
  if (auto changed = onChange) changed();
}

void TextField::composing(std::string_view text) {
  composing_ = text;
  refresh();
}

void TextField::backspace() {
  int count = characters(text_);
  if (count == 0) return;
  text_ = firstCharacters(text_, count - 1);
  refresh();
  Ptr<TextField> held(this);
  if (auto changed = onChange) changed();
}

void TextField::refresh() {
  std::string shown = text_ + composing_;
  bool empty = shown.empty();
  label_->setStyle(style_);
  label_->setText(empty && !isOpen() ? placeholder_ : shown);
  label_->setOpacity(empty ? kPlaceholderOpacity : 255);

  float room = size().width - label_->size().width;
  float x = style_.align == Align::Center ? room / 2 : style_.align == Align::Right ? room : 0;
  // What is being written shows its end, what is read its beginning.
  if (room < kCaretWidth) x = isOpen() ? room - kCaretWidth : 0;
  label_->setPosition(x, size().height / 2);
}

void TextField::touched(TouchPhase phase, const Touch& touch) {
  Ptr<TextField> held(this);
  Widget::touched(phase, touch);
  if (phase == TouchPhase::Ended && takesTouches()) open();
}

void TextField::visit(Renderer& renderer, const Affine& parent, Color tint) {
  if (!visible()) return;
  bool clip = label_->size().width > size().width;
  if (clip) renderer.pushClip(canvasBox());
  Widget::visit(renderer, parent, tint);
  if (clip) renderer.popClip();
}

void TextField::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (!isOpen() || Clock::get().steadyMicros() / kBlinkMicros % 2 != 0) return;
  float end = label_->x() + label_->size().width;
  renderer.rectangle(transform, {end, (size().height - style_.size) / 2, kCaretWidth, style_.size},
                     style_.color * tint);
}

void TextField::copyFrom(const Widget& other) {
  const auto& field = static_cast<const TextField&>(other);
  style_ = field.style_;
  text_ = field.text_;
  placeholder_ = field.placeholder_;
  limit_ = field.limit_;
  Widget::copyFrom(other);
  refresh();
}

}  // namespace engine
