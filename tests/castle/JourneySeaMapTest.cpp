/*
 * Sails the sea map by touch and checks the boat, the fog, the purse and the stories. sail()
 * writes a save with a land, a tile and a map state and goes to the sea; from there touch() names
 * tiles, while step() and journey_->pass() move the time. Waits are mostly counted in tileTime(),
 * the seconds for one tile, so they follow the speed the game itself reports. Interruptions come
 * as lookAway(), which rebuilds the sea, or as a new enterHub(), at times after kill(), and what
 * was paid, seen or travelled must come out the same.
 */
#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Chance.h"
#include "game/core/ServerClock.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MapScene.h"
#include "game/player/StatsManager.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// The helpers look up the hub, the sea and the boat at each call. lookAway() and open() build the
// sea anew, so a pointer kept across them would be stale.
class JourneySeaMap : public InHub {
 protected:
  // In a land, at a tile; (0, 0) is where its journey begins.
  static void sail(int land, Tile tile = {}, int state = 0, const char* cloud = "0") {
    // For land 1 and tile {11, 5} this writes map 1, pathx [11], pathy [5] and an entry Map1; the
    // default tile leaves both lists empty. The cloud text is a flat list of columns and rows, so
    // "9,5" is one tile of fog. Gold begins at 0, so the purse shows directly what was earned.
    journey_->enterHub(
        format(R"("player": {"level": 30, "dia": 100, "gold": 0, "map": %d, "pathx": [%s], "pathy": [%s],
                                  "mapinfo": {"Map%d": {"map_clear": %d, "cloud": "%s", "map_pos": {"x": 0, "y": 0}}}})",
               land, tile == Tile{} ? "" : std::to_string(tile.column),
               tile == Tile{} ? "" : std::to_string(tile.row), land, state, cloud));
    open();
  }
  static void open() {
    settle();
    tap("Button_Start");
    step(0.5);
    ASSERT_TRUE(sea());
  }

  // Null while the hub shows no map. boat(), here(), fog() and touch() use it unchecked, so they
  // need an open sea.
  static TileMapLayer* sea() { return hub()->mapScene() ? hub()->mapScene()->seaMap() : nullptr; }
  static PathFinder* boat() { return sea()->avatar(); }
  static Tile here() { return boat()->getPosIndex(); }
  static ObjMapData& page() { return *player()->dataMap.getMapPage(player()->getMap()); }
  // getMoveTime counts milliseconds, step() seconds.
  static double tileTime() { return StatsManager::getInstance()->getMoveTime() / 1000.0; }
  // A land whose fog is gone has no Cloud layer at all, and that counts as 0.
  static size_t fog() {
    return sea()->map()->layer("Cloud") ? sea()->map()->layer("Cloud")->tiles().size() : 0;
  }
  static void touch(Tile tile) {
    driver().tapAt(sea()->map()->toCanvas(sea()->IndexToPosition(tile)));
    // These 0.05 seconds already belong to the trip. Tests that stop the boat at an exact moment
    // take them off again.
    step(0.05);
  }

  // She looks at something else on her phone, and the sea is built anew when she comes back.
  static void lookAway() {
    journey_->toBackground();
    journey_->toForeground();
  }

  // Touches until the story is over.
  static void listen() {
    ASSERT_TRUE(driver().until([] { return driver().shows("Button_Touch"); }, 5));
    // A hundred touches at 0.2 seconds allow a story about 20 seconds, so one that never ends
    // can't hang the test.
    for (int i = 0; i < 100 && hub()->has("StoryLayer"); ++i) {
      driver().tapAt({568, 500});
      step(0.2);
    }
  }
};

TEST_F(JourneySeaMap, TheBoatSailsTileByTile) {
  sail(1);
  ASSERT_EQ(here(), (Tile{4, 5}));
  const size_t fogBefore = fog();
  touch({7, 5});
  EXPECT_TRUE(driver().shows("Text_TripTime"));
  // The boat counts as being on the nearest tile, so at 0.4 of the way it is still on the one it
  // left. The other 0.6 brings it to the next centre, and the loop begins again one column on.
  for (int column = 4; column < 7; ++column) {
    step(tileTime() * 0.4);
    EXPECT_EQ(here(), (Tile{column, 5}));
    EXPECT_TRUE(driver().shows("Button_DirectMove"));
    step(tileTime() * 0.6);
  }
  step(0.1);
  EXPECT_EQ(here(), (Tile{7, 5}));
  EXPECT_FALSE(player()->getTileIsMove() || driver().shows("Button_DirectMove"));

  // What was seen is paid, and is still clear when the map is opened again.
  const size_t seen = fogBefore - fog();
  EXPECT_GT(seen, 0u);
  EXPECT_EQ(player()->getGold(), static_cast<int64_t>(seen) * 10);
  EXPECT_GE(page().map_clear, 1);
  tap("Button_ExitMap");
  open();
  EXPECT_EQ(fog(), fogBefore - seen);
  EXPECT_EQ(here(), (Tile{7, 5}));

  // Land, fog and the open sea are no place to sail to, and scrolling is no tap.
  for (Tile wall : {Tile{7, 4}, Tile{0, 5}, Tile{13, 9}}) {
    touch(wall);
    EXPECT_FALSE(player()->getTileIsMove());
  }
  const Vec2 point = sea()->map()->toCanvas(sea()->IndexToPosition(Tile{5, 5}));
  driver().drag(point, point + Vec2{0, 60});
  EXPECT_FALSE(player()->getTileIsMove());

  // Fog lies in the strait, and the way leads round the island.
  sail(1, {}, 50, "9,5");
  touch({11, 5});
  EXPECT_TRUE(player()->getTileIsMove());
  EXPECT_EQ(std::ranges::count(player()->dataPlayer.trip.path, Tile{9, 5}), 0);
}

