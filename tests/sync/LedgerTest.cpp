// What the player has earned is there at the next start, wherever this one was cut.
#include "game/core/ServerClock.h"
#include "game/sync/Ledger.h"
#include "tests/sync/SignedIn.h"

namespace game {
namespace {

class SyncLedger : public SignedIn {
 protected:
  static ObjTrePet* slime() { return player()->dataTrePet.getPetPage("Slime"); }
  static ObjAchieve* fish() { return achievements()->dataAchieve.getFishPage("Rare_1"); }
  static int64_t stampOf(GAMEDATA copy) { return Json::parse(GameData::LoadGameData(copy)).count("times"); }
};

// One record of every section, changed without a request of its own.
TEST_F(SyncLedger, KeepsWhatNobodyHasSaved) {
  const int64_t now = UtilManager::getServerNowTime();
  player()->setGold(777);
  player()->setAutoFishCount(12);
  fish()->Count = 36;
  slime()->Cnt = 9;
  player()->dataTrePet.treasures[0].Lv = 2;
  player()->dataTrePet.medals[0].Cnt = 3;
  player()->dataBuild.buildings[0].copies[0].state = kCopyInStock;
  player()->dataGuild.made = true;
  player()->dataGuild.name = "Anglers";
  player()->bowls[2] = {.fish = {"Rare_1"}, .time = {now}, .savegold = 50, .level = 1};
  player()->setWBLevel(4);
  player()->setWBHp(99);
  player()->dailyRecord->BGold = 3600;
  auto expectAll = [&](const char* when) {
    SCOPED_TRACE(when);
    EXPECT_EQ(player()->getGold(), 777);
    EXPECT_EQ(player()->getAutoFishCount(), 12);
    EXPECT_EQ(fish()->Count, 36);
    EXPECT_EQ(slime()->Cnt, 9);
    EXPECT_EQ(player()->dataTrePet.treasures[0].Lv, 2);
    EXPECT_EQ(player()->dataTrePet.medals[0].Cnt, 3);
    EXPECT_EQ(player()->dataBuild.buildings[0].copies[0].state, kCopyInStock);
    EXPECT_EQ(player()->dataGuild.name, "Anglers");
    EXPECT_EQ(player()->bowls[2].savegold, 50);
    EXPECT_EQ(player()->getWBLevel(), 4);
    EXPECT_EQ(player()->getWBHp(), 99);
    EXPECT_NEAR(player()->dailyRecord->BGold, 3600, 5);
  };
  kill();
  signIn();
  expectAll("from the device");

  // What only the device knew has been sent by now.
  settle();
  step(1.1);
  EXPECT_EQ(known()["bowl"]["bowl3"].integer("savegold"), 50);
  sent();
  kill();
  signIn();
  expectAll("from the server");
  EXPECT_EQ(sentTypes(), std::vector<std::string>{"GET_FIRST_CONNECT"}) << "nothing is owed";
}

// The price and the goods go out in two requests; one of them arrives.
TEST_F(SyncLedger, APurchaseIsThereWholeOrNotAtAll) {
  for (const char* lost : {"SAVE_USER_DATA", "SAVE_PET_DATA"}) {
    SCOPED_TRACE(lost);
    const int64_t dia = player()->getDia();
    const int pieces = slime()->Cnt;
    serverAway(lost, 9);
    data()->minusUserData(Purse::Dia, -10, true);
    slime()->Cnt += 5;
    data()->requestSavePetTreasureData(slime(), kSavePets);
    kill();
    signIn();
    EXPECT_EQ(player()->getDia(), dia - 10);
    EXPECT_EQ(slime()->Cnt, pieces + 5);
    settle();
    EXPECT_EQ(known()["player"].integer("dia"), dia - 10);
    EXPECT_EQ(known()["pet"]["Slime"].integer("Cnt"), pieces + 5);
  }
}

// What the server can't take of a gift, it refuses alone.
TEST_F(SyncLedger, AGiftIsKeptBesideARecordThatTheServerRefuses) {
  Ptr<QuietHub> hub = make<QuietHub>();
  player()->dataTrePet.treasures[0].name = "Legend_99";
  player()->noteGiven("letter gift-1");
  slime()->Cnt += 5;
  data()->addUserData(Purse::Gold, 500, true);
  data()->requestSavePetTreasureAllData(kSaveTreasures);
  data()->requestSavePetTreasureAllData(kSavePets);
  settle();
  takeWarnings();
  EXPECT_EQ(known()["player"]["given"].dump(), R"(["letter gift-1"])");
  EXPECT_EQ(known()["player"].count("gold"), player()->getGold());
  EXPECT_EQ(known()["pet"]["Slime"].integer("Cnt"), slime()->Cnt);
  EXPECT_EQ(hub->exits, std::vector<int>());
  sent();
  data()->requestSaveUserData();
  EXPECT_EQ(sentTypes(), std::vector<std::string>{"SAVE_USER_DATA"});
}

// After a start, nothing of the record is there until the login has brought it.
TEST_F(SyncLedger, SavesBeforeTheLoginCarryNothingElse) {
  const int64_t dia = known()["player"].count("dia");
  start();
  data()->requestSaveTileData();
  data()->requestSaveCastleTileData();
  settle();
  EXPECT_EQ(known()["player"].count("dia"), dia);
}

TEST_F(SyncLedger, OfTwoSavesInOneSecondTheLaterHolds) {
  player()->setGold(100);
  data()->requestSaveUserData();
  settle();
  serverAway("*", 9);
  player()->setGold(200);
  data()->requestSaveUserData();
  kill();
  signIn();
  EXPECT_EQ(player()->getGold(), 200);
}

// A save of one part must not make the rest look as if it had been saved, too.
TEST_F(SyncLedger, APartialSaveLeavesTheRestOwed) {
  data()->addUserData(Purse::Gold, 500, false);
  player()->equip(kEquipPole)[1] = kEquipOwned;
  data()->requestSaveEquipData("pole", false);
  settle();
  step(1.1);
  EXPECT_EQ(ledger()->owed(Ledger::Player), std::vector<std::string>{"gold"});
  EXPECT_EQ(stampOf(DB_PLAYER), known()["player"].count("times") + 1);
  data()->requestSaveUserData();
  settle();
  step(1.1);
  EXPECT_EQ(stampOf(DB_PLAYER), known()["player"].count("times"));
}

// The player sleeps here, plays elsewhere and comes back: the hour there counts, and so does what she does
// here from then on, also without a network.
TEST_F(SyncLedger, AnotherDevicesHourIsNotOverwritten) {
  Ptr<QuietHub> hub = make<QuietHub>();
  player()->setLevel(30);
  data()->requestSaveUserData();
  settle();
  pass(3600);
  askAs("other", signInAs("other"), R"("request_type": "SAVE_USER_DATA", "level": 80)");
  data()->addUserData(Purse::Gold, 5, true);
  settle();
  EXPECT_EQ(hub->exits, std::vector<int>{-777});
  step(2);
  hub = nullptr;
  start();
  signIn();
  EXPECT_EQ(player()->getLevel(), 80);
  settle();
  EXPECT_EQ(known()["player"].integer("level"), 80);

  serverAway();
  data()->addUserData(Purse::Level, 1, true);
  kill();
  signIn();
  EXPECT_EQ(player()->getLevel(), 81);
}

// It may hold only pieces, and then nothing there has changed the player's own section.
TEST_F(SyncLedger, ACalendarsBoxThatWasOpenedElsewhereStaysOpen) {
  Ptr<QuietHub> hub = make<QuietHub>();
  const std::string key = signInAs("other");
  data()->addBuff("gold", 24);
  data()->requestSaveGameTimeData();
  settle();
  askAs("other", key, R"("request_type": "SAVE_DAILYREWARD", "MCount": 1)");
  hub = nullptr;
  start();
  signIn();
  EXPECT_EQ(player()->dailyRecord->MCount, 1);
}

TEST_F(SyncLedger, AWipedDeviceKeepsNothing) {
  player()->setGold(5);
  GameData::resetGameData();
  player()->setGold(6);
  step(2);
  start();
  EXPECT_EQ(GameData::LoadGameData(DB_PLAYER), "0");
}

}  // namespace
}  // namespace game
