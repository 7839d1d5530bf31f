// What travels to the server, and what its answers lead to.
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/sync/Parcels.h"
#include "tests/sync/SignedIn.h"

namespace game {
namespace {

// Adds nothing to SignedIn; it gives the tests of the outgoing texts a group of their own.
class SyncSaves : public SignedIn {};

// `H8` and `H12` are the members that all requests share, without and with the play time.
std::string filledIn(std::string expected) {
  // Turns a short pattern into the exact text of a request. The day's values follow from
  // makeKnownPlayer, whose DLastTime lies 50 seconds back: DPlayTime grows from 10 to 60, BGold
  // falls from 90 to 40, and BMove falls from 20 to 0 because it doesn't go below that. NOW is
  // replaced last and also inside longer words, so "CLNOW" becomes CL followed by the time.
  NativeManager* phone = NativeManager::getInstance();
  std::string id = phone->getUserId(), now = std::to_string(UtilManager::getServerNowTime());
  std::string common = R"("user_id":")" + id + R"(","times":)" + now + R"(,"device_id":")" + phone->DeviceId +
                       R"(","os_type":"android","new_os_type":"android","locale":")" + phone->getLocale() +
                       R"(","app_version":10000,"sso_key":")" + GameData::LoadGameData(DB_SSO_KEY) + R"(")";
  std::string day = R"(,"DPlayTime":60,"DLastTime":)" + now + R"(,"BGold":40,"BMove":0)";
  expected = UtilManager::replaceAll(expected, "H12", common + day);
  return UtilManager::replaceAll(UtilManager::replaceAll(expected, "H8", common), "NOW", now);
}

// Gives nearly every field a value of its own, so that a member sent under the wrong name shows up
// in the text. Lists are cut to one or two entries to keep the expected texts short. filledIn and
// the cases below repeat these numbers, so a change here has to be made there as well.
void makeKnownPlayer(UserData* player) {
  int64_t now = UtilManager::getServerNowTime();
  player->dailyRecord = {
      .MDate = 5, .MCount = 3, .DCount = 2, .DLastTime = now - 50, .DPlayTime = 10, .BGold = 90, .BMove = 20};
  DataPlayer& base = player->dataPlayer;
  // Above what is sent: the request carries 200.
  base.level = 250;
  base.gold = 1;
  base.mileage = 2;
  base.tovel = 3;
  base.dark = 4;
  base.gmedal = 5;
  base.dia = 6;
  base.heart = 7;
  base.heart_timer = 8;
  base.ad_timer = 9;
  base.ad_count = 10;
  base.spend = 11;
  base.vip = 12;
  base.itemcount = {1, 2, 3, 4, 5};
  // The third entry is the number of the kind, which tells the lists apart in the text. It also
  // shows that they don't go out in numeric order: ship with 5 comes before bait with 4.
  for (int kind = 0; kind < kEquipKinds; ++kind) base.equip[kind] = {kEquipOwned, kEquipWorn, kind};
  base.trip = {.time = 1000, .totaltime = 2000, .speed = 500, .move = true, .path = {{3, 4}, {3, 5}}};
  base.map = 1;
  player->dataMap.MapDate = 77;
  player->dataMap.maps.resize(1);
  player->dataMap.maps[0] = {.name = "Map1",
                             .index = 1,
                             .map_clear = 40,
                             .map_treasure = 5,
                             .spot = 6,
                             .map_boss = "3:7",
                             .cloud = "1,2",
                             .map_pos = {12, -3}};
  // The second bowl is empty on purpose: a save of all bowls still has to carry it, with empty
  // lists and zeros.
  player->bowls = {{.fish = {"Rare_1"}, .time = {99}, .savegold = 1500, .level = 1}, {}};
  player->dataTrePet.pets.resize(2);
  player->dataTrePet.pets[0].Lv = 2;
  player->dataTrePet.pets[0].Cnt = 30;
  player->dataTrePet.treasures.resize(1);
  player->dataTrePet.medals.resize(2);
  player->dataShopInfo.products.resize(1);
  player->dataShopInfo.products[0].count = 1;
  player->dataShopInfo.products[0].lastTime = 55;
  player->dataBuild.buildings.resize(2);
  player->dataBuild.buildings[0].level = 1;
  // One copy in each state. They go out as parallel lists, in which the first two have 0 for place
  // and time: Set [0,1,2], IX [0,0,12], IY [0,0,7].
  player->dataBuild.buildings[0].copies = {{}, {kCopyInStock}, {kCopyInstalled, {12, 7}, 1500000000}};
  player->dataBuild.buildings[1].copies.clear();
  player->dataBuild.cloud = 3;
  player->dataBuild.trip = {.time = 10, .totaltime = 20, .move = false, .path = {{1, 2}}};
  player->dataWorldBoss = {.level = 2, .hp = 900};
  DataGuild& guild = player->dataGuild;
  guild.made = true;
  guild.name = "Anglers";
  guild.emblem = 4;
  // The level isn't set anywhere here; the 7 in the expected text is worked out from this score.
  guild.fameScore = 8000;
  guild.date = "2023-11-15";
  for (int type = 0; type < 4; ++type) guild.insertGSkill(type, type);
  auto crew = [](std::string name) {
    auto made = std::make_shared<DataCrew>();
    made->grade = kCrewRare;
    made->level = 9;
    made->name = name;
    return made;
  };
  guild.members = {crew("Bo")};
  guild.recruits = {crew("")};
}

