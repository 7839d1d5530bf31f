/*
 * Chooses the angler's cry: the player's kind picks three dog or three cat sounds, then one is
 * drawn by chance, or under the Japanese locale the third is taken.
 */
#include "game/stage/StageSounds.h"

#include "engine/Random.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"

namespace game {

bool hasVoices() { return phone()->getDBLocale() != kJapanese; }

void cryOfPain() {
  using enum Sound;
  const std::vector cries = player()->isDog() ? std::vector{DogHurt1, DogHurt2, DogHurt3}
                                              : std::vector{CatHurt1, CatHurt2, CatHurt3};
  sounds()->playSoundEffect(hasVoices() ? Random::any(cries) : cries.back());  // the last one is no word
}

}  // namespace game
