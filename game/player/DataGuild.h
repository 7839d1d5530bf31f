#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"

namespace game {

constexpr int kGuildBoard = 10;  // of the rankings
constexpr int kTopCrewLevel = 200, kTopSkillLevel = 15;

enum CrewGrade { kCrewNormal = 1, kCrewRare, kCrewHero, kCrewLegend, kCrewOverPower, kCrewMaster };

// A member of the guild, or a recruit. The Master is the player: attack and health are her own.
class DataCrew {
 public:
  int grade = kCrewNormal;
  int level = 0;
  std::string name;
  int64_t score = 0;  // fame earned at the last daily reward
  bool hired = false;
  int gender = 1;
  int hair = 1, body = 1, wing = 1, pole = 1, vehicle = 1;  // slots, from 0

  int getLevel() const { return level; }
  void setLevel(int value) { level = value; }
  void levelUp();
  int64_t getATK() const;
  int64_t getHP() const;
  float getGradeFlt() const;
  int64_t getCostValue() const;  // gold below Legend, dia from there on
  std::string getGradeStr() const;
  float getAutoFishTime() const;  // seconds between two catches
  int64_t calFameScore() const;   // of a day; drawn anew each time

  void read(const Json& crew);
  void write(JsonWriter& json) const;
  // Everything that the Master takes from the player.
  void becomePlayer();
};
// Shared, because the dock shows members that the guild may have dismissed meanwhile.
using CrewPtr = std::shared_ptr<DataCrew>;
// Higher grades first, then higher levels.
bool compareCrew(const CrewPtr& a, const CrewPtr& b);

enum GuildSkillType { kGuildCapacity, kGuildMedals, kGuildAttack, kGuildHealth };

class DataGuildSkill {
 public:
  int type = 0;
  int level = 0;
  int getSkillEffect(int level = -1) const;  // -1: its own
  int getLevel() const { return level; }
  void setLevel(int value) { level = value; }
  bool isEnableLvUp() const { return level < kTopSkillLevel; }
  void levelup();
  int getLevelUpCost() const;  // in guild medals; 0 at the top level
};

// The player's guild, which lives on this device; all members but the player are made up.
class DataGuild {
 public:
  bool made = false;
  int emblem = 1;
  int64_t fameScore = 0;
  std::string name;
  std::string date;  // the day on which the medals were last collected
  std::vector<CrewPtr> members, recruits;
  std::vector<DataGuildSkill> skills;

  void setData(const Json& guild);
  void resetData();
  void createGuild(std::string_view name, int emblem);
  // Makes or refreshes the player's own entry.
  void setMaster();
  void createRecruitList(bool normalRoll);
  void insertGSkill(int type, int level);
  void insertCrew(CrewPtr crew);
  void removeCrewNumber(int index);
  int getRefreshCost(bool high) const { return high ? 100 : 5000; }
  int getNowCrewNumber() const { return static_cast<int>(members.size()); }
  int getMaxCrewNumber() const;
  bool isFull() const { return getNowCrewNumber() >= getMaxCrewNumber(); }
  // At the end of a day. False when the player has no guild.
  bool rewardMembers();
  int64_t getGFameScore() const { return fameScore; }
  bool enableGetGMedal() const;
  int64_t getGMedal() const;
  int getGLevel() const;
  // Effect of a skill; that of level 0 when the guild lacks it.
  int skillEffect(GuildSkillType type) const;
  int skillLevel(GuildSkillType type) const;

  // Members of the "guild" object; the caller opens and closes it.
  void writeHead(JsonWriter& json) const;
  void writeMembers(JsonWriter& json) const;
  void writeRecruits(JsonWriter& json) const;
};

}  // namespace game