// Exact texts: the server, and those who read its records, rely on the order of the members, too.
TEST_F(SyncSaves, CarryTheirMembersInOrder) {
  constexpr const char* kGuildHead =
      R"("make":true,"name":"Anglers","emblem":4,"level":7,"score":8000,"date":"2023-11-15","skill":[0,1,2,3])";
  constexpr const char* kCrew =
      R"("score":0,"hired":false,"gender":1,"hair":1,"body":1,"wing":1,"pole":1,"vehicle":1}])";
  const std::string members = std::string(R"("members":[{"grade":2,"level":9,"name":"Bo",)") + kCrew;
  const std::string recruits = std::string(R"("recruits":[{"grade":2,"level":9,"name":"",)") + kCrew;
  const std::string guild = R"({"request_type":"SAVE_GUILD_DATA",H12,)";

  struct Case {
    std::function<void(DataManager*)> call;
    std::string body;
  };
  const Case cases[] = {
      {[](DataManager* d) { d->requestSaveUserData(); },
       R"({"request_type":"SAVE_USER_DATA","setplayer":true,H8,"level":200,"gold":1,"mileage":2,"tovel":3,)"
       R"("dark":4,"gmedal":5,"dia":6,"heart":7,"heart_timer":8,"ad_timer":9,"ad_count":10,"spend":11,)"
       R"("itemcount":[1,2,3,4,5],"vip":12})"},
      {[](DataManager* d) { d->requestSaveEquipData("costume", false); },
       R"({"request_type":"SAVE_EQUIP_DATA","setplayer":true,H8,"costume":[1,2,1]})"},
      {[](DataManager* d) { d->requestSaveEquipData("Costume", false); },
       R"({"request_type":"SAVE_EQUIP_DATA","setplayer":true,H8})"},
      {[](DataManager* d) { d->requestSaveEquipData("", true); },
       R"({"request_type":"SAVE_EQUIP_DATA","setplayer":true,H8,"hair":[1,2,0],"costume":[1,2,1],)"
       R"("pole":[1,2,2],"vehicle":[1,2,3],"ship":[1,2,5],"bait":[1,2,4],"wing":[1,2,6]})"},
      {[](DataManager* d) { d->requestSaveTileData(); },
       R"({"request_type":"SAVE_TILE_DATA","setplayer":true,H8,"time":1000,"totaltime":2000,"move":true,)"
       R"("speed":500,"map":1,"lastedmap":1,"mapinfo":{"MapDate":77,"Map1":{"map_clear":40,)"
       R"("map_treasure":5,"spot":6,"map_boss":"3:7","cloud":"1,2","map_pos":{"x":12,"y":-3}}},)"
       R"("pathx":[3,3],"pathy":[4,5]})"},
      {[](DataManager* d) { d->requestSaveCastleTileData(); },
       R"({"request_type":"SAVE_BUILD_DATA",H12,"Tiled":{"cloud":3,"time":10,"totaltime":20,)"
       R"("move":false,"pathx":[1],"pathy":[2]}})"},
      {[](DataManager* d) { d->requestSaveWorldBoss(); },
       R"({"request_type":"SAVE_WORLDBOSS","level":2,"hp":900,"paid":0,H12})"},
      {[](DataManager* d) { send(d, d->requestSaveUserNickGender("Mina", 2, [] {})); },
       R"({"request_type":"SAVE_NICK_GENDER","setplayer":true,H12,"nick_name":"Mina","gender":2})"},
      {[](DataManager* d) { d->requestSaveBowlData(1, false); },
       R"({"request_type":"SAVE_BOWL_DATA",H12,"bowl1":{"fish":["Rare_1"],"time":[99],"savegold":1500,)"
       R"("level":1}})"},
      {[](DataManager* d) { d->requestSaveBowlData(0, true); },
       R"({"request_type":"SAVE_BOWL_DATA",H12,"bowl1":{"fish":["Rare_1"],"time":[99],"savegold":1500,)"
       R"("level":1},"bowl2":{"fish":[],"time":[],"savegold":0,"level":0}})"},
      {[](DataManager* d) {
         // The first of the two pets that are left, hence Lv 2 and Cnt 30; the other one must not
         // travel along.
         d->requestSavePetTreasureData(player()->dataTrePet.getPetPage("LoveDragon"), kSavePets);
       },
       R"({"request_type":"SAVE_PET_DATA",H8,"LoveDragon":{"Lv":2,"Cnt":30}})"},
      {[](DataManager* d) { d->requestSavePetTreasureAllData(kSaveTreasures); },
       R"({"request_type":"SAVE_TREASURE_DATA",H8,"Legend_1":{"Lv":0,"Cnt":0}})"},
      {[](DataManager* d) { d->requestSavePetTreasureAllData(kSaveMedals); },
       R"({"request_type":"SAVE_MEDAL_DATA",H8,"Adult":{"Lv":0,"Cnt":0},"Strongman":{"Lv":0,"Cnt":0}})"},
      {[](DataManager* d) { d->requestSaveShopData(); },
       R"({"request_type":"SAVE_SHOP_DATA","setplayer":true,H8,"shopinfo":{"p_navy":{"c":1,"d":55}}})"},
      {[](DataManager* d) { d->requestBuildEachData(player()->dataBuild.getBuildPage("Castle")); },
       R"({"request_type":"SAVE_BUILD_DATA",H12,"Castle":{"Lv":1,"Set":[0,1,2],"IX":[0,0,12],"IY":[0,0,7],)"
       R"("Time":[0,0,1500000000]}})"},
      {[](DataManager* d) { d->requestSaveGuildData(); }, guild + kGuildHead + "}"},
      {[](DataManager* d) { d->requestSaveGuildDataMembers(); }, guild + members + "}"},
      {[](DataManager* d) { d->requestSaveGuildDataRecuits(); }, guild + recruits + "}"},
      {[](DataManager* d) { d->requestSaveGuildDataAll(); },
       guild + kGuildHead + "," + members + "," + recruits + "}"},
      {[](DataManager* d) { d->requestSendMail("rbox", 10); },
       R"({"request_type":"SAVE_MAIL",H12,"event_id":"CLNOW","index":7,"type":"rbox","count":10,)"
       R"("limit":3650})"},
      {[](DataManager* d) { send(d, takeLetter({.id = "gift-1"}, [](bool) {})); },
       R"({"request_type":"DEL_MAIL",H12,"event_id":"gift-1"})"},
      {[](DataManager* d) { d->requestSaveAvatar(); },
       R"({H12,"request_type":"SAVE_AVATAR","avatar":{"g":2,"h":1,"b":1,"w":1,"p":1,"v":1}})"},
      {[](DataManager* d) { d->requestSaveRankScore(1, 500, RankScore::Best); },
       R"({H12,"request_type":"CHANGE_RANK_SCORE","type":1,"score":500})"},
      {[](DataManager* d) { d->requestSaveRankScore(6, 500, RankScore::Sum); },
       R"({H12,"request_type":"ADD_RANK_SCORE","type":6,"score":500})"},
      {[](DataManager* d) { d->requestSaveRankScore(10, 8000, RankScore::Latest); },
       R"({H12,"request_type":"ABS_CHANGE_RANK_SCORE","type":10,"score":8000})"},
      {[](DataManager* d) { d->requestCheckGiftPush(); }, R"({"request_type":"CHECK_GIFT_PUSH",H12})"},
      {[](DataManager* d) { d->requestBuyDailyGift(true, "GPA.1"); },
       R"({"request_type":"BUY_DAILYGIFT",H12,"type":"gold","receipt":"GPA.1"})"},
      {[](DataManager* d) { d->requestSaveGameTimeData(); },
       R"({"request_type":"SAVE_DAILYREWARD",H8,"MCount":3,"MDate":5,"DCount":2,"DLastTime":NOW,)"
       R"("DPlayTime":60,"BGold":40,"BMove":0})"},
      {[](DataManager* d) { d->requestNextDay(); }, R"({"request_type":"NEXT_DAY",H12})"},
      {[](DataManager*) {
         // Achievements are saved by their own manager, so the DataManager passed in isn't needed.
         achievements()->requestSaveAchieveData(achievements()->dataAchieve.getStoryPage("WB_Fail"));
       },
       R"({"request_type":"SAVE_ACHIEVE_DATA",H8,"WB_Fail":{"Count":0,"Reward":0}})"},
      {[](DataManager* d) { d->requestSaleLog(4.99f); },
       R"({"request_type":"SALES_LOG","os":"android","money":4.0})"},
      {[](DataManager* d) { d->requestSendLog("user_id=1,", "Reset"); },
       R"({"projectName":"BrontavelAnglers","projectVersion":"1.0.0","logVersion":"v1",)"
       R"("body":"user_id=1,","logType":"Reset"})"},
  };

  makeKnownPlayer(player());
  std::vector<std::string> expected;
  for (const Case& each : cases) {
    each.call(data());
    expected.push_back(filledIn(each.body));
  }
  // Nothing goes out for these.
  data()->requestSaveRankScore(1, 0, RankScore::Latest);
  // The comparison of sizes below covers this: if a score of 0 or the kind 3 were sent, there
  // would be more requests than expected texts.
  data()->requestSavePetTreasureAllData(static_cast<TrePetSaveKind>(3));

  // The variable hides the method of the same name from here on, hence the this.
  std::vector<Sent> sent = this->sent();
  // Stops the test on a mismatch, since the loop uses one index for both lists.
  ASSERT_EQ(sent.size(), expected.size());
  for (size_t i = 0; i < sent.size(); ++i) {
    // What they carry for each other comes last.
    const size_t also = sent[i].body.find(R"(,"also":)");
    // The part for other sections depends on what is still owed at that moment, so it is cut off
    // and the brace it took along is put back. This works only as long as "also" is the last
    // member.
    EXPECT_EQ(also == std::string::npos ? sent[i].body : sent[i].body.substr(0, also) + "}", expected[i]);
    EXPECT_EQ(sent[i].code, 0) << sent[i].type;
  }
}

