/*
 * Sails the boat over a sea map and keeps the trip on screen in step with the recorded one. The
 * constructor stacks the map's layers, sets out what lies in the sea and starts two repeated
 * checks; loadCloud then takes off the fog that is gone, builds the search grid and puts the boat
 * in its place. SchMoveCheck goes on comparing the record's move flag with way_, the tiles still
 * ahead. Paths run backwards, so path.front() is the goal. state_ is read once, so walls and fog
 * follow the land's state at opening.
 */
#include "game/castle/TileMapLayer.h"

#include <utility>

#include "game/castle/PathFinder.h"
#include "game/core/SoundManager.h"
#include "game/hub/MapScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr double kLook = 0.1;
constexpr int64_t kMillisPerDia = 10000, kFree = 1000;

// How the map's own layers lie between the boat, the markers and the effects. One that isn't listed, as the
// coasts, lies on the one before it.
constexpr struct {
  std::string_view layer;
  int z;
} kLayers[] = {{"BG_Water", 1}, {"Water", 2}, {"Land", 3},  {"Deco", 4},    {"Treasure", 5},
               {"Bridge", 6},   {"Point", 8}, {"Start", 9}, {"Portal", 10}, {"Cloud", 17}};
constexpr int kWayZ = 12, kGoalZ = 13, kAvatarZ = 14, kPinZ = 15, kMarkerZ = 16;

}  // namespace

TileMapLayer::TileMapLayer(MapScene* owner, std::string_view file)
    : TravelLayer(file, {kGoalZ, kWayZ, kAvatarZ, kPinZ}),
      owner_(owner),
      page_(player()->getMapPage()),
      state_(data()->isMapState()) {
  orderLayers();
  // Counted before loadCloud takes tiles away, because noteFog uses the full number as its 100
  // percent.
  if (TileLayer* fog = layer("Cloud"); fog && state_ <= kAllFog) fogAtFirst_ = fog->tiles().size();

  auto marker = make<Button>("UI_Myship_bg.png");
  onPress(marker, weakly(this, [this](Widget*) { jumpViewPlayer(); }), {1, 1, Sound::None});
  marker_ = map_->add(marker, kMarkerZ, -1, "Marker");
  ship_ = map_->add(Sprite::create("Icon_Myship.png"), kMarkerZ);
  ship_->run(forever(sequence({scaleTo(0.5, 1, 1), scaleTo(0.5, 1, 0.95f)})));
  hideMarker();

  setTreasureInfo();
  setPortalInfo();
  setBossInfo();
  schedule("SchMoveCheck", kLook, [this](float) { SchMoveCheck(); });
  schedule("SchSpotCheck", kLook, [this](float) { SchSpotCheck(); });
}

void TileMapLayer::orderLayers() {
  int z = 0;
  for (const Ptr<TileLayer>& layer : map_->layers()) {
    for (const auto& [name, order] : kLayers) {
      // A prefix is enough, so Treasure1 to Treasure10 share 5, while BG_Water doesn't begin with
      // Water and keeps its 1.
      if (layer->name().starts_with(name)) z = order;
    }
    layer->setZ(z);
  }
  if (TileLayer* openSea = layer("BG_Water")) openSea->setEndless(true);
  rock("BG_Water", {14, 7}, 5);
  rock("Water", {10, 5}, 4);
  rock("Cloud", {12, 3}, 9);
}

bool TileMapLayer::isWallTileAtIndex(Tile tile, bool withFog) const {
  // A missing layer blocks nothing, so fog and bridges that were removed need no case of their
  // own.
  auto lies = [&](std::string_view name) { return layer(name) && layer(name)->has(tile); };
  return lies("Land") || lies("BG_Water") || (state_ < kMapCleared && lies("Bridge")) ||
         (withFog && lies("Cloud"));
}

// --- the trip

TravelRecord& TileMapLayer::record() const { return player()->dataPlayer.trip; }
void TileMapLayer::saveTrip() { data()->requestSaveTileData(); }

void TileMapLayer::setTMData(const std::vector<Tile>& path, int64_t total) {
  TravelLayer::setTMData(path, total);
  data()->setTileTotalTime(total);  // and the notice of the arrival
  // stepTime reads this back, so a trip keeps the speed it set out with.
  record().speed = stats()->getMoveTime();
  data()->noteNowTile();
  showPrice();
}

// The last second, when the clock over the boat reads "00:00", is free.
void TileMapLayer::showPrice() {
  // A started ten seconds counts in full: 25000 ms left cost 3, 10000 cost 2, 1000 cost 1 and 999
  // nothing.
  const int64_t left = avatar_->timeLeft();
  owner_->setDirectMove(left < kFree ? 0 : left / kMillisPerDia + 1);
}

