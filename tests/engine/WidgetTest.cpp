/*
 * Builds widgets by hand and from layout files, touches them through a driver and compares the
 * sizes, positions, touch phases and warnings that result. The fixture runs an empty scene, and
 * put() hangs a widget into its tree, which holds it from then on, so the tests work with plain
 * pointers. Touch handlers write one letter per phase into a string, which makes the course of a
 * touch easy to compare. Pictures and layouts are written into the driver's scratch directory
 * before they are loaded. Warnings pile up in one common place until takeWarnings() fetches them,
 * so the fixture's constructor empties it first.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Widget.h"
#include "tests/engine/Picture.h"

using namespace engine;

namespace {

// An empty scene on the canvas, with a driver to touch what a test puts there.
class WidgetTest : public testing::Test {
 protected:
  WidgetTest() : scene(make<Scene>()) {
    Director::get().run(scene);
    Fonts::alias("ui", "Common/Fonts/NanumGothicBold.ttf");
    // Drops what the setup itself may have warned of, or tests that compare the whole list would
    // find more than their own.
    takeWarnings();
  }

  // Without a parent the widget goes into the scene. The size is always set by hand, so a button's
  // picture doesn't decide it here.
  template <class T>
  T* put(Ptr<T> widget, Vec2 position, Size size = {100, 60}, Node* parent = nullptr) {
    widget->setSize(size);
    widget->setPosition(position);
    (parent ? parent : scene.get())->add(widget);
    return widget;
  }

  // A picture file of that size.
  std::string picture(const std::string& name, int width, int height) {
    std::string path = driver.scratch() + "/" + name;
    putPicture(path, {kWhite}, width, height);
    return path;
  }

  std::string layoutFile(const std::string& json) {
    // The name is the same each time, so a second layout replaces the first, and a layout can
    // refer to itself as "layout.csb".
    std::string path = driver.scratch() + "/layout.csb";
    Files::write(path, json);
    return path;
  }

  // Notes every phase as a letter.
  TouchHandler noteIn(std::string& phases) {
    // The phase's number picks the letter, so the letters must stand in the order of the enum's
    // values, 0 to 3. The string is caught by reference and must live as long as touches can reach
    // the widget.
    return [&phases](Widget*, TouchPhase phase) { phases += "BMEC"[static_cast<int>(phase)]; };
  }

  // Stands before the scene because members are built in this order: the driver is there when the
  // scene is made, and outlives it.
  Driver driver;
  Ptr<Scene> scene;
};

// Both buttons lie on the same spot, and the one added later is on top. A tap is a press and a
// release without a move, hence "BE".
TEST_F(WidgetTest, ATouchGoesToTheTopmostWidgetThatTakesOne) {
  std::string below, above;
  Button* under = put(make<Button>(), kCentre);
  Button* over = put(make<Button>(), kCentre);
  under->onTouch(noteIn(below));
  over->onTouch(noteIn(above));

  driver.tapAt(kCentre);
  EXPECT_EQ(above, "BE");
  EXPECT_EQ(below, "");

  over->setEnabled(false);
  driver.step(0.5);  // or it would still be meant for the other one
  driver.tapAt(kCentre);
  EXPECT_EQ(above, "BE");
  EXPECT_EQ(below, "BE") << "a disabled widget lets the touch through";

  driver.press(kCentre);
  driver.moveTo({kCentre.x + 300, kCentre.y});
  driver.release();
  // Only the last letter is compared, since the move may have left letters of its own.
  EXPECT_EQ(below.back(), 'C') << "released outside";

  // Disabled under the finger: its look is restored, its deed isn't done.
  below.clear();
  driver.press(kCentre);
  under->setEnabled(false);
  driver.release();
  EXPECT_EQ(below, "BC");
}

// At half scale the 40 by 80 picture covers 20 by 40, so its edges are 10 and 20 from the centre.
// Still, taps 30 away must hit in both directions and taps 34 away must miss. The button without a
// picture gets no such help: 30 and 34 upwards lie within its 40, while both sideways taps are
// beyond its 20. So each ends with two taps, for different reasons.
TEST_F(WidgetTest, ASmallPictureIsTouchedAsFarAsAFingertipGoes) {
  std::string drawn, area;
  Button* cross = put(make<Button>(picture("cross.png", 40, 80)), kCentre, {40, 80});
  cross->onTouch(noteIn(drawn));
  cross->setScale(0.5f);
  put(make<Button>(), {200, 200}, {40, 80})->onTouch(noteIn(area));
  for (Vec2 away : {Vec2{30, 0}, Vec2{0, 30}, Vec2{34, 0}, Vec2{0, 34}}) {
    driver.tapAt(kCentre + away);
    driver.tapAt(Vec2{200, 200} + away);
  }
  EXPECT_EQ(drawn, "BEBE");
  EXPECT_EQ(area, "BEBE") << "a touch area without a picture is as large as it says";
}

// The handler throws itself away while it runs. Its own copy of a string, long enough to need
// memory from the heap, is read afterwards: if the closure had died too early, the count would be
// wrong or the read would fail. The release that follows finds no widget any more, so a whole tap
// makes one call.
TEST_F(WidgetTest, AHandlerMayReplaceItselfAndRemoveItsWidget) {
  Button* button = put(make<Button>(), kCentre);
  int calls = 0;
  std::string held(100, 'x');
  button->onTouch([&, held](Widget* widget, TouchPhase) {
    widget->onTouch(nullptr);
    widget->removeFromParent();
    calls += held.size() == 100 ? 1 : 100;
  });
  driver.tapAt(kCentre);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(scene->children().empty());
}

TEST_F(WidgetTest, ButtonPicturesAreReadBackAndExchanged) {
  std::string normal = picture("normal.png", 80, 40), off = picture("off.png", 80, 40);
  Button button(normal, normal, off);
  EXPECT_EQ(button.size(), (Size{80, 40}));
  // Two exchanges cancel out: after the first the normal state shows the other picture, after the
  // second its own again. This works only if the name read from a button can be given back to it.
  for (int i = 0; i < 2; ++i) {
    std::string was = button.picture(Button::State::Normal);
    button.setPicture(Button::State::Normal, button.picture(Button::State::Disabled));
    button.setPicture(Button::State::Disabled, was);
  }
  EXPECT_EQ(button.picture(Button::State::Normal), normal);
  button.setPicture(Button::State::Normal, "nowhere.png");
  EXPECT_EQ(button.picture(Button::State::Normal), normal) << "a missing picture leaves the old one";

  // Until now the size came from the picture, 80 by 40. Once it is set by hand, a new picture of
  // that old size must not bring it back.
  button.setSize({200, 100});
  button.setPicture(Button::State::Normal, off);
  EXPECT_EQ(button.size(), (Size{200, 100})) << "a size given by hand stays";
}

// The row never enters the scene; the local pointer keeps it alive. It holds one button with a
// text in it, so the copy has to go two levels deep, and one sprite, which is no widget.
TEST_F(WidgetTest, ACloneHasTheWidgetsButNeitherHandlersNorPlainNodes) {
  auto row = make<Panel>();
  row->setSize({300, 80});
  row->setName("Panel_1");
  Button* button = put(make<Button>(), {50, 40}, {60, 30}, row);
  button->setName("Button_Buy");
  button->setTag(176);
  button->onTouch([](Widget*, TouchPhase) {});
  auto text = make<Text>("100", TextStyle{.size = 30});
  text->setName("Text_Cost");
  text->setVisible(false);
  button->add(text);
  row->add(make<Sprite>());

  Ptr<Widget> copy = row->clone();
  // The asserts stop the test here if the copy has another type or misses a child, because the
  // lines below follow those pointers.
  ASSERT_TRUE(dynamic_cast<Panel*>(copy.get()));
  EXPECT_EQ(copy->name(), "Panel_1");
  EXPECT_EQ(copy->size(), (Size{300, 80}));
  ASSERT_EQ(copy->children().size(), 1u) << "the sprite stays behind";
  auto* copied = copy->child<Button>("Button_Buy");
  ASSERT_TRUE(copied);
  EXPECT_EQ(copied->tag(), 176);
  EXPECT_FALSE(copied->hasHandler());
  auto* cost = copied->child<Text>("Text_Cost");
  ASSERT_TRUE(cost);
  EXPECT_FALSE(cost->visible());
  EXPECT_EQ(cost->style().size, 30);
  cost->setText("200");
  EXPECT_EQ(text->text(), "100") << "they share nothing that changes";
}

// No frame passes between a change and the question for the size, so it has to be measured on
// demand or at the change.
TEST_F(WidgetTest, ATextHasItsSizeAtOnce) {
  Text text("Fish", {.font = "Common/Fonts/NanumGothicBold.ttf", .size = 30});
  Size before = text.size();
  text.setText("A much longer fish");
  EXPECT_GT(text.size().width, before.width * 2);
  text.setFontSize(60);
  // Twice the font size gives about twice the height; 1.8 leaves room for rounding in the font's
  // measures.
  EXPECT_GT(text.size().height, before.height * 1.8f);
  // An area takes the place of the measured size, however little of it the words fill.
  text.setArea({300, 200});
  EXPECT_EQ(text.size(), (Size{300, 200}));
}

TEST_F(WidgetTest, APercentageStaysInItsRange) {
  LoadingBar bar;
  // NaN fails each comparison with a bound, so a plain clamp would hand it on. Here it has to come
  // out as 0.
  for (auto [given, kept] :
       {std::pair{-5.0f, 0.0f}, {33.3f, 33.3f}, {250.0f, 100.0f}, {std::nanf(""), 0.0f}}) {
    bar.setPercent(given);
    EXPECT_EQ(bar.percent(), kept) << given;
  }
}

// ---------------------------------------------------------------- scroll views and lists

TEST_F(WidgetTest, AScrollViewKeepsItsContentInRange) {
  auto* view = put(make<ScrollView>(), {100, 100}, {400, 200});
  EXPECT_EQ(view->innerSize(), (Size{400, 200}));
  // The inner position is that of the content's lower left corner in the view. With 1000 by 600 in
  // a view of 400 by 200, x runs from 0 down to 400 - 1000 = -600 and y from 200 - 600 = -400, the
  // top, up to 0, the bottom.
  view->setInnerSize({1000, 600});
  EXPECT_EQ(view->innerPosition(), (Vec2{0, -400})) << "the top shows first";

  struct Case {
    float x, y;
    Vec2 position;
  };
  // Percentages count from the left and from the top. So 50 across is half of -600, and 25 down is
  // a quarter of the way from -400 to 0, which is -300 as well.
  for (const Case& one : {Case{0, 0, {0, -400}}, {100, 100, {-600, 0}}, {50, 25, {-300, -300}}}) {
    view->jumpToPercent(one.x, one.y);
    EXPECT_EQ(view->innerPosition(), one.position) << one.x << " " << one.y;
  }
  // Both are out of range, on opposite sides: 50 falls back to 0 and -9000 rises to -400.
  view->setInnerPosition({50, -9000});
  EXPECT_EQ(view->innerPosition(), (Vec2{0, -400}));
  // Content as large as the view leaves one allowed position, so the old -400 has to go as well.
  view->setInnerSize({0, 0});
  EXPECT_EQ(view->innerSize(), (Size{400, 200})) << "0 is the view's own";
  EXPECT_EQ(view->innerPosition(), (Vec2{0, 0}));
}

TEST_F(WidgetTest, ADragScrollsAndTakesTheTouchFromTheButton) {
  auto* list = put(make<ListView>(), {100, 100}, {300, 200});
  std::string phases;
  for (int i = 0; i < 10; ++i) {
    auto row = make<Button>();
    row->setSize({300, 100});
    row->onTouch(noteIn(phases));
    list->append(row);
  }
  // One frame lets the list lay out its rows, so that the position read next is the settled one.
  driver.step();
  float top = list->innerPosition().y;

  driver.tapAt({200, 200});
  EXPECT_EQ(phases, "BE");
  EXPECT_EQ(list->innerPosition().y, top);

  phases.clear();
  // The finger goes up 100 in a tenth of a second. The row under it got the press first and must
  // hear that it is cancelled once the list takes over. More than 80 of the 100 have to arrive at
  // the content.
  driver.press({200, 150});
  driver.moveTo({200, 250}, 0.1);
  EXPECT_EQ(phases.back(), 'C');
  float dragged = list->innerPosition().y;
  EXPECT_GT(dragged, top + 80);
  driver.release();
  driver.step(0.3);
  EXPECT_GT(list->innerPosition().y, dragged + 20) << "it glides on";
  // Ten seconds are plenty for the glide to end. After that half a second more must not move the
  // content at all, which is why the numbers are compared exactly.
  driver.step(10);
  float rest = list->innerPosition().y;
  driver.step(0.5);
  EXPECT_EQ(list->innerPosition().y, rest);
  // An 'E' would mean that some row took the drag for a tap.
  EXPECT_EQ(phases.find('E'), std::string::npos);
}

// Gives each test an empty list, 300 by 200, already in the running scene. Rows are as high as
// half the list unless told otherwise, so two fill the view, and their lower edges come out as
// round numbers.
class ListTest : public WidgetTest {
 protected:
  ListTest() : list(put(make<ListView>(), {100, 100}, {300, 200})) {}

  // The default index lies far beyond the end of these short lists, and such an item is put last.
  Widget* row(const std::string& name, int index = 1000, float height = 100) {
    auto panel = make<Panel>();
    panel->setName(name);
    panel->setSize({300, height});
    list->insert(panel, index);
    return panel;
  }
  // Reads the items by index, hidden ones included. Names of one letter keep the joined string
  // unambiguous.
  std::string order() const {
    std::string names;
    for (int i = 0; i < list->items(); ++i) names += list->item(i)->name();
    return names;
  }
  // Its lower edge in the view.
  float bottom(const std::string& name) const { return list->item(name)->y() + list->innerPosition().y; }

  ListView* list;
};

// Step by step: "bd", then "abd", then "abcd"; without the item at 1 it is "acd", and with the new
// one "acde". A wrong index or a name that is gone gives null.
TEST_F(ListTest, ItemsStandInTheirOrder) {
  row("b");
  row("d");
  row("a", 0);
  row("c", 2);
  EXPECT_EQ(order(), "abcd");
  list->removeItem(1);
  row("e");
  EXPECT_EQ(order(), "acde");
  EXPECT_EQ(list->indexOf(list->item("d")), 2);
  EXPECT_EQ(list->item(4), nullptr);
  EXPECT_EQ(list->item("b"), nullptr);
  // Lays out at once instead of waiting for a frame. The view is 200 high and shows the top, so
  // the first row's lower edge is at 100, the second's at 0, and the fourth's at -200, below the
  // view.
  list->layOut();
  EXPECT_EQ(bottom("a"), 100);
  EXPECT_EQ(bottom("c"), 0);
  EXPECT_EQ(bottom("e"), -200);
}

// The hidden row comes first, so if it took room, "a" would stand 100 lower and the content would
// be 400 high.
TEST_F(ListTest, HiddenItemsTakeNoRoom) {
  row("template")->setVisible(false);
  row("a");
  row("b");
  row("c");
  list->layOut();
  EXPECT_EQ(bottom("a"), 100);
  EXPECT_EQ(list->innerSize().height, 300);

  list->setInnerSize({0, 500});
  EXPECT_EQ(list->innerSize().height, 500) << "a size set by hand holds";
  list->setInnerSize({0, 50});
  EXPECT_EQ(list->innerSize().height, 300) << "but never hides an item";
}

// No frame is stepped in this test: jumps and inserts have to be right before the next drawing.
TEST_F(ListTest, JumpsAreRightInTheFrameOfTheChange) {
  for (const char* name : {"a", "b", "c", "d", "e"}) row(name);
  // Puts the middle of the row on the middle of the view: 100 - 50 = 50 for its lower edge.
  list->jumpToItem("c", {0.5f, 0.5f}, {0.5f, 0.5f});
  EXPECT_EQ(bottom("c"), 50);
  list->jumpToItem("nobody");
  EXPECT_EQ(bottom("c"), 50) << "an unknown name changes nothing";
  // The content grows from 500 to 600 and "c" rises within it from 200 to 300, so the inner
  // position has to sink from -150 to -250 to keep the row at 50.
  row("f");
  EXPECT_EQ(bottom("c"), 50) << "new items below leave the view where it was";
  list->jumpToEnd();
  EXPECT_EQ(bottom("f"), 0);
  list->jumpToStart();
  EXPECT_EQ(bottom("a"), 100);
}

// The row is 400 high in a list that spans 100 to 300 on the canvas, so it reaches down to -100.
// The first tap hits the row itself, but not the part that the list shows.
TEST_F(ListTest, AListClipsTouches) {
  std::string phases;
  row("a", 0, 400)->setTouchEnabled(true);
  list->item("a")->onTouch(noteIn(phases));
  driver.step();
  driver.tapAt({200, 50});
  EXPECT_EQ(phases, "") << "below the list";
  driver.tapAt({200, 150});
  EXPECT_EQ(phases, "BE");
}

// ---------------------------------------------------------------- text fields

TEST_F(WidgetTest, ATextFieldCountsCharacters) {
  auto* field = put(make<TextField>(), kCentre, {250, 40});
  field->setLimit(8);
  int entered = 0;
  field->onEnter = [&] { ++entered; };

  driver.type("lost");
  EXPECT_EQ(field->text(), "") << "no keyboard is open";
  driver.tapAt(kCentre);
  ASSERT_TRUE(field->isOpen());
  // Nine characters for a limit of eight. Each takes three bytes in UTF-8, so a limit or a
  // backspace that counted bytes would cut one apart.
  driver.type("낚시왕브론타벨좋아");
  EXPECT_EQ(field->text(), "낚시왕브론타벨좋");
  field->backspace();
  EXPECT_EQ(field->text(), "낚시왕브론타벨");
  driver.type("\n");
  EXPECT_EQ(entered, 1);

  driver.tapAt(kCentre);
  // Text still being composed isn't part of the field yet; a tap elsewhere closes the field and
  // decides about it. Seven and two are more than eight, so both are dropped rather than one kept.
  // Seven and one fit.
  field->composing("좋아");
  driver.tapAt({20, 20});
  EXPECT_EQ(field->text(), "낚시왕브론타벨") << "there is no room for both";
  driver.tapAt(kCentre);
  field->composing("좋");
  driver.tapAt({20, 20});
  EXPECT_EQ(field->text(), "낚시왕브론타벨좋");
  EXPECT_FALSE(field->isOpen());
  driver.tapAt(kCentre);
  // The field goes while its keyboard is open. It must not stay behind as the active one, nor call
  // onEnter.
  field->removeFromParent();
  EXPECT_EQ(entered, 1) << "leaving isn't sending";
  EXPECT_EQ(TextField::active(), nullptr);
}

// ---------------------------------------------------------------- layouts

TEST_F(WidgetTest, ALayoutGivesItsWidgets) {
  // Translates one key and gives others back as they are. The function serves all layouts, so it
  // is taken away again after loading, or it would reach into later tests.
  setLayoutTexts([](std::string_view key) { return key == "T_OK" ? std::string("Okay") : std::string(key); });
  Ptr<Widget> root = loadLayout(layoutFile(R"({"root": {"type": "panel", "touch": true, "size": [10, 10],
    "children": [
      {"type": "panel", "name": "Panel_1", "pos": [100, 50], "size": [300, 200], "fill": "#000000",
       "fillOpacity": 160, "children": [
          {"type": "text", "name": "Text_Title", "text": "T_OK", "size": 31, "color": "#ff0000", "pos": [1, 2]}]},
      {"type": "button", "name": "Button_OK", "pos": [568, 90], "size": [260, 84], "tag": 7, "z": 3,
       "enabled": false, "visible": false, "scale": [-1, 2], "anchor": [0, 1]},
      {"type": "list", "name": "List", "size": [300, 100], "gap": 10, "children": [
          {"type": "button", "name": "first", "size": [300, 60]}, {"type": "panel", "name": "second", "size": [300, 60]}]},
      {"type": "field", "name": "Field", "area": [250, 40], "limit": 8},
      {"type": "bar", "name": "Bar", "percent": 40, "size": [100, 10]}]}})"));
  setLayoutTexts(nullptr);

  EXPECT_EQ(root->size(), kCanvas) << "whatever the file says";
  EXPECT_TRUE(root->touchEnabled());
  auto* text = root->find<Text>("Text_Title");
  EXPECT_EQ(text->text(), "Okay");
  EXPECT_EQ(text->style().size, 31);
  EXPECT_EQ(text->style().color, (Color{255, 0, 0, 255}));
  EXPECT_EQ(text->position(), (Vec2{1, 2}));
  auto* button = root->find<Button>("Button_OK");
  EXPECT_EQ(button->size(), (Size{260, 84}));
  EXPECT_EQ(button->tag(), 7);
  EXPECT_EQ(button->z(), 3);
  EXPECT_EQ(button->scaleX(), -1);
  EXPECT_EQ(button->anchor(), (Vec2{0, 1}));
  // Disabled and untouchable are two things: the button keeps its touch flag although it is
  // disabled.
  EXPECT_FALSE(button->enabled() || button->visible());
  EXPECT_TRUE(button->touchEnabled());
  auto* list = root->find<ListView>("List");
  EXPECT_EQ(list->items(), 2);
  EXPECT_EQ(list->item(1)->name(), "second");
  // The root isn't in the scene, so no frame would lay the list out. The height is 60 + 10 + 60:
  // the gap stands between rows, not after the last.
  list->layOut();
  EXPECT_EQ(list->innerSize().height, 130);
  EXPECT_EQ(root->find<TextField>("Field")->size(), (Size{250, 40}));
  EXPECT_EQ(root->find<LoadingBar>("Bar")->percent(), 40);
  EXPECT_EQ(takeWarnings(), std::vector<std::string>{});
}

TEST_F(WidgetTest, WhatIsLikeACellSaysOnlyWhatDiffers) {
  // Layouts name each other by plain file names, which are looked up from this root.
  Files::setRoot(driver.scratch());
  Files::write(driver.scratch() + "/cell.csb", R"({"sheets": [], "root": {"type": "panel", "size": [130, 170],
    "children": [
      {"type": "button", "name": "Button_List", "children": [
        {"type": "picture", "part": "Goods", "pos": [65, 80]},
        {"type": "text", "name": "Text_Lv", "text": "Lv 1", "size": 18, "visible": false}]},
      {"type": "text", "name": "Text_Cost", "text": "5"}]}})");
  // The first panel is the cell unchanged. The second names only what it changes: a child is found
  // by its name or its "part" at any depth, here inside Button_List, and a "name" beside a "part"
  // renames it. An entry with a type of its own is new.
  Files::write(driver.scratch() + "/row.csb", R"({"sheets": [], "root": {"type": "panel", "children": [
      {"like": "cell.csb", "name": "Panel_1"},
      {"like": "cell.csb", "name": "Panel_2", "pos": [162, 2], "children": [
        {"part": "Goods", "name": "Ship_2", "tag": 7},
        {"type": "panel", "name": "Medal"},
        {"name": "Text_Lv", "text": "Lv 4"},
        {"name": "Text_Cost", "visible": false}]}]}})");
  // A third layer changes a change: the cost gets another text here and stays hidden as the row
  // wants it.
  Ptr<Widget> root = loadLayout(layoutFile(R"({"root": {"type": "panel", "children": [
      {"like": "row.csb", "name": "Row", "children": [
        {"name": "Panel_2", "children": [{"name": "Text_Cost", "text": "9"}]}]}]}})"));

  auto *plain = root->find<Panel>("Panel_1"), *changed = root->find<Panel>("Panel_2");
  EXPECT_EQ(plain->size(), (Size{130, 170}));
  EXPECT_EQ(plain->find<Text>("Text_Lv")->text(), "Lv 1");
  EXPECT_EQ(plain->find<Text>("Text_Cost")->text(), "5");
  EXPECT_FALSE(plain->has("Medal"));

  EXPECT_EQ(changed->size(), (Size{130, 170}));
  EXPECT_EQ(changed->position(), (Vec2{162, 2}));
  auto* goods = changed->find<Picture>("Ship_2");
  EXPECT_EQ(goods->position(), (Vec2{65, 80}));
  EXPECT_EQ(goods->tag(), 7);
  auto* level = changed->find<Text>("Text_Lv");
  EXPECT_EQ(level->text(), "Lv 4");
  EXPECT_EQ(level->style().size, 18);
  EXPECT_FALSE(level->visible()) << "the copy says nothing of it";
  std::string drawn;
  // The new medal lands behind the entry it follows in the row's list, so it is drawn between the
  // goods and the level instead of last.
  for (const Ptr<Node>& part : changed->find("Button_List")->children()) drawn += part->name() + " ";
  EXPECT_EQ(drawn, "Ship_2 Medal Text_Lv ");
  EXPECT_EQ(changed->find<Text>("Text_Cost")->text(), "9");
  EXPECT_FALSE(changed->find("Text_Cost")->visible());
}

TEST_F(WidgetTest, ALayoutTellsWhatIsWrongInIt) {
  // Lets the layout be loaded by its bare name, which the warnings repeat, so the expected texts
  // hold no scratch path.
  Files::setSearchPaths({"res", driver.scratch()});
  // Together with the case that is like "turns.csb" this makes a circle of two files, which has to
  // end as surely as a layout that names itself.
  Files::write(driver.scratch() + "/turns.csb", R"({"root": {"like": "layout.csb"}})");
  // Each fault gives exactly one warning and still a root as large as the canvas. In the case with
  // two children the bare number counts as a child without type or name, and the size "x" adds no
  // second warning.
  const struct {
    const char *json, *fault;
  } cases[] = {
      {R"({"root": {)", "no JSON with a root"},
      {R"([1])", "no JSON with a root"},
      {R"({"root": {"like": "layout.csb"}})", "layout.csb is missing, damaged or like itself"},
      {R"({"root": {"like": "turns.csb"}})", "turns.csb is missing, damaged or like itself"},
      {R"({"root": {"name": "Row", "children": [{"name": "Text_OK"}]}})", "Row has no Text_OK to change"},
      {R"({"root": {"name": "Row", "postion": [1, 2]}})", "no such member \"postion\" (Row)"},
      {R"({"root": {"children": [{"type": "wheel", "name": "Odd"}]}})", "no such type \"wheel\" (Odd)"},
      {R"({"root": {"children": [1, {"type": "panel", "size": "x"}]}})", "no such type \"\" ()"},
      {R"({"root": {"children": [{"type": "text", "name": "Text", "text": "a", "size": 0}]}})",
       "text Text has no size, so nobody sees it"},
      {R"({"root": {"children": [{"type": "field", "name": "Field", "area": [100, 0]}]}})",
       "field Field has no size, so nobody sees it"},
      {R"({"root": {"children": [{"type": "list", "name": "List", "size": [0, 100]}]}})",
       "list List has no size, so nobody sees it"},
  };
  for (const auto& [json, fault] : cases) {
    layoutFile(json);
    EXPECT_EQ(loadLayout("layout.csb")->size(), kCanvas);
    EXPECT_EQ(takeWarnings(), std::vector<std::string>{std::string("layout layout.csb: ") + fault});
  }
  layoutFile(R"({"root": {"children": [{"type": "text", "text": "a", "area": [100, 0]}]}})");
  loadLayout("layout.csb");
  EXPECT_EQ(takeWarnings(), std::vector<std::string>{}) << "a text's area grows";
  EXPECT_EQ(loadLayout("Csb/Nowhere.csb")->size(), kCanvas);
  EXPECT_FALSE(takeWarnings().empty());
}

// ---------------------------------------------------------------- the driver

TEST_F(WidgetTest, TheDriverTapsOnlyWhatAFingerCanReach) {
  int taps = 0;
  auto* button = put(make<Button>(), kCentre);
  button->setName("Button_OK");
  button->onTouch([&](Widget*, TouchPhase phase) { taps += phase == TouchPhase::Ended; });
  EXPECT_TRUE(driver.tap("Button_OK"));
  EXPECT_EQ(taps, 1);

  auto* popup = put(make<Panel>(), {0, 0}, kCanvas);
  popup->setName("Popup");
  popup->setTouchEnabled(true);
  // The popup covers the whole canvas and takes touches, so the driver refuses and says why,
  // instead of sending a touch that would land on the popup.
  EXPECT_FALSE(driver.tap("Button_OK"));
  EXPECT_NE(driver.why().find("covered by Popup"), std::string::npos) << driver.why();
  EXPECT_FALSE(driver.shows("Button_OK"));

  auto* own = put(make<Button>(), {200, 200}, {100, 60}, popup);
  own->setName("Button_OK");
  EXPECT_TRUE(driver.tap("Popup/Button_OK"));
  EXPECT_EQ(driver.see("Button_OK"), own) << "the topmost of that name";
  own->setEnabled(false);
  EXPECT_FALSE(driver.tap("Popup/Button_OK"));
  // The part before the slash has to match as well, although there are buttons of that name.
  EXPECT_FALSE(driver.tap("Nowhere/Button_OK"));
  // Only the first button counts its taps, so this shows that none of the taps since has reached
  // it.
  EXPECT_EQ(taps, 1);

  popup->setVisible(false);
  EXPECT_TRUE(driver.tap("Button_OK"));
  button->setPosition(-500, 0);
  EXPECT_FALSE(driver.tap("Button_OK")) << "outside the canvas";
}

TEST_F(WidgetTest, TheDriverListsTextsThatLeaveTheirBox) {
  TextStyle style;
  style.font = "Common/Fonts/NanumGothicBold.ttf";
  // Hides the fixture's put(): here the area goes into the style before the text is made, and no
  // size is set afterwards.
  auto put = [&](const char* name, const char* words, Size area) {
    style.area = area;
    auto text = make<Text>(words, style);
    text->setName(name);
    text->setPosition(kCentre);
    scene->add(text);
  };
  put("fits", "Yes", {200, 40});
  // Sixteen letters cannot stand in 60 by 40, while the short word above has room to spare. An
  // entry starts with the text's name and a colon.
  put("high", "a b c d e f g h i j k l m n o p", {60, 40});
  std::vector<std::string> out = driver.overflowing();
  ASSERT_EQ(out.size(), 1u);
  EXPECT_EQ(out[0].substr(0, 5), "high:");
}

}  // namespace
