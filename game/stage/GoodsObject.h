#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"

namespace game {

class ObjTrePet;
class StageHost;

enum GoodsType {
  kGoodsGold = 1,
  kGoodsDia,
  kGoodsTStone,
  kGoodsDStone,
  kGoodsTreasureNormal,
  kGoodsTreasureRare,
  kGoodsTreasureHero,
  kGoodsTreasureLegend,
  kGoodsPetLoveDragon,  // the pets, in the order of DataTrePet::names()
  kGoodsPetSlime,
  kGoodsPetTovel,
  kGoodsPetMonkey,
  kGoodsFever,
  kGoodsPotion,
  kGoodsAddTime
};

// The player's record of the treasure or the pet that a drop is a piece of.
ObjTrePet* recordOfPiece(int type, int number);
// The number of a normal, rare or hero treasure, by chance.
int drawTreasure(int type);

// Something that a catch lets fall. It pops out, waits on the deck for the angler to walk into it, and flies
// to its counter by itself when he doesn't. Its value is paid when it is there, once.
class GoodsObject : public Node {
 public:
  // `value`: an amount, or the number of a treasure.
  GoodsObject(int type, int value, Vec2 start);

  // In a stage or a fight; false when there is no such thing there. Pets let things fall straight down.
  bool createGoods(StageHost* host, bool fromPet);
  // A coin on the dock: paid already, and only shown until it is taken.
  void createGoodsInAutoScene();
  // Collects it now, or that much later.
  void CatchGoods(float wait);
  // What it is worth is the player's already; only its way to the counter is left.
  void payAhead() { paidAhead_ = true; }

  int type() const { return type_; }
  int value() const { return value_; }
  bool isRemoved() const { return removed_; }
  bool isPaid() const { return paid_ || paidAhead_; }

 private:
  bool buildLook();
  void waitForAngler();
  void pay();
  void finish();
  void playSound() const;
  void play(const char* animation);

  StageHost* host_ = nullptr;
  Armature* figure_ = nullptr;
  int type_, value_;
  bool collectable_ = false, removed_ = false, paid_ = false, paidAhead_ = false;
};

}  // namespace game
