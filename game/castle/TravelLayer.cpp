/*
 * Moves an avatar over a tile map, draws its way and fits the map into the view; derived classes
 * supply the trip's record and say what is a wall. A tap runs through tapped to sailTo, which asks
 * search_ for a path and hands it to the avatar. Both the recorded path and way_, the part still
 * ahead, run from the goal back to the avatar, so front() is the goal and back() the tile nearest
 * the avatar. setMatrix has to run before a way is searched, and setCloudMatrix after each change
 * in what can be passed.
 */
#include "game/castle/TravelLayer.h"

#include <algorithm>
#include <cmath>

#include "game/castle/PathFinder.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr float kTapReach = 50;  // further, and the finger has scrolled
constexpr Vec2 kOffMap{-100, -100};
constexpr float kOffCorner = 0.1f;  // of the way to a tile's centre
constexpr float kDotEvery = 10, kDot = 3;
constexpr Color kDotColor{255, 238, 140, 255};

// How far the view leans towards the nearer edge, by the avatar's place in percent of the map.
constexpr struct {
  // Read from the top, and the first row below the avatar's place wins, so the rows must stay in
  // falling order.
  float above, lean;
} kLeans[] = {{95, 1},     {85, 0.8f},  {75, 0.6f},  {65, 0.4f},  {55, 0.2f}, {50, 0},
              {45, -0.2f}, {35, -0.4f}, {25, -0.6f}, {15, -0.8f}, {-1e9f, -1}};

// Half is half the screen in percent of the map. A place of 80 with a half of 20 finds the row
// above 75 and gives 80 + 0.6 * 20 = 92; results beyond the edges are cut to 0 or 100.
float viewPercent(float place, float half) {
  for (const auto& [above, lean] : kLeans) {
    if (place > above) return std::clamp(place + lean * half, 0.0f, 100.0f);
  }
  // Reached by a place that isn't a number, as 0 of 0 columns gives, since it passes no
  // comparison.
  return 0;
}

}  // namespace

TravelLayer::TravelLayer(std::string_view file, Order order) : map_(TileMap::create(file)) {
  // An empty map stands in for a file that can't be loaded, as everything below uses map_ without
  // asking.
  if (!map_) map_ = make<TileMap>();
  setAnchor({0, 0});
  setSize(map_->size());
  add(map_, 0, -1, "TileMap");

  dots_ = map_->add(make<Shapes>(), order.way);
  avatar_ = map_->add(make<PathFinder>(this), order.avatar, -1, "PathFinder");
  Armature::addFile("Ani/Ani_Effect_Goal.ExportJson");
  goal_ = Armature::create("Ani_Effect_Goal");
  goal_->play("Animation_Goal");
  goal_->setAnchor({0.5f, 0.3f});
  goal_->setPosition(kOffMap);
  goal_->setVisible(false);
  map_->add(goal_, order.goal, -1, "Goal");
  pin_ = Armature::create("Ani_Effect_Goal");
  pin_->setPosition(kOffMap);
  map_->add(pin_, order.pin);

  Ptr<TouchListener> touches = make<TouchListener>();
  touches->began = [this](const Touch&) {
    touched();
    return true;
  };
  touches->moved = weakly(this, [this](const Touch&) { touched(); });
  touches->ended = weakly(this, [this](const Touch& touch) { tapped(touch); });
  setTouchListener(touches);
  schedule("drawWay", 0, [this](float) { drawWay(); });
}

TravelLayer::~TravelLayer() = default;

// --- tiles

Vec2 TravelLayer::IndexToPosition(Vec2 index) const {
  // Rows count from the top, positions from the bottom. With tiles of 40 by 40 and 10 rows, column
  // 2 and row 3 have their centre at 100, 260.
  const Size tile = map_->tileSize();
  const float rows = static_cast<float>(map_->rows());
  return {std::trunc(index.x * tile.width + tile.width / 2),
          std::trunc((rows - index.y) * tile.height - tile.height / 2)};
}

// The way back, with fractions: 100, 260 on that map gives 2.5, 3.5, where .5 is the middle of a
// tile.
Vec2 TravelLayer::PositionToIndexDot(Vec2 position) const {
  const Size tile = map_->tileSize();
  return {position.x / tile.width, static_cast<float>(map_->rows()) - position.y / tile.height};
}

