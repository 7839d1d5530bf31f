// The fog: seen tiles are paid in gold, the rest is stored as what is still covered.
#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/SoundManager.h"
#include "game/hub/MapScene.h"
#include "game/player/StatsManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr int kGoldPerTile = 10;
// With a range of 3 the square is 7 by 7 and a tile 3 and 3 away is lost, as 6 is more than 5,
// while 3 and 2 away is seen. Up to a range of 2 the whole square stays.
constexpr int kCorner = 2;  // steps beyond the range: the square in sight loses what is further away
constexpr int kGoldZ = 18;
constexpr int kNearColumns = 8, kNearRows = 6;

bool isNear(Tile tile, Tile boat) {
  return std::abs(boat.column - tile.column) <= kNearColumns && std::abs(boat.row - tile.row) <= kNearRows;
}

}  // namespace

void TileMapLayer::checkPlayerToCloud(Tile tile) {
  TileLayer* fog = layer("Cloud");
  if (!fog) return;
  const int range = stats()->getRange();
  bool seen = false;
  for (int dx = -range; dx <= range; ++dx) {
    for (int dy = -range; dy <= range; ++dy) {
      const Tile next{tile.column + dx, tile.row + dy};
      if (std::abs(dx) + std::abs(dy) > range + kCorner || !fog->has(next)) continue;
      // Removed before it is paid, so has() fails for this tile from now on.
      fog->removeTile(next);
      aniCloudToGold(next);
      seen = true;
    }
  }
  if (!seen) return;
  // The search works on its own grid, which has to learn of the uncovered tiles before the next
  // way is looked for.
  setCloudMatrix();
  noteFog();  // in the same frame, or it would pay again
  once("saveCloud", 0, [this](float) { saveCloud(); });
}

// What was seen on the way while nobody looked.
void TileMapLayer::checkCloudMoveAfter(int walked) {
  if (!layer("Cloud")) return;
  const std::vector<Tile> path = record().path;
  // The path starts with the goal, so what was sailed is at its end. With 10 tiles and 3 walked,
  // seen is 4 and the loop runs from 6 to 9; the extra one is the last tile still in way_.
  const size_t seen = walked < 0 ? path.size() : std::min(path.size(), static_cast<size_t>(walked) + 1);
  for (size_t i = path.size() - seen; i < path.size(); ++i) checkPlayerToCloud(path[i]);
}

void TileMapLayer::tappedWall(Tile tile) {
  const TileLayer* fog = layer("Cloud");
  // A tap on fog does nothing, even if a chest lies beneath, so it gives nothing away.
  if (!fog || !fog->has(tile)) sailToChest(tile);
}

void TileMapLayer::aniCloudToGold(Tile tile) {
  // The gold is booked at once; the coin below is only for show.
  data()->plusUserData(Purse::Gold, kGoldPerTile, kSaveLater);
  sounds()->playSoundEffect(Sound::CoinInWater);
  Ptr<Armature> coin = Armature::create("Ani_Gold");
  coin->setPosition(IndexToPosition(tile) - Vec2{0, 10});
  coin->play("Animation_Idle");
  coin->setSpeed(Random::real(1, 1.2f));
  coin->setOpacity(0);
  map_->add(coin, kGoldZ);
  // Drawn anew for each coin, so that a group doesn't move in step. A coin is gone after 2.3 to
  // 3.6 seconds.
  const double appear = Random::real(0.3f, 0.6f), wait = Random::real(1, 1.5f);
  coin->run(sequence({fadeIn(appear), delay(wait),
                      call(weakly(coin.get(), [coin = coin.get()] { coin->play("Animation_Get"); })),
                      delay(wait), removeSelf()}));
}

void TileMapLayer::saveCloud() {
  if (!page_) return;
  if (state_ > kAllFog || state_ < 0) {
    page_->cloud = std::string("0");
  } else {
    if (!layer("Cloud")) return;
    noteFog();
    saveTrip();
  }
  data()->noteNowTile();
}

void TileMapLayer::noteFog() {
  if (!page_) return;
  const std::vector<Tile> left = layer("Cloud")->tiles();
  maps()->setMapCloud(left, page_->index);
  // 200 tiles at first and 150 left give 50 * 100 / 200 = 25. While a tile is left the division
  // stays below 100, and the floor of 1 matters too: at 0, loadCloud would leave the stored fog
  // unread and show all of it. With no fog left the progress isn't touched here.
  if (!left.empty() && fogAtFirst_ > 0)
    page_->map_clear = std::max(1, static_cast<int>((fogAtFirst_ - left.size()) * 100 / fogAtFirst_));
}

void TileMapLayer::removeCloud() {
  TileLayer* fog = layer("Cloud");
  if (!fog || !page_) return;
  const std::vector<Tile> left = maps()->getMapCloud(page_->index);
  for (Tile tile : fog->tiles()) {
    if (std::ranges::find(left, tile) == left.end()) fog->removeTile(tile);
  }
}

// The land's boss is beaten: all that is left of fog and barriers turns into gold.
void TileMapLayer::setClearEffect() {
  const TileLayer *bridges = layer("Bridge"), *fog = layer("Cloud");
  // The avatar isn't placed yet when loadCloud comes here, so its tile is taken from the record.
  const Tile boat = record().path.empty() ? page_->map_pos : record().path.front();
  for (int column = 0; column < map_->columns(); ++column) {
    for (int row = 0; row < map_->rows(); ++row) {
      const Tile tile{column, row};
      if (bridges && bridges->has(tile)) aniCloudToGold(tile);
      if (!fog || !fog->has(tile)) continue;
      if (isNear(tile, boat))
        aniCloudToGold(tile);
      else
        data()->plusUserData(Purse::Gold, kGoldPerTile, kSaveLater);  // nobody would see the coin
    }
  }
  // Only after the loop, which still reads both layers.
  map_->removeLayer("Bridge");
  map_->removeLayer("Cloud");
  // One request for all the gold that was booked with kSaveLater above.
  data()->requestSaveUserData();
  owner_->setZoomBt();
}

}  // namespace game
