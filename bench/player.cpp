#include <benchmark/benchmark.h>

#include "tests/player/Device.h"

namespace game {
namespace {

// Half a megabyte: all tables, and every sea deep in fog. On a device that stores all of it for the first
// time.
void LoginWithAllTables(benchmark::State& state) {
  std::string text = Device::loginReply(205);
  for (auto _ : state) {
    state.PauseTiming();
    auto device = std::make_unique<Device>();
    state.ResumeTiming();
    device->login(Json::parse(text));
    state.PauseTiming();
    device.reset();
    state.ResumeTiming();
  }
  state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(text.size()));
}
BENCHMARK(LoginWithAllTables)->Unit(benchmark::kMillisecond);

void StatsOfEverything(benchmark::State& state) {
  Device device;
  device.login(Json::parse(Device::loginReply()));
  for (auto _ : state) StatsManager::getInstance()->resetValue();
}
BENCHMARK(StatsOfEverything)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game
