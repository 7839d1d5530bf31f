#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/Action.h"
#include "engine/Geometry.h"
#include "engine/Input.h"
#include "engine/Ref.h"
#include "engine/Scheduler.h"

namespace engine {

class Renderer;

// "Button", without its namespace.
std::string className(const std::type_info& type);

// Keeps what find() gives in place of a missing node: one for each type and name, until the director shuts
// down.
Node* standIn(const std::type_info& type, std::string_view name, Ptr<Node> (*make)());

// A thing in the scene's tree. A parent owns its children; a node that nobody holds dies at once, and its
// timers, actions and requests with it. Nodes can live without a scene, a window or a running loop.
class Node : public Ref {
 public:
  Node();
  ~Node() override;

  // --- the tree
  void add(Node* child, int z, int tag, std::string_view name = {});
  void add(Node* child, int z);
  void add(Node* child);
  // Gives a new child back: hook_ = add(make<Hook>(), kHookZ).
  template <class T, class... Place>
  T* add(const Ptr<T>& child, Place... place) {
    add(child.get(), place...);
    return child;
  }
  // Clean-up stops the timers and actions of what is removed.
  void remove(Node* child, bool cleanUp = true);
  void removeFromParent(bool cleanUp = true);
  void removeAllChildren();
  Node* parent() const { return parent_; }
  // Whether it is that node or lies anywhere below it.
  bool isIn(const Node* branch) const;
  const std::vector<Ptr<Node>>& children() const { return children_; }
  // The children as they are drawn, from the back to the front.
  std::vector<Ptr<Node>> drawingOrder();

  // Direct children only; may be null.
  Node* child(std::string_view name) const;
  Node* child(int tag) const;
  template <class T>
  T* child(std::string_view name) const {
    return dynamic_cast<T*>(child(name));
  }
  // Whether a node of that name lies anywhere below.
  bool has(std::string_view name) const { return search(name) != nullptr; }
  // Breadth first, direct children before grandchildren. Never null: where a layout lacks the widget, a
  // stand-in takes every call and shows nothing, and the miss is counted.
  template <class T = Node>
  T* find(std::string_view name) const;

  // --- looks
  Vec2 position() const { return position_; }
  virtual void setPosition(Vec2 position);
  void setPosition(float x, float y) { setPosition(Vec2{x, y}); }
  float x() const { return position_.x; }
  float y() const { return position_.y; }
  void setX(float x) { setPosition({x, position_.y}); }
  void setY(float y) { setPosition({position_.x, y}); }

  Vec2 anchor() const { return anchor_; }
  void setAnchor(Vec2 anchor);
  Size size() const { return size_; }
  virtual void setSize(Size size);

  // A negative scale mirrors, children too.
  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }
  void setScale(float scale) { setScale(scale, scale); }
  void setScale(float x, float y);
  void setScaleX(float x) { setScale(x, scaleY_); }
  // Degrees, clockwise.
  float rotation() const { return rotation_; }
  void setRotation(float degrees);

  bool visible() const { return visible_; }
  void setVisible(bool visible) { visible_ = visible; }
  // Opacity and colour hold for the children, too.
  int opacity() const { return opacity_; }
  void setOpacity(int opacity);
  Color color() const { return color_; }
  void setColor(Color color);

  // Children with z below 0 are drawn behind the node's own picture. Equal z keeps the order of adding.
  int z() const { return z_; }
  void setZ(int z);
  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  const std::string& name() const { return name_; }
  void setName(std::string_view name) { name_ = name; }

  // --- space
  Affine toParent() const;
  Affine toCanvas() const;
  Vec2 toCanvas(Vec2 point) const { return toCanvas() * point; }
  Vec2 fromCanvas(Vec2 point) const { return toCanvas().inverse() * point; }
  // The content's box in the parent's space, and on the canvas.
  virtual Rect box() const;
  Rect canvasBox() const;

  // --- time
  Action* run(Ptr<Action> action);
  void stopAction(int tag);
  void stopActions();
  int runningActions() const;
  void schedule(std::string_view key, double interval, Scheduler::Function function,
                int firings = Scheduler::kForever, double delay = 0);
  void once(std::string_view key, double delay, Scheduler::Function function);
  void unschedule(std::string_view key);
  void unscheduleAll();
  bool isScheduled(std::string_view key) const;
  // The node's own switches; set before it enters the scene, they hold afterwards.
  void pauseActions() { actionsPaused_ = true; }
  void resumeActions() { actionsPaused_ = false; }
  void pauseTimers() { timersPaused_ = true; }
  void resumeTimers() { timersPaused_ = false; }
  // Holds the actions and animations of this node and of all that is below it now, whatever their own
  // switches say. Timers go on; held() tells them that the rest waits. A spared node and all below it go on.
  virtual void pauseBranch();
  virtual void resumeBranch();
  bool held() const { return held_; }
  void setSpared(bool spared) { spared_ = spared; }

