// The way into the game, without the logo and the loading bar's own time. Run it alone, with
// SDL_VIDEODRIVER=offscreen where there is no screen.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "bench/Await.h"
#include "game/core/Application.h"
#include "game/hub/SplashScreen.h"
#include "phone/Journey.h"

namespace game {
namespace {

// From the start of the program's own work to the first picture of the title; it may be 1 s.
void StartToTitle(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  for (auto _ : state)
    state.SetIterationTime(secondsOf([&] {
      journey.launch();
      journey.driver.step();  // in which the phone tells its id
      Director::get().replace(SplashScreen::createScene());
      journey.driver.step();
      journey.driver.step();
    }));
}
BENCHMARK(StartToTitle)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

// From the touch on the title to the first picture of the hub; it may be 2 s. While the bar fills, no frame
// should be long.
void TouchToHub(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  journey.enterHub();
  double longest = 0;
  for (auto _ : state) {
    journey.launch();
    while (!journey.driver.shows("Bg_Title_1/Button_Start"))
      longest = std::max(longest, secondsOf([&] {
                           journey.driver.until([] { return true; });
                           journey.driver.step();
                         }));
    state.SetIterationTime(secondsOf([&] {
      journey.driver.tap("Bg_Title_1/Button_Start");
      journey.driver.until([] { return Application::CurrentMasterScene.get() != nullptr; });
      journey.driver.step();
    }));
  }
  state.counters["longest frame while loading, ms"] = longest * 1000;
}
BENCHMARK(TouchToHub)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

}  // namespace
}  // namespace game
