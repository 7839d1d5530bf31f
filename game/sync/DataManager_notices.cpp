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

// A trip of exactly this length is still announced, and dividing by 1000 drops the rest, so the
// shortest wait is 300 seconds.
constexpr int kShortestTrip = 300999;  // milliseconds

void cancel(LocalPushId notice) { phone()->cancelPush(notice); }
void announce(int64_t seconds, const char* key, LocalPushId notice) {
  phone()->localPush(toInt(seconds), text(key), notice);
}

}  // namespace

// With the main switch off, a call for any one notice cancels all four. The argument counts only
// for the arrival, where it is the trip's time in milliseconds.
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

// The arrival is left out because it needs the length of a trip, which this call doesn't have.
void DataManager::pushSettingFull() {
  for (LocalPushId notice : {kPushHearts, kPushAutoFishing, kPushBowl}) pushSetting(notice);
}

void DataManager::pushHearts() {
  const int64_t missing = player()->HEART_MAX() - player()->getHeart();
  if (!GameData::isOn(DB_PUSH_HEART) || missing <= 0) return cancel(kPushHearts);
  // The timer marks where the running heart began, so time already waited counts. With 3 hearts
  // missing at 600 seconds each and a timer 100 seconds old, the notice comes in 1700 seconds.
  const int64_t full = player()->getHeartTimer() + missing * player()->HEART_DURATION();
  announce(full - UtilManager::getServerNowTime(), "Push_Heart", kPushHearts);
}

// Plans only when a charge is due at this moment. The hub's clock has mostly counted it by then, and the last
// plan holds.
void DataManager::pushAutoFishing() {
  // The count must be read before addDueCharges() runs, as only the comparison afterwards shows
  // whether a charge was added.
  const int64_t most = stats()->getNowAutoFishMax(), before = player()->getAutoFishCount();
  if (!GameData::isOn(DB_PUSH_AUTOFISH) || before >= most) return cancel(kPushAutoFishing);
  addDueCharges();
  const int64_t count = player()->getAutoFishCount();
  if (count == before) return;
  requestSaveUserData();
  if (count == most) return cancel(kPushAutoFishing);
  // A charge has just been added, so whole durations remain: at 7 of 10 with 60 seconds each, that
  // is 180 seconds.
  announce((most - count) * stats()->getNowAutoFishDuration(), "Push_AutoFish", kPushAutoFishing);
}

void DataManager::pushBowl() {
  if (!GameData::isOn(DB_PUSH_BOWL)) return cancel(kPushBowl);
  // Without bowls there is nothing to reckon with, and an earlier plan is left alone.
  if (player()->bowls.empty()) return;
  int64_t first = 0;
  int number = 0;
  for (const StructBowl& bowl : player()->bowls) {
    // The number starts at 1 and also moves on past bowls of level 0, so that each bowl keeps its
    // own place.
    ++number;
    const int64_t seconds = bowl.level > 0 ? BowlGold(bowl, number).secondsLeft() : 0;
    // Keeps the shortest wait; 0 in first means none found yet. Waits of 900, 0 and 400 seconds
    // give 400.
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
