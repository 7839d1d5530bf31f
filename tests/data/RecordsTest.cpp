/*
 * Checks the game's records without a screen: achievements, buildings, equipment, pets, medals,
 * shop, guild, trips, rankings and spawns. Most tests fill a record by hand or from JSON, in the
 * short keys of the saved data, and compare its answers with small tables of cases. Damaged,
 * missing or outdated data appears often, because a record must keep what the player owns and stay
 * within its lists. Where a record looks to the player, the test loads UserData first, as shop
 * prices, limits and crew strength depend on it.
 */
#include <gtest/gtest.h>

#include "game/data/DataAchieve.h"
#include "game/data/DataRanking.h"
#include "game/data/SpawnMapData.h"
#include "tests/player/Device.h"

namespace game {
namespace {

TEST(Achievements, StepThroughTheirThresholds) {
  struct {
    // Reward holds the threshold last paid, and place is the index of the next one, or -10 when
    // none is left.
    int reward, level, next, place;
    bool more;
  } cases[] = {{0, 0, 10, 0, true},
               {10, 1, 20, 1, true},
               {20, 2, 30, 2, true},
               {30, 3, 30, -10, false},
               // The table had other thresholds then.
               {15, 1, 20, 1, true},
               {5, 1, 20, 1, true},
               {40, 3, 30, -10, false}};
  for (auto& c : cases) {
    ObjAchieve record;
    record.Max = {10, 20, 30};
    record.Reward = c.reward;
    EXPECT_EQ(record.getNowLevel(), c.level) << c.reward;
    EXPECT_EQ(record.getAchieveNowMax(), c.next) << c.reward;
    EXPECT_EQ(record.getAchieveNowMaxIndex(), c.place) << c.reward;
    // Comes after the getters because it moves Reward on to the next threshold. At the top it
    // returns false and leaves Reward alone, even at 40.
    EXPECT_EQ(record.setRewardNext(), c.more) << c.reward;
    EXPECT_EQ(record.Reward, c.more ? c.next : c.reward);
  }
  ObjAchieve unknown;  // not in the table
  unknown.Count = 1000;
  EXPECT_FALSE(unknown.isOpen() || unknown.setRewardNext() || unknown.isLevelMax());
  // Without thresholds the goal lies above any progress made, so an unknown achievement can't look
  // finished.
  EXPECT_GT(unknown.getAchieveNowMax(), unknown.Count);
}

TEST(Achievements, TheFishBookIsPaidWithFish) {
  ObjAchieve fish;
  fish.Max = {5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60};
  fish.Count = 25;
  fish.setFishAchieveNowReward();
  // Claiming takes the first threshold out of the stock: 25 fish less 5 leaves 20, and Reward
  // moves from 0 to 5.
  EXPECT_EQ(fish.Reward, 5);
  EXPECT_EQ(fish.Count, 20);
  std::pair<int, int> levels[] = {{20, 1}, {25, 2}, {45, 2}, {50, 3}, {60, 3}};
  for (auto [reward, level] : levels) {
    fish.Reward = reward;
    EXPECT_EQ(fish.getNowLevelFishCount(), level) << reward;
    // True where the next step of 5 brings a higher level: 20 leads to 25 and 45 to 50.
    EXPECT_EQ(fish.isIncreasedFishCount(), reward == 20 || reward == 45) << reward;
  }
  // The loop left Reward at 60, the last threshold, so more fish are not counted.
  fish.increaseFishCount(3);
  EXPECT_EQ(fish.Count, 20);  // complete
}

TEST(Buildings, KeepEveryCopyThatWasBought) {
  Device device;
  // Mx is the number of copies the table allows. It must be stored before setData, which sizes the
  // lists by it.
  GameData::SaveGameData(DB_DOWN_BUILD, R"({"Pond": {"Mx": 3}, "Daisy": {"Mx": 2}, "Snowball": {"Mx": 1}})");
  DataBuild castle;
  castle.setData(
      Json::parse(R"({"Pond": {"Lv": 1, "Set": [2, 1], "IX": [4, 5], "IY": [6]}, "Daisy": {"Set": [1, 1, 1]},
                                 "Snowball": {"Set": [0, 2, 0, 1]}, "Balloon": {"Set": [2, 2, 1]}, "Ginkgo": null, "Tiled": null})"));
  auto states = [&](const char* name) {
    std::vector<int> list;
    for (auto& copy : castle.getBuildPage(name)->copies) list.push_back(copy.state);
    return list;
  };
  // Two saved copies are filled up to the table's three with a 0, a copy not yet bought.
  EXPECT_EQ(states("Pond"), (std::vector<int>{2, 1, 0}));
  EXPECT_EQ(castle.getBuildPage("Pond")->copies[0].tile, (Tile{4, 6}));
  EXPECT_EQ(states("Daisy"), (std::vector<int>{1, 1, 1})) << "once there might be more";
  // Bought copies beyond the limit stay and the empty places between them go, so [0, 2, 0, 1]
  // becomes [2, 1].
  EXPECT_EQ(states("Snowball"), (std::vector<int>{2, 1})) << "and no more can be bought";
  EXPECT_EQ(states("Balloon"), (std::vector<int>{2, 2, 1}));  // the table lost it, the player doesn't
  // A null entry still gives a page with one copy to buy.
  EXPECT_EQ(states("Ginkgo"), (std::vector<int>{0}));
  EXPECT_EQ(castle.getBuildPage("Castle"), nullptr);
}

TEST(Buildings, AreBoughtPlacedAndTakenBack) {
  ObjBuild pond;
  pond.copies.resize(2);
  // A copy must be bought before it can be placed.
  EXPECT_FALSE(pond.processSelect(0, {1, 1}));
  EXPECT_TRUE(pond.processBuy(0));
  // A second purchase of the same copy and indexes outside the two copies are refused, and the
  // level stays at 1.
  EXPECT_FALSE(pond.processBuy(0) || pond.processBuy(-1) || pond.processBuy(2));
  EXPECT_EQ(pond.level, 1);
  EXPECT_TRUE(pond.processSelect(0, {22, 11}));
  // getEnableIndex looks for a copy that is bought but not placed, getBuyIndex for one not yet
  // bought.
  EXPECT_EQ(pond.getEnableIndex(), -1) << "the other one was never bought";
  EXPECT_EQ(pond.getBuyIndex(), 1);
  EXPECT_TRUE(pond.processCancel(0));
  // Cancelling clears the tile and makes the copy available again without losing it.
  EXPECT_EQ(pond.getEnableIndex(), 0);
  EXPECT_EQ(pond.copies[0].tile, Tile{});
  EXPECT_EQ(pond.getNotInstallCount(), 1);
}

TEST(Buildings, PricesAndConditions) {
  Device device;
  UserData* user = UserData::getInstance();
  user->setUserData(
      Json::parse(R"({"level": 9, "mapinfo": {"Map3": {"map_clear": 150}, "Map4": {"map_clear": 200}}})"),
      false);
  user->setBuildData(Json::parse(R"({"Castle": {"Lv": 4}})"));
  // True means closed. The player has level 9, Castle 4 and Map4 at 200, so lv:10, c:5 and the
  // half-explored map:3 are closed. A limit that can't be read closes the building instead of
  // opening it.
  std::pair<const char*, bool> limits[] = {
      {"none", false}, {"lv:10", true}, {"lv:9", false}, {"map:3", true}, {"map:4", false},
      {"c:5", true},   {"c:4", false},  {"abc", true},   {"", true},      {":", true}};
  ObjBuild pond;
  pond.copies.resize(1);
  for (auto [limit, closed] : limits) {
    pond.limit = limit;
    EXPECT_EQ(pond.isLimit(), closed) << limit;
  }
  EXPECT_EQ(pond.getLimitText(), "");
  pond.limit = "lv:10";
  pond.processBuy(0);
  // The player is still level 9, but a building already owned no longer answers to its limit.
  EXPECT_FALSE(pond.isLimit());

  pond.costs = {"gold:1000", "dia:50"};
  // The purchase above raised the level, and costs are looked up by level: entry 0 is the first
  // price, and an index of -1 means the current level.
  pond.level = 0;
  EXPECT_EQ(pond.getMoneyType(0), "gold");
  EXPECT_EQ(pond.getMoneyAmount(-1, true), "1,000");
  pond.level = 1;
  EXPECT_EQ(pond.getMoneyType(-1), "dia");
  EXPECT_EQ(pond.getMoneyAmountInt(-1), 50);
  pond.levelUp();
  // With two costs the level ends at 2, so the second call changes nothing, and the price there is
  // "none" and 0.
  pond.levelUp();
  EXPECT_EQ(pond.level, 2);
  EXPECT_EQ(pond.getMoneyType(-1), "none");
  EXPECT_EQ(pond.getMoneyAmount(-1, true), "0");
}

TEST(Equipment, HasEveryItemWhateverTheTableHolds) {
  DataEquip catalogue;
  for (const char* table : {"{}", R"({"equip_pole": {"Pole_2": null, "Pole_3": {"m": 1500, "t": 5}}})"}) {
    catalogue.setData(Json::parse(table));
    size_t all = 0;
    for (auto& list : catalogue.lists) all += list.size();
    // The catalogue is fixed and the table just fills in values. Loading a second time must not
    // add the items again.
    EXPECT_EQ(all, 167u);
  }
  ObjEquip* pole = catalogue.getObjEquipFromName("Pole_3");
  // Names count from 1 and list places from 0, so Pole_3 sits at index 2. Fields missing from the
  // table keep their defaults, here gold and none:0.
  ASSERT_EQ(pole, &catalogue.lists[kEquipPole][2]);
  EXPECT_EQ(pole->getMoney(), 1500);
  EXPECT_EQ(pole->moneyType, "gold");
  EXPECT_EQ(pole->option, "none:0");
  EXPECT_EQ(catalogue.getObjEquipFromName("Vehicle_A_3")->index, 3);
  EXPECT_EQ(catalogue.getObjEquipFromName("Vehicle_3"), nullptr);
  EXPECT_EQ(catalogue.getObjEquipFromName(""), nullptr);
}

TEST(Pets, RiseByPiecesAndMoney) {
  struct {
    int level, pieces, money;
    const char *now, *next;
  } cases[] = {
      {0, 10, 100, "a", "a"}, {1, 20, 200, "a", "b"}, {2, 30, 300, "b", "c"}, {3, 30, 300, "c", "c"}};
  ObjTrePet pet;
  pet.name = "Slime";
  pet.NCnt = {10, 20, 30};
  pet.NMoney = {100, 200, 300};
  pet.Op = {"a", "b", "c"};
  for (auto& c : cases) {
    pet.Lv = c.level;
    EXPECT_EQ(pet.getNowNeedCountMax(), c.pieces) << c.level;
    EXPECT_EQ(pet.getNowNeedMoneyMax(), c.money) << c.level;
    EXPECT_EQ(pet.getNowOption(), c.now) << c.level;
    EXPECT_EQ(pet.getNextOption(), c.next) << c.level;
  }
  EXPECT_EQ(pet.getPetFileName(), "Ani_Pet_Slime_Awake");
  // The loop left the pet at level 3, the top, where further pieces are ignored.
  pet.addCountTreasurePet(5);
  EXPECT_EQ(pet.Cnt, 0);
  pet.Lv = 1;
  pet.addCountTreasurePet(25);
  EXPECT_TRUE(pet.isEnableLevelUp());
  pet.setLevelup();
  // Level 1 asks for 20 pieces, and what is left of the 25 carries over.
  EXPECT_EQ(pet.Cnt, 5);
  EXPECT_EQ(pet.getPetSkillName(), "Skill_Slime");

  ObjTrePet unknown;
  unknown.Cnt = 1'000'000;
  // With empty lists there is no price to meet, so even a million pieces don't raise it.
  EXPECT_FALSE(unknown.isEnableLevelUp());
  EXPECT_EQ(unknown.getNextOption(), "");
}

TEST(Medals, FallByOneOrTwoButNeverAway) {
  std::pair<int, std::pair<int, int>> falls[] = {
      {0, {1, 1}}, {1, {1, 1}}, {2, {1, 1}}, {10, {8, 9}}, {21, {21, 21}}};
  for (auto& [from, range] : falls) {
    int low = 99, high = 0;
    // Fifty rolls are there to see both results, since low and high must reach the two ends of the
    // range.
    for (int i = 0; i < 50; ++i) {
      ObjTrePet medal;
      medal.Lv = from;
      medal.medalLeveldown();
      low = std::min(low, medal.Lv);
      high = std::max(high, medal.Lv);
    }
    EXPECT_EQ(std::pair(low, high), range) << from;
  }
  // Level 0 means no medal and doesn't rise; 21 is the top.
  std::pair<int, int> rises[] = {{0, 0}, {1, 2}, {20, 21}, {21, 21}};
  for (auto [from, to] : rises) {
    ObjTrePet medal;
    medal.Lv = from;
    medal.medalLevelup();
    EXPECT_EQ(medal.Lv, to);
  }
}

TEST(Shop, PricesLimitsAndFreeUses) {
  Device device;
  // Product prices follow the language, so it is fixed before the products are loaded.
  NativeManager::getInstance()->setDBLocale(kKorean);
  UserData* user = UserData::getInstance();
  constexpr int64_t kDay = 86400;
  GameData::SaveGameData(DB_DOWN_SHOP, R"({
      "h_count": {"mt": "dia", "ma": 100}, "g_normal": {"mt": "gold", "ma": 1000, "lt": "free_normal", "lc": 5},
      "g_rare": {"lt": "free_rare", "lc": 1}, "p_navy": {"mt": "money", "ma": 10, "lt": "once", "lc": 1},
      "p_goods": {"mt": "money", "ma": 7}, "p_dia30d": {"lt": "daily", "lc": 30}, "c_gender": {"lt": "day", "lc": 1}})");
  // Loads the player again with a single purchase: c is how often, d when, given here as seconds
  // before now. Earlier purchases don't carry over between the checks.
  auto history = [&](const char* name, int count, int64_t ago) {
    user->setUserData(
        Json::parse(
            format(R"({"mapinfo": {"Map5": {"map_clear": 1}}, "shopinfo": {"%s": {"c": %d, "d": %lld}}})",
                   name, count, Device::kNow - ago)),
        false);
    return user->dataShopInfo.findShopInfoData(name);
  };
  // The first two purchases cost a quarter and a half of the table's 100, later ones the full
  // price.
  EXPECT_EQ(history("h_count", 0, 0)->getMoneyAmount(), 25);
  EXPECT_EQ(history("h_count", 1, 0)->getMoneyAmount(), 50);
  EXPECT_EQ(history("h_count", 2, 0)->getMoneyAmount(), 100);
  EXPECT_EQ(history("g_normal", 0, 0)->getMoneyAmount(), 1000 + 4 * 2500);
  EXPECT_EQ(user->dataShopInfo.products.size(), 7u);
  EXPECT_EQ(user->dataShopInfo.products.front().name, "p_navy");
  EXPECT_EQ(user->dataShopInfo.findShopInfoData("m_box"), nullptr);

