#pragma once

namespace game {

// Japanese players hear cries, but nobody who speaks.
bool hasVoices();
// The angler is hurt.
void cryOfPain();

}  // namespace game