TEST_F(JourneySeaMap, ATapThatWasMeantForTheSeaPaysNoDiamond) {
  sail(1, {}, 100);
  touch({11, 5});
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_DirectMove"); }, 1));
  const Rect button = driver().see("Button_DirectMove")->canvasBox();
  // The button is already seen but takes no press yet, so a finger that was aiming at the water
  // costs nothing.
  step(0.9);
  driver().tapAt(button.centre());
  EXPECT_EQ(player()->getDia(), 100) << "it has only just come up";
  const Vec2 sign{button.left() - 50, button.centre().y};
  for (const Vec2 dry : {sign, driver().see("Text_MapName")->canvasBox().centre(),
                         driver().see("UI_GoldCount_bg")->canvasBox().centre()}) {
    driver().tapAt(dry);
    // The front of the path is the goal. Had one of these taps reached the water, another tile
    // would stand there.
    EXPECT_EQ(player()->dataPlayer.trip.path.front(), (Tile{11, 5})) << "no water at " << dry.x;
  }
  tap("Button_DirectMove");
  const int64_t paid = player()->getDia();
  EXPECT_LT(paid, 100);

  // The last second is free.
  step(1);
  touch({8, 5});
  // timeLeft counts milliseconds, so the press falls into the last 0.9 seconds, where ending the
  // trip costs nothing.
  ASSERT_TRUE(driver().until([] { return sea()->travelling() && sea()->avatar()->timeLeft() < 900; }));
  ASSERT_TRUE(driver().tap("Button_DirectMove")) << driver().why();
  EXPECT_EQ(player()->getDia(), paid);
  EXPECT_FALSE(player()->getTileIsMove()) << "she has arrived";
}

TEST_F(JourneySeaMap, TheTripGoesOnWhileTheGameIsClosed) {
  sail(1, {}, 100);
  touch({11, 5});
  ASSERT_TRUE(player()->getTileIsMove());
  settle();
  const int64_t start = player()->getTileTime();
  auto passed = [&] { return static_cast<double>(UtilManager::getServerCurrentMilliTime() - start) / 1000; };

  // The game is killed and started again.
  journey_->enterHub();
  // Aims at 3.5 tiles of the 7. What has passed since the start is taken off, and so are 1.2
  // seconds for opening the map again; max keeps the wait from falling below zero.
  journey_->pass(std::max(3.5 * tileTime() - passed() - 1.2, 0.0));
  open();
  // The dotted index has a tile's centre at .5, so half a tile is taken off to compare with whole
  // columns. After 3.5 tiles from column 4 the boat should be at 7.5.
  const float column = sea()->PositionToIndexDot(boat()->position()).x - 0.5f;
  EXPECT_NEAR(column, 4 + passed() / tileTime(), 0.05);
  const double left = static_cast<double>(boat()->timeLeft()) / 1000;
  EXPECT_NEAR(left, 7 * tileTime() - passed(), 0.1);
  // Looks 0.1 seconds before the reckoned arrival and then 0.1 after it, so the trip must end on
  // time and not merely at some time.
  step(left - 0.1);
  EXPECT_TRUE(player()->getTileIsMove());
  step(0.2);
  EXPECT_FALSE(player()->getTileIsMove());
  EXPECT_EQ(boat()->position(), sea()->IndexToPosition(Tile{11, 5}));

  // And once more, for longer than the way back takes.
  touch({8, 5});
  settle();
  journey_->pass(3600);
  journey_->enterHub();
  open();
  EXPECT_EQ(here(), (Tile{8, 5}));
  EXPECT_FALSE(player()->getTileIsMove());
}

