#pragma once

#include <string>
#include <vector>

#include "game/data/Records.h"

namespace game {

// What swims in one sea map, and how hard it is. Readers take the first of a list only when there is one.
class SpawnMapData {
 public:
  std::string file;  // the tile map
  float level = 0;   // scores, coins and trash grow with it
  float damage = 0;
  int bossHealth = 0;
  int bossWaitFish = 0;  // fish to land before the boss comes
  std::vector<std::string> boss, normal, rare, special, trash;
  // Among the special ones and the trash: a turn in which nothing comes.
  static constexpr const char* kNothing = "No";

  SpawnMapData() = default;
  explicit SpawnMapData(const Json& entry) { setData(entry); }
  // Adds to the lists.
  void setData(const Json& entry);
  void resetData();

  // The special ones without kNothing.
  std::vector<std::string> specialFish() const;
  // One out of any of these lists; empty when nothing comes.
  static std::string any(const std::vector<std::string>& keys);
};

}  // namespace game