// --- answers

class SyncReplies : public SignedIn {
 protected:
  // Stands in for the screen and collects the warnings and exit codes. Tests that set it to
  // nullptr play a moment in which no screen runs.
  Ptr<QuietHub> hub = make<QuietHub>();
};

// While the server is away everything is sent again, with what holds by then; a part comes as the whole.
TEST_F(SyncReplies, NothingIsLostWhileTheServerIsAway) {
  // Six failures stay just below the limit for a warning. The body is built anew for each attempt,
  // so the 6000 set after the first one arrives although nobody asked for a second save.
  serverAway("*", 6);
  player()->setGold(5000);
  data()->requestSaveUserData();
  step(0.5);
  player()->setGold(6000);
  settle();
  EXPECT_EQ(hub->warnings, 0);
  EXPECT_EQ(known()["player"].integer("gold"), 6000);

  sent();
  serverAway("*", 8);
  player()->equip(kEquipPole)[1] = kEquipOwned;
  // Not part of the save that follows, which names only the pole. It arrives all the same, because
  // the repeated request carries all equipment.
  player()->equip(kEquipHair)[2] = kEquipOwned;
  data()->requestSaveEquipData("pole", false);
  settle();
  // Eight failures give two warnings, for the seventh and the eighth. That also shows that the six
  // from before no longer count: a success sets the counter back.
  EXPECT_EQ(hub->warnings, 2) << "from the seventh failure on";
  EXPECT_EQ(data()->NetworkFailCount, 0);
  EXPECT_EQ(known()["player"]["hair"][2].asInt(), kEquipOwned);
  EXPECT_TRUE(hub->exits.empty());
}

