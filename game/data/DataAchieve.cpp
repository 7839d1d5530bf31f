/*
 * Keeps counters with reward thresholds in four lists and works out which reward of a counter
 * comes next. setData joins the saved Count and Reward with the thresholds of the downloaded
 * table; write saves only the first two, so a new table takes effect at the next load. The level
 * is not stored: getNowLevel derives it from Reward, and the targets build on it. Ask isReady
 * before taking a reward, as the taking methods do not test Count.
 */
#include "game/data/DataAchieve.h"

#include <algorithm>

#include "game/core/GameData.h"

namespace game {

void ObjAchieve::increaseFishCount(int count) {
  if (!isLevelMax()) Count = addInt(Count, count);
}

// Without a table entry this is false, so such a counter goes on counting.
bool ObjAchieve::isLevelMax() const { return !Max.empty() && getNowLevel() == static_cast<int>(Max.size()); }

// The table may have had other thresholds when it was reached: then the nearest lower one counts. What was
// rewarded once never falls back to nothing.
int ObjAchieve::getNowLevel() const {
  if (Reward <= 0 || Max.empty()) return 0;
  // Counts the thresholds up to Reward, which needs them ascending: with {10, 50, 100} and a
  // Reward of 50 it is 2, and Max[2] = 100 is the next target. A Reward of 5 would give 0 and is
  // raised to 1.
  return std::max(static_cast<int>(std::ranges::upper_bound(Max, Reward) - Max.begin()), 1);
}

int ObjAchieve::getNowLevelFishCount() const {
  if (isLevelMax()) return 3;
  const int level = getNowLevel();
  return level == 0 ? 0 : level < 5 ? 1 : level < 10 ? 2 : 3;
}

bool ObjAchieve::isIncreasedFishCount() const {
  const int level = getNowLevel();
  // At 0, 4 and 9 the next level raises getNowLevelFishCount to 1, 2 and 3; change both together.
  return !isLevelMax() && (level == 0 || level == 4 || level == 9);
}

bool ObjAchieve::setRewardNext() {
  if (Max.empty() || isLevelMax()) return false;
  Reward = Max[getNowLevel()];
  return true;
}

void ObjAchieve::setFishAchieveNowReward() {
  // Reward already is the threshold just taken. With {10, 30} and a Count of 12, Reward becomes 10
  // and 2 fish remain towards the 30.
  if (setRewardNext()) Count = addInt(Count, -int64_t{Reward});
}

int ObjAchieve::getAchieveNowMax() const {
  if (Max.empty()) return kUnreachable;
  return isLevelMax() ? Max.back() : Max[getNowLevel()];
}

int ObjAchieve::getAchieveNowMaxIndex() const {
  constexpr int kNone = -10;
  return Max.empty() || isLevelMax() ? kNone : getNowLevel();
}

// The index test keeps a finished counter from being ready again, since getAchieveNowMax then
// still returns the last threshold.
bool ObjAchieve::isReady() const { return getAchieveNowMaxIndex() >= 0 && Count >= getAchieveNowMax(); }

// Dark stones are counted in silence, and without the chat nobody can do its quest.
bool ObjAchieve::isShown() const {
  return name != "DStone" && (name != "DChat" || GameData::isOn(DB_CHATMODE));
}

bool ObjAchieve::isOpen() const { return !Max.empty() && Count >= Max.front() && Reward == 0; }

void ObjAchieve::write(JsonWriter& json) const {
  json.key(name).beginObject().add("Count", Count).add("Reward", Reward).endObject();
}

const std::vector<std::string>& DataAchieve::names(AchieveKind kind) {
  // Pages stand in the order of AchieveKind, which is their index.
  static const std::vector<std::string> pages[] = {
      recordNames({{"Normal_", 0, 17},
                   {"Rare_", 0, 9},
                   {"Boss_", 0, 17},
                   {"Special_Blowfish"},
                   {"Special_Octopus"},
                   {"Special_Robot"},
                   {"Special_Villain"},
                   {"Special_Goldbat"},
                   {"Special_Squid"}}),
      {"Attend",   "Hair",        "Costume",      "Wing",      "Vehicle",    "Pole",
       "Bait",     "Ship",        "Legend",       "Pet7",      "Dia",        "Gold",
       "TStone",   "DStone",      "BowlOpen",     "BowlGold",  "Level",      "Fish10",
       "MapClear", "GameCount",   "FishCount",    "BossCount", "QuestCount", "AutoFishHour",
       "ViewAd",   "GetBowlFish", "UseItemCount", "GameOver",  "TrashCount", "Lotto"},
      {"DFishTime", "DRareGet", "DBossGet", "DBoxNor", "DBoxRare", "DFish1000", "DMoveDirect", "DAutoFish",
       "DNet", "DChat", "DEvent", "DBowlGold", "DComplete"},
      {"Map2_Boss", "Map3_Warp", "Medal_Adult", "Medal_Strongman", "Medal_Fighter", "Medal_Heir",
       "Medal_Kraken", "WB_Enter", "WB_Start", "WB_Fail", "WB_Clear", "Tovel_Start", "Tovel_Clear"}};
  return pages[kind];
}

std::vector<std::string> DataAchieve::fishesOf(const std::string& grade) {
  // This order differs from that in names(), so the prefix search below would not give it.
  if (grade == "Special")
    return {"Special_Octopus", "Special_Robot",   "Special_Blowfish",
            "Special_Villain", "Special_Goldbat", "Special_Squid"};
  std::vector<std::string> fishes;
  for (const std::string& name : names(kPageFish))
    if (name.starts_with(grade)) fishes.push_back(name);
  return fishes;
}

std::vector<ObjAchieve>& DataAchieve::page(AchieveKind kind) {
  return kind == kPageFish      ? fishes
         : kind == kPageAchieve ? achievements
         : kind == kPageQuest   ? quests
                                : stories;
}

void DataAchieve::setData(const Json& section) {
  Json table = Json::parse(GameData::LoadGameData(DB_DOWN_ACHIEVEMENT));
  for (AchieveKind kind : {kPageFish, kPageAchieve, kPageQuest, kPageStory}) {
    // Replaces the whole list, so pointers from getFishPage and its like must be fetched anew.
    page(kind) = readRecords<ObjAchieve>(names(kind), [&](ObjAchieve& record) {
      const Json mine = section[record.name];
      record.Count = readInt(mine["Count"]);
      record.Reward = readInt(mine["Reward"]);
      record.Max = readInts(table[record.name]["Max"]);
      return true;
    });
  }
}

void DataAchieve::resetData() { *this = {}; }

void DataAchieve::resetQuestPage() {
  for (ObjAchieve& quest : quests) quest.Count = quest.Reward = 0;
}

}  // namespace game
