#pragma once

#include <string>

#include "engine/Node.h"
#include "game/core/Game.h"
#include "game/stage/FishObject.h"

namespace game {

class PlayScene;

// Fills the water: what swims here is drawn by chance, with more trouble the longer a run lasts.
class SpawnManager : public Node {
 public:
  explicit SpawnManager(PlayScene* stage);

  // Seeds the water and starts the draws; full at the start of a run, a few fish after a boss.
  void gameStart(bool full);
  void stopSpawn() { unschedule("spawnProcess"); }
  void bossSpawn();
  // Letters made of fish.
  void feverSpawn();
  void SpawnItemFever();
  void petSummonFish(int count);
  void SpawnNormalWithCount(int count);
  // Where a fish or a boss comes in, in points above the bottom; one draw.
  static float entryHeight();

 private:
  void spawnProcess(float elapsed);
  void drawSwimmer();
  void grow(float elapsed);
  bool full() const;
  // Where a swimmer comes in, and which way it goes.
  struct Entry {
    bool right;
    Vec2 start;
  };
  static Entry anyEdge();
  void spawn(const FishPlan& plan);
  FishPlan planOf(std::string key, FishCategory category, Entry entry) const;
  std::string normalKey(bool anyOfThem) const;
  // It comes in over an edge, is in the water already, or a pet has called it there.
  enum class From { Edge, Water, Pet };
  void SpawnNormalFish(From from = From::Edge);
  void SpawnRareFish();
  void SpawnSpecialFish();
  void SpawnTrashFish(bool initial);
  void SpawnItem();
  void SpawnBox();
  void patternSpawn();

  PlayScene* stage_;
  float rare_, special_, trash_, item_;  // weights in 99
  float specialClock_ = 0, trashClock_ = 0, clock_ = 0, next_;
  int factor_;  // of all scores
  int addTimes_ = 3;
  bool feverLeft_ = true, boxLeft_ = true;
};

}  // namespace game
