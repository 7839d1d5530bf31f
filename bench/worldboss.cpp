// The fight with the kraken at its fullest: thirty bombs, both of his arms in the water, blasts and drops.
// Run it alone, with SDL_VIDEODRIVER=offscreen where there is no screen.
#include <benchmark/benchmark.h>

#include "bench/Await.h"
#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/stage/Player.h"
#include "game/worldboss/WorldBossScene.h"
#include "phone/Journey.h"

namespace game {
namespace {

constexpr size_t kBombs = 30;

void run(benchmark::State& state, bool graphics) {
  phone::Journey journey({.graphics = graphics});
  journey.enterHub(R"("player": {"level": 60, "heart": 5},
                      "achievement": {"WB_Start": {"Count": 1, "Reward": 1}})");
  Director::get().replace(WorldBossScene::createScene());
  journey.driver.until(
      [] { return Application::CurrentWorldBossScene && Application::CurrentWorldBossScene->isRunning(); });
  WorldBossScene* fight = Application::CurrentWorldBossScene;
  for (auto _ : state) {
    fight->getPlayer()->setHP(fight->getPlayer()->getMaxHP());
    while (fight->bombs().size() < kBombs) fight->SpawnBomb();
    fight->showSkill(BothSides);
    for (int i = 0; i < 5; ++i) fight->showBombEffect({400, 300}, BombObject::Strong);
    journey.driver.tapAt({900, 300});
    state.SetIterationTime(secondsPerFrame(journey.driver));
  }
  state.counters["bombs"] = static_cast<double>(fight->bombs().size());
}

void FightLogic(benchmark::State& state) { run(state, false); }
BENCHMARK(FightLogic)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

// With every pixel; on software graphics it may take 12 ms.
void FightFrame(benchmark::State& state) { run(state, true); }
BENCHMARK(FightFrame)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

}  // namespace
}  // namespace game
