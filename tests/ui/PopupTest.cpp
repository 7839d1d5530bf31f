/*
 * Puts popups, the busy overlay and plain screens over a layer that counts the back presses
 * reaching it, and checks who gets each touch or key. open(kind) clears the answer counters,
 * builds a question and shows it on that layer; the driver then answers, and yes, no and backs
 * tell what happened. Tests step 0.3 before touching, because a popup takes no answer while it is
 * still coming in.
 */
#include "engine/Director.h"
#include "game/ui/IndicatorLayer.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Screen.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

class PopupTest : public GameFixture {
 protected:
  struct Below : Layer {
    Below() { setKeyboardEnabled(true); }
    void onBackKey() override { ++backs; }
    int backs = 0;
  };

  PopupTest() {
    Ptr<Scene> scene = make<Scene>();
    scene->add(below);
    Director::get().run(scene);
  }
  // The first callback is the refusal and the second the consent. Both counters restart at 0 here,
  // so expected numbers hold for one question and not for the whole test.
  Ptr<PopUpUI> open(int kind) {
    yes = no = 0;
    Ptr<PopUpUI> popup = make<PopUpUI>();
    popup->defaultPopup([this] { ++no; }, [this] { ++yes; }, "Sail on?", kind, true);
    popup->showOn(below, 12);
    return popup;
  }
  // Finds the popup by its node name under below, so it says nothing about popups shown on another
  // parent.
  bool open() const { return below->child("PopUpUI") != nullptr; }

  Ptr<Below> below = make<Below>();
  int yes = 0, no = 0;
};

TEST_F(PopupTest, OneAnswerForOneQuestion) {
  // Closing and the back key count as No, even for the Ok kind, which is given no No button here.
  struct {
    int kind;
    const char* touched;
    int yes, no;
  } cases[] = {{PopUpUI::YesNo, "Button_YES", 1, 0},
               {PopUpUI::YesNo, "Button_NO", 0, 1},
               {PopUpUI::YesNo, "Button_Close_Popup", 0, 1},
               {PopUpUI::YesNo, "back", 0, 1},
               {PopUpUI::Ok, "Button_OK", 1, 0},
               {PopUpUI::Ok, "back", 0, 1}};
  for (auto& c : cases) {
    open(c.kind);
    driver.step(0.3);
    // Impatient players touch twice.
    for (int i = 0; i < 2; ++i)
      std::string(c.touched) == "back" ? driver.back() : void(driver.tap(c.touched));
    driver.step(0.1);
    EXPECT_EQ(yes, c.yes) << c.touched;
    EXPECT_EQ(no, c.no) << c.touched;
    EXPECT_FALSE(open());
  }
  EXPECT_EQ(below->backs, 2);  // of the second press each time
}

TEST_F(PopupTest, ListensOnlyOnceItStandsStill) {
  open(PopUpUI::YesNo);
  driver.step();
  // A touch after a single frame is ignored and not kept for later: 0.3 on, the question is still
  // open and unanswered.
  driver.tap("Button_YES");
  driver.step(0.3);
  EXPECT_EQ(yes, 0);
  EXPECT_TRUE(open());
}

TEST_F(PopupTest, AnswersByItselfUnlessThePlayerIsFaster) {
  open(PopUpUI::Ok)->setEndTimer(3);
  driver.step(2.9);
  EXPECT_EQ(no, 0);
  driver.step(0.2);
  EXPECT_EQ(no, 1);
  open(PopUpUI::Ok)->setConfirmTimer(1);
  driver.step(1.1);
  EXPECT_EQ(yes, 1);
  // The tap at 1 second must also end the timer. By second 5 the limit of 3 is long past, yet no
  // stays 0.
  open(PopUpUI::Ok)->setEndTimer(3);
  driver.step(1);
  driver.tap("Button_OK");
  driver.step(4);
  EXPECT_EQ(yes, 1);
  EXPECT_EQ(no, 0);
}

