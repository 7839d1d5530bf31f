/*
 * Runs the walkable castle island on top of TravelLayer: building sites, buildings, clouds that
 * hide areas until they are bought, and the avatar's walk. Its state lives in the player's
 * dataBuild, which the constructor turns into map objects and which purchases and trips write back
 * to. The visibility of a cloud layer tells whether its area is closed; passable tiles and offered
 * sites both go by it. Whatever changes clouds or buildings therefore calls showTarget afterwards
 * with the remembered edit mode.
 */
#include "game/castle/TileCastleLayer.h"

#include <algorithm>
#include <bit>

#include "engine/Format.h"
#include "game/castle/BuildObject.h"
#include "game/castle/CastleScene.h"
#include "game/castle/PathFinder.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

// Whatever stands on the island lies at its row, behind what stands further down.
constexpr int kWayZ = 18, kSiteZ = 19, kGoalZ = 20, kRowsZ = 21, kPinZ = 58, kCloudZ = 60, kCloudButtonZ = 61;
constexpr Tile kCastleTile{22, 11}, kHome{25, 13};
constexpr double kLook = 0.1;

constexpr int kClouds = 5;
constexpr unsigned kAllClouds = (1u << kClouds) - 1;
constexpr int64_t kFirstCloud = 125000;  // each further one costs twice as much
constexpr float kLockScale = 1.5f;
constexpr Press kLockPress{.pressed = 1.4f, .rest = kLockScale};
constexpr Vec2 kDrift{14, 0};
constexpr double kDriftSeconds = 4;

int64_t getOpenCloudGold() {
  // With no area open the price is 125000, with two 500000, with four 2000000. The cap keeps it
  // there once all five are open.
  const int open = std::popcount(static_cast<unsigned>(player()->dataBuild.cloud) & kAllClouds);
  return kFirstCloud << std::min(open, kClouds - 1);
}

// Row 13 gets 34, in front of row 12 with 33. Rows up to 36 stay below the pins at 58.
int rowZ(Tile tile) { return tile.row + kRowsZ; }

}  // namespace

// setClouds goes first, because sites are shown or hidden by the visibility of the cloud layers.
// The avatar is placed once the map is furnished, and only then does the regular check begin.
TileCastleLayer::TileCastleLayer(CastleScene* owner)
    : TravelLayer("TileMap/Map_Castle.tmx", {kGoalZ, kWayZ, kRowsZ, kPinZ}), owner_(owner) {
  setClouds();
  setTargetInfo();
  checkInitBuiding();
  showTarget(false);
  setMatrix();
  rock("Water", {16, 8}, 5);
  rock("Coast_surf", {24, 12}, 4);
  avatar_->goOnFoot();
  placeAvatar();
  schedule("SchMoveCheck", kLook, [this](float) { SchMoveCheck(); });
}

MasterScene* TileCastleLayer::hub() const { return owner_->hub(); }

Vec2 TileCastleLayer::cornerOf(Tile tile) const {
  // IndexToPosition gives a tile's centre; sites and buildings are placed by its corner, half a
  // tile to the left and below.
  const Size size = map_->tileSize();
  return IndexToPosition(tile) - Vec2{size.width / 2, size.height / 2};
}

// --- the walk

// Clouds are no wall: who taps them stops there and then, as there is no way.
bool TileCastleLayer::isWallTileAtIndex(Tile tile, bool /*withFog*/) const {
  const TileLayer* land = map_->layer("Land");
  return land && land->has(tile);
}

bool TileCastleLayer::isPassable(Tile tile) const {
  return TravelLayer::isPassable(tile) && !isCloudTileAtIndex(tile);
}

// A reference into the player's data: what PathFinder writes through it changes the stored trip
// directly, and the trip outlives this layer.
TravelRecord& TileCastleLayer::record() const { return player()->dataBuild.trip; }
int TileCastleLayer::stepTime() const { return stats()->getMoveTime(); }
void TileCastleLayer::saveTrip() { data()->requestSaveCastleTileData(); }

// Here only a jump ends with the sound of arrival, at sea every trip.
void TileCastleLayer::resetTMData(TripEnd end) {
  avatar_->setMoving(false);
  // A path of one tile means no trip to autoMove, and placeAvatar starts from that tile next time.
  // The avatar must already stand where it is to be recorded.
  record() = {.path = {avatar_->getPosIndex()}};
  if (end == TripEnd::Jumped) sounds()->playSoundEffect(Sound::Arrival);
}

