/*
 * Runs one named story from story.json and ties its pointing lines to the game. begin reads the
 * script and records the viewing; perform then matches the story's name with the host that is set,
 * so a line acts only where its hub, stage or fight exists. Medal stories go to giveMedal instead.
 * A replay skips both the record and the actions, and close brings back the former music.
 */
#include "game/story/StoryLayer.h"

#include "game/castle/TileMapLayer.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/PlayScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {
constexpr double kThroughThePortal = 1;  // seconds
constexpr std::string_view kMedal = "Medal_";
}  // namespace

StoryLayer::StoryLayer(ScriptHost host, std::string name, bool replay)
    : ScriptPlayer(host, replay), name_(std::move(name)) {}

// To start a story is to have seen it, however it is left.
void StoryLayer::begin() {
  if (!read("story.json", name_)) return;
  ObjAchieve* record = replay_ ? nullptr : achievements()->dataAchieve.getStoryPage(name_);
  // A story without a record is told all the same, only not counted.
  if (record) {
    record->setCount(record->getCount() + 1);
    record->setWatching();
    achievements()->requestSaveAchieveData(record);
  }
  showLine();
}

void StoryLayer::close() {
  restoreMusic();
  ScriptPlayer::close();
}

void StoryLayer::hear(Music music) {
  sounds()->stopAllEffects();
  sounds()->playBGM(music);
}

void StoryLayer::perform(int id) {
  if (replay_) return;
  if (name_.find(kMedal) != std::string::npos) {
    if (id == 2) giveMedal();
    return;
  }
  if (id != 1) return;
  MasterScene* hub = host_.hub;
  MapScene* map = hub ? hub->mapScene() : nullptr;
  if (name_ == "Tovel_Start" && host_.stage) host_.stage->gameStart();
  if (name_ == "WB_Start" && host_.fight) host_.fight->gameStart();
  if (name_ == "WB_Enter" && hub) hub->GoToWorldBoss(false);
  if (name_ == "Map3_Clear" && hub) hub->checkRating();
  if (name_ == "S_Box" && hub) MapScene::openChest(hub);
  if (name_ == "Map3_Warp" && map) {
    map->seaMap()->movePortal();
    // Sets held_, so act leaves the next line to goOn, a second later.
    hold(kThroughThePortal, true);
  }
}

void StoryLayer::giveMedal() {
  // "Medal_Adult" looks up "Adult". A medal whose level is not 0 is left alone, so telling the
  // story again gives nothing.
  std::string name = UtilManager::replaceAll(name_, kMedal, "");
  ObjTrePet* medal = player()->dataTrePet.getMedalPage(name);
  if (!medal || medal->getLevel() != 0) return;
  medal->getFirstMedal();
  data()->requestSavePetTreasureAllData(kSaveMedals);
  if (MainScene* lobby = host_.hub ? host_.hub->mainScene() : nullptr) lobby->GoToMedalLayer(true);
}

}  // namespace game
