#pragma once

#include <optional>

#include "game/core/Game.h"

namespace game {

// What the hub shows above a screen. Each screen says so as a value; the hub arranges its bars by the topmost
// one whenever a screen comes, goes, or changes its mind.
struct Bars {
  enum Material { NoMaterial, Bless, Blueprints, DarkStones };
  bool money = true;  // dia, gold and tovel stones
  Material material = NoMaterial;
  bool bonuses = false;
  bool chat = false;
  bool above = false;  // the money lies over a screen that lies over everything else, in its own top bar
};
// For small things over a screen, which leave all as it is.
constexpr std::nullopt_t kBarsOfBelow = std::nullopt;

}  // namespace game
