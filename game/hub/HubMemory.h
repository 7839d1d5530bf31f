#pragma once

#include <deque>
#include <string>

#include "game/core/Service.h"

namespace game {

// The hub is made anew after every stage and every fight. This is what it still knows then, and what they and
// its own screens leave for it to do.
class HubMemory : public Service<HubMemory> {
 public:
  int ReturnToMapFlag = 0;     // 1: it opens on the stage map, and the castle leads back there
  bool OpenShopOnHub = false;  // it opens the shop at its dia
  bool OpenWorldBossOnHub = false;
  std::deque<std::string> PendingStoryQueue;
  int LastBowlIndex = 0;
  bool AutoPlayEnabled = false;  // the next stage plays itself
  int SecondsAtJetty = 0;        // of this start; whole minutes are an achievement

 private:
  friend Service<HubMemory>;
  HubMemory() = default;
};

inline HubMemory* hubMemory() { return HubMemory::getInstance(); }

}  // namespace game
