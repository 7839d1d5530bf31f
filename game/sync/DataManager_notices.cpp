// Notifications that call the player back while the game is closed.
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kShortestTrip = 300999;  // milliseconds

void cancel(LocalPushId notice) { phone()->cancelPush(notice); }
void announce(double seconds, const char* key, LocalPushId notice) {
  phone()->localPush(truncate(seconds), text(key), notice);
}

// Until all that are missing have come. Their clock begins with the next look at it when all were there.
double secondsToFull(int64_t missing, int64_t since, int interval) {
  const int64_t passed = since > 0 ? UtilManager::getServerNowTime() - since : 0;
  return static_cast<double>(missing) * interval - static_cast<double>(passed);
}

}  // namespace

void DataManager::pushSetting(int id, int argument) {
  if (!GameData::isOn(DB_PUSH)) {
    for (LocalPushId notice : {kPushHearts, kPushAutoFishing, kPushArrival, kPushBowl}) cancel(notice);
    return;
  }
  if (id == kPushHearts) pushHearts();
  if (id == kPushAutoFishing) pushAutoFishing();
  if (id == kPushBowl) pushBowl();
  if (id == kPushArrival) pushArrival(argument);
}

void DataManager::pushSettingFull() {
  for (LocalPushId notice : {kPushHearts, kPushAutoFishing, kPushBowl}) pushSetting(notice);
}

void DataManager::pushHearts() {
  int64_t missing = player()->HEART_MAX() - player()->getHeart();
  if (!GameData::isOn(DB_PUSH_HEART) || missing <= 0) return cancel(kPushHearts);
  announce(secondsToFull(missing, player()->getHeartTimer(), player()->HEART_DURATION()), "Push_Heart",
           kPushHearts);
}

void DataManager::pushAutoFishing() {
  const int64_t missing = stats()->getNowAutoFishMax() - player()->getAutoFishCount();
  if (!GameData::isOn(DB_PUSH_AUTOFISH) || missing <= 0) return cancel(kPushAutoFishing);
  announce(secondsToFull(missing, player()->getAutoFishTimer(), stats()->getNowAutoFishDuration()),
           "Push_AutoFish", kPushAutoFishing);
}

void DataManager::pushBowl() {
  if (!GameData::isOn(DB_PUSH_BOWL)) return cancel(kPushBowl);
  if (player()->bowls.empty()) return;
  int64_t first = 0;
  int number = 0;
  for (const StructBowl& bowl : player()->bowls) {
    ++number;
    const int64_t seconds = bowl.level > 0 ? BowlGold(bowl, number).secondsLeft() : 0;
    if (seconds > 0 && (first == 0 || seconds < first)) first = seconds;
  }
  if (first == 0) return cancel(kPushBowl);
  announce(first, "Push_Bowl", kPushBowl);
}

void DataManager::pushArrival(int millis) {
  if (!GameData::isOn(DB_PUSH_MOVE) || millis < kShortestTrip) return cancel(kPushArrival);
  announce(millis / 1000, "Push_Move", kPushArrival);
}

}  // namespace game
