/*
 * Checks that SoundManager has a file for its music and effect names and that switches, pauses,
 * language and the order of calls decide what is heard. The manager keeps the current and the
 * previous music; the tests compare those fields with the files Audio reports as playing.
 */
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

// A name can't be printed: the file of the one before tells which it is.
template <class Name>
void expectFiles(std::string (*fileOf)(Name)) {
  // Starts at 1, so value 0 isn't checked itself; its file name just serves as the hint for the
  // first one.
  for (int id = 1; id < static_cast<int>(Name::End); ++id) {
    const std::string file = fileOf(static_cast<Name>(id)), before = fileOf(static_cast<Name>(id - 1));
    EXPECT_TRUE(Files::exists(file)) << "no file " << file
                                     << ": game/core/SoundManager.cpp, for the name behind " << before;
  }
}

TEST_F(SoundTest, EveryNameHasItsFile) {
  expectFiles(SoundManager::getBGMFileName);
  expectFiles(SoundManager::getEffectFileName);
}

TEST_F(SoundTest, OneMusicAtATimeAndTheOneBeforeComesBack) {
  sound->playBGM(Music::Land2);
  sound->playBGM(Music::Land8);  // the same file
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/BGM/BGM_Land_2.m4a"});
  sound->playBGM(Music::Shop);
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/BGM/BGM_Shop.m4a"});
  // The id moved on to Land8 though its file was already playing.
  EXPECT_EQ(sound->BeforeBgmId, Music::Land8);
  // None is no request to stop: Shop stays current. stopAllBgms is what clears it, and it
  // remembers Shop for restartBeforeBGM.
  sound->playBGM(Music::None);
  EXPECT_EQ(sound->CurrentBgmId, Music::Shop);
  sound->stopAllBgms();
  EXPECT_TRUE(Audio::playingFiles().empty());
  EXPECT_EQ(sound->CurrentBgmId, Music::None);
  sound->restartBeforeBGM();
  EXPECT_EQ(sound->CurrentBgmId, Music::Shop);
}

TEST_F(SoundTest, SwitchesAndPausesHold) {
  GameData::SaveGameData(DB_BGM, false);
  sound->playBGM(Music::Aquarium);
  EXPECT_TRUE(Audio::playingFiles().empty());
  // A switched-off music is still noted as current, even though nothing sounds.
  EXPECT_EQ(sound->CurrentBgmId, Music::Aquarium);
  GameData::SaveGameData(DB_EFFECT, false);
  sound->playSoundEffect(Sound::Click);
  EXPECT_TRUE(Audio::playingFiles().empty());
  // Switched on again so that the pause alone explains the silence that follows.
  GameData::SaveGameData(DB_EFFECT, true);
  sound->pauseSound();
  sound->playSoundEffect(Sound::Click);
  EXPECT_TRUE(Audio::playingFiles().empty());
  sound->resumeSound();
  NativeManager::getInstance()->setDBLocale(kJapanese);
  // The thanking voice is silent in Japanese, while the cat's sound is played in any case.
  sound->playSoundEffect(Sound::VoiceThanks1);
  EXPECT_TRUE(Audio::playingFiles().empty());
  sound->playSoundEffect(Sound::CatGameOver1);
  EXPECT_EQ(Audio::playingFiles().size(), 1u);
}

TEST_F(SoundTest, APurchaseIsHeardInEveryLanguage) {
  sound->playThanks();
  EXPECT_TRUE(Audio::playingFiles().at(0).starts_with("Sound/EffectSound/Voice_Vuzo_ShopThanks"));
  NativeManager::getInstance()->setDBLocale(kJapanese);
  sound->playThanks();
  // In Japanese a plain sound takes the place of the voice. The whole list is compared, so the
  // earlier voice must be gone from it too.
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/EffectSound/EffectSound_Buy.wav"});
}

TEST_F(SoundTest, TheStagesEffectsLeaveAlone) {
  sound->playSoundEffect(Sound::TimeOver, true);
  sound->playSoundEffect(Sound::Click, true);
  // Both effects were started with the same flag, yet TimeOver ends here and the button's click
  // plays on.
  sound->uncacheEffect_Play();
  EXPECT_EQ(Audio::playingFiles(), Files_{"Sound/EffectSound/EffectSound_Button_Common.wav"});
}

}  // namespace
}  // namespace game
