/*
 * Checks the shared widget helpers on nodes built in code: button wiring, tabs, list rows,
 * bubbles, counting numbers and typed text. The fixture makes one scene the running one, tests
 * hang named widgets on it, and the driver then moves time and touches along. Names matter,
 * because helpers and driver find the widgets by them. Many checks sit just before or just after
 * an effect should end, so the step lengths are part of what is tested.
 */
#include "engine/Director.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Lists.h"
#include "game/ui/Typing.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

// What all screens share, on widgets made by hand.
class HabitsTest : public GameFixture {
 protected:
  HabitsTest() { Director::get().run(scene); }

  // T is deduced from the Ptr, so callers get the concrete type without a cast. The pointer
  // returned is borrowed: a freshly made node lives on only because the parent holds it.
  template <class T>
  T* put(Node* parent, const char* name, Ptr<T> node, Vec2 at = {}, Size size = {100, 60}) {
    node->setPosition(at);
    node->setSize(size);
    parent->add(node, 0, -1, name);
    return node;
  }
  Ptr<Scene> scene = make<Scene>();
};

class TwoButtons : public Layer {
 public:
  TwoButtons() {
    // Button_Close lands at x = 200 and Button_Buy at x = 500, where the test presses by
    // coordinates.
    for (int i = 0; i < 2; ++i) {
      Ptr<Button> button = make<Button>();
      button->setPosition(200.0f + 300.0f * static_cast<float>(i), 300);
      button->setSize({100, 100});
      add(button, 0, -1, i == 0 ? "Button_Close" : "Button_Buy");
    }
    // Has to follow the loop, since the buttons are looked up by name. A handler may take the
    // touched widget, like buy, or nothing, like leave.
    buttons(this, this, {{"Button_Close", &TwoButtons::leave}, {"Button_Buy", &TwoButtons::buy}});
  }
  std::string bought;

 private:
  void leave() { removeFromParent(); }
  void buy(Widget* button) { bought = button->name(); }
};

TEST_F(HabitsTest, ButtonsShrinkSpringBackAndAct) {
  Ptr<TwoButtons> screen = make<TwoButtons>();
  scene->add(screen);
  driver.step();
  driver.press({500, 300});
  driver.step(0.1);
  EXPECT_FLOAT_EQ(screen->find("Button_Buy")->scale(), 0.9f);
  EXPECT_EQ(screen->bought, "");
  // The finger slides off before it lifts, so the button springs back but must not act.
  driver.moveTo({900, 100});
  driver.release();
  driver.step(0.1);
  EXPECT_FLOAT_EQ(screen->find("Button_Buy")->scale(), 1);
  EXPECT_EQ(screen->bought, "");
  Node* buy = screen->find("Button_Buy");
  // An endless action of 10 units a second runs during the tap; the press effect may not stop it
  // or leave it doubled.
  buy->run(forever(moveBy(1, {0, 10})));
  driver.tap("Button_Buy");
  EXPECT_EQ(screen->bought, "Button_Buy");
  const float height = buy->y();
  driver.step(1);
  EXPECT_NEAR(buy->y(), height + 10, 0.5) << "it still moves as it did";

  // It removes itself in its own touch, and nobody else holds it.
  Weak<TwoButtons> gone = screen;
  screen = nullptr;
  driver.tap("Button_Close");
  driver.step();
  EXPECT_FALSE(gone);
}

TEST_F(HabitsTest, OneTabIsLit) {
  for (int i = 1; i <= 3; ++i) {
    std::string name = "Tab_" + std::to_string(i);
    Button* tab = put(scene.get(), name.c_str(), make<Button>(), {200.0f * static_cast<float>(i), 300});
    put(tab, "Text_Tab", make<Text>());
    put(tab, "Text_Tab_Off", make<Text>());
    put(tab, "UI_Noti", make<Node>());
  }
  std::vector<int> chosen;
  Ptr<Tabs> tabs = make<Tabs>(scene, std::vector<Tabs::Tab>{{"Tab_1", 100}, {"Tab_2", 200}, {"Tab_3", 300}},
                              200, [&](int id) { chosen.push_back(id); });
  // Looks the tab up again at each call and reads the lit caption only; Text_Tab_Off is not
  // checked.
  auto lit = [&](const char* tab) { return scene->find(tab)->find("Text_Tab")->visible(); };
  EXPECT_TRUE(!lit("Tab_1") && lit("Tab_2") && !lit("Tab_3"));
  driver.step();
  for (const char* touched : {"Tab_2", "Tab_3", "Tab_3", "Tab_1"}) driver.tap(touched);
  // Four taps give two calls: Tab_2 is already lit, and the second touch of Tab_3 changes nothing.
  // The 200 chosen at the start is not reported either.
  EXPECT_EQ(chosen, (std::vector<int>{300, 100}));
  EXPECT_TRUE(lit("Tab_1") && !lit("Tab_2") && !lit("Tab_3"));
  EXPECT_FALSE(scene->find("Tab_3")->find("UI_Noti")->visible());
}

