/*
 * Plays stories in the hub, and one on the stage, and checks what they leave behind: a medal, a
 * mark that they were seen, a page that was opened, the right screen. Each test starts in the hub
 * with a player of level 20, lets a story begin, waits for Button_Touch and mostly uses listen to
 * touch it through to its end. Tests that need a certain line or sign write their own story.json,
 * which has to be there before the story is started. The last test turns to the chest layer alone,
 * and to when it may close by itself.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/Files.h"
#include "game/hub/HubMemory.h"
#include "game/stage/PlayScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyStory : public InHub {
 protected:
  void SetUp() override {
    InHub::SetUp();
    enter(R"("player": {"level": 20, "dia": 500, "gold": 100000})");
  }
  // Touches until the story is over; each line needs two.
  static void listen() {
    // Sixty touches are enough for thirty lines; the bound keeps a story that never ends from
    // holding up the test.
    for (int i = 0; i < 60 && driver().shows("Button_Touch"); ++i) {
      driver().tapAt({568, 500});
      step(0.2);
    }
  }
  // Stories that the game doesn't have.
  static void write(const char* stories) {
    std::ofstream(driver().scratch() + "/story.json") << stories;
    // The scratch folder comes first, so that the story written there is found before the game's
    // own.
    Files::setSearchPaths({driver().scratch(), "locale/en", "res"});
  }
};

TEST_F(JourneyStory, AMedalStoryGivesItsMedalOnceAndIsSeen) {
  ObjTrePet* medal = player()->dataTrePet.getMedalPage("Adult");
  ASSERT_TRUE(medal);
  ASSERT_EQ(medal->getLevel(), 0);
  hub()->GoToStory("Medal_Adult", false);
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Touch"); }, 3));
  listen();
  EXPECT_FALSE(driver().shows("Button_Touch"));
  EXPECT_EQ(medal->getLevel(), 1);
  EXPECT_TRUE(achievements()->dataAchieve.getStoryPage("Medal_Adult")->isWatchStory());
}

TEST_F(JourneyStory, WhoClearedTheThirdLandIsAskedForStars) {
  for (const char* answer : {"Button_NO", "Button_YES"}) {
    hub()->GoToStory("Map3_Clear", false);
    ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Touch"); }, 3));
    listen();
    ASSERT_TRUE(driver().until([&] { return driver().tap(answer); })) << driver().why();
    step(0.3);
    // The bool counts as 0 or 1: nothing is opened after NO, and one page after YES.
    EXPECT_EQ(java().opened().size(), answer == std::string("Button_YES"));
  }
  EXPECT_EQ(java().opened().back(), GameConfig::get_MARKET());
}

TEST_F(JourneyStory, WaitingStoriesFollowAndUnknownOnesAreSkipped) {
  hubMemory()->PendingStoryQueue = {"Nobody_Knows", "Tovel_Clear"};
  hub()->checkStory();
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Touch"); }, 3));
  // Both names have left the queue while the second story is still being told: the unknown one
  // mustn't stay behind and block it.
  EXPECT_TRUE(hubMemory()->PendingStoryQueue.empty());
  listen();
  EXPECT_FALSE(hub()->has("StoryLayer"));
}

TEST_F(JourneyStory, ACurtainCoversTheWholeScreen) {
  write(R"({"Medal_Heir": [{"T": "OUT"}, {"T": "0", "N": "My", "D": "L", "S": "Dark."}]})");
  hub()->GoToStory("Medal_Heir", false);
  step(0.5);
  const Rect curtain = hub()->find("curtain")->canvasBox();
  EXPECT_LE(curtain.left(), 0);
  EXPECT_LE(curtain.y, 0);
  EXPECT_GE(curtain.right(), kCanvas.width);
  EXPECT_GE(curtain.top(), kCanvas.height);
}

TEST_F(JourneyStory, AFingerIsFollowedToItsPlace) {
  write(R"({"Medal_Heir": [{"T": "2:300:400", "N": "Ruza", "D": "R", "S": "Here!"},
                           {"T": "0", "N": "My", "D": "L", "S": "There."}]})");
  ObjTrePet* medal = player()->dataTrePet.getMedalPage("Heir");
  hub()->GoToStory("Medal_Heir", false);
  auto pointsThere = [] {
    Node* finger = hub()->find("ArmatureNode_Finger");
    return finger->position() == Vec2{300, 400} && finger->parent()->visible();
  };
  ASSERT_TRUE(driver().until(pointsThere, 3));
  driver().back();
  // 101 points beside the finger is too far, and so is going back: the sign stays and no medal
  // comes.
  driver().tapAt({401, 400});
  step(0.2);
  EXPECT_TRUE(pointsThere());
  EXPECT_EQ(medal->getLevel(), 0);
  // 99 points off in both directions is near enough, so a square of 100 to each side counts. By
  // distance in a straight line this would be 140.
  driver().tapAt({399, 301});
  step(0.2);
  EXPECT_FALSE(pointsThere());
  EXPECT_EQ(medal->getLevel(), 1);
}

TEST_F(JourneyStory, WhileAPortalCarriesHerNothingElseIsReached) {
  hub()->GoToMapScene(false);
  hub()->GoToStory("Map3_Warp", false);
  const auto talks = [] { return hub()->find("Ui_Story_Bg")->shown(); };
  ASSERT_TRUE(driver().until(talks, 3));
  // Her words come to an end while the portal is still at work. In that gap neither a button nor
  // going back may get through, and then the talk goes on without a touch.
  while (talks()) {
    driver().tapAt({568, 500});
    step(0.2);
  }
  EXPECT_FALSE(driver().tap("Button_DiaPlus"));
  driver().back();
  EXPECT_TRUE(driver().until(talks, 2)) << "it goes on by itself";
  EXPECT_EQ(hub()->currentScreen(), HubScreenId::Map);
}

TEST_F(JourneyStory, TheTovelSpotExplainsItselfOnce) {
  Director::get().replace(PlayScene::createScene(1, StageMode::TovelSpot));
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Touch"); }, 5));
  EXPECT_FALSE(Application::CurrentPlayScene->isRunning());
  listen();
  EXPECT_TRUE(driver().until([] { return Application::CurrentPlayScene->isRunning(); }, 10));
  EXPECT_GT(player()->getMapPage()->spot, 0) << "and is fished out";
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DEvent")->getCount(), 1);
  Application::CurrentPlayScene->restart();
  Director::get().replace(PlayScene::createScene(1, StageMode::TovelSpot));
  // Nobody listens this time. If the spot explained itself again, the trip would wait for a touch
  // and never run.
  EXPECT_TRUE(driver().until([] { return Application::CurrentPlayScene->isRunning(); }, 10));
}

// At midnight the sea gives way to the lobby, whoever is speaking.
TEST_F(JourneyStory, AChestOpensThoughItsStoryOutlastsTheDay) {
  hub()->GoToMapScene(false);
  hub()->GoToStory("S_Box", false);
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Touch"); }, 3));
  // Moves the hub to the lobby while the story still waits for a touch; the chest has to come all
  // the same once it is heard to its end.
  data()->resetMap();
  ASSERT_EQ(hub()->currentScreen(), HubScreenId::Main);
  listen();
  EXPECT_TRUE(driver().until([&] { return hub()->has("SummonBoxLayer"); }, 3));
}

TEST_F(JourneyStory, AChestClosesByItselfButNotUnderAQuestion) {
  hub()->showSummonBox({.kind = kBoxRare, .again = true});
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_MoreSummon"); }, 15));
  // Without dia the wish for another chest brings up a question, and that is what has to keep the
  // chest open.
  player()->setDia(0);
  driver().tap("Button_MoreSummon");
  ASSERT_TRUE(driver().until([&] { return driver().shows("PopUpUI"); }, 3));
  // Longer than the 30 seconds after which the chest at the end of this test has closed by itself.
  step(35);
  EXPECT_TRUE(hub()->has("SummonBoxLayer"));
  driver().back();
  step(0.5);
  ASSERT_TRUE(driver().tap("Button_Ok")) << driver().why();
  step(0.5);
  EXPECT_FALSE(hub()->has("SummonBoxLayer"));

  hub()->showSummonBox({.kind = kBoxMap});
  ASSERT_TRUE(driver().until([&] { return driver().shows("Button_Ok"); }, 15));
  step(30);
  EXPECT_FALSE(hub()->has("SummonBoxLayer"));
}

}  // namespace
}  // namespace game
