/*
 * Checks two layers that open over the hub: the theatre, where stories can be watched again, and a
 * panel that changes the account at a touch. Each test enters the hub with an account made to fit,
 * since its progress decides which stories are open and its dia and gold what the buttons do to
 * them. The panel's changes are looked at twice, in the running game and, after it is closed, in
 * what was stored.
 */
#include <gtest/gtest.h>

#include "game/core/SoundManager.h"
#include "game/hub/MainScene.h"
#include "game/hub/TestLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyTheatre : public InHub {
 protected:
  static void openTheatre() {
    tap("Button_MoreMenu");
    tap("Button_Story");
    ASSERT_TRUE(driver().until([] { return driver().shows("ListView_Story"); }));
  }
  static bool canWatch(const char* name) { return hub()->find<Widget>(name)->enabled(); }
  static void listen() {
    for (int i = 0; i < 80 && driver().shows("Button_Touch"); ++i) {
      driver().tapAt({568, 500});
      step(0.2);
    }
  }
};

TEST_F(JourneyTheatre, WhatWasSeenCanBeSeenAgain) {
  enter(R"("player": {"dia": 40, "mapinfo": {"Map2": {"map_clear": 200}, "Map3": {"map_clear": 60}}})");
  // Marked before the theatre is opened, so that its list already counts this story as seen.
  achievements()->dataAchieve.getStoryPage("WB_Enter")->setWatching();
  openTheatre();
  EXPECT_EQ(hub()->find<ListView>("ListView_Story")->items(), 25u);
  struct Row {
    const char* name;
    bool open;
  };
  // Map2 is far enough for both of its stories. Map3 at 60 has its entrance and its portal open
  // but not its end, and a medal that wasn't won stays shut.
  for (const Row& row : {Row{"Tutorial_9", true}, Row{"WB_Enter", true}, Row{"WB_Start", false},
                         Row{"Map2_Clear", true}, Row{"Map2_Boss", true}, Row{"Map3_Enter", true},
                         Row{"Map3_Warp", true}, Row{"Map3_Clear", false}, Row{"Medal_Adult", false}})
    EXPECT_EQ(canWatch(row.name), row.open) << row.name;

  // A lesson shown again points at nothing, opens nothing and changes nothing.
  tap("Tutorial_1");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_Touch"); }));
  MainScene* lobby = hub()->mainScene();
  listen();
  EXPECT_FALSE(hub()->has("TutorialLayer"));
  // The very same object, so the lobby wasn't built anew behind the lesson.
  EXPECT_EQ(hub()->mainScene(), lobby);
  EXPECT_EQ(data()->getTutorial(), 0);
  EXPECT_TRUE(driver().shows("ListView_Story")) << "the theatre stays open";

  tap("Tutorial_2");
  step(0.3);
  EXPECT_EQ(sounds()->CurrentBgmId, Music::None) << "a lesson begins in silence";
  tap("Button_Skip");
  step(0.3);
  EXPECT_FALSE(hub()->has("TutorialLayer"));
  driver().back();
  step(0.3);
  EXPECT_TRUE(driver().shows("Button_Start"));
}

TEST_F(JourneyTheatre, TheDevelopersPanelChangesTheGameAtATouch) {
  enter(R"("player": {"dia": 40, "gold": 100, "level": 90, "heart": 3})");
  TestLayer::open(hub());
  step(0.3);
  tap("Button_3");
  EXPECT_EQ(player()->getDia(), 50040);
  tap("Button_4");
  EXPECT_EQ(player()->getDia(), 40);
  // Each touch takes 50000 away. The first goes from 50040 to 40; the second would fall below
  // nothing and stops at 0.
  tap("Button_4");
  EXPECT_EQ(player()->getDia(), 0);
  tap("Button_6");
  EXPECT_EQ(player()->getLevel(), 1);
  tap("Button_open_2");
  EXPECT_EQ(data()->isMapState(2), 150);
  tap("Button_close_2");
  EXPECT_EQ(data()->isMapState(2), 0);
  tap("TestLayer/Button_Close");
  // Asked only after the panel is closed: the account as stored has to agree with what the game
  // showed.
  EXPECT_EQ(stored().count("dia"), 0);
  EXPECT_EQ(stored().count("level"), 1);

  // The whole account goes, once she is sure.
  TestLayer::open(hub());
  tap("Button_reset");
  tap("Button_NO");
  EXPECT_EQ(stored().count("level"), 1);
  tap("Button_reset");
  tap("Button_YES");
  EXPECT_TRUE(driver().until([] { return words("Text_Contents") == "다시 시작해주세요"; })) << driver().why();
  EXPECT_FALSE(stored().present());
}

}  // namespace
}  // namespace game
