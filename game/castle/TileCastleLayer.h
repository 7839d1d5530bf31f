#pragma once

#include <string>
#include <vector>

#include "game/castle/TravelLayer.h"

namespace game {

class BluePrintObject;
class BuildObject;
class CastleScene;
class MasterScene;
class ObjBuild;

// The castle's island: the avatar walks on it, buildings stand on their sites, and five parts of it lie under
// clouds until they are paid for.
class TileCastleLayer : public TravelLayer {
 public:
  explicit TileCastleLayer(CastleScene* owner);

  // Shows the free sites while the player builds.
  void showTarget(bool edit);
  bool editing() const { return editing_; }
  void hideBuildObjectButton();
  // Of what hangs over the buildings.
  void setSignScale(float scale);
  bool isTaken(Tile tile) const;
  // A copy out of the player's stock.
  void installBuilding(ObjBuild* kind, Tile tile, int copy);

  // --- for the buildings
  MasterScene* hub() const;
  void showUpgradePopup(const std::string& name);
  void removeBuilding(BuildObject* building);

  bool isWallTileAtIndex(Tile tile, bool withFog) const override;
  TravelRecord& record() const override;
  int stepTime() const override;
  void saveTrip() override;
  void resetTMData(TripEnd end) override;

 private:
  bool isCloudTileAtIndex(Tile tile) const;
  bool isPassable(Tile tile) const override;
  void placeAvatar();
  void SchMoveCheck();
  void touched() override;
  bool tappedThing(Vec2 point) override;

  void setTargetInfo();
  void checkInitBuiding();
  void addBuilding(ObjBuild* kind, Tile tile, int copy);
  Vec2 cornerOf(Tile tile) const;

  // --- clouds, numbered from 1
  TileLayer* cloud(int area) const;
  void setClouds();
  void addCloudButton(Tile tile, int area);
  void unlockCloud(int area);
  void GoToOpenCloud(int area);

  CastleScene* owner_;
  std::vector<Ptr<BluePrintObject>> sites_;
  std::vector<Ptr<BuildObject>> buildings_;
  std::vector<Ptr<Button>> cloudButtons_;
  bool editing_ = false;
  float signScale_ = 1;
};

}  // namespace game
