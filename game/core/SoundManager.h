#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "game/core/Service.h"

namespace game {

using SoundFinishCallback = std::function<void(int id, const std::string& file)>;

// Music and effects by number, as far as the player has them switched on. It knows what plays, so that a
// music is not started twice and the one before can come back.
class SoundManager : public Service<SoundManager> {
 public:
  static constexpr int INVALID_AUDIO_ID = -1;

  SoundManager();
  ~SoundManager() override;

  // --- music by number; the one that plays goes on. Numbers without a file do nothing.
  void playBGM(int id, bool loop = true, bool stopOthers = true, float volume = 1,
               const SoundFinishCallback& callback = {});
  void restartBeforeBGM() { playBGM(BeforeBgmId); }
  int CurrentBgmId = 0;  // -1 after a stop
  int BeforeBgmId = 0;
  bool isBGMOff() const;

  // --- effects by number
  void playSoundEffect(int id, bool loop = false, float volume = 1, const SoundFinishCallback& callback = {});
  // The shopkeeper thanks for a purchase; where she has no voice, the till rings.
  void playThanks();

  // --- by file; each gives the sound's id or INVALID_AUDIO_ID
  static std::string getBGMFileName(int id);
  static std::string getEffectFileName(int id);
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
    struct Sound {
      std::string file;  // in lower case: that is all the same file
      SoundFinishCallback callback;
    };
    std::map<int, Sound> playing;

    std::vector<int> of(const std::string& file) const;
    std::vector<int> all() const;
  };

  int start(Sounds& sounds, const std::string& file, bool loop, float volume,
            const SoundFinishCallback& callback);
  void ended(Sounds& sounds, int id, const std::string& file);
  void stopBgm(int id);
  void stopEffect(int id);
  void preloadEffects(int first, int last);

  Sounds bgm_, effects_;
  std::set<std::string> PreloadedFiles;
  bool SoundPaused = false;
};

// The sounds that screens share.
constexpr int kButtonSound = 1, kCloseSound = 4, kRewardSound = 5, kCannotSound = 6, kLevelUpSound = 9,
              kBuySound = 10;
inline void clickSound() { SoundManager::getInstance()->playSoundEffect(kButtonSound); }

inline SoundManager* sounds() { return SoundManager::getInstance(); }

}  // namespace game
