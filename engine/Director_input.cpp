#include "engine/Director_input.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float kFingertip = 64;  // canvas points
constexpr float kStill = 8;       // by how much a resting finger moves
constexpr double kHaste = 0.4;    // seconds between two taps of an impatient finger

// A drawn button that is smaller than a fingertip is touched around its picture, too. One without a picture
// is a touch area, and as large as it says.
Rect touchBox(const Node& node, const Affine& toCanvas) {
  const Size size = node.size();
  const auto* button = dynamic_cast<const Button*>(&node);
  if (!button || button->picture(Button::State::Normal).empty()) return {0, 0, size.width, size.height};
  auto missing = [](float length, float zoom) { return std::max(0.0f, (kFingertip / zoom - length) / 2); };
  const float x = missing(size.width, std::hypot(toCanvas.a, toCanvas.b));
  const float y = missing(size.height, std::hypot(toCanvas.c, toCanvas.d));
  return {-x, -y, size.width + 2 * x, size.height + 2 * y};
}

bool inside(const Node& node, const Affine& toCanvas, Vec2 canvas) {
  // What is flattened to a line can't be touched.
  if (toCanvas.a * toCanvas.d == toCanvas.b * toCanvas.c) return false;
  return touchBox(node, toCanvas).contains(toCanvas.inverse() * canvas);
}

// The first shown node, from the front to the back, for which `wanted` holds; may be null. `enters` says
// whether to look below a node.
template <class Enters, class Wanted>
Node* frontToBack(Node& node, const Affine& parent, const Enters& enters, const Wanted& wanted) {
  if (!node.visible()) return nullptr;
  Affine transform = parent * node.toParent();
  std::vector<Ptr<Node>> children;
  if (enters(node)) children = node.drawingOrder();
  auto at = children.rbegin();
  for (; at != children.rend() && (*at)->z() >= 0; ++at)
    if (Node* found = frontToBack(**at, transform, enters, wanted)) return found;
  if (wanted(node, transform)) return &node;
  for (; at != children.rend(); ++at)
    if (Node* found = frontToBack(**at, transform, enters, wanted)) return found;
  return nullptr;
}

// The widget that a touch would go to at this node, if it is one.
Widget* taker(Node& node, const Affine& toCanvas, Vec2 canvas) {
  auto* widget = dynamic_cast<Widget*>(&node);
  return widget && widget->takesTouches() && inside(node, toCanvas, canvas) ? widget : nullptr;
}

// The foremost node for which `hears(node, toCanvas)` holds, of those that the point reaches; may be null.
template <class Hears>
Node* foremost(Scene* scene, Vec2 canvas, const Hears& hears) {
  const auto reached = [&](Node& node) { return node.lets(canvas); };
  return scene ? frontToBack(*scene, {}, reached, hears) : nullptr;
}

// Who is the first to hear of a touch there, a widget or the listener of a layer.
Node* hearerAt(Scene* scene, Vec2 canvas) {
  return foremost(scene, canvas, [&](Node& node, const Affine& toCanvas) {
    return node.touchListener() || taker(node, toCanvas, canvas);
  });
}

void tell(Widget* widget, TouchPhase phase, const Touch& touch) {
  if (!widget || !widget->running()) return;
  HeldBranch held(widget);
  widget->touched(phase, touch);
}

void tell(const Director::Input::Heard& heard, void (TouchListener::*what)(const Touch&),
          const Touch& touch) {
  Node* node = heard.node.get();
  if (!node || !node->running()) return;
  HeldBranch held(node);
  (heard.listener.get()->*what)(touch);
}

// One place for each step, as if the reports had come evenly while the frame lasted.
std::vector<Vec2> evenly(Vec2 from, const std::vector<Vec2>& reports, int steps) {
  std::vector<Vec2> places;
  for (int step = 1; step <= steps; ++step) {
    const size_t come = reports.size() * step / steps, rest = reports.size() * step % steps;
    const Vec2 last = come == 0 ? from : reports[come - 1];
    const float part = static_cast<float>(rest) / static_cast<float>(steps);
    places.push_back(rest == 0 ? last : last + (reports[come] - last) * part);
  }
  return places;
}

}  // namespace

bool isOn(const Widget& widget, const Touch& touch) {
  if (!widget.running() || !widget.shown()) return false;
  // A button shrinks under the finger, which may stay at its rim.
  if (touch.start.distance(touch.position) <= kStill) return true;
  if (!inside(widget, widget.toCanvas(), touch.position)) return false;
  for (const Node* node = widget.parent(); node; node = node->parent())
    if (!node->lets(touch.position)) return false;
  return true;
}

