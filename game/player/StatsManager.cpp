#include "game/player/StatsManager.h"

#include <algorithm>

#include "game/core/UtilManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr float kLookBonus = 20;  // the dog's on health, the cat's on attack
constexpr float kTilesPerSecond = 0.6666f;
constexpr float kVipGold = 50;

// The names of Key, in its order.
constexpr std::string_view kKeyNames[] = {
    "all",      "atk",     "hp",      "abshp",    "absatk",   "score",    "recovery", "gold",
    "luck",     "gph",     "dph",     "tvph",     "dsph",     "kraken_d", "dia",      "speed",
    "range",    "addtime", "combo",   "regen",    "net",      "ct_net",   "bs_limit", "aq_gold",
    "aq_limit", "af_rate", "af_cool", "af_limit", "af_regen", "dp_dia",   "dp_tovel", "box_rate"};

bool isProduction(std::string_view key) {
  return std::any_of(std::begin(kProductionOptions), std::end(kProductionOptions),
                     [&](const char* option) { return key.find(option) != key.npos; });
}

bool isDog() { return DataManager::getInstance()->isDog(); }

// Boosts run down with the play time, which this brings up to date.
const DailyRewardRecord& boosts() {
  static const DailyRewardRecord kNone;
  DataManager::getInstance()->requestCheckGameTimeData(false);
  const auto& record = UserData::getInstance()->dailyRecord;
  return record ? *record : kNone;
}

}  // namespace

int StatsManager::keyOf(std::string_view name) {
  static_assert(std::size(kKeyNames) == kKeys);
  auto found = std::find(std::begin(kKeyNames), std::end(kKeyNames), name);
  return static_cast<int>(found - std::begin(kKeyNames));
}

void StatsManager::resetValue() {
  own_.fill(0);
  castle_.fill(0);
  for (EquipKind kind :
       {kEquipHair, kEquipCostume, kEquipPole, kEquipVehicle, kEquipBait, kEquipWing, kEquipShip}) {
    EquipCalc(kind);
  }
  TaPetCalc();
  BuildCalc();
  GSkillCalc();
}

void StatsManager::EquipCalc(EquipKind kind) {
  UserData* user = UserData::getInstance();
  const std::vector<ObjEquip>& items = user->dataEquip.lists[kind];
  const std::vector<int>& states = user->equip(kind);
  for (size_t slot = 0; slot < std::min(items.size(), states.size()); ++slot) {
    if (states[slot] != kEquipOwned && states[slot] != kEquipWorn) continue;
    for (const Effect& effect : readEffects(items[slot].option))
      addBuffStats(effect.key, effect.value, false);
  }
}

void StatsManager::TaPetCalc() {
  DataTrePet& collections = UserData::getInstance()->dataTrePet;
  for (const auto* list : {&collections.pets, &collections.treasures, &collections.medals}) {
    for (const ObjTrePet& record : *list) {
      if (record.Lv <= 0) continue;
      for (const Effect& effect : readEffects(record.getNowOption()))
        addBuffStats(effect.key, effect.value, false);
    }
  }
}

void StatsManager::BuildCalc() {
  for (const ObjBuild& building : UserData::getInstance()->dataBuild.buildings) {
    std::vector<Effect> effects = readEffects(building.getOption(-1));
    for (const ObjBuild::Copy& copy : building.copies) {
      if (copy.state != kCopyInstalled) continue;
      for (const Effect& effect : effects) {
        if (!isProduction(effect.key)) {
          addBuffStats(effect.key, effect.value, true);
        } else if (building.period > 0) {
          addBuffStats(effect.key, effect.value / building.period, true);
        }
      }
    }
  }
}

void StatsManager::GSkillCalc() {
  const DataGuild& guild = UserData::getInstance()->dataGuild;
  guildAtk_ = guild.made ? static_cast<float>(guild.skillEffect(kGuildAttack)) : 0;
  guildHp_ = guild.made ? static_cast<float>(guild.skillEffect(kGuildHealth)) : 0;
}

void StatsManager::addBuffStats(std::string_view name, float value, bool fromBuilding) {
  int key = keyOf(name);
  if (key == kKeys) return;
  bool production = key >= kGph && key <= kDsph;
  bool apart = key <= kDsph;
  if (fromBuilding && apart) {
    castle_[key] += value;
  } else if (!production) {
    own_[key] += value;
  }
}

float StatsManager::baseByLevel(int level) {
  if (level <= 10) return 10.0f * static_cast<float>(level) + 140;
  // Each ten levels add ten more to every level.
  int tens = (level - 1) / 10, ones = (level - 1) % 10;
  return static_cast<float>(10 * (tens + 1) * (ones + 1) + 140 + 50 * tens * (tens + 1));
}

