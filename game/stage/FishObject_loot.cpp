// What a landed fish drops, and where it counts.
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/UtilManager.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/PlayScene.h"

namespace game {

namespace {

constexpr int kNormals = 20, kRares = 15, kHeroes = 10;
constexpr int kBoxGold = 50;

const char* treasureName(int type) {
  return type == kGoodsTreasureNormal ? "Normal_%d" : type == kGoodsTreasureRare ? "Rare_%d" : "Hero_%d";
}

}  // namespace

void FishObject::GoldGoods(int count) {
  for (int i = 0; i < count; ++i)
    stage_->dropGoods(kGoodsGold, static_cast<int>(maps()->getLocalFactor() * 5 + 5), position());
}

// Pieces of a treasure that can't grow any more are gold instead.
void FishObject::treasure(int type, int number, int count, int goldInstead) {
  ObjTrePet* record = player()->dataTrePet.getTreasurePage(format(treasureName(type), number));
  if (!record || record->isLevelMax()) return GoldGoods(goldInstead);
  for (int i = 0; i < count; ++i) stage_->dropGoods(type, number, position());
}

void FishObject::FishToGoods() {
  stage_->insertFishResult(plan_.key);
  if (plan_.key == "Normal_0" || plan_.key == "Rare_0") {
    float more = plan_.key == "Normal_0" ? 1 : 5;
    if (chance(stats()->getFishingDropTovel() + more)) stage_->dropGoods(kGoodsTStone, 1, position());
  }
  if (plan_.category == FishCategory::Special) {
    GoldGoods(Random::range(1, 10));
    for (int roll = 0; roll < 2; ++roll) {
      if (!chance(5)) continue;
      if (chance(90))
        treasure(kGoodsTreasureNormal, Random::range(1, kNormals), 1, 1);
      else if (chance(90))
        treasure(kGoodsTreasureRare, Random::range(1, kRares), 1, 1);
      else
        treasure(kGoodsTreasureHero, Random::range(1, kHeroes), 1, 1);
    }
  } else if (plan_.category == FishCategory::Rare) {
    GoldGoods(Random::range(2, 10));
    if (chance(10)) {
      if (chance(90))
        treasure(kGoodsTreasureNormal, Random::range(1, kNormals), 1, 1);
      else
        treasure(kGoodsTreasureRare, Random::range(1, kRares), 1, 1);
    }
  } else if (plan_.category == FishCategory::Normal && chance(75)) {
    GoldGoods(1);
  }
  removeProcess();
}

void FishObject::BoxGoods() {
  constexpr double kWeights[] = {75, 9, 5, 1, 5, 5};
  double draw = Random::unit() * 100;
  int outcome = 0;
  for (double sum = kWeights[0]; outcome < 5 && draw >= sum; sum += kWeights[++outcome]) {
  }
  switch (outcome) {
    case 2:
      return treasure(kGoodsTreasureNormal, Random::range(1, kNormals), 20, kBoxGold);
    case 3:
      return treasure(kGoodsTreasureRare, Random::range(1, kRares), 10, kBoxGold);
    case 4:
      return treasure(kGoodsTreasureHero, Random::range(1, kHeroes), 5, kBoxGold);
    case 5:
      for (int i = 0; i < 20; ++i) stage_->dropGoods(kGoodsDia, 1, position());
      return;
    default:
      return GoldGoods(kBoxGold);
  }
}

void FishObject::addAchieve() {
  achievements()->addFishCount(plan_.key, 1, false);
  achievements()->addAchieveCount("FishCount", 1, false);
  achievements()->addQuestCount(plan_.key.find("Rare") != std::string::npos ? "DRareGet" : "DFish1000", 1,
                                false);
}

}  // namespace game
