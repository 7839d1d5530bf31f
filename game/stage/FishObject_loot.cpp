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

// Coins from a box that holds gold; boxTreasure() passes the same amount along with each treasure.
constexpr int kBoxGold = 50;

}  // namespace

void FishObject::GoldGoods(int count) { stage_->GoldGoods(count, position()); }

void FishObject::boxTreasure(int type, int pieces) {
  stage_->dropTreasure(position(), type, drawTreasure(type), pieces, kBoxGold);
}

void FishObject::FishToGoods() {
  auto dropPiece = [this](Odds::Piece piece) { stage_->dropTreasure(position(), piece.type, piece.number); };
  stage_->insertFishResult(plan_.key);
  if (plan_.key == "Normal_0" || plan_.key == "Rare_0") {
    float more = plan_.key == "Normal_0" ? 1 : 5;
    // The player's own chance is raised by 1 for the normal fish and by 5 for the rare one: a
    // value of 2 becomes 3 or 7.
    if (chance(stats()->getFishingDropTovel() + more)) stage_->dropGoods(kGoodsTStone, 1, position());
  }
  if (plan_.category == FishCategory::Special) {
    GoldGoods(Odds::kSpecialCoins.draw());
    // Two separate rolls, so a special fish may leave no piece, one or two.
    for (int roll = 0; roll < 2; ++roll)
      if (chance(Odds::kSpecialTreasure)) dropPiece(Odds::pieceOfSpecialFish());
  } else if (plan_.category == FishCategory::Rare) {
    GoldGoods(Odds::kRareCoins.draw());
    if (chance(Odds::kRareTreasure)) dropPiece(Odds::pieceOfRareFish());
  } else if (plan_.category == FishCategory::Normal && chance(Odds::kNormalCoin)) {
    GoldGoods(1);
  }
  // Comes last, because the drops above start from this fish's position.
  removeProcess();
}

void FishObject::BoxGoods() {
  // The limits add up: 84 in 100 give gold, the next 5 a normal treasure, 1 a rare one, 5 a
  // hero's, and the last 5 twenty single dia. A draw of 89.5 is thus a rare treasure. To change
  // one share, move the limits after it as well.
  const double draw = Random::unit() * 100;
  if (draw < 84) return GoldGoods(kBoxGold);
  if (draw < 89) return boxTreasure(kGoodsTreasureNormal, 20);
  if (draw < 90) return boxTreasure(kGoodsTreasureRare, 10);
  if (draw < 95) return boxTreasure(kGoodsTreasureHero, 5);
  for (int i = 0; i < 20; ++i) stage_->dropGoods(kGoodsDia, 1, position());
}

}  // namespace game
