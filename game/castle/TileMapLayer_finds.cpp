// What lies in the sea: chests, the fishing spot of the hour, portals, and the land's boss.
#include <algorithm>
#include <utility>

#include "engine/Format.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/ServerClock.h"
#include "game/hub/MapScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Artwork.h"

namespace game {

namespace {

// Chests lie level with the map's Treasure layers. The spot's mark is under the dotted way at 12,
// its animation over the boat at 14, and both are under the fog at 17.
constexpr int kChestZ = 5, kEffectZ = 10, kSpotMarkZ = 11, kSpotZ = 15;
constexpr int kChests = 10;
constexpr size_t kChestTile = 4;  // where the box stands, of the tiles from which it opens
constexpr Vec2 kSpotAbove{0, 100};
constexpr float kSpotTimeGap = 14;

// Two lands whose story has to be told before their boss or their portal is of any use.
constexpr int kBossStoryLand = 2, kWarpStoryLand = 3;

Ptr<Skeleton> effect(const char* file) {
  Ptr<Skeleton> shown = Skeleton::create(artwork()->getEffectSkeletonDataCache(file));
  shown->setAnimation("animation", true);
  return shown;
}

}  // namespace

// --- chests

void TileMapLayer::setTreasureInfo() {
  const int opened = data()->isTreasureState();
  for (int n = 1; n <= kChests; ++n) {
    TileLayer* chest = layer(format("Treasure%d", n));
    if (!chest) continue;
    // Chest n has bit n - 1: with opened at 5, binary 101, the first and third are open and the
    // second is closed.
    const bool closed = (opened >> (n - 1) & 1) == 0;
    treasures_.setData(closed, chest->tiles(), chest->name());
    if (!closed) showOpenChest(treasures_.chests.back());
  }
}

void TileMapLayer::showOpenChest(const ObjTreasure& chest) {
  layer(chest.name)->setVisible(false);
  if (chest.tiles.empty()) return;
  Ptr<Sprite> box = Sprite::create("TileMap/TileResources/TreasureBox_on.png");
  // A chest with fewer than five tiles puts its box on the last one: with three tiles that is
  // index 2.
  box->setPosition(IndexToPosition(chest.tiles[std::min(kChestTile, chest.tiles.size() - 1)]));
  map_->add(box, kChestZ);
}

void TileMapLayer::checkTreasure() {
  if (record().move || !page_) return;
  for (ObjTreasure& chest : treasures_.chests) {
    if (!chest.closed || !std::ranges::count(chest.tiles, avatar_->getPosIndex())) continue;
    // Cleared before the story is told, so another check on the same tile doesn't tell it again.
    // Nothing is stored here; that is left to keepChests.
    chest.closed = false;
    showOpenChest(chest);
    owner_->tell("S_Box");
  }
}

// It stands on land and opens from the water around it, often only from a corner.
void TileMapLayer::sailToChest(Tile tapped) {
  for (const ObjTreasure& chest : treasures_.chests) {
    if (!chest.closed || !std::ranges::count(chest.tiles, tapped)) continue;
    std::vector<Tile> nearest;
    for (Tile tile : chest.tiles) {
      std::vector<Tile> way = search_->findPath(avatar_->getPosIndex(), tile);
      // Keeps the shortest way and passes over tiles that can't be reached: ways of 9, 0 and 6
      // tiles end with the 6. Of two equally long ones the first stays.
      if (nearest.empty() || (!way.empty() && way.size() < nearest.size())) nearest = std::move(way);
    }
    // No tile of the chest can be reached, so there is no pin and a running trip isn't disturbed.
    if (nearest.empty()) return;
    drawPinPoint(IndexToPosition(nearest.back()));
    return sailTo(nearest.back());
  }
}

// Only the chest beside the boat is new: right after midnight, the others that lie open here are yesterday's.
void TileMapLayer::keepChests() {
  if (!page_) return;
  // Starts from the bits already set and only adds to them: 1 with the boat beside the chest at
  // index 2 becomes 1 | 4 = 5.
  int opened = data()->isTreasureState();
  for (size_t i = 0; i < treasures_.chests.size(); ++i) {
    const ObjTreasure& chest = treasures_.chests[i];
    if (!chest.closed && std::ranges::count(chest.tiles, avatar_->getPosIndex())) opened |= 1 << i;
  }
  page_->map_treasure = opened;
}

// --- the fishing spot

const char* spotAnimation(int type) {
  return type == kSpotTovel  ? "Animation_Brontavel"
         : type == kSpotRare ? "Animation_Rarex2"
         : type == kSpotGold ? "Animation_Goldx2"
                             : nullptr;
}

void TileMapLayer::SchSpotCheck() {
  // Goes first because it creates spotTime_; until a spot has been shown there is no clock to set.
  drawSpot();
  if (!spotTime_) return;
  const int64_t left = maps()->getSpotTime(false) - UtilManager::getServerNowTime();
  // In seconds: 125 left read "02:05", and a spot that has run out stays at "00:00".
  spotTime_->setText(left < 1 ? "00:00" : format("%.2d:%.2d", left / 60, left % 60));
  // Undoes the shrinking of the whole map, so the clock stays readable: at a fit of 0.5 the text
  // is doubled and its gap grows from 14 to 28.
  const float scale = owner_->zoomed() ? 1 / fitScale() : 1;
  spotTime_->setScale(scale);
  spotTime_->setPosition(spot_->size().width / 2, spot_->size().height + kSpotTimeGap * scale);
}

void TileMapLayer::drawSpot() {
  const MapManager* spots = maps();
  const Tile tile = spots->enableSpot() ? spots->getSpotPos() : Tile{};
  // Tile{} stands for no spot. drawnSpot_ starts without a value, so the first look gets past this
  // in either case; later ones stop here unless the tile has changed, which keeps the animation
  // from starting over at each look.
  if (drawnSpot_ == tile) return;
  drawnSpot_ = tile;
  const char* animation = tile == Tile{} ? nullptr : spotAnimation(spots->getSpotType());
  // Built when the first spot appears, then only moved, hidden and shown again.
  if (animation && !spot_) {
    spot_ = map_->add(Armature::create("Ani_Effect_Spot"), kSpotZ, -1, "Ani_Effect_Spot");
    spotMark_ = map_->add(Sprite::create("node.png"), kSpotMarkZ, -1, "sprSpot");
    spotTime_ = spot_->add(owner_->makeTimer());
  }
  if (!spot_) return;
  spot_->setVisible(animation);
  spotMark_->setVisible(animation);
  if (!animation) return;
  spot_->play(animation);
  spot_->setPosition(IndexToPosition(tile) + kSpotAbove);
  spotMark_->setPosition(IndexToPosition(tile));
}

// --- portals and the boss

void TileMapLayer::setPortalInfo() {
  const TileLayer* portals = layer("Portal");
  if (!portals) return;
  for (Tile tile : portals->tiles()) {
    // Only a tile with properties is a portal, since its id is read from them.
    if (!portals->hasProperties(tile)) continue;
    portals_.push_back({tile, portals->intProperty(tile, "Portal")});
    Ptr<Skeleton> warp = effect("Ani/Effect_Warp.json");
    warp->setPosition(IndexToPosition(tile));
    map_->add(warp, kEffectZ);
  }
}

bool TileMapLayer::movePortal() {
  const Tile here = avatar_->getPosIndex();
  const bool uncleared = page_ && page_->map_clear < kMapCleared;
  // Tells the story and returns true only on that land, while it isn't cleared and the story is
  // untold. The caller then gives up the jump, and the portal works once the story is known.
  auto tells = [&](int land, const char* story) {
    const bool due = uncleared && page_->index == land && achievements()->isUntold(story);
    if (due) owner_->tell(story);
    return due;
  };
  // Stands before the check for a running trip: the boss's story may come up under way, a portal
  // only takes a boat at rest.
  if (maps()->isBossPoint(here) && tells(kBossStoryLand, "Map2_Boss")) return false;
  if (record().move) return false;
  for (const Portal& portal : portals_) {
    if (portal.tile != here) continue;
    if (tells(kWarpStoryLand, "Map3_Warp")) return false;
    // 1 and 2 lead to each other, 3 and 4, and so on.
    const int other = portal.id % 2 ? portal.id + 1 : portal.id - 1;
    auto partner = std::ranges::find(portals_, other, &Portal::id);
    // A portal whose partner isn't on this map does nothing.
    if (partner == portals_.end()) continue;
    avatar_->movePortal(partner->tile);
    return true;
  }
  return false;
}

void TileMapLayer::setBossInfo() {
  const TileLayer* points = layer("Point");
  if (!points) return;
  for (Tile tile : points->tiles()) {
    if (!points->hasProperties(tile)) continue;
    Ptr<Skeleton> boss = effect("Ani/Effect_Boss.json");
    boss->setPosition(IndexToPosition(tile));
    map_->add(boss, kEffectZ);
    // The first point with properties gets the effect, so a land shows one boss at most.
    return;
  }
}

}  // namespace game
