#pragma once

#include <string_view>

#include "engine/Action.h"
#include "game/core/Game.h"

namespace game {

// How fish swim where they only have to look well: in a bowl, or below the jetty.

// Some crawl or jet on a stage and have an animation of their own for this.
const char* swimming(std::string_view fish);
// Points a second: 50 or more, below `limit`.
int swimmingPace(int limit);
// With a slight bow, up or down.
Ptr<Action> swimInBow(double seconds, Vec2 from, Vec2 to);

}  // namespace game
