/*
 * Drives the hub's window for starting a stage by taps on named buttons, and holds its texts,
 * prices, sweep results and the celebration of a cleared land against what the managers and the
 * server know. sail() enters with a given player and opens that window on a chosen kind of tile;
 * the tests go on from there or take the same steps with a tile of their own. The trip's path is
 * written directly in place of sailing there. MapManager and StatsManager are asked only after the
 * hub has been entered.
 */
#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/TileMap.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MapScene.h"
#include "game/player/StatsManager.h"
#include "game/sync/AchManager.h"
#include "game/sync/MapManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr int kGoldNumber = 110;  // what the server draws for a gold spot

// On the sea map, where a stage begins.
class JourneyPopups : public InHub {
 protected:
  enum Place { Water, Boss };

  // The player is the inside of a JSON object, without its braces. The first tap leads to the sea
  // map and the second opens the window for the tile where the trip stands, so the path has to be
  // set in between. A failed ASSERT leaves only this function; the calling test goes on.
  static void sail(Place place, const std::string& player) {
    enter("\"player\": {" + player + "}");
    tap("Button_Start");
    step(0.5);
    const MapTiles tiles(*TileMap::create(MapManager::getInstance()->getMapFile()));
    // front() needs a map with at least one tile of the wanted kind. The class name is spelled out
    // because the parameter player hides the method.
    InHub::player()->dataPlayer.trip.path = {place == Boss ? tiles.boss.front() : tiles.water.front()};
    tap("Button_Start");
    step(0.5);
    ASSERT_TRUE(driver().shows("Text_StageMode")) << driver().why();
    requests();
  }
  // Text_Count stands under more than one parent, so the parent is found first. The start window
  // has to be open.
  static std::string part(const char* parent, const char* name) {
    return hub()->gameStartLayer()->root()->find(parent)->find<Text>(name)->text();
  }
  static size_t cells(const char* list) {
    return hub()->gameStartLayer()->root()->find<ListView>(list)->items();
  }
};

TEST_F(JourneyPopups, TheStartTellsWhatWaitsHere) {
  // Map 3 suits level 25, which is 3 * 10 - 5. Five levels away, at 20 and 30, the text is still
  // Player_1; 31 is just beyond and gets Player_0, 19 gets Player_2, and 4, which is 21 below,
  // gets Player_3.
  struct Row {
    Place place;
    int map, level;
    const char *mode, *here, *strength;
  };
  // A map suits players around ten times its number less five.
  const Row rows[] = {{Water, 3, 30, "T_GS_Normal", "T_GS_Ref_Land3", "T_GS_Ref_Player_1"},
                      {Water, 3, 31, "T_GS_Normal", "T_GS_Ref_Land3", "T_GS_Ref_Player_0"},
                      {Water, 3, 19, "T_GS_Normal", "T_GS_Ref_Land3", "T_GS_Ref_Player_2"},
                      {Boss, 3, 20, "T_GS_Boss", "T_GS_Ref_Boss", "T_GS_Ref_Player_1"},
                      {Boss, 3, 4, "T_GS_Boss", "T_GS_Ref_Boss", "T_GS_Ref_Player_3"}};
  for (const Row& row : rows) {
    SCOPED_TRACE(row.level);
    // The land's own story was told before the first fog had cleared.
    sail(row.place, format(R"("map": %d, "level": %d, "spend": 1, "mapinfo": {"Map%d": {"map_clear": 1}})",
                           row.map, row.level, row.map));
    EXPECT_EQ(words("Text_Stage"), format(text("T_GS_Stage"), row.map));
    EXPECT_EQ(words("Text_StageMode"), text(row.mode));
    EXPECT_EQ(words("Text_Hint"), text(row.here) + (row.place == Boss ? "\n" : " ") + text(row.strength));
    // The normal ones that live here, special ones and a rare one; the boss brings his pet.
    const SpawnMapData& sea = *MapManager::getInstance()->getMapData();
    const size_t fish = sea.normal.size() + sea.specialFish().size() + 1;
    EXPECT_EQ(cells("ListView_Fish"), fish + (row.place == Boss));
    EXPECT_EQ(cells("ListView_Item"), row.place == Boss ? 6 : 5);
    EXPECT_EQ(driver().shows("Start_Bossmode"), row.place == Boss);
    EXPECT_FALSE(driver().shows("Button_Sweep")) << "the sea isn't cleared";
  }
  EXPECT_FALSE(driver().shows("Button_Buff_1"));
  driver().back();
  step(0.5);
  EXPECT_FALSE(driver().shows("Text_StageMode"));
  EXPECT_TRUE(hub()->mapScene() && driver().shows("Button_Buff_1"));
}