  // A free use needs 600 seconds since the last one and a count below lc. The count starts over on
  // another day, which is why g_rare is free again after kDay.
  EXPECT_FALSE(history("g_normal", 2, 599)->isEnableFree());
  EXPECT_TRUE(history("g_normal", 2, 600)->isEnableFree());
  EXPECT_FALSE(history("g_normal", 5, 600)->isEnableFree());
  EXPECT_FALSE(history("g_rare", 1, 60)->isEnableFree());
  ShopInfo* rare = history("g_rare", 1, kDay);
  EXPECT_TRUE(rare->isEnableFree());
  rare->buyProcess(false);
  // The old day's count is gone, and buyProcess(false) adds no free use; buyProcess(true) does.
  EXPECT_EQ(rare->count, 0);
  rare->buyProcess(true);
  EXPECT_EQ(rare->count, 1);

  // "once" stays closed even after 400 days, "daily" for its lc of 30 days, and "day" opens on the
  // next day.
  EXPECT_FALSE(history("p_navy", 1, 400 * kDay)->isEnableBuy());
  EXPECT_FALSE(history("p_dia30d", 1, 3 * kDay)->isEnableBuy());
  EXPECT_TRUE(history("p_dia30d", 1, 31 * kDay)->isEnableBuy());
  EXPECT_FALSE(history("c_gender", 1, 60)->isEnableBuy());
  EXPECT_TRUE(history("c_gender", 1, kDay)->isEnableBuy());
  EXPECT_FALSE(history("p_goods", -1, 0)->isEnableBuy());

