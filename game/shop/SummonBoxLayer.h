#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Animation.h"
#include "game/core/Screen.h"
#include "game/shop/SummonBoxDraw.h"

namespace game {

class MasterScene;

// Opens summon boxes: the chest bursts, what was in it flies to its place one after the other, and the player
// may open more of the same at a lower price. Paid and given before anything is shown, so that nothing is
// lost when the game ends in between.
class SummonBoxLayer : public Screen {
 public:
  explicit SummonBoxLayer(MasterScene* hub);

  // Also while it is open.
  void showSummonBox(int kind, int count, bool again, bool spend);
  // Goes on after a new pet has been presented.
  void resumeSummon();
  void onBackKey() override {}

 private:
  bool pay();
  void draw();
  void openNext();
  void showResult();
  void fly(Sprite* place, const SummonSlot& slot, size_t number);
  void land(Sprite* place, size_t number);
  void label(Sprite* place, const SummonSlot& slot);
  void presentPets(const SummonSlot& slot);
  void showButton();
  void askAgain();
  void summonAgain();
  Sprite* place(size_t number) const;
  Vec2 target(size_t number) const;
  int cost(bool sale) const;

  MasterScene* hub_;
  Skeleton* chest_ = nullptr;
  std::vector<Vec2> places_;
  std::vector<std::vector<SummonSlot>> chests_;  // given, and still to be shown
  std::vector<SummonSlot> slots_;                // shown now
  std::map<std::string, int> newPets_;
  std::vector<Ptr<Node>> paused_;
  int kind_ = 0, count_ = 1;
  bool again_ = false, shownBefore_ = false;
};

}  // namespace game