TEST_F(JourneySeaMap, AnotherTapTurnsTheBoatAndItsOwnTileStopsIt) {
  sail(1, {}, 100);
  touch({9, 5});
  // She is about 1.3 tiles out when she turns. With 1500 milliseconds for a tile the bound below
  // is 2250, which holds if she turns on the spot; sailing on to the next centre first would leave
  // more than two tiles to go.
  step(tileTime() * 1.3);
  touch({4, 5});
  step(0.1);
  EXPECT_FALSE(maps()->MapAvatarFacing);
  EXPECT_LT(boat()->timeLeft(), 1500 * 1.5);
  step(tileTime() * 1.5);
  EXPECT_EQ(boat()->position(), sea()->IndexToPosition(Tile{4, 5}));

  touch({9, 5});
  // At 1.7 tiles from column 4 the nearest centre is column 6, so that is her own tile. Touching
  // it must bring her to its centre and end the trip there.
  step(tileTime() * 1.7);
  const Tile stopped = here();
  touch(stopped);
  step(tileTime());
  EXPECT_EQ(boat()->position(), sea()->IndexToPosition(stopped));
  EXPECT_FALSE(player()->getTileIsMove());
}

TEST_F(JourneySeaMap, ABoatUnderWayKeepsItsSpeed) {
  sail(1, {}, 100);
  touch({8, 5});
  step(tileTime() * 1.5);
  // The time left is taken before the buff. The boat must still be sailing 0.2 seconds before that
  // time and lie at the goal 0.1 after it, even though the sea was rebuilt in between.
  const double left = static_cast<double>(boat()->timeLeft()) / 1000;
  data()->shopItemApplication("c_buffmoveh");
  driver().back();
  lookAway();
  step(left - 0.2);
  EXPECT_TRUE(player()->getTileIsMove());
  step(0.3);
  EXPECT_EQ(boat()->position(), sea()->IndexToPosition(Tile{8, 5}));
}

// Whoever turns beside a tile's centre, or stops just where two tiles meet, never lies on land.
TEST_F(JourneySeaMap, TheBoatStopsOnWaterWhereverItIsStopped) {
  sail(5, {8, 1}, kMapFogRemoved);
  // The land at {7, 2} touches the way from {7, 1} to {6, 2}, so a careless choice of the nearest
  // tile could land on it. If the map changed there, the stops below would prove nothing.
  ASSERT_TRUE(sea()->isWallTileAtIndex({7, 2}, true));
  auto stop = [](const char* where) {
    driver().tapAt(sea()->map()->toCanvas(boat()->position()));
    EXPECT_TRUE(driver().until([] { return !player()->getTileIsMove(); }, 5));
    EXPECT_FALSE(sea()->isWallTileAtIndex(here(), true)) << where;
    EXPECT_EQ(boat()->position(), sea()->IndexToPosition(here()));
  };
  auto sailTo = [](Tile tile) {
    touch(tile);
    EXPECT_TRUE(driver().until([&] { return !player()->getTileIsMove(); }, 20));
    ASSERT_EQ(here(), tile);
  };
  // Turns at {7, 1} before its centre is reached, then stops her at five moments of the new way,
  // from a fifth of a tile's time to a whole one.
  for (double moment : {0.2, 0.4, 0.6, 0.8, 1.0}) {
    sailTo({8, 1});
    touch({7, 1});
    EXPECT_TRUE(driver().until([] { return here() == Tile{7, 1}; }, 5));
    touch({6, 2});
    step(moment * tileTime());
    stop("after a turn");
  }
  for (int frame = -3; frame <= 3; ++frame) {
    sailTo({7, 1});
    touch({6, 2});
    // Seven stops, one frame apart, around the middle between two tiles, where the nearest one
    // changes. The 0.05 seconds that touch() has used are taken off.
    step(tileTime() / 2 + frame / 60.0 - 0.05);
    stop("at the corner");
  }
  const Tile stopped = here();
  tap("Button_ExitMap");
  open();
  EXPECT_EQ(here(), stopped);
}

TEST_F(JourneySeaMap, DiaEndTheTripAtOnce) {
  sail(1, {}, 100);
  touch({5, 5});
  step(0.3);
  EXPECT_EQ(words("Text_MovingCost"), "1");
  const Vec2 far = sea()->map()->toCanvas(sea()->IndexToPosition(Tile{12, 5}));  // 12 seconds
  // The touch is sent by hand because touch() would let time pass. The price must already be the
  // new one when the very next press could come.
  Director::get().touchBegan(0, far);
  Director::get().touchEnded(0, far);
  EXPECT_EQ(words("Text_MovingCost"), "2") << "nobody sails on for the price of the trip before";
  step(0.3);
  tap("Button_DirectMove");
  // Pressed again during the jump and once more after it. Of 100 dia 98 are left, so the price of
  // 2 was taken a single time.
  driver().tap("Button_DirectMove");
  EXPECT_TRUE(driver().until([] { return here() == Tile{12, 5}; }, 3));
  driver().tap("Button_DirectMove");
  EXPECT_EQ(player()->getDia(), 98) << "paid once, however often it is pressed";
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DMoveDirect")->getCount(), 1);
  step(2);
  EXPECT_FALSE(player()->getTileIsMove() || boat()->jumping());

  // One dia isn't enough for the way back to column 4, so a window opens while the dia stays and
  // the boat sails on.
  player()->setDia(1);
  touch({4, 5});
  step(0.3);
  tap("Button_DirectMove");
  step(0.5);
  EXPECT_TRUE(hub()->has("PopUpUI"));
  EXPECT_TRUE(player()->getTileIsMove());
  EXPECT_EQ(player()->getDia(), 1);
}

