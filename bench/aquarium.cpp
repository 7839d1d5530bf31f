// Each bowl with ten fish that swim and drop coins. Run it alone, with SDL_VIDEODRIVER=offscreen where there
// is no screen.
#include <benchmark/benchmark.h>

#include "bench/Await.h"
#include "engine/Format.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "phone/Journey.h"

namespace game {
namespace {

constexpr int kFish = 10;

std::string bowls(int64_t since) {
  std::string fish, times, all;
  for (int i = 1; i <= kFish; ++i) {
    fish += format("%s\"Normal_%d\"", i > 1 ? ", " : "", i);
    times += format("%s%lld", i > 1 ? ", " : "", since);
  }
  for (int bowl = 1; bowl <= 4; ++bowl)
    all += format(R"(%s"bowl%d": {"fish": [%s], "time": [%s], "savegold": 0, "level": 10})",
                  bowl > 1 ? ", " : "", bowl, fish, times);
  return R"("bowl": {)" + all + "}";
}

std::string book() {
  std::string fish;
  for (int i = 1; i <= kFish; ++i)
    fish += format(R"(%s"Normal_%d": {"Count": 0, "Reward": 20})", i > 1 ? ", " : "", i);
  return R"("achievement": {)" + fish + "}";
}

// One frame, from the timers to the last pixel, while the coins fall; it may be 8 ms.
void Bowl(benchmark::State& state) {
  phone::Journey journey({.graphics = true});
  const int64_t now = journey.driver.clock().wallMicros() / 1'000'000;
  journey.enterHub(bowls(now - 290) + ", " + book());
  hubMemory()->LastBowlIndex = static_cast<int>(state.range(0));
  Application::CurrentMasterScene->GoToBowlScene();
  journey.driver.step(6);
  for (auto _ : state) state.SetIterationTime(secondsPerFrame(journey.driver));
}
BENCHMARK(Bowl)->DenseRange(1, 4)->Unit(benchmark::kMillisecond)->Iterations(8)->UseManualTime();

}  // namespace
}  // namespace game
