// The order of the draws is that of the balance: whoever changes it changes what a seed brings.
#include "game/hub/SweepResult.h"

#include "engine/Random.h"
#include "game/core/UtilManager.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr float kSpecialWidth = 2;  // percent of all fish
constexpr int kLastNormal = 20, kLastRare = 15, kLastHero = 10;
constexpr int kTovelLegend = 7;
constexpr std::string_view kNoFish = "No";
constexpr const char* kBossPets[] = {"LoveDragon", "Slime", "Tovel"};
constexpr const char* kTovelStone = "Icon_Get_TovelStone.png";

}  // namespace

void SweepResult::calculateResults() {
  *this = {};
  data()->stopTileMoving();
  place = StagePlace::here();
  if (place.mode > StageMode::Normal) maps()->setSpotState(true);

  sea_ = maps()->getMapData();
  factor_ = static_cast<int>(maps()->getLocalFactor());
  coin_ = 5 * factor_ + 5;
  rareLine_ = stats()->getNowLuckData() * 2 / 100;
  if (place.mode == StageMode::RareSpot) rareLine_ *= 2;

  int fish = Random::range(50, 100);
  if (place.boss || place.mode == StageMode::TovelSpot) {
    fish = Random::range(25, 50);
    catchBoss();
  }
  for (; fish > 0; --fish) catchFish();
}

void SweepResult::catchBoss() {
  std::string boss = sea_->boss.empty() ? "" : sea_->boss.front();
  if (place.mode == StageMode::TovelSpot) {
    boss = "Boss_0";
    if (chance(10)) insertTreasure("Legend", kTovelLegend);
    insertTStone(Random::range(1, 3));
  }
  if (boss.empty()) return;
  insertFishResult(boss);
  insertGold(Random::range(30, 90));
  DiaTotal += Random::range(1, 5);

  if (chance(50)) {
    for (int pieces = Random::range(1, 2); pieces > 0; --pieces) {
      if (chance(75))
        insertRareTreasure();
      else if (chance(20))
        insertTreasure("Hero", heroOfBoss(player()->getMap()));
      else
        insertNormalTreasure();
    }
  }
  if (chance(30)) insertPet(kBossPets[petOfBoss(player()->getMap())], Random::range(1, 2));
}

void SweepResult::catchFish() {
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
  if (!tovel && sea_->rare.empty()) return;
  insertFishResult(tovel ? "Rare_0" : sea_->rare.front());
  insertGold(Random::range(2, 10));
  ScoreTotal += data()->getFishScore("Rare") * factor_;
  if (!chance(10)) return;
  const bool granted = chance(90) ? insertNormalTreasure() : insertRareTreasure();
  if (!granted) insertGold(Random::range(2, 10));
}

void SweepResult::catchSpecial() {
  if (sea_->special.empty()) return;
  const std::string& fish = Random::any(sea_->special);
  if (fish == kNoFish) return;
  insertFishResult(fish);
  insertGold(Random::range(1, 10));
  ScoreTotal += data()->getFishScore("Special") * factor_;
  if (!chance(5)) return;
  const bool granted = chance(90)   ? insertNormalTreasure()
                       : chance(90) ? insertRareTreasure()
                                    : insertHeroTreasure();
  if (!granted) insertGold(Random::range(1, 10));
}

void SweepResult::catchNormal() {
  std::string fish = "Normal_0";
  if (place.mode != StageMode::TovelSpot) {
    const std::vector<std::string>& names = sea_->normal;
    if (names.empty()) return;
    size_t which = 0;
    if (names.size() == 2) which = chance(70) ? 0 : 1;
    if (names.size() == 3) which = chance(65) ? 0 : chance(71.4f) ? 1 : 2;
    fish = names[which];
  }
  insertFishResult(fish);
  if (chance(75)) insertGold(1);
  ScoreTotal += data()->getFishScore("Normal") * factor_;
}

void SweepResult::insertFishResult(const std::string& fish) {
  achievements()->caught(fish);
  ++FishResults[data()->getFishIcon(fish)];
}

void SweepResult::insertTStone(int count) {
  TStoneTotal += count;
  insertItemResult(kTovelStone, count);
}

void SweepResult::insertPet(const char* pet, int count) {
  ObjTrePet* record = player()->dataTrePet.getPetPage(pet);
  if (!record) return;
  record->setCount(addInt(record->getCount(), count));
  data()->requestSavePetTreasureData(record, kSavePets);
  insertItemResult(std::string("Icon_Pet_") + pet + ".png", count);
}

bool SweepResult::insertTreasure(const char* grade, int index) {
  const std::string name = std::string(grade) + "_" + std::to_string(index);
  ObjTrePet* record = player()->dataTrePet.getTreasurePage(name);
  if (!record || record->isLevelMax()) return false;
  record->addCountTreasurePet(1);
  data()->requestSavePetTreasureData(record, kSaveTreasures);
  insertItemResult("Icon_Treasure_" + name + ".png", 1);
  return true;
}

bool SweepResult::insertNormalTreasure() { return insertTreasure("Normal", Random::range(1, kLastNormal)); }
bool SweepResult::insertRareTreasure() { return insertTreasure("Rare", Random::range(1, kLastRare)); }
bool SweepResult::insertHeroTreasure() { return insertTreasure("Hero", Random::range(1, kLastHero)); }

}  // namespace game
