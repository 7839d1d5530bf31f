// Scroll views and lists.
#include <algorithm>

#include "engine/Director.h"
#include "engine/Widget.h"

namespace engine {

namespace {

constexpr float kTravel = 10;      // points after which a touch is a drag
constexpr float kFriction = 3.5f;  // of the speed a second
constexpr float kSlowest = 10;     // points a second; below it the glide ends
constexpr float kRush = 100;       // nobody chooses what moves faster
constexpr float kPull = 12;        // how fast content that left its range comes back
constexpr double kRest = 0.1;      // seconds; a finger that rested this long lets go without a throw
constexpr float kBarWidth = 6;
constexpr Color kBarColor{0, 0, 0, 90};

Size larger(Size a, Size b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

}  // namespace

// ---------------------------------------------------------------- ScrollView

ScrollView::ScrollView() : inner_(make<Panel>()) {
  setAnchor({0, 0});
  setTouchEnabled(true);
  add(inner_);
}

void ScrollView::fit(Size view) {
  Size inner = larger(larger(wanted_, needed_), view);
  if (view == size() && inner == inner_->size()) return;
  float hiddenAbove = inner_->y() + inner_->size().height - size().height;
  Widget::setSize(view);
  inner_->setSize(inner);
  inner_->setPosition(clamped({inner_->x(), view.height + hiddenAbove - inner.height}));
}

void ScrollView::setSize(Size size) { fit(size); }

void ScrollView::setInnerSize(Size size) {
  wanted_ = size;
  layOut();
}

Vec2 ScrollView::clamped(Vec2 position) const {
  Size inner = inner_->size(), view = size();
  return {std::clamp(position.x, std::min(0.0f, view.width - inner.width), 0.0f),
          std::clamp(position.y, std::min(0.0f, view.height - inner.height), 0.0f)};
}

void ScrollView::setInnerPosition(Vec2 position) {
  layOut();
  stopScrolling();
  inner_->setPosition(clamped(position));
}

void ScrollView::jumpToPercent(float x, float y) {
  layOut();
  Size inner = inner_->size(), view = size();
  setInnerPosition({(view.width - inner.width) * x / 100, (view.height - inner.height) * (1 - y / 100)});
}

void ScrollView::jumpToPercentHorizontal(float x) {
  layOut();
  setInnerPosition({(size().width - inner_->size().width) * x / 100, inner_->y()});
}

bool ScrollView::lets(Vec2 canvas) const { return !clip_ || canvasBox().contains(canvas); }

void ScrollView::visit(Renderer& renderer, const Affine& parent, Color tint) {
  if (!visible()) return;
  layOut();
  if (clip_) renderer.pushClip(canvasBox());
  Widget::visit(renderer, parent, tint);
  if (scrollBar_) drawScrollBar(renderer, parent * toParent(), tint);
  if (clip_) renderer.popClip();
}

void ScrollView::drawScrollBar(Renderer& renderer, const Affine& transform, Color tint) const {
  Size inner = inner_->size(), view = size();
  Vec2 at = inner_->position();
  Color color = kBarColor * Color{255, 255, 255, tint.a};
  if (direction_ != Direction::Horizontal && inner.height > view.height) {
    float part = view.height / inner.height;
    renderer.rectangle(transform, {view.width - kBarWidth, -at.y * part, kBarWidth, view.height * part},
                       color);
  }
  if (direction_ != Direction::Vertical && inner.width > view.width) {
    float part = view.width / inner.width;
    renderer.rectangle(transform, {-at.x * part, 0, view.width * part, kBarWidth}, color);
  }
}

// The part of a way in which this view has something to scroll.
Vec2 ScrollView::along(Vec2 way) const {
  Size inner = inner_->size(), view = size();
  if (direction_ == Direction::Vertical || inner.width <= view.width) way.x = 0;
  if (direction_ == Direction::Horizontal || inner.height <= view.height) way.y = 0;
  return way;
}

void ScrollView::follow(TouchPhase phase, const Touch& touch) {
  const double now = Director::get().seconds();
  if (phase == TouchPhase::Began) {
    stopScrolling();
    lastMove_ = now;
  } else if (phase == TouchPhase::Moved) {
    if (dragger_ != touch.id) {
      if (along(touch.position - touch.start).length() < kTravel) return;
      stopScrolling();  // another finger may have thrown it
      dragger_ = touch.id;
      Director::get().takeOver(touch.id, this);
    }
    Vec2 way = along(fromCanvas(touch.position) - fromCanvas(touch.previous));
    Vec2 to = inner_->position() + way;
    // Past the end the content follows more slowly, or not at all.
    inner_->setPosition(bounce_ && to != clamped(to) ? inner_->position() + way * 0.4f : clamped(to));
    if (now > lastMove_) speed_ = speed_ * 0.4f + way * (0.6f / static_cast<float>(now - lastMove_));
    lastMove_ = now;
  } else if (dragger_.value_or(touch.id) == touch.id) {
    // Also after a tap, which may have stopped what was coming back from beyond its end.
    dragger_.reset();
    if (!inertia_ || now - lastMove_ > kRest) speed_ = {};
    schedule("glide", 0, [this](float seconds) { glide(seconds); });
  }
}

void ScrollView::glide(float seconds) {
  Vec2 to = inner_->position() + speed_ * seconds;
  speed_ = speed_ * std::exp(-kFriction * seconds);
  if (Vec2 end = clamped(to); to != end) {
    speed_ = {};
    to = bounce_ && to.distance(end) > 0.5f ? to + (end - to) * std::min(1.0f, kPull * seconds) : end;
  }
  inner_->setPosition(to);
  if (speed_.length() < kSlowest && to == clamped(to)) stopScrolling();
}

bool ScrollView::rushes() const { return isScheduled("glide") && speed_.length() > kRush; }

void ScrollView::stopScrolling() {
  speed_ = {};
  dragger_.reset();
  unschedule("glide");
}

void ScrollView::copyFrom(const Widget& other) {
  const auto& view = static_cast<const ScrollView&>(other);
  direction_ = view.direction_;
  wanted_ = view.wanted_;
  scrollBar_ = view.scrollBar_;
  bounce_ = view.bounce_;
  inertia_ = view.inertia_;
  clip_ = view.clip_;
  Widget::copyFrom(other);
}

// ---------------------------------------------------------------- ListView

std::vector<Widget*> ListView::rows() const {
  std::vector<Widget*> rows;
  for (const Ptr<Node>& child : inner_->children())
    if (auto* widget = dynamic_cast<Widget*>(child.get())) rows.push_back(widget);
  // Their z holds the order, so that an item can be put between others.
  std::stable_sort(rows.begin(), rows.end(), [](Widget* a, Widget* b) { return a->z() < b->z(); });
  return rows;
}

void ListView::append(Ptr<Widget> item) { insert(std::move(item), items()); }

void ListView::insert(Ptr<Widget> item, int index) {
  if (!item) return;
  std::vector<Widget*> rows = this->rows();
  size_t place = std::clamp<size_t>(index < 0 ? 0 : index, 0, rows.size());
  item->setZ(rows.empty() ? 0 : place < rows.size() ? rows[place]->z() : rows.back()->z());
  for (size_t i = place; i < rows.size(); ++i) rows[i]->setZ(rows[i]->z() + 1);
  inner_->add(std::move(item));
}

void ListView::removeItem(int index) {
  if (Widget* row = item(index)) row->removeFromParent();
}

int ListView::items() const { return static_cast<int>(rows().size()); }

Widget* ListView::item(int index) const {
  std::vector<Widget*> rows = this->rows();
  return index >= 0 && index < static_cast<int>(rows.size()) ? rows[index] : nullptr;
}

Widget* ListView::item(std::string_view name) const { return inner_->child<Widget>(name); }

int ListView::indexOf(const Widget* item) const {
  std::vector<Widget*> rows = this->rows();
  auto found = std::find(rows.begin(), rows.end(), item);
  return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

void ListView::layOut() {
  bool column = direction_ != Direction::Horizontal;
  std::vector<Widget*> rows = this->rows();
  std::erase_if(rows, [](Widget* row) { return !row->visible(); });

  float length = 0;
  for (Widget* row : rows) length += (column ? row->size().height : row->size().width) + gap_;
  if (!rows.empty()) length -= gap_;
  needed_ = column ? Size{0, length} : Size{length, 0};
  fit(size());

  Size inner = inner_->size();
  float along = 0;
  for (Widget* row : rows) {
    Size size = row->size();
    Vec2 corner = column ? Vec2{(inner.width - size.width) / 2, inner.height - along - size.height}
                         : Vec2{along, (inner.height - size.height) / 2};
    row->setPosition({corner.x + row->anchor().x * size.width, corner.y + row->anchor().y * size.height});
    along += (column ? size.height : size.width) + gap_;
  }
}

void ListView::jumpToStart() {
  direction_ == Direction::Horizontal ? jumpToPercentHorizontal(0) : jumpToPercent(0, 0);
}

void ListView::jumpToEnd() {
  direction_ == Direction::Horizontal ? jumpToPercentHorizontal(100) : jumpToPercent(0, 100);
}

void ListView::jumpToItem(std::string_view name, Vec2 place, Vec2 anchor) {
  Widget* row = item(name);
  if (!row) return;
  layOut();
  Vec2 corner = {row->x() - row->anchor().x * row->size().width,
                 row->y() - row->anchor().y * row->size().height};
  setInnerPosition({place.x * size().width - corner.x - anchor.x * row->size().width,
                    place.y * size().height - corner.y - anchor.y * row->size().height});
}

void ListView::copyFrom(const Widget& other) {
  gap_ = static_cast<const ListView&>(other).gap_;
  ScrollView::copyFrom(other);
}

}  // namespace engine
