// What the data manager keeps right between the screens and the server.
#include <algorithm>

#include "engine/Files.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/data/DataAchieve.h"
#include "game/data/Fish.h"
#include "game/player/UserData.h"
#include "game/ui/Artwork.h"
#include "game/ui/Screen.h"
#include "tests/sync/SignedIn.h"

namespace game {
namespace {

// Exercises what the client keeps about a player against a test server: purses, hearts, trips,
// maps, purchases, the change of day and achievement counts. A test starts from the freshly
// signed-in player of SignedIn, puts values straight into player(), acts through data() or
// achievements(), and then reads the result. Local effects are read back at once, while known()
// shows the server's copy and usually needs settle() first so that answers have arrived. Looking
// at sent() also empties it, so a test calls it beforehand to drop earlier requests. SyncDay and
// SyncAchievements add their own starting state and helpers.
constexpr int kDay = 86400;

class SyncState : public SignedIn {};

// Several spellings must lead to one purse, so a value set through the player's setter is read
// back under each name.
TEST_F(SyncState, TheWalletKnowsEverySpelling) {
  player()->setTStone(50);
  for (const char* name : {"tstone", "TStone", "Tstone", "tovel", "Tovel"}) {
    EXPECT_EQ(data()->getUserData(toPurse(name)), 50) << name;
  }
  player()->setDStone(60);
  for (const char* name : {"dstone", "DStone", "Dstone", "dark"}) {
    EXPECT_EQ(data()->getUserData(toPurse(name)), 60) << name;
  }
  // addUserData returns the balance from before the change, not the new one, which is why the
  // result is compared with before and the sum is read separately.
  for (const char* name :
       {"gold", "Gold", "dia", "Dia", "level", "heart", "gmedal", "GMedal", "mileage", "spend", "af_count"}) {
    const Purse purse = toPurse(name);
    const int64_t before = data()->getUserData(purse);
    EXPECT_EQ(data()->addUserData(purse, 7, false), before) << name;
    EXPECT_EQ(data()->getUserData(purse), before + 7) << name;
  }
  // Empties the warnings collected so far; otherwise the count of exactly one below could include
  // older ones.
  takeWarnings();
  EXPECT_EQ(data()->minusUserData(toPurse("pearls"), -5, false), 0);
  EXPECT_EQ(takeWarnings().size(), 1u);

  // The sign has to fit the call: plusUserData refuses -5 and minusUserData refuses 5. Both return
  // 0 and the 100 gold stay as they were.
  player()->setGold(100);
  EXPECT_EQ(data()->plusUserData(Purse::Gold, -5, true), 0);
  EXPECT_EQ(data()->minusUserData(Purse::Gold, 5, true), 0);
  EXPECT_EQ(player()->getGold(), 100);
}

// Unlike minusUserData, pay takes the size of the price and ignores its sign: 7 and then -3 take
// 10 in all. Paying by enum value and reading by name also proves that both mean the same purse.
TEST_F(SyncState, WhatIsPaidLeavesItsPurseWhicheverSignThePriceHas) {
  const std::pair<Purse, std::string> purses[] = {{Purse::Gold, "gold"},      {Purse::Dia, "dia"},
                                                  {Purse::Heart, "heart"},    {Purse::TStone, "tstone"},
                                                  {Purse::DStone, "dstone"},  {Purse::GMedal, "gmedal"},
                                                  {Purse::Mileage, "mileage"}};
  for (const auto& [purse, name] : purses) {
    const int64_t before = data()->getUserData(toPurse(name));
    EXPECT_EQ(data()->pay(purse, 7, false), before) << name;
    data()->pay(purse, -3, false);
    EXPECT_EQ(data()->getUserData(toPurse(name)), before - 10) << name;
  }
}

TEST_F(SyncState, TheWaitForTheNextHeartBeginsAsTheLastOnesCome) {
  const int64_t start = UtilManager::getServerNowTime(), wait = player()->HEART_DURATION();
  player()->setHeart(3);
  // Two full waits and 100 seconds have passed, so two hearts are due and 3 becomes 5. The timer
  // then equals start, not start - 100: the extra 100 seconds do not count towards the next heart.
  player()->setHeartTimer(start - 2 * wait - 100);  // a long trip
  data()->addDueHearts();
  EXPECT_EQ(player()->getHeart(), 5);
  EXPECT_EQ(player()->getHeartTimer(), start);

  // With all there it stands still, until one is spent.
  player()->setHeartTimer(start - 100 * wait);
  // A hundred waits would bring far more hearts than fit, so the count must stop at HEART_MAX.
  data()->addDueHearts();
  EXPECT_EQ(player()->getHeart(), player()->HEART_MAX());
  // Spending from a full set moves the old timer up to the present. If it kept its stamp of a
  // hundred waits ago, the next addDueHearts would refill the heart at once and the last check
  // would see HEART_MAX again.
  data()->spendHeart();
  EXPECT_GE(player()->getHeartTimer(), start);
  data()->addDueHearts();
  EXPECT_EQ(player()->getHeart(), player()->HEART_MAX() - 1);
}

// The timer restarts when the count crosses the line between four and five in either direction: 5
// to 4 and 1 to 5 do, while 6 to 5, 4 to 3 and 1 to 4 do not. With keepTimer even 1 to 5 leaves it
// alone.
TEST_F(SyncState, TheWaitForTheNextHeartBeginsAnewWhenTheFifthIsTouched) {
  struct {
    int hearts, change;
    bool keepTimer, restarts;
  } cases[] = {{5, -1, false, true}, {6, -1, false, false}, {4, -1, false, false},
               {1, 3, false, false}, {1, 4, false, true},   {1, 4, true, false}};
  // Lies 100 seconds back so that a restarted timer differs from it even within the same second.
  const int64_t start = UtilManager::getServerNowTime() - 100;
  for (auto& c : cases) {
    player()->setHeart(c.hearts);
    player()->setHeartTimer(start);
    c.change < 0 ? data()->spendHeart() : data()->addHeart(c.change, c.keepTimer);
    EXPECT_EQ(player()->getHeart(), c.hearts + c.change);
    EXPECT_EQ(player()->getHeartTimer() != start, c.restarts) << c.hearts << " " << c.change;
  }
}

TEST_F(SyncState, ALoginTakesWhatIsNewerRecordByRecord) {
  player()->setGold(12345);
  kill();
  // Changes only the pet on the server while the device holds the newer gold. Signing in must
  // merge both: the gold stays local and the pet comes from the server.
  control("player", R"({"user_id":")" + userId() + R"(","pet":{"Slime":{"Lv":5,"Cnt":1}}})");
  signIn();
  EXPECT_EQ(player()->getGold(), 12345);
  EXPECT_EQ(player()->dataTrePet.getPetPage("Slime")->Lv, 5);
  // Lets the 12345 gold reach the server; the second half expects to get it back from there.
  settle();

  // Another account on the same device.
  player()->setGold(7);
  kill();
  std::string copy = GameData::LoadGameData(DB_PLAYER);
  // Makes the stored copy belong to a different user id. Its 7 gold must then be ignored at
  // sign-in, however new it is.
  GameData::SaveGameData(DB_PLAYER, UtilManager::replaceAll(copy, R"("user_id":")", R"("user_id":"not-)"));
  signIn();
  EXPECT_EQ(player()->getGold(), 12345);
}

TEST_F(SyncState, NotificationsComeWhenSomethingIsFull) {
  int64_t now = UtilManager::getServerNowTime();
  player()->setHeart(7);
  player()->setHeartTimer(now - 500);
  ObjAchieve* fish = achievements()->dataAchieve.getFishPage("Rare_1");
  fish->Reward = fish->Max[3];
  player()->bowls[0] = {.fish = {"Rare_1"}, .time = {now - 600}, .savegold = 4000, .level = 1};

  // Returns the planned delay in seconds, or 0 if the last message to the phone was something
  // other than localPush. The index has to match in both cases.
  auto planned = [](int id, int argument = 0) {
    data()->pushSetting(id, argument);
    step(0.1);
    const auto& last = journey_->java->messages().back();
    EXPECT_EQ(last.params.integer("index"), id);
    return last.name == "localPush" ? last.params.integer("second") : 0;
  };
  // 500 seconds of the wait are already over, so the whole wait from seven hearts is 2700 seconds.
  EXPECT_EQ(planned(1001), 2200);
  // 20 gold in 300 seconds: 4040 of 10000 are there.
  EXPECT_EQ(planned(1003), (10000 - 4040) / 20 * 300);
  // The smallest argument that still plans something, and the one just below it.
  EXPECT_EQ(planned(1004, 300999), 300);
  EXPECT_EQ(planned(1004, 300998), 0);
  player()->setHeart(10);
  EXPECT_EQ(planned(1001), 0);

  // Charges are counted as they come, and only then is anything planned.
  player()->setAutoFishCount(100);
  // After 5 seconds no charge is due yet, so no new localPush may go out.
  player()->setAutoFishTimer(now - 5);
  const int told = journey_->java->count("localPush");
  data()->pushSetting(1002);
  EXPECT_EQ(journey_->java->count("localPush"), told);
  // 35 seconds bring three charges of 10 seconds each, 100 to 103. The 197 missing up to 300 take
  // 1970 seconds; the 5 seconds left over do not shorten that.
  player()->setAutoFishTimer(now - 35);
  EXPECT_EQ(planned(1002), 10 * 197);
  EXPECT_EQ(player()->getAutoFishCount(), 103);
}

TEST_F(SyncState, AScreenWaitsForTheLastOfItsAnswers) {
  struct Hub : QuietHub {
    void showIndicator(int) override { busy = true; }
    void hideIndicator() override { busy = false; }
    bool busy = false;
  };
  // The using declaration makes the screen's ask callable from the test body.
  struct Asking : Screen {
    Asking() : Screen("Csb/PopupLayer.csb") {}
    using Screen::ask;
  };
  Ptr<Hub> hub = make<Hub>();
  Ptr<Asking> screen = make<Asking>();
  // Records the indicator as each callback sees it. It must still show at the first answer and be
  // gone before the callback of the last one runs, hence true, then false.
  std::vector<bool> busyAtAnswer;
  for (int i = 0; i < 2; ++i) {
    auto answered = [&](const THttpResult&) { busyAtAnswer.push_back(hub->busy); };
    screen->ask(data()->request("GET_SPOT15", {}, {.done = answered}));
  }
  EXPECT_TRUE(hub->busy);
  settle();
  EXPECT_EQ(busyAtAnswer, (std::vector<bool>{true, false}));
}

TEST_F(SyncState, ATripGoesOnWhileNobodyLooks) {
  // The path is stored from the goal back to the start, so the trip begins at {9, 4}. Five tiles
  // are four steps of 500 milliseconds, which gives the total of 2000.
  player()->dataPlayer.trip = {.time = UtilManager::getServerCurrentMilliTime(),
                               .totaltime = 2000,
                               .speed = 500,
                               .move = true,
                               .path = {{9, 0}, {9, 1}, {9, 2}, {9, 3}, {9, 4}}};
  EXPECT_EQ(data()->getNowTileMapIndex(), (Tile{9, 4}));
  // 1100 milliseconds are two whole steps, from {9, 4} to {9, 2}.
  step(1.1);
  EXPECT_EQ(data()->getNowTileMapIndex(), (Tile{9, 2}));
  data()->stopTileMoving();
  // Without the stop this second would carry the trip past its 2000 milliseconds; the position has
  // to stay where it was halted.
  step(1);
  EXPECT_EQ(data()->getNowTileMapIndex(), (Tile{9, 2}));
  EXPECT_FALSE(player()->getTileIsMove());
}

TEST_F(SyncState, ClearingAMapOpensTheNextOne) {
  EXPECT_LT(data()->isMapState(2), 0);
  data()->processMapClear(false);
  // Clearing the same map again changes nothing, and the single SAVE_TILE_DATA below shows that it
  // is not sent twice either.
  data()->processMapClear(false);
  EXPECT_EQ(data()->isMapState(), 150);
  EXPECT_EQ(data()->isMapState(2), 0);
  EXPECT_EQ(sentTypes(), std::vector<std::string>{"SAVE_TILE_DATA"});
  data()->changeMap(17);
  data()->processMapClear(false);
  EXPECT_EQ(data()->isMapState(), 150);
  // A number without a map reads as -100, the same value the product test gives to maps not yet
  // opened.
  EXPECT_EQ(data()->isMapState(99), -100);
}

TEST_F(SyncState, ProductsBecomeGoods) {
  // Amounts left out are zero and are checked too, so a case also proves that a product gives
  // nothing beyond what it lists.
  struct Case {
    const char* product;
    bool shop;
    int map;
    int64_t gold = 0, dia = 0, tstone = 0, heart = 0;
    int net = 0, sweep = 0, boost = 0;
    std::string mail;
  };
  // The gold of g_300 grows by 6000 for each map after the first: 30000 at map 1, 42000 at map 3
  // and 30000 + 16 * 6000 = 126000 at map 17.
  const Case cases[] = {
      {.product = "g_300", .shop = true, .map = 1, .gold = 30000},
      {.product = "g_300", .shop = true, .map = 3, .gold = 42000},
      {.product = "g_300", .shop = true, .map = 17, .gold = 126000},
      {.product = "g_rare10", .shop = true, .map = 1, .mail = "10 rbox"},
      {.product = "c_itemnet", .shop = true, .map = 1, .net = 10},
      {.product = "m_itemboss", .shop = true, .map = 1, .sweep = 5},
      {.product = "m_buffgold", .shop = true, .map = 1, .boost = kDay},
      {.product = "h_10", .shop = true, .map = 1, .heart = 10},
      {.product = "d_11900", .shop = true, .map = 1},  // money buys it, not the shop's currencies
      {.product = "d_11900", .map = 1, .dia = 17850},
      {.product = "p_starter", .map = 1, .gold = 400000, .dia = 600, .net = 50, .boost = 3 * kDay},
      {.product = "p_tresure", .map = 1, .gold = 600000, .dia = 6500, .mail = "1 p_tresure"},
      {.product = "p_tovel", .map = 1, .tstone = 400},
      {.product = "c_gender", .map = 1, .mail = "1 c_gender"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.product);
    // Opens the maps up to c.map and closes the rest, since the gold depends on how far the player
    // has come.
    for (ObjMapData& map : player()->dataMap.maps) map.map_clear = map.index <= c.map ? 1 : -100;
    // A copy, while after below refers to the live record; the differences rely on that. Cases run
    // on the same player, so only differences are compared, and the three days of p_starter come
    // on top of the day from m_buffgold.
    DataPlayer before = player()->dataPlayer;
    int boost = player()->dailyRecord->BGold;
    sent();
    c.shop ? data()->shopItemApplication(c.product) : data()->inappItemApplication(c.product, false, "");
    const DataPlayer& after = player()->dataPlayer;
    EXPECT_EQ(after.gold - before.gold, c.gold);
    EXPECT_EQ(after.dia - before.dia, c.dia);
    EXPECT_EQ(after.tovel - before.tovel, c.tstone);
    EXPECT_EQ(after.heart - before.heart, c.heart);
    EXPECT_EQ(after.itemcount[kItemNet] - before.itemcount[kItemNet], c.net);
    EXPECT_EQ(after.itemcount[kItemSweep] - before.itemcount[kItemSweep], c.sweep);
    EXPECT_NEAR(player()->dailyRecord->BGold - boost, c.boost, 2);
    // Joins all mails into one text, so a second, unexpected mail would break the comparison as
    // well.
    std::string mail;
    for (const Sent& one : sent()) {
      Json body = Json::parse(one.body);
      if (one.type == "SAVE_MAIL") mail += std::to_string(body.integer("count")) + " " + body.text("type");
    }
    EXPECT_EQ(mail, c.mail);
    EXPECT_EQ(known()["player"].count("gold"), after.gold);
  }

  data()->inappItemApplication("p_navy", false, "");
  EXPECT_FALSE(data()->isEmptyItem("Costume_21"));
  EXPECT_FALSE(data()->isEmptyItem("Hair_21"));
  EXPECT_EQ(data()->getEquipItem("Hair_21"), 0);
  EXPECT_EQ(data()->getEquipItem("Hair_99"), 0);
}

TEST_F(SyncState, LookupsLeadThereAndBack) {
  for (const std::string& fish : DataAchieve::names(kPageFish)) {
    // Goes from name to icon and back, so two fish sharing an icon would be noticed.
    std::string icon = getFishIcon(fish);
    EXPECT_FALSE(icon.empty()) << fish;
    EXPECT_EQ(getFishName(icon), fish);
  }
  // Bosses use pictures named Legend, so an icon's name cannot simply be cut down to the fish's
  // name. Names without a picture give an empty text.
  EXPECT_EQ(getFishIcon("Boss_17"), "Icon_Fish_Legend_17.png");
  EXPECT_EQ(getFishIcon("Trash_Can"), "");
  EXPECT_EQ(player()->dataEquip.getEquipIcon("Hair_5", true), "Icon_Dog_Hair_5.png");
  EXPECT_EQ(player()->dataEquip.getEquipIcon("Vehicle_2", false), "Icon_Vehicle_A_2.png");
  EXPECT_EQ(player()->dataEquip.getEquipIcon("Ship_1", false), "");

  // Pairs sit on both sides of the steps, because a band includes its upper end: level 10 costs 10
  // * 100 = 1000, level 11 already 11 * 200 = 2200.
  constexpr std::pair<int, int> kPrices[] = {{10, 100},    {11, 200},    {100, 1000}, {101, 1500},
                                             {160, 4000},  {161, 5000},  {165, 5000}, {166, 6000},
                                             {195, 11000}, {196, 12000}, {200, 12000}};
  for (auto [level, factor] : kPrices)
    EXPECT_EQ(data()->getLevelUpGold(level), int64_t{level} * factor) << level;
  // Without an argument the price is that of the level to be reached: at level 9 it is 10 * 100,
  // not 9 * 100.
  player()->setLevel(9);
  EXPECT_EQ(data()->getLevelUpGold(), 1000);
}

TEST_F(SyncState, PreloadedFishComeAndGoByKind) {
  artwork()->addRareArmature(true);
  artwork()->addBossArmature(true);
  EXPECT_TRUE(Armature::known("Rare_9"));
  artwork()->addRareArmature(false);
  EXPECT_FALSE(Armature::known("Rare_0"));
  EXPECT_TRUE(Armature::known("Boss_17"));
}

// --- the day

class SyncDay : public SignedIn {
 protected:
  // Buys the daily gift and lets its first day be handed out, then notes the days left and the
  // gift mails. Settling before the counts matters, as a late answer would shift the baseline.
  void SetUp() override {
    SignedIn::SetUp();
    data()->requestBuyDailyGift(true, "GPA.1");
    data()->requestNextDay();
    settle();
    giftsBefore_ = known()["dailygift"].integer("gold");
    mailsBefore_ = gifts();
  }
  // Checks both sides of the handover: one day fewer on the server and one more gift mail. A gift
  // given twice or a day taken without its mail fails here.
  void expectOneGift() {
    settle();
    EXPECT_EQ(known()["dailygift"].integer("gold"), giftsBefore_ - 1);
    EXPECT_EQ(gifts(), mailsBefore_ + 1);
  }
  // Beside the day's letter.
  int gifts() {
    int count = 0;
    known()["mail"].each(
        [&](std::string_view, const Json& mail) { count += mail.text("event_id").starts_with("gift"); });
    return count;
  }
  ObjAchieve* quest() { return achievements()->dataAchieve.getQuestPage("DNet"); }

