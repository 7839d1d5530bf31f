#pragma once

#include "engine/Animation.h"
#include "game/core/Game.h"
#include "game/stage/GoodsObject.h"

namespace game {

class ObjTrePet;
class PlayScene;

// A pet that was called: flies in above the angler, helps in its own way, and leaves.
class PetObject : public Node {
 public:
  // `number` from 1, as in the player's list of pets.
  PetObject(PlayScene* stage, int number);

 private:
  enum class Ability { Drop, Fish, Heal, Net };
  void optionParser(const ObjTrePet& pet);
  void moveAround(bool leaving);
  void walkOn(bool leaving);
  void petAbility();
  void changePetItem();
  void dropItem();
  void petSound() const;

  PlayScene* stage_;
  Armature* figure_ = nullptr;
  Ability ability_ = Ability::Drop;
  int value_ = 0, item_ = kGoodsGold;
  bool right_ = false;
};

}  // namespace game
