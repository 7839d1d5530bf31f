#include "game/hub/StagePlace.h"

#include "game/sync/DataManager.h"

namespace game {

StagePlace StagePlace::here() {
  MapManager* maps = MapManager::getInstance();
  StagePlace place;
  place.tile = DataManager::getInstance()->getNowTileMapIndex();
  if (maps->isSpotPoint(place.tile)) place.mode = maps->getSpotType();
  place.spot = place.mode != kSpotNone;
  place.boss = maps->isBossPoint(place.tile);
  if (place.boss) place.mode = kBossStage;
  return place;
}

}  // namespace game
