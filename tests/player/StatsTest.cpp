/*
 * Checks the figures that StatsManager works out from level, equipment, pets, buildings, guild and
 * boosts. Each test with a player starts a fresh Device, stores the tables, fills the records and
 * only then asks for the figures through stats(). The expected numbers are written as sums, so
 * each source can be found again. Three players are tried: a new one, one with a few things and
 * one who owns everything.
 */
#include <gtest/gtest.h>

#include "tests/player/Device.h"

namespace game {
namespace {

// Gives all owned items of a kind the same effect.
std::string equipTable(std::initializer_list<std::pair<EquipKind, const char*>> effects) {
  JsonWriter json;
  json.beginObject();
  for (auto [kind, effect] : effects) {
    const EquipKindInfo& info = kEquipment[kind];
    json.key(info.table).beginObject();
    // Items are numbered from 1, and every slot of the kind gets an entry.
    for (int n = 1; n <= info.slots; ++n) {
      json.key(info.item + std::to_string(n)).beginObject().add("Op", effect).endObject();
    }
    json.endObject();
  }
  return json.endObject().take();
}

// The value is pasted as it stands, so texts must bring their own quotes: "1" three times gives
// [1,1,1].
std::string list(const char* value, int count) {
  std::string text = "[";
  for (int i = 0; i < count; ++i) text += (i ? "," : "") + std::string(value);
  return text + "]";
}

// The manager is shared, so its values are reset before use. Call this after the records are
// filled.
StatsManager* stats() {
  StatsManager::getInstance()->resetValue();
  return StatsManager::getInstance();
}

TEST(Stats, GrowWithTheLevel) {
  // Each level adds ten times the number of its group of ten: levels 2 to 10 add 10 each, 11 to 20
  // add 20, 21 to 30 add 30. So 240 at level 10 becomes 260 at 11, and 440 at 20 becomes 470 at
  // 21. The cases stand on both sides of such steps.
  std::pair<int, float> cases[] = {{1, 150},  {10, 240},  {11, 260},   {20, 440},
                                   {21, 470}, {50, 1640}, {100, 5640}, {200, 21140}};
  for (auto [level, base] : cases) EXPECT_EQ(StatsManager::baseByLevel(level), base) << level;
}

TEST(Stats, OfANewPlayer) {
  Device device;
  UserData* user = UserData::getInstance();
  user->setUserData(Json::parse(R"({"level": 1, "gender": 1})"), false);
  StatsManager* s = stats();
  EXPECT_EQ(s->getNowHpData(), 170);  // the dog: 150 + 20
  EXPECT_EQ(s->getNowAtkData(), 150);
  EXPECT_EQ(s->getNowRecoveryData(), 105);
  EXPECT_EQ(s->getNowLuckData(), 100);
  // The other gender moves the bonus from health and recovery to attack and luck. The same manager
  // must show it without another reset.
  user->setGender(2);
  EXPECT_EQ(s->getNowHpData(), 150);
  EXPECT_EQ(s->getNowAtkData(), 170);
  EXPECT_EQ(s->getNowRecoveryData(), 100);
  EXPECT_EQ(s->getNowLuckData(), 105);

  for (float percent : {s->getNowScoreData(), s->getNowGoldData(), s->getNowDiaData(), s->getNowComboBonus(),
                        s->getNowAquariumGold(), s->getSpeedPercent()}) {
    EXPECT_EQ(percent, 100);
  }
  // 1000 / 0.6666 = 1500.1, cut to a whole number.
  EXPECT_EQ(s->getMoveTime(), 1500);
  EXPECT_EQ(s->getRange(), 3);
  EXPECT_EQ(s->getNowGameTimeMax(), 15000);
  EXPECT_EQ(s->getNowBossTimeMax(), 9000);
  EXPECT_EQ(s->getNowItemNetCT(), 30);
  EXPECT_EQ(s->getNowBossDaysMaxCount(), 3);
  EXPECT_EQ(s->getNowAutoFishTime(), 3);
  EXPECT_EQ(s->getNowAutoFishMax(), 300);
  EXPECT_EQ(s->getNowAutoFishDuration(), 10);
  // A factor in spite of its name: 1 leaves the damage as it is.
  EXPECT_EQ(s->getKrakenDamagerPercent(), 1);
  EXPECT_FALSE(s->isEnableAddFishRegen() || s->isEnableActItemNet());
}

// A cat of level 10 with a pole, a pet of level 2, two mills and a young guild.
TEST(Stats, OfAPlayerHalfWay) {
  Device device;
  // A pet at level 2 has the second entry of Op alone, so neither atk:1 nor atk:99 may show up.
  // Monkey has level 0 and adds nothing.
  GameData::SaveGameData(DB_DOWN_PET, R"({"Slime": {"NCnt": [1, 1, 1], "NMoney": [1, 1, 1],
      "Op": ["atk:1", "atk:4|regen:100", "atk:99"]}, "Monkey": {"NCnt": [1], "NMoney": [1], "Op": ["atk:50"]}})");
  GameData::SaveGameData(DB_DOWN_BUILD, R"({"M_Windmill": {"Mx": 3, "t": 2, "Up": ["gold:1", "gold:2"],
      "Op": ["gph:300|hp:2|speed:5", "gph:900"]}, "Pond": {"Mx": 1, "Op": ["gph:10|atk:100"]}})");
  UserData* user = UserData::getInstance();
  // Both the 1 and the 2 mean that a pole is owned and counts; the 0 keeps Pole_3 and its 70 out.
  user->setUserData(Json::parse(R"({"level": 10, "gender": 2, "spend": 1, "pole": [1, 2, 0]})"), false);
  user->setEquipData(
      Json::parse(R"({"equip_pole": {"Pole_1": {"Op": "atk:5|hp:10"}, "Pole_2": {"Op": "all:5"},
                                     "Pole_3": {"Op": "all:70"}}, "equip_hair": {"Hair_1": {"Op": "gold:20"}}})"));
  user->setPetData(Json::parse(R"({"Slime": {"Lv": 2}, "Monkey": {"Lv": 0}})"));
  // In Set a 2 is a building that stands and a 1 is one in stock. Two mills count, the third and
  // the pond don't.
  user->setBuildData(
      Json::parse(R"({"M_Windmill": {"Lv": 1, "Set": [2, 2, 1]}, "Pond": {"Lv": 1, "Set": [1]}})"));
  // A guild skill gives 5 percent a level: the third one here raises attack by 15, the fourth
  // health by 5.
  user->setGuildData(Json::parse(R"({"make": true, "skill": [0, 0, 3, 1]})"));
  user->setDailyReward(Json::parse(R"({"BGold": 60, "BMove": 60})"));
  StatsManager* s = stats();
  // atk: 5 of the first pole and 4 of the pet; all: 5 of the second pole; guild: 3 x 5
  EXPECT_FLOAT_EQ(s->getNowAtkData(), (240 + 20) * (1 + (9 + 5 + 15) / 100.0f));
  // hp: 10 of the first pole, 2 x 2 of the mills; all 5; guild 5. 240 + 240 x 0.24 = 297.6
  EXPECT_EQ(s->getNowHpData(), 297);
  // 20 from the hair, 5 from the second pole's all, and 50 that go with spend. The running boost
  // doubles the whole sum, not just the base.
  EXPECT_EQ(s->getNowGoldData(), (100 + 20 + 5 + 50) * 2);
  EXPECT_EQ(s->getGoldPHData(), 300);  // two mills, 300 in 2 hours each
  EXPECT_EQ(s->getBuildHpData(), 4);
  EXPECT_EQ(s->getBuildAtkData(), 0);  // the pond is still in stock
  // 100 and 5 for each of the two mills.
  EXPECT_EQ(s->getSpeedPercent(), 110);
  EXPECT_EQ(s->getMoveTime(), 681);  // 1000 / (0.6666 x 1.1 x 2) = 681.9
  EXPECT_TRUE(s->isEnableAddFishRegen());

  // A boost ends by the clock, whoever looks and however often; only what counts play time writes it down.
  device.clock.setWall((Device::kNow + 59) * 1'000'000);
  EXPECT_EQ(s->getNowGoldData(), (100 + 20 + 5 + 50) * 2);
  // The boost of 60 seconds still holds at 59 and is over at exactly 60. The move time doubles
  // again, to 1000 / (0.6666 x 1.1) = 1363.8.
  device.clock.setWall((Device::kNow + 60) * 1'000'000);
  EXPECT_EQ(s->getNowGoldData(), 100 + 20 + 5 + 50);
  EXPECT_EQ(s->getMoveTime(), 1363);
  EXPECT_EQ(user->dailyRecord->BGold, 60);
  EXPECT_EQ(user->dailyRecord->DPlayTime, 0);
}