// So that the boat isn't still under way on another phone.
TEST_F(JourneySeaMap, TheServerHearsThatItHasArrivedAtOnce) {
  for (const int state : {100, kMapFogRemoved}) {
    sail(1, {}, state);
    touch({12, 5});
    step(0.3);
    tap("Button_DirectMove");
    step(3);
    // Reads what was stored, not what the game holds in memory. Only the tile reached may be left
    // of the path, and no trip may be marked as under way.
    const Json trip = stored();
    EXPECT_FALSE(trip.flag("move")) << state;
    EXPECT_EQ(trip["pathx"].dump(), "[12]") << state;
  }
}

TEST_F(JourneySeaMap, ASweepOnTheWayEndsTheTrip) {
  sail(1, {}, kMapFogRemoved);
  touch({11, 5});
  // After 2.2 tiles she is nearest to column 6. The eight tile times that follow would be enough
  // to reach column 11, so staying at 6 shows that the trip has ended.
  step(tileTime() * 2.2);
  hub()->showGameResult();
  step(tileTime() * 8);
  EXPECT_EQ(here(), (Tile{6, 5}));
  EXPECT_EQ(data()->getNowTileMapIndex(), here());
  EXPECT_FALSE(player()->getTileIsMove());
}

TEST_F(JourneySeaMap, ALandTellsItsStoryOnceThoughTheGameWasAway) {
  sail(3);
  ASSERT_TRUE(hub()->has("StoryLayer"));
  lookAway();
  step(0.5);
  // The story was showing when the sea was rebuilt. Were it queued again besides being shown, it
  // would be told twice.
  EXPECT_TRUE(hubMemory()->PendingStoryQueue.empty());
  listen();
  tap("Button_ExitMap");
  tap("Button_Start");
  step(1);
  EXPECT_FALSE(hub()->has("StoryLayer"));
}

TEST_F(JourneySeaMap, APinLeadsBackToABoatOutOfSight) {
  sail(2, {}, kMapFogRemoved);
  const std::vector<Tile> water = MapTiles(*TileMap::create(maps()->getMapFile())).water;
  // The largest sum of column and row is the water farthest from the map's first corner, out of
  // sight in each of the three views below. The boat is put there without a trip.
  boat()->setPositionForIndex(std::ranges::max(water, {}, [](Tile tile) { return tile.column + tile.row; }));
  for (Vec2 view : {Vec2{0, 0}, Vec2{0, 100}, Vec2{60, 0}}) {
    hub()->find<ScrollView>("ScrollView_Map")->jumpToPercent(view.x, view.y);
    step(0.1);
    EXPECT_TRUE(driver().tap("Marker")) << driver().why();
    step(0.1);
    EXPECT_FALSE(driver().shows("Marker"));
  }
}

TEST_F(JourneySeaMap, AnArrowThatIsHeldLeadsToTheLastLandAndBack) {
  sail(1);
  tap("Button_Land");
  for (int land = 1; land <= kLands; ++land) {
    Ptr<TileMap> map = TileMap::create(format("TileMap/Map_%d.tmx", land));
    // The map file itself says how many chests there are: layers Treasure1, Treasure2 and so on
    // are counted up to the first number without one. Two of them should read [2/2].
    int chests = 0;
    while (map->layer(format("Treasure%d", chests + 1))) ++chests;
    EXPECT_EQ(hub()->find(format("Button_Land_%d", land))->find<Text>("Text_Treasure")->text(),
              format("[%d/%d]", chests, chests));
  }
  for (const auto& [arrow, land] :
       {std::pair{"Button_SlideRight", "Button_Land_17"}, {"Button_SlideLeft", "Button_Land_1"}}) {
    driver().press(driver().see(arrow)->canvasBox().centre());
    // The arrow disappears at the end of the row, so holding it until then needs no count of the
    // lands passed.
    EXPECT_TRUE(driver().until([arrow = arrow] { return !driver().shows(arrow); }, 5));
    driver().release();
    EXPECT_TRUE(driver().shows(land));
  }
}

