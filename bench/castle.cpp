// The castle's island with a building on every site, while it is scrolled: what one frame takes, from the
// timers to the last pixel, at every step of the zoom. Run it alone, with SDL_VIDEODRIVER=offscreen where
// there is no screen.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "bench/Await.h"
#include "engine/TileMap.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "phone/Journey.h"

namespace game {
namespace {

void buildEverywhere() {
  const Ptr<TileMap> map = TileMap::create("TileMap/Map_Castle.tmx");
  const TileLayer* sites = map->layer("Target");
  for (Tile site : sites->tiles()) {
    for (ObjBuild& kind : player()->dataBuild.buildings) {
      if (kind.size != sites->intProperty(site, "Portal") || !kind.processBuy(kind.getBuyIndex())) continue;
      kind.processSelect(kind.getEnableIndex(), site);
      break;
    }
  }
}

// A frame may take 16 ms.
void ScrollCastle(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  journey.enterHub(R"("player": {"level": 60})");
  buildEverywhere();
  auto tap = [&](const char* name) {
    const bool done = journey.driver.until([&] { return journey.driver.tap(name); }, 10);
    journey.driver.step(0.3);
    return done;
  };
  bool there = tap("Button_Castle");
  for (int64_t zoom = 0; zoom < state.range(0); ++zoom) there = there && tap("Button_ScaleMap");
  MasterScene* hub = Application::CurrentMasterScene;
  if (!there || !hub->has("TileCastle")) return state.SkipWithError("the castle doesn't open");
  auto* view = hub->find<ScrollView>("ScrollView_Map");
  view->inner()->run(forever(sequence({moveBy(1, {-200, 100}), moveBy(1, {200, -100})})));
  for (auto _ : state) state.SetIterationTime(secondsPerFrame(journey.driver));
}
BENCHMARK(ScrollCastle)
    ->ArgName("zoom")
    ->DenseRange(0, 4)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(6)
    ->UseManualTime();

}  // namespace
}  // namespace game
