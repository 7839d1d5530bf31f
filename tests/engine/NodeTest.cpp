#include "engine/Widget.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class NodeTest : public Stage {};

Ptr<Node> named(std::string_view name) {
  auto node = make<Node>();
  node->setName(name);
  return node;
}

TEST_F(NodeTest, FindLooksAtDirectChildrenBeforeGrandchildren) {
  auto first = named("First"), second = named("Second");
  auto deep = named("Text"), near = named("Text");
  first->add(deep);
  scene->add(first);
  scene->add(second);
  scene->add(near);
  // The deeper "Text" hangs on an earlier child, so a plain depth-first search would meet it
  // first.
  EXPECT_EQ(scene->find("Text"), near.get());
  EXPECT_EQ(first->find("Text"), deep.get());
  EXPECT_EQ(scene->child("Text"), near.get());
  near->setName("Renamed");
  // With the near one renamed, find goes down a level, while child stays with the direct children.
  EXPECT_EQ(scene->find("Text"), deep.get());
  EXPECT_EQ(scene->child("Text"), nullptr);
  EXPECT_TRUE(scene->has("Text"));
  EXPECT_FALSE(second->has("Text"));
}

TEST_F(NodeTest, AMissingWidgetGivesAStandInAndIsCounted) {
  // Misses are gathered outside the test, so those left from before are emptied first.
  takeMisses();
  auto* button = scene->find<Button>("Button_None");
  ASSERT_NE(button, nullptr);
  button->setPosition(5, 5);
  button->onTouch([](Widget*, TouchPhase) {});
  button->setEnabled(false);
  button->add(make<Node>());
  EXPECT_FALSE(button->running());
  EXPECT_EQ(scene->find<Button>("Button_None"), button);
  EXPECT_FALSE(scene->has("Button_None"));
  EXPECT_NE(static_cast<Node*>(scene->find<Text>("Button_None")), button);
  EXPECT_EQ(takeMisses(), (std::vector<std::string>{"Button Button_None", "Text Button_None"}));
  EXPECT_TRUE(takeMisses().empty());
}

TEST_F(NodeTest, ChildrenAreDrawnByZThenAsTheyWereAdded) {
  struct Drawn : Node {
    Drawn(std::string* log, char name) : log_(log), name_(name) {}
    void draw(Renderer&, const Affine&, Color) override { *log_ += name_; }
    std::string* log_;
    char name_;
  };
  std::string log;
  auto parent = put<Drawn>(&log, 'p');
  std::map<char, Ptr<Node>> nodes;
  for (auto [name, z] : {std::pair{'a', 1}, {'b', 0}, {'c', -1}, {'d', 1}, {'e', 0}, {'f', -2}})
    parent->add(nodes[name] = make<Drawn>(&log, name), z);
  frames(1);
  // Children below zero come before their parent: f at -2, c at -1, then p, then b and e at 0, a
  // and d at 1.
  EXPECT_EQ(log, "fcpbead");
  nodes['a']->setZ(-1);
  nodes['b']->setZ(5);
  log.clear();
  frames(1);
  // A node given a new z goes behind those already there: a now follows c at -1, although it was
  // added first.
  EXPECT_EQ(log, "fcapedb");
}

TEST_F(NodeTest, PointsGoToTheCanvasAndBack) {
  auto parent = put();
  parent->setPosition(100, 100);
  parent->setScale(-2, 1);
  auto node = make<Node>();
  node->setSize({40, 20});
  node->setAnchor({0, 0.5f});
  node->setPosition(10, 0);
  parent->add(node);
  // Local x runs from 10 to 50; the parent turns that into 100 - 20 = 80 down to 100 - 100 = 0.
  // The anchor at half height spreads y from 90 to 110.
  EXPECT_EQ(node->canvasBox(), (Rect{0, 90, 80, 20})) << "a negative scale mirrors children, too";
  node->setRotation(90);  // clockwise: to the right becomes down
  // The point lies 40 to the right of the anchor; turned, it is 40 below it, at (10, -40) in the
  // parent, hence 100 - 2 * 10 = 80 and 100 - 40 = 60.
  Vec2 tip = node->toCanvas({40, 10});
  EXPECT_NEAR(tip.x, 80, 1e-3);
  EXPECT_NEAR(tip.y, 60, 1e-3);
  Vec2 back = node->fromCanvas(tip);
  EXPECT_NEAR(back.x, 40, 1e-3);
  EXPECT_NEAR(back.y, 10, 1e-3);
}

TEST_F(NodeTest, LayersLieAtTheirCornerAndGrowFromTheirAnchor) {
  auto layer = put<Layer>();
  EXPECT_EQ(layer->canvasBox(), (Rect{0, 0, 1136, 640}));
  layer->setScale(2);
  // Scaling leaves the middle where it is, even though the layer's position names its corner.
  EXPECT_EQ(layer->toCanvas(kCentre), kCentre);
  layer->setAnchor({0, 0});
  layer->setPosition(10, 20);
  EXPECT_EQ(layer->toCanvas({0, 0}), (Vec2{10, 20}));
}

TEST_F(NodeTest, OpacityAndColourReachTheChildren) {
  struct Tinted : Node {
    void draw(Renderer&, const Affine&, Color tint) override { seen = tint; }
    Color seen;
  };
  auto parent = put<Tinted>(), child = make<Tinted>();
  parent->add(child);
  parent->setOpacity(51);
  parent->setColor({255, 0, 255});
  child->setOpacity(100);
  frames(1);
  // The parent's opacity is 51 / 255 = 0.2, and 0.2 * 100 = 20.
  EXPECT_EQ(child->seen, (Color{255, 0, 255, 20}));
}

TEST_F(NodeTest, HiddenNodesLiveOn) {
  auto node = put();
  int runs = 0;
  node->setVisible(false);
  node->schedule("x", 0, [&](float) { ++runs; });
  node->run(forever(call([&] { ++runs; })));
  frames(3);
  // Three frames with one run each of the timer and the action; an action without length must not
  // repeat endlessly within a frame.
  EXPECT_EQ(runs, 6);
}

TEST_F(NodeTest, ADrawingNodeMayRebuildWhatHangsOnIt) {
  struct Dots : Node {
    void draw(Renderer&, const Affine&, Color) override {
      // The children are replaced while the tree is being drawn, so the walk over it has to bear
      // that. Clearing first keeps the number at three after any frame.
      removeAllChildren();
      for (int i = 0; i < 3; ++i) add(make<Node>());
    }
  };
  auto dots = put<Dots>();
  frames(3);
  EXPECT_EQ(dots->children().size(), 3u);
}

}  // namespace
