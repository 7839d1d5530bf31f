/*
 * Keeps the tree of nodes and carries entering, leaving, placement, pausing and drawing through
 * it. Parents own their children, while a child's parent_ is a bare pointer that add(), remove()
 * and the destructor keep in step. State such as running_ and held_ is pushed down the tree,
 * whereas shown() and the touch questions climb it afresh on each call. Actions and timers live
 * with the director's managers, keyed by the node. Callbacks may change the tree, so enter(),
 * exit() and the drawing walk hold the children they visit.
 */
#include "engine/Node.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>

#include "engine/Director.h"

namespace engine {

namespace {

struct StandIns {
  std::map<std::string, Ptr<Node>, std::less<>> nodes;
  std::vector<std::string> misses;
};

// Never deleted, so it can still be used while other statics are destroyed; the nodes in it are
// let go by dropStandIns().
StandIns& standIns() {
  static auto* all = new StandIns;
  return *all;
}

}  // namespace

// "engine::Button" becomes "Button". Without a colon rfind() gives npos, and npos + 1 wraps to 0,
// which keeps the whole name.
std::string className(const std::type_info& type) {
  std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                              std::free);
  std::string name = text ? text.get() : type.name();
  return name.substr(name.rfind(':') + 1);
}

// The miss is noted on every call but the node is made only on the first, so later calls with the
// same type and name share one node and whatever state callers have set on it.
Node* standIn(const std::type_info& type, std::string_view name, Ptr<Node> (*make)()) {
  std::string key = className(type) + " " + std::string(name);
  miss(key);
  Ptr<Node>& node = standIns().nodes[key];
  if (!node) {
    node = make();
    node->setName(name);
  }
  return node;
}

void dropStandIns() {
  // The map is emptied before the nodes die at the end of this function, so a destructor that
  // comes back to standIns() finds a usable map.
  auto nodes = std::move(standIns().nodes);
  standIns().nodes.clear();
}

// A linear search keeps each text once and in order of first appearance.
void miss(std::string what) {
  std::vector<std::string>& misses = standIns().misses;
  if (std::find(misses.begin(), misses.end(), what) == misses.end()) misses.push_back(std::move(what));
}

std::vector<std::string> takeMisses() { return std::exchange(standIns().misses, {}); }

Node::Node() = default;

Node::~Node() {
  // Somebody else may still hold a child, which would otherwise keep a pointer to a dead parent.
  for (const Ptr<Node>& child : children_) child->parent_ = nullptr;
}

// --- the tree

void Node::add(Node* child, int z, int tag, std::string_view name) {
  if (!child) return;
  child->tag_ = tag;
  child->name_ = name;
  add(child, z);
}

void Node::add(Node* child, int z) {
  if (!child) return;
  child->z_ = z;
  add(child);
}

// Moving a child from another parent does not clean it up, so its timers and actions survive the
// move. If both parents are running, it still gets onExit() and then onEnter().
void Node::add(Node* child) {
  if (!child || child == this) return;
  // The old parent may own the last reference, and removal would destroy the child before it is
  // added here.
  Ptr<Node> held(child);
  if (child->parent_) child->parent_->remove(child, false);
  child->parent_ = this;
  // Comparing with the last child is enough: as long as the list was in order, only a smaller z
  // than the last one breaks it. Sorting waits for the next drawing.
  if (!children_.empty() && children_.back()->z_ > child->z_) unsorted_ = true;
  children_.push_back(child);
  if (running_) child->enter();
}

void Node::remove(Node* child, bool cleanUp) {
  if (!child || child->parent_ != this) return;
  Ptr<Node> held(child);
  // The child leaves while parent_ is still set, so onExit() can still look up the tree.
  if (child->running_) child->exit();
  if (cleanUp) child->cleanUp();
  auto at = std::find(children_.begin(), children_.end(), child);
  if (at == children_.end()) return;  // onExit() has removed it
  child->parent_ = nullptr;
  children_.erase(at);
}

