#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/Service.h"
#include "game/data/DataAchieve.h"
#include "game/sync/Saving.h"

namespace game {

// Turns what happens in the game into counts of achievements, the fish book, daily quests and story steps,
// and saves them: at once, or together with the next batch.
class AchManager : public Service<AchManager> {
 public:
  DataAchieve dataAchieve;  // empty until the login has filled it
  void setAchieveData(const Json& records) { dataAchieve.setData(records); }

  void addAchieveCount(std::string_view name, int count, bool save);
  void addQuestCount(std::string_view name, int count, bool save);
  void addStoryCount(std::string_view name, int count);
  // A new day begins with what was counted since midnight, before anybody knew of it.
  void resetQuests();
  // Only the fish book's count, which gifts raise too.
  void addFishCount(std::string_view name, int count, bool save);
  // Somebody has caught a fish: at sea, on the jetty or with a sweep. Saved with the next batch.
  void caught(std::string_view fish);
  // A story that the player hasn't begun to watch.
  bool isUntold(std::string_view story);

  // Raise a count to what the player's state says; they never lower one.
  void checkAchieve_Equip(std::string_view kind);
  void checkAchieve_FishBook(std::string_view name);
  void checkAchieve_TaPet(std::string_view name);
  void checkAchieve_GetBowlFish();
  void checkAchieve_OpenBowl();
  void checkAchieve_Level();
  void checkAchieve_MapClear();
  void checkAchieve_DailyQuest();

  void requestSaveAchieveData(ObjAchieve* record);
  void requestSaveAchieveDataSync();
  void requestSaveAchieveAllData(AchieveKind page);
  // Every record, as it is saved.
  void write(JsonWriter& json);
  // Whether counts wait for the next batch.
  bool pendingDirty() const;

 private:
  friend Service<AchManager>;
  AchManager() = default;
  ObjAchieve* find(std::string_view name);
  void addAchieve(std::string_view name, AchieveKind kind, int count, bool save);
  void raiseTo(std::string_view name, int64_t value);
  void save(const std::vector<std::string>& names, std::function<void()> again);

  // What was counted of the daily quests, and on which day.
  int64_t countedOn_ = 0;
  std::map<std::string, int, std::less<>> countedToday_;
};

inline AchManager* achievements() { return AchManager::getInstance(); }

}  // namespace game
