#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "engine/Animation.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// Opens summon boxes: the chest bursts, what was in it flies to its place one after the other, and the player
// may open more of the same at a lower price. Given before anything is shown, so that nothing is lost when
// the game ends in between.
class SummonBoxLayer : public Screen {
 public:
  explicit SummonBoxLayer(MasterScene* hub);

  // Also while it is open: what flies still is seen first.
  void showSummonBox(SummonBox boxes);
  // Goes on after a new pet has been presented.
  void resumeSummon();
  void onBackKey() override {}

 private:
  // Given, and shown one after the other. The boxes are all that were opened together, in one chest or more.
  struct Chest : SummonBox {
    std::vector<SummonSlot> slots = {};
    std::map<std::string, int> newPets = {};
  };
  void drawBoxes(const SummonBox& boxes);
  void openNext();
  void showResult();
  void fly(Sprite* place, const SummonSlot& slot, size_t number);
  void land(Sprite* place, size_t number);
  void label(Sprite* place, const SummonSlot& slot);
  void presentPets(const SummonSlot& slot);
  void showButton();
  void askAgain();
  void answer(bool more);
  Sprite* place(size_t number) const;
  Vec2 target(size_t number) const;
  int cost() const;

  MasterScene* hub_;
  Skeleton* chest_ = nullptr;
  std::vector<Vec2> places_;
  std::deque<Chest> waiting_;
  Chest shown_;
  std::vector<Weak<Node>> paused_;
  bool showing_ = false;
};

}  // namespace game
