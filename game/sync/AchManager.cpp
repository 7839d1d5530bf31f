/*
 * Keeps the counts of four pages of records. What happens in the game goes through addAchieve(),
 * which changes one record and saves it at once or leaves it to a later batch. Most checks work
 * out a total from the player's state and hand raiseTo() the difference; the one for daily quests
 * writes its record directly. Saves carry names, not values: the counts are read when the body is
 * written, so a repeated save sends what is true by then.
 */
#include "game/sync/AchManager.h"

#include <algorithm>

#include "game/core/ExitReason.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"

namespace game {

namespace {

// Compared with "greater than", so the popup comes with failure 1001 in a row.
constexpr int kHopeless = 1000;

// In the order in which they are saved.
constexpr AchieveKind kPages[] = {kPageAchieve, kPageFish, kPageQuest, kPageStory};

bool has(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

}  // namespace

// The first page that has the name wins, so a name on two pages would give the earlier page's
// record.
ObjAchieve* AchManager::find(std::string_view name) {
  for (AchieveKind page : kPages)
    if (ObjAchieve* record = findRecord(dataAchieve.page(page), name)) return record;
  return nullptr;
}

// --- counting

void AchManager::addAchieveCount(std::string_view name, int count, bool save) {
  addAchieve(name, kPageAchieve, count, save);
}

void AchManager::addQuestCount(std::string_view name, int count, bool save) {
  const int64_t today = data()->getTodayStartTime();
  // A new day drops the old tally before adding: 3 from yesterday and 1 now leave 1. The tally
  // grows even when the page lacks the quest.
  if (countedOn_ != today) countedToday_.clear();
  countedOn_ = today;
  countedToday_[std::string(name)] += count;
  addAchieve(name, kPageQuest, count, save);
}

void AchManager::resetQuests() {
  dataAchieve.resetQuestPage();
  // A tally from another day must not flow into the fresh page.
  if (countedOn_ != data()->getTodayStartTime()) return;
  // Goes to addAchieve() directly, because addQuestCount() would add to the tally that is being
  // read here and double it.
  for (const auto& [name, count] : countedToday_) addAchieve(name, kPageQuest, count, kSaveLater);
}

void AchManager::addStoryCount(std::string_view name, int count) {
  addAchieve(name, kPageStory, count, kSaveNow);
}

void AchManager::addFishCount(std::string_view name, int count, bool save) {
  const ObjAchieve* fish = dataAchieve.getFishPage(name);
  // A fish at its highest level, or one that the book doesn't know, is no longer counted here.
  if (fish && !fish->isLevelMax()) addAchieve(name, kPageFish, count, save);
}

// One catch counts in the book, in the total and for one quest. The last two go up even when the
// book's page is full. "Rare" is looked for first, so a name with both words counts as rare.
void AchManager::caught(std::string_view fish) {
  addFishCount(fish, 1, kSaveLater);
  addAchieveCount("FishCount", 1, kSaveLater);
  // A rare fish or a boss counts for its own quest only.
  addQuestCount(has(fish, "Rare") ? "DRareGet" : has(fish, "Boss") ? "DBossGet" : "DFish1000", 1, kSaveLater);
}

void AchManager::addAchieve(std::string_view name, AchieveKind kind, int count, bool save) {
  ObjAchieve* record = findRecord(dataAchieve.page(kind), name);
  // A name that isn't on the page is dropped silently, and nothing is saved.
  if (!record) return;
  if (kind == kPageFish) {
    record->increaseFishCount(count);
  } else if (kind == kPageAchieve && name == "Level") {
    // Set to the player's level rather than added to, so the amount passed in doesn't matter.
    record->Count = player()->getLevel();
  } else {
    record->Count = addInt(record->Count, count);
  }
  if (save) requestSaveAchieveData(record);
}

// --- counts that follow from what the player has

void AchManager::raiseTo(std::string_view name, int64_t value) {
  const ObjAchieve* record = dataAchieve.getAchievePage(name);
  // With a count of 7, a value of 10 adds 3. A value of 7 or less changes nothing and sends no
  // save.
  if (record && value > record->Count) addAchieve(name, kPageAchieve, toInt(value - record->Count), kSaveNow);
}

void AchManager::checkAchieve_Equip(std::string_view kind) {
  for (int each = 0; each < kEquipKinds; ++each) {
    if (kind != kEquipment[each].word) continue;
    // The first item of a kind comes with the character.
    const std::vector<int>& slots = player()->equip(static_cast<EquipKind>(each));
    // An empty list has to be kept out, since the size less one would wrap round and the range
    // would start past its end. Five slots with two empty ones behind the first give 5 - 1 - 2 =
    // 2.
    if (!slots.empty())
      raiseTo(kind, slots.size() - 1 - std::count(slots.begin() + 1, slots.end(), kEquipNone));
  }
}

void AchManager::checkAchieve_FishBook(std::string_view name) {
  int64_t complete = 0, fish = 0, bosses = 0;
  for (const ObjAchieve& record : dataAchieve.fishes) {
    // A finished page counts whether it is a fish or a boss; only the catches are kept apart.
    complete += record.getNowLevel() == kBookLevels;
    (has(record.name, "Boss") ? bosses : fish) += record.Count;
  }
  if (name == "Fish10") raiseTo(name, complete);
  if (name == "FishCount") raiseTo(name, fish);
  if (name == "BossCount") raiseTo(name, bosses);
}

void AchManager::checkAchieve_TaPet(std::string_view name) {
  int64_t legends = 0, complete = 0;
  for (const ObjTrePet& treasure : player()->dataTrePet.treasures) {
    legends += has(treasure.name, "Legend") && treasure.Lv > 0;
    complete += treasure.isLevelMax();
  }
  if (name == "Legend") raiseTo(name, legends);
  if (name == "Pet7") raiseTo(name, complete);  // treasures, whatever its name says
}

void AchManager::checkAchieve_GetBowlFish() {
  int64_t fish = 0;
  for (const StructBowl& bowl : player()->bowls) fish += static_cast<int64_t>(bowl.fish.size());
  raiseTo("GetBowlFish", fish);
}

void AchManager::checkAchieve_OpenBowl() { raiseTo("BowlOpen", player()->getEnableBowlSize()); }

void AchManager::checkAchieve_Level() { raiseTo("Level", player()->getLevel()); }

void AchManager::checkAchieve_MapClear() {
  const std::vector<ObjMapData>& maps = player()->dataMap.maps;
  raiseTo("MapClear", std::count_if(maps.begin(), maps.end(),
                                    [](const ObjMapData& map) { return map.map_clear >= kMapCleared; }));
}

void AchManager::checkAchieve_DailyQuest() {
  ObjAchieve* all = dataAchieve.getQuestPage("DComplete");
  if (!all) return;
  int open = 0, taken = 0;
  for (const ObjAchieve& quest : dataAchieve.quests) {
    // The record for the whole day lies on the same page and must not count itself.
    if (&quest == all) continue;
    ++open;
    taken += quest.Reward > 0 || !quest.isShown();  // nobody can do one that isn't shown
  }
  // While a quest is left, the day's own reward is open again. Of five others, three taken and one
  // hidden make 4. The count is set outright, so it can also fall, and nothing is saved here.
  if (taken < open) all->Reward = 0;
  all->Count = taken;
}

// --- saving

bool AchManager::isUntold(std::string_view story) {
  // A story without a record doesn't count as untold.
  const ObjAchieve* record = dataAchieve.getStoryPage(story);
  return record && !record->isWatchStory();
}

bool AchManager::pendingDirty() const { return !ledger()->owed(Ledger::Achievements).empty(); }

void AchManager::save(const std::vector<std::string>& names, std::function<void()> again) {
  auto fields = [this, names](JsonWriter& body) {
    for (const std::string& name : names) {
      if (ObjAchieve* record = find(name)) record->write(body);
    }
  };
  send(this, data()->request("SAVE_ACHIEVE_DATA", fields, {.again = std::move(again)}, {.playTime = false}));
}

void AchManager::requestSaveAchieveData(ObjAchieve* record) {
  if (!record) return;
  // The retry keeps no pointer to the record. It sends everything that is owed by then, not just
  // this one.
  save({record->name}, [this] {
    data()->NetworkFailCount > kHopeless ? data()->ErrorPopup(kNetworkFail) : requestSaveAchieveDataSync();
  });
}

void AchManager::requestSaveAchieveDataSync() {
  // The list is asked for anew on each retry, and the retries end once nothing is owed.
  const std::vector<std::string> names = ledger()->owed(Ledger::Achievements);
  if (!names.empty()) save(names, [this] { requestSaveAchieveDataSync(); });
}

void AchManager::requestSaveAchieveAllData(AchieveKind page) {
  save(DataAchieve::names(page), [this, page] { requestSaveAchieveAllData(page); });
}

void AchManager::write(JsonWriter& json) {
  for (AchieveKind page : kPages)
    for (const ObjAchieve& record : dataAchieve.page(page)) record.write(json);
}

}  // namespace game