TEST_F(SyncReplies, FatalCodesEndTheGameOnce) {
  // Three codes, three outcomes. -999 is reported for each refused request and leaves requests
  // running; -888 is passed over without an exit; -444 is reported once for two refusals, and
  // afterwards nothing is sent any more.
  serverRefuses("SAVE_USER_DATA", -999, 2);
  data()->requestSaveUserData();
  data()->requestSaveUserData();
  settle();
  EXPECT_EQ(hub->exits, (std::vector<int>{-999, -999})) << "the update is demanded each time";
  EXPECT_FALSE(data()->RequestStopFlag);

  hub->exits.clear();
  serverRefuses("*", -888);
  data()->requestSaveUserData();
  settle();
  EXPECT_TRUE(hub->exits.empty());

  step(1);  // stamps are whole seconds
  serverRefuses("*", -444, 2);
  player()->setGold(777);
  data()->requestSaveUserData();
  data()->requestSaveShopData();
  settle();
  EXPECT_EQ(hub->exits, std::vector<int>{-444});
  // Empties the list of what was sent, so the check below sees only the request made after the
  // end.
  sent();
  data()->requestSaveUserData();
  EXPECT_TRUE(sent().empty());

  // What the server never got is there at the next start.
  start();
  signIn();
  EXPECT_EQ(player()->getGold(), 777);
}

