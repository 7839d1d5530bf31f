#include "game/core/SoundManager.h"

#include <algorithm>
#include <array>

#include "engine/Audio.h"
#include "game/core/Chance.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"

namespace game {

namespace {

constexpr std::string_view kMusicFolder = "Sound/BGM/", kEffectFolder = "Sound/EffectSound/";

// The lands' music is 13 to 27.
constexpr std::array kMusic = std::to_array<std::string_view>(
    {"BGM_Title.m4a",      "BGM_Title.m4a",    "BGM_MainMenu.m4a",   "BGM_AutoFishing.m4a",
     "BGM_Shop.m4a",       "BGM_Aquarium.m4a", "BGM_Story_Home.m4a", "BGM_Story_Castle.m4a",
     "BGM_Story_Vovi.m4a", "BGM_Play_1.m4a",   "BGM_Play_2.m4a",     "BGM_Play_3.m4a",
     "BGM_Play_Boss.m4a",  "BGM_Land_1.m4a",   "BGM_Land_2.m4a",     "BGM_Land_3.m4a",
     "BGM_Land_4.m4a",     "BGM_Land_5.m4a",   "BGM_Land_6.m4a",     "BGM_Land_7.m4a",
     "BGM_Land_2.m4a",     "BGM_Land_3.m4a",   "BGM_Land_10.m4a",    "BGM_Land_5.m4a",
     "BGM_Land_4.m4a",     "BGM_Land_13.m4a",  "BGM_Land_14.m4a",    "BGM_Land_15.m4a",
     "BGM_WorldBoss.m4a"});

// Up to 31 those of the menus, then those of the stage. An empty name has no sound.
constexpr int kFirstStageEffect = 32;
// clang-format off
constexpr std::array kEffects = std::to_array<std::string_view>({
    /*   0 */ "ABM_MainMenu.m4a", "EffectSound_Button_Common.wav", "EffectSound_Button_Card.wav",
    /*   3 */ "EffectSound_Button_MenuClick.wav", "EffectSound_WindowClose.wav", "EffectSound_Popup_Reward.wav",
    /*   6 */ "EffectSound_Popup_cannot.wav", "EffectSound_WorldMap.wav", "EffectSound_TouchCharacter.wav",
    /*   9 */ "EffectSound_LevelUp.wav", "EffectSound_Buy.wav", "EffectSound_Buy.wav",
    /*  12 */ "EffectSound_Summon.wav", "EffectSound_SummonSuccess.wav", "EffectSound_SummonFairyResault.wav",
    /*  15 */ "EffectSound_Aquarium_CoinDrop.wav", "EffectSound_Aquarium_DeleteFish.wav", "",
    /*  18 */ "EffectSound_SlideUI.wav", "Voice_Vuzo_ShopStart.wav", "Voice_Vuzo_ShopThanks_1.wav",
    /*  21 */ "Voice_Vuzo_ShopThanks_2.wav", "EffectSound_OpenBox_Start.wav", "EffectSound_GetItem.wav",
    /*  24 */ "EffectSound_SettingGoal.wav", "EffectSound_FootstepWater.wav", "EffectSound_Goal.wav",
    /*  27 */ "EffectSound_FindBox.wav", "EffectSound_Teleport.wav", "EffectSound_WaterPortal.wav",
    /*  30 */ "", "EffectSound_Fishing_Biting_Alarm.wav", "EffectSound_ReadyGo.wav",
    /*  33 */ "Voice_Vuzo_GameStart.wav", "EffectSound_TimeOver.wav", "Voice_Cat_GameOver_1.wav",
    /*  36 */ "Voice_Cat_GameOver_2.wav", "Voice_Dog_GameOver_1.wav", "Voice_Dog_GameOver_2.wav",
    /*  39 */ "EffectSound_Clear.wav", "EffectSound_TimeOver.wav", "Voice_Vuzo_TimeOver.wav",
    /*  42 */ "EffectSound_GameResult.wav", "EffectSound_Fishing.wav", "EffectSound_Fishing2.wav",
    /*  45 */ "EffectSound_GetFish.wav", "EffectSound_ComboShot.wav", "EffectSound_Fishing_Trash.wav",
    /*  48 */ "EffectSound_Item_Coin.wav", "EffectSound_NiceVoice_1.wav", "EffectSound_NiceVoice_2.wav",
    /*  51 */ "EffectSound_NiceVoice_3.wav", "EffectSound_NiceVoice_4.wav", "EffectSound_Item_Dia.wav",
    /*  54 */ "EffectSound_Item_Potion.wav", "EffectSound_TimePlus.wav", "Voice_Vuzo_Fever.wav",
    /*  57 */ "EffectSound_Item_Card.wav", "EffectSound_Hit_RobotFish.wav", "EffectSound_PoisonFish.wav",
    /*  60 */ "EffectSound_Ink.wav", "EffectSound_Shock.wav", "EffectSound_VampireBite.wav",
    /*  63 */ "Voice_Vuzo_Lookout.wav", "EffectSound_WarningGameOver.wav", "EffectSound_SummonPet.wav",
    /*  66 */ "", "EffectSound_Fairy_BlueSlime.wav", "EffectSound_Pet_TovelHeal.wav",
    /*  69 */ "", "EffectSound_SkillStart.wav", "Voice_Cat_Skill.wav",
    /*  72 */ "Voice_Dog_Skill.wav", "Voice_Cat_Damage_1.wav", "Voice_Cat_Damage_2.wav",
    /*  75 */ "Voice_Cat_Damage_3.wav", "Voice_Dog_Damage_1.wav", "Voice_Dog_Damage_2.wav",
    /*  78 */ "Voice_Dog_Damage_3.wav", "EffectSound_BossGauge.wav", "EffectSound_WarningBoss.wav",
    /*  81 */ "EffectSound_ShowBossHPBar.wav", "EffectSound_Fishing_Biting_Loop.wav", "EffectSound_Boss_TouchButton.wav",
    /*  84 */ "EffectSound_Boss_Damage1.wav", "EffectSound_Boss_Damage2.wav", "EffectSound_BossHit_Miss.wav",
    /*  87 */ "EffectSound_Boss_Dead_1.wav", "EffectSound_Boss_Dead_3.wav", "EffectSound_Boss_Dead_6.wav",
    /*  90 */ "EffectSound_Boss_Dead_7.wav", "EffectSound_Boss_Dead_14.wav", "EffectSound_Boss_Dead_15.wav",
    /*  93 */ "Voice_Vuzo_BossClear_1.wav", "Voice_Vuzo_BossClear_2.wav", "EffectSound_WB_Atk_Slide.wav",
    /*  96 */ "EffectSound_WB_Atk_Under.wav", "EffectSound_WB_Skill_Shield.wav", "EffectSound_WB_Skill_Leg.wav",
    /*  99 */ "EffectSound_WB_Target.wav", "EffectSound_WB_Bomb.wav"});
// clang-format on

// Seconds in which music and effects fade when they are stopped: a scene that ends cuts nothing off.
constexpr double kMusicFades = 0.5, kEffectFades = 0.1;

constexpr int kThanks = 20;  // two
// Voices that speak no Japanese.
constexpr int kNotInJapanese[] = {19, 20, 21, 33, 36, 38, 41, 63, 93};

template <size_t N>
std::string_view fileOf(const std::array<std::string_view, N>& files, int id) {
  return id >= 0 && id < static_cast<int>(N) ? files[static_cast<size_t>(id)] : std::string_view();
}

}  // namespace

SoundManager::SoundManager() { Audio::open(); }

SoundManager::~SoundManager() { Audio::close(); }

std::string SoundManager::getBGMFileName(int id) {
  return std::string(kMusicFolder).append(fileOf(kMusic, id));
}
std::string SoundManager::getEffectFileName(int id) {
  return std::string(kEffectFolder).append(fileOf(kEffects, id));
}

bool SoundManager::isBGMOff() const { return !GameData::isOn(DB_BGM); }

// --- starting
void SoundManager::playBGM(int id, bool loop, bool stopOthers, float volume,
                           const SoundFinishCallback& callback) {
  if (SoundPaused || fileOf(kMusic, id).empty()) return;
  playBgm(getBGMFileName(id), loop, stopOthers, volume, callback);
  // Also while music is off: switched on again, this is the one to play.
  CurrentBgmId = id;
}

int SoundManager::playBgm(const std::string& file, bool loop, bool stopOthers, float volume,
                          const SoundFinishCallback& callback) {
  if (SoundPaused || isBGMOff()) return INVALID_AUDIO_ID;
  const std::vector<int> playing = bgm_.of(file);
  if (stopOthers) stopAllBgms(playing.empty() ? std::string() : file);
  return playing.empty() ? start(bgm_, file, loop, volume, callback) : playing.front();
}

void SoundManager::playSoundEffect(int id, bool loop, float volume, const SoundFinishCallback& callback) {
  if (SoundPaused || fileOf(kEffects, id).empty()) return;
  if (std::ranges::find(kNotInJapanese, id) != std::end(kNotInJapanese) &&
      phone()->getDBLocale() == kJapanese)
    return;
  playEffect(getEffectFileName(id), loop, volume, callback);
}

void SoundManager::playThanks() {
  stopAllEffects();
  if (phone()->getDBLocale() == kJapanese) return playSoundEffect(kBuySound);
  playSoundEffect(chance(50) ? kThanks : kThanks + 1);
}

int SoundManager::playEffect(const std::string& file, bool loop, float volume,
                             const SoundFinishCallback& callback) {
  return GameData::isOn(DB_EFFECT) ? start(effects_, file, loop, volume, callback) : INVALID_AUDIO_ID;
}

int SoundManager::start(Sounds& sounds, const std::string& file, bool loop, float volume,
                        const SoundFinishCallback& callback) {
  if (file.empty()) return INVALID_AUDIO_ID;
  int id = Audio::play(file, loop, volume);
  if (id == Audio::kNone) return INVALID_AUDIO_ID;
  Audio::onFinish(id, weakly(this, [this, &sounds](int ended_id, const std::string& name) {
                    ended(sounds, ended_id, name);
                  }));
  sounds.playing[id] = {UtilManager::ToLower(file), callback};
  return id;
}

void SoundManager::ended(Sounds& sounds, int id, const std::string& file) {
  auto sound = sounds.playing.extract(id);
  if (!sound.empty() && sound.mapped().callback) sound.mapped().callback(id, file);
}

// --- those that play
std::vector<int> SoundManager::Sounds::of(const std::string& file) const {
  const std::string name = UtilManager::ToLower(file);
  std::vector<int> ids;
  for (const auto& [id, sound] : playing)
    if (sound.file == name) ids.push_back(id);
  return ids;
}

std::vector<int> SoundManager::Sounds::all() const {
  std::vector<int> ids;
  for (const auto& [id, sound] : playing) ids.push_back(id);
  return ids;
}

void SoundManager::stopBgm(int id) {
  BeforeBgmId = std::exchange(CurrentBgmId, -1);
  Audio::stop(id, kMusicFades);
  bgm_.playing.erase(id);
}
void SoundManager::stopBgm(const std::string& file) {
  for (int id : bgm_.of(file)) stopBgm(id);
}
void SoundManager::stopAllBgms(const std::string& keepFile) {
  const std::vector<int> kept = bgm_.of(keepFile);
  for (int id : bgm_.all())
    if (std::ranges::find(kept, id) == kept.end()) stopBgm(id);
}

void SoundManager::stopEffect(int id) {
  Audio::stop(id, kEffectFades);
  effects_.playing.erase(id);
}
void SoundManager::stopEffect(const std::string& file) {
  for (int id : effects_.of(file)) stopEffect(id);
}
void SoundManager::stopAllEffects() {
  for (int id : effects_.all()) stopEffect(id);
}

// --- everything
void SoundManager::pauseSound() {
  SoundPaused = true;
  Audio::pauseAll();
}

void SoundManager::resumeSound() {
  SoundPaused = false;
  Audio::resumeAll();
}

void SoundManager::vibrate(float seconds) {
  if (GameData::isOn(DB_VIBRATE)) phone()->vibrate(seconds);
}

// --- loading ahead
void SoundManager::preloadAudioFile(const std::string& file) {
  if (PreloadedFiles.insert(file).second) Audio::preload(file);
}
void SoundManager::uncacheAudioFile(const std::string& file) {
  if (file.empty()) return;
  stopBgm(file);
  stopEffect(file);
  Audio::release(file);
  PreloadedFiles.erase(file);
}

void SoundManager::preLoadBGM() {
  for (std::string_view file : kMusic) Audio::preload(std::string(kMusicFolder).append(file));
}
void SoundManager::preloadEffects(int first, int last) {
  for (int id = first; id < last; ++id)
    if (!fileOf(kEffects, id).empty()) preloadAudioFile(getEffectFileName(id));
}
void SoundManager::preLoadEffect_Main() { preloadEffects(0, kFirstStageEffect); }
void SoundManager::preLoadEffect_Play() {
  preloadEffects(kFirstStageEffect, static_cast<int>(kEffects.size()));
}
void SoundManager::uncacheEffect_Play() {
  for (int id = kFirstStageEffect; id < static_cast<int>(kEffects.size()); ++id)
    if (!fileOf(kEffects, id).empty()) uncacheAudioFile(getEffectFileName(id));
}

}  // namespace game
