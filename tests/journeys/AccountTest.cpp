// Whose progress it is: a guest's, an account's, and that of a player with two phones.
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/SourceDir.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "phone/Belongings.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr const char* kAccount = "Gmina";

class JourneyAccount : public InHub {
 protected:
  void SetUp() override {
    InHub::SetUp();
    java().account = kAccount;
  }
  void TearDown() override {
    serverBack();
    journey_->takePhone("");
  }

  // --- the server

  // The account has been played for long, on another phone.
  static void makeAccount() {
    server().control(
        "player", format(R"({"user_id": "%s", "player": {"level": 80, "gold": 8000, "times": %d}})", kAccount,
                         now() - 3600));
  }

  // --- the player

  static void touchSignIn() {
    tap("Button_Option");
    tap("Button_Login_GG");
  }
  // In and out are the same button, and both lead to a new start.
  static void signInOrOut() {
    touchSignIn();
    ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }, 30)) << words("Text_Contents");
  }
  static void beginAsGuest() {
    journey_->launch();
    tap("Button_Agree");
    tap("Button_Guest");
    step(1);
    enter();
  }
  // The next start leads into the hub.
  static void startWithAccount() {
    journey_->launch();
    tap("Bg_Title_1/Button_Start");
    ASSERT_TRUE(driver().until([] { return hub() != nullptr; }, 20)) << "she is asked for a new angler";
    EXPECT_EQ(userId(), kAccount);
  }
  static void aMinutePasses() {
    pass(61);
    step(0.1);
    settle();
  }
};

// Signs in after a look around as a guest, also a second time.
TEST_F(JourneyAccount, KeepsThePlayerItHas) {
  enter(R"("player": {"level": 3, "gold": 300})");
  const std::string guest = userId();
  makeAccount();
  for (int64_t gold : {333, 334}) {
    player()->setGold(gold);
    signInOrOut();
    enter();
    EXPECT_EQ(userId(), kAccount);
    EXPECT_EQ(player()->getLevel(), 80);
    aMinutePasses();
    EXPECT_EQ(known(kAccount)["player"].integer("level"), 80);

    signInOrOut();
    beginAsGuest();
    EXPECT_EQ(userId(), guest);
    EXPECT_EQ(player()->getLevel(), 3);
    EXPECT_EQ(player()->getGold(), gold);
  }
}

// The request is lost, or only its answer, and the game ends meanwhile.
TEST_F(JourneyAccount, TakesTheGuestAlongHoweverLongTheServerIsAway) {
  for (const bool handled : {false, true}) {
    SCOPED_TRACE(handled ? "the answer is lost" : "the request is lost");
    SetUp();
    enter(R"("player": {"level": 3, "gold": 300, "dia": 90})");
    player()->setAutoFishCount(12);
    const phone::Belongings::Values before = phone::Belongings().read();
    serverAway("CHANGE_USERID", 1000, handled);
    touchSignIn();
    ASSERT_TRUE(driver().until([] { return DataManager::getInstance()->wantsNewId(); }, 30));
    step(9);
    journey_->kill();
    serverBack("CHANGE_USERID");
    startWithAccount();
    const phone::Belongings mine;
    EXPECT_EQ(mine.differences(before, mine.read(), 60), std::vector<std::string>());
  }
}

// The server has taken the guest along, its answer is lost, and it closes for an hour before it is asked
// again.
TEST_F(JourneyAccount, AnOverhaulWhileSheSignsInLosesNobody) {
  for (const bool killed : {false, true}) {
    SCOPED_TRACE(killed ? "asked again at the next start" : "asked again at once");
    SetUp();
    enter(R"("player": {"level": 3, "gold": 300})");
    serverAway("CHANGE_USERID", 1000, true);
    touchSignIn();
    ASSERT_TRUE(driver().until([] { return known(kAccount)["player"].isObject(); }, 30));
    if (killed) journey_->kill();
    serverRefuses("CHANGE_USERID", -444, 1000);
    if (killed) journey_->launch();
    EXPECT_TRUE(driver().until([] { return asks("P_Overhaul"); }, 15));
    journey_->kill();
    serverBack("CHANGE_USERID");
    startWithAccount();
    EXPECT_EQ(player()->getLevel(), 3);
  }
}

// What the server's answer changes may reach the disk in more than one write.
TEST_F(JourneyAccount, AGameKilledBetweenTwoWritesLeavesHerWhoSheWas) {
  enter(R"("player": {"level": 3, "gold": 300})");
  touchSignIn();
  ASSERT_TRUE(driver().until([] { return data()->wantsNewId(); }, 30));
  Http::setBeforeLeaving([] { return false; });  // no frame ends with a write any more
  ASSERT_TRUE(driver().until([] { return userId() == kAccount; }, 30));
  journey_->kill();
  startWithAccount();
  EXPECT_EQ(player()->getLevel(), 3);
}

TEST_F(JourneyAccount, SigningOutWaitsForTheSaves) {
  enter(R"("player": {"level": 3, "dia": 900})");
  signInOrOut();
  enter();
  // Away for long: she hears of it, and nothing has changed.
  serverAway();
  data()->addUserData(Purse::Dia, -100, false);
  touchSignIn();
  EXPECT_TRUE(driver().until([] { return driver().shows("Text_Contents"); }, 20));
  EXPECT_FALSE(Director::get().restarting());
  EXPECT_EQ(userId(), kAccount);
  journey_->kill();
  serverBack();
  enter();
  EXPECT_EQ(player()->getDia(), 800);

  // One answer is lost.
  data()->addUserData(Purse::Dia, -100, false);
  serverAway("SAVE_USER_DATA", 1);
  signInOrOut();
  settle();
  EXPECT_EQ(known(kAccount)["player"].integer("dia"), 700) << "a bad draw can't be undone so";
}

