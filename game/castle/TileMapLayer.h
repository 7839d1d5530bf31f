#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/castle/TravelLayer.h"
#include "game/data/DataMap.h"

namespace game {

class MapScene;

// The sea map of the current land, where the player sails between fishing grounds. Fog lies over what nobody
// has seen and turns into gold when it clears; chests open once a day, portals lead to one another, and the
// fishing spot of the hour shows its time. _finds.cpp has what lies in the sea, _fog.cpp the fog.
class TileMapLayer : public TravelLayer {
 public:
  TileMapLayer(MapScene* owner, std::string_view file);

  // Shows the fog that is left and puts the avatar where its trip has come to.
  void loadCloud();
  // Stores the fog, the progress and the avatar's tile, and sends them.
  void saveCloud();
  // Tells the story that is due at the avatar's tile, or else takes the portal there; true when it jumps.
  bool movePortal();
  // Notes that the chest beside the boat was opened today. Only once its box is given: noted before, a kill
  // in its story would cost her the box.
  void keepChests();
  // The tutorial's walk.
  void tFuncMoveToPos(Tile tile);

  // The boat's marker at the edge of the screen; the map screen places it.
  void showMarker(Vec2 position, float rotation);
  void hideMarker();

  bool isWallTileAtIndex(Tile tile, bool withFog) const override;
  TravelRecord& record() const override;
  int stepTime() const override { return record().speed; }
  void saveTrip() override;
  void setTMData(const std::vector<Tile>& path, int64_t total) override;
  void resetTMData(TripEnd end) override;
  void avatarPlaced() override;

 private:
  static constexpr int kAllFog = 99;  // up to this progress a land has fog

  TileLayer* layer(std::string_view name) const { return map_->layer(name); }
  void orderLayers();
  bool tappedAvatar() override { return movePortal(); }
  void tappedWall(Tile tile) override;
  void sailTo(Tile tile) override;
  void placeAvatar();
  void SchMoveCheck();
  void showPrice();  // of arriving at once
  void endTrip();
  // Now and then a chest drifts by.
  void randomEffect();

  // --- fog
  void checkPlayerToCloud(Tile tile);
  void checkCloudMoveAfter(int walked);  // -1: the whole path
  void noteFog();                        // what is left of it, and the progress
  void aniCloudToGold(Tile tile);
  void removeCloud();
  void setClearEffect();

  // --- what lies in the sea
  void setTreasureInfo();
  void checkTreasure();
  void sailToChest(Tile tapped);
  void showOpenChest(const ObjTreasure& chest);
  void SchSpotCheck();
  void drawSpot();
  void setPortalInfo();
  void setBossInfo();

  MapScene* owner_;
  ObjMapData* page_;
  int state_;  // of the land, as its map was opened
  size_t fogAtFirst_ = 0;
  Tile passed_;  // the last one that the boat was seen on
  DataTreasure treasures_;
  struct Portal {
    Tile tile;
    int id;
  };
  std::vector<Portal> portals_;
  Ptr<Armature> spot_;
  Ptr<Text> spotTime_;
  Ptr<Sprite> spotMark_;
  std::optional<Tile> drawnSpot_;
  Ptr<Node> marker_, ship_;
};

// How "Ani_Effect_Spot" shows a fishing spot of that type; null for none.
const char* spotAnimation(int type);

}  // namespace game
