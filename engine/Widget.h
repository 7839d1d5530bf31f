#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Input.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

class Widget;
using TouchHandler = std::function<void(Widget*, TouchPhase)>;

// What a layout file is made of. The topmost touch-enabled widget under the finger takes the touch; one that
// is disabled or not touch-enabled lets it through.
class Widget : public Node {
 public:
  // One handler; another replaces it.
  void onTouch(TouchHandler handler) { handler_ = std::move(handler); }
  bool hasHandler() const { return handler_ != nullptr; }
  void setTouchEnabled(bool enabled) { touchEnabled_ = enabled; }
  bool touchEnabled() const { return touchEnabled_; }
  virtual void setEnabled(bool enabled) { enabled_ = enabled; }
  bool enabled() const { return enabled_; }
  // For two thumbs in turn: one that comes down ends the tap of the other, which may still be on it.
  void setDrummed(bool drummed) { drummed_ = drummed; }
  bool drummed() const { return drummed_; }

  // Where the last touch began, is, and ended; canvas points.
  const Touch& touch() const { return touch_; }

  // A deep copy of the widgets below, with names, tags, pictures, texts and visibility, but without touch
  // handlers and without plain nodes (sprites, figures).
  Ptr<Widget> clone() const;
  // Where the widgets lie that a layout puts into this one: scroll views keep them on their inner panel.
  virtual Widget* content() { return this; }

  // Called by the director; a subclass shows the press here. A widget that was disabled under the finger
  // hears "cancelled" instead of "ended".
  virtual void touched(TouchPhase phase, const Touch& touch);
  bool takesTouches() const { return touchEnabled_ && enabled_; }

 protected:
  // A new one of the same kind for clone(), which copyFrom() then fills.
  virtual Ptr<Widget> blank() const { return make<Widget>(); }
  virtual void copyFrom(const Widget& other);
  Touch touch_;

 private:
  TouchHandler handler_;
  bool touchEnabled_ = false, enabled_ = true, drummed_ = false;
};

// An area: a plain colour, a stretched picture, or nothing to see. It may clip what it holds.
class Panel : public Widget {
 public:
  Panel() { setAnchor({0, 0}); }
  void setFill(Color color) { fill_ = color; }
  void setFillOpacity(int opacity) { fill_.a = static_cast<uint8_t>(opacity); }
  void setPicture(std::string_view picture);
  void setClipping(bool clip) { clip_ = clip; }
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;
  void visit(Renderer& renderer, const Affine& parent, Color tint) override;
  bool lets(Vec2 canvas) const override;

 protected:
  Ptr<Widget> blank() const override { return make<Panel>(); }
  void copyFrom(const Widget& other) override;

 private:
  Color fill_{0, 0, 0, 0};
  FramePtr picture_;
  bool clip_ = false;
};

// Three pictures by state; without any it is a touch area.
class Button : public Widget {
 public:
  enum class State { Normal, Pressed, Disabled };

  Button() { setTouchEnabled(true); }
  Button(std::string_view normal, std::string_view pressed = {}, std::string_view disabled = {});
  // A name that is neither a frame nor a file leaves the old picture.
  void setPicture(State state, std::string_view picture);
  // The name that was set, so that two states can exchange their pictures.
  const std::string& picture(State state) const { return names_[static_cast<int>(state)]; }
  void setSize(Size size) override;
  void setEnabled(bool enabled) override;
  void touched(TouchPhase phase, const Touch& touch) override;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 protected:
  Ptr<Widget> blank() const override { return make<Button>(); }
  void copyFrom(const Widget& other) override;

 private:
  std::string names_[3];
  FramePtr frames_[3];
  bool pressed_ = false, sized_ = false;
};

// A text in a layout.
class Text : public Widget {
 public:
  explicit Text(std::string_view text = {}, TextStyle style = {});
  void setText(std::string_view text);
  const std::string& text() const { return label_->text(); }
  const TextStyle& style() const { return label_->style(); }
  void setStyle(TextStyle style);
  void setFont(std::string_view font);
  void setFontSize(float size);
  void setTextColor(Color color);
  void setOutline(Color color, float width);
  void setArea(Size area);
  void setAlign(Align align, VAlign valign = VAlign::Center);
  // The label inside, to change single letters or to measure the text.
  Label* label() const { return label_; }

 protected:
  Ptr<Widget> blank() const override { return make<Text>(); }
  void copyFrom(const Widget& other) override;

 private:
  void fit() { setSize(label_->size()); }
  Ptr<Label> label_;
};

// A picture that may be stretched to a size.
class Picture : public Widget {
 public:
  explicit Picture(std::string_view picture = {});
  // A missing picture leaves the old one.
  void setPicture(std::string_view picture);
  void setFrame(FramePtr frame);
  const FramePtr& frame() const { return frame_; }
  void setSize(Size size) override;
  void setFlipX(bool flip) { flipX_ = flip; }
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 protected:
  Ptr<Widget> blank() const override { return make<Picture>(); }
  void copyFrom(const Widget& other) override;

 private:
  FramePtr frame_;
  bool sized_ = false, flipX_ = false;
};

// Shows so many percent of its picture, from one side.
class LoadingBar : public Picture {
 public:
  using Picture::Picture;
  // Clamped to 0..100.
  void setPercent(float percent);
  float percent() const { return percent_; }
  void setFromRight(bool fromRight) { fromRight_ = fromRight; }
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 protected:
  Ptr<Widget> blank() const override { return make<LoadingBar>(); }
  void copyFrom(const Widget& other) override;

