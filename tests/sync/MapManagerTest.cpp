/*
 * Checks MapManager against a made-up map of 4 x 3 tiles, a saved table of maps and a local server
 * that answers with spot numbers. The fixture stores the map and the table first and then makes
 * map 2 the player's current one, which the tests rely on when they name no map. Results are read
 * from the manager or from the player's own record of map 2, which the manager writes to. Time
 * moves only where a test sets the clock, so each window and each midnight is hit to the second.
 */
#include <gtest/gtest.h>

#include <thread>

#include "game/core/GameConfig.h"
#include "tests/engine/ScriptedServer.h"
#include "tests/player/Device.h"

namespace game {
namespace {

constexpr int64_t kHour = 1'699'999'200;  // a full hour, 800 seconds before the device's time

// 4 x 3 tiles, layers by name, rows from the top.
std::string tileMap(std::initializer_list<std::pair<const char*, const char*>> layers) {
  std::string text = R"(<map orientation="orthogonal" width="4" height="3" tilewidth="10" tileheight="10">)";
  for (auto [name, data] : layers) {
    text +=
        format(R"(<layer name="%s" width="4" height="3"><data encoding="csv">%s</data></layer>)", name, data);
  }
  return text + "</map>";
}

class MapManagerTest : public ::testing::Test {
 protected:
  MapManagerTest() {
    // Tiles are named as column and row, both from 0: the 1 in the second row and second column of
    // Start is {1, 1}, and the one in Point is {2, 0}.
    device.scratch.put("TileMap/Map_2.tmx", tileMap({{"Start", "0,0,0,0, 0,1,0,0, 0,0,0,0"},
                                                     {"Point", "0,0,1,0, 0,0,0,0, 0,0,0,0"},
                                                     {"Bridge", "0,0,0,0, 0,0,0,1, 0,0,0,0"},
                                                     {"Portal", "0,0,0,0, 0,0,0,0, 0,0,0,1"},
                                                     {"Water", "1,0,1,0, 0,1,0,1, 1,0,0,1"}}));
    GameData::SaveGameData(DB_DOWN_MAP, R"({"Map2": {"f": "TileMap/Map_2.tmx", "l": 2, "d": 7, "nf": ["A"]},
        "Map3": {"f": "../../secret.tmx"}, "Map4": null})");
    user->setUserData(Json::parse(R"({"map": 2, "mapinfo": {"Map2": {"map_clear": 50}}})"), false);
  }

