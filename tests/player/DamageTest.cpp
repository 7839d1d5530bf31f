/*
 * Feeds damaged JSON into the player's records, tables and local copies, and then uses them as
 * screens would. Vandal makes the faults from a seed, play() calls the game's methods on whatever
 * came out, and the test repeats both for many rounds. The main demand is that nothing crashes or
 * throws; a few checks also keep times and slots within bounds. The device lives through all
 * rounds, so a failure may depend on earlier ones as well as on its own number.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "game/data/DataAchieve.h"
#include "game/data/DataRanking.h"
#include "game/sync/Ledger.h"
#include "tests/player/Device.h"

// Whatever the network or the disk brings, the game goes on. DAMAGES=100000 in the environment runs longer.
namespace game {
namespace {

// Copies a JSON text with faults in it: other types, missing members, numbers no one expects, cut texts.
class Vandal {
 public:
  explicit Vandal(uint32_t seed) : random_(seed) {}

  // Gives 0 to count - 1, so count must be above zero. The plain remainder keeps the sequence the
  // same with every standard library.
  int below(int count) { return static_cast<int>(random_() % static_cast<uint32_t>(count)); }

  std::string damage(const Json& json) {
    // One text gets one rate from 1 to 512. A fault then strikes with a chance between 1 in 4 and
    // 1 in 2048 at each place, so some texts are nearly all rubbish and others have a single flaw.
    rate_ = 1 << below(10);
    JsonWriter writer;
    copy(json, writer);
    std::string text = writer.take();
    // One text in fifty is cut, anywhere from nothing left to nothing lost.
    if (below(50) == 0) text.resize(static_cast<size_t>(below(static_cast<int>(text.size()) + 1)));
    return text;
  }

 private:
  void copy(const Json& json, JsonWriter& to) {
    // Comes before the look at the type, so a whole object or list can turn into a single wrong
    // value.
    if (below(rate_ * 4) == 0) return nonsense(to);
    if (json.isObject()) {
      to.beginObject();
      json.each([&](std::string_view key, const Json& value) {
        // The key is written only together with its value. A member left out leaves no trace, and
        // the text stays well formed.
        if (below(rate_ * 4) != 0) copy(value, to.key(key));
      });
      to.endObject();
    } else if (json.isArray()) {
      to.beginArray();
      json.each([&](std::string_view, const Json& value) {
        // An element that is struck appears 0 to 3 times, which makes lists too short or too long.
        for (int times = below(rate_ * 4) == 0 ? below(4) : 1; times > 0; --times) copy(value, to);
      });
      to.endArray();
    } else {
      to.value(json);
    }
  }

  void nonsense(JsonWriter& to) {
    // The edges of 32 and 64 bits, and 2 to the power of 32, which becomes 0 when it is cut to 32
    // bits.
    constexpr int64_t kNumbers[] = {0,         -1,        1,         2,         7,        201,
                                    INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, 1LL << 32};
    // Effects with empty, huge or negative amounts, broken UTF-8, and a number too large for 64
    // bits.
    constexpr const char* kTexts[] = {"",
                                      ":",
                                      "|:|",
                                      "atk:1e38|hp:-1e38|all:nan",
                                      "3:",
                                      "gph:9",
                                      "1,2,3",
                                      "lv:-5",
                                      "speed:-100",
                                      "\xff\xc0",
                                      "../../etc/passwd",
                                      "99999999999999999999",
                                      "daily",
                                      "af_regen:91"};
    switch (below(8)) {
      case 0:
        to.null();
        break;
      case 1:
        to.value(below(2) == 0);
        break;
      case 2:
        // Gives -1e300, 0 or 1e300, far beyond what a float or an integer can hold.
        to.value(1e300 * (below(3) - 1));
        break;
      case 3:
        to.beginObject().endObject();
        break;
      case 4:
        to.beginArray().endArray();
        break;
      case 5:
        to.value(kTexts[below(std::size(kTexts))]);
        break;
      default:
        // Takes two of the eight draws, so whole numbers are the most frequent nonsense.
        to.value(kNumbers[below(std::size(kNumbers))]);
    }
  }

  std::mt19937 random_;
  int rate_ = 1;
};

// What screens do with the records, one after another.
void play(int n) {
  UserData* user = UserData::getInstance();
  StatsManager* stats = StatsManager::getInstance();
  MapManager* maps = MapManager::getInstance();
  stats->resetValue();
  stats->getNowAtkData();
  stats->getNowHpData();
  stats->getNowGoldData();
  // These bounds must hold for any speed or duration that the damaged effects add up to.
  EXPECT_GE(stats->getMoveTime(), 1);
  EXPECT_GE(stats->getNowAutoFishDuration(), 1);
  EXPECT_GE(user->HEART_DURATION(), 60);
  user->HEART_MAX();
  user->getGoldIncreaseMap();
  user->getMapName();
  user->getWBHp();
  user->getWBClearReward("gold");
  user->getMaxGoldInBowl(n, n);
  user->countFishAllBowl("Rare_1");
  user->addFishInBowl("Rare_1", n % 5);
  user->addItem("net", n);
  user->addBuff("gold", n);
  user->dataPlayer.trip.tileAt(Device::kNow * 1000, {});
  user->dataBuild.trip.tileAt(Device::kNow * 1000, {});
  for (EquipKind kind : {kEquipHair, kEquipPole, kEquipWing}) EXPECT_GE(user->wornSlot(kind), 0);
  for (ObjBuild& building : user->dataBuild.buildings) {
    building.isLimit();
    building.getLimitText();
    // -1 is no valid index of a level; the call has to cope with it.
    building.getMoneyAmount(-1, true);
    building.getOption(-1);
    building.checkProduction();
    building.processBuy(0);
    building.processSelect(building.getEnableIndex(), {1, 1});
    building.levelUp();
  }
  for (TrePetSaveKind kind : {kSavePets, kSaveTreasures, kSaveMedals}) {
    for (ObjTrePet& record : user->dataTrePet.list(kind)) {
      record.addCountTreasurePet(n);
      if (record.isEnableLevelUp()) record.setLevelup();
      record.getNextOption();
      record.medalLeveldown();
    }
  }
  for (ShopInfo& product : user->dataShopInfo.products) {
    product.isEnableFree();
    product.getMoneyAmount();
    if (product.isEnableBuy()) product.buyProcess(n % 2);
  }
  for (AchieveKind kind : {kPageFish, kPageAchieve, kPageQuest, kPageStory}) {
    for (ObjAchieve& record : achievements()->dataAchieve.page(kind)) {
      record.increaseFishCount(n);
      record.setFishAchieveNowReward();
      record.getAchieveNowMaxIndex();
      record.getNowLevelFishCount();
    }
  }
  user->dataGuild.rewardMembers();
  user->dataGuild.getGMedal();
  user->dataGuild.getMaxCrewNumber();
  for (const CrewPtr& crew : user->dataGuild.members) EXPECT_GE(crew->getAutoFishTime(), 1);
  // Visits -2, 1, 4 and so on up to 16, so it begins with a map number below zero.
  for (int map = -2; map < 19; map += 3) {
    maps->getBossCount(map);
    maps->setMapCloud(maps->getMapCloud(map), map);
    maps->getSpotType(map);
  }
  maps->spendBossCount();
  maps->getSpotPos();
}

TEST(Damage, OfRepliesTablesAndCopiesEndsNothing) {
  Device device;
  Json reply = Json::parse(Device::loginReply(1));
  ASSERT_TRUE(reply.isObject());
  device.login(reply);
  UserData* user = UserData::getInstance();
  AchManager* achieve = achievements();

  // Ties a record in the reply to the table it is read with, the keys under which table and local
  // copy are stored, and the method that takes the record in.
  struct Section {
    const char *name, *table;
    GAMEDATA tableKey, copyKey;
    // The flag tells a local copy from a server's reply. Only the player's record passes it on.
    std::function<void(const Json&, bool)> fill;
  };
  const Section sections[] = {
      {"player", "dnshop", DB_DOWN_SHOP, DB_PLAYER,
       [&](const Json& json, bool local) { user->setUserData(json, local); }},
      {"achievement", "dachievement", DB_DOWN_ACHIEVEMENT, DB_ACHIEVEMENT,
       [&](const Json& json, bool) { achieve->setAchieveData(json); }},
      {"pet", "dpet", DB_DOWN_PET, DB_PET, [&](const Json& json, bool) { user->setPetData(json); }},
      {"treasure", "dtreasure", DB_DOWN_TREASURE, DB_TREASURE,
       [&](const Json& json, bool) { user->setTreasureData(json); }},
      {"medal", "dmedal", DB_DOWN_MEDAL, DB_MEDAL, [&](const Json& json, bool) { user->setMedalData(json); }},
      {"build", "dbuild", DB_DOWN_BUILD, DB_BUILDING,
       [&](const Json& json, bool) { user->setBuildData(json); }},
      {"guild", "dmap", DB_DOWN_MAP, DB_GUILD, [&](const Json& json, bool) { user->setGuildData(json); }},
  };

  const char* wanted = std::getenv("DAMAGES");
  const int damages = wanted ? std::atoi(wanted) : 500;
  for (int n = 0; n < damages; ++n) {
    SCOPED_TRACE(n);
    // The round's number is the seed, so the trace of a failure names the faults that were made.
    Vandal vandal(static_cast<uint32_t>(n));
    // The sections take turns. 500 rounds give each of the seven 71 or 72.
    const Section& section = sections[n % std::size(sections)];
    // The table is stored before the record is filled, in the order that a login keeps.
    GameData::SaveGameData(section.tableKey, vandal.damage(reply[section.table]));
    section.fill(Json::parse(vandal.damage(reply[section.name])), false);
    user->setBowlData(Json::parse(vandal.damage(reply["bowl"])));
    user->setWorldBoss(Json::parse(vandal.damage(reply["worldboss"])));
    user->setDailyReward(Json::parse(vandal.damage(reply["dailyreward"])));
    user->setEquipData(Json::parse(vandal.damage(reply["dequip"])));
    play(vandal.below(2000));
    ledger()->keep();
    // Whatever the damaged reply has left behind, the copy read back has to be a JSON object.
    Json copy = DataManager::getInstance()->loadDownJson(section.copyKey, false);
    EXPECT_TRUE(copy.isObject());
    Ledger::newest(reply);
    // The same record goes in a second time, now as a damaged local copy.
    section.fill(Json::parse(vandal.damage(copy)), true);
    DataRanking ranking;
    ranking.setData(Json::parse(vandal.damage(reply["guild"])));
    ranking.setAvatar(copy);
    play(-1);
  }
}

}  // namespace
}  // namespace game