TEST_F(JourneySeaMap, ATapTooManyOnAnArrowLeadsToNoLand) {
  sail(9, {}, 100);
  tap("Button_Land");
  const Vec2 arrow = driver().see("Button_SlideLeft")->canvasBox().centre();
  driver().press(arrow);
  ASSERT_TRUE(driver().until([] { return !driver().shows("Button_SlideLeft"); }, 5));
  driver().release();
  // The arrow has just gone, and its place now belongs to a land. A tap 0.6 seconds later is still
  // meant for the arrow and must choose nothing; after another second the same spot chooses land
  // 1.
  step(0.6);
  driver().tapAt(arrow);
  EXPECT_EQ(hub()->currentScreen(), HubScreenId::Land);
  step(1);
  driver().tapAt(arrow);
  EXPECT_EQ(player()->getMap(), 1) << "later on she means the land";
}

TEST_F(JourneySeaMap, TheLandsAreShownFromWhereSheIs) {
  for (int land : {1, 5, 12, kLands}) {
    sail(land, {}, kMapFogRemoved);
    tap("Button_Land");
    const Rect here = hub()->find(format("Button_Land_%d", land))->canvasBox();
    EXPECT_TRUE(here.left() >= 0 && here.right() <= kCanvas.width) << land << ": " << here.left();
  }
}

TEST_F(JourneySeaMap, TheViewStaysWhereItIsWhileTheBoatSails) {
  sail(14, {}, kMapFogRemoved);
  // Where the map's own origin lies on the canvas. It changes with each scroll, so an equal value
  // means that the view stood still.
  const auto corner = [] { return sea()->map()->toCanvas({}); };
  const Vec2 before = corner();
  touch({13, 10});
  ASSERT_TRUE(player()->getTileIsMove());
  ASSERT_TRUE(driver().until([] { return !player()->getTileIsMove(); }, 60));
  EXPECT_EQ(corner(), before);
}

TEST_F(JourneySeaMap, AChestDriftsByForWhoWatchesAFilm) {
  sail(1, {}, 100);
  uint32_t lucky = 0;
  // Looks for a seed whose first draw at one half succeeds. The seed is set again before each try,
  // so the number that ends the loop gives that same luck later on.
  for (Random::seed(lucky); !UtilManager::isCalculateProbability(0.5f); Random::seed(lucky)) ++lucky;
  touch({11, 5});
  auto offered = [&] {
    // Seeded before each look, so that the game's next draw is the lucky one. Without this the
    // chest would come by chance and the test would fail now and then.
    Random::seed(lucky);
    return asks("P_ShowAdMap");
  };
  ASSERT_TRUE(driver().until(offered, 5));
  EXPECT_TRUE(player()->getTileIsMove()) << "the boat sails on";
  tap("Button_YES");
  EXPECT_TRUE(driver().until([] { return hub()->has("SummonBoxLayer"); }, 30));
}

TEST_F(JourneySeaMap, AQuestionAboutDiaIsAboutTheStageWhereItWasAsked) {
  sail(1, {11, 5}, 100);
  // Without hearts the start leads to a question about dia. The boat reaches the boss while it is
  // open, and then the boss's window must come first: its OK has to be pressed before the YES that
  // leaves the hub.
  player()->setHeart(0);
  touch({13, 5});  // where the boss waits
  tap("Button_Start");
  tap("Button_OK");
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_YES"); }, 2));
  EXPECT_TRUE(driver().until([] { return here() == Tile{13, 5}; }, 10));
  step(1);
  EXPECT_TRUE(driver().shows("Text_Daily")) << "the boss has a window of his own, and nothing is asked yet";
  tap("Button_OK");
  tap("Button_YES");
  EXPECT_TRUE(driver().until([] { return !hub(); }, 3)) << "off to the stage";
}

TEST_F(JourneySeaMap, AChestsStoryIsToldOverTheShop) {
  sail(2, {21, 5}, 100);
  touch({20, 5});
  // The shop opens while the boat still has a tile to go, so the chest is reached with another
  // screen in front.
  hub()->GoToBuyDia();
  step(tileTime() + 0.1);
  ASSERT_EQ(here(), (Tile{20, 5}));
  listen();
  EXPECT_TRUE(driver().until([] { return driver().tap("Button_Ok"); }, 15)) << "what the box gives";
}

TEST_F(JourneySeaMap, AChestOpensOnceADay) {
  sail(2, {21, 5}, 100);
  EXPECT_TRUE(sea()->map()->layer("Treasure1")->visible());
  // The touch is on land, yet it counts for the chest and brings the boat to the water beside it.
  touch({19, 4});  // the box itself, on land
  step(tileTime() + 0.1);
  EXPECT_EQ(here(), (Tile{20, 5}));
  EXPECT_FALSE(sea()->map()->layer("Treasure1")->visible());
  settle();
  // The game is killed in the middle of its story: nothing was given yet, so it opens again.
  journey_->enterHub();
  open();
  listen();
  ASSERT_TRUE(driver().until([] { return driver().tap("Button_Ok"); }, 15)) << "what the box gives";
  step(0.5);
  tap("Button_ExitMap");
  open();
  EXPECT_FALSE(sea()->map()->layer("Treasure1")->visible());
  EXPECT_FALSE(hub()->has("StoryLayer"));
  auto treasure = [] { return DataManager::getInstance()->isTreasureState(); };
  // The state remembers the opened chest and isn't 0 until the day changes; a day later it must
  // fall back to 0.
  EXPECT_NE(treasure(), 0);
  journey_->pass(86400);
  // The new day closes the map by itself.
  EXPECT_TRUE(driver().until([&] { return treasure() == 0 && !driver().shows("Button_ExitMap"); }, 30));
}

