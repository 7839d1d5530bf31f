/*
 * Runs a guild of invented members around the player's own entry. Recruits are drawn from the
 * table of grades, which also gives the factor for their strength and their price. Strength
 * depends on level, grade and the guild's skills, taken through player()->dataGuild, so raising a
 * skill changes the values of hired crew at once. The daily reward turns strength into fame, and
 * getGMedal() turns fame into medals. Inserting a member or refreshing the Master sorts the
 * members again, so indexes into the list may change.
 */
#include "game/player/DataGuild.h"

#include <cmath>

#include "engine/Random.h"
#include "game/core/ServerClock.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"

namespace game {

namespace {

constexpr int kSkills = 4;
constexpr int kRecruits = 3;
constexpr int kFamePerMedal = 200000;

struct Range {
  int low, high;
  int draw() const { return Random::range(low, high); }
};

// The entries must stay in the order of CrewGrade, because gradeOf() finds them by number.
struct Grade {
  const char* word;
  float factor;
  int price;
  // of a recruit
  Range level{}, hair{}, body{}, wing{}, pole{}, vehicle{};
};
// Neighbouring grades may share a look, as hair 20 and wing 3.
constexpr Grade kGrades[] = {
    {"Normal", 1.0f, 50000, {1, 10}, {0, 6}, {0, 6}, {0, 0}, {0, 3}, {0, 2}},
    {"Rare", 1.2f, 100000, {5, 20}, {7, 13}, {7, 13}, {0, 3}, {4, 7}, {3, 5}},
    {"Hero", 1.4f, 500000, {10, 30}, {14, 20}, {14, 20}, {3, 5}, {8, 11}, {6, 8}},
    {"Legend", 1.6f, 1000, {15, 40}, {20, 27}, {20, 27}, {6, 8}, {12, 15}, {9, 11}},
    {"OverPower", 1.8f, 5000, {20, 50}, {28, 35}, {28, 35}, {9, 13}, {16, 21}, {12, 17}},
    {"Master", 1.0f, 50000}};

// Grades count from 1 and the table from 0: Hero, 3, is kGrades[2]. The Master and any number
// outside the enum get the last entry, so a bad grade from a save can't read past the table.
const Grade& gradeOf(int grade) {
  return kGrades[grade >= kCrewNormal && grade < kCrewMaster ? grade - 1 : kCrewMaster - 1];
}

// A normal roll brings Hero in 10 of 100 cases, Rare in 40 and Normal in 50. The other roll brings
// OverPower in 1, Legend in 10, Hero in 84 and Rare in 5.
int drawGrade(bool normalRoll) {
  if (normalRoll) {
    int roll = Random::range(1, 10);
    return roll <= 1 ? kCrewHero : roll <= 5 ? kCrewRare : kCrewNormal;
  }
  int roll = Random::range(1, 100);
  return roll <= 1 ? kCrewOverPower : roll <= 11 ? kCrewLegend : roll <= 95 ? kCrewHero : kCrewRare;
}

// Single precision: rounding decides whether 220 or 221 comes out.
int64_t crewValue(const DataCrew& crew, GuildSkillType skill) {
  // An attack skill of level 4 has the effect 20, which makes the bonus (20 + 100) / 100 = 1.2.
  float bonus = static_cast<float>(player()->dataGuild.skillEffect(skill) + 100) / 100;
  float value = StatsManager::baseByLevel(crew.level) * crew.getGradeFlt();
  return static_cast<int64_t>(bonus * value);
}

// The order of the draws matters: moving one changes what the same seed brings. Name, score and
// hired keep their defaults.
CrewPtr drawRecruit(bool normalRoll) {
  auto crew = std::make_shared<DataCrew>();
  crew->grade = drawGrade(normalRoll);
  const Grade& grade = gradeOf(crew->grade);
  crew->level = grade.level.draw();
  crew->hair = grade.hair.draw();
  crew->body = grade.body.draw();
  // To draw from 0 to 0 would use up a random number, too, and so change what a seed brings.
  crew->wing = crew->grade == kCrewNormal ? 0 : grade.wing.draw();
  crew->vehicle = grade.vehicle.draw();
  crew->pole = grade.pole.draw();
  crew->gender = Random::range(1, 2);
  return crew;
}

// Anything but an array gives an empty list, and elements that aren't objects are skipped.
std::vector<CrewPtr> readCrews(const Json& array) {
  std::vector<CrewPtr> crews;
  if (!array.isArray()) return crews;
  array.each([&](std::string_view, const Json& element) {
    if (element.isObject()) crews.emplace_back(std::make_shared<DataCrew>())->read(element);
  });
  return crews;
}

void writeCrews(JsonWriter& json, const char* name, const std::vector<CrewPtr>& crews) {
  json.key(name).beginArray();
  for (const CrewPtr& crew : crews) crew->write(json);
  json.endArray();
}

}  // namespace

// The cap comes before the step: at 200, min gives 199 and the level is 200 again.
void DataCrew::levelUp() { level = std::min(level, kTopCrewLevel - 1) + 1; }

int64_t DataCrew::getATK() const {
  // The Master's values come from the player's stats without the bonus that crewValue() adds for
  // others.
  if (grade == kCrewMaster) return truncate(stats()->getNowAtkData());
  return crewValue(*this, kGuildAttack);
}

int64_t DataCrew::getHP() const {
  if (grade == kCrewMaster) return stats()->getNowHpData();
  return crewValue(*this, kGuildHealth);
}

float DataCrew::getGradeFlt() const { return gradeOf(grade).factor; }
int64_t DataCrew::getCostValue() const { return gradeOf(grade).price; }
std::string DataCrew::getGradeStr() const { return gradeOf(grade).word; }

float DataCrew::getAutoFishTime() const {
  // An attack of 5000 gives 3 - 1 = 2 seconds; from 10000 on it stays at 1 second.
  return static_cast<float>(std::max(3 - 0.0002 * static_cast<double>(getATK()), 1.0));
}

// Eight to twelve times the strength.
int64_t DataCrew::calFameScore() const {
  const int64_t strength = getATK() + getHP();
  // Dividing last keeps the tenths: strength 1000 and a draw of 105 give 10500.
  return strength * Random::range(80, 120) / 10;
}

// Leaves the score alone: setMaster() sets it to 0 afterwards, while read() keeps the saved one.
void DataCrew::becomePlayer() {
  UserData* user = player();
  grade = kCrewMaster;
  name = user->getNickName();
  level = user->getLevel();
  hired = true;
  gender = user->getGender();
  hair = user->getNowEquipHead();
  body = user->getNowEquipBody();
  wing = user->getNowEquipWing();
  pole = user->getNowEquipPole();
  vehicle = user->getNowEquipVehicle();
}

void DataCrew::read(const Json& crew) {
  grade = readInt(crew["grade"], kCrewNormal);
  score = readLong(crew["score"]);
  // Must come after the score, the only saved value besides the grade that the Master keeps. The
  // rest is copied from the player as she is at this moment.
  if (grade == kCrewMaster) return becomePlayer();
  level = std::clamp(readInt(crew["level"], 1), 0, kTopCrewLevel);
  name = crew.text("name");
  hired = crew.flag("hired");
  gender = readInt(crew["gender"], 1);
  hair = readInt(crew["hair"], 1);
  body = readInt(crew["body"], 1);
  wing = readInt(crew["wing"], 1);
  pole = readInt(crew["pole"], 1);
  vehicle = readInt(crew["vehicle"], 1);
}

void DataCrew::write(JsonWriter& json) const {
  json.beginObject();
  json.add("grade", grade).add("level", level).add("name", name).add("score", score).add("hired", hired);
  json.add("gender", gender).add("hair", hair).add("body", body).add("wing", wing).add("pole", pole);
  json.add("vehicle", vehicle).endObject();
}

// Equal grade and level give false both ways, as sorting needs, and stable_sort then keeps their
// order. Master is the highest grade, so the player comes first.
bool compareCrew(const CrewPtr& a, const CrewPtr& b) {
  return a->grade != b->grade ? a->grade > b->grade : a->level > b->level;
}

// The caps are met just at level 15: 20 places, 150 percent more medals, and 75 percent more
// attack or health.
int DataGuildSkill::getSkillEffect(int ofLevel) const {
  int by = ofLevel == -1 ? level : ofLevel;
  switch (type) {
    case kGuildCapacity:
      return std::min(by + 5, 20);
    case kGuildMedals:
      return std::min(10 * by, 150);
    case kGuildAttack:
    case kGuildHealth:
      return std::min(5 * by, 75);
    default:
      return 0;
  }
}

// The stats are reset after the new level is in place. insertGSkill() sets a level without this
// step.
void DataGuildSkill::levelup() {
  level = std::min(level, kTopSkillLevel - 1) + 1;
  stats()->resetValue();
}

int DataGuildSkill::getLevelUpCost() const {
  constexpr int kCosts[kTopSkillLevel] = {100,  250,  500,  1000,  1500,  2000,  2500, 3000,
                                          4000, 5000, 7500, 10000, 15000, 20000, 30000};
  // The current level is the index of the next step's price: 100 from level 0 to 1, 30000 from 14
  // to 15. The check keeps level 15 from reading past the end.
  return isEnableLvUp() ? kCosts[level] : 0;
}

void DataGuild::resetData() { *this = {}; }

void DataGuild::setData(const Json& guild) {
  // Clearing first means that a save without a guild leaves no trace of an earlier one.
  resetData();
  made = guild.flag("make");
  if (!made) return;
  name = guild.text("name");
  emblem = readInt(guild["emblem"], 1);
  fameScore = readLong(guild["score"]);
  date = guild.text("date");
  std::vector<int> levels = readInts(guild["skill"]);
  // A level belongs to the skill whose type is its place in the list. Going up from 0 keeps skills
  // in that order, which writeHead() relies on when it writes bare levels.
  for (int type = 0; type < std::min<int>(kSkills, static_cast<int>(levels.size())); ++type) {
    insertGSkill(type, std::clamp(levels[type], 0, kTopSkillLevel));
  }
  members = readCrews(guild["members"]);
  recruits = readCrews(guild["recruits"]);
}

void DataGuild::createGuild(std::string_view newName, int newEmblem) {
  resetData();
  made = true;
  name = newName;
  emblem = newEmblem;
  // Today counts as collected, so a new guild can't take medals on the day it is founded.
  date = UtilManager::getDateYYYYMMDD(0);
  for (int type = 0; type < kSkills; ++type) insertGSkill(type, 0);
  setMaster();
  createRecruitList(true);
}

void DataGuild::setMaster() {
  stats()->resetValue();
  auto master = std::find_if(members.begin(), members.end(),
                             [](const CrewPtr& crew) { return crew->grade == kCrewMaster; });
  // insert() returns the place of the new entry; the old iterator is no longer valid once the
  // vector has grown.
  if (master == members.end()) master = members.insert(members.end(), std::make_shared<DataCrew>());
  (*master)->becomePlayer();
  (*master)->score = 0;
  // The player's level may have changed, and a new entry was put at the end.
  std::stable_sort(members.begin(), members.end(), compareCrew);
}

void DataGuild::createRecruitList(bool normalRoll) {
  recruits.clear();
  for (int i = 0; i < kRecruits; ++i) recruits.push_back(drawRecruit(normalRoll));
  std::stable_sort(recruits.begin(), recruits.end(), compareCrew);
}

void DataGuild::insertGSkill(int type, int newLevel) {
  auto known =
      std::find_if(skills.begin(), skills.end(), [&](const auto& skill) { return skill.type == type; });
  if (known == skills.end())
    skills.push_back({type, newLevel});
  else
    known->level = newLevel;
}

// Doesn't look for room; isFull() is there for the caller to ask first.
void DataGuild::insertCrew(CrewPtr crew) {
  members.push_back(std::move(crew));
  std::stable_sort(members.begin(), members.end(), compareCrew);
}

// The index counts in sorted order; one outside the list is ignored.
void DataGuild::removeCrewNumber(int index) {
  if (index >= 0 && index < getNowCrewNumber()) members.erase(members.begin() + index);
}

// Until all four skills are known, the guild has the room of level 0, which is 5.
int DataGuild::getMaxCrewNumber() const {
  return skills.size() == kSkills ? skillEffect(kGuildCapacity)
                                  : DataGuildSkill{kGuildCapacity, 0}.getSkillEffect();
}

bool DataGuild::rewardMembers() {
  if (!made) return false;
  fameScore = 0;
  for (const CrewPtr& crew : members) {
    // Drawn once and stored, since another call would give another number; so the total matches
    // the scores of the members.
    crew->score = crew->calFameScore();
    fameScore += crew->score;
  }
  createRecruitList(true);
  return true;
}

// Only compares; the date isn't moved on here.
bool DataGuild::enableGetGMedal() const { return date != UtilManager::getDateYYYYMMDD(0); }

int64_t DataGuild::getGMedal() const {
  // Part of a medal counts as a whole one before the bonus, and the end result is cut down. Fame
  // 450000 gives 2.25, so 3; with a medal skill of level 2 that is 1.2 * 3 = 3.6, so 3 again. No
  // fame gives 0.
  double medals = std::ceil(static_cast<double>(fameScore) / kFamePerMedal);
  return static_cast<int64_t>((skillEffect(kGuildMedals) + 100) / 100.0 * medals);
}

// Starts at 1, so four skills at level 15 make 61.
int DataGuild::getGLevel() const {
  int level = 1;
  for (const DataGuildSkill& skill : skills) level += skill.level;
  return level;
}

int DataGuild::skillLevel(GuildSkillType type) const {
  auto found =
      std::find_if(skills.begin(), skills.end(), [&](const DataGuildSkill& s) { return s.type == type; });
  return found == skills.end() ? 0 : found->level;
}

int DataGuild::skillEffect(GuildSkillType type) const {
  return DataGuildSkill{type, skillLevel(type)}.getSkillEffect();
}

void DataGuild::writeHead(JsonWriter& json) const {
  // The guild's level is written but not read back by setData(); getGLevel() works it out from the
  // skills.
  json.add("make", made).add("name", name).add("emblem", emblem).add("level", getGLevel());
  json.add("score", fameScore).add("date", date);
  std::vector<int> levels;
  for (const DataGuildSkill& skill : skills) levels.push_back(skill.level);
  writeInts(json, "skill", levels);
}

void DataGuild::writeMembers(JsonWriter& json) const { writeCrews(json, "members", members); }
void DataGuild::writeRecruits(JsonWriter& json) const { writeCrews(json, "recruits", recruits); }

}  // namespace game
