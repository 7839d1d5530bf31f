#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "game/core/Service.h"

namespace game {

// What can be heard, between None and End; the files stand in SoundManager.cpp.
// clang-format off
enum class Sound {
  None,
  // --- in the menus
  Waves, Click, SoftClick, MenuClick, Close, Reward, Cannot, WorldMap, TouchCharacter, LevelUp, Buy,
  SummonHum, SummonFanfare, SummonChimes, CoinInWater, FishTakenOut, Slide,
  VoiceWelcome, VoiceThanks1, VoiceThanks2, BoxOpens, GetItem,
  GoalSet, Wading, Arrival, BoxFound, Teleport, Portal, BiteAlarm,
  // --- in a stage
  ReadyGo, VoiceStart, GameOver, CatGameOver1, CatGameOver2, DogGameOver1, DogGameOver2,
  Fanfare, TimeOver, VoiceTimeOver, Result,
  Pull1, Pull2, Catch, BigCatch, BadCatch, Coin, Praise1, Praise2, Praise3, Praise4,
  Dia, Potion, AddTime, VoiceFever, Card, Blast, Poison, Ink, Shock, Bite, VoiceLookout, LowHealth,
  PetComes, PetCallsFish, PetHeals, Thunder, CatSkill, DogSkill,
  CatHurt1, CatHurt2, CatHurt3, DogHurt1, DogHurt2, DogHurt3,
  // --- of the bosses
  BossGauge, BossWarning, Duel, Reel, DuelTap, BossHit1, BossHit2, Miss,
  BossCry1, BossCry3, BossCry6, BossCry7, BossCry14, BossCry15, VoiceBossLanded1, VoiceBossLanded2,
  Sweep, ArmFalls, Slam, ArmHits, Target, Bomb,
  End
};
enum class Music {
  None,
  Title, Lobby, MainMenu, AutoFishing, Shop, Aquarium, Home, Castle, Dungeon,
  Stage1, Stage2, Stage3, StageBoss,
  Land1, Land2, Land3, Land4, Land5, Land6, Land7, Land8,
  Land9, Land10, Land11, Land12, Land13, Land14, Land15,
  Kraken,
  End
};
// clang-format on

using SoundFinishCallback = std::function<void(int id, const std::string& file)>;

// Plays music and effects, as far as the player has them switched on. It knows what plays, so that a music is
// not started twice and the one before can come back.
class SoundManager : public Service<SoundManager> {
 public:
  static constexpr int INVALID_AUDIO_ID = -1;

  SoundManager();
  ~SoundManager() override;

  // --- music; one that already plays goes on, and doesn't begin anew
  void playBGM(Music music, bool loop = true, bool stopOthers = true, float volume = 1,
               const SoundFinishCallback& callback = {});
  void restartBeforeBGM() { playBGM(BeforeBgmId); }
  Music CurrentBgmId = Music::Title;  // None after a stop
  Music BeforeBgmId = Music::Title;
  bool isBGMOff() const;

  // --- effects
  void playSoundEffect(Sound sound, bool loop = false, float volume = 1,
                       const SoundFinishCallback& callback = {});
  void stopEffect(Sound sound) { stopEffect(getEffectFileName(sound)); }
  // The shopkeeper thanks for a purchase; where she has no voice, the till rings.
  void playThanks();

  // --- by file; each gives the sound's id or INVALID_AUDIO_ID
  static std::string getBGMFileName(Music music);
  static std::string getEffectFileName(Sound sound);
  int playBgm(const std::string& file, bool loop, bool stopOthers, float volume,
              const SoundFinishCallback& callback = {});
  int playEffect(const std::string& file, bool loop, float volume, const SoundFinishCallback& callback = {});

  void stopBgm(const std::string& file);
  void stopAllBgms(const std::string& keepFile = {});
  void stopEffect(const std::string& file);
  void stopAllEffects();

  // --- everything at once, for the pause menu and the background. Nothing starts until it is resumed.
  void pauseSound();
  void resumeSound();
  void vibrate(float seconds);

  // --- loading ahead: the menus' effects, the stage's
  void preloadAudioFile(const std::string& file);
  void uncacheAudioFile(const std::string& file);
  void preLoadBGM();
  void preLoadEffect_Main();
  void preLoadEffect_Play();
  void uncacheEffect_Play();

 private:
  // The sounds of one kind that play, by id.
  struct Sounds {
    struct Started {
      std::string file;  // in lower case, since names that differ only in that mean one file
      SoundFinishCallback callback;
    };
    std::map<int, Started> playing;

    std::vector<int> of(const std::string& file) const;
  };

  int start(Sounds& sounds, const std::string& file, bool loop, float volume,
            const SoundFinishCallback& callback);
  void ended(Sounds& sounds, int id, const std::string& file);
  void stopBgm(int id);
  void stopEffect(int id);

  Sounds bgm_, effects_;
  std::set<std::string> PreloadedFiles;
  bool SoundPaused = false;
};

inline SoundManager* sounds() { return SoundManager::getInstance(); }
inline void clickSound() { sounds()->playSoundEffect(Sound::Click); }

}  // namespace game