TEST_F(JourneySeaMap, AChestGivesOneBoxThoughSheLooksAwayInItsStory) {
  sail(2, {21, 5}, 100);
  touch({20, 5});
  ASSERT_TRUE(driver().until([] { return hub()->has("StoryLayer"); }, 5));
  lookAway();
  listen();
  ASSERT_TRUE(driver().until([] { return driver().tap("Button_Ok"); }, 15));
  step(1);
  EXPECT_FALSE(hub()->has("StoryLayer"));
  // Only the first chest is noted, and no second story follows the box.
  EXPECT_EQ(data()->isTreasureState(), 1);
}

TEST_F(JourneySeaMap, AChestGivesOneBoxThoughItsStoryWaitsForAnother) {
  sail(2, {21, 5}, 100);
  const int before = achievements()->dataAchieve.getAchievePage("Lotto")->getCount();
  touch({20, 5});
  // This story starts before the boat arrives, so the chest's own has to wait behind it, and the
  // sea is rebuilt while it waits. The Lotto count then tells how many boxes really came: one more
  // than before.
  hub()->GoToStory("Tovel_Clear", false);
  step(tileTime() + 0.1);
  ASSERT_EQ(here(), (Tile{20, 5}));
  lookAway();
  listen();
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("Lotto")->getCount(), before + 1);
}

TEST_F(JourneySeaMap, AFilmsBoxLeavesTheChestOnTheIslandClosed) {
  sail(2, {21, 5}, 100);
  touch({20, 5});
  // The film is offered just before the boat reaches the chest, so two boxes are due at once. The
  // film's is taken and the game killed; the chest's story must then come again, as its box was
  // not given yet.
  hub()->showRewardVideoAd();
  step(tileTime() + 0.1);
  ASSERT_EQ(here(), (Tile{20, 5}));
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return hub()->has("SummonBoxLayer"); }, 30));
  settle();
  journey_->kill();
  journey_->enterHub();
  open();
  EXPECT_TRUE(driver().until([] { return hub()->has("StoryLayer"); }, 2));
}

TEST_F(JourneySeaMap, PortalsCarryTheBoatThereAndBack) {
  sail(4, {4, 11}, 100);
  touch({2, 11});
  EXPECT_TRUE(driver().until([] { return here() == Tile{22, 14}; }, 5));
  step(1);
  EXPECT_FALSE(boat()->jumping() || player()->getTileIsMove());
  // The stored tile has to follow the jump as well, or the next opening would put the boat back at
  // the first portal.
  EXPECT_EQ(DataManager::getInstance()->getNowTileMapIndex(), (Tile{22, 14}));
  // Touching the tile where she already lies is no trip, but on a portal it takes her back.
  touch({22, 14});
  EXPECT_TRUE(driver().until([] { return here() == Tile{2, 11}; }, 2));
}

TEST_F(JourneySeaMap, TheFirstPortalIsExplainedOnce) {
  constexpr Tile kHere{11, 11}, kThere{18, 6};
  sail(3, {9, 11}, 50);
  touch(kHere);
  listen();
  EXPECT_TRUE(driver().until([&] { return here() == kThere; }, 5));
  step(2);
  touch(kThere);
  EXPECT_TRUE(driver().until([&] { return here() == kHere; }, 2));
  EXPECT_FALSE(hub()->has("StoryLayer"));
}

// Its story goes on meanwhile.
TEST_F(JourneySeaMap, WhoLooksAwayInAPortalArrives) {
  sail(3, {9, 11}, 50);
  touch({11, 11});
  ASSERT_TRUE(driver().until([] { return hub()->has("StoryLayer"); }, 5));
  // Taps the story onward just until the jump begins, so the app is left with both the story and
  // the jump unfinished.
  while (!boat()->jumping()) {
    driver().tapAt({568, 500});
    step(0.1);
  }
  lookAway();
  listen();
  EXPECT_EQ(here(), (Tile{18, 6}));
}

// Held with both hands, the phone feels a thumb all the time.
TEST_F(JourneySeaMap, AThumbOnTheWaterLeavesButtonsAwake) {
  sail(4, {4, 11}, 100);
  constexpr int kThumb = 7;
  const Vec2 water = sea()->map()->toCanvas(sea()->IndexToPosition(Tile{2, 11}));
  // This finger is never lifted, so the tap on the button comes as a second one beside it.
  Director::get().touchBegan(kThumb, water);
  tap("Button_Start");
  EXPECT_TRUE(hub()->has("GameStartLayer"));
}