void Node::removeFromParent(bool cleanUp) {
  if (parent_) parent_->remove(this, cleanUp);
}

bool Node::isIn(const Node* branch) const {
  const Node* node = this;
  while (node && node != branch) node = node->parent_;
  return node != nullptr;
}

void Node::removeAllChildren() {
  // remove() erases from children_, so the loop walks a copy.
  for (const Ptr<Node>& child : std::vector(children_)) remove(child);
}

// Goes through the whole branch, because descendants have timers and actions under their own keys.
void Node::cleanUp() {
  stopActions();
  unscheduleAll();
  for (const Ptr<Node>& child : children_) child->cleanUp();
}

Node* Node::child(std::string_view name) const {
  for (const Ptr<Node>& child : children_)
    if (child->name_ == name) return child;
  return nullptr;
}

Node* Node::child(int tag) const {
  for (const Ptr<Node>& child : children_)
    if (child->tag_ == tag) return child;
  return nullptr;
}

// The growing vector serves as the queue. Names are compared as children are met, so a nearer node
// wins over a deeper one, and this node's own name is not tested.
Node* Node::search(std::string_view name) const {
  std::vector<const Node*> nodes{this};
  for (size_t i = 0; i < nodes.size(); ++i)
    for (const Ptr<Node>& child : nodes[i]->children_) {
      if (child->name_ == name) return child;
      if (!child->children_.empty()) nodes.push_back(child);
    }
  return nullptr;
}

// running_ is set before onEnter(), so a child added inside that callback enters through add();
// the loop then meets it again and its own running_ check returns at once.
void Node::enter() {
  if (running_) return;
  Ptr<Node> held(this);
  running_ = true;
  onEnter();
  // An earlier callback may have removed a sibling or taken this node out of the scene, so both
  // are checked before each child.
  for (const Ptr<Node>& child : std::vector(children_))
    if (running_ && child->parent_ == this) child->enter();
}

void Node::exit() {
  if (!running_) return;
  // Cleared first, so a nested exit() returns at once and a child added by a callback is not
  // entered. Children leave before their parent's onExit().
  running_ = false;
  for (const Ptr<Node>& child : std::vector(children_)) child->exit();
  onExit();
}

void Node::sortChildren() {
  // The flag is cleared as it is read, so an ordered list costs nothing. The stable sort keeps
  // equal z in the order of adding.
  if (!std::exchange(unsorted_, false)) return;
  std::stable_sort(children_.begin(), children_.end(),
                   [](const Ptr<Node>& a, const Ptr<Node>& b) { return a->z_ < b->z_; });
}

std::vector<Ptr<Node>> Node::drawingOrder() {
  sortChildren();
  return children_;
}

// --- looks

void Node::setPosition(Vec2 position) { position_ = position; }
void Node::setAnchor(Vec2 anchor) { anchor_ = anchor; }
void Node::setSize(Size size) { size_ = size; }

void Node::setScale(float x, float y) {
  scaleX_ = x;
  scaleY_ = y;
}

void Node::setRotation(float degrees) { rotation_ = degrees; }
void Node::setOpacity(int opacity) { opacity_ = std::clamp(opacity, 0, 255); }
void Node::setColor(Color color) { color_ = color; }

void Node::setZ(int z) {
  if (z_ == z) return;
  z_ = z;
  if (parent_) parent_->unsorted_ = true;
}

// --- space

Affine Node::toParent() const {
  // The anchor is a fraction of the size. With size 100 x 40, anchor 0.5, 0.5, scale 1 and no
  // rotation, the origin moves by -50, -20, which puts the centre on position_. With
  // placedByCorner_ the pivot is added back: at scale 1 the corner lies on position_, and at scale
  // 2 the x shift is -100 + 50 = -50, so the content grows about its centre.
  Vec2 pivot{anchor_.x * size_.width, anchor_.y * size_.height};
  Affine t = Affine::placing(position_, rotation_, {scaleX_, scaleY_});
  t.tx -= t.a * pivot.x + t.c * pivot.y;
  t.ty -= t.b * pivot.x + t.d * pivot.y;
  if (placedByCorner_) {
    t.tx += pivot.x;
    t.ty += pivot.y;
  }
  return t;
}

