#pragma once

namespace game {

// Whether a change of the player's record is sent at once, or with the next one that is.
constexpr bool kSaveNow = true, kSaveLater = false;

}  // namespace game