void TileMapLayer::resetTMData(TripEnd end) {
  // Has to be read before the record is replaced below, which drops the move flag. checkTreasure
  // and movePortal in turn do their work only once that flag is gone.
  const bool arrived = end == TripEnd::Jumped || record().move;
  avatar_->setMoving(false);
  record() = {.path = {avatar_->getPosIndex()}};
  data()->setTileTotalTime(0);
  data()->noteNowTile();
  if (!arrived) return;
  movePortal();
  checkTreasure();
  if (end == TripEnd::Placed) return;
  sounds()->playSoundEffect(Sound::Arrival);
  data()->requestSaveUserData();
}

void TileMapLayer::avatarPlaced() {
  data()->noteNowTile();
  checkTreasure();
}

void TileMapLayer::tFuncMoveToPos(Tile tile) {
  drawPinPoint(IndexToPosition(tile));
  once("tFuncMoveToPos", 0, [this, tile](float) {
    avatar_->stopFindPathAndResetPosition();
    avatar_->moveVector(avatar_->findWayVector(avatar_->getPosIndex(), tile));
    saveTrip();
  });
}

void TileMapLayer::sailTo(Tile tile) {
  TravelLayer::sailTo(tile);
  saveTrip();
}

void TileMapLayer::SchMoveCheck() {
  const bool moving = record().move;
  if (moving) {
    // The record says moving but no tiles are left: only the flag is dropped here, without the
    // arrival that resetTMData makes of it. The next look finds the boat at rest and updates the
    // button.
    if (way_.empty()) {
      record().move = false;
      return;
    }
    showPrice();
    turnAvatar();
    randomEffect();
  } else {
    if (!way_.empty()) endTrip();
    owner_->setDirectMove(0);
  }
  owner_->showDirectMoveButton(moving);
  checkPlayerToCloud(avatar_->getPosIndex());
}

// A sweep has ended the trip in the record: the boat lies where it was then.
void TileMapLayer::endTrip() {
  avatar_->setPosition(IndexToPosition(data()->getNowTileMapIndex()));
  avatar_->stopFindPathAndResetPosition();
}

void TileMapLayer::randomEffect() {
  const Tile here = avatar_->getPosIndex();
  // The exchange comes first, so passed_ is kept up to date in the tutorial too, and a tile is
  // asked about once on entering it, not at each look.
  if (std::exchange(passed_, here) == here || data()->getTutorial() > 0) return;
  if (stats()->isEnableOpenBox()) owner_->offerChest();
}

// --- opening the map

void TileMapLayer::loadCloud() {
  if (state_ == kMapFogRemoved) {
    map_->removeLayer("Cloud");
    map_->removeLayer("Bridge");
  } else if (state_ == kMapCleared) {
    // The stored fog is applied first, so that setClearEffect pays only for tiles that are still
    // covered.
    removeCloud();
    setClearEffect();
    data()->processMapClear(true);
  } else if (state_ > kAllFog) {
    map_->removeLayer("Cloud");
  } else if (state_ > 0) {
    removeCloud();
  }
  // After the layers have changed, as the grid is filled from them, and before placeAvatar, whose
  // fog check writes into the grid.
  setMatrix();
  placeAvatar();
  jumpViewPlayer();
}

void TileMapLayer::placeAvatar() {
  TravelRecord& trip = record();
  // What is gone from the path has been sailed: 10 tiles with 7 left in way_ make 3.
  if (goOnTrip()) return checkCloudMoveAfter(static_cast<int>(trip.path.size() - way_.size()));
  // A trip that can't be resumed, as when its time is up, is finished here. The fog comes off
  // before resetTMData, which cuts the path down to one tile; the flag is still set, so it counts
  // as an arrival.
  if (trip.move && !trip.path.empty()) {
    checkCloudMoveAfter(-1);
    avatar_->setPositionForIndex(trip.path.front());
    return resetTMData(TripEnd::Placed);
  }

  const std::vector<Tile> starts = layer("Start") ? layer("Start")->tiles() : std::vector<Tile>();
  const Tile start = starts.empty() ? Tile{} : starts.front();
  if (!trip.path.empty())
    avatar_->setPositionForIndex(trip.path.front());
  else if (page_ && page_->map_pos != Tile{})
    avatar_->setPositionForIndex(page_->map_pos);
  else
    avatar_->setPosition(IndexToPosition(start));
  const Tile tile = avatar_->getPosIndex();
  // Fog is no reason to move the boat, but a tile off the map or on land sends it to the start.
  if (!isValidTileAtIndex(tile) || isWallTileAtIndex(tile, false)) avatar_->setPositionForIndex(start);
  resetTMData(TripEnd::Ended);
}

// --- the marker of a boat that is out of sight

void TileMapLayer::showMarker(Vec2 position, float rotation) {
  for (const Ptr<Node>& part : {marker_, ship_}) {
    part->setPosition(position);
    part->setVisible(true);
  }
  // Only the background turns towards the boat; the ship's icon stays upright.
  marker_->setRotation(rotation);
}

void TileMapLayer::hideMarker() {
  marker_->setVisible(false);
  ship_->setVisible(false);
}

}  // namespace game