TEST_F(SyncReplies, WhatMustNotHappenTwiceIsNeverSentTwice) {
  // With true, the request reaches the server and only its answer is lost: the letter is there,
  // but the game can't know. Sending it again could deliver it twice, so the game ends with -333
  // instead.
  serverAway("SAVE_MAIL", 1, true);
  data()->requestSendMail("rbox", 1);
  settle();
  EXPECT_EQ(hub->exits, std::vector<int>{-333});
  EXPECT_EQ(known()["mail"].size(), 1u);

  // Cleared by hand after the exit, or the next request would not go out at all.
  data()->RequestStopFlag = false;
  serverAway("ADD_RANK_SCORE", 1, true);
  data()->requestSaveRankScore(6, 500, RankScore::Sum);
  settle();
  EXPECT_EQ(hub->exits, (std::vector<int>{-333, -333}));
  sent();
  data()->RequestStopFlag = false;
  // Time for a repetition to show itself. The flag is open again, so an empty list means that none
  // was queued, not that one was held back.
  step(3);
  EXPECT_TRUE(sent().empty());
}

// The player has paid for it.
TEST_F(SyncReplies, ANewLookIsSavedHoweverOftenItTakes) {
  // Unlike a letter, this request can be repeated without harm, since it writes the same name and
  // gender each time. Two attempts fail, yet the callback runs just once, after the third.
  serverAway("SAVE_NICK_GENDER", 2);
  int told = 0;
  send(data(), data()->requestSaveUserNickGender("Pip", 1, [&] { ++told; }));
  settle();
  EXPECT_EQ(told, 1);
  EXPECT_EQ(player()->getNickName(), "Pip");
  EXPECT_EQ(known()["player"].integer("gender"), 1);
}

// No hub, stage or fight runs during the login: the next one to run tells.
TEST_F(SyncReplies, ADamagedTableIsToldAsSoonAsAScreenCan) {
  hub = nullptr;
  GameData::SaveGameData(DB_DOWN_EQUIP, "{damaged");
  data()->userDataSetup(Json::parse("{}"));
  // The code is kept because nobody can show it yet. The step without a hub must not use it up;
  // the first step with one hands it over and stops the requests.
  EXPECT_EQ(data()->PendingExitCode, -1100);
  data()->RequestStopFlag = false;
  step(1);
  hub = make<QuietHub>();
  step(1);
  EXPECT_EQ(hub->exits, std::vector<int>{-1100});
  EXPECT_TRUE(data()->RequestStopFlag);
}

TEST_F(SyncReplies, SalesKeepTheirAmounts) {
  // The first sale fails and comes again after the second, hence 5, 9, 5. A save is built anew
  // from the player's data when it is repeated, but a sale has to keep the amount it was made
  // with, or the 9 would be counted twice and the 5 lost.
  serverAway("SALES_LOG", 1);
  data()->requestSaleLog(5);
  data()->requestSaleLog(9);
  std::vector<std::string> amounts;
  for (const Sent& one : sent()) amounts.push_back(Json::parse(one.body)["money"].dump());
  EXPECT_EQ(amounts, (std::vector<std::string>{"5.0", "9.0", "5.0"}));
}

}  // namespace
}  // namespace game
