#pragma once

#include <map>
#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"
#include "game/data/DataEquip.h"

namespace game {

// Dresses figures in equipment by exchanging the pictures of their bones: the player's own, other players'
// and the crew's, and the ship.
class SkinManager : public Node {
 public:
  // Whether the vehicle dressed last is ridden: the figure's animations then end in "_A".
  bool isVehicleA = false;

  // In what the player wears.
  void initPlayerSkin(Armature* figure);
  // The same under a shock.
  void initShockPlayer(Armature* figure);
  // A new figure of the player, dressed and idling.
  Ptr<Armature> createIdlePlayer();
  // By slots from 0; a negative one leaves that kind. Gives whether the vehicle is ridden.
  bool initOtherPlayerSkin(Armature* figure, int gender, int hair, int costume, int wing, int pole,
                           int vehicle);
  // Dresses the worn ship, places it on the water, and gives its size.
  Size initShipSkin(Armature* ship);
  // The picture of the worn hair.
  std::string getNowHeadPath() const;

  // A random outfit out of what the player owns, and making it the worn one.
  void setRandomSkin(Armature* figure);
  void saveRandomSkin();
  bool isRandomVehicleA() const { return randomVehicleA_; }

 private:
  bool randomVehicleA_ = false;
  std::map<EquipKind, int> random_;  // slots
};

}  // namespace game
