#include "engine/Audio.h"
#include "game/core/SoundManager.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

using Files_ = std::vector<std::string>;

class SoundTest : public GameFixture {
 protected:
  SoundManager* sound = SoundManager::getInstance();
};

TEST_F(SoundTest, EveryNumberHasItsFile) {
  for (int id = 0; id <= 28; ++id) EXPECT_TRUE(Files::exists(SoundManager::getBGMFileName(id))) << id;
  for (int id = 0; id <= 100; ++id) {
    std::string file = SoundManager::getEffectFileName(id);
    bool silent = id == 17 || id == 30 || id == 66 || id == 69;
    EXPECT_EQ(file == "Sound/EffectSound/", silent) << id;
    EXPECT_TRUE(silent || Files::exists(file)) << file;
  }
  EXPECT_EQ(SoundManager::getBGMFileName(29), "Sound/BGM/");
  EXPECT_EQ(SoundManager::getEffectFileName(-1), "Sound/EffectSound/");
}

TEST_F(SoundTest, OneMusicAtATimeAndTheOneBeforeComesBack) {
  sound->playBGM(14);
  sound->playBGM(20);  // the same file
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/BGM/BGM_Land_2.m4a"});
  sound->playBGM(4);
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/BGM/BGM_Shop.m4a"});
  EXPECT_EQ(sound->BeforeBgmId, 20);
  sound->playBGM(29);
  EXPECT_EQ(sound->CurrentBgmId, 4);
  sound->stopAllBgms();
  EXPECT_TRUE(Audio::playingFiles().empty());
  EXPECT_EQ(sound->CurrentBgmId, -1);
  sound->restartBeforeBGM();
  EXPECT_EQ(sound->CurrentBgmId, 4);
}

TEST_F(SoundTest, SwitchesAndPausesHold) {
  GameData::SaveGameData(DB_BGM, false);
  sound->playBGM(5);
  EXPECT_TRUE(Audio::playingFiles().empty());
  EXPECT_EQ(sound->CurrentBgmId, 5);
  GameData::SaveGameData(DB_EFFECT, false);
  sound->playSoundEffect(1);
  EXPECT_TRUE(Audio::playingFiles().empty());
  GameData::SaveGameData(DB_EFFECT, true);
  sound->pauseSound();
  sound->playSoundEffect(1);
  EXPECT_TRUE(Audio::playingFiles().empty());
  sound->resumeSound();
  NativeManager::getInstance()->setDBLocale(kJapanese);
  sound->playSoundEffect(20);
  EXPECT_TRUE(Audio::playingFiles().empty());
  sound->playSoundEffect(35);
  EXPECT_EQ(Audio::playingFiles().size(), 1u);
}

TEST_F(SoundTest, APurchaseIsHeardInEveryLanguage) {
  sound->playThanks();
  EXPECT_TRUE(Audio::playingFiles().at(0).starts_with("Sound/EffectSound/Voice_Vuzo_ShopThanks"));
  NativeManager::getInstance()->setDBLocale(kJapanese);
  sound->playThanks();
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/EffectSound/EffectSound_Buy.wav"});
}

TEST_F(SoundTest, TheStagesEffectsLeaveAlone) {
  sound->playSoundEffect(40, true);
  sound->playSoundEffect(1, true);
  sound->uncacheEffect_Play();
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/EffectSound/EffectSound_Button_Common.wav"});
}

}  // namespace
}  // namespace game