TEST_F(HabitsTest, ListsGrowByTheirFirstRowAndPointToTheRest) {
  Ptr<ListView> list = make<ListView>();
  list->setDirection(ScrollView::Direction::Horizontal);
  put(scene.get(), "List", list, {100, 200}, {500, 100});
  // The only row built by hand. Later rows take their look from it, which is why they all read
  // "Sprat".
  Ptr<Panel> first = make<Panel>();
  first->setName("Panel_1");
  first->setSize({100, 100});
  put(first.get(), "Text_Name", make<Text>("Sprat"));
  list->append(first);
  Node *left = put(scene.get(), "Left", make<Node>()), *right = put(scene.get(), "Right", make<Node>());
  watchArrows(list, left, right);
  auto arrows = [&] {
    driver.step(0.3);
    return std::string(left->visible() ? "<" : "-") + (right->visible() ? ">" : "-");
  };
  // Panel_1 exists already and is reused. Five rows of 100 fill the 500 exactly, so neither arrow
  // shows.
  for (int i = 1; i <= 5; ++i) listRow(list, "Panel_%d", i);
  EXPECT_EQ(arrows(), "--");
  // Now 4 units are hidden, too little for an arrow.
  list->setSize({496, 100});
  EXPECT_EQ(arrows(), "--") << "nothing more than an edge";
  list->setSize({500, 100});
  for (int i = 1; i <= 9; ++i)
    EXPECT_EQ(listRow(list, "Panel_%d", i)->find<Text>("Text_Name")->text(), "Sprat");
  EXPECT_EQ(list->items(), 9);
  EXPECT_EQ(arrows(), "->");
  list->jumpToPercentHorizontal(50);
  EXPECT_EQ(arrows(), "<>");
  list->jumpToEnd();
  EXPECT_EQ(arrows(), "<-");
  // Even with no rows wanted the first one stays, hidden, so the list can grow from it again.
  keepRows(list, 0);
  EXPECT_EQ(list->items(), 1);
  EXPECT_FALSE(list->item(0)->visible());
}

TEST_F(HabitsTest, BubblesStayWhileTheyAreTouched) {
  Node* bubble = put(scene.get(), "Info_Bg", make<Node>());
  bubble->setVisible(false);
  showBubble(bubble);
  driver.step(0.3);
  EXPECT_EQ(bubble->opacity(), 255);
  driver.step(0.7);
  // Showing it again restarts its time. At 1.9 after the first call it is still opaque, and 1.3
  // after the second it is gone.
  showBubble(bubble);
  driver.step(0.9);
  EXPECT_EQ(bubble->opacity(), 255);
  driver.step(0.4);
  EXPECT_EQ(bubble->opacity(), 0);
  showBubble(bubble);
  driver.step(0.1);
  EXPECT_GT(bubble->opacity(), 0);
  EXPECT_LT(bubble->opacity(), 255);
}

TEST_F(HabitsTest, NumbersCountUpToTheirTotal) {
  Text* text = put(scene.get(), "Text_Score", make<Text>());
  // However large it is, nobody waits longer than a moment.
  for (int64_t total : {int64_t{1'000}, int64_t{9'000'000'000'000}}) {
    int64_t shown = 0;
    int steps = 0, ended = 0;
    // Requires strictly rising numbers, so no value is written twice and a positive total never
    // begins with 0.
    auto write = [&](int64_t number) {
      EXPECT_GT(number, shown);
      shown = number;
      ++steps;
      return std::to_string(number);
    };
    countUp(text, total, write, [&] { ++ended; });
    driver.step(1.5);
    EXPECT_EQ(text->text(), std::to_string(total));
    EXPECT_GT(steps, 60);
    EXPECT_EQ(ended, 1);
  }
  // Nothing to count: zero and negative totals both end at "0", and the end callback may be left
  // out.
  for (int64_t total : {int64_t{0}, int64_t{-5}}) {
    countUp(text, total, [](int64_t number) { return std::to_string(number); });
    driver.step(0.1);
    EXPECT_EQ(text->text(), "0");
  }
}

TEST_F(HabitsTest, TextsAreTypedOutLetterByLetter) {
  Label* label = put(scene.get(), "Text", make<Label>());
  int ended = 0;
  auto shown = [&] {
    int letters = 0;
    for (int i = 0; i < label->letters(); ++i) letters += label->letterOpacity(i) == 255;
    return letters;
  };
  // The callbacks add 10, 1 and 100, so the sum tells which of them ran. At 0.5 a letter, one
  // stands after 0.6.
  UtilManager::typeMessage(label, "낚시왕", 0.5f, kWhite, [&] { ended += 10; });
  driver.step(0.6);
  EXPECT_EQ(shown(), 1);
  UtilManager::typeMessage(label, "물고기", 0.5f, kWhite, [&] { ++ended; });
  driver.step(1.1);
  EXPECT_EQ(shown(), 2);
  EXPECT_EQ(ended, 0);
  driver.step(0.5);
  EXPECT_EQ(ended, 1);
  UtilManager::typeMessage(label, "Ahoy", 0.5f, kWhite, [&] { ended += 100; });
  // Shows all four letters at once and drops the callback: 3 seconds later the 100 is still
  // missing.
  UtilManager::resetTypeMessage(label);
  EXPECT_EQ(shown(), 4);
  driver.step(3);
  EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace game
