/*
 * Reads from the avatar's tile which kind of stage waits there.
 */
#include "game/hub/StagePlace.h"

#include "game/data/DataMap.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

StagePlace StagePlace::here() {
  StagePlace place;
  const Tile tile = data()->getNowTileMapIndex();
  if (maps()->isSpotPoint(tile)) place.mode = static_cast<StageMode>(maps()->getSpotType());
  // Taken before the boss overrides the mode: a boss on a spot tile gives spot and boss true, mode
  // Boss.
  place.spot = place.mode != StageMode::Normal;
  place.boss = maps()->isBossPoint(tile);
  if (place.boss) place.mode = StageMode::Boss;
  return place;
}

bool StagePlace::seaCleared() { return data()->isMapState() >= kMapCleared; }

}  // namespace game
