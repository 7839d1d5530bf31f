/*
 * Checks how a login fills the player's records and how those records answer afterwards. The
 * server's reply and the copies kept on the device meet in Ledger, which chooses one of them for
 * each section, and UserData takes the chosen JSON and fills gaps with defaults. Ledger's keep
 * writes the records back as copies, so a test can change a copy's text, log in again and see
 * which side won. UserData is one shared object, so within a test later calls build on what
 * earlier ones left. The first test compares the server's tables with the game's own lists, texts
 * and pictures.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "engine/Sprite.h"
#include "game/core/Texts.h"
#include "game/data/DataAchieve.h"
#include "game/data/Goods.h"
#include "game/sync/Ledger.h"
#include "tests/player/Device.h"

namespace game {
namespace {

// The sections that are kept on the device. The position in this list also pairs the texts from
// before and after a restart.
constexpr GAMEDATA kCopies[] = {DB_PLAYER,   DB_ACHIEVEMENT, DB_PET,  DB_TREASURE,  DB_MEDAL,
                                DB_BUILDING, DB_GUILD,       DB_BOWL, DB_WORLDBOSS, DB_DAILYREWARD};

// Gives the texts in the order of kCopies, so two results can be compared index by index.
std::vector<std::string> copies() {
  std::vector<std::string> texts;
  for (GAMEDATA key : kCopies) texts.push_back(GameData::LoadGameData(key));
  return texts;
}

// The text of a JSON object with one member more, or another value for it.
std::string with(const std::string& object, std::string_view name, const std::string& value) {
  // Copies every member but the named one and adds the new value at the end. An empty value adds
  // nothing, which removes the member: from {"a":1,"b":2}, name a with value 3 gives
  // {"b":2,"a":3}, and with an empty value {"b":2}.
  JsonWriter json;
  json.beginObject();
  Json::parse(object).each([&](std::string_view key, const Json& old) {
    if (key != name) json.add(key, old);
  });
  if (!value.empty()) json.add(name, Json::parse(value));
  return json.endObject().take();
}

// Else it would be sold to nobody or without a name and picture, or caught and never counted.
TEST(Login, TheGameKnowsWhatTheServersTablesSpeakOf) {
  constexpr float kUnseen = 5;  // points
  const Json reply = Json::parse(Device::loginReply());
  // Without this an empty table would pass, because the loop below would have nothing to check.
  ASSERT_GT(reply["dnshop"].size(), 0u);
  reply["dnshop"].each([](std::string_view name, const Json&) {
    EXPECT_TRUE(findGoods(name)) << name << " is in server/tables/shop.txt, but not in game/data/Goods.cpp";
  });
  ASSERT_GT(reply["dachievement"].size(), 0u);
  reply["dachievement"].each([](std::string_view name, const Json&) {
    // A goal may stand on any of four pages, and one page that counts it is enough.
    const auto counts = [name](AchieveKind kind) {
      return std::ranges::count(DataAchieve::names(kind), name) > 0;
    };
    EXPECT_TRUE(counts(kPageFish) || counts(kPageAchieve) || counts(kPageQuest) || counts(kPageStory))
        << name << " is in server/tables/goals.txt, but not in game/data/DataAchieve.cpp";
  });

  Device device;
  device.login(reply);
  // Held until the end of the test, because the loop below looks for its frames in these sheets.
  const HeldSheets sheets({"UI/SNGBuildings0.plist", "UI/SNGBuildings1.plist"});
  std::set<std::string> pictures;
  ASSERT_GT(reply["dbuild"].size(), 0u);
  reply["dbuild"].each([&](std::string_view name, const Json&) {
    const ObjBuild* building = player()->dataBuild.getBuildPage(name);
    EXPECT_TRUE(building) << name << " is in server/tables/castle.txt, but not in game/player/DataBuild.cpp";
    // Leaves only this building, so the rest of the table is still checked and one run names
    // everything that is missing.
    if (!building) return;
    const std::string key = "B_" + building->name, picture = building->getBuildFile();
    // A text that doesn't exist comes back as its own key, so being equal to the key means there
    // is no name.
    EXPECT_NE(text(key), key) << name << " has no name in assets/locale/XX/strings.json";
    // insert reports false when the picture is in the set already, that is, when an earlier
    // building has it.
    EXPECT_TRUE(pictures.insert(picture).second)
        << name << " has the picture of another building in server/tables/castle.txt: " << picture;
    const FramePtr frame = Sheets::frame(picture);
    EXPECT_TRUE(frame) << name << " has no picture " << picture
                       << ": add its line to art/kit/SNGBuildings.sheet and run art/build";
    if (!frame) return;
    EXPECT_NEAR(building->height, frame->size.height, kUnseen)
        << name << " hasn't its picture's height in server/tables/castle.txt, where its name hangs";
  });
}

TEST(Login, FillsEveryRecordAndComesOutOfTheCopiesTheSame) {
  Device device;
  Json reply = Json::parse(Device::loginReply());
  // The default of -1 makes a reply without a code fail here, and not later at some record.
  ASSERT_EQ(reply.integer("code", -1), 0);
  device.login(reply);

  UserData* user = UserData::getInstance();
  EXPECT_EQ(user->getNickName(), "Mina");
  EXPECT_EQ(user->getLevel(), 200);
  EXPECT_EQ(user->getGold(), 9'000'000'000'000);
  EXPECT_EQ(user->getNowEquipPole(), 21);
  EXPECT_EQ(user->getItem("Chat"), 3);
  EXPECT_EQ(user->dataPlayer.trip.path.size(), 4u);
  EXPECT_EQ(user->dataMap.maps.size(), 18u);
  EXPECT_EQ(user->getLastedMapNumber(), 17);
  EXPECT_EQ(MapManager::getInstance()->getMapCloud(4).size(), 100u);
  // Compared with the list of names and not with a number, so a new building needs no change here.
  EXPECT_EQ(user->dataBuild.buildings.size(), DataBuild::names().size());
  EXPECT_EQ(user->dataBuild.cloud, 31);
  EXPECT_EQ(user->bowls.size(), 4u);
  EXPECT_EQ(user->getWBHp(), 5000);
  EXPECT_EQ(user->dailyRecord->BGold, 60);
  EXPECT_EQ(user->dataGuild.getNowCrewNumber(), 20);
  EXPECT_EQ(user->dataGuild.getGLevel(), 31);
  // Reads each list against its names, and then each record, so a section that was only partly
  // filled is noticed.
  for (TrePetSaveKind kind : {kSavePets, kSaveTreasures, kSaveMedals}) {
    EXPECT_EQ(user->dataTrePet.list(kind).size(), DataTrePet::names(kind).size());
    for (const ObjTrePet& record : user->dataTrePet.list(kind)) {
      EXPECT_TRUE(record.isLevelMax() && record.Cnt == 5 && !record.getNowOption().empty()) << record.name;
    }
  }
  for (AchieveKind kind : {kPageFish, kPageAchieve, kPageQuest, kPageStory}) {
    auto& page = achievements()->dataAchieve.page(kind);
    EXPECT_EQ(page.size(), DataAchieve::names(kind).size());
    for (const ObjAchieve& record : page)
      EXPECT_TRUE(record.Reward > 0 && record.Reward == record.Max[0]) << record.name;
  }
  for (const auto& list : user->dataEquip.lists) {
    for (const ObjEquip& item : list) EXPECT_FALSE(readEffects(item.option).empty()) << item.name;
  }

  // Writes the filled records as copies. They have to be read before the restart, since they are
  // the measure for the second round.
  ledger()->keep();
  std::vector<std::string> before = copies();
  device.restart();
  // Newer than the server's sections, they fill the records.
  for (GAMEDATA key : kCopies)
    GameData::SaveGameData(key, with(GameData::LoadGameData(key), "times", "9000000000"));
  // The same reply again, but now the copies have the higher stamp, so this round tests reading
  // what keep has written.
  device.login(reply);
  ledger()->keep();
  std::vector<std::string> after = copies();
  // The stamp is left out of the comparison, because the test itself has changed it in between.
  const auto record = [](const std::string& copy) { return with(copy, "times", ""); };
  for (size_t i = 0; i < before.size(); ++i) EXPECT_EQ(record(before[i]), record(after[i])) << kCopies[i];
}

// The copy holds 5 gold and the server's section 1, so the gold after a login tells which of the
// two was taken.
TEST(Login, OfflineProgressWinsOnlyWhenNewerOursAndComplete) {
  Device device;
  std::string server = R"({"times": 100, "gold": 1})";
  device.login(Json::parse(R"({"player": )" + server + "}"));
  UserData* user = UserData::getInstance();
  user->setGold(5);
  // The copy gets its stamp, its user_id and its full set of members here; the rows below each
  // spoil one of these or change the server's side.
  ledger()->keep();
  std::string copy = GameData::LoadGameData(DB_PLAYER);

  // The copy wins against a server stamp of 100 and loses against 101. A stamp that is missing or
  // 0 on the server's side makes the copy lose too. A missing nick_name is forgiven, a missing vip
  // is not.
  struct {
    const char* what;
    std::string copy, server;
    bool wins;
  } cases[] = {
      {"newer", copy, server, true},
      {"no name", with(copy, "nick_name", ""), server, true},
      {"as old", copy, with(server, "times", "101"), false},
      {"server without a stamp", copy, with(server, "times", ""), false},
      {"server with stamp 0", copy, with(server, "times", "0"), false},
      {"another account's", with(copy, "user_id", "\"dev-2\""), server, false},
      {"nobody's", with(copy, "user_id", ""), server, false},
      {"incomplete", with(copy, "vip", ""), server, false},
      {"cut", copy.substr(0, copy.size() / 2), server, false},
      {"no server section", copy, "null", false},
  };
  for (auto& c : cases) {
    // Saved anew for each row, so a row doesn't depend on what the login before it did with the
    // copy.
    GameData::SaveGameData(DB_PLAYER, c.copy);
    device.login(Json::parse(R"({"player": )" + c.server + "}"));
    // 5 is the copy's gold and 1 the server's. Without a server section neither is taken, and the
    // gold is 0.
    int64_t expected = c.wins ? 5 : c.server == "null" ? 0 : 1;
    EXPECT_EQ(UserData::getInstance()->getGold(), expected) << c.what;
  }

  // This is the copy that won in the first row; only the test mode makes it lose now.
  GameData::SaveGameData(DB_PLAYER, copy);
  GameData::SaveGameData(DB_TESTMODE, true);
  device.login(Json::parse(R"({"player": )" + server + "}"));
  EXPECT_EQ(user->getGold(), 1) << "the test server's players have no copies";
  // In test mode keep leaves no player copy behind, so the key answers with its default again.
  ledger()->keep();
  EXPECT_EQ(GameData::LoadGameData(DB_PLAYER), "0");
}

TEST(Login, AchievementCopiesOfOlderGamesCount) {
  Device device;
  device.login(Json());
  ledger()->keep();
  GameData::SaveGameData(DB_PLAYER, with(GameData::LoadGameData(DB_PLAYER), "times", "200"));
  // Stamp 200 against the server's 100, so age can't be the reason when a copy is refused.
  const std::string copy = with(GameData::LoadGameData(DB_ACHIEVEMENT), "times", "200");
  const Json reply = Json::parse(R"({"player": {"times": 100}, "achievement": {"times": 100}})");
  // Takes one member out of the copy and asks Ledger directly whether it would still use it,
  // without logging in.
  auto counts = [&](const char* lacks) {
    GameData::SaveGameData(DB_ACHIEVEMENT, with(copy, lacks, ""));
    return Ledger::newest(reply)[Ledger::Achievements].fromDevice;
  };
  // A copy may lack Normal_0, but Normal_17 has to be there.
  EXPECT_TRUE(counts("Normal_0"));
  EXPECT_FALSE(counts("Normal_17"));
}

TEST(Login, FillsInWhatTheServerLeavesOut) {
  Device device;
  UserData* user = UserData::getInstance();
  // The second argument tells whether the data is the device's own. Server data is filled up to
  // five counts, local data is taken as it stands.
  auto items = [&](const char* counts, bool local) {
    user->setUserData(Json::parse(std::string(R"({"itemcount": )") + counts + "}"), local);
    return user->dataPlayer.itemcount;
  };
  using List = std::vector<int>;
  // The defaults are 10, 10, 30, 0, 0, and what was sent replaces them from the front. A number
  // may also come as text, as "3" in the next line.
  EXPECT_EQ(items("[5]", false), (List{5, 10, 30, 0, 0}));
  EXPECT_EQ(items(R"(["3", 4])", false), (List{3, 4, 30, 0, 0}));
  EXPECT_EQ(items("[]", false), (List{10, 10, 30, 0, 0}));
  EXPECT_EQ(items("[5]", true), (List{5}));
  // Null empties the list and doesn't keep the {5} of the line before. Reading a count from it
  // gives 0, and adding one makes room for it.
  EXPECT_EQ(items("null", false), List{});
  EXPECT_EQ(user->getItem("ship"), 0);
  user->addItem("Ship", 2);
  EXPECT_EQ(user->getItem("ship"), 2);

  // Each member here is wrong in its own way: no hair is worn, two poles are, the level is too
  // high, and the path has two x but one y.
  user->setUserData(
      Json::parse(R"({"hair": [1, 1], "pole": [0, 2, 1, 2], "gmedal": 7, "move": 1, "level": 250,
                                    "pathx": [1, 2], "pathy": [3]})"),
      false);
  EXPECT_EQ(user->equip(kEquipHair).size(), 36u);
  // With nothing marked as worn, the first hair is put on.
  EXPECT_EQ(user->getNowEquipHead(), 0);
  EXPECT_EQ(user->equip(kEquipHair)[0], kEquipWorn);
  EXPECT_EQ(user->equip(kEquipPole)[1], kEquipWorn);
  // Both marks stay in the list, and the first of them, number 1, counts as the pole in hand.
  EXPECT_EQ(user->equip(kEquipPole)[3], kEquipWorn);
  EXPECT_EQ(user->getNowEquipPole(), 1);
  EXPECT_EQ(user->equip(kEquipWing).size(), 15u);
  EXPECT_FALSE(user->getTileIsMove());
  EXPECT_EQ(user->getLevel(), 200);
  // The path ends with the shorter list, so (1, 3) is the one tile left.
  EXPECT_EQ(user->dataPlayer.trip.path, (std::vector<Tile>{{1, 3}}));
  // A member that isn't sent keeps its value, so the 7 is still there. The maps get their
  // defaults: the first is open with 0, the second is at -100.
  user->setUserData(Json(), false);
  EXPECT_EQ(user->getGMedal(), 7);
  EXPECT_EQ(user->dataMap.getMapPage(1)->map_clear, 0);
  EXPECT_EQ(user->dataMap.getMapPage(2)->map_clear, -100);
}

TEST(Hearts, MoreAndFasterWithWhatWasBought) {
  Device device;
  GameData::SaveGameData(DB_DOWN_SHOP, R"({"h_forever": {}, "h_count": {}, "h_cooltime": {}})");
  // Gives the player one h_forever and the given numbers of the other two. A spend of 0 stands for
  // someone who never paid.
  auto buy = [](int count, int cooltime, int spend) {
    UserData::getInstance()->setUserData(
        Json::parse(format(R"({"spend": %d, "shopinfo": {"h_forever": {"c": 1}, "h_count": {"c": %d},
                               "h_cooltime": {"c": %d}}})",
                           spend, count, cooltime)),
        false);
  };
  buy(2, 3, 1);
  EXPECT_EQ(UserData::getInstance()->HEART_MAX(), 19);
  EXPECT_EQ(UserData::getInstance()->HEART_DURATION(), 600);
  // Without h_count and spend the maximum falls from 19 to 12. Forty cooltimes would use up the
  // whole wait, but it stops at 60.
  buy(0, 40, 0);
  EXPECT_EQ(UserData::getInstance()->HEART_MAX(), 12);
  EXPECT_EQ(UserData::getInstance()->HEART_DURATION(), 60);
}

TEST(Bowls, KeepTheirNumbersAndTheirFish) {
  Device device;
  UserData* user = UserData::getInstance();
  // bowl2 and bowl4 are left out, and the time lists are too short or hold a 0.
  user->setBowlData(Json::parse(R"({"bowl1": {"level": 2, "fish": ["Rare_1", "Rare_1"], "time": [5]},
                                    "bowl3": {"level": 1, "fish": ["Rare_1"], "time": [0]}})"));
  ASSERT_EQ(user->bowls.size(), 4u);
  // A fish without a time, or with time 0, counts from now. bowls[1] is the missing bowl2 at level
  // 0, so bowl3 keeps its place.
  EXPECT_EQ(user->bowls[0].time, (std::vector<int64_t>{5, Device::kNow}));
  EXPECT_EQ(user->bowls[1].level, 0);
  EXPECT_EQ(user->bowls[2].time, (std::vector<int64_t>{Device::kNow}));
  EXPECT_EQ(user->countFishAllBowl("Rare_1"), 3);
  user->addFishInBowl("Boss_2", 2);
  // There is no bowl 9, so this fish is dropped and the count below stays at 1.
  user->addFishInBowl("Boss_2", 9);
  EXPECT_EQ(user->countFishAllBowl("Boss_2"), 1);

  EXPECT_EQ(user->getMaxGoldInBowl(1, 0), 10000);
  EXPECT_EQ(user->getMaxGoldInBowl(7, 12), 250000);
  EXPECT_EQ(user->getMaxSizeInBowl(4, 10), 20);
  EXPECT_EQ(user->getFishProduct("Boss_3", 3), 32);
  EXPECT_EQ(user->getFishProduct("Special_Octopus", 0), 6);
  EXPECT_EQ(user->getFishProduct("Boot", 3), 0);
  EXPECT_FLOAT_EQ(user->getFishProductMin("Normal_1", 1), 0.8f);
}

TEST(WorldBoss, GrowsWithItsLevel) {
  Device device;
  UserData* user = UserData::getInstance();
  user->setWorldBoss(Json());
  EXPECT_EQ(user->getWBHp(), 1'000'000);
  // A negative hp means full health for the level, which at level 3 is 1,800,000. setWBHp treats
  // -1 the same way.
  user->setWorldBoss(Json::parse(R"({"level": 3, "hp": -1, "index": 7})"));
  EXPECT_EQ(user->getWBHp(), 1'800'000);
  EXPECT_EQ(user->getWBIndex(), 7);
  user->setWBHp(250);
  EXPECT_EQ(user->getWBHp(), 250);
  user->setWBHp(-1);
  EXPECT_EQ(user->getWBHp(), 1'800'000);
  // More than a 32-bit int can hold, which ends at 2,147,483,647, so health has to stay 64 bits
  // wide on its whole way.
  EXPECT_EQ(user->getWBMaxHp(105), 2'164'200'000);
  EXPECT_EQ(user->getWBAtk(1), 500);
  EXPECT_EQ(user->getWBClearReward("dstone", 20), 20);
  EXPECT_EQ(user->getWBClearReward("gold", 1), 10000);
  EXPECT_EQ(user->getWBClearReward("dia", 2), 25);
  // The reward's name has to match in upper and lower case; an unknown one gives 0.
  EXPECT_EQ(user->getWBClearReward("Gold", 1), 0);
}

TEST(DailyRecord, CountsOnlyTimeInTheGame) {
  Device device;
  UserData* user = UserData::getInstance();
  user->addBuff("gold", 1);  // before the first login there is nothing to add to
  user->setDailyReward(Json());
  EXPECT_EQ(user->dailyRecord->DLastTime, 0);
  // The stored time of 1 is replaced by now, so the time she was away isn't taken for time played.
  user->setDailyReward(Json::parse(R"({"DLastTime": 1, "BGold": 100})"));
  EXPECT_EQ(user->dailyRecord->DLastTime, Device::kNow);
  user->addBuff("gold", 2);
  // Does nothing, because of the capital letter. The gold buff is 100 and two hours of 3600
  // seconds, 7300.
  user->addBuff("Gold", 2);
  EXPECT_EQ(user->dailyRecord->BGold, 7300);
  device.clock.advance(500);
  user->resetGameTime();
  EXPECT_EQ(user->dailyRecord->DLastTime, Device::kNow + 500);
}

}  // namespace
}  // namespace game
