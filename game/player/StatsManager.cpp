/*
 * Adds up the effects of the player's equipment, pets, treasures, medals, buildings and guild, and
 * turns the sums into values for the game. resetValue() empties two maps of sums, one for the
 * castle and one for the rest, and fills them again from the player's data. The getters read these
 * sums and mix in level, gender and boosts as they are at the time of the call. A new item or
 * building therefore counts only after the next resetValue(), while a new level counts at once.
 */
#include "game/player/StatsManager.h"

#include <algorithm>

#include "game/core/Chance.h"
#include "game/player/UserData.h"

namespace game {

namespace {

constexpr float kLookBonus = 20;  // the dog's on health, the cat's on attack
constexpr float kTilesPerSecond = 0.6666f;
constexpr float kVipGold = 50;

// Effects of the castle that are summed apart, as its production is.
constexpr std::string_view kApart[] = {"all",   "atk",      "hp",   "abshp", "absatk",
                                       "score", "recovery", "gold", "luck"};

// A key that no effect has brought reads as 0 and is not inserted, so the getters can stay const.
float sum(const std::map<std::string, float, std::less<>>& sums, std::string_view key) {
  auto found = sums.find(key);
  return found == sums.end() ? 0 : found->second;
}

}  // namespace

float StatsManager::own(std::string_view key) const { return sum(own_, key); }
float StatsManager::castle(std::string_view key) const { return sum(castle_, key); }

// The steps for equipment, collections and buildings only add to the maps. Without clearing them
// first, each further call would count everything once more.
void StatsManager::resetValue() {
  own_.clear();
  castle_.clear();
  for (EquipKind kind :
       {kEquipHair, kEquipCostume, kEquipPole, kEquipVehicle, kEquipBait, kEquipWing, kEquipShip}) {
    EquipCalc(kind);
  }
  TaPetCalc();
  BuildCalc();
  GSkillCalc();
}

// Owned items count as much as the worn one, so changing clothes doesn't change the sums.
void StatsManager::EquipCalc(EquipKind kind) {
  UserData* user = player();
  const std::vector<ObjEquip>& items = user->dataEquip.lists[kind];
  const std::vector<int>& states = user->equip(kind);
  // The item table and the player's states may differ in length; a slot that is missing from
  // either is skipped.
  for (size_t slot = 0; slot < std::min(items.size(), states.size()); ++slot) {
    if (states[slot] != kEquipOwned && states[slot] != kEquipWorn) continue;
    for (const Effect& effect : readEffects(items[slot].option))
      addBuffStats(effect.key, effect.value, false);
  }
}

void StatsManager::TaPetCalc() {
  DataTrePet& collections = player()->dataTrePet;
  for (const auto* list : {&collections.pets, &collections.treasures, &collections.medals}) {
    for (const ObjTrePet& record : *list) {
      // A record at level 0 gives nothing.
      if (record.Lv <= 0) continue;
      for (const Effect& effect : readEffects(record.getNowOption()))
        addBuffStats(effect.key, effect.value, false);
    }
  }
}

void StatsManager::BuildCalc() {
  for (const ObjBuild& building : player()->dataBuild.buildings) {
    // Read once for all copies of the building. Each installed copy then adds the effects again:
    // two copies with "atk" 3 give 6.
    std::vector<Effect> effects = readEffects(building.getOption(-1));
    for (const ObjBuild::Copy& copy : building.copies) {
      if (copy.state != kCopyInstalled) continue;
      for (const Effect& effect : effects) {
        if (!isProduction(effect.key)) {
          addBuffStats(effect.key, effect.value, true);
        } else if (building.period > 0) {
          // Production is summed as a rate: 60 in a period of 4 adds 15 for each copy. Without a
          // period there is no rate, and the test above also keeps the division from meeting 0.
          addBuffStats(effect.key, effect.value / building.period, true);
        }
      }
    }
  }
}

// The guild's bonuses have fields of their own and reach only attack and health. Without a guild
// they are set to 0, which also removes those of a guild that she has left.
void StatsManager::GSkillCalc() {
  const DataGuild& guild = player()->dataGuild;
  guildAtk_ = guild.made ? static_cast<float>(guild.skillEffect(kGuildAttack)) : 0;
  guildHp_ = guild.made ? static_cast<float>(guild.skillEffect(kGuildHealth)) : 0;
}

// A building's "atk" goes to castle_, but its "speed" goes to own_, because getMoveTime() looks
// only there. A new castle effect whose getter uses castle() or castleAll() must be production or
// stand in kApart.
void StatsManager::addBuffStats(const std::string& key, float value, bool fromBuilding) {
  bool apart = isProduction(key) || std::find(std::begin(kApart), std::end(kApart), key) != std::end(kApart);
  (fromBuilding && apart ? castle_ : own_)[key] += value;
}

float StatsManager::baseByLevel(int level) {
  // Level 1 has 150 and level 10 has 240.
  if (level <= 10) return 10.0f * static_cast<float>(level) + 140;
  // Each ten levels add ten more to every level.
  int tens = (level - 1) / 10, ones = (level - 1) % 10;
  // Level 11 has tens 1 and ones 0: 20 + 140 + 100 = 260. Level 20 has 200 + 140 + 100 = 440, and
  // level 21 goes on with 30 + 140 + 300 = 470.
  return static_cast<float>(10 * (tens + 1) * (ones + 1) + 140 + 50 * tens * (tens + 1));
}

// Look and absolute bonuses go into the base first, so the percentages raise them, too. A cat at
// level 1 has 150 + 20 = 170, and 10 percent more attack makes it 187.
float StatsManager::getNowAtkData() const {
  float base = baseByLevel(player()->getLevel()) + (player()->isDog() ? 0 : kLookBonus) + own("absatk") +
               castle("absatk");
  return base + base * (everything("atk") + guildAtk_) / 100;
}

int StatsManager::getNowHpData() const {
  float base = baseByLevel(player()->getLevel()) + (player()->isDog() ? kLookBonus : 0) + own("abshp") +
               castle("abshp");
  return truncate(base + base * (everything("hp") + guildHp_) / 100);
}

float StatsManager::getNowScoreData() const { return 100 + everything("score"); }

float StatsManager::getNowGoldData() const {
  // The VIP bonus is added to the other percentages before the boost doubles the whole: 100 + 20 +
  // 50 = 170, with the boost 340.
  float percent = 100 + everything("gold") + (player()->isVip() ? kVipGold : 0);
  return player()->getBuff(&DailyRewardRecord::BGold) > 0 ? 2 * percent : percent;
}

// "all" makes gold grow, but not dia.
float StatsManager::getNowDiaData() const { return 100 + own("dia"); }
float StatsManager::getNowRecoveryData() const {
  return (player()->isDog() ? 105 : 100) + everything("recovery");
}
// The cat has five percent more luck, as the dog has five more recovery.
float StatsManager::getNowLuckData() const { return (player()->isDog() ? 100 : 105) + everything("luck"); }
float StatsManager::getNowComboBonus() const { return 100 + std::max(own("combo"), 0.0f); }

// Without bonuses a tile takes 1500 milliseconds. A "speed" of 100 halves that to 750, and the
// boost halves it again to 375.
int StatsManager::getMoveTime() const {
  float speed = kTilesPerSecond * own("speed") / 100 + kTilesPerSecond;
  if (player()->getBuff(&DailyRewardRecord::BMove) > 0) speed *= 2;
  // Never 0, even where a very high speed would be cut down to it.
  return std::max(truncate(1 / speed * 1000), 1);
}

float StatsManager::getSpeedPercent() const { return 100 + own("speed"); }
int StatsManager::getRange() const { return truncate(own("range") + 3); }
// 15000 ticks are 250 seconds; each point of "addtime" adds 100 ticks.
float StatsManager::getNowGameTimeMax() const { return 15000 + 100 * own("addtime"); }
float StatsManager::getNowBossTimeMax() const { return 9000 + 100 * own("addtime"); }

// Without the effect nothing is drawn. Each call draws anew, so whoever needs the answer twice has
// to keep it.
bool StatsManager::isEnableAddFishRegen() const { return own("regen") > 0 && chance(own("regen")); }
bool StatsManager::isEnableActItemNet() const { return own("net") > 0 && chance(own("net")); }
float StatsManager::getNowItemNetCT() const { return 30 - own("ct_net"); }
int StatsManager::getNowBossDaysMaxCount() const { return truncate(own("bs_limit") + 3); }
float StatsManager::getNowAquariumGold() const { return 100 + std::max(own("aq_gold"), 0.0f); }
float StatsManager::getNowAquariumLimit() const { return std::max(own("aq_limit"), 0.0f); }
float StatsManager::getNowAutoFishSuccessRate() const { return std::max(own("af_rate"), 0.0f); }
// Bonuses shorten the 3 seconds, but not below 1.
float StatsManager::getNowAutoFishTime() const { return std::max(3 - own("af_cool"), 1.0f); }
int StatsManager::getNowAutoFishMax() const { return truncate(own("af_limit") + 300); }
int StatsManager::getNowAutoFishDuration() const {
  // An "af_regen" of 50 leaves 5 seconds. At 95 the 0.5 is cut to 0 and then raised to 1.
  return std::max(truncate((100 - own("af_regen")) / 100 * 10), 1);
}
// Each 100 of the effect is one more fish in a hundred.
float StatsManager::getFishingDropTovel() const { return std::max(own("dp_tovel"), 0.0f) / 100; }
// The added 0.5 leaves a small chance even without any effect.
bool StatsManager::isEnableOpenBox() const { return chance(own("box_rate") + 0.5f); }
float StatsManager::getKrakenDamagerPercent() const { return (100 + own("kraken_d")) / 100; }

float StatsManager::getBuildAtkData() const { return castleAll("atk"); }
float StatsManager::getBuildHpData() const { return castleAll("hp"); }
// The absolute values leave out "all", which is a percentage.
float StatsManager::getBuildAbsAtkData() const { return castle("absatk"); }
float StatsManager::getBuildAbsHpData() const { return castle("abshp"); }
float StatsManager::getBuildScoreData() const { return castleAll("score"); }
float StatsManager::getBuildRecoveryData() const { return castleAll("recovery"); }
float StatsManager::getBuildGoldData() const { return castleAll("gold"); }
float StatsManager::getBuildLuckData() const { return castleAll("luck"); }
// These are rates already, because BuildCalc() has divided by the period.
float StatsManager::getGoldPHData() const { return castle("gph"); }
float StatsManager::getDiaPHData() const { return castle("dph"); }
float StatsManager::getTstonePHData() const { return castle("tvph"); }
float StatsManager::getDStonePHData() const { return castle("dsph"); }

}  // namespace game
