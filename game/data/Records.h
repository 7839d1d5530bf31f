#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/Game.h"

// What all record tables share. A table has fixed names; each name gives one record, built at login from the
// player's section of that name and the downloaded table's entry of that name. A new login builds all records
// anew: look a record up again instead of keeping its pointer across a login.
//
// Numbers: levels, counts, slots and prices in tables are int, as on the wire. Currencies, scores, health and
// times are int64_t; prices of the store have cents and are double. Additions stop at the ends of int instead
// of wrapping round.
namespace game {

// Names that end in a running number, or one single name.
struct NameRun {
  const char* name;
  int first = 0, last = -1;
};
std::vector<std::string> recordNames(std::initializer_list<NameRun> runs);

// `read` fills a record that has its name already, and says whether there is such a record at all.
template <class Record, class Read>
std::vector<Record> readRecords(const std::vector<std::string>& names, Read read) {
  std::vector<Record> records;
  records.reserve(names.size());
  for (const std::string& name : names) {
    Record record;
    record.name = name;
    if (read(record)) records.push_back(std::move(record));
  }
  return records;
}

// Null when no record has exactly this name.
template <class Record>
Record* findRecord(std::vector<Record>& records, std::string_view name) {
  auto found = std::find_if(records.begin(), records.end(), [&](const Record& r) { return r.name == name; });
  return found == records.end() ? nullptr : &*found;
}

inline int toInt(int64_t value) {
  return static_cast<int>(
      std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
inline int addInt(int64_t a, int64_t b) { return toInt(toInt(a) + int64_t{toInt(b)}); }

// A number that may also be written as text.
int readInt(const Json& value, int otherwise = 0);
// Held far from the ends of the range, so that adding and subtracting them can't overflow.
int64_t readLong(const Json& value, int64_t otherwise = 0);
std::vector<int> readInts(const Json& array);
std::vector<std::string> readTexts(const Json& array);
void writeInts(JsonWriter& json, std::string_view name, const std::vector<int>& values);

// Towards zero; what no int can hold stops at its ends, and what is no number is 0.
int truncate(double value);

// What a record without a table entry asks for: a number that nobody reaches.
constexpr int kUnreachable = std::numeric_limits<int>::max();

// One effect of an item, pet, building...: "atk:5". Texts join several with "|".
struct Effect {
  std::string key;
  float value = 0;
};
std::vector<Effect> readEffects(std::string_view options);

}  // namespace game