 private:
  float percent_ = 100;
  bool fromRight_ = false;
};

// A window onto something larger. Its content lies on the inner panel, whose position is its lower-left
// corner in the view: 0 or negative.
class ScrollView : public Widget {
 public:
  enum class Direction { Horizontal, Vertical, Both };

  ScrollView();
  Panel* inner() const { return inner_; }
  Widget* content() override { return inner_; }
  void setDirection(Direction direction) { direction_ = direction; }
  Direction direction() const { return direction_; }
  // Never smaller than the view: 0 makes it as large. The top left of the content keeps its place.
  void setInnerSize(Size size);
  Size innerSize() const { return inner_->size(); }
  void setInnerPosition(Vec2 position);
  Vec2 innerPosition() const { return inner_->position(); }
  void setSize(Size size) override;
  // x from the left, y from the top.
  void jumpToPercent(float x, float y);
  void jumpToPercentHorizontal(float x);
  void setScrollBar(bool shown) { scrollBar_ = shown; }
  void setBounce(bool bounce) { bounce_ = bounce; }
  void setInertia(bool inertia) { inertia_ = inertia; }
  void setClipping(bool clip) { clip_ = clip; }
  void stopScrolling();
  // Glides too fast for anybody to choose something in it.
  bool rushes() const;
  bool lets(Vec2 canvas) const override;
  void visit(Renderer& renderer, const Affine& parent, Color tint) override;

  // Given by the director for every touch that began inside: it takes over once the finger has travelled.
  void follow(TouchPhase phase, const Touch& touch);

 protected:
  Ptr<Widget> blank() const override { return make<ScrollView>(); }
  void copyFrom(const Widget& other) override;
  // Brings sizes and places up to date.
  virtual void layOut() { fit(size()); }
  // Makes the inner panel at least as large as the view, the size set by hand and what is needed.
  void fit(Size view);
  Size needed_;
  Ptr<Panel> inner_;
  Direction direction_ = Direction::Vertical;

 private:
  void glide(float seconds);
  void drawScrollBar(Renderer& renderer, const Affine& transform, Color tint) const;
  Vec2 clamped(Vec2 position) const;
  Vec2 along(Vec2 way) const;
  Size wanted_;
  Vec2 speed_;
  double lastMove_ = 0;
  std::optional<int> dragger_;  // the finger
  bool scrollBar_ = false, bounce_ = false, inertia_ = true, clip_ = true;
};

// Places its items in a row or a column; hidden ones take no room. The inner panel is never smaller than the
// visible items need.
class ListView : public ScrollView {
 public:
  void append(Ptr<Widget> item);
  void insert(Ptr<Widget> item, int index);
  void removeItem(int index);
  int items() const;
  // May be null.
  Widget* item(int index) const;
  Widget* item(std::string_view name) const;
  int indexOf(const Widget* item) const;
  void setGap(float gap) { gap_ = gap; }

  void jumpToStart();
  void jumpToEnd();
  // Puts the item's `anchor` at `place` of the view (both 0..1); an unknown name changes nothing.
  void jumpToItem(std::string_view name, Vec2 place = {0.5f, 0.5f}, Vec2 anchor = {0.5f, 0.5f});

  // At once; done by itself before a frame is drawn and before a jump.
  void layOut() override;

 protected:
  Ptr<Widget> blank() const override { return make<ListView>(); }
  void copyFrom(const Widget& other) override;

 private:
  std::vector<Widget*> rows() const;
  float gap_ = 0;
};

// One line that the player writes. Touching it opens the keyboard; the launcher looks at active() and feeds
// what is typed.
class TextField : public Widget {
 public:
  TextField();
  ~TextField() override;
  void setPlaceholder(std::string_view text);
  void setText(std::string_view text);
  const std::string& text() const { return text_; }
  // In characters.
  void setLimit(int characters) { limit_ = characters; }
  void setStyle(TextStyle style);
  void setSize(Size size) override;
  // The Enter key closed the keyboard. Whoever touches another place or goes back is not done yet.
  std::function<void()> onEnter;
  std::function<void()> onChange;

  void open();
  void close();
  void enter();
  bool isOpen() const { return active() == this; }
  // From the keyboard.
  void typed(std::string_view text);
  void composing(std::string_view text);
  void backspace();
  void touched(TouchPhase phase, const Touch& touch) override;
  void onExit() override { close(); }
  void visit(Renderer& renderer, const Affine& parent, Color tint) override;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;
  // Whose keyboard is open; may be null. A touch that begins anywhere else closes it.
  static TextField* active();

 protected:
  Ptr<Widget> blank() const override { return make<TextField>(); }
  void copyFrom(const Widget& other) override;

 private:
  void refresh();
  std::string text_, placeholder_, composing_;
  TextStyle style_;
  Ptr<Label> label_;
  int limit_ = 0;
};

// A layout file as a tree of widgets. A missing file is named in the log and gives an empty root.
Ptr<Widget> loadLayout(std::string_view file);
// The same in the middle of the canvas, where screens and popups stand.
Ptr<Widget> centredLayout(std::string_view file);
// Looks up the texts that a layout names by key; the game sets it once.
void setLayoutTexts(std::function<std::string(std::string_view)> lookup);

}  // namespace engine
