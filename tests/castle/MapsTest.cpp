/*
 * Loads the map of each land and checks that it is large enough and has the start, boss, water and
 * treasure tiles the game needs, then that the tutorial's rows are clear of land and background
 * water.
 */
#include <gtest/gtest.h>

#include "engine/Format.h"
#include "engine/TileMap.h"
#include "game/data/DataMap.h"
#include "game/sync/MapManager.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

// Where the tutorial sails: a row of a land, from one column to another.
constexpr struct { int land, row, from, to; } kLessons[] = {{0, 4, 3, 9}, {1, 5, 4, 13}};

class Maps : public GameFixture {};

TEST_F(Maps, EveryLandHasWhatTheGameLooksFor) {
  for (int land = 0; land <= kLands; ++land) {
    SCOPED_TRACE(land);
    Ptr<TileMap> map = TileMap::create(format("TileMap/Map_%d.tmx", land));
    ASSERT_TRUE(map);
    EXPECT_GE(map->size().width, kCanvas.width);
    EXPECT_GE(map->size().height, kCanvas.height);
    // Ends at the first number without a layer, so the layers must be numbered from 1 without a
    // gap; a map with none passes.
    for (int chest = 1; const TileLayer* places = map->layer(format("Treasure%d", chest)); ++chest)
      EXPECT_GE(places->tiles().size(), 5u);
    const MapTiles tiles(*map);
    EXPECT_NE(tiles.start, Tile{});
    // Land 0 is the one without a boss.
    EXPECT_EQ(tiles.boss.size(), land > 0 ? 1u : 0u);
    EXPECT_GT(tiles.water.size(), 50u);
    EXPECT_FALSE(map->layer("Cloud")->has(tiles.start));
  }
  for (const auto& [land, row, from, to] : kLessons) {
    Ptr<TileMap> map = TileMap::create(format("TileMap/Map_%d.tmx", land));
    for (int column = from; column <= to; ++column)
      EXPECT_FALSE(map->layer("Land")->has({column, row}) || map->layer("BG_Water")->has({column, row}));
  }
}

}  // namespace
}  // namespace game
