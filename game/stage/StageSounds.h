#pragma once

#include "game/core/SoundManager.h"

namespace game {

// The effects of the fishing stage by number.
enum StageSound {
  kSoundSteps = 25,
  kSoundReadyGo = 32,
  kVoiceStart = 33,
  kSoundGameOver = 34,
  kVoiceGameOver = 35,  // two for the cat, then two for the dog
  kSoundClear = 39,
  kSoundTimeOver = 40,
  kVoiceTimeOver = 41,
  kSoundResult = 42,
  kSoundPull = 43,  // two
  kSoundCatch = 45,
  kSoundCombo = 46,
  kSoundBadCatch = 47,
  kSoundCoin = 48,
  kVoicePraise = 49,  // four
  kSoundDia = 53,
  kSoundPotion = 54,
  kSoundAddTime = 55,
  kVoiceFever = 56,
  kSoundCard = 57,
  kSoundBlast = 58,
  kSoundPoison = 59,
  kSoundInk = 60,
  kSoundShock = 61,
  kSoundBite = 62,
  kSoundSpecial = 63,
  kSoundLowHealth = 64,
  kSoundSummon = 65,
  kSoundPet = 66,  // one for each ability, of which two are silent
  kSoundThunder = 70,
  kVoiceSkill = 71,  // cat, dog
  kVoiceHurt = 73,   // three for the cat, then three for the dog
  kSoundGauge = 79,
  kSoundBossWarning = 80,
  kSoundDuel = 81,
  kSoundBossHit = 84,  // two
  kSoundMiss = 86,
  kVoiceBossLanded = 93,  // two
  kSoundSweep = 95,
  kSoundArmFalls = 96,
  kSoundSlam = 97,
  kSoundArmHits = 98,
  kSoundTarget = 99,
  kSoundBomb = 100
};

inline void stageSound(int id, bool loop = false, float volume = 1) {
  SoundManager::getInstance()->playSoundEffect(id, loop, volume);
}

// Japanese players hear cries, but nobody who speaks.
bool hasVoices();
// The angler is hurt.
void cryOfPain();

}  // namespace game
