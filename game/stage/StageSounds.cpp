#include "game/stage/StageSounds.h"

#include "engine/Random.h"
#include "game/core/NativeManager.h"
#include "game/player/UserData.h"

namespace game {

bool hasVoices() { return phone()->getDBLocale() != kJapanese; }

void cryOfPain() {
  const int first = kVoiceHurt + (player()->isDog() ? 3 : 0);
  stageSound(first + (hasVoices() ? Random::range(0, 2) : 2));  // the last one is no word
}

}  // namespace game