std::vector<Tile> TravelLayer::walkableAdjacentTilesIndexForTileIndex(Tile tile) const {
  std::vector<Tile> open;
  for (int column = tile.column - 1; column <= tile.column + 1; ++column) {
    for (int row = tile.row - 1; row <= tile.row + 1; ++row) {
      // Diagonal neighbours count, and so does the tile itself if it is open. Being on the map is
      // tested first, so no wall is looked up outside it.
      if (isValidTileAtIndex({column, row}) && !isWallTileAtIndex({column, row}, true))
        open.push_back({column, row});
    }
  }
  return open;
}

// For a diagonal step from 1, 1 to 2, 2 these are the tiles 1, 2 and 2, 1, and one wall among them
// is enough. For a straight step they are the two ends themselves.
bool TravelLayer::passesLand(Tile from, Tile to) const {
  return isWallTileAtIndex({from.column, to.row}, true) || isWallTileAtIndex({to.column, from.row}, true);
}

float TravelLayer::fitScale() const {
  return std::min(kCanvas.width / map_->size().width, kCanvas.height / map_->size().height);
}

void TravelLayer::rock(std::string_view layer, Vec2 size, double seconds) {
  TileLayer* waves = map_->layer(layer);
  if (!waves) return;
  // The swing is centred on where the layer lay: a width of 14 goes from 7 left to 7 right. Both
  // halves arch upwards, and the second ends where the first began, so the loop has no jump.
  const Vec2 from = waves->position() - Vec2{size.x / 2, 0}, to = from + Vec2{size.x, 0}, up{0, size.y};
  waves->setPosition(from);
  waves->run(forever(sequence(
      {bezierTo(seconds / 2, from + up, to + up, to), bezierTo(seconds / 2, to - up, from - up, from)})));
}

void TravelLayer::setMatrix() {
  search_ = std::make_unique<JumpPointSearch>(map_->columns(), map_->rows());
  setCloudMatrix();
}

// Fills the whole grid anew, so it needs the search that setMatrix creates.
void TravelLayer::setCloudMatrix() {
  for (int row = 0; row < map_->rows(); ++row) {
    for (int column = 0; column < map_->columns(); ++column)
      search_->setOpen({column, row}, isPassable({column, row}));
  }
}

// --- the trip

void TravelLayer::tapped(const Touch& touch) {
  touched();
  if (data()->getTutorial() > 0) return;
  const Vec2 way = touch.position - touch.start;
  if (std::abs(way.x) > kTapReach || std::abs(way.y) > kTapReach) return;

  const Vec2 point = map_->fromCanvas(touch.position);
  // Things on the map take the tap before the ground does, and during a jump no new trip begins.
  if (tappedThing(point) || avatar_->jumping()) return;
  const Tile tile = PositionToIndex(point);
  if (tile == avatar_->getPosIndex()) {
    // A tap on the avatar's own tile stops a trip. At rest it goes to tappedAvatar, and only if
    // nothing comes of that is the avatar moved to the tile's centre.
    if (record().move) {
      avatar_->stopFindPathAndResetPosition();
      avatar_->moveIndexCenter();
    } else if (!tappedAvatar() && avatar_->position() != IndexToPosition(tile)) {
      avatar_->moveIndexCenter();
    }
    return;
  }
  if (!isValidTileAtIndex(tile)) return;
  if (isWallTileAtIndex(tile, true)) return tappedWall(tile);
  drawPinPoint(point);
  // The same goal again shows the pin but leaves the trip alone; setting out anew would restart
  // its clock.
  const bool onTheWay = record().move && !record().path.empty() && record().path.front() == tile;
  if (!onTheWay) sailTo(tile);
}

bool TravelLayer::goOnTrip() {
  TravelRecord& trip = record();
  // One tile outside the map, and the whole stored trip is dropped.
  if (!std::ranges::all_of(trip.path, [this](Tile tile) { return isValidTileAtIndex(tile); })) trip = {};
  // The order matters: autoMove is only called for a moving trip with a path and time left.
  return trip.move && !trip.path.empty() && avatar_->timeLeft() > 0 && avatar_->autoMove();
}

// Where there is no way, the avatar stops all the same.
void TravelLayer::sailTo(Tile tile) {
  avatar_->stopFindPathAndResetPosition();
  std::vector<Tile> path = search_->findPath(avatar_->getPosIndex(), tile);
  // A way found as A, B, C begins with the avatar's own tile. It is turned into C, B, A and loses
  // the A, so the goal comes first; a single tile means there is nowhere to go.
  if (path.size() > 1) {
    std::ranges::reverse(path);
    path.pop_back();
    avatar_->moveVector(path);
  }
}