TEST_F(JourneySeaMap, WhoLooksAwayOnTheWayIntoTheFogArrives) {
  // The only fog lies at the far end of the portal. If leaving during the jump merely moved the
  // boat, that tile would stay covered and fog() would be 1.
  sail(4, {4, 11}, 50, "22,14");
  touch({2, 11});
  ASSERT_TRUE(driver().until([] { return boat()->jumping(); }, 5));
  lookAway();
  step(1);
  EXPECT_EQ(here(), (Tile{22, 14}));
  EXPECT_EQ(fog(), 0u);
}

TEST_F(JourneySeaMap, FogPaysOnceThoughSheLooksAwayAsItGoes) {
  sail(1);
  const size_t fogBefore = fog();
  touch({7, 5});
  ASSERT_TRUE(player()->getTileIsMove());
  // Goes frame by frame and leaves the app in the very frame in which gold came in. A tile paid
  // but not stored as clear would pay again, and the sum at the end would be too high.
  while (player()->getTileIsMove()) {
    const int64_t gold = player()->getGold();
    step(kFrame);
    if (player()->getGold() != gold) lookAway();
  }
  step(0.2);
  EXPECT_EQ(player()->getGold(), static_cast<int64_t>(fogBefore - fog()) * 10);
}

TEST_F(JourneySeaMap, AClearedLandOpensUp) {
  sail(4, {}, 150, "20,3,21,3,22,3");
  EXPECT_EQ(page().map_clear, 200);
  EXPECT_FALSE(sea()->map()->layer("Cloud") || sea()->map()->layer("Bridge"));
  // Three tiles at 10 make 30, and the bridge adds another 10.
  EXPECT_EQ(player()->getGold(), 40) << "three tiles of fog and a bridge";
  EXPECT_FALSE(sea()->isWallTileAtIndex({16, 9}, true)) << "where the bridge was";
  EXPECT_TRUE(hub()->has("LANDCLEAR"));
  tap("Button_Next");
  listen();
  tap("Button_ScaleMap");
  step(0.2);
  EXPECT_FALSE(driver().shows("UI_DiaCount_bg"));
  lookAway();
  EXPECT_TRUE(driver().shows("UI_DiaCount_bg")) << "the sea is built anew";
  touch({5, 8});
  EXPECT_TRUE(player()->getTileIsMove());

  // The same land at an earlier state: the bridge is still a wall, and there is no button for the
  // whole view.
  sail(4, {}, 100);
  EXPECT_TRUE(sea()->isWallTileAtIndex({16, 9}, true));
  EXPECT_FALSE(driver().shows("Button_ScaleMap"));
}

TEST_F(JourneySeaMap, TheViewEndsWhereTheMapDoes) {
  sail(9, {}, kMapFogRemoved);
  const auto corner = [] { return sea()->map()->toCanvas({}); };
  // Nine long pulls are meant to go past the edge. The map's origin must then lie exactly on the
  // canvas's, with no gap beside it.
  for (int pulls = 0; pulls < 9; ++pulls) driver().drag({300, 200}, {900, 500});
  step(1);
  EXPECT_EQ(corner(), Vec2{});
  tap("Button_ScaleMap");
  const Vec2 whole = corner();
  driver().drag({500, 200}, {500, 500});
  step(1);
  EXPECT_EQ(corner(), whole);
}

// The game is killed while she reads it, and again.
TEST_F(JourneySeaMap, ACelebrationThatWasCutShortComesAgain) {
  sail(4, {}, kMapCleared);
  // The map is opened three times in all, and the celebration is cut off twice. The purse must
  // still hold 10 and not 30, though the celebration itself returns each time.
  for (int cut = 0; cut < 2; ++cut) {
    EXPECT_TRUE(driver().until([] { return driver().shows("LANDCLEAR"); }, 4));
    journey_->kill();
    journey_->enterHub();
    open();
  }
  step(1);
  EXPECT_EQ(player()->getGold(), 10) << "the bridge pays once";
  tap("Button_Next");
  EXPECT_TRUE(driver().until([] { return hub()->has("StoryLayer"); }, 5));
  listen();
  settle();
  journey_->kill();
  journey_->enterHub();
  open();
  step(1);
  EXPECT_FALSE(hub()->has("LANDCLEAR"));
}

TEST_F(JourneySeaMap, ACelebrationIsSeenOnceThoughSheLooksAway) {
  sail(3, {}, kMapCleared);
  ASSERT_TRUE(driver().until([] { return driver().shows("LANDCLEAR"); }, 5));
  lookAway();
  tap("Button_Next");
  listen();
  tap("Button_NO");
  step(1);
  EXPECT_FALSE(hub()->has("LANDCLEAR"));
  // The count tells what the screen can't: the land's story was told once, although the sea was
  // built twice.
  EXPECT_EQ(achievements()->dataAchieve.getStoryPage("Medal_Strongman")->getCount(), 1);
}

