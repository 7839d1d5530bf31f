// What goes on by itself while the hub is there. Hearts and charges come by the server's clock, so that those
// of the time away are there at once.
#include "game/core/UtilManager.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr double kHeartSeconds = 1, kSaveSeconds = 60;

// How many have come since `since`. The part of an interval that has passed then is lost.
int64_t come(int64_t have, int64_t most, int64_t since, int64_t interval) {
  if (have >= most || interval <= 0) return 0;
  return std::clamp<int64_t>((UtilManager::getServerNowTime() - since) / interval, 0, most - have);
}

}  // namespace

void MasterScene::startClocks() {
  schedule("schHeart", kHeartSeconds, [this](float) { schHeart(); });
  schedule("schAcheiveManager", kSaveSeconds, [this](float) { schAcheiveManager(); });
  schedule("schPlayTimeAndSpot", kSaveSeconds, [this](float) { schPlayTimeAndSpot(); });
  schHeart();
  schPlayTimeAndSpot();
}

void MasterScene::schHeart() {
  const int64_t now = UtilManager::getServerNowTime();

  const int64_t hearts = come(player()->getHeart(), player()->HEART_MAX(), player()->getHeartTimer(),
                              player()->HEART_DURATION());
  // Full ones wait until one is spent.
  if (hearts > 0 || player()->getHeart() >= player()->HEART_MAX()) player()->setHeartTimer(now);
  if (hearts > 0) data()->addHeart(static_cast<int>(hearts), false);

  const int64_t charges = come(player()->getAutoFishCount(), stats()->getNowAutoFishMax(),
                               player()->getAutoFishTimer(), stats()->getNowAutoFishDuration());
  if (charges > 0 || player()->getAutoFishCount() >= stats()->getNowAutoFishMax())
    player()->setAutoFishTimer(now);
  if (charges > 0) data()->addUserData("af_count", charges, false);

  drawHeartTimer();
  if (MainScene* lobby = mainScene()) lobby->drawAutoFishTimer();
}

void MasterScene::schAcheiveManager() {
  AchManager* achievements = AchManager::getInstance();
  if (achievements->pendingDirty()) achievements->requestSaveAchieveDataSync();
  if (mainScene()) data()->requestSaveUserData();
}

void MasterScene::schPlayTimeAndSpot() {
  if (data()->getTutorial() == 0) maps()->checkSpotHour();
  data()->requestCheckGameTimeData(true);
}

// What a new day left undone because the game ended in the middle of it.
void MasterScene::checkResetDays() {
  constexpr std::pair<GAMEDATA, void (DataManager::*)()> kSteps[] = {
      {DB_RESET_AD, &DataManager::resetAD},       {DB_RESET_GUILD, &DataManager::resetGuild},
      {DB_RESET_QUEST, &DataManager::resetQuest}, {DB_RESET_MAP, &DataManager::resetMap},
      {DB_RESET_SHOP, &DataManager::resetShop},   {DB_RESET_TIMES, &DataManager::resetTimes}};
  if (GameData::isOn(DB_DAILY)) GoToDailyRewardLayer();
  for (const auto& [mark, step] : kSteps)
    if (GameData::isOn(mark)) (data()->*step)();
}

}  // namespace game
