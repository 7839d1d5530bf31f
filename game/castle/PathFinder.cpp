/*
 * Moves the player's figure over a TravelLayer's tile map and keeps the layer's trip record in
 * step with it. moveVector and moveIndexCenter queue timed actions, then hand the layer the path
 * and the total time, save and start the clock. autoMove works out from that record how far a trip
 * has come and walks the rest through popStepAutoMove. Trips that run their course end in arrive,
 * which clears the drawn path and resets the record. Jumps write their goal into the record before
 * the figure changes place.
 */
#include "game/castle/PathFinder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <list>

#include "engine/Format.h"
#include "game/castle/TravelLayer.h"
#include "game/character/SkinManager.h"
#include "game/core/Angles.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/player/StatsManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Artwork.h"

namespace game {

namespace {

enum Order { kPlayerZ = 1, kMeZ = 2, kTimeZ = 3, kTeleportZ = 4 };

constexpr Vec2 kPlayerAt{0, 22}, kTimeAt{0, 142};
constexpr float kPlayerScale = 0.9f, kTeleportScale = 0.8f;
constexpr float kMeOverTime = 25;
constexpr float kPortalSeconds = 0.3f;
constexpr int kStraight = 10, kDiagonal = 15;

// Records and the server clock count in milliseconds, while actions take seconds.
double seconds(int64_t millis) { return static_cast<double>(millis) / 1000; }

}  // namespace

PathFinder::PathFinder(TravelLayer* owner) : owner_(owner) {
  setAnchor({0.5f, 0});
  setPlayer();
  setDirection(maps()->MapAvatarFacing);
  TextStyle style;
  style.font = "Common/Fonts/LILITAONE-REGULAR.TTF";
  style.size = 20;
  style.outline = 2;
  style.shadowColor = kBlack;
  style.shadow = {2, -2};
  time_ = make<Label>("00:00", style);
  time_->setPosition(kTimeAt);
  time_->setVisible(false);
  add(time_, kTimeZ, -1, "Text_TripTime");
}

PathFinder::~PathFinder() { sounds()->stopEffect(Sound::Wading); }

// --- looks

void PathFinder::setPlayer() {
  // A second call swaps the figure; clock, pin and teleport effect are children of this node and
  // stay. The new figure has a positive X scale, which setDirection uses for left, so the
  // direction must be set again.
  if (player_) player_->removeFromParent();
  Ptr<SkinManager> skins = make<SkinManager>();
  player_ = skins->createIdlePlayer();
  walks_ = skins->isVehicleA;
  player_->setScale(kPlayerScale);
  player_->setPosition(kPlayerAt);
  add(player_, kPlayerZ);
}

void PathFinder::goOnFoot() {
  if (walks_) return;
  walks_ = true;
  for (const char* ride : {"Layer_Boat", "Layer_Vehicle_A"}) player_->setBoneVisible(ride, false);
  setMoving(false);
}

void PathFinder::setMoving(bool moving) {
  // Stopped in both cases, so that a repeated setMoving(true) does not lay one wading sound over
  // another.
  sounds()->stopEffect(Sound::Wading);
  if (moving) {
    sounds()->playSoundEffect(Sound::Wading, true);
    player_->play(walks_ ? "Animation_Move_A" : "Animation_Move");
  } else {
    player_->play(walks_ ? "Animation_Idle_A" : "Animation_Idle");
  }
}

void PathFinder::setDirection(bool right) { player_->setScaleX(right ? -kPlayerScale : kPlayerScale); }

void PathFinder::drawIconMe(bool shown) {
  if (!me_) {
    me_ = Sprite::create("Icon_Me.png");
    me_->setAnchor({0.5f, 0});
    add(me_, kMeZ);
  }
  // Both keep their size on the screen.
  const float scale = shown ? 1 / owner_->fitScale() : 1;
  // A fitScale of 0.5 gives a scale of 2, which cancels the zoom; the pin then sits 25 * 2 = 50
  // above the clock.
  me_->setScale(scale);
  time_->setScale(scale);
  me_->setVisible(shown);
  // The bobbing consists of relative moves: without the stop and the fresh height, a call in
  // mid-swing would shift the pin for good and a second loop would add to the first.
  me_->stopActions();
  me_->setY(time_->y() + kMeOverTime * scale);
  me_->run(forever(sequence({moveBy(1.2, {0, -20}), moveBy(1.2, {0, 20})})));
}

// --- place

Tile PathFinder::getPosIndex() const { return owner_->PositionToIndex(position()); }

void PathFinder::setPositionForIndex(Vec2 index) {
  setPosition(owner_->IndexToPosition(index));
  owner_->avatarPlaced();
}

// --- trips

// Every step is started now and waits for its time, so that the whole trip keeps to the clock. A slanting one
// takes no longer than a straight one.
void PathFinder::moveVector(std::vector<Tile> path) {
  if (path.empty()) return;
  const Tile start = getPosIndex();
  // From beside the centre a slanting step would cut the corner of the land there.
  if (position() != owner_->IndexToPosition(start) && owner_->passesLand(start, path.back()))
    path.push_back(start);
  // The first step lasts in proportion to the way left to its tile's centre: at 400 ms a tile,
  // 0.75 tiles to a neighbour take 300 ms. If start itself was pushed, whole is 0 and the divisor
  // 1, so a boat a quarter tile off its centre needs 100 ms.
  const Vec2 centre = toVec(path.back()) + Vec2{0.5f, 0.5f};
  const float whole = toVec(start).distance(toVec(path.back()));
  const float left = owner_->PositionToIndexDot(position()).distance(centre);
  const int tileMillis = stats()->getMoveTime();
  const double step = seconds(tileMillis), first = step * left / (whole > 0 ? whole : 1);

  int64_t total = static_cast<int64_t>(first * 1000);
  for (size_t i = 0; i < path.size(); ++i) {
    // With three tiles, a first step of 300 ms and 400 ms for the others, the waits are 0, 300 and
    // 700 ms and the total is 1100.
    const double wait = i == 0 ? 0 : first + step * static_cast<double>(i - 1);
    const Vec2 target = owner_->IndexToPosition(path[path.size() - 1 - i]);
    Actions steps{delay(wait), moveTo(i == 0 ? first : step, target),
                  call(bind(owner_, &TravelLayer::delFrontPath))};
    if (i + 1 == path.size()) steps.push_back(call(bind(this, &PathFinder::arrive)));
    run(sequence(steps));
    if (i > 0) total += tileMillis;
  }

  // Added only now, since the loop takes every entry for a step. autoMove relies on it: it counts
  // one step fewer than there are tiles.
  path.push_back(start);
  owner_->drawPath(path);
  owner_->setTMData(path, total);
  owner_->saveTrip();
  showTime();
}

// The way is meant to be measured to the tile's corner, so that it takes a moment also from the centre.
void PathFinder::moveIndexCenter() {
  const Tile tile = getPosIndex();
  const Vec2 centre = owner_->IndexToPosition(tile);
  const float way = owner_->PositionToIndexDot(position()).distance(toVec(tile));
  const double length = way * seconds(stats()->getMoveTime()) / 2;
  run(sequence({moveTo(length, centre), call(bind(owner_, &TravelLayer::delFrontPath)),
                call(bind(this, &PathFinder::arrive))}));
  // The tile stands twice, as end and as start, so that autoMove finds one step in the record and
  // puts the figure back at the centre.
  owner_->drawPath({tile, tile});
  owner_->setTMData({tile, tile}, static_cast<int64_t>(length * 1000));
  owner_->drawPinPoint(centre);
  owner_->saveTrip();
  showTime();
}

void PathFinder::arrive() {
  owner_->unDrawPath();
  owner_->resetTMData(TripEnd::Ended);
}

bool PathFinder::autoMove() {
  const TravelRecord& trip = owner_->record();
  const int64_t step = owner_->stepTime(), steps = static_cast<int64_t>(trip.path.size()) - 1;
  // A record of fewer than two tiles holds no trip, and the step time is a divisor below.
  if (steps < 1 || step <= 0) return false;
  // A trip that began between two tiles had a shorter first step. On the island, which records no speed, all
  // steps were shorter if a boost has ended since. So count as if it had begun earlier.
  const int64_t earlier = std::max<int64_t>(steps * step - trip.totaltime, 0);
  // Five tiles make 4 steps. At 1000 ms a step and a recorded total of 3400, earlier is 600. When
  // 1900 ms have gone by, passed is 2500: 2 steps are done, 500 ms are left of the third and part
  // is 0.5.
  const int64_t passed = std::max<int64_t>(UtilManager::getServerCurrentMilliTime() - trip.time, 0) + earlier;
  const int64_t done = passed / step;
  if (done >= steps) return false;
  // Cuts off the tiles already left, which are at the end. As done is below steps, at least two
  // remain: where the current step starts and where it leads.
  rest_.assign(trip.path.begin(), trip.path.end() - done);
  const int64_t left = (done + 1) * step - passed;

  const Vec2 from = toVec(rest_.back()), to = toVec(rest_[rest_.size() - 2]);
  const float part = 1 - static_cast<float>(left) / static_cast<float>(step);
  setPositionForIndex(UtilManager::betweenPos(from, to, part));
  owner_->drawPath(rest_);
  setMoving(true);
  showTime();
  run(sequence({moveTo(seconds(left), owner_->IndexToPosition(to)),
                call(bind(this, &PathFinder::popStepAutoMove)),
                call(bind(owner_, &TravelLayer::delFrontPath))}));
  // Both tiles of the step just started go, as its action already has the target. If nothing
  // remains, popStepAutoMove arrives at once.
  rest_.resize(rest_.size() - 2);
  return true;
}

// One step after another, so the boat may come a moment after its clock.
void PathFinder::popStepAutoMove() {
  if (rest_.empty()) return arrive();
  run(sequence({moveTo(seconds(owner_->stepTime()), owner_->IndexToPosition(rest_.back())),
                call(bind(this, &PathFinder::popStepAutoMove)),
                call(bind(owner_, &TravelLayer::delFrontPath))}));
  rest_.pop_back();
}

void PathFinder::stopFindPathAndResetPosition() {
  // A portal jump that is broken off midway leaves the node shrunk.
  setScale(1);
  owner_->keepOffLand();
  stopActions();
  rest_.clear();
  owner_->record().move = false;
  owner_->unDrawPath();
  owner_->resetTMData(TripEnd::Ended);
  // Comes last because it judges by the record, which has just been reset.
  drawTimeState();
}

// --- the time that is left, over its head

int64_t PathFinder::timeLeft() const {
  const TravelRecord& trip = owner_->record();
  return trip.totaltime + trip.time - UtilManager::getServerCurrentMilliTime();
}

void PathFinder::showTime() {
  schedule("drawTimeState", 0.01, [this](float) { drawTimeState(); });
  drawTimeState();
}

void PathFinder::drawTimeState() {
  // 83500 ms read as 01:23, and minutes run on past 59. When no time is left, the label and the
  // goal go and the timer stops itself.
  const int64_t left = timeLeft();
  time_->setVisible(left > 0);
  owner_->drawGoal(left > 0);
  if (left > 0)
    time_->setText(format("%.2lld:%.2lld", left / 60000, left / 1000 % 60));
  else
    unschedule("drawTimeState");
}

// --- jumps

void PathFinder::fastMove(Tile target) {
  target_ = target;
  fastMove();
}

void PathFinder::fastMove() {
  // Otherwise the delayed steps of a trip would go on moving the figure and call arrive during the
  // jump.
  stopActions();
  fastMoving_ = true;
  rest_.clear();
  // The trip is over before anybody sees it, so that whoever closes the game meanwhile has arrived.
  std::vector<Tile>& path = owner_->record().path;
  if (target_ != Tile{}) path = {target_};
  // path refers into the record replaced here, but its front, the goal, is copied into the new
  // record before the assignment. The other fields fall back to their defaults.
  if (!path.empty()) owner_->record() = {.path = {path.front()}};
  owner_->unDrawPath();
  drawTimeState();
  owner_->jumpViewPlayer();
  sounds()->playSoundEffect(Sound::Teleport);
  effectFastMove("teleport1");
}

void PathFinder::effectFastMove(const char* animation) {
  if (!teleport_) {
    teleport_ = Skeleton::create(artwork()->getEffectSkeletonDataCache("Ani/Effect_teleport.json"));
    teleport_->setScale(kTeleportScale);
    teleport_->setPosition(player_->position() + Vec2{0, 20});
    teleport_->onComplete = weakly(this, [this](const std::string& name) { spineAnimEnd(name); });
    // It vanishes in the middle of the first half and comes back in that of the second.
    teleport_->onEvent = weakly(this, [this](const std::string& name) {
      if (name == "teleport") player_->setVisible(!player_->visible());
    });
    add(teleport_, kTeleportZ);
  }
  teleport_->setVisible(true);
  teleport_->setAnimation(animation, false);
}

// Called at the end of each half. After the second, the figure is shown outright, whatever the
// toggling has left.
void PathFinder::spineAnimEnd(const std::string& animation) {
  if (animation != "teleport1") {
    player_->setVisible(true);
    teleport_->setVisible(false);
    return;
  }
  // The figure changes place between the halves. resetTMData must come after that, since on the
  // island it records the tile where the figure stands.
  const std::vector<Tile>& path = owner_->record().path;
  if (!path.empty()) setPositionForIndex(path.front());
  owner_->jumpViewPlayer();
  effectFastMove("teleport2");
  // From here jumping() no longer counts this move, though the second half is still playing.
  fastMoving_ = false;
  target_ = {};
  owner_->resetTMData(TripEnd::Jumped);
  drawTimeState();
}

void PathFinder::movePortal(Tile target) {
  portalMoving_ = true;
  owner_->record().path = {target};  // whoever looks away on the way has arrived
  stopActions();
  sounds()->playSoundEffect(Sound::Portal);
  const auto follow = bind(owner_, &TravelLayer::jumpViewPlayer);
  // The figure shrinks for 0.3 s, changes place at scale 0 and grows for 0.3 s. endMovePortal runs
  // before the growing, so the trip is saved and jumping() ends while the figure is still tiny.
  run(sequence({call(follow), scaleTo(kPortalSeconds, 0),
                call(weakly(this, [this, target] { setPositionForIndex(target); })), call(follow),
                call(bind(this, &PathFinder::endMovePortal)), scaleTo(kPortalSeconds, 1)}));
}

void PathFinder::endMovePortal() {
  owner_->avatarPlaced();
  owner_->saveTrip();
  portalMoving_ = false;
}

// --- the tutorial's own search

std::vector<Tile> PathFinder::findWayVector(Tile from, Tile to) const {
  struct PathStep {
    Tile index;
    int g = 0, h = 0;
    const PathStep* parent = nullptr;
    int f() const { return g + h; }
  };
  std::vector<Tile> path;
  if (from == to || !owner_->isValidTileAtIndex(to) || owner_->isWallTileAtIndex(to, true)) return path;
  // Lists, because parent points at steps in closed: splice moves a step without changing its
  // address, and later additions leave it in place. Only closed steps become parents, so erasing
  // from open breaks no pointer.
  std::list<PathStep> open{{from}}, closed;
  auto find = [](std::list<PathStep>& steps, Tile tile) {
    return std::ranges::find(steps, tile, &PathStep::index);
  };
  // Before its equals: the newest step is taken first.
  auto insert = [&](PathStep step) {
    open.insert(std::ranges::find_if(open, [&](const PathStep& other) { return other.f() >= step.f(); }),
                step);
  };
  while (!open.empty()) {
    closed.splice(closed.end(), open, open.begin());
    const PathStep& current = closed.back();
    if (current.index == to) {
      for (const PathStep* step = &current; step->parent; step = step->parent) path.push_back(step->index);
      return path;
    }
    for (Tile next : owner_->walkableAdjacentTilesIndexForTileIndex(current.index)) {
      if (find(closed, next) != closed.end()) continue;
      const int columns = std::abs(next.column - current.index.column);
      const int rows = std::abs(next.row - current.index.row);
      const int cost = current.g + (columns + rows > 1 ? kDiagonal : kStraight);
      // Counts tiles, while a step costs 10 or 15, so the guess stays below the true cost and a
      // closed tile needs no second look.
      const int guess = std::abs(to.column - next.column) + std::abs(to.row - next.row);
      auto known = find(open, next);
      if (known != open.end()) {
        if (cost >= known->g) continue;
        // The cheaper step belongs further forward in the sorted list, so it is inserted anew
        // instead of changed in place.
        open.erase(known);
      }
      insert({next, cost, guess, &current});
    }
  }
  return path;
}

}  // namespace game
