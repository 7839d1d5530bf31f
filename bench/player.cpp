#include <benchmark/benchmark.h>

#include "tests/player/Device.h"

namespace game {
namespace {

// Half a megabyte: all tables, and every sea deep in fog.
void LoginWithAllTables(benchmark::State& state) {
  Device device;
  std::string text = Device::loginReply(205);
  for (auto _ : state) device.login(Json::parseLoose(text));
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
