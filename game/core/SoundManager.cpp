/*
 * Turns Music and Sound values into file names, then starts, stops and tracks them through Audio.
 * A request passes from playBGM or playSoundEffect to playBgm or playEffect, which between them
 * check the pause, the language and the player's settings, and ends in start, where the new id is
 * entered in bgm_ or effects_. Those entries are what the stops by file and the check for music
 * already running look at; an entry goes when its sound is stopped or when Audio reports its end.
 * Stopping music also moves CurrentBgmId to BeforeBgmId, on which restartBeforeBGM relies.
 */
#include "game/core/SoundManager.h"

#include <algorithm>

#include "engine/Audio.h"
#include "game/core/Chance.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"

namespace game {

namespace {

// The folder is part of the name that Sounds::of and PreloadedFiles compare, so a call by file
// must give the same path, folder included, as the one that started or loaded it.
constexpr std::string_view kMusicFolder = "Sound/BGM/", kEffectFolder = "Sound/EffectSound/";

// Some places share a file, such as Title and Lobby or Land2 and Land8. Since playBgm compares
// files and not Music values, going from one to the other lets the track run on; only CurrentBgmId
// changes.
constexpr std::pair<Music, std::string_view> kMusic[] = {
    {Music::Title, "BGM_Title.m4a"},         {Music::Lobby, "BGM_Title.m4a"},
    {Music::MainMenu, "BGM_MainMenu.m4a"},   {Music::AutoFishing, "BGM_AutoFishing.m4a"},
    {Music::Shop, "BGM_Shop.m4a"},           {Music::Aquarium, "BGM_Aquarium.m4a"},
    {Music::Home, "BGM_Story_Home.m4a"},     {Music::Castle, "BGM_Story_Castle.m4a"},
    {Music::Dungeon, "BGM_Story_Vovi.m4a"},  {Music::Stage1, "BGM_Play_1.m4a"},
    {Music::Stage2, "BGM_Play_2.m4a"},       {Music::Stage3, "BGM_Play_3.m4a"},
    {Music::StageBoss, "BGM_Play_Boss.m4a"}, {Music::Land1, "BGM_Land_1.m4a"},
    {Music::Land2, "BGM_Land_2.m4a"},        {Music::Land3, "BGM_Land_3.m4a"},
    {Music::Land4, "BGM_Land_4.m4a"},        {Music::Land5, "BGM_Land_5.m4a"},
    {Music::Land6, "BGM_Land_6.m4a"},        {Music::Land7, "BGM_Land_7.m4a"},
    {Music::Land8, "BGM_Land_2.m4a"},        {Music::Land9, "BGM_Land_3.m4a"},
    {Music::Land10, "BGM_Land_10.m4a"},      {Music::Land11, "BGM_Land_5.m4a"},
    {Music::Land12, "BGM_Land_4.m4a"},       {Music::Land13, "BGM_Land_13.m4a"},
    {Music::Land14, "BGM_Land_14.m4a"},      {Music::Land15, "BGM_Land_15.m4a"},
    {Music::Kraken, "BGM_WorldBoss.m4a"}};

// Those of the menus are loaded as the game starts, those of the stage and its bosses with the stage.
constexpr std::pair<Sound, std::string_view> kMenuSounds[] = {
    {Sound::Waves, "ABM_MainMenu.m4a"},
    {Sound::Click, "EffectSound_Button_Common.wav"},
    {Sound::SoftClick, "EffectSound_Button_Card.wav"},
    {Sound::MenuClick, "EffectSound_Button_MenuClick.wav"},
    {Sound::Close, "EffectSound_WindowClose.wav"},
    {Sound::Reward, "EffectSound_Popup_Reward.wav"},
    {Sound::Cannot, "EffectSound_Popup_cannot.wav"},
    {Sound::WorldMap, "EffectSound_WorldMap.wav"},
    {Sound::TouchCharacter, "EffectSound_TouchCharacter.wav"},
    {Sound::LevelUp, "EffectSound_LevelUp.wav"},
    {Sound::Buy, "EffectSound_Buy.wav"},
    {Sound::SummonHum, "EffectSound_Summon.wav"},
    {Sound::SummonFanfare, "EffectSound_SummonSuccess.wav"},
    {Sound::SummonChimes, "EffectSound_SummonFairyResault.wav"},
    {Sound::CoinInWater, "EffectSound_Aquarium_CoinDrop.wav"},
    {Sound::FishTakenOut, "EffectSound_Aquarium_DeleteFish.wav"},
    {Sound::Slide, "EffectSound_SlideUI.wav"},
    {Sound::VoiceWelcome, "Voice_Vuzo_ShopStart.wav"},
    {Sound::VoiceThanks1, "Voice_Vuzo_ShopThanks_1.wav"},
    {Sound::VoiceThanks2, "Voice_Vuzo_ShopThanks_2.wav"},
    {Sound::BoxOpens, "EffectSound_OpenBox_Start.wav"},
    {Sound::GetItem, "EffectSound_GetItem.wav"},
    {Sound::GoalSet, "EffectSound_SettingGoal.wav"},
    {Sound::Wading, "EffectSound_FootstepWater.wav"},
    {Sound::Arrival, "EffectSound_Goal.wav"},
    {Sound::BoxFound, "EffectSound_FindBox.wav"},
    {Sound::Teleport, "EffectSound_Teleport.wav"},
    {Sound::Portal, "EffectSound_WaterPortal.wav"},
    {Sound::BiteAlarm, "EffectSound_Fishing_Biting_Alarm.wav"}};
// The table a sound stands in decides when it is loaded and freed: these come with
// preLoadEffect_Play and go with uncacheEffect_Play. A sound must not stand in both tables, as
// getEffectFileName joins what it finds in each.
constexpr std::pair<Sound, std::string_view> kStageSounds[] = {
    {Sound::ReadyGo, "EffectSound_ReadyGo.wav"},
    {Sound::VoiceStart, "Voice_Vuzo_GameStart.wav"},
    {Sound::GameOver, "EffectSound_TimeOver.wav"},
    {Sound::CatGameOver1, "Voice_Cat_GameOver_1.wav"},
    {Sound::CatGameOver2, "Voice_Cat_GameOver_2.wav"},
    {Sound::DogGameOver1, "Voice_Dog_GameOver_1.wav"},
    {Sound::DogGameOver2, "Voice_Dog_GameOver_2.wav"},
    {Sound::Fanfare, "EffectSound_Clear.wav"},
    {Sound::TimeOver, "EffectSound_TimeOver.wav"},
    {Sound::VoiceTimeOver, "Voice_Vuzo_TimeOver.wav"},
    {Sound::Result, "EffectSound_GameResult.wav"},
    {Sound::Pull1, "EffectSound_Fishing.wav"},
    {Sound::Pull2, "EffectSound_Fishing2.wav"},
    {Sound::Catch, "EffectSound_GetFish.wav"},
    {Sound::BigCatch, "EffectSound_ComboShot.wav"},
    {Sound::BadCatch, "EffectSound_Fishing_Trash.wav"},
    {Sound::Coin, "EffectSound_Item_Coin.wav"},
    {Sound::Praise1, "EffectSound_NiceVoice_1.wav"},
    {Sound::Praise2, "EffectSound_NiceVoice_2.wav"},
    {Sound::Praise3, "EffectSound_NiceVoice_3.wav"},
    {Sound::Praise4, "EffectSound_NiceVoice_4.wav"},
    {Sound::Dia, "EffectSound_Item_Dia.wav"},
    {Sound::Potion, "EffectSound_Item_Potion.wav"},
    {Sound::AddTime, "EffectSound_TimePlus.wav"},
    {Sound::VoiceFever, "Voice_Vuzo_Fever.wav"},
    {Sound::Card, "EffectSound_Item_Card.wav"},
    {Sound::Blast, "EffectSound_Hit_RobotFish.wav"},
    {Sound::Poison, "EffectSound_PoisonFish.wav"},
    {Sound::Ink, "EffectSound_Ink.wav"},
    {Sound::Shock, "EffectSound_Shock.wav"},
    {Sound::Bite, "EffectSound_VampireBite.wav"},
    {Sound::VoiceLookout, "Voice_Vuzo_Lookout.wav"},
    {Sound::LowHealth, "EffectSound_WarningGameOver.wav"},
    {Sound::PetComes, "EffectSound_SummonPet.wav"},
    {Sound::PetCallsFish, "EffectSound_Fairy_BlueSlime.wav"},
    {Sound::PetHeals, "EffectSound_Pet_TovelHeal.wav"},
    {Sound::Thunder, "EffectSound_SkillStart.wav"},
    {Sound::CatSkill, "Voice_Cat_Skill.wav"},
    {Sound::DogSkill, "Voice_Dog_Skill.wav"},
    {Sound::CatHurt1, "Voice_Cat_Damage_1.wav"},
    {Sound::CatHurt2, "Voice_Cat_Damage_2.wav"},
    {Sound::CatHurt3, "Voice_Cat_Damage_3.wav"},
    {Sound::DogHurt1, "Voice_Dog_Damage_1.wav"},
    {Sound::DogHurt2, "Voice_Dog_Damage_2.wav"},
    {Sound::DogHurt3, "Voice_Dog_Damage_3.wav"},
    {Sound::BossGauge, "EffectSound_BossGauge.wav"},
    {Sound::BossWarning, "EffectSound_WarningBoss.wav"},
    {Sound::Duel, "EffectSound_ShowBossHPBar.wav"},
    {Sound::Reel, "EffectSound_Fishing_Biting_Loop.wav"},
    {Sound::DuelTap, "EffectSound_Boss_TouchButton.wav"},
    {Sound::BossHit1, "EffectSound_Boss_Damage1.wav"},
    {Sound::BossHit2, "EffectSound_Boss_Damage2.wav"},
    {Sound::Miss, "EffectSound_BossHit_Miss.wav"},
    {Sound::BossCry1, "EffectSound_Boss_Dead_1.wav"},
    {Sound::BossCry3, "EffectSound_Boss_Dead_3.wav"},
    {Sound::BossCry6, "EffectSound_Boss_Dead_6.wav"},
    {Sound::BossCry7, "EffectSound_Boss_Dead_7.wav"},
    {Sound::BossCry14, "EffectSound_Boss_Dead_14.wav"},
    {Sound::BossCry15, "EffectSound_Boss_Dead_15.wav"},
    {Sound::VoiceBossLanded1, "Voice_Vuzo_BossClear_1.wav"},
    {Sound::VoiceBossLanded2, "Voice_Vuzo_BossClear_2.wav"},
    {Sound::Sweep, "EffectSound_WB_Atk_Slide.wav"},
    {Sound::ArmFalls, "EffectSound_WB_Atk_Under.wav"},
    {Sound::Slam, "EffectSound_WB_Skill_Shield.wav"},
    {Sound::ArmHits, "EffectSound_WB_Skill_Leg.wav"},
    {Sound::Target, "EffectSound_WB_Target.wav"},
    {Sound::Bomb, "EffectSound_WB_Bomb.wav"}};

// Seconds in which music and effects fade when they are stopped: a scene that ends cuts nothing off.
constexpr double kMusicFades = 0.5, kEffectFades = 0.1;

// Voices that speak no Japanese.
constexpr Sound kNotInJapanese[] = {Sound::VoiceWelcome,  Sound::VoiceThanks1, Sound::VoiceThanks2,
                                    Sound::VoiceStart,    Sound::CatGameOver2, Sound::DogGameOver2,
                                    Sound::VoiceTimeOver, Sound::VoiceLookout, Sound::VoiceBossLanded1};

// Searches from the front, so of two entries for one value the first would hold. The array's size
// is deduced, and a new entry needs no count changed.
template <class T, size_t N>
std::string_view fileOf(const std::pair<T, std::string_view> (&files)[N], T wanted) {
  for (const auto& [one, file] : files)
    if (one == wanted) return file;
  // An empty name adds nothing when appended, which lets getEffectFileName ask both tables without
  // knowing which one holds the sound.
  return {};
}

}  // namespace

// Service makes the object at the first sounds() call, so that call also opens the audio, whether
// or not it plays anything.
SoundManager::SoundManager() { Audio::open(); }

SoundManager::~SoundManager() { Audio::close(); }

std::string SoundManager::getBGMFileName(Music music) {
  return std::string(kMusicFolder).append(fileOf(kMusic, music));
}
// Sound::Click gives "Sound/EffectSound/" and "EffectSound_Button_Common.wav" from the menu table,
// then nothing from the stage table. A value in neither table gives the folder alone, not an empty
// string.
std::string SoundManager::getEffectFileName(Sound sound) {
  return std::string(kEffectFolder).append(fileOf(kMenuSounds, sound)).append(fileOf(kStageSounds, sound));
}

// Reads the setting at each call and keeps no copy, so a change counts from the next start on.
bool SoundManager::isBGMOff() const { return !GameData::isOn(DB_BGM); }

// --- starting
void SoundManager::playBGM(Music music, bool loop, bool stopOthers, float volume,
                           const SoundFinishCallback& callback) {
  // A request during the pause is dropped, not kept for later, and CurrentBgmId stays as it was.
  if (SoundPaused || music == Music::None) return;
  // Must come before CurrentBgmId is set, because stopping the old music moves that value to
  // BeforeBgmId and leaves None. From MainMenu to Shop: the stop makes BeforeBgmId MainMenu and
  // CurrentBgmId None, then CurrentBgmId becomes Shop, and restartBeforeBGM would lead back to
  // MainMenu.
  playBgm(getBGMFileName(music), loop, stopOthers, volume, callback);
  // Also while music is off.
  CurrentBgmId = music;
}

int SoundManager::playBgm(const std::string& file, bool loop, bool stopOthers, float volume,
                          const SoundFinishCallback& callback) {
  // Returns before the others are stopped, so with music switched off BeforeBgmId doesn't move.
  if (SoundPaused || isBGMOff()) return INVALID_AUDIO_ID;
  const std::vector<int> playing = bgm_.of(file);
  if (stopOthers) stopAllBgms(playing.empty() ? std::string() : file);
  // For a file that already plays, the new loop, volume and callback are ignored and the id of the
  // running one is returned.
  return playing.empty() ? start(bgm_, file, loop, volume, callback) : playing.front();
}

void SoundManager::playSoundEffect(Sound sound, bool loop, float volume,
                                   const SoundFinishCallback& callback) {
  if (SoundPaused || sound == Sound::None) return;
  // These are left silent in Japanese, with no other sound in their place; a caller that wants one
  // must choose it, as playThanks does.
  if (std::ranges::find(kNotInJapanese, sound) != std::end(kNotInJapanese) &&
      phone()->getDBLocale() == kJapanese)
    return;
  playEffect(getEffectFileName(sound), loop, volume, callback);
}

void SoundManager::playThanks() {
  // Ends earlier effects first, so that thanks for quick purchases don't pile up.
  stopAllEffects();
  // Needed because both thanks stand in kNotInJapanese, and playSoundEffect would drop them
  // without a sound.
  if (phone()->getDBLocale() == kJapanese) return playSoundEffect(Sound::Buy);
  playSoundEffect(chance(50) ? Sound::VoiceThanks1 : Sound::VoiceThanks2);
}

int SoundManager::playEffect(const std::string& file, bool loop, float volume,
                             const SoundFinishCallback& callback) {
  return GameData::isOn(DB_EFFECT) ? start(effects_, file, loop, volume, callback) : INVALID_AUDIO_ID;
}

// The one place where sounds are entered. `sounds` must be bgm_ or effects_, since the finish
// handler keeps a reference to it for as long as the sound may play.
int SoundManager::start(Sounds& sounds, const std::string& file, bool loop, float volume,
                        const SoundFinishCallback& callback) {
  if (file.empty()) return INVALID_AUDIO_ID;
  int id = Audio::play(file, loop, volume);
  if (id == Audio::kNone) return INVALID_AUDIO_ID;
  // Through weakly the handler is dropped once the manager is gone; otherwise it would reach into
  // a destroyed `sounds`.
  Audio::onFinish(id, weakly(this, [this, &sounds](int ended_id, const std::string& name) {
                    ended(sounds, ended_id, name);
                  }));
  // The name is kept in lower case because Sounds::of lowers what it looks for before comparing.
  sounds.playing[id] = {UtilManager::ToLower(file), callback};
  return id;
}

void SoundManager::ended(Sounds& sounds, int id, const std::string& file) {
  // Taken out before the callback runs, so the callback may start the same file again or stop
  // others without meeting the finished entry. For a sound that was stopped by hand the entry is
  // already gone, and its callback isn't called.
  auto sound = sounds.playing.extract(id);
  if (!sound.empty() && sound.mapped().callback) sound.mapped().callback(id, file);
}

// --- those that play
std::vector<int> SoundManager::Sounds::of(const std::string& file) const {
  const std::string name = UtilManager::ToLower(file);
  // The ids are gathered in a list of their own, so callers can stop each of them, which erases
  // from `playing`, while they loop.
  std::vector<int> ids;
  for (const auto& [id, sound] : playing)
    if (sound.file == name) ids.push_back(id);
  return ids;
}

void SoundManager::stopBgm(int id) {
  // Happens whichever id is stopped. CurrentBgmId stays None until playBGM sets it again.
  BeforeBgmId = std::exchange(CurrentBgmId, Music::None);
  Audio::stop(id, kMusicFades);
  // Erased at once although the sound still fades for half a second: a new start of the same file
  // in that time begins afresh and isn't taken for one that plays.
  bgm_.playing.erase(id);
}
void SoundManager::stopBgm(const std::string& file) {
  for (int id : bgm_.of(file)) stopBgm(id);
}
void SoundManager::stopAllBgms(const std::string& keepFile) {
  const std::string kept = UtilManager::ToLower(keepFile);
  // Loops over a copy, because stopBgm erases from the map and would invalidate the iterator. With
  // no file to keep, `kept` is empty and matches no entry, as start refuses empty names.
  for (const auto& [id, music] : std::map(bgm_.playing))
    if (music.file != kept) stopBgm(id);
}

void SoundManager::stopEffect(int id) {
  Audio::stop(id, kEffectFades);
  effects_.playing.erase(id);
}
void SoundManager::stopEffect(const std::string& file) {
  for (int id : effects_.of(file)) stopEffect(id);
}
// Takes the first entry until none is left; each stopEffect erases the one it was given, which is
// what ends the loop.
void SoundManager::stopAllEffects() {
  while (!effects_.playing.empty()) stopEffect(effects_.playing.begin()->first);
}

// --- everything
void SoundManager::pauseSound() {
  // The entries in bgm_ and effects_ stay, so what was paused still counts as playing after
  // resumeSound.
  SoundPaused = true;
  Audio::pauseAll();
}

void SoundManager::resumeSound() {
  // Lets requests through again, but those refused during the pause aren't made up for.
  SoundPaused = false;
  Audio::resumeAll();
}

void SoundManager::vibrate(float seconds) {
  if (GameData::isOn(DB_VIBRATE)) phone()->vibrate(seconds);
}

// --- loading ahead
void SoundManager::preloadAudioFile(const std::string& file) {
  // Only the first insert of a name succeeds, so a file is loaded once however often it is asked
  // for, until uncacheAudioFile takes the name out.
  if (PreloadedFiles.insert(file).second) Audio::preload(file);
}
void SoundManager::uncacheAudioFile(const std::string& file) {
  if (file.empty()) return;
  // Stopped before the release, so that no tracked sound still uses the data. The name doesn't
  // tell whether it plays as music or as effect, so both are tried.
  stopBgm(file);
  stopEffect(file);
  Audio::release(file);
  PreloadedFiles.erase(file);
}

void SoundManager::preLoadBGM() {
  // Goes straight to Audio without an entry in PreloadedFiles, unlike the effects.
  for (const auto& [music, file] : kMusic) Audio::preload(getBGMFileName(music));
}
void SoundManager::preLoadEffect_Main() {
  for (const auto& [sound, file] : kMenuSounds) preloadAudioFile(getEffectFileName(sound));
}
void SoundManager::preLoadEffect_Play() {
  // GameOver and TimeOver name the same file; PreloadedFiles sees to it that it is loaded once.
  for (const auto& [sound, file] : kStageSounds) preloadAudioFile(getEffectFileName(sound));
}
void SoundManager::uncacheEffect_Play() {
  for (const auto& [sound, file] : kStageSounds) uncacheAudioFile(getEffectFileName(sound));
}

}  // namespace game
