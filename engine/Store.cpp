/*
 * Keeps texts by key in memory and writes them as one JSON object beneath a checksum line. Opening
 * fills the map from the file, setting and removing touch only the map and mark it changed, and a
 * flush writes the whole of it. A failed flush leaves the mark, so the next one tries again, and
 * starts a rest that callers can ask about.
 */
#include "engine/Store.h"

#include <algorithm>
#include <cstdio>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Json.h"

namespace engine {

namespace {

constexpr int64_t kFirstRest = 1'000'000, kLongestRest = 30'000'000;

// The first line: a mark and the checksum of all that follows, so that a flipped bit counts as damage, too.
std::string headOf(std::string_view body) {
  uint64_t sum = 14695981039346656037u;
  for (unsigned char byte : body) sum = (sum ^ byte) * 1099511628211u;
  char line[40];
  std::snprintf(line, sizeof line, "store 1 %016llx\n", static_cast<unsigned long long>(sum));
  return line;
}

}  // namespace

Store& Store::get() {
  static Store store;
  return store;
}

void Store::open(std::string_view path) {
  path_ = path;
  values_.clear();
  changed_ = false;
  rest_ = 0;
  std::string content;
  const Files::Reading reading = Files::read(path_, content);
  readable_ = reading != Files::Reading::Failed;
  if (reading != Files::Reading::Done) return;

  // Without a line break, npos + 1 wraps to 0: all of the content becomes the body, and the check
  // below fails because the expected head ends in a line break.
  size_t head = content.find('\n') + 1;
  std::string_view body = std::string_view(content).substr(head);
  Json json = content.starts_with(headOf(body)) ? Json::parse(body) : Json();
  if (json.isObject()) {
    json.each([this](std::string_view key, const Json& value) { values_.emplace(key, value.asText()); });
    return;
  }
  // When this gives false, flush refuses to write, so the damaged file isn't overwritten.
  readable_ = Files::setAside(path_);
}

std::string Store::get(std::string_view key, std::string_view otherwise) const {
  auto found = values_.find(key);
  return found == values_.end() ? std::string(otherwise) : found->second;
}

bool Store::has(std::string_view key) const { return values_.find(key) != values_.end(); }

void Store::set(std::string_view key, std::string_view value) {
  const auto [at, fresh] = values_.try_emplace(std::string(key));
  if (!fresh && at->second == value) return;
  at->second = value;
  changed_ = true;
}

void Store::remove(std::string_view key) {
  auto found = values_.find(key);
  if (found == values_.end()) return;
  values_.erase(found);
  changed_ = true;
}

bool Store::flush() {
  if (!changed_) return true;
  if (path_.empty() || !readable_) return false;
  JsonWriter writer;
  writer.beginObject();
  for (const auto& [key, value] : values_) writer.add(key, value);
  std::string body = writer.endObject().take();
  changed_ = !Files::write(path_, headOf(body) + body);
  // Failures in a row rest 1, 2, 4, 8, 16 and then 30 seconds: twice 0 is raised to the shortest
  // rest, 32 is cut to the longest.
  rest_ = changed_ ? std::clamp(2 * rest_, kFirstRest, kLongestRest) : 0;
  failedAt_ = Clock::get().steadyMicros();
  return !changed_;
}

bool Store::isResting() const { return rest_ > 0 && Clock::get().steadyMicros() - failedAt_ < rest_; }

}  // namespace engine
