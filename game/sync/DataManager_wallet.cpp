// What things cost and what the player has: balances by purse, hearts, levels and equipment.
#include <cstdlib>

#include "engine/Files.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// When a heart is spent from exactly so many, the wait for the next one begins anew, and so it does when
// the calendar's hearts make it as many or more. HEART_MAX() tells how many come by themselves.
constexpr int kHeartsThatRestart = 5;

struct Balance {
  Purse purse;
  std::string_view name, otherName;
  int64_t DataPlayer::*amount;
  // Counts every gain; small ones wait for the next batch.
  const char* achievement = nullptr;
  bool atOnce = true;
};
constexpr Balance kPurses[] = {{Purse::Gold, "gold", "", &DataPlayer::gold, "Gold", false},
                               {Purse::Dia, "dia", "", &DataPlayer::dia, "Dia"},
                               {Purse::Heart, "heart", "", &DataPlayer::heart},
                               {Purse::TStone, "tstone", "tovel", &DataPlayer::tovel, "TStone"},
                               {Purse::DStone, "dstone", "dark", &DataPlayer::dark, "DStone"},
                               {Purse::GMedal, "gmedal", "", &DataPlayer::gmedal},
                               {Purse::Mileage, "mileage", "", &DataPlayer::mileage},
                               {Purse::Level, "level", "", &DataPlayer::level},
                               {Purse::Spend, "spend", "", &DataPlayer::spend},
                               {Purse::AutoFishCount, "af_count", "", &DataPlayer::af_count}};

// Null for none.
const Balance* balanceOf(Purse purse) {
  const Balance* found = std::ranges::find(kPurses, purse, &Balance::purse);
  return found == std::end(kPurses) ? nullptr : found;
}

// The player's slot of a catalogue item; null for a name that isn't in the catalogue.
int* findSlot(const std::string& item) {
  const ObjEquip* found = player()->dataEquip.getObjEquipFromName(item);
  return found ? &player()->equip(equipKind(item))[found->index - 1] : nullptr;
}

}  // namespace

Purse toPurse(std::string_view name) {
  const std::string lower = UtilManager::ToLower(name);
  for (const Balance& balance : kPurses) {
    if (lower == balance.name || (!lower.empty() && lower == balance.otherName)) return balance.purse;
  }
  warn("no purse is called \"" + std::string(name) + "\"");
  return Purse::None;
}

std::string_view nameOf(Purse purse) {
  const Balance* balance = balanceOf(purse);
  return balance ? balance->name : "";
}

int64_t DataManager::getUserData(Purse purse) const {
  if (purse == Purse::Level) return player()->getLevel();
  const Balance* balance = balanceOf(purse);
  return balance ? player()->dataPlayer.*balance->amount : 0;
}

int64_t DataManager::addUserData(Purse purse, int64_t delta, bool save) {
  const int64_t before = getUserData(purse);
  if (const Balance* balance = balanceOf(purse)) {
    player()->dataPlayer.*balance->amount = before + delta;
    if (balance->achievement && delta > 0) {
      achievements()->addAchieveCount(balance->achievement, toInt(delta), balance->atOnce);
    }
    // With the first one that is missing, the wait for the next begins.
    if (purse == Purse::Heart && player()->getHeartTimer() == 0) addDueHearts();
    if (purse == Purse::AutoFishCount && player()->getAutoFishTimer() == 0) addDueCharges();
  }
  if (save) requestSaveUserData();
  return before;
}

int64_t DataManager::plusUserData(Purse purse, int64_t amount, bool save) {
  return amount >= 0 ? addUserData(purse, amount, save) : 0;
}

int64_t DataManager::minusUserData(Purse purse, int64_t amount, bool save) {
  return amount <= 0 ? addUserData(purse, amount, save) : 0;
}

// A minus that strayed into a price makes nothing cheaper.
int64_t DataManager::pay(Purse purse, int64_t price, bool save) {
  return minusUserData(purse, -std::abs(price), save);
}

void DataManager::spendHeart() {
  if (player()->getHeart() == kHeartsThatRestart) player()->setHeartTimer(UtilManager::getServerNowTime());
  addUserData(Purse::Heart, -1, kSaveNow);
  pushSetting(kPushHearts);
}

void DataManager::addHeart(int count, bool keepTimer) {
  addUserData(Purse::Heart, count, kSaveLater);
  if (!keepTimer && player()->getHeart() >= kHeartsThatRestart)
    player()->setHeartTimer(UtilManager::getServerNowTime());
  requestSaveUserData();
}

void DataManager::addItem(std::string_view item, int amount) {
  player()->addItem(item, amount);
  requestSaveUserData();
}

// First the time until now is counted, without the new boost; the second call shows it in the hub's bar.
void DataManager::addBuff(std::string_view kind, int hours) {
  requestCheckGameTimeData(false);
  player()->addBuff(kind, hours);
  requestCheckGameTimeData(false);
}

void DataManager::addDueHearts() {
  const int64_t due = UtilManager::comeSince(player()->getHeart(), player()->HEART_MAX(),
                                             player()->dataPlayer.heart_timer, player()->HEART_DURATION());
  if (due > 0) addHeart(static_cast<int>(due), true);
}

int64_t DataManager::secondsToHeart() const {
  return player()->getHeartTimer() + player()->HEART_DURATION() - UtilManager::getServerNowTime();
}

void DataManager::addDueCharges() {
  const int64_t due =
      UtilManager::comeSince(player()->getAutoFishCount(), stats()->getNowAutoFishMax(),
                             player()->dataPlayer.af_timer, stats()->getNowAutoFishDuration());
  if (due > 0) addUserData(Purse::AutoFishCount, due, kSaveLater);
}

// The price per level grows in steps: by 100 every ten levels, from 101 by 500, from 161 by 1000 every five.
int64_t DataManager::getLevelUpGold(int64_t level) const {
  if (level == 0) level = player()->getLevel() + 1;
  int64_t tens = (std::max<int64_t>(level, 1) + 9) / 10, fives = (level + 4) / 5;
  int64_t factor = level <= 100   ? 100 * tens
                   : level <= 160 ? 1000 + 500 * (tens - 10)
                                  : std::min<int64_t>(5000 + 1000 * (fives - 33), 12000);
  return level * factor;
}

bool DataManager::isEmptyItem(const std::string& name) const {
  const int* slot = findSlot(name);
  return slot && *slot == kEquipNone;
}

int DataManager::getEquipItem(const std::string& name) {
  int* slot = findSlot(name);
  if (!slot || *slot != kEquipNone) return 0;
  *slot = kEquipOwned;
  requestSaveEquipData({}, true);
  return 1;
}

}  // namespace game
