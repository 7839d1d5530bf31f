/*
 * Fills a sea map's numbers and fish lists from its table entry and draws fish from such lists. A
 * second setData() replaces the numbers but extends the lists, so resetData() must come before it
 * when the old fish shall go.
 */
#include "game/data/SpawnMapData.h"

#include "engine/Random.h"

namespace game {

void SpawnMapData::setData(const Json& entry) {
  file = entry.text("f");
  level = static_cast<float>(entry["l"].asAmount());
  damage = static_cast<float>(entry["d"].asAmount());
  bossHealth = readInt(entry["bhp"]);
  bossWaitFish = readInt(entry["bwf"]);
  auto append = [&](std::vector<std::string>& list, const char* member) {
    for (std::string& name : readTexts(entry[member])) {
      if (!name.empty()) list.push_back(std::move(name));
    }
  };
  append(boss, "bf");
  append(normal, "nf");
  append(rare, "rf");
  append(special, "sf");
  append(trash, "tf");
}

void SpawnMapData::resetData() {
  for (auto* list : {&boss, &normal, &rare, &special, &trash}) list->clear();
}

std::vector<std::string> SpawnMapData::specialFish() const {
  std::vector<std::string> fish = special;
  std::erase(fish, kNothing);
  return fish;
}

// An empty list and a drawn kNothing both end as an empty text, so callers need one test.
std::string SpawnMapData::any(const std::vector<std::string>& keys) {
  const std::string key = keys.empty() ? kNothing : Random::any(keys);
  return key == kNothing ? "" : key;
}

}  // namespace game