  ShopInfo* navy = user->dataShopInfo.findShopInfoData("p_navy");
  EXPECT_EQ(navy->price, 12000);
  EXPECT_EQ(navy->getMileage(), 10);
  EXPECT_EQ(DataShopInfo::getTierToJapanMoney("money", 10), 1220);
  NativeManager::getInstance()->setDBLocale(kEnglish);
  EXPECT_EQ(DataShopInfo::getTierToMoney("money", 10, false), 9.99);
  // With true the amount is the Korean one whatever the language. Tier 7 and amounts in gold come
  // back unchanged.
  EXPECT_EQ(DataShopInfo::getTierToMoney("money", 10, true), 12000);
  EXPECT_EQ(DataShopInfo::getTierToMoney("money", 7, true), 7);
  EXPECT_EQ(DataShopInfo::getTierToMoney("gold", 10, true), 10);
}

TEST(Guild, CrewIsAsStrongAsItsLevelGradeAndSkills) {
  Device device;
  DataGuild& guild = UserData::getInstance()->dataGuild;
  guild.setData(Json::parse(R"({"make": true, "skill": [0, 0, 0, 0]})"));
  // The crew member belongs to no list here: getATK takes the skills from the guild of the
  // UserData singleton.
  auto attack = [](int grade, int level) {
    DataCrew crew;
    crew.grade = grade;
    crew.level = level;
    return crew.getATK();
  };
  EXPECT_EQ(attack(kCrewRare, 1), 180);
  EXPECT_EQ(attack(kCrewHero, 1), 210);
  guild.insertGSkill(kGuildAttack, 6);
  EXPECT_EQ(attack(kCrewNormal, 3), 220);  // in single precision
  guild.skills.resize(1);                  // a damaged guild
  // The slot of the attack skill is gone, so the bonus counts as 0 and must not be read past the
  // end of the list.
  EXPECT_EQ(attack(kCrewNormal, 3), 170);
  EXPECT_EQ(guild.getMaxCrewNumber(), 5);

  DataCrew crew;
  // The cap is 200, and a saved level above it is brought down to it.
  for (auto [from, to] : {std::pair(199, 200), {200, 200}, {250, 200}, {3, 4}}) {
    crew.level = from;
    crew.levelUp();
    EXPECT_EQ(crew.level, to);
  }
}

TEST(Guild, FameMedalsAndLevel) {
  Device device;
  DataGuild guild;
  guild.setData(Json::parse(R"({"make": true, "level": 7, "skill": [2, 0, 1, 0], "date": "2023-11-15"})"));
  // The level comes from the skills, 1 + 2 + 1 = 4, not from the saved 7.
  EXPECT_EQ(guild.getGLevel(), 4);
  EXPECT_FALSE(guild.enableGetGMedal());
  // No medals on the saved date; a day later they can be fetched.
  device.clock.advance(86400);
  EXPECT_TRUE(guild.enableGetGMedal());
  // Each begun 200,000 of fame is worth one medal, so 200,001 already gives two. The skill below
  // lifts 400,000 from two to three.
  std::pair<int, int> medals[] = {{0, 0}, {1, 1}, {200000, 1}, {200001, 2}};
  for (auto [fame, count] : medals) {
    guild.fameScore = fame;
    EXPECT_EQ(guild.getGMedal(), count) << fame;
  }
  guild.insertGSkill(kGuildMedals, 5);
  guild.fameScore = 400000;
  EXPECT_EQ(guild.getGMedal(), 3);

  guild.setData(Json::parse(R"({"make": false, "members": [{}, {}]})"));
  EXPECT_FALSE(guild.made);
  // Without a guild, listed members are not taken over.
  EXPECT_TRUE(guild.members.empty());
}

TEST(Guild, IsFoundedByThePlayerAndHiresOthers) {
  Device device;
  UserData* user = UserData::getInstance();
  user->setUserData(Json::parse(R"({"nick_name": "Mina", "level": 12, "gender": 2, "pole": [1, 1, 2]})"),
                    false);
  DataGuild& guild = user->dataGuild;
  guild.createGuild("Anglers", 3);
  ASSERT_EQ(guild.getNowCrewNumber(), 1);
  EXPECT_EQ(guild.members[0]->name, "Mina");
  EXPECT_EQ(guild.members[0]->pole, 2);
  EXPECT_EQ(guild.members[0]->getATK(), 300);  // the player's own: 280 + 20

  // Recruits are drawn at random, so many rolls alternate between the two kinds: normal ones go up
  // to Hero, the others start at Rare.
  for (int roll = 0; roll < 300; ++roll) {
    bool normal = roll % 2;
    guild.createRecruitList(normal);
    ASSERT_EQ(guild.recruits.size(), 3u);
    EXPECT_TRUE(std::is_sorted(guild.recruits.begin(), guild.recruits.end(), compareCrew));
    for (auto& recruit : guild.recruits) {
      EXPECT_TRUE(normal ? recruit->grade <= kCrewHero : recruit->grade >= kCrewRare) << recruit->grade;
    }
  }
  // A copy of its own, so later changes to the recruit list can't touch the hired member.
  auto crew = std::make_shared<DataCrew>(*guild.recruits[0]);
  guild.insertCrew(crew);
  for (int day = 0; day < 2; ++day) guild.rewardMembers();
  EXPECT_EQ(guild.fameScore, guild.members[0]->score + guild.members[1]->score);
  EXPECT_GT(crew->score, 0);
  user->setLevel(13);
  // The new level reaches the guild through setMaster, which renews the founder in place: the
  // count stays 2.
  guild.setMaster();
  EXPECT_EQ(guild.getNowCrewNumber(), 2);
  EXPECT_EQ(guild.members[0]->level, 13);
  guild.removeCrewNumber(1);
  // An index outside the list is ignored.
  guild.removeCrewNumber(7);
  EXPECT_EQ(guild.getNowCrewNumber(), 1);
  EXPECT_GT(crew->getATK(), 0);  // the dock may still show him
}

TEST(Trip, MovesTileByTile) {
  TravelRecord trip;
  EXPECT_EQ(trip.tileAt(0, {9, 9}), (Tile{9, 9}));
  // The path runs from the goal back to the start, so a trip begins at the last entry and ends at
  // the first.
  trip.path = {{0, 0}, {1, 1}, {2, 2}};
  trip.time = 10000;
  trip.speed = 500;
  trip.move = true;
  std::pair<int, Tile> cases[] = {
      {9000, {2, 2}}, {10400, {2, 2}}, {10500, {1, 1}}, {11000, {0, 0}}, {99999, {0, 0}}};
  for (auto& [time, tile] : cases) EXPECT_EQ(trip.tileAt(time, {}), tile) << time;
  // A speed of 0 has to be caught before it is used as a divisor.
  trip.speed = 0;
  EXPECT_EQ(trip.tileAt(10000, {}), Tile{});
}

TEST(Tables, RankingsAndSpawns) {
  DataRanking ranking;
  ranking.setData(Json::parse(
      R"({"my_rank": {"rank": 12}, "rank": [{"nick_name": "A", "score": 5}, 7, {"nick_name": "B"}]})"));
  ranking.setAvatar(Json::parse(R"([{"user_id": "u"}, {"user_id": "v", "avatar": {"p": 4}}])"));
  EXPECT_EQ(ranking.myRank.rank, 12);
  // The stray 7 among the rows is skipped. An avatar entry without data still gets its place, so
  // the two lists keep their order.
  ASSERT_EQ(ranking.rows.size(), 2u);
  EXPECT_EQ(ranking.rows[1].nickName, "B");
  DataRanking other;
  other.setData(Json::parse(R"({"all": [{"nick_name": "C"}]})"));
  EXPECT_EQ(other.rows.size(), 1u);
  ASSERT_EQ(ranking.avatars.size(), 2u);
  EXPECT_EQ(ranking.avatars[1].pole, 4);

  Json entry = Json::parse(R"({"l": 3, "d": 7, "nf": ["A", "B"]})");
  SpawnMapData spawn(entry);
  spawn.setData(entry);
  // The constructor has already read the entry and setData appends to the names, so resetData must
  // come first when data is replaced.
  EXPECT_EQ(spawn.normal.size(), 4u);
  spawn.resetData();
  spawn.setData(entry);
  EXPECT_EQ(spawn.normal, (std::vector<std::string>{"A", "B"}));
  EXPECT_EQ(spawn.level, 3);
}

}  // namespace
}  // namespace game
