#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "game/ui/Screen.h"

namespace game {

class ObjEquip;
class ObjTrePet;

// What awakening a pet takes beside its pieces. The player must have more tovel stones than it costs.
constexpr int kAwakeGold = 3000000, kAwakeSpirit = 5, kAwakeTStone = 30, kAwakeTStoneShown = 300;

// What a ship of the player's own making takes.
struct ShipCost {
  int64_t blueprints, tstone, dia, gold;
};
// Null for ships that nobody can make.
const ShipCost* shipCost(int number);

// Asks for four materials, and offers an awakened pet or a ship when there is enough of each. It takes
// nothing itself.
class AwakeLayer : public Screen {
 public:
  static Ptr<AwakeLayer> petAwake(const ObjTrePet& pet, std::function<void()> confirm);
  static Ptr<AwakeLayer> shipMake(const ObjEquip& ship, std::function<void()> confirm);

  explicit AwakeLayer(std::function<void()> confirm);

 private:
  struct Material {
    std::string name, icon;
    int64_t have, need;
    bool counted = false;  // piece by piece, not as a rounded sum
  };
  void show(const std::string& title, const char* panel, const std::vector<Material>& materials);
  void runConfirmSelector();

  std::function<void()> confirm_;
};

}  // namespace game