Widget* Director::widgetAt(Vec2 position) const {
  return static_cast<Widget*>(foremost(scene_, position, [&](Node& node, const Affine& toCanvas) {
    return taker(node, toCanvas, position) != nullptr;
  }));
}

bool Director::heeds(Vec2 position) const {
  Node* hearer = hearerAt(scene_, position);
  if (!hearer) return true;
  if (hearer->ignoresTouches()) return false;
  const Input::Tap& last = input_->lastTap;
  if (seconds() - last.seconds >= kHaste || hearer->isWakeful()) return true;
  const auto away = [&](const Input::Spot& spot) { return spot.place.distance(position); };
  const Input::Spot& first = last.ground.front();
  return away(first) > kFingertip / 2 || first.hearer.get() == hearer ||
         std::ranges::min_element(last.ground, {}, away)->hearer.get() == hearer;
}

void Director::touchBegan(int id, Vec2 position, uint32_t millis) {
  touchCancelled(id);
  Ptr<Scene> scene = scene_;
  if (!scene || !heeds(position)) return;
  Input::Finger finger;
  finger.touch = {id, position, position, position};
  finger.began = millis;
  // The next tap of the same finger comes down a little beside this one.
  constexpr Vec2 kBeside[] = {{0, 0}, {-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
  for (const Vec2 side : kBeside) {
    const Vec2 spot = position + side * (kFingertip / 2);
    finger.ground.push_back({spot, hearerAt(scene, spot)});
  }
  const Touch touch = finger.touch;

  // Two buttons at once would act on one state, so the first finger's shuts out all others. A button that has
  // gone lets go of its finger: it may come back there with another offer.
  const Ptr<Widget> meant = widgetAt(position);
  bool busy = false;
  for (const auto& [other, holding] : std::map(input_->fingers)) {
    const Ptr<Widget> held = holding.widget.get();
    if (!held || !held->hasHandler()) continue;
    const bool shown = held->running() && held->shown(), drummed = held == meant && held->drummed();
    if (shown && !drummed)
      busy = true;
    else
      finish(other, shown ? TouchPhase::Ended : TouchPhase::Cancelled);
  }

  // Listeners answer at once whether they claim the touch; the widget is told afterwards, when the finger is
  // known, because its handler may do anything to the scene.
  Ptr<Widget> widget;
  foremost(scene, position, [&](Node& node, const Affine& toCanvas) {
    if (Ptr<TouchListener> listener = node.touchListener(); listener && listener->onBegan(touch)) {
      finger.listeners.push_back({&node, listener});
      if (listener->swallows) return true;
    }
    widget = taker(node, toCanvas, position);
    return widget.get() != nullptr;
  });
  if (busy) widget = nullptr;

  TextField* field = TextField::active();
  if (field && field != widget) field->close();

  finger.widget = widget;
  ScrollView* rushing = nullptr;
  for (Node* node = widget; node; node = node->parent())
    if (auto* view = dynamic_cast<ScrollView*>(node); view && view->takesTouches()) {
      finger.views.push_back(view);
      if (view->rushes()) finger.widget = widget = rushing = view;
    }
  std::vector<Weak<ScrollView>> views = finger.views;
  input_->fingers[id] = std::move(finger);

  // Whoever taps on what rushes past wants to stop it.
  if (rushing) takeOver(id, rushing);
  for (const Weak<ScrollView>& view : views)
    if (Ptr<ScrollView> held = view.get()) held->follow(TouchPhase::Began, touch);
  tell(widget, TouchPhase::Began, touch);
}

void Director::touchMoved(int id, Vec2 position) {
  auto at = input_->fingers.find(id);
  if (at != input_->fingers.end()) at->second.way.push_back(position);
}

void Director::spreadMoves(int steps) {
  for (auto& [id, finger] : input_->fingers)
    if (!finger.way.empty()) finger.way = evenly(finger.touch.position, finger.way, steps);
}

void Director::moveFingers() {
  std::vector<std::pair<int, Vec2>> moves;
  for (auto& [id, finger] : input_->fingers) {
    if (finger.way.empty()) continue;
    moves.emplace_back(id, finger.way.front());
    finger.way.erase(finger.way.begin());
  }
  for (auto [id, position] : moves) move(id, position);
}

void Director::move(int id, Vec2 position) {
  auto at = input_->fingers.find(id);
  if (at == input_->fingers.end()) return;
  Touch& known = at->second.touch;
  if (known.position == position) return;
  known.previous = known.position;
  known.position = position;
  const Touch touch = known;

  for (const Input::Heard& heard : std::vector(at->second.listeners))
    tell(heard, &TouchListener::onMoved, touch);

  auto finger = [&] {
    auto found = input_->fingers.find(id);
    return found == input_->fingers.end() ? nullptr : &found->second;
  };
  if (!finger()) return;
  for (const Weak<ScrollView>& view : std::vector(finger()->views)) {
    Ptr<ScrollView> held = view.get();
    if (!held || !held->running()) continue;
    held->follow(TouchPhase::Moved, touch);
    // It may have taken the touch over from the views around it.
    if (!finger()) return;
    if (finger()->views.size() == 1) break;
  }
  tell(finger()->widget.get(), TouchPhase::Moved, touch);
}

void Director::touchEnded(int id, Vec2 position, uint32_t millis) {
  move(id, position);
  auto at = input_->fingers.find(id);
  if (at == input_->fingers.end()) return;
  at->second.touch.held = std::max(static_cast<int32_t>(millis - at->second.began), 0);
  finish(id, TouchPhase::Ended);
}

void Director::touchCancelled(int id) { finish(id, TouchPhase::Cancelled); }

void Director::finish(int id, TouchPhase phase) {
  auto at = input_->fingers.find(id);
  if (at == input_->fingers.end()) return;
  Input::Finger finger = std::move(at->second);
  input_->fingers.erase(at);
  const Touch& touch = finger.touch;
  if (phase == TouchPhase::Ended && touch.start.distance(touch.position) <= kFingertip / 2)
    input_->lastTap = {seconds(), std::move(finger.ground)};

  // Decided before anybody hears of it: a listener may change the scene.
  Ptr<Widget> widget = finger.widget.get();
  const bool released = phase == TouchPhase::Ended && widget && isOn(*widget, touch);

  auto what = phase == TouchPhase::Ended ? &TouchListener::onEnded : &TouchListener::onCancelled;
  for (const Input::Heard& heard : finger.listeners) tell(heard, what, touch);
  for (const Weak<ScrollView>& view : finger.views)
    if (Ptr<ScrollView> held = view.get(); held && held->running()) held->follow(phase, touch);
  tell(widget, released ? TouchPhase::Ended : TouchPhase::Cancelled, touch);
}

void Director::takeOver(int id, Node* by) {
  auto at = input_->fingers.find(id);
  if (at == input_->fingers.end()) return;
  Input::Finger& finger = at->second;
  const Touch touch = finger.touch;

  Ptr<Widget> widget = finger.widget.get();
  if (widget == by) widget = nullptr;
  if (widget) finger.widget = {};
  std::vector<Ptr<ScrollView>> others;
  for (const Weak<ScrollView>& view : finger.views)
    if (Ptr<ScrollView> held = view.get(); held && held != by) others.push_back(held);
  std::erase_if(finger.views, [by](const Weak<ScrollView>& view) { return view.get() != by; });
  // A tap on what has begun to scroll is none.
  std::vector<Input::Heard> taps;
  std::erase_if(finger.listeners, [&](const Input::Heard& heard) {
    const Node* node = heard.node.get();
    const bool below = node && node->isIn(by);
    if (below) taps.push_back(heard);
    return below;
  });

  for (const Ptr<ScrollView>& view : others) view->follow(TouchPhase::Cancelled, touch);
  for (const Input::Heard& heard : taps) tell(heard, &TouchListener::onCancelled, touch);
  tell(widget, TouchPhase::Cancelled, touch);
}

Layer* Director::frontLayer() const {
  const auto everywhere = [](Node&) { return true; };
  const auto listens = [](Node& node, const Affine&) {
    auto* layer = dynamic_cast<Layer*>(&node);
    return layer && layer->keyboardEnabled();
  };
  return scene_ ? static_cast<Layer*>(frontToBack(*scene_, {}, everywhere, listens)) : nullptr;
}

void Director::backPressed() { input_->backLayer = frontLayer(); }

void Director::backReleased() {
  Ptr<Layer> layer = std::exchange(input_->backLayer, {}).get();
  HeldBranch held(layer);
  if (layer && layer->running() && layer->shown() && layer->keyboardEnabled()) layer->onBackKey();
}

}  // namespace engine