Affine Node::toCanvas() const { return parent_ ? parent_->toCanvas() * toParent() : toParent(); }
Rect Node::box() const { return toParent() * Rect{0, 0, size_.width, size_.height}; }
Rect Node::canvasBox() const { return toCanvas() * Rect{0, 0, size_.width, size_.height}; }

// --- time

Action* Node::run(Ptr<Action> action) {
  // Taken before the move, after which action can no longer be relied on to hold the pointer.
  Action* raw = action;
  Director::get().actions().run(this, std::move(action));
  return raw;
}

void Node::stopAction(int tag) { Director::get().actions().stop(this, tag); }
void Node::stopActions() { Director::get().actions().stopAll(this); }
int Node::runningActions() const { return Director::get().actions().running(this); }

void Node::schedule(std::string_view key, double interval, Scheduler::Function function, int firings,
                    double delay) {
  Director::get().scheduler().schedule(this, key, interval, std::move(function), firings, delay);
}

void Node::once(std::string_view key, double delay, Scheduler::Function function) {
  Director::get().scheduler().once(this, key, delay, std::move(function));
}

void Node::unschedule(std::string_view key) { Director::get().scheduler().stop(this, key); }
void Node::unscheduleAll() { Director::get().scheduler().stopAll(this); }
bool Node::isScheduled(std::string_view key) const { return Director::get().scheduler().runs(this, key); }

void Node::pauseBranch() {
  // Returning here leaves the children alone too, so the whole branch below a spared node goes on.
  if (spared_) return;
  held_ = true;
  for (const Ptr<Node>& child : children_) child->pauseBranch();
}

// Clears the hold without asking spared_, so a node spared after the pause is released as well.
// The node's own action and timer switches stay as they were.
void Node::resumeBranch() {
  held_ = false;
  for (const Ptr<Node>& child : children_) child->resumeBranch();
}

bool Node::shown() const {
  for (const Node* node = this; node; node = node->parent_)
    if (!node->visible_) return false;
  return true;
}

// --- hasty fingers

void Node::ignoreTouches(double seconds) { hearsFrom_ = Director::get().seconds() + seconds; }

bool Node::isWakeful() const {
  for (const Node* node = this; node; node = node->parent_)
    if (node->wakeful_) return true;
  return false;
}

// Each ancestor has its own deadline, and one that has not yet passed is enough.
bool Node::ignoresTouches() const {
  for (const Node* node = this; node; node = node->parent_)
    if (node->hearsFrom_ > Director::get().seconds()) return true;
  return false;
}

// --- drawing

void Node::visit(Renderer& renderer, const Affine& parent, Color tint) {
  if (!visible_) return;
  Affine transform = parent * toParent();
  // Colour and opacity multiply down the tree through tint, so a half-transparent parent dims its
  // whole branch.
  Color own = tint * Color{color_.r, color_.g, color_.b, static_cast<uint8_t>(opacity_)};
  sortChildren();
  // Children with negative z come first, then the node's own picture, then the rest, since later
  // drawing covers earlier.
  visitChildren(renderer, transform, own, true);
  draw(renderer, transform, own);
  visitChildren(renderer, transform, own, false);
}

void Node::visitChildren(Renderer& renderer, const Affine& transform, Color tint, bool behind) {
  // By index and held: some draw() rebuilds what hangs on its node.
  for (size_t i = 0; i < children_.size(); ++i) {
    if ((children_[i]->z_ < 0) != behind) continue;
    Ptr<Node> child = children_[i];
    child->visit(renderer, transform, tint);
  }
}

Layer::Layer() {
  placedByCorner_ = true;
  setSize(kCanvas);
}

Scene::Scene() {
  placedByCorner_ = true;
  setSize(kCanvas);
}

}  // namespace engine
