// What the player collects and spends from day to day: the aquarium, the world boss, boosts and items.
#include "game/core/ServerClock.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"

namespace game {

namespace {

// In seconds, as are the server times it is taken from.
constexpr int64_t kDay = 86400;
// The steps aren't even: bowl 1 keeps 12500 at its third level, and bowl 4 gains two places with its last.
constexpr int kBowlGold[kBowls][kBowlLevels] = {
    {10000, 11000, 12500, 13000, 15000, 17000, 19000, 21000, 23000, 25000},
    {20000, 23000, 26000, 29000, 35000, 41000, 47000, 53000, 59000, 65000},
    {50000, 55000, 60000, 65000, 75000, 85000, 95000, 105000, 115000, 125000},
    {100000, 110000, 120000, 130000, 150000, 170000, 190000, 210000, 230000, 250000}};
constexpr int kBowlFish[kBowls][kBowlLevels] = {{5, 6, 6, 7, 7, 8, 8, 9, 9, 10},
                                                {7, 8, 8, 9, 9, 10, 10, 11, 11, 12},
                                                {10, 11, 11, 12, 12, 13, 13, 14, 14, 15},
                                                {10, 11, 12, 13, 14, 15, 16, 17, 18, 20}};

// Bowls and levels count from 1, the table from 0. Both are held within the table, so a closed
// bowl at level 0 reads as level 1: bowl 3 then gives 50000 gold.
int ofBowl(const int (&table)[kBowls][kBowlLevels], int bowl, int level) {
  return table[std::clamp(bowl, 1, kBowls) - 1][std::clamp(level, 1, kBowlLevels) - 1];
}

// Fish and times are two lists that belong together by position. A fish without a name is skipped
// along with its time, which keeps both the same length.
StructBowl readBowl(const Json& section) {
  StructBowl bowl;
  Json fish = section["fish"], times = section["time"];
  for (size_t i = 0; fish.isArray() && i < fish.size(); ++i) {
    std::string name = fish[i].asText();
    if (name.empty()) continue;
    int64_t since = UtilManager::notAhead(readLong(times[i]));
    bowl.fish.push_back(std::move(name));
    // A fish whose time is missing or not above 0 starts from now, rather than having earned since
    // the beginning of the clock.
    bowl.time.push_back(since > 0 ? since : UtilManager::getServerNowTime());
  }
  bowl.savegold = readInt(section["savegold"]);
  bowl.level = readInt(section["level"]);
  return bowl;
}

// -1 for a word that names no item.
int itemSlot(std::string_view item) {
  // An item's position here is its index in dataPlayer.itemcount, which is also saved as a bare
  // list. Changing the order would hand the player's counts to other items; new ones belong at the
  // end. Each item is known by exactly two spellings.
  constexpr std::string_view kItems[kItemSlots][2] = {
      {"net", "Net"}, {"sweep", "Sweep"}, {"chat", "Chat"}, {"spirit", "Spirit"}, {"ship", "Ship"}};
  for (int slot = 0; slot < kItemSlots; ++slot) {
    if (item == kItems[slot][0] || item == kItems[slot][1]) return slot;
  }
  return -1;
}

}  // namespace

// Afterwards there are either no bowls or kBowls of them, with bowl n at index n - 1. The rest of
// the code relies on that position, as a bowl doesn't hold its own number.
void UserData::setBowlData(const Json& section) {
  bowls.clear();
  if (!section.isObject()) return;
  // A bowl that the server leaves out is closed; those after it keep their numbers.
  for (int bowl = 1; bowl <= kBowls; ++bowl)
    bowls.push_back(readBowl(section["bowl" + std::to_string(bowl)]));
}

// `only` is a bowl's number from 1, or 0 for all of them.
void UserData::writeBowls(JsonWriter& json, int only) const {
  int number = 0;
  for (const StructBowl& bowl : bowls) {
    // The number has to go up for skipped bowls too, or the ones after them would be written under
    // the wrong key.
    if (++number != only && only != 0) continue;
    json.key("bowl" + std::to_string(number)).beginObject().key("fish").beginArray();
    for (const std::string& fish : bowl.fish) json.value(fish);
    json.endArray().key("time").beginArray();
    for (int64_t since : bowl.time) json.value(since);
    json.endArray().add("savegold", toInt(bowl.savegold)).add("level", bowl.level).endObject();
  }
}

// A count, not the number of the last open bowl: with bowls 1 and 3 open it is 2.
int UserData::getEnableBowlSize() const {
  return static_cast<int>(
      std::count_if(bowls.begin(), bowls.end(), [](const StructBowl& bowl) { return bowl.level > 0; }));
}

// Fish listed in a closed bowl don't count.
int UserData::countFishAllBowl(std::string_view fish) const {
  int64_t count = 0;
  for (const StructBowl& bowl : bowls) {
    if (bowl.level > 0) count += std::count(bowl.fish.begin(), bowl.fish.end(), fish);
  }
  return toInt(count);
}

// `position` counts from 0, unlike the bowl numbers in the methods around it. Fish and time must
// be added together to stay aligned.
void UserData::addFishInBowl(std::string_view fish, int position) {
  if (position < 0 || position >= static_cast<int>(bowls.size())) return;
  bowls[position].fish.emplace_back(fish);
  bowls[position].time.push_back(UtilManager::getServerNowTime());
}

// The player's stat is a percentage here: at 120, bowl 2 at level 3 holds 26000 * 120 / 100 =
// 31200.
int UserData::getMaxGoldInBowl(int bowl, int level) const {
  return truncate(stats()->getNowAquariumGold() * ofBowl(kBowlGold, bowl, level) / 100);
}

// Here the stat is added as whole places instead: with 2, bowl 1 at level 1 has room for 5 + 2 =
// 7.
int UserData::getMaxSizeInBowl(int bowl, int level) const {
  return truncate(stats()->getNowAquariumLimit() + ofBowl(kBowlFish, bowl, level));
}

// A fish earns as if its level in the book were one higher.
int UserData::getFishProduct(std::string_view fish, int bookLevel) const {
  // Goes up by 2 with each word tried, so Normal counts 2, Rare 4, Special 6 and Boss 8. A Rare
  // fish at book level 3 yields 4 * (3 + 1) = 16; a name without any of the words yields 0.
  int kind = 0;
  for (const char* word : {"Normal", "Rare", "Special", "Boss"}) {
    kind += 2;
    if (fish.find(word) != fish.npos) return kind * (bookLevel + 1);
  }
  return 0;
}

float UserData::getFishProductMin(std::string_view fish, int bookLevel) const {
  // The float literal matters: in whole numbers, an interval above 60 would turn the factor into
  // 0.
  return 60.0f / kBowlFishInterval * getFishProduct(fish, bookLevel);
}

void UserData::setWorldBoss(const Json& section) {
  dataWorldBoss.level = readInt(section["level"], 1);
  dataWorldBoss.index = readInt(section["index"], 1);
  // Today's place can't have been rewarded yet, whatever a wrong clock has noted.
  dataWorldBoss.paid = std::min(readLong(section["paid"]), UtilManager::getSeverNowDayToSec() - kDay);
  dataWorldBoss.hp = readLong(section["hp"]);
}

// Sends getWBHp() rather than the stored field, so an untouched boss goes out with its full health
// instead of 0.
void UserData::writeWorldBoss(JsonWriter& json) const {
  json.add("level", getWBLevel()).add("hp", getWBHp()).add("paid", dataWorldBoss.paid);
}

// Stored health of 0 or less means that the boss is at its full health for the current level.
int64_t UserData::getWBHp() const { return dataWorldBoss.hp > 0 ? dataWorldBoss.hp : getWBMaxHp(); }

// A level of 0 stands for the current boss, which is why the methods below can be called without
// one.
int64_t UserData::bossLevel(int level) const {
  // Health grows with the square: at this level it comes to about 2 * 10^17, still well inside 64
  // bits.
  constexpr int64_t kHighest = 1'000'000;  // keeps its health within the range
  return std::clamp<int64_t>(level == 0 ? getWBLevel() : level, 0, kHighest);
}

// Level 1 has 1000000, level 3 has 2 * 2 * 200000 + 1000000 = 1800000.
int64_t UserData::getWBMaxHp(int level) const {
  int64_t above = bossLevel(level) - 1;
  return above * above * 200000 + 1000000;
}

float UserData::getWBAtk(int level) const { return static_cast<float>(50 * bossLevel(level) + 450); }

// The dstone stop growing at level 16 and the dia at level 7, while gold grows without a cap of
// its own. It passes the range of an int at high levels, hence the 64-bit sum before toInt.
int UserData::getWBClearReward(std::string_view kind, int level) const {
  int64_t boss = bossLevel(level);
  if (kind == "dstone") return toInt(std::min<int64_t>(boss + 4, 20));
  if (kind == "gold") return toInt(5000 * boss + 5000);
  if (kind == "dia") return toInt(std::min<int64_t>(5 * boss + 15, 50));
  return 0;
}

// The record is created before the section is looked at, so from here on there is one, if only
// with its defaults. Everything else that uses dailyRecord treats its absence as "no login yet".
void UserData::setDailyReward(const Json& section) {
  dailyRecord.emplace();
  if (!section.isObject()) return;
  DailyRewardRecord& to = *dailyRecord;
  to.DCount = readInt(section["DCount"]);
  to.DLastTime = readLong(section["DLastTime"]);
  to.DPlayTime = readInt(section["DPlayTime"]);
  to.MDate = readLong(section["MDate"]);
  to.MCount = readInt(section["MCount"]);
  to.BGold = readInt(section["BGold"]);
  to.BMove = readInt(section["BMove"]);
  resetGameTime();
}

void UserData::writeDailyReward(JsonWriter& json) const {
  if (!dailyRecord) return;
  const DailyRewardRecord& day = *dailyRecord;
  json.add("MCount", day.MCount).add("MDate", day.MDate).add("DCount", day.DCount);
  json.add("DLastTime", day.DLastTime).add("DPlayTime", day.DPlayTime);
  json.add("BGold", day.BGold).add("BMove", day.BMove);
}

// DCount is both the number of gifts taken and the index of the next. Once all are taken, the
// first test fails and the table isn't read past its end.
bool DailyRewardRecord::hasPlayGift() const {
  const int next = std::max(DCount, 0);
  return next < static_cast<int>(std::size(kPlayGiftSeconds)) && DPlayTime >= kPlayGiftSeconds[next];
}

// Boosts are stored as seconds counted from DLastTime. With 3600 stored and 1000 seconds gone by,
// 2600 are left; without a DLastTime the boost is still whole.
int DailyRewardRecord::left(int boost, int64_t now) const {
  const int64_t elapsed = DLastTime == 0 ? 0 : now - DLastTime;
  return boost > 0 ? std::max(addInt(boost, -elapsed), 0) : 0;
}

// The caller picks the boost by member pointer, such as &DailyRewardRecord::BGold.
int UserData::getBuff(int DailyRewardRecord::*boost) const {
  return dailyRecord ? dailyRecord->left(*dailyRecord.*boost, UtilManager::getServerNowTime()) : 0;
}

// Adds to the stored seconds, 7200 for two hours. An unknown kind changes nothing.
void UserData::addBuff(std::string_view kind, int hours) {
  if (!dailyRecord) return;
  const int64_t seconds = int64_t{hours} * 3600;
  if (kind == "gold") dailyRecord->BGold = addInt(dailyRecord->BGold, seconds);
  if (kind == "move") dailyRecord->BMove = addInt(dailyRecord->BMove, seconds);
}

void UserData::addItem(std::string_view item, int amount) {
  std::vector<int>& counts = dataPlayer.itemcount;
  const int slot = itemSlot(item);
  if (slot < 0) return;
  // The list can be shorter than the items known here; the new slots start at 0.
  if (slot >= static_cast<int>(counts.size())) counts.resize(kItemSlots);
  counts[slot] = addInt(counts[slot], amount);
}

// A slot beyond the end of the list reads as 0; unlike addItem, this doesn't lengthen it.
int UserData::getItem(std::string_view item) const {
  int slot = itemSlot(item);
  return slot >= 0 && slot < static_cast<int>(dataPlayer.itemcount.size()) ? dataPlayer.itemcount[slot] : 0;
}

}  // namespace game
