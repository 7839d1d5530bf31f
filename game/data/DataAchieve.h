#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"

namespace game {

constexpr int kBookLevels = 10;  // of a fish, in the fish book

enum AchieveKind { kPageFish, kPageAchieve, kPageQuest, kPageStory };

// A counter with ascending thresholds. Reward is the last threshold whose reward was taken, 0 for none.
// Thresholds of the fish book are paid with fish; all others are totals.
class ObjAchieve {
 public:
  std::vector<int> Max;
  std::string name;
  int Count = 0;
  int Reward = 0;

  int getCount() const { return Count; }
  void setCount(int count) { Count = count; }
  int getReward() const { return Reward; }
  void setReward(int reward) { Reward = reward; }

  void increaseFishCount(int count);
  bool isLevelMax() const;
  int getNowLevel() const;
  // How many of this fish all bowls together may hold, 0 to 3.
  int getNowLevelFishCount() const;
  bool isIncreasedFishCount() const;
  // Takes the next reward; false when there is none.
  bool setRewardNext();
  void setFishAchieveNowReward();
  // The next target. kUnreachable without a table entry.
  int getAchieveNowMax() const;
  int getAchieveNowMaxIndex() const;  // -10: none
  // Its next reward has been earned and can be taken.
  bool isReady() const;
  // Whether the player reads of it at all.
  bool isShown() const;
  bool isWatchStory() const { return Reward > 0; }
  bool isOpen() const;
  bool setWatching() { return setRewardNext(); }

  void write(JsonWriter& json) const;
};

// The fish book, the achievements, the daily quests and the steps of the story.
class DataAchieve {
 public:
  std::vector<ObjAchieve> achievements, fishes, quests, stories;

  // What the section lacks begins at 0.
  void setData(const Json& section);
  void resetData();
  ObjAchieve* getAchievePage(std::string_view name) { return findRecord(achievements, name); }
  ObjAchieve* getFishPage(std::string_view name) { return findRecord(fishes, name); }
  ObjAchieve* getQuestPage(std::string_view name) { return findRecord(quests, name); }
  ObjAchieve* getStoryPage(std::string_view name) { return findRecord(stories, name); }
  std::vector<ObjAchieve>& page(AchieveKind kind);
  void resetQuestPage();

  static const std::vector<std::string>& names(AchieveKind kind);
  // The fish of "Normal", "Rare", "Boss" or "Special", as they stand on their page of the book.
  static std::vector<std::string> fishesOf(const std::string& grade);
};

}  // namespace game
