// The order of the draws is that of the balance: whoever changes it changes what a seed brings.
#include "game/hub/SweepResult.h"

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/data/Fish.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr float kSpecialWidth = 2;  // percent of all fish
constexpr const char* kTovelStone = "Icon_Get_TovelStone.png";

}  // namespace

// Plays a whole sweep at once: clears the last results, fixes place, map and odds, then draws a
// number of fish and catches them one by one. The catches read these fields, so they have to be
// set first.
void SweepResult::calculateResults() {
  *this = {};
  // Movement is stopped before the next step reads the tile.
  data()->stopTileMoving();
  place = StagePlace::here();
  if (place.mode > StageMode::Normal) maps()->setSpotState(true);

  sea_ = maps()->getMapData();
  factor_ = static_cast<int>(maps()->getLocalFactor());
  coin_ = 5 * factor_ + 5;  // who fishes herself is paid for parts of a level, too
  // A luck of 300 gives a line of 6, and 12 at a rare spot.
  rareLine_ = stats()->getNowLuckData() * 2 / 100;
  if (place.mode == StageMode::RareSpot) rareLine_ *= 2;

  // This draw is made even where the smaller range replaces it. Skipping it there would shift the
  // draws that follow.
  int fish = Random::range(50, 100);
  if (place.boss || place.mode == StageMode::TovelSpot) {
    fish = Random::range(25, 50);
    catchBoss();
  }
  for (; fish > 0; --fish) catchFish();
}

// Only who lands him herself gets his score. A piece of a treasure that she has no use for is lost here; a
// fish gives coins instead.
void SweepResult::catchBoss() {
  // A sea without a boss gives an empty name, and the catch ends below without reward. A Tovel
  // spot puts its own boss in place of the sea's.
  std::string boss = sea_->boss.empty() ? "" : sea_->boss.front();
  if (place.mode == StageMode::TovelSpot) {
    boss = "Boss_0";
    if (chance(Odds::kCrown)) insertTreasure({kGoodsTreasureLegend, Odds::kCrownNumber});
    insertTStone(Odds::kTovelStones.draw());
  }
  if (boss.empty()) return;
  insertFishResult(boss);
  insertGold(Odds::kBossCoins.draw());
  DiaTotal += Odds::kBossDia.draw();

  const int map = player()->getMap();
  if (chance(Odds::kBossTreasures))
    for (int pieces = Odds::kBossPieces.draw(); pieces > 0; --pieces) insertTreasure(Odds::pieceOfBoss(map));
  if (chance(Odds::kBossPet)) insertPet(Odds::petOfBoss(map), Odds::kBossPieces.draw());
}

void SweepResult::catchFish() {
  // One draw decides the kind. With a rare line of 6, a value below 6 is rare, from 6 to below 8
  // special, and the rest normal.
  const float drawn = static_cast<float>(Random::unit() * 99);
  if (drawn < rareLine_)
    catchRare();
  else if (drawn < rareLine_ + kSpecialWidth)
    catchSpecial();
  else
    catchNormal();
}

void SweepResult::catchRare() {
  const bool tovel = place.mode == StageMode::TovelSpot;
  // The fish still counts towards the sweep's number, but brings nothing. A Tovel spot doesn't
  // need the sea's list.
  if (!tovel && sea_->rare.empty()) return;
  insertFishResult(tovel ? "Rare_0" : sea_->rare.front());
  insertGold(Odds::kRareCoins.draw());
  ScoreTotal += getFishScore("Rare") * factor_;
  // Coins are drawn a second time when the chance was won but the piece refused. A lost chance
  // brings neither.
  if (chance(Odds::kRareTreasure) && !insertTreasure(Odds::pieceOfRareFish()))
    insertGold(Odds::kRareCoins.draw());
}

// One chance at a piece; who lands a special fish herself has two.
void SweepResult::catchSpecial() {
  const std::string fish = SpawnMapData::any(sea_->special);
  if (fish.empty()) return;
  insertFishResult(fish);
  insertGold(Odds::kSpecialCoins.draw());
  ScoreTotal += getFishScore("Special") * factor_;
  if (chance(Odds::kSpecialTreasure) && !insertTreasure(Odds::pieceOfSpecialFish()))
    insertGold(Odds::kSpecialCoins.draw());
}

void SweepResult::catchNormal() {
  std::string fish = "Normal_0";
  // A Tovel spot has one normal fish, so the draw among the sea's fish is left out there.
  if (place.mode != StageMode::TovelSpot) {
    if (sea_->normal.empty()) return;
    fish = Odds::normalFish(sea_->normal);
  }
  insertFishResult(fish);
  if (chance(Odds::kNormalCoin)) insertGold(1);
  ScoreTotal += getFishScore("Normal") * factor_;
}

void SweepResult::insertFishResult(const std::string& fish) {
  achievements()->caught(fish);
  // Counted by icon, not by name: fish that share an icon share one entry.
  ++FishResults[getFishIcon(fish)];
}

void SweepResult::insertTStone(int count) {
  TStoneTotal += count;
  insertItemResult(kTovelStone, count);
}

// Without a record nothing is added or shown. Unlike treasures, pets are not checked for their
// highest level.
void SweepResult::insertPet(int type, int count) {
  ObjTrePet* record = recordOfPiece(type, 0);
  if (!record) return;
  record->setCount(addInt(record->getCount(), count));
  data()->requestSavePetTreasureData(record, kSavePets);
  insertItemResult(std::string("Icon_Pet_") + record->name + ".png", count);
}

// False means that nothing was changed, for want of a record or because the treasure is at its
// highest level. Callers that pay coins instead rely on this answer.
bool SweepResult::insertTreasure(Odds::Piece piece) {
  ObjTrePet* record = recordOfPiece(piece.type, piece.number);
  if (!record || record->isLevelMax()) return false;
  record->addCountTreasurePet(1);
  data()->requestSavePetTreasureData(record, kSaveTreasures);
  insertItemResult("Icon_Treasure_" + record->name + ".png", 1);
  return true;
}

}  // namespace game
