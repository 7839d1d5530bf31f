#pragma once

#include <string>

#include "engine/Animation.h"
#include "engine/Sprite.h"
#include "game/core/Service.h"

namespace game {

// The pictures and figures that are read while the loading bar runs, and made by name from then on.
class Artwork : public Service<Artwork> {
 public:
  void addCostumePlist();
  void addMainPlist();
  void addNoramlArmature(bool load);
  void addRareArmature(bool load);
  void addBossArmature(bool load);
  void addTrashArmature(bool load);
  void addSpecialArmature(bool load);
  void addPetArmature(bool load);
  void addEffectArmature(bool load);
  void addPlayerSpineAtlas();
  void addEffectSpineAtlas();
  // Null when that skeleton was not loaded.
  BoneDataPtr getPlayerSkeletonDataCache(const std::string& json) const;
  BoneDataPtr getEffectSkeletonDataCache(const std::string& json) const;

 private:
  friend Service<Artwork>;
  Artwork() = default;

  HeldSheets costumeSheets_, mainSheets_;
  SkeletonCache playerSkeletons_, effectSkeletons_;
};

inline Artwork* artwork() { return Artwork::getInstance(); }

}  // namespace game
