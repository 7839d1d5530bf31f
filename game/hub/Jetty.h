#pragma once

#include <algorithm>
#include <map>
#include <string>

#include "engine/Geometry.h"
#include "game/core/Game.h"

namespace game {

// What hangs on a catch's hook when there is nothing left to bait it with.
inline constexpr const char* kGoldCatch = "gold";

// What goes on at the jetty. The layer that shows it is built anew whenever somebody there may look
// different, and goes on from here. Its time passes in the harbour only: while the player is elsewhere, it
// stands still.
struct Jetty {
  struct Angler {
    double free = 0;       // when he has finished what he does
    bool casting = false;  // which will be to cast
    std::string bitten;    // on his hook; empty when nothing is
  };

  struct Swimmer {
    Vec2 place;
    bool toRight = false;
  };

  // Each fish costs a charge when he is landed, so that no charge is gone without its fish. Those on the
  // hooks have theirs already.
  int fishOnHooks() const {
    return static_cast<int>(std::ranges::count_if(anglers, [](const auto& one) {
      const std::string& bitten = one.second.bitten;
      return !bitten.empty() && bitten != kGoldCatch;
    }));
  }

  double seconds = 0;
  std::map<int, Angler> anglers;        // by kind, the guild's members one after another
  std::map<std::string, Swimmer> fish;  // that swim below, by name
};

}  // namespace game