// A heart pays, or ten dia: always when the day's tries at the boss are used up.
TEST_F(JourneyPopups, AStageStartsOnceItCanBePaid) {
  enum Outcome { Starts, Asks, Lacks };
  struct Row {
    Place place;
    int hearts, dia, tries;
    Outcome outcome;
    const char* price;
  };
  // A stage costs 3 hearts at sea and 50 at the boss here, and nine dia are one short. The boss
  // rows with 50 hearts but 0 or -2 tries show that hearts don't help once the tries are gone.
  const Row rows[] = {{Water, 3, 0, 3, Starts, "3"},  {Water, 0, 10, 3, Asks, "10"},
                      {Water, 0, 9, 3, Lacks, "10"},  {Boss, 50, 0, 2, Starts, "50"},
                      {Boss, 0, 10, 2, Asks, "10"},   {Boss, 50, 10, 0, Asks, "10"},
                      {Boss, 50, 9, -2, Lacks, "10"}, {Boss, 0, 10, 0, Asks, "10"}};
  for (const Row& row : rows) {
    SCOPED_TRACE(format("%d hearts, %d dia, %d tries", row.hearts, row.dia, row.tries));
    sail(row.place, format(R"("map": 2, "level": 10, "heart": %d, "heart_timer": %lld, "dia": %d,
                              "mapinfo": {"Map2": {"map_boss": "%d:%lld"}})",
                           row.hearts, now(), row.dia, row.tries, now()));
    EXPECT_EQ(part(row.outcome == Starts ? "Start_Heart" : "Start_Dia", "Text_Count"), row.price);
    EXPECT_EQ(driver().shows("Start_Heart"), row.outcome == Starts);
    if (row.place == Boss) {
      const int most = StatsManager::getInstance()->getNowBossDaysMaxCount();
      // Tries below zero are shown with the sign turned round: 2 left of 3 would read 2/3, while
      // -2 gives the T_GS_Over text followed by (2).
      EXPECT_EQ(part("Panel_Result", "Text_Count"), row.tries > 0
                                                        ? format("%d/%d", row.tries, most)
                                                        : format("%s (%d)", text("T_GS_Over"), -row.tries));
    }
    Scene* here = Director::get().scene();
    tap("Button_OK");
    step(0.5);
    // The question is refused first, to see that a no leaves the start window and the scene as
    // they were.
    if (row.outcome != Starts) {
      EXPECT_EQ(words("Text_Contents"),
                row.outcome == Asks ? format(text("T_GS_IsSpendDia"), 10) : text("P_NoDia"));
      tap("Button_NO");
      step(0.5);
      EXPECT_TRUE(driver().shows("Text_StageMode"));
      EXPECT_EQ(Director::get().scene(), here);
      if (row.outcome == Lacks) continue;
      tap("Button_OK");
      tap("Button_YES");
      step(0.1);
    }
    EXPECT_NE(Director::get().scene(), here);
    EXPECT_TRUE(driver().shows("LoadingBar"));
    EXPECT_EQ(hubMemory()->ReturnToMapFlag, 1);
    EXPECT_EQ(requests(), (std::vector<std::string>{"SAVE_USER_DATA", "SAVE_TILE_DATA"}));
    EXPECT_EQ(stored().count("heart"), row.hearts) << "the stage takes the price";
  }
}