TEST_F(PopupTest, AnAnswerMayEndEverythingBelow) {
  // The first round removes the layer that carries the popup, from within the popup's own
  // callback. Then below is null, so the second round uses the scene itself and replaces it.
  for (bool replaces : {false, true}) {
    Ptr<PopUpUI> popup = make<PopUpUI>();
    popup->defaultPopup(
        {},
        [&] {
          if (replaces) return Director::get().replace(make<Scene>());
          below->removeFromParent();
          below = nullptr;
        },
        "Leave?", PopUpUI::Ok);
    popup->showOn(replaces ? static_cast<Node*>(Director::get().scene()) : below, 12);
    // From here the tree alone keeps the popup, so its answer may destroy it while the callback is
    // running.
    popup = nullptr;
    driver.step(0.3);
    EXPECT_TRUE(driver.tap("Button_OK")) << driver.why();
    driver.step(0.2);
  }
  EXPECT_TRUE(Director::get().scene()->children().empty());
}

TEST_F(PopupTest, RewardsSayWhatTheyAre) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->rewardPopupPiece(
      {}, [this] { ++yes; }, 30, "Icon_Pet_Slime.png", {}, "equip");
  popup->showOn(below, 12);
  driver.step(0.3);
  EXPECT_EQ(popup->find<Text>("Text_RewardCount")->text(), "30");
  EXPECT_EQ(popup->find("Icon_dia")->scale(), 0.7f);
  EXPECT_FALSE(popup->has("Icon_Piece"));
  driver.tap("Button_OK");
  driver.step(0.2);
  EXPECT_EQ(yes, 1);
  // Kind 7 is unknown: after one step nothing is open, and the refusal callback has not run.
  Ptr<PopUpUI> unknown = make<PopUpUI>();
  unknown->defaultPopup([this] { ++no; }, {}, "?", 7);
  unknown->showOn(below, 12);
  driver.step();
  EXPECT_FALSE(open());
  EXPECT_EQ(no, 0);
}

TEST_F(PopupTest, TheBusyOverlayTakesEverythingEvenUnseen) {
  int touches = 0;
  Ptr<Panel> panel = make<Panel>();
  panel->setSize({1136, 640});
  panel->setTouchEnabled(true);
  panel->onTouch([&](Widget*, TouchPhase phase) { touches += phase == TouchPhase::Ended; });
  below->add(panel);
  Ptr<IndicatorLayer> busy = make<IndicatorLayer>();
  below->add(busy, 15);
  // Opacity changes only the look: at 0 the overlay still swallows touches and the back key. The
  // sum is 0 only if neither came through.
  for (int opacity : {255, 64, 0}) {
    busy->showLayer(opacity);
    EXPECT_EQ(busy->opacity(), opacity);
    driver.step();
    driver.tapAt({300, 300});
    driver.back();
    EXPECT_EQ(touches + below->backs, 0) << opacity;
  }
  busy->hideLayer();
  driver.step(0.5);
  driver.tapAt({300, 300});
  driver.back();
  EXPECT_EQ(touches, 1);
  EXPECT_EQ(below->backs, 1);
}

TEST_F(PopupTest, TheBackKeyClosesOneScreenAtATime) {
  struct Plain : Screen {
    Plain() : Screen("Csb/PopupLayer.csb") {}
  };
  int closed = 0;
  // Both screens carry the same name, so the last check finds null only when neither is left.
  for (int z : {1, 2}) {
    Ptr<Plain> screen = make<Plain>();
    screen->onClose = [&] { ++closed; };
    screen->openOn(below, z, "Plain");
  }
  driver.step();
  driver.back();
  EXPECT_EQ(closed, 1);
  driver.back();
  EXPECT_EQ(closed, 2);
  EXPECT_EQ(below->child("Plain"), nullptr);
}

}  // namespace
}  // namespace game