void TravelLayer::keepOffLand() {
  if (way_.size() < 2 || !isWallTileAtIndex(avatar_->getPosIndex(), true)) return;
  const Vec2 here = avatar_->position();
  const Vec2 last = IndexToPosition(way_.back()), next = IndexToPosition(way_[way_.size() - 2]);
  const Vec2 centre = here.distance(last) < here.distance(next) ? last : next;
  // A tenth of the way to the nearer centre, so an avatar 30 away is shifted by 3 rather than
  // jumping there.
  avatar_->setPosition(here + (centre - here) * kOffCorner);
}

bool TravelLayer::travelling() const { return record().move && !avatar_->jumping(); }

void TravelLayer::setTMData(const std::vector<Tile>& path, int64_t total) {
  avatar_->setMoving(true);
  TravelRecord& trip = record();
  trip.time = UtilManager::getServerCurrentMilliTime();
  trip.totaltime = total;
  trip.move = true;
  trip.path = path;
}

// Towards the next tile; straight up and down it keeps its side.
void TravelLayer::turnAvatar() {
  if (way_.size() < 2) return;
  const float ahead = IndexToPosition(way_[way_.size() - 2]).x - avatar_->x();
  if (std::abs(ahead) < 1) return;
  maps()->MapAvatarFacing = ahead > 0;
  avatar_->setDirection(ahead > 0);
}

// --- what shows it

void TravelLayer::delFrontPath() { way_.size() < 2 ? way_.clear() : way_.pop_back(); }

void TravelLayer::unDrawPath() {
  way_.clear();
  dots_->clear();
}

// From the end through the tiles that are left to the avatar.
void TravelLayer::drawWay() {
  if (way_.size() < 2) return;
  dots_->clear();
  Vec2 from = IndexToPosition(way_.front());
  for (size_t i = 1; i < way_.size(); ++i) {
    // The last stretch ends at the avatar itself, not at a tile. As the drawing starts from the
    // goal, the dots further ahead keep their places while it moves.
    const Vec2 to = i + 1 == way_.size() ? avatar_->position() : IndexToPosition(way_[i]);
    const Vec2 way = to - from;
    // Measured along the longer axis: 80 across and 45 up make 8 dots. A stretch under 10 has
    // none, so the division in the loop never meets a 0.
    const int count = static_cast<int>(std::max(std::abs(way.x), std::abs(way.y)) / kDotEvery);
    for (int dot = 0; dot < count; ++dot)
      dots_->dot(from + way * (static_cast<float>(dot) / static_cast<float>(count)), kDot, kDotColor);
    from = to;
  }
}

void TravelLayer::drawPinPoint(Vec2 position) {
  sounds()->playSoundEffect(Sound::GoalSet);
  // Through the tile and back, so the pin sits on the tile's centre wherever the finger was.
  pin_->setPosition(IndexToPosition(PositionToIndex(position)));
  pin_->play("Animation1");
}

void TravelLayer::drawGoal(bool shown) {
  goal_->setVisible(shown && !record().path.empty());
  if (goal_->visible()) goal_->setPosition(IndexToPosition(record().path.front()));
}

// --- the view

void TravelLayer::spread(float scale) {
  // A scale of 0 asks for the whole map: it is fitted and centred, and the inner size is just the
  // canvas. Otherwise the map starts at the corner and the inner size grows with it.
  const bool whole = scale == 0;
  if (whole) scale = fitScale();
  const Size shown = map_->size() * scale;
  setScale(scale);
  setPosition(whole ? Vec2{(kCanvas.width - shown.width) / 2, (kCanvas.height - shown.height) / 2} : Vec2{});
  view_->setInnerSize(whole ? kCanvas : shown);
}

void TravelLayer::jumpViewPlayer() {
  if (!view_) return;
  const Vec2 place = playerPerMap();
  view_->jumpToPercent(place.x, place.y);
}

Vec2 TravelLayer::playerPerMap() const {
  const Tile tile = avatar_->getPosIndex();
  const Size size = map_->size();
  auto percent = [](int place, int count) {
    return 100.0f * static_cast<float>(place) / static_cast<float>(count);
  };
  // Half the screen goes along as a share of the map: a kCentre.x of 500 on a map 4000 wide is
  // 12.5.
  return {viewPercent(percent(tile.column, map_->columns()), kCentre.x / size.width * 100),
          viewPercent(percent(tile.row, map_->rows()), kCentre.y / size.height * 100)};
}

}  // namespace game