float StatsManager::getNowAtkData() const {
  float base = baseByLevel(UserData::getInstance()->getLevel()) + (isDog() ? 0 : kLookBonus) + own_[kAbsAtk] +
               castle_[kAbsAtk];
  return base + base * (both(kAtk) + guildAtk_) / 100;
}

int StatsManager::getNowHpData() const {
  float base = baseByLevel(UserData::getInstance()->getLevel()) + (isDog() ? kLookBonus : 0) + own_[kAbsHp] +
               castle_[kAbsHp];
  return truncate(base + base * (both(kHp) + guildHp_) / 100);
}

float StatsManager::getNowScoreData() const { return 100 + both(kScore); }

float StatsManager::getNowGoldData() const {
  float percent = 100 + both(kGold) + (UserData::getInstance()->isVip() ? kVipGold : 0);
  return boosts().BGold > 0 ? 2 * percent : percent;
}

float StatsManager::getNowDiaData() const { return 100 + own_[kDia]; }
float StatsManager::getNowRecoveryData() const { return (isDog() ? 105 : 100) + both(kRecovery); }
float StatsManager::getNowLuckData() const { return (isDog() ? 100 : 105) + both(kLuck); }
float StatsManager::getNowComboBonus() const { return 100 + std::max(own_[kCombo], 0.0f); }

int StatsManager::getMoveTime() const {
  float speed = kTilesPerSecond * own_[kSpeed] / 100 + kTilesPerSecond;
  if (boosts().BMove > 0) speed *= 2;
  return std::max(truncate(1 / speed * 1000), 1);
}

float StatsManager::getSpeedPercent() const { return 100 + own_[kSpeed]; }
int StatsManager::getRange() const { return truncate(own_[kRange] + 3); }
float StatsManager::getNowGameTimeMax() const { return 15000 + 100 * own_[kAddTime]; }
float StatsManager::getNowBossTimeMax() const { return 9000 + 100 * own_[kAddTime]; }

bool StatsManager::isEnableAddFishRegen() const {
  return own_[kRegen] > 0 && UtilManager::isCalculateProbability(own_[kRegen]);
}
bool StatsManager::isEnableActItemNet() const {
  return own_[kNet] > 0 && UtilManager::isCalculateProbability(own_[kNet]);
}
float StatsManager::getNowItemNetCT() const { return 30 - own_[kNetCool]; }
int StatsManager::getNowBossDaysMaxCount() const { return truncate(own_[kBossLimit] + 3); }
float StatsManager::getNowAquariumGold() const { return 100 + std::max(own_[kAquaGold], 0.0f); }
float StatsManager::getNowAquariumLimit() const { return std::max(own_[kAquaLimit], 0.0f); }
float StatsManager::getNowAutoFishSuccessRate() const { return std::max(own_[kAutoRate], 0.0f); }
float StatsManager::getNowAutoFishTime() const { return std::max(3 - own_[kAutoCool], 1.0f); }
int StatsManager::getNowAutoFishMax() const { return truncate(own_[kAutoLimit] + 300); }
int StatsManager::getNowAutoFishDuration() const {
  return std::max(truncate((100 - own_[kAutoRegen]) / 100 * 10), 1);
}
bool StatsManager::isEnableFishingDropDia() const {
  return UtilManager::isCalculateProbability(own_[kDropDia] + 30);
}
float StatsManager::getFishingDropTovel() const { return std::max(own_[kDropTovel], 0.0f) / 100; }
bool StatsManager::isEnableOpenBox() const {
  return UtilManager::isCalculateProbability(own_[kBoxRate] + 0.5f);
}
float StatsManager::getKrakenDamagerPercent() const { return (100 + own_[kKraken]) / 100; }

float StatsManager::getBuildAtkData() const { return castle(kAtk); }
float StatsManager::getBuildHpData() const { return castle(kHp); }
float StatsManager::getBuildAbsAtkData() const { return castle_[kAbsAtk]; }
float StatsManager::getBuildAbsHpData() const { return castle_[kAbsHp]; }
float StatsManager::getBuildScoreData() const { return castle(kScore); }
float StatsManager::getBuildRecoveryData() const { return castle(kRecovery); }
float StatsManager::getBuildGoldData() const { return castle(kGold); }
float StatsManager::getBuildLuckData() const { return castle(kLuck); }
float StatsManager::getGoldPHData() const { return castle_[kGph]; }
float StatsManager::getDiaPHData() const { return castle_[kDph]; }
float StatsManager::getTstonePHData() const { return castle_[kTvph]; }
float StatsManager::getDStonePHData() const { return castle_[kDsph]; }

}  // namespace game
