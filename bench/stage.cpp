// A crowded fishing stage: sixty swimmers, drops in the air, poison, ink, and the rod at work. Run it alone,
// with SDL_VIDEODRIVER=offscreen where there is no screen.
#include <benchmark/benchmark.h>

#include "bench/Await.h"
#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/SpawnManager.h"
#include "phone/Journey.h"

namespace game {
namespace {

constexpr const char* kPlayer = R"("player": {"level": 60, "heart": 5})";
constexpr size_t kSwimmers = 60;
constexpr int kDrops = 20;

// Keeps the stage as full as it gets, whatever the last second has landed.
void crowd(PlayScene* stage) {
  Player* angler = stage->getPlayer();
  angler->setHP(angler->getMaxHP());
  while (stage->getFishes().size() < kSwimmers) stage->getSpawner()->petSummonFish(1);
  for (int i = 0; i < kDrops; ++i) stage->dropGoods(kGoodsGold, 1, {568, 500});
  stage->CatchProcess_Special(kBlowfish);
  stage->CatchProcess_Special(kOctopus);
  angler->effectEmoticon(Player::Heart, true);
}

void run(benchmark::State& state, bool graphics) {
  phone::Journey journey({.graphics = graphics});
  journey.enterHub(kPlayer);
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  journey.driver.until(
      [] { return Application::CurrentPlayScene && Application::CurrentPlayScene->isRunning(); });
  PlayScene* stage = Application::CurrentPlayScene;
  for (auto _ : state) {
    crowd(stage);
    journey.driver.tapAt({900, 500});
    state.SetIterationTime(secondsPerFrame(journey.driver));
  }
  state.counters["swimmers"] = static_cast<double>(stage->getFishes().size());
}

// The game's logic alone; it may take 1.5 ms a frame.
void StageLogic(benchmark::State& state) { run(state, false); }
BENCHMARK(StageLogic)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

// With every pixel; on software graphics it may take 12 ms.
void StageFrame(benchmark::State& state) { run(state, true); }
BENCHMARK(StageFrame)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

}  // namespace
}  // namespace game
