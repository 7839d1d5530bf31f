// What a landed fish drops, and where it counts.
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/player/StatsManager.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Odds.h"
#include "game/stage/PlayScene.h"

namespace game {

namespace {

constexpr int kBoxGold = 50;

}  // namespace

void FishObject::GoldGoods(int count) { stage_->GoldGoods(count, position()); }

void FishObject::treasure(int type, int count, int goldInstead) {
  stage_->dropTreasure(position(), type, drawTreasure(type), count, goldInstead);
}

void FishObject::FishToGoods() {
  auto dropPiece = [this](Odds::Piece piece) { stage_->dropTreasure(position(), piece.type, piece.number); };
  stage_->insertFishResult(plan_.key);
  if (plan_.key == "Normal_0" || plan_.key == "Rare_0") {
    float more = plan_.key == "Normal_0" ? 1 : 5;
    if (chance(stats()->getFishingDropTovel() + more)) stage_->dropGoods(kGoodsTStone, 1, position());
  }
  if (plan_.category == FishCategory::Special) {
    GoldGoods(Odds::kSpecialCoins.draw());
    for (int roll = 0; roll < 2; ++roll)
      if (chance(Odds::kSpecialTreasure)) dropPiece(Odds::pieceOfSpecialFish());
  } else if (plan_.category == FishCategory::Rare) {
    GoldGoods(Odds::kRareCoins.draw());
    if (chance(Odds::kRareTreasure)) dropPiece(Odds::pieceOfRareFish());
  } else if (plan_.category == FishCategory::Normal && chance(Odds::kNormalCoin)) {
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
      return treasure(kGoodsTreasureNormal, 20, kBoxGold);
    case 3:
      return treasure(kGoodsTreasureRare, 10, kBoxGold);
    case 4:
      return treasure(kGoodsTreasureHero, 5, kBoxGold);
    case 5:
      for (int i = 0; i < 20; ++i) stage_->dropGoods(kGoodsDia, 1, position());
      return;
    default:
      return GoldGoods(kBoxGold);
  }
}

}  // namespace game