TEST_F(JourneySeaMap, ACelebrationIsSeenOnceOnWhateverPhone) {
  // kill() drops what is held in memory, and the same social id goes with each phone. What one of
  // them shows must therefore depend on what was stored for the player.
  auto take = [](const char* phone) {
    settle();
    journey_->kill();
    journey_->takePhone(phone);
    GameData::SaveGameData(DB_SOCIAL_ID, "Gmina");
  };
  take("");
  sail(4, {}, kMapCleared);
  take("other");
  journey_->enterHub();
  open();
  EXPECT_TRUE(driver().until([] { return driver().shows("LANDCLEAR"); }, 4));
  tap("Button_Next");
  listen();
  for (const char* phone : {"", "other"}) {
    take(phone);
    journey_->enterHub();
    open();
    // Waits longer than the four seconds in which the celebration came above, so its absence isn't
    // just lateness.
    step(5);
    EXPECT_FALSE(hub()->has("LANDCLEAR"));
  }
  take("");
}

TEST_F(JourneySeaMap, TheSpotOfTheHourCountsDown) {
  sail(3, {}, 100);
  const MapManager* spots = MapManager::getInstance();
  // The spot comes by the clock, so up to two hours of game time may pass until there is one with
  // a place and a kind.
  ASSERT_TRUE(driver().until(
      [&] { return spots->getSpotPos() != Tile{} && spots->getSpotType() != kSpotNone; }, 7200));
  step(0.2);
  Node* spot = sea()->map()->child("Ani_Effect_Spot");
  ASSERT_TRUE(spot && spot->visible());
  EXPECT_EQ(sea()->PositionToIndex(sea()->map()->child("sprSpot")->position()), spots->getSpotPos());
  // getSpotTime gives the moment at which the spot ends, so the server's time is taken off. With
  // 95 seconds left the timer reads 01:35.
  const auto left = [&] { return spots->getSpotTime(false) - UtilManager::getServerNowTime(); };
  const auto* timer = spot->find<Text>("Text_Timer");
  EXPECT_TRUE(driver().until([&] { return timer->text() == format("%.2d:%.2d", left() / 60, left() % 60); },
                             1));  // at its next look
  journey_->pass(static_cast<double>(left()) + 1);
  step(0.2);
  EXPECT_FALSE(spot->visible());
}

TEST_F(JourneySeaMap, AnotherLandIsChosen) {
  journey_->enterHub(
      R"("player": {"map": 1, "mapinfo": {"Map1": {"map_clear": 200}, "Map2": {"map_clear": -100}}})");
  open();
  tap("Button_Land");
  step(0.5);
  EXPECT_FALSE(driver().tap("Button_Land_3")) << "it is closed";
  tap("Button_Land_2");
  step(0.5);
  ASSERT_TRUE(sea());
  EXPECT_EQ(player()->getMap(), 2);
  EXPECT_EQ(here(), (Tile{2, 7}));
}

// What the tutorial's script does; the player's own taps wait meanwhile.
TEST_F(JourneySeaMap, TheTutorialSailsByItself) {
  journey_->enterHub();
  settle();
  DataManager::getInstance()->setTutorial(Lesson::Sailing);
  hub()->GoToTutoMap();
  step(0.5);
  ASSERT_TRUE(sea());
  EXPECT_EQ(here(), (Tile{3, 4}));
  touch({5, 4});
  EXPECT_FALSE(player()->getTileIsMove());
  // The script's own call still moves the boat while touches are refused. From column 3 to 9 it is
  // six tiles, hence the wait below.
  sea()->tFuncMoveToPos({9, 4});
  step(6 * tileTime() + 0.1);
  EXPECT_EQ(boat()->position(), sea()->IndexToPosition(Tile{9, 4}));
  hub()->mapScene()->goTutorialFastMove({3, 4});
  EXPECT_TRUE(driver().until([] { return here() == Tile{3, 4}; }, 3));
  step(2);
  EXPECT_FALSE(boat()->jumping());

  // The sea of the lessons is no place to come back to.
  hub()->GoToMainScene(false);
  // Coming back by the usual way must lead to land 1 at its start, {4, 5}, and not to {3, 4},
  // where the lesson left the boat.
  hub()->GoToMapScene(false);
  step(0.5);
  EXPECT_EQ(player()->getMap(), 1);
  EXPECT_EQ(here(), (Tile{4, 5}));
  // DataManager is one shared instance, so the lesson is ended here and not left on for what runs
  // next.
  DataManager::getInstance()->setTutorial(Lesson::Over);
}

}  // namespace
}  // namespace game
