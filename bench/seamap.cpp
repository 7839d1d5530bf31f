// The way over the sea map, which is searched inside the tap: less than a millisecond on the largest land.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "engine/Driver.h"
#include "engine/TileMap.h"
#include "game/castle/JumpPointSearch.h"

namespace game {
namespace {

constexpr const char* kLargest = "TileMap/Map_17.tmx";

void fill(JumpPointSearch& search, const TileMap& map, bool barred) {
  for (int row = 0; row < map.rows(); ++row) {
    for (int column = 0; column < map.columns(); ++column) {
      const Tile tile{column, row};
      // A ring around the boss: everything is searched in vain.
      const Tile boss = map.layer("Point")->tiles().front();
      const int away = std::max(std::abs(column - boss.column), std::abs(row - boss.row));
      const bool ring = barred && away == 1;
      search.setOpen(tile, !ring && !map.layer("Land")->has(tile) && !map.layer("BG_Water")->has(tile));
    }
  }
}

// From the start to the boss, at the other end.
void SearchLargestMap(benchmark::State& state) {
  Driver driver;
  Ptr<TileMap> map = TileMap::create(kLargest);
  if (!map) return state.SkipWithError("no such map");
  JumpPointSearch search(map->columns(), map->rows());
  fill(search, *map, state.range(0));
  const Tile start = map->layer("Start")->tiles().front(), boss = map->layer("Point")->tiles().front();
  size_t steps = 0;
  for (auto _ : state) steps = search.findPath(start, boss).size();
  state.counters["steps"] = static_cast<double>(steps);
}
BENCHMARK(SearchLargestMap)->ArgName("in vain")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game