void TileCastleLayer::placeAvatar() {
  // A trip still under way takes precedence. Otherwise the front of the path is used, which is a
  // trip's end, so a walk whose time ran out meanwhile finishes at its goal. An empty path, an
  // invalid tile or a wall leads to kHome.
  if (goOnTrip()) return;
  unDrawPath();
  const std::vector<Tile>& path = record().path;
  avatar_->setPositionForIndex(path.empty() ? kHome : path.front());
  const Tile tile = avatar_->getPosIndex();
  if (!isValidTileAtIndex(tile) || isWallTileAtIndex(tile, true)) avatar_->setPositionForIndex(kHome);
  resetTMData(TripEnd::Placed);
}

void TileCastleLayer::SchMoveCheck() {
  if (record().move && way_.empty()) record().move = false;
  owner_->showDirectMoveButton(record().move);
  if (record().move) turnAvatar();
  // The row changes during a walk, so the depth is set anew at each check to keep the avatar
  // properly before or behind buildings.
  avatar_->setZ(rowZ(avatar_->getPosIndex()));
}

// --- the finger

void TileCastleLayer::touched() { owner_->showUI(true); }

bool TileCastleLayer::tappedThing(Vec2 point) {
  for (const Ptr<BluePrintObject>& site : sites_) {
    // Sites are visible only in edit mode, so at other times a tap goes through to the buildings.
    if (!site->visible() || !site->getBluePrintRect().contains(point)) continue;
    owner_->showBuyLayer(site->siteSize(), site->tile());
    return true;
  }
  for (const Ptr<BuildObject>& building : buildings_) {
    if (!building->getBuildRect().contains(point)) continue;
    building->clickBuilding();
    return true;
  }
  return false;
}

// --- sites and buildings

void TileCastleLayer::setTargetInfo() {
  const TileLayer* marks = map_->layer("Target");
  if (!marks) return;
  constexpr int kLargest = 5;
  for (Tile tile : marks->tiles()) {
    // The map uses the property "Portal" for different things: here it is the size of a site, in
    // the "Cloud" layer the number of an area.
    const int size = marks->intProperty(tile, "Portal");
    if (size < 1 || size > kLargest) continue;
    Ptr<BluePrintObject> site = make<BluePrintObject>(size, tile);
    site->setPosition(cornerOf(tile));
    map_->add(site, kSiteZ, -1, format("Target[%d,%d]", tile.column, tile.row));
    sites_.push_back(site);
  }
}

void TileCastleLayer::showTarget(bool edit) {
  // Remembered so that later changes to buildings or clouds can refresh the sites without
  // switching the mode.
  editing_ = edit;
  for (const Ptr<BluePrintObject>& site : sites_)
    site->setVisible(edit && !isTaken(site->tile()) && !isCloudTileAtIndex(site->tile()));
}

void TileCastleLayer::hideBuildObjectButton() {
  for (const Ptr<BuildObject>& building : buildings_) building->hideButton();
}

void TileCastleLayer::setSignScale(float scale) {
  // Kept for buildings that are added later; addBuilding applies it.
  signScale_ = scale;
  for (const Ptr<BuildObject>& building : buildings_) building->signs()->setScale(scale);
}

void TileCastleLayer::checkInitBuiding() {
  // By reference, because addBuilding passes on the address of the kind, which has to be the one
  // in the player's data.
  for (ObjBuild& kind : player()->dataBuild.buildings) {
    // Everybody has a castle.
    if (kind.name == "Castle" && !kind.checkIsBuild()) {
      kind.processBuy(0);
      kind.processSelect(0, kCastleTile);
    }
    for (int copy = 0; copy < kind.getMaxBuild(); ++copy) {
      if (kind.copies[copy].state != kCopyInstalled) continue;
      if (kind.name == "Castle") kind.copies[copy].tile = kCastleTile;
      const Tile tile = kind.copies[copy].tile;
      // (0, 0) counts as no place. isTaken knows only the buildings added so far, so if two copies
      // claim one tile, the first stays and the second is cancelled.
      if (tile == Tile{} || !isValidTileAtIndex(tile) || isTaken(tile))
        kind.processCancel(copy);
      else
        addBuilding(&kind, tile, copy);
    }
  }
  data()->requestBuildData();
}

bool TileCastleLayer::isTaken(Tile tile) const {
  return std::ranges::any_of(buildings_, [tile](const auto& building) { return building->tile() == tile; });
}

void TileCastleLayer::installBuilding(ObjBuild* kind, Tile tile, int copy) {
  if (kind->processSelect(copy, tile)) addBuilding(kind, tile, copy);
}

