#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/Animation.h"
#include "engine/Label.h"
#include "engine/TileMap.h"
#include "game/core/Game.h"

namespace game {

class TravelLayer;

// The player's angler on a tile map. It turns a path into a timed trip, which the map records, takes one up
// again that began before the map was opened, jumps through portals, and finishes a trip at once. Paths begin
// with their end; the recorded ones have the tile they started from at their end.
class PathFinder : public Node {
 public:
  explicit PathFinder(TravelLayer* owner);
  ~PathFinder() override;

  // --- looks
  void setPlayer();
  // On land the boat stays at the shore.
  void goOnFoot();
  void setMoving(bool moving);
  void setDirection(bool right);
  // The pin over its head, while the whole map is shown.
  void drawIconMe(bool shown);

  // --- place
  Tile getPosIndex() const;
  void setPositionForIndex(Vec2 index);
  void setPositionForIndex(Tile tile) { setPositionForIndex(toVec(tile)); }

  // --- trips
  void moveVector(std::vector<Tile> path);
  void moveIndexCenter();
  // Goes on with the recorded trip; false when there is nothing left of it.
  bool autoMove();
  void stopFindPathAndResetPosition();
  // At once, to the trip's end or to `target`.
  void fastMove();
  void fastMove(Tile target);
  void movePortal(Tile target);
  // While it vanishes and comes back elsewhere, nobody sends it anywhere.
  bool jumping() const { return fastMoving_ || portalMoving_; }
  // Milliseconds that are left of the trip.
  int64_t timeLeft() const;

  // The way that the tutorial's own trips take: all its tiles but the first, from the end back. This search,
  // not the player's, also passes between two tiles of land.
  std::vector<Tile> findWayVector(Tile from, Tile to) const;

  static Vec2 toVec(Tile tile) { return {static_cast<float>(tile.column), static_cast<float>(tile.row)}; }

 private:
  void arrive();
  void popStepAutoMove();
  void showTime();
  void drawTimeState();
  void effectFastMove(const char* animation);
  void spineAnimEnd(const std::string& animation);
  void endMovePortal();

  TravelLayer* owner_;
  Ptr<Armature> player_;
  Ptr<Label> time_;
  Ptr<Sprite> me_;
  Ptr<Skeleton> teleport_;
  std::vector<Tile> rest_;  // of a trip that goes on; the next tile last
  Tile target_;             // of a fast move; (0, 0): the trip's end
  bool walks_ = false;      // on an animal or on foot: it has movements of its own
  bool fastMoving_ = false, portalMoving_ = false;
};

}  // namespace game