  // In the running scene. Timers and actions wait for it.
  bool running() const { return running_; }
  // Whether its actions and its timers go on.
  bool acts() const { return running_ && !held_ && !actionsPaused_; }
  bool ticks() const { return running_ && !timersPaused_; }
  // Visible, and all above it too.
  bool shown() const;

  // --- hasty fingers
  // Hears a touch even where it has only just come up (Director::heeds), and so does all below it: for games
  // of skill and for typing, where fast taps are meant.
  void setWakeful(bool wakeful) { wakeful_ = wakeful; }
  // It and all below it take touches for so long without hearing them.
  void ignoreTouches(double seconds);
  bool isWakeful() const;
  bool ignoresTouches() const;

  // --- for subclasses
  virtual void onEnter() {}
  virtual void onExit() {}
  // Draws the node's own content; `transform` leads to the canvas, `tint` has colour and opacity of all
  // above it and its own.
  virtual void draw(Renderer&, const Affine& /*transform*/, Color /*tint*/) {}
  // Draws the node and its children; override for clipping or batches.
  virtual void visit(Renderer& renderer, const Affine& parent, Color tint);
  // Hears touches on the whole canvas, with this node's place in the drawing order.
  void setTouchListener(Ptr<TouchListener> listener) { listener_ = std::move(listener); }
  TouchListener* touchListener() const { return listener_; }
  // Whether a point of the canvas may reach what lies below this node (clipping panels say no outside).
  virtual bool lets(Vec2 /*canvas*/) const { return true; }

 protected:
  // Layers are placed by their lower-left corner but scale about their anchor.
  bool placedByCorner_ = false;
  void visitChildren(Renderer& renderer, const Affine& transform, Color tint, bool behind);
  void sortChildren();

 private:
  friend class ActionManager;
  friend class Director;
  Node* search(std::string_view name) const;
  void enter();
  void exit();
  void cleanUp();

  Node* parent_ = nullptr;
  Actions actions_;  // the manager's
  std::vector<Ptr<Node>> children_;
  std::string name_;
  Ptr<TouchListener> listener_;
  Vec2 position_, anchor_{0.5f, 0.5f};
  Size size_;
  float scaleX_ = 1, scaleY_ = 1, rotation_ = 0;
  Color color_;
  int opacity_ = 255, z_ = 0, tag_ = -1;
  bool visible_ = true, running_ = false, unsorted_ = false;
  bool held_ = false, spared_ = false, actionsPaused_ = false, timersPaused_ = false, wakeful_ = false;
  double hearsFrom_ = 0;  // by the director's seconds
};

template <class T>
T* Node::find(std::string_view name) const {
  if (T* node = dynamic_cast<T*>(search(name))) return node;
  return static_cast<T*>(standIn(typeid(T), name, [] { return Ptr<Node>(make<T>()); }));
}

void dropStandIns();

// Keeps a node and all above it. Whoever calls a node's callback holds this: the callback may remove the
// whole screen around it and still go on.
class HeldBranch {
 public:
  explicit HeldBranch(Node* node) {
    for (; node; node = node->parent()) nodes_.emplace_back(node);
  }

 private:
  std::vector<Ptr<Node>> nodes_;
};

// Counts what the game asks its assets for and they lack, as "Button Button_None": find() does so.
void miss(std::string what);
// All since the last call, each once.
std::vector<std::string> takeMisses();

// A node of the canvas's size that may listen to the back key.
class Layer : public Node {
 public:
  Layer();
  // The back key goes to the topmost visible layer that has its keys on, and to no other.
  void setKeyboardEnabled(bool enabled) { keys_ = enabled; }
  bool keyboardEnabled() const { return keys_; }
  virtual void onBackKey() {}

 private:
  bool keys_ = false;
};

// The root of what is on the screen.
class Scene : public Node {
 public:
  Scene();
  explicit Scene(const Ptr<Node>& content) : Scene() { add(content); }
};

}  // namespace engine