void TileCastleLayer::addBuilding(ObjBuild* kind, Tile tile, int copy) {
  Ptr<BuildObject> building = make<BuildObject>(this, kind, copy, tile);
  building->setPosition(cornerOf(tile));
  map_->add(building, rowZ(tile), -1, format("Build[%d,%d]", tile.column, tile.row));
  building->signs()->setScale(signScale_);
  buildings_.push_back(building);
  showTarget(editing_);
}

void TileCastleLayer::removeBuilding(BuildObject* building) {
  // Must come before showTarget, as isTaken would still find the building and keep its site
  // hidden.
  std::erase(buildings_, Ptr<BuildObject>(building));
  showTarget(editing_);
  owner_->initEffectInfo();
}

void TileCastleLayer::showUpgradePopup(const std::string& name) { owner_->showUpgradePopup(name); }

// --- clouds

TileLayer* TileCastleLayer::cloud(int area) const { return map_->layer(format("Cloud_%d", area)); }

bool TileCastleLayer::isCloudTileAtIndex(Tile tile) const {
  for (int area = 1; area <= kClouds; ++area) {
    const TileLayer* layer = cloud(area);
    if (layer && layer->visible() && layer->has(tile)) return true;
  }
  return false;
}

void TileCastleLayer::setClouds() {
  for (int area = 1; area <= kClouds; ++area) {
    TileLayer* layer = cloud(area);
    if (!layer) continue;
    layer->setZ(kCloudZ);
    // Bit area - 1 marks an open area: a value of 5, binary 101, hides the clouds of areas 1 and
    // 3.
    layer->setVisible((player()->dataBuild.cloud & 1 << (area - 1)) == 0);
    const double seconds = kDriftSeconds + area;  // none like the others
    layer->run(forever(sequence({moveBy(seconds, kDrift), moveBy(seconds, -kDrift)})));
  }
  const TileLayer* locks = map_->layer("Cloud");
  if (!locks) return;
  for (Tile tile : locks->tiles()) {
    const int area = locks->intProperty(tile, "Portal");
    // Relies on the visibility set above: an area that is already open gets no button.
    if (area >= 1 && area <= kClouds && cloud(area) && cloud(area)->visible()) addCloudButton(tile, area);
  }
}

void TileCastleLayer::addCloudButton(Tile tile, int area) {
  Ptr<Button> button = make<Button>("Btn_ExpandLand.png");
  button->setPosition(IndexToPosition(tile));
  button->setScale(kLockScale);
  onPress(
      button, [this, area](Widget*) { unlockCloud(area); }, kLockPress);
  // The button hangs on the map, not on the cloud layer, so it stands still while the cloud
  // drifts. GoToOpenCloud finds it again by its tag, the area.
  map_->add(button, kCloudButtonZ, area, format("Cloud_%d", area));

  Ptr<Sprite> coin = Sprite::create("Icon_Get_Gold.png");
  coin->setScale(0.5f);
  coin->setPosition(25, 30);
  button->add(coin);
  TextStyle style;
  style.font = "title";
  style.size = 26;
  style.outline = 1;
  style.align = Align::Right;
  style.valign = VAlign::Center;
  style.area = {120, 30};
  Ptr<Label> cost = make<Label>(UtilManager::numberWithDelimiterChar(getOpenCloudGold()), style);
  cost->setPosition(110, 29);
  button->add(cost, 0, -1, "cost");
  cloudButtons_.push_back(button);
}

void TileCastleLayer::unlockCloud(int area) {
  const int64_t price = getOpenCloudGold();
  hub()->askToBuy(Purse::Gold, price, format(text("T_SNS_IsCloudBuy"), price),
                  bind(this, &TileCastleLayer::GoToOpenCloud, area));
}

void TileCastleLayer::GoToOpenCloud(int area) {
  const int bit = 1 << (area - 1);
  // A purchase confirmed twice is paid only once.
  if (player()->dataBuild.cloud & bit) return;
  // Taken before the bit is set, which raises the price: with one area open this one costs 250000,
  // and the remaining buttons then show 500000.
  const int64_t price = getOpenCloudGold();
  player()->dataBuild.cloud |= bit;
  data()->pay(Purse::Gold, price, kSaveNow);
  data()->requestSaveCastleTileData();

  for (const Ptr<Button>& button : cloudButtons_) {
    button->find<Label>("cost")->setText(UtilManager::numberWithDelimiterChar(getOpenCloudGold()));
    if (button->tag() == area) button->setVisible(false);
  }
  // Hidden before showTarget, which would otherwise still count the sites in this area as covered.
  // The layer exists, since addCloudButton is called only for areas that have one.
  cloud(area)->setVisible(false);
  setCloudMatrix();
  showTarget(editing_);
}

}  // namespace game
