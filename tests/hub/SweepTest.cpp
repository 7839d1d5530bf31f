/*
 * Compares the catch that SweepResult calculates with results written down for fixed seeds,
 * without any window of the hub. The fixture puts a tiny map and the tables in place, openSpots()
 * fetches the spots from a scripted server, and sail() sets the sea, the tile and the treasures
 * before each calculation. The order in which random numbers are drawn is part of the result, so
 * one more draw in the calculation can change the rows.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/Http.h"
#include "engine/Random.h"
#include "game/core/GameConfig.h"
#include "game/hub/SweepResult.h"
#include "tests/engine/ScriptedServer.h"
#include "tests/player/Device.h"

namespace game {
namespace {

constexpr const char* kSeas = R"({
  "Map2": {"l": 2.7, "nf": ["Normal_1", "Normal_2", "Normal_3"], "rf": ["Rare_1"], "sf": ["No", "Special_Octopus"]},
  "Map3": {"l": 2.7, "nf": ["Normal_1"], "rf": ["Rare_1"], "sf": ["Special_Robot"]},
  "Map5": {"l": 2.7},
  "Map7": {"l": 2.7, "nf": ["Normal_1", "Normal_2"], "rf": ["Rare_1"], "sf": ["Special_Robot"], "bf": ["Boss_7"]},
  "Map12": {"l": 2.7, "nf": ["Normal_1"], "rf": ["Rare_1"], "sf": ["Special_Robot"]}})";
// Column first, then row. kSpot is the only water that is neither the start nor the boss, so a
// spot has no other place to be.
constexpr Tile kStart{0, 0}, kSpot{1, 0}, kBoss{1, 1};
constexpr int kSpotNumber = 36;  // rare fish near home, tovel stones further out

// Cuts 5 characters in front and 4 behind: Icon_Fish_Rare_1.png has 20, and the 11 that remain are
// Fish_Rare_1.
std::string list(const Gains& gains) {
  std::string text;
  for (const auto& [icon, count] : gains) {
    std::string name = icon.substr(5, icon.size() - 9);  // without Icon_ and .png
    text += name + ":" + std::to_string(count) + " ";
  }
  return text;
}

// A sea of two rows: start and water above, a boss below.
class Sweep : public testing::Test {
 protected:
  Sweep() {
    device.scratch.put("TileMap/Map_1.tmx",
                       R"(<map orientation="orthogonal" width="2" height="2" tilewidth="10" tileheight="10">
        <layer name="Start" width="2" height="2"><data encoding="csv">1,0,0,0</data></layer>
        <layer name="Point" width="2" height="2"><data encoding="csv">0,0,0,1</data></layer>
        <layer name="Water" width="2" height="2"><data encoding="csv">1,1,0,1</data></layer></map>)");
    GameData::SaveGameData(DB_DOWN_MAP, kSeas);
    user->setUserData(Json::parse(R"({"mapinfo": {}})"), false);
    GameData::SaveGameData(DB_DOWN_PET, each(DataTrePet::names(kSavePets), R"({"NCnt":[9,9]})"));
    GameData::SaveGameData(DB_DOWN_TREASURE, each(DataTrePet::names(kSaveTreasures), R"({"NCnt":[9,9]})"));
  }

  // Pets are emptied and treasures set anew, so that pieces won in one row aren't counted in the
  // next.
  void sail(int map, Tile tile, int treasures) {
    MapManager::getInstance()->loadMapData(format("Map%d", map));
    user->setPetData({});
    user->setTreasureData(
        Json::parse(each(DataTrePet::names(kSaveTreasures), format(R"({"Lv":%d})", treasures))));
    user->dataPlayer.trip.path = {tile};
  }

  void openSpots() {
    std::string numbers;
    for (int i = 0; i < kLands * 5; ++i) numbers += (i ? "," : "") + std::to_string(kSpotNumber);
    ScriptedServer server([&](const std::string&) {
      return ScriptedServer::reply(R"({"code": 0, "nansu": [)" + numbers + "]}");
    });
    GameConfig::GAME_SERVER = server.url();
    // Requests are let through only while the spots are asked for. The scripted server has to live
    // until the loop below has fetched the answer.
    DataManager::getInstance()->RequestStopFlag = false;
    MapManager::getInstance()->requestSpotPoint();
    DataManager::getInstance()->RequestStopFlag = true;
    while (Http::waiting() > 0) {
      Http::update();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  Device device;
  UserData* user = UserData::getInstance();
};

// The same seed brings the same catch, on every machine and for ever. Treasures above level 1 are full.
TEST_F(Sweep, BringsWhatTheSeedSays) {
  struct Row {
    int map;
    Tile tile;
    StageMode mode;
    int treasures;
    uint32_t seed;
    const char* brings;  // score, gold, dia, tovel stones; goods; fish
  };
  // The first two rows differ only in the level of the treasures: at level 2 no piece of one is
  // brought, the gold is 1500 in place of 1410, and there is one Fish_Normal_1 less.
  const Row rows[] = {
      {2, kStart, StageMode::Normal, 1, 4,
       "21400 1410 0 0 Treasure_Normal_19:1 "
       "Fish_Rare_1:4 Fish_Normal_3:8 Fish_Normal_2:21 Fish_Normal_1:66 "},
      {2, kStart, StageMode::Normal, 2, 4,
       "21200 1500 0 0 "
       "Fish_Rare_1:4 Fish_Normal_3:8 Fish_Normal_2:21 Fish_Normal_1:65 "},
      {3, kSpot, StageMode::RareSpot, 1, 17,
       "17000 1395 0 0 Treasure_Normal_5:1 "
       "Fish_Rare_1:4 Fish_Normal_1:58 Fish_Hero_2:3 "},
      {12, kSpot, StageMode::TovelSpot, 1, 17,
       "7800 1155 5 3 Treasure_Rare_10:1 Treasure_Normal_14:1 Pet_Tovel:2 Get_TovelStone:3 "
       "Fish_Rare_Brontavel:1 Fish_Normal_Brontavel:26 Fish_Legend_Brontavel:1 Fish_Hero_2:2 "},
      {7, kBoss, StageMode::Boss, 1, 17,
       "6600 1305 5 0 Treasure_Rare_13:1 Treasure_Rare_1:1 Treasure_Normal_14:1 Pet_Slime:2 "
       "Fish_Normal_2:8 Fish_Normal_1:20 Fish_Legend_7:1 Fish_Hero_2:1 "},
  };
  openSpots();
  for (const Row& row : rows) {
    SCOPED_TRACE(format("map %d, treasures of level %d", row.map, row.treasures));
    sail(row.map, row.tile, row.treasures);
    // Seeded after sail(), so that nothing drawn while the sea is set up could shift the catch.
    Random::seed(row.seed);
    SweepResult result;
    result.calculateResults();
    EXPECT_EQ(result.place.mode, row.mode);
    EXPECT_EQ(
        format("%d %d %d %d ", result.ScoreTotal, result.GoldTotal, result.DiaTotal, result.TStoneTotal) +
            list(result.ItemResults) + list(result.FishResults),
        row.brings);
    // Pieces are the player's at once, and a spot serves one catch.
    int pieces = 0;
    for (const auto& owned : {user->dataTrePet.treasures, user->dataTrePet.pets})
      for (const ObjTrePet& one : owned) pieces += one.getCount();
    // Tovel stones are listed among the goods but aren't pieces, so they are taken off first. On
    // map 12 that is -3 + 1 + 1 + 2 + 3 = 4.
    int64_t won = -result.TStoneTotal;
    for (const auto& [icon, count] : result.ItemResults) won += count;
    EXPECT_EQ(pieces, won);
    // Relies on the order of StageMode, where the spots begin with GoldSpot.
    EXPECT_EQ(MapManager::getInstance()->enableSpot(), row.mode < StageMode::GoldSpot);
  }
}

TEST_F(Sweep, AnEmptySeaBringsNothing) {
  sail(5, kBoss, 1);
  // The boss on map 7 brings pieces of a pet; with no pets in the list there are none to bring
  // here.
  user->dataTrePet.pets.clear();
  SweepResult result;
  for (uint32_t seed = 1; seed <= 20; ++seed) {
    Random::seed(seed);
    result.calculateResults();
    EXPECT_EQ(result.ScoreTotal + result.GoldTotal + result.DiaTotal, 0);
    EXPECT_TRUE(result.ItemResults.empty() && result.FishResults.empty());
  }
}

}  // namespace
}  // namespace game
