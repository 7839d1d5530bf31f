#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/core/Service.h"
#include "game/data/DataEquip.h"

namespace game {

// What everything the player owns adds up to. The sums stand still until the next resetValue().
class StatsManager : public Service<StatsManager> {
 public:
  void resetValue();

  float getNowAtkData() const;
  int getNowHpData() const;
  // Percent; 100 without any bonus.
  float getNowScoreData() const;
  float getNowGoldData() const;
  float getNowDiaData() const;
  float getNowRecoveryData() const;
  float getNowLuckData() const;
  float getNowComboBonus() const;

  int getMoveTime() const;  // milliseconds per tile
  float getSpeedPercent() const;
  int getRange() const;               // tiles seen around the avatar
  float getNowGameTimeMax() const;    // ticks of the stage, 60 a second
  float getNowBossTimeMax() const;    // likewise
  bool isEnableAddFishRegen() const;  // draws, as all isEnable... here
  bool isEnableActItemNet() const;
  float getNowItemNetCT() const;  // hundreds of ticks
  int getNowBossDaysMaxCount() const;
  float getNowAquariumGold() const;  // percent
  float getNowAquariumLimit() const;
  float getNowAutoFishSuccessRate() const;  // percent
  float getNowAutoFishTime() const;         // seconds between catches
  int getNowAutoFishMax() const;
  int getNowAutoFishDuration() const;  // seconds a charge, at least 1
  float getFishingDropTovel() const;
  bool isEnableOpenBox() const;
  float getKrakenDamagerPercent() const;  // a factor

  // What the castle alone gives.
  float getBuildAtkData() const;
  float getBuildHpData() const;
  float getBuildAbsAtkData() const;
  float getBuildAbsHpData() const;
  float getBuildScoreData() const;
  float getBuildRecoveryData() const;
  float getBuildGoldData() const;
  float getBuildLuckData() const;
  // An hour.
  float getGoldPHData() const;
  float getDiaPHData() const;
  float getTstonePHData() const;
  float getDStonePHData() const;

  // Attack and health of a character by level alone; guild members have the same.
  static float baseByLevel(int level);

 private:
  void addBuffStats(const std::string& key, float value, bool fromBuilding);
  void EquipCalc(EquipKind kind);
  void TaPetCalc();
  void BuildCalc();
  void GSkillCalc();
  float own(std::string_view key) const;
  float castle(std::string_view key) const;
  // What the castle adds to a value, with what it adds to all of them.
  float castleAll(std::string_view key) const { return castle(key) + castle("all"); }
  float everything(std::string_view key) const { return own(key) + own("all") + castleAll(key); }

  // Sums by the effects' names. Most of what the castle gives is kept apart, to be shown there.
  std::map<std::string, float, std::less<>> own_, castle_;
  float guildAtk_ = 0, guildHp_ = 0;
};

inline StatsManager* stats() { return StatsManager::getInstance(); }

}  // namespace game
