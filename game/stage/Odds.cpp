#include "game/stage/Odds.h"

#include <algorithm>

#include "game/core/Chance.h"
#include "game/stage/GoodsObject.h"

namespace game::Odds {

namespace {

Piece any(int type) { return {type, drawTreasure(type)}; }

// Up to the fifth sea each boss has his own; later ones have one of two or three, and from the sixteenth on
// always the first.
int heroOfBoss(int map) {
  if (map <= 5) return std::max(map, 1);
  if (map <= 10) return Random::range(map - 5, map - 4);
  return map <= 15 ? Random::range(map - 10, map - 8) : 1;
}

}  // namespace

Piece pieceOfRareFish() { return any(chance(90) ? kGoodsTreasureNormal : kGoodsTreasureRare); }

Piece pieceOfSpecialFish() {
  if (chance(90)) return any(kGoodsTreasureNormal);
  return any(chance(90) ? kGoodsTreasureRare : kGoodsTreasureHero);
}

Piece pieceOfBoss(int map) {
  if (chance(75)) return any(kGoodsTreasureRare);
  if (chance(20)) return {kGoodsTreasureHero, heroOfBoss(map)};
  return any(kGoodsTreasureNormal);
}

// Every five seas share one; after the fifteenth it is the first again.
int petOfBoss(int map) { return kGoodsPetLoveDragon + (map <= 15 ? (map - 1) / 5 : 0); }

std::string normalFish(const std::vector<std::string>& keys) {
  if (keys.size() == 2) return keys[chance(70) ? 0 : 1];
  if (keys.size() == 3) return keys[chance(65) ? 0 : chance(71.4f) ? 1 : 2];
  return keys.empty() ? std::string() : keys.front();
}

}  // namespace game::Odds