// What lies on her phone is all that is left of her.
TEST_F(JourneyAccount, NobodySignsOutOfAServerThatHasLostHer) {
  GameData::SaveGameData(DB_SOCIAL_ID, kAccount);
  enter();
  settle();
  server().control("reset", "{}");
  touchSignIn();
  EXPECT_TRUE(driver().until([] { return asks("P_NetworkFail"); }, 20));
  EXPECT_NE(GameData::LoadGameData(DB_PLAYER), "0");
}

// What was bought without a network on one phone is of a past that never went on.
TEST_F(JourneyAccount, WhoPlayedElsewhereTakesEverythingFromThere) {
  auto take = [](const char* phone) {
    journey_->takePhone(phone);
    GameData::SaveGameData(DB_SOCIAL_ID, kAccount);
  };
  take("");
  enter(R"("player": {"level": 60, "gold": 5000000, "dia": 9000}, "pet": {"Slime": {"Lv": 1, "Cnt": 300}})");
  serverAway();
  for (const char* name : {"Button_Pet", "Panel_Pet_2/Button_Buy_1_dia", "Button_YES"}) tap(name);
  step(1);
  EXPECT_LT(player()->getDia(), 9000);
  journey_->kill();
  serverBack();

  take("other");
  enter();
  EXPECT_EQ(player()->getDia(), 9000);
  data()->addUserData(Purse::Dia, -50, true);
  aMinutePasses();
  const phone::Belongings::Values before = phone::Belongings().read();

  take("");
  enter();
  const phone::Belongings mine;
  EXPECT_EQ(mine.differences(before, mine.read(), 10), std::vector<std::string>());
  aMinutePasses();
  EXPECT_EQ(known()["pet"]["Slime"].integer("Lv"), 1);
}

// Whatever later versions have added: what the first one left on a phone is whole, for good.
TEST_F(JourneyAccount, ACopyOfTheFirstVersionCounts) {
  enter();
  settle();
  const std::string id = userId();
  const int64_t later = now() + 1;
  journey_->takePhone("");  // the game is closed
  const Json copies = Json::parse(Files::read(sourceDir() + "/tests/player/first_copies.json").value_or(""));
  const std::pair<const char*, GAMEDATA> kCopies[] = {
      {"player", DB_PLAYER}, {"achievement", DB_ACHIEVEMENT}, {"pet", DB_PET},    {"treasure", DB_TREASURE},
      {"medal", DB_MEDAL},   {"build", DB_BUILDING},          {"guild", DB_GUILD}};
  for (const auto& [section, key] : kCopies) {
    JsonWriter copy;
    copy.beginObject().add("times", later).add("user_id", id);
    copies[section].each([&](std::string_view name, const Json& value) { copy.add(name, value); });
    GameData::SaveGameData(key, copy.endObject().take());
  }
  enter();
  EXPECT_EQ(player()->getLevel(), 30);
  EXPECT_EQ(player()->getGold(), 5500);
  EXPECT_EQ(player()->dataTrePet.getPetPage("Slime")->Lv, 2);
  EXPECT_EQ(achievements()->dataAchieve.getAchievePage("FishCount")->getCount(), 77);
  EXPECT_NE(achievements()->dataAchieve.getFishPage("Normal_0"), nullptr) << "what it lacks has its default";
}

// The server has made the player, but the game never heard of it. What lies on the phone is somebody else's.
TEST_F(JourneyAccount, ANewPlayerGetsHerLessons) {
  GameData::SaveGameData(DB_SOCIAL_ID, kAccount);
  enter(R"("player": {"level": 30})");
  settle();
  journey_->kill();
  GameData::SaveGameData(DB_SOCIAL_ID, false);
  journey_->launch();
  tap("Bg_Title_1/Button_Start");
  tap("Button_CreatCharacter");
  serverAway("INIT_PLAYER", 1000, true);
  tap("TextField_NickName");
  driver().type("Pip");
  tap("Button_Yes");
  const auto asked = [] {
    return server().control("requests").dump().find("INIT_PLAYER") != std::string::npos;
  };
  ASSERT_TRUE(driver().listen(asked, 20));
  journey_->kill();
  serverBack("INIT_PLAYER");
  journey_->launch();
  tap("Bg_Title_1/Button_Start");
  ASSERT_TRUE(driver().until([] { return hub() != nullptr; }, 20));
  EXPECT_EQ(data()->getTutorial(), Lesson::Sailing);
  EXPECT_EQ(player()->getLevel(), 1);
}

// It is tried again at every start, but in vain is no reason to end the game.
TEST_F(JourneyAccount, ASaveThatTheServerNeverTakesLocksNobodyOut) {
  enter(R"("player": {"level": 3})");
  for (int start = 0; start < 3; ++start) {
    SCOPED_TRACE(start);
    player()->setGold(5000 + start);
    serverRefuses("SAVE_USER_DATA", -1, 1000);
    data()->requestSaveUserData();
    settle();
    step(1);
    EXPECT_FALSE(driver().shows("Text_Contents"));
    EXPECT_FALSE(data()->RequestStopFlag);
    // What can be saved is saved, and the rest is still hers.
    data()->requestSaveTileData();
    settle();
    journey_->kill();
    enter();
    EXPECT_EQ(player()->getGold(), 5000 + start);
  }
}

}  // namespace
}  // namespace game