TEST(Stats, OfAPlayerWithEverything) {
  Device device;
  std::string steps21 = R"({"NCnt":)" + list("1", 21) + R"(,"NMoney":)" + list("1", 21);
  // Twenty entries of 99, then the closing bracket is taken off so that the entry for level 21 can
  // follow. A sum over all levels instead of the last one would be far too high.
  std::string last = R"(,"Op":)" + list("\"gold:99\"", 20);
  last.pop_back();
  GameData::SaveGameData(DB_DOWN_PET,
                         each(DataTrePet::names(kSavePets),
                              R"({"NCnt":[1,1],"NMoney":[1,1],"Op":["abshp:1","abshp:30|kraken_d:5"]})"));
  GameData::SaveGameData(DB_DOWN_TREASURE,
                         each(DataTrePet::names(kSaveTreasures),
                              R"({"NCnt":[1,1],"NMoney":[1,1],"Op":["all:9","all:1|af_regen:2"]})"));
  GameData::SaveGameData(DB_DOWN_MEDAL,
                         each(DataTrePet::names(kSaveMedals), steps21 + last + R"(,"gold:21"]})"));
  GameData::SaveGameData(DB_DOWN_BUILD, each(DataBuild::names(), R"({"Mx":2,"t":24,"Up":["gold:1"],
      "Op":["absatk:10|dph:12|aq_limit:0.5|all:1"]})"));

  JsonWriter player;
  player.beginObject().add("level", 200).add("gender", 1);
  for (const EquipKindInfo& info : kEquipment)
    writeInts(player, info.key, std::vector<int>(info.slots, kEquipOwned));
  UserData* user = UserData::getInstance();
  user->setUserData(Json::parse(player.endObject().take()), false);
  user->setEquipData(Json::parse(equipTable({{kEquipHair, "score:1"},         // 36
                                             {kEquipCostume, "hp:1"},         // 36
                                             {kEquipPole, "atk:2"},           // 44
                                             {kEquipVehicle, "speed:5"},      // 90
                                             {kEquipBait, "luck:1"},          // 20
                                             {kEquipShip, "addtime:0.5"},     // 10
                                             {kEquipWing, "recovery:2"}})));  // 30
  user->setPetData(Json::parse(each(DataTrePet::names(kSavePets), R"({"Lv":2})")));
  user->setTreasureData(Json::parse(each(DataTrePet::names(kSaveTreasures), R"({"Lv":2})")));
  user->setMedalData(Json::parse(each(DataTrePet::names(kSaveMedals), R"({"Lv":21})")));
  // A building kind added later gets no record here and leaves the sums alone. Pets, treasures and
  // medals are taken in full, so a new one of those changes the expected numbers.
  std::vector<std::string> castle = DataBuild::names();
  castle.resize(33);  // as many as the sums below count
  user->setBuildData(Json::parse(each(castle, R"({"Lv":1,"Set":[2,2]})")));
  user->setGuildData(Json::parse(R"({"make": true, "skill": [15, 15, 15, 15]})"));
  StatsManager* s = stats();

  // all: 53 of the treasures, 66 of the castle (33 kinds, two copies each)
  constexpr float kAllOfAll = 53 + 66;
  // 21140 + 20 for the dog + 4 pets x 30; 36 + 119 + 75 of the guild
  EXPECT_EQ(s->getNowHpData(), 70224);  // 21280 x 3.3
  // 21140 + 66 x 10 of the castle; 44 + 119 + 75
  EXPECT_FLOAT_EQ(s->getNowAtkData(), 21800 * 3.38f);
  EXPECT_EQ(s->getNowScoreData(), 100 + 36 + kAllOfAll);
  // Five medals at level 21 give 21 each.
  EXPECT_EQ(s->getNowGoldData(), 100 + 5 * 21 + kAllOfAll);
  EXPECT_EQ(s->getNowRecoveryData(), 105 + 30 + kAllOfAll);
  EXPECT_EQ(s->getNowLuckData(), 100 + 20 + kAllOfAll);
  // Only the 90 of the vehicles make the player faster; what raises all leaves speed alone.
  EXPECT_EQ(s->getMoveTime(), 789);  // 1000 / (0.6666 x 1.9) = 789.5
  // The ships' 20 x 0.5 = 10 add 1000 to the 15000 of a new player, and the same to the boss time
  // below.
  EXPECT_EQ(s->getNowGameTimeMax(), 16000);
  EXPECT_EQ(s->getNowBossTimeMax(), 10000);
  // Four pets with 5 percent each.
  EXPECT_FLOAT_EQ(s->getKrakenDamagerPercent(), 1.2f);
  // 66 buildings with 0.5 each.
  EXPECT_EQ(s->getNowAquariumLimit(), 33);
  EXPECT_EQ(user->getMaxSizeInBowl(1, 1), 38);
  EXPECT_EQ(s->getDiaPHData(), 33);           // 66 x 12 in 24 hours
  EXPECT_EQ(s->getNowAutoFishDuration(), 1);  // 106 percent faster is never no time at all
}

}  // namespace
}  // namespace game
