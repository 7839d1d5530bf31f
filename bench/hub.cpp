// The lobby while nobody touches it, and the way into it. Run it alone, with SDL_VIDEODRIVER=offscreen where
// there is no screen.
#include <benchmark/benchmark.h>

#include "bench/Await.h"
#include "game/hub/MasterScene.h"
#include "phone/Journey.h"

namespace game {
namespace {

constexpr const char* kPlayer =
    R"("player": {"level": 24, "heart": 4, "spend": 10}, "dailyreward": {"BGold": 7500})";

// What one frame takes, from the timers to the last pixel; it may be 4 ms.
void IdleHub(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  journey.enterHub(kPlayer);
  journey.driver.step(5);
  for (auto _ : state) state.SetIterationTime(secondsPerFrame(journey.driver));
}
BENCHMARK(IdleHub)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

// The same frame without its drawing: timers, rules, and keeping what has changed.
void UndrawnHub(benchmark::State& state) {
  phone::Journey journey;
  journey.enterHub(kPlayer);
  journey.driver.step(5);
  for (auto _ : state) journey.driver.step();
}
BENCHMARK(UndrawnHub)->Unit(benchmark::kMicrosecond)->Iterations(20000);

void OpenHub(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  journey.enterHub(kPlayer);
  SDL_Renderer* renderer = windowRenderer();
  for (auto _ : state) {
    Director::get().replace(MasterScene::createScene());
    journey.driver.step();
    journey.driver.step();
    await(renderer);
  }
}
BENCHMARK(OpenHub)->Unit(benchmark::kMillisecond)->Iterations(20)->UseRealTime();

}  // namespace
}  // namespace game
