#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "engine/Widget.h"
#include "game/core/Game.h"
#include "game/ui/Effects.h"

namespace game {

// What a run of a stage has brought, fished or swept: both are shown and paid in the same way. `panel` is the
// result's, with "Text_Score", "ListView_Item" and the like.

struct Takings {
  int64_t score = 0, gold = 0, dia = 0, tstone = 0, dstone = 0;
};
// How many there are of each picture.
using Gains = std::map<std::string, int, std::greater<>>;

// Lists them, the rarest first.
void listGains(Node* panel, const Gains& items, const Gains& fish);
// In percent; dia and gold are only mentioned when there is a bonus.
void showBonuses(Node* panel, float score, float dia, float gold);
// Score, dia and gold, one after another.
void countUpRun(Node* panel, int64_t score, int64_t dia, int64_t gold, int pace = kTripPace,
                std::function<void()> then = {});
// The game's own arithmetic: single precision, cut off.
int64_t withBonus(int64_t amount, float percent);
// Adds all but the score to what she has, and leaves the saving to others.
void payCatch(const Takings& takings);
// Saves a trip, and tells its score.
void saveRun(int64_t score);

}  // namespace game