  // The server's numbers for the five windows of every map.
  void spots(const std::vector<int>& windows) {
    JsonWriter reply;
    // One flat list: five numbers for map 1, five for map 2 and so on, so the map has to be the
    // outer loop.
    reply.beginObject().add("code", 0).key("nansu").beginArray();
    for (int map = 1; map <= kLands; ++map) {
      for (int number : windows) reply.value(number);
    }
    std::string body = reply.endArray().endObject().take();
    ScriptedServer server([body](const std::string&) { return ScriptedServer::reply(body); });
    GameConfig::GAME_SERVER = server.url();
    // Requests are let out for this one call only; with the flag set again, the server sees
    // exactly one.
    DataManager::getInstance()->RequestStopFlag = false;
    maps->requestSpotPoint();
    DataManager::getInstance()->RequestStopFlag = true;
    // The server lives only as long as this function, so the answer has to be in before it
    // returns.
    while (Http::waiting() > 0) {
      Http::update();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_EQ(server.requests().size(), 1u);
    EXPECT_NE(server.requests()[0].find(R"("request_type":"GET_SPOT15","user_id":"dev-1")"),
              std::string::npos);
  }
  void at(int64_t second) { device.clock.setWall(second * 1'000'000); }

  Device device;
  UserData* user = UserData::getInstance();
  MapManager* maps = MapManager::getInstance();
};

TEST_F(MapManagerTest, ReadsTheMapAndItsTiles) {
  EXPECT_EQ(maps->getLocalFactor(), 2);
  EXPECT_EQ(maps->getDamagePerSec(), 3.5f);
  EXPECT_EQ(maps->findNowMapStartIndex(), (Tile{1, 1}));
  EXPECT_TRUE(maps->isBossPoint({2, 0}));
  EXPECT_FALSE(maps->isBossPoint({1, 1}));
  EXPECT_FALSE(maps->loadMapData("Map9"));
  EXPECT_EQ(user->getMap(), 2);
  EXPECT_TRUE(maps->loadMapData("Map3"));
  EXPECT_EQ(user->getMap(), 3);
  EXPECT_EQ(maps->getMapFile(), "TileMap/Map_1.tmx");  // not out of the game's files
  GameData::SaveGameData(DB_DOWN_MAP, "");
  EXPECT_FALSE(maps->loadMapData("Map2"));
}

// A window begins every 720 seconds. The first is probed at its edges: closed at second 0, open
// from 1 to 599, closed at 600. The type depends on the map as well as on the number: in the
// fourth window, 45 means kSpotTovel on map 5 but kSpotRare on map 2.
TEST_F(MapManagerTest, SpotsOpenInTheirWindows) {
  EXPECT_EQ(maps->getSpotType(2), kSpotNone);
  maps->loadMapData("Map2");
  at(kHour + 30);
  spots({130, 131, 151, 45, 40});
  struct {
    int second, map, type;
  } cases[] = {{0, 2, kSpotNone},      {1, 2, kSpotGold},     {599, 2, kSpotGold},   {600, 2, kSpotNone},
               {721, 2, kSpotRare},    {1441, 2, kSpotNone},  {2161, 5, kSpotTovel}, {2161, 2, kSpotRare},
               {2881, 12, kSpotTovel}, {2881, 18, kSpotNone}, {2881, 0, kSpotNone}};
  for (auto& c : cases) {
    at(kHour + c.second);
    EXPECT_EQ(maps->getSpotType(c.map), c.type) << c.second << " on map " << c.map;
  }

  // Water without start, boss point and bridge, column by column: (0,0) (0,2) (3,2). 130 mod 3 is 1.
  at(kHour + 100);
  EXPECT_EQ(maps->getSpotPos(), (Tile{0, 2}));
  // A used spot stays shut for the rest of its window, even if the hour is checked again; second
  // 800 lies in the next window and opens a new one.
  maps->setSpotState(true);
  EXPECT_EQ(maps->getSpotPos(), Tile{});
  EXPECT_FALSE(maps->enableSpot());
  maps->checkSpotHour();
  EXPECT_FALSE(maps->enableSpot());
  at(kHour + 800);
  maps->checkSpotHour();
  EXPECT_TRUE(maps->enableSpot());
  EXPECT_EQ(maps->getSpotPos(), (Tile{0, 2})) << "131 mod 3 would be the whirlpool";
  at(kHour + 3600);
  maps->checkSpotHour();
  EXPECT_FALSE(maps->enableSpot());
}

// The record is the tries left and the start of the day they belong to. Reading the count hands
// out the day's three, while spending doesn't. After three tries and a refused fourth it holds -1,
// which lasts until second 86399 of the day; one second later there are three again.
TEST_F(MapManagerTest, BossTriesComeBackAtMidnight) {
  ObjMapData* map = user->dataMap.getMapPage(2);
  int64_t today = DataManager::getInstance()->getTodayStartTime();
  EXPECT_FALSE(maps->spendBossCount());  // never given any
  EXPECT_EQ(maps->getBossCount(), 3);
  EXPECT_EQ(map->map_boss, format("3:%lld", today));
  for (bool left : {true, true, true, false}) EXPECT_EQ(maps->spendBossCount(), left);
  EXPECT_EQ(map->map_boss, format("-1:%lld", today));
  at(today + 86399);
  EXPECT_EQ(maps->getBossCount(), -1);
  at(today + 86400);
  EXPECT_EQ(maps->getBossCount(), 3);
}

TEST_F(MapManagerTest, FogIsKeptAsText) {
  maps->setMapCloud({{3, 4}, {5, 4}});
  EXPECT_EQ(user->dataMap.getMapPage(2)->cloud, "3,4,5,4");
  EXPECT_EQ(maps->getMapCloud(2), (std::vector<Tile>{{3, 4}, {5, 4}}));
  // Half a pair at the end is dropped: of "3,4,5" only the tile (3, 4) is left.
  user->dataMap.getMapPage(2)->cloud = "3,4,5";
  EXPECT_EQ(maps->getMapCloud(), (std::vector<Tile>{{3, 4}}));
  maps->setMapCloud({});
  EXPECT_EQ(user->dataMap.getMapPage(2)->cloud, "0");
}

}  // namespace
}  // namespace game
