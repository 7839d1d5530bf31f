#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Animation.h"
#include "engine/TileMap.h"
#include "engine/Widget.h"
#include "game/castle/JumpPointSearch.h"
#include "game/data/TravelRecord.h"

namespace game {

class PathFinder;

// How a trip is over: by itself or stopped, by a jump, or before its map opened, which makes no sound.
enum class TripEnd { Ended, Jumped, Placed };

// A tile map on which the player's avatar travels by tap, in real time: the sea map, and the castle's island.
// A trip is recorded with its start and its path, so that the clock tells where the avatar is, whether
// anybody looks or not. What lies on the map is the business of the layers that derive from this one.
class TravelLayer : public Layer {
 public:
  // --- tiles and points of the map. An index may lie between tiles; row 0 is at the top.
  Vec2 IndexToPosition(Vec2 index) const;
  Vec2 IndexToPosition(Tile tile) const { return map_->centreOf(tile); }
  Tile PositionToIndex(Vec2 position) const { return map_->tileAt(position); }
  Vec2 PositionToIndexDot(Vec2 position) const;
  bool isValidTileAtIndex(Tile tile) const { return map_->inside(tile); }
  virtual bool isWallTileAtIndex(Tile tile, bool withFog) const = 0;
  // The open tiles around it, and itself.
  std::vector<Tile> walkableAdjacentTilesIndexForTileIndex(Tile tile) const;

  TileMap* map() const { return map_; }
  PathFinder* avatar() const { return avatar_; }
  // Whether land lies at the corner that a slanting step between two neighbours passes.
  bool passesLand(Tile from, Tile to) const;
  // At which the whole map fits onto the canvas.
  float fitScale() const;

  // --- the trip
  virtual TravelRecord& record() const = 0;
  virtual int stepTime() const = 0;  // milliseconds per tile; at sea those of the recorded trip
  virtual void saveTrip() = 0;
  // Records a trip that starts now.
  virtual void setTMData(const std::vector<Tile>& path, int64_t total);
  // On the corner where two tiles of its way meet, the avatar seems to lie on the land beside them: moves it
  // a little onto the nearer one.
  void keepOffLand();
  // Ends the recorded trip: only the tile under the avatar is kept. A jump arrives also when no trip was
  // moving.
  virtual void resetTMData(TripEnd end) = 0;
  // The avatar was put somewhere.
  virtual void avatarPlaced() {}
  // Under way, and not about to be there at once.
  bool travelling() const;

  // --- what shows it: the rest of the way, its end, the spot that was tapped
  void drawPath(const std::vector<Tile>& path) { way_ = path; }
  void delFrontPath();
  void unDrawPath();
  void drawPinPoint(Vec2 position);
  void drawGoal(bool shown);

  // --- the scroll view that it lies in
  void setView(ScrollView* view) { view_ = view; }
  // Lays the map into it at that scale; 0 shows all of it, in the middle.
  void spread(float scale);
  void jumpViewPlayer();
  // The percentages that bring the avatar into view.
  Vec2 playerPerMap() const;

 protected:
  // Where its own things lie between those of the map.
  struct Order {
    int goal, way, avatar, pin;
  };
  TravelLayer(std::string_view file, Order order);
  ~TravelLayer() override;

  // Lets one of the map's layers go round and round, as what floats does.
  void rock(std::string_view layer, Vec2 size, double seconds);
  // Makes the search for the map as it is now.
  void setMatrix();
  // Tells it which tiles are open: again when fog or clouds have gone.
  void setCloudMatrix();
  virtual bool isPassable(Tile tile) const { return !isWallTileAtIndex(tile, true); }
  // Takes up a trip that began before the map was opened; false when nothing is left of it.
  bool goOnTrip();
  virtual void sailTo(Tile tile);
  void turnAvatar();

  Ptr<TileMap> map_;
  Ptr<PathFinder> avatar_;
  std::unique_ptr<JumpPointSearch> search_;
  std::vector<Tile> way_;  // what is left of it; its end first

 private:
  void tapped(const Touch& touch);
  // Every touch, whatever comes of it.
  virtual void touched() {}
  // True when something lies there that took the tap; the avatar stays then.
  virtual bool tappedThing(Vec2 /*point*/) { return false; }
  virtual bool tappedAvatar() { return false; }
  virtual void tappedWall(Tile /*tile*/) {}
  void drawWay();

  Ptr<Armature> goal_, pin_;
  Ptr<Shapes> dots_;
  Weak<ScrollView> view_;
};

}  // namespace game
