/*
 * Turns loosely typed JSON and option texts into the bounded numbers and lists that records are
 * made of. Values out of range are pulled to a limit instead of wrapping, and a member that is no
 * array gives an empty list.
 */
#include "game/data/Records.h"

#include <cmath>

#include "game/core/Numbers.h"

namespace game {

// {"a", 1, 3} gives a1, a2 and a3; a run left at its defaults, 0 and -1, gives the bare name once
// and skips the loop.
std::vector<std::string> recordNames(std::initializer_list<NameRun> runs) {
  std::vector<std::string> names;
  for (const NameRun& run : runs) {
    if (run.last < run.first) names.emplace_back(run.name);
    for (int i = run.first; i <= run.last; ++i) names.push_back(run.name + std::to_string(i));
  }
  return names;
}

int readInt(const Json& value, int otherwise) { return toInt(value.asCount(otherwise)); }

int64_t readLong(const Json& value, int64_t otherwise) {
  constexpr int64_t kLargest = 1'000'000'000'000'000'000;
  return std::clamp(value.asCount(otherwise), -kLargest, kLargest);
}

std::vector<int> readInts(const Json& array) {
  std::vector<int> values;
  if (!array.isArray()) return values;
  values.reserve(array.size());
  array.each([&](std::string_view, const Json& value) { values.push_back(readInt(value)); });
  return values;
}

std::vector<std::string> readTexts(const Json& array) {
  std::vector<std::string> values;
  if (!array.isArray()) return values;
  values.reserve(array.size());
  array.each([&](std::string_view, const Json& value) { values.push_back(value.asText()); });
  return values;
}

void writeInts(JsonWriter& json, std::string_view name, const std::vector<int>& values) {
  json.key(name).beginArray();
  for (int value : values) json.value(value);
  json.endArray();
}

int truncate(double value) {
  // Clamping lets a NaN through, and casting that to int is undefined, so it has to leave first.
  if (std::isnan(value)) return 0;
  return static_cast<int>(
      std::clamp<double>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// "atk:5|def:3" gives two effects. The key is the first part and the value the last, so "a:b:5"
// reads as a with 5.
std::vector<Effect> readEffects(std::string_view options) {
  constexpr float kLargest = 1e9f;
  std::vector<Effect> effects;
  for (const std::string& option : UtilManager::tokenize(options, "|")) {
    std::vector<std::string> parts = UtilManager::tokenize(option, ":");
    if (parts.empty()) continue;
    // Bounded, so that sums of them stay numbers.
    const float value = std::clamp(UtilManager::StringToFloat(parts.back()), -kLargest, kLargest);
    effects.push_back({parts.front(), value});
  }
  return effects;
}

}  // namespace game