// Nothing is tapped after sail(): the open window has to notice the new path by itself. Another
// water tile keeps the very same layer, the boss's tile changes the text.
TEST_F(JourneyPopups, TheStartFollowsTheAvatar) {
  sail(Water, R"("map": 2, "level": 10)");
  const MapTiles tiles(*TileMap::create(MapManager::getInstance()->getMapFile()));
  const GameStartLayer* first = hub()->gameStartLayer();
  player()->dataPlayer.trip.path = {tiles.water.back()};
  step(0.3);
  EXPECT_EQ(hub()->gameStartLayer(), first) << "more of the same";
  player()->dataPlayer.trip.path = {tiles.boss.front()};
  step(0.3);
  EXPECT_EQ(words("Text_StageMode"), text("T_GS_Boss"));
}

// The hour's spot has something special, once.
TEST_F(JourneyPopups, AFishingSpotServesOneCatch) {
  // Five numbers for each land, all alike, so that a gold spot comes out whichever is picked.
  std::string numbers;
  for (int i = 0; i < kLands * 5; ++i) numbers += (i ? ", " : "") + std::to_string(kGoldNumber);
  server().control(
      "fault", R"({"request": "GET_SPOT15", "times": 9, "answer": {"code": 0, "nansu": [)" + numbers + "]}}");
  // Goes to one minute past the next full hour: at 1000 seconds into the hour that is 3600 - 1000
  // + 60 = 2660 seconds ahead.
  journey_->pass(3600 - now() % 3600 + 60);
  enter(R"("player": {"map": 2, "level": 10, "heart": 9, "mapinfo": {"Map2": {"map_clear": 200}}})");
  tap("Button_Start");
  step(0.5);
  player()->dataPlayer.trip.path = {MapManager::getInstance()->getSpotPos()};
  tap("Button_Start");
  step(0.5);
  EXPECT_EQ(words("Text_StageMode"), text("T_GS_SpotGold"));
  EXPECT_EQ(words("Text_Hint"), text("T_GS_Ref_Gold") + " " + text("T_GS_Ref_Player_1"));
  tap("Button_Sweep");
  step(0.5);
  // A gold spot doubles the bonus: if getNowGoldData() is 15, the text reads Bonus +30%.
  EXPECT_EQ(words("Text_BonusGold"),
            format("Bonus +%.0f%%", 2 * StatsManager::getInstance()->getNowGoldData()));
  tap("Button_OK");
  step(0.5);
  EXPECT_EQ(words("Text_StageMode"), text("T_GS_Normal"));

  // The next one goes while she looks at its window.
  auto* spots = MapManager::getInstance();
  driver().back();
  pass(720);
  EXPECT_TRUE(driver().until([&] { return spots->enableSpot(); }, 70));
  player()->dataPlayer.trip.path = {spots->getSpotPos()};
  tap("Button_Start");
  step(0.5);
  EXPECT_EQ(words("Text_StageMode"), text("T_GS_SpotGold"));
  // getSpotTime(false) is a point in time, so now() is taken off to get the seconds that remain.
  // The open window then has to fall back to the normal stage without a tap.
  pass(static_cast<double>(spots->getSpotTime(false) - now()));
  step(0.5);
  EXPECT_EQ(words("Text_StageMode"), text("T_GS_Normal"));
}

