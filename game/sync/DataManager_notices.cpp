// Notifications that call the player back while the game is closed.
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/data/DataAchieve.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

enum Notice { kHearts = 1001, kAutoFishing, kBowl, kArrival };
constexpr int kShortestTrip = 300999;  // milliseconds
constexpr int kFishPeriod = 300;       // seconds in which a fish yields once

void cancel(Notice notice) { phone()->cancelPush(notice); }
void announce(int64_t seconds, const char* key, Notice notice) {
  phone()->localPush(toInt(seconds), text(key), notice);
}

// Seconds until the bowl holds all the gold that it can; 0 when it already does, or never will.
int64_t fillingTime(StructBowl& bowl, int number) {
  if (bowl.level < 1) return 0;
  int64_t now = UtilManager::getServerNowTime(), gold = bowl.savegold, hourly = 0;
  DataAchieve* records = AchManager::getInstance()->dataAchieve.get();
  for (size_t i = 0; i < std::min(bowl.fish.size(), bowl.time.size()); ++i) {
    int64_t& since = bowl.time[i];
    if (since <= 0) {
      since = now;
      continue;
    }
    ObjAchieve* record = records ? records->getFishPage(bowl.fish[i]) : nullptr;
    if (!record || record->getNowLevel() < 1) continue;
    int64_t yield = player()->getFishProduct(bowl.fish[i], record->getNowLevel());
    hourly += yield * 3600 / kFishPeriod;
    gold += std::max<int64_t>(now - since, 0) / kFishPeriod * yield;
  }
  int64_t missing = player()->getMaxGoldInBowl(number, bowl.level) - gold;
  return missing > 0 && hourly > 0 ? missing * 3600 / hourly : 0;
}

}  // namespace

void DataManager::pushSetting(int id, int argument) {
  if (!GameData::isOn(DB_PUSH)) {
    for (Notice notice : {kHearts, kAutoFishing, kArrival, kBowl}) cancel(notice);
    return;
  }
  if (id == kHearts) pushHearts();
  if (id == kAutoFishing) pushAutoFishing();
  if (id == kBowl) pushBowl();
  if (id == kArrival) pushArrival(argument);
}

void DataManager::pushHearts() {
  int64_t missing = player()->HEART_MAX() - player()->getHeart();
  if (!GameData::isOn(DB_PUSH_HEART) || missing <= 0) return cancel(kHearts);
  int64_t full = player()->getHeartTimer() + player()->HEART_DURATION() * missing;
  announce(full - UtilManager::getServerNowTime(), "Push_Heart", kHearts);
}

// Also credits the charges that have come since the last look.
void DataManager::pushAutoFishing() {
  if (!GameData::isOn(DB_PUSH_AUTOFISH)) return cancel(kAutoFishing);
  int64_t now = UtilManager::getServerNowTime(), since = player()->getAutoFishTimer();
  int64_t most = stats()->getNowAutoFishMax();
  int64_t duration = stats()->getNowAutoFishDuration();
  int64_t missing = most - player()->getAutoFishCount();
  if (missing <= 0) {
    if (missing == 0) player()->setAutoFishTimer(now);
    return cancel(kAutoFishing);
  }
  if (now < since + duration) return;
  player()->setAutoFishTimer(now);
  int64_t come = std::min((now - since) / duration, missing);
  addUserData("af_count", come, true);
  if (come == missing) return cancel(kAutoFishing);
  announce(duration * (missing - come), "Push_AutoFish", kAutoFishing);
}

void DataManager::pushBowl() {
  if (!GameData::isOn(DB_PUSH_BOWL)) return cancel(kBowl);
  if (player()->bowls.empty()) return;
  int64_t first = 0;
  int number = 0;
  for (StructBowl& bowl : player()->bowls) {
    int64_t seconds = fillingTime(bowl, ++number);
    if (seconds > 0 && (first == 0 || seconds < first)) first = seconds;
  }
  if (first == 0) return cancel(kBowl);
  announce(first, "Push_Bowl", kBowl);
}

void DataManager::pushArrival(int millis) {
  if (!GameData::isOn(DB_PUSH_MOVE) || millis < kShortestTrip) return cancel(kArrival);
  announce(millis / 1000, "Push_Move", kArrival);
}

}  // namespace game
