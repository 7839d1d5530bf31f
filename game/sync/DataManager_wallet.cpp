// What things cost and what the player has: balances by name, hearts, levels and equipment.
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
// hearts are given and make it as many or more. HEART_MAX() tells how many come by themselves.
constexpr int kHeartsThatRestart = 5;

struct Balance {
  std::string_view name, otherName;
  int64_t DataPlayer::*amount;
  // Counts every gain; small ones wait for the next batch.
  const char* achievement = nullptr;
  bool atOnce = true;
};
// First what things cost, in the order of Purse.
constexpr Balance kPurses[] = {{"gold", "", &DataPlayer::gold, "Gold", false},
                               {"dia", "", &DataPlayer::dia, "Dia"},
                               {"heart", "", &DataPlayer::heart},
                               {"tstone", "tovel", &DataPlayer::tovel, "TStone"},
                               {"dstone", "dark", &DataPlayer::dark, "DStone"},
                               {"gmedal", "", &DataPlayer::gmedal},
                               {"mileage", "", &DataPlayer::mileage},
                               {"level", "", &DataPlayer::level},
                               {"spend", "", &DataPlayer::spend},
                               {"af_count", "", &DataPlayer::af_count}};

const Balance* findPurse(std::string_view name) {
  std::string lower = UtilManager::ToLower(name);
  for (const Balance& purse : kPurses) {
    if (lower == purse.name || (!lower.empty() && lower == purse.otherName)) return &purse;
  }
  warn("no purse is called \"" + std::string(name) + "\"");
  return nullptr;
}

int64_t valueOf(const Balance& purse) {
  return purse.amount == &DataPlayer::level ? player()->getLevel() : player()->dataPlayer.*purse.amount;
}

// The player's slot of a catalogue item; null for a name that isn't in the catalogue.
int* findSlot(const std::string& item) {
  ObjEquip* found = player()->dataEquip.getObjEquipFromName(item);
  EquipKind kind = equipKind(item);
  if (!found || kind == kEquipKinds) return nullptr;
  std::vector<int>& slots = player()->equip(kind);
  return found->index >= 1 && found->index <= static_cast<int>(slots.size()) ? &slots[found->index - 1]
                                                                             : nullptr;
}

}  // namespace

int64_t DataManager::getUserData(std::string_view name) const {
  const Balance* purse = findPurse(name);
  return purse ? valueOf(*purse) : 0;
}

int64_t DataManager::addUserData(std::string_view name, int64_t delta, bool save) {
  int64_t before = 0;
  if (const Balance* purse = findPurse(name)) {
    before = valueOf(*purse);
    player()->dataPlayer.*purse->amount = before + delta;
    if (purse->achievement && delta > 0) {
      achievements()->addAchieveCount(purse->achievement, toInt(delta), purse->atOnce);
    }
    // With the first one that is missing, the wait for the next begins.
    if (purse->amount == &DataPlayer::heart && player()->getHeartTimer() == 0) addDueHearts();
    if (purse->amount == &DataPlayer::af_count && player()->getAutoFishTimer() == 0) addDueCharges();
  }
  if (save) requestSaveUserData();
  return before;
}

int64_t DataManager::plusUserData(std::string_view name, int64_t amount, bool save) {
  return amount >= 0 ? addUserData(name, amount, save) : 0;
}

int64_t DataManager::minusUserData(std::string_view name, int64_t amount, bool save) {
  return amount <= 0 ? addUserData(name, amount, save) : 0;
}

int64_t DataManager::pay(Purse purse, int64_t price, bool save) {
  return pay(kPurses[static_cast<size_t>(purse)].name, price, save);
}

// A minus that strayed into a price makes nothing cheaper.
int64_t DataManager::pay(std::string_view purse, int64_t price, bool save) {
  return minusUserData(purse, -std::abs(price), save);
}

void DataManager::spendHeart() {
  if (player()->getHeart() == kHeartsThatRestart) player()->setHeartTimer(UtilManager::getServerNowTime());
  addUserData("heart", -1, kSaveNow);
  pushSetting(kPushHearts);
}

void DataManager::addHeart(int count, bool keepTimer) {
  addUserData("heart", count, kSaveLater);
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
  if (due > 0) addUserData("af_count", due, kSaveLater);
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