  int giftsBefore_ = 0;
  int mailsBefore_ = 0;
};

TEST_F(SyncDay, BeginsAnewAtMidnight) {
  Ptr<QuietHub> hub = make<QuietHub>();
  // Gives each counter a value other than zero, so that the reset can be seen. The first check, on
  // the same day, must leave them alone.
  achievements()->addQuestCount("DNet", 2, true);
  player()->dailyRecord->DCount = 4;
  player()->dailyRecord->MDate = UtilManager::getServerNowTime();
  player()->dataMap.maps[0].map_treasure = 7;
  player()->setADCount(3);
  data()->requestCheckGameTimeData(true);
  settle();
  EXPECT_EQ(quest()->Count, 2) << "the day goes on";

  pass(kDay);
  sent();
  // Two checks in a row, with no wait between them, must not start the day twice.
  data()->requestCheckGameTimeData(true);
  data()->requestCheckGameTimeData(true);
  std::vector<std::string> types = sentTypes();
  EXPECT_EQ(std::count(types.begin(), types.end(), "RESET_DAYS"), 2) << "once, and once for the gifts";
  EXPECT_EQ(quest()->Count, 0);
  EXPECT_EQ(player()->dailyRecord->DCount, 0);
  EXPECT_EQ(player()->getADCount(), 0);
  // Maps are numbered from 1 here, so this reads the map_treasure set in maps[0].
  EXPECT_EQ(data()->isTreasureState(1), 0);
  EXPECT_TRUE(GameData::isOn(DB_DAILY));
  data()->requestCheckGameTimeData(true);
  expectOneGift();
}

TEST_F(SyncDay, TheFirstOneKeepsWhatTheLessonsCounted) {
  Ptr<QuietHub> hub = make<QuietHub>();
  achievements()->addQuestCount("DNet", 2, true);
  // With this flag set, the new day is marked as begun but the quest count of 2 survives, whereas
  // it would otherwise fall to 0.
  data()->TutorialShownFlag = true;
  pass(kDay);
  data()->requestCheckGameTimeData(true);
  settle();
  EXPECT_TRUE(GameData::isOn(DB_DAILY)) << "it has begun";
  EXPECT_EQ(quest()->Count, 2);
}

// The game dies in the middle of the steps, and at its next start once more before the server knows of it.
TEST_F(SyncDay, SurvivesAKillInTheMiddle) {
  struct Killed {};
  class DeadlyShop : public Screen {
   public:
    DeadlyShop() : Screen("Csb/ShopLayer.csb") {}
    // Stands in for the process dying: the exception leaves resetDays at the shop's turn, so the
    // steps after it do not run and their marks remain stored.
    void refresh() override { throw Killed(); }
  };
  Ptr<QuietHub> hub = make<QuietHub>();
  achievements()->addQuestCount("DNet", 2, true);
  player()->setGold(4321);
  // Brings gold and quest count to the server before the day changes, so the later sign-ins have
  // the true values to start from.
  data()->requestSaveUserData();
  settle();
  pass(kDay);
  hub->add(make<DeadlyShop>(), 1, -1, "ShopLayer");
  EXPECT_THROW(data()->resetDays(), Killed);
  // The hub leaves CurrentMasterScene in its destructor, so it is let go before start() builds the
  // services anew.
  hub = nullptr;

  start();
  signIn();
  // The quest step is finished by now and its mark cleared, while shop and times still wait. The
  // marks let a restart take up only what is left.
  EXPECT_FALSE(GameData::isOn(DB_RESET_QUEST));
  EXPECT_TRUE(GameData::isOn(DB_RESET_SHOP)) << "left for the hub";
  EXPECT_TRUE(GameData::isOn(DB_RESET_TIMES));
  EXPECT_EQ(quest()->Count, 0);
  // Loses the first NEXT_DAY. The game then asks to exit with -333, and the gift must neither be
  // lost nor doubled by the next start.
  serverAway("NEXT_DAY", 1);
  hub = make<QuietHub>();
  data()->requestCheckGameTimeData(true);
  settle();
  EXPECT_EQ(hub->exits, std::vector<int>{-333});
  hub = nullptr;

  start();
  signIn();
  hub = make<QuietHub>();
  data()->requestCheckGameTimeData(true);
  expectOneGift();
  EXPECT_EQ(player()->getGold(), 4321);
  // Once the day is through, no mark may remain, or a later start would repeat its step.
  for (GAMEDATA mark :
       {DB_RESET_AD, DB_RESET_GUILD, DB_RESET_QUEST, DB_RESET_MAP, DB_RESET_SHOP, DB_RESET_TIMES}) {
    EXPECT_FALSE(GameData::isOn(mark));
  }
}

// --- achievements

class SyncAchievements : public SignedIn {
 protected:
  static ObjAchieve* record(const char* name) { return achievements()->dataAchieve.getAchievePage(name); }
  // Reads the server's copy, not the local record, after waiting for requests under way.
  static int storedCount(const char* name) {
    settle();
    return known()["achievement"][name].integer("Count");
  }
};

TEST_F(SyncAchievements, NoCountIsLostOnItsWay) {
  // Raised again while the batch is under way.
  achievements()->addAchieveCount("FishCount", 1, false);
  achievements()->requestSaveAchieveDataSync();
  // Comes after the batch was sent with a count of 1. Its answer may confirm only that 1, so the
  // record has to stay dirty until a second batch carries the 2.
  achievements()->addAchieveCount("FishCount", 1, false);
  settle();
  EXPECT_TRUE(achievements()->pendingDirty());
  achievements()->requestSaveAchieveDataSync();
  EXPECT_EQ(storedCount("FishCount"), 2);
  EXPECT_FALSE(achievements()->pendingDirty());

  // The first of two single saves fails.
  serverAway("SAVE_ACHIEVE_DATA", 1);
  achievements()->addAchieveCount("GameCount", 1, true);
  achievements()->addAchieveCount("Lotto", 1, true);
  EXPECT_EQ(storedCount("GameCount"), 1);
  EXPECT_EQ(storedCount("Lotto"), 1);

  // A lost connection is no answer.
  serverRefuses("SAVE_ACHIEVE_DATA", -888);
  achievements()->addAchieveCount("ViewAd", 1, true);
  settle();
  achievements()->requestSaveAchieveDataSync();
  EXPECT_EQ(storedCount("ViewAd"), 1);
}

TEST_F(SyncAchievements, ChecksOnlyEverRaise) {
  player()->setLevel(37);
  // Level takes the player's own level, 37, and not the 5 passed in or a sum of both.
  achievements()->addAchieveCount("Level", 5, true);
  EXPECT_EQ(record("Level")->Count, 37);

  achievements()->checkAchieve_Equip("Pole");
  EXPECT_EQ(record("Pole")->Count, 0) << "the first one comes with the character";
  // Owning a pole beyond the first is what raises the count from 0 to 1.
  player()->equip(kEquipPole)[3] = kEquipOwned;
  achievements()->checkAchieve_Equip("Pole");
  EXPECT_EQ(record("Pole")->Count, 1);
  player()->dataTrePet.getTreasurePage("Legend_1")->Lv = 1;
  achievements()->checkAchieve_TaPet("Legend");
  EXPECT_EQ(record("Legend")->Count, 1);

  achievements()->addFishCount("Rare_2", 9, false);
  achievements()->checkAchieve_FishBook("FishCount");
  // Lowers the fish's own count from 9 to 1; the second check must keep the 9 already reached.
  achievements()->dataAchieve.getFishPage("Rare_2")->Count = 1;
  achievements()->checkAchieve_FishBook("FishCount");
  EXPECT_EQ(record("FishCount")->Count, 9);
}

TEST_F(SyncAchievements, WithoutAChatItsQuestCountsAsDone) {
  DataAchieve& records = achievements()->dataAchieve;
  // Marks every quest but the chat one as rewarded. With chat off DChat is counted as done too,
  // giving 12.
  for (ObjAchieve& quest : records.quests) {
    if (quest.name != "DChat") quest.Reward = 1;
  }
  achievements()->checkAchieve_DailyQuest();
  EXPECT_EQ(records.getQuestPage("DComplete")->Count, 12);
  // Turning chat on makes DChat an open quest again, so this count, unlike the checks above, can
  // go down: 12 becomes 11 and the reward of DComplete stands at 0.
  GameData::SaveGameData(DB_CHATMODE, true);
  achievements()->checkAchieve_DailyQuest();
  EXPECT_EQ(records.getQuestPage("DComplete")->Count, 11);
  EXPECT_EQ(records.getQuestPage("DComplete")->Reward, 0);
}

}  // namespace
}  // namespace game
