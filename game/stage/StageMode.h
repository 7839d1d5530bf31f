#pragma once

namespace game {

// What a stage is about: its boss, nothing special, or what the hour's fishing spot has.
enum class StageMode { Boss = 0, Normal, GoldSpot, RareSpot, TovelSpot };

}  // namespace game