TEST_F(JourneyPopups, AClearedSeaCanBeSwept) {
  // The second itemcount is the sweep ticket. It pays for the first sweep, so the 5 hearts stay
  // untouched. Gold and dia start at 0, so what is stored later was won here.
  sail(Boss, R"("map": 2, "level": 10, "heart": 5, "gold": 0, "dia": 0, "itemcount": [0, 1, 0, 0, 0],
                "mapinfo": {"Map2": {"map_clear": 200}})");
  EXPECT_TRUE(driver().shows("Sweep_Ticket"));
  tap("Button_Sweep");
  step(0.1);
  ASSERT_TRUE(driver().shows("Text_Score")) << driver().why();
  // Again while it counts: nothing.
  tap("Button_Sweep");
  EXPECT_EQ(player()->getHeart(), 5);
  // The pieces that it found are saved in between.
  std::vector<std::string> heard = requests();
  // How many of these saves come depends on the catch, so they are taken out and the rest can be
  // compared in exact order.
  std::erase_if(
      heard, [](const std::string& type) { return type == "SAVE_TREASURE_DATA" || type == "SAVE_PET_DATA"; });
  EXPECT_EQ(heard, (std::vector<std::string>{"SAVE_TILE_DATA",     // the trip ends
                                             "SAVE_TILE_DATA",     // a try at the boss
                                             "SAVE_USER_DATA",     // the ticket
                                             "SAVE_ACHIEVE_DATA",  // one stage more
                                             "SAVE_ACHIEVE_DATA",  // the quest of that
                                             "SAVE_ACHIEVE_DATA",  // all fish
                                             "SAVE_ACHIEVE_DATA",  // dia won
                                             "SAVE_USER_DATA", "CHANGE_RANK_SCORE", "SAVE_TILE_DATA"}));
  EXPECT_GT(stored().count("gold"), 0);
  EXPECT_GT(stored().count("dia"), 0);
  EXPECT_EQ(player()->getItem("sweep"), 0);
  EXPECT_EQ(MapManager::getInstance()->getBossCount(),
            StatsManager::getInstance()->getNowBossDaysMaxCount() - 1);

  // Two hearts a sweep, until one is left.
  for (int hearts : {3, 1}) {
    const int64_t before = player()->getHeart();
    // Taps do nothing while a result is still counting, so tapping goes on until the hearts
    // change. It stops at the first change, which makes one sweep a round: 5 - 2 = 3, then 3 - 2 =
    // 1.
    ASSERT_TRUE(driver().until([&] {
      driver().tap("Button_Sweep");
      return player()->getHeart() != before;
    }));
    EXPECT_EQ(player()->getHeart(), hearts);
  }
  // The gold leaves 0 once the counting has begun, and three more seconds let it finish, so that
  // the next tap is heard. The one heart left is less than a sweep costs.
  EXPECT_TRUE(driver().until([&] { return words("Text_GetGold") != "0"; }));
  step(3);
  tap("Button_Sweep");
  EXPECT_TRUE(driver().until([] { return asks("P_NoSweep"); }));
  EXPECT_EQ(player()->getHeart(), 1);

  // One step back at a time: the question, the result, the start.
  for (const char* left : {"Text_Score", "Text_StageMode", "Button_Land"}) {
    driver().back();
    step(0.5);
    EXPECT_TRUE(driver().shows(left)) << left;
  }
}

TEST_F(JourneyPopups, AClearedLandIsCelebrated) {
  for (int map : {1, 3, kLands}) {
    SCOPED_TRACE(map);
    enter(format(R"("player": {"map": %d, "mapinfo": {"Map%d": {"map_clear": 150}}})", map, map));
    // Looked up after enter() and read before the celebration, so that the rise can be measured.
    // Of these lands only the third adds to this medal.
    const ObjAchieve* medal = achievements()->dataAchieve.getStoryPage("Medal_Strongman");
    const int before = medal->Count;
    tap("Button_Start");
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_Comment"); }, 5)) << driver().why();
    EXPECT_EQ(std::ranges::count(Audio::playingFiles(), "Sound/EffectSound/EffectSound_Clear.wav"), 1);
    EXPECT_EQ(driver().shows("List_3"), map < kLands) << "no land comes after the last";
    driver().back();
    step(0.3);
    EXPECT_TRUE(driver().shows("Text_Comment"));
    tap("Button_Next");
    step(0.3);
    EXPECT_FALSE(driver().shows("Text_Comment"));
    EXPECT_EQ(medal->Count, before + (map == 3));
  }
  // For some seconds only, it waits for nobody.
  enter();
  // Called on the hub itself. The tap on Button_Next doesn't end it: it is still there 1.5 seconds
  // in, and gone by 3.5.
  hub()->showLandClear(3);
  step(1);
  tap("Button_Next");
  step(0.5);
  EXPECT_TRUE(hub()->has("LANDCLEAR"));
  step(2);
  EXPECT_FALSE(hub()->has("LANDCLEAR"));
}

}  // namespace
}  // namespace game
