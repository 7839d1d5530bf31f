#pragma once

#include <cstdint>
#include <string>

#include "game/data/SpawnMapData.h"
#include "game/hub/StagePlace.h"
#include "game/stage/Odds.h"
#include "game/stage/RunResult.h"

namespace game {

// What one play of the stage under the avatar would have brought, drawn in one go. Fish are counted and
// pieces are the player's at once; score, gold, dia and tovel stones are paid by who shows the result.
class SweepResult {
 public:
  // Ends the avatar's trip here, and uses the fishing spot up.
  void calculateResults();

  StagePlace place;
  int64_t ScoreTotal = 0, GoldTotal = 0, DiaTotal = 0, TStoneTotal = 0;
  Gains ItemResults, FishResults;

 private:
  void catchBoss();
  void catchFish();
  void catchRare();
  void catchSpecial();
  void catchNormal();

  void insertFishResult(const std::string& fish);
  void insertItemResult(const std::string& icon, int count) { ItemResults[icon] += count; }
  // So many times what a coin is worth on this map.
  void insertGold(int coins) { GoldTotal += int64_t{coins} * coin_; }
  void insertTStone(int count);
  void insertPet(int type, int count);
  // False when the player has no use for another piece.
  bool insertTreasure(Odds::Piece piece);

  const SpawnMapData* sea_ = nullptr;
  int factor_ = 0, coin_ = 0;
  float rareLine_ = 0;
};

}  // namespace game
