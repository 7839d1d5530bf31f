// What the player has won or bought is hers, whenever and however the game ends, and whether or not the
// server answers.
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <set>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Store.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/ExitReason.h"
#include "game/hub/MapScene.h"
#include "game/stage/FishObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Parcels.h"
#include "phone/Angling.h"
#include "phone/Belongings.h"
#include "tests/hub/InHub.h"

namespace game {

using phone::Angling;

namespace {

using Changes = std::vector<std::string>;

// leave() and end() share the work. BackKey ends the game through its own menu, Window and
// Background both put it in the background, and just Background and Killed are killed afterwards.
// Killed gets no call that would let it save first.
enum class End { BackKey, Window, Background, Killed };
constexpr std::pair<End, const char*> kEnds[] = {{End::BackKey, "by the back key"},
                                                 {End::Window, "by its window"},
                                                 {End::Background, "in the background"},
                                                 {End::Killed, "without a word"}};

// The static serverAway() and serverBack() hide those of InHub and note in lost_ which kinds of
// request were cut off, so that one serverBack() without arguments restores them all, in whatever
// mix a test made.
class JourneyKept : public InHub {
 protected:
  void SetUp() override {
    InHub::SetUp();
    lost_.clear();
  }
  // Runs also when a failed ASSERT leaves a test early, so the next test doesn't inherit a server
  // that is still away.
  void TearDown() override { serverBack(); }

  // --- the server

  // Nothing of that kind arrives any more.
  static void serverAway(const std::string& request = "*") {
    InHub::serverAway(request);
    lost_.push_back(request);
  }
  static void serverBack() {
    // Goes by the names that were noted, so a second call finds an empty list and does nothing.
    // expectKept() and TearDown() may therefore both call it.
    for (const std::string& request : lost_) InHub::serverBack(request);
    lost_.clear();
  }

  // --- the end of the game, and the next start

  static void leave(End how) {
    if (how == End::BackKey) {
      // Layers may be open above the question whether to quit, so there are up to nine rounds of
      // back and YES. A round that finds no Button_YES just goes on, as the tap's result isn't
      // checked.
      for (int i = 0; i < 9 && !Director::get().ended(); ++i) {
        driver().back();
        step(0.5);
        driver().tap("Button_YES");
      }
      EXPECT_TRUE(Director::get().ended());
    } else if (how != End::Killed) {
      journey_->toBackground();
    }
  }
  // A game that is asked to end still finishes what it has begun.
  static void end(End how) {
    // After the back key the game has already ended. With Window it was sent to the background and
    // is left to finish by itself, which is the difference from Background.
    if (how == End::Background || how == End::Killed) journey_->kill();
  }
  // In which the hub saves some of it.
  static void aMinutePasses() {
    pass(61);
    step(0.1);
  }
  static void emptyPhone() {
    // The file is removed first and the same path opened again, so the store starts with nothing
    // and the next enter() depends on what the server has.
    std::filesystem::remove(Store::get().path());
    Store::get().open(Store::get().path());
  }

  // Ends the game, and finds everything again: at the next start, at the one after it, and on an empty
  // phone, where a copy shows that was never sent.
  static void expectKept(End how) {
    // Taken before the game ends and not renewed, so the tolerance for things that change with
    // time grows along. Each start lets 61 seconds pass, so at the third one it is at least 2 * 61
    // + 1 = 123 seconds.
    const int64_t since = now();
    leave(how);
    // Read between leave() and end(): what the game still changes on its way out counts as hers,
    // and the kill comes after it.
    const phone::Belongings::Values before = phone::Belongings().read();
    end(how);
    // The server must answer again before the first start, since the phone's copy has to reach it
    // before the third start takes that copy away.
    serverBack();
    for (const int start : {1, 2, 3}) {
      SCOPED_TRACE(start < 3 ? format("at start %d", start) : "on an empty phone");
      if (start == 3) emptyPhone();
      enter();
      const phone::Belongings mine;
      EXPECT_EQ(mine.differences(before, mine.read(), now() - since + 1), Changes());
      aMinutePasses();
      settle();
      journey_->kill();
    }
  }

  // --- what the player does

  static void press(std::initializer_list<const char*> names) {
    for (const char* name : names) {
      tap(name);
      // Gives the game time to bring up the layer or question that holds the next button.
      step(0.4);
    }
  }
  static void buy(const std::string& product, int shelf) {
    hub()->GoToShopLayer(shelf);
    // The product may lie outside the visible part of the list, where its button couldn't be
    // tapped.
    hub()->find<ListView>(format("ListView_Shop_%d", shelf))->jumpToItem(product);
    // The pointer into the temporary string holds until the end of this statement, and press() has
    // done its taps by then.
    press({(product + "/Button_Buy").c_str(), "Button_Yes"});
  }
  static void buyHair() { press({"Button_Upgrade", "Panel_Hair_2/Button_Buy_1_gold", "Button_YES"}); }
  static void raisePet() { press({"Button_Pet", "Panel_Pet_2/Button_Buy_1_dia", "Button_YES"}); }
  static void raiseBowl() {
    press({"Button_FishBowl", "Button_FishBowl_Upgrade", "Panel_Ship_1/Button_Buy_1_gold", "Button_YES"});
  }
  // Some fish, and the angler is tired.
  static void tire(const std::function<void()>& atTheEnd = [] {}) {
    // Goes straight to the stage without the hub's buttons. A failed ASSERT in here leaves just
    // this helper, and the calling test goes on.
    Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
    ASSERT_TRUE(driver().until([] { return Angling::stage() && Angling::stage()->isRunning(); }, 20));
    Angling angling(driver());
    // Six rounds of 2.2 seconds, about 13 seconds of fishing. A round in which no fish is there
    // just waits.
    for (int i = 0; i < 6; ++i) {
      if (FishObject* fish = Angling::anyFish()) angling.pullAt(fish);
      step(2.2);
    }
    // The hook runs while the angler still has her strength, so a server that it takes away is
    // gone before the run can end and report its result.
    atTheEnd();
    Angling::stage()->getPlayer()->setHP(1);
  }
  static void fish(const std::function<void()>& atTheEnd = [] {}) {
    tire(atTheEnd);
    ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Result"); }, 30));
  }
  static void sweep() {
    hub()->showGameResult();
    ASSERT_TRUE(driver().until([] { return driver().shows("Panel_Result"); }, 5));
    step(1);
  }

  static inline std::vector<std::string> lost_;
};

// Has something for every deed: 500 coins wait in the aquarium, 300 Slimes allow a pet's level,
// mileage pays for the boost, and Map1 is cleared for the sweep. The level of 60 is what the test
// of two saves in one second counts from.
constexpr const char* kRich =
    R"("player": {"level": 60, "gold": 5000000, "dia": 9000, "tovel": 500, "mileage": 90, "heart": 5,
                  "mapinfo": {"Map1": {"map_clear": 200}}, "itemcount": [5, 5, 5, 5, 0]},
       "pet": {"Slime": {"Lv": 1, "Cnt": 300}},
       "bowl": {"bowl1": {"fish": [], "time": [], "savegold": 500, "level": 3}})";

struct Deed {
  const char* what;
  std::function<void()> act;
};

// The server doesn't answer, and the game is killed.
TEST_F(JourneyKept, WhatTheServerNeverHeard) {
  const Deed deeds[] = {
      {"gold", [] { buy("g_300", kTabGold); }},
      {"hearts", [] { buy("h_10", kTabHeart); }},
      {"a boost", [] { buy("m_buffgold", kTabMileage); }},
      {"a box", [] { buy("g_rare", kTabGacha); }},
      {"a level",
       [] {
         press({"Button_Upgrade", "Button_LevelUp", "Button_YES"});
       }},
      {"hair", buyHair},
      {"a pet's level", raisePet},
      {"a ship",
       [] {
         press({"Button_Ship", "Panel_Ship_2/Button_Buy_1_gold", "Button_YES"});
       }},
      {"an aquarium", raiseBowl},
      {"the aquarium's coins",
       [] {
         press({"Button_FishBowl", "Button_Gold"});
       }},
      {"the kraken's wounds",
       [] {
         // Set directly instead of fighting, so the save has to be asked for by hand, and the step
         // gives it a frame.
         player()->setWBHp(1234);
         data()->requestSaveWorldBoss();
         step(0.1);
       }},
      {"a sweep", sweep},
  };
  for (const Deed& deed : deeds) {
    SCOPED_TRACE(deed.what);
    OnPhone::SetUp();
    enter(kRich);
    const phone::Belongings mine;
    const phone::Belongings::Values before = mine.read();
    // Cut off before the deed, so what is found later can come from nowhere but the phone.
    serverAway();
    deed.act();
    // Without this a deed whose buttons did nothing would pass, as expectKept() would compare two
    // equal states.
    EXPECT_NE(mine.read(), before) << "nothing was bought";
    expectKept(End::Killed);
  }
}

// The server dies while she plays, and its file of players is empty or damaged. It knows nobody any more, and
// her phone does.
TEST_F(JourneyKept, WhatTheServerHasLost) {
  // The letter that the first day brings has something in it for her.
  const auto readPost = [] {
    const Json post = known()["mail"][0];
    // Stays empty until the answer comes. No answer within five seconds and a letter that isn't
    // hers both give false, and the optional is read only once it has a value.
    std::optional<bool> ours;
    const Letter letter{post.text("event_id"), post.text("type"), post.integer("count")};
    send(data(), takeLetter(letter, [&](bool given) { ours = given; }));
    return driver().until([&] { return ours.has_value(); }, 5) && *ours;
  };
  for (const bool damaged : {false, true}) {
    SCOPED_TRACE(damaged ? "damaged" : "empty");
    OnPhone::SetUp();
    enter(R"("player": {"level": 60, "gold": 5000000, "dia": 9000}, "pet": {"Slime": {"Lv": 1, "Cnt": 300}},
             "achievement": {"Medal_Adult": {"Count": 1}})");
    raisePet();
    settle();
    // With the day of the gift at 0, the NEXT_DAY request that follows brings the letter which
    // readPost() then takes.
    server().control("player", format(R"({"user_id": "%s", "dailygift": {"day": 0}})", userId()));
    askAs(NativeManager::getInstance()->DeviceId, GameData::LoadGameData(DB_SSO_KEY),
          R"("request_type": "NEXT_DAY")");
    EXPECT_TRUE(readPost());
    settle();
    const phone::Belongings::Values before = phone::Belongings().read();
    const int64_t since = now();
    const std::string players = driver().scratch() + "/server/players";
    server().stop();
    // Damaged means a file of the old size full of zero bytes, empty means one of no bytes. The
    // server is stopped first, so it can't write over either of them.
    const std::string zeros(damaged ? std::filesystem::file_size(players + ".sqlite") : 0, '\0');
    ASSERT_TRUE(Files::write(players + ".sqlite", zeros));
    ASSERT_TRUE(server().start());
    EXPECT_EQ(std::filesystem::exists(players + ".damaged.sqlite"), damaged);
    // This save is how the game finds out: the server doesn't know the player, requests stop, and
    // she is told so.
    data()->requestSaveUserData();
    ASSERT_TRUE(driver().until([] { return data()->RequestStopFlag; }));
    EXPECT_TRUE(driver().until([] { return words("Text_Contents") == exitReason(kNetworkFail); }));
    journey_->kill();
    pass(1);

    journey_->launch();
    // To the server she is new, so she has to make a character again. Her belongings must
    // nevertheless come from the phone and not from a beginner's defaults.
    press({"Bg_Title_1/Button_Start", "Button_CreatCharacter", "TextField_NickName"});
    driver().type("Mina");
    press({"Button_Yes"});
    ASSERT_TRUE(driver().until([] { return hub() != nullptr; }, 30));
    const phone::Belongings mine;
    EXPECT_EQ(mine.differences(before, mine.read(), now() - since + 1), Changes());
    EXPECT_EQ(data()->getTutorial(), 0) << "she has had her lessons";
    settle();
    EXPECT_EQ(stored().count("level"), player()->getLevel());
    // The server that started over must have a letter for her again, and she must be able to take
    // it.
    EXPECT_TRUE(readPost());
  }
}

// Within a minute after a run, while counts still wait for the next batch.
TEST_F(JourneyKept, ARunWhateverEndsTheGame) {
  for (const auto& [how, words] : kEnds) {
    SCOPED_TRACE(words);
    OnPhone::SetUp();
    enter(kRich);
    fish();
    press({"Panel_Result/Button_OK"});
    ASSERT_TRUE(driver().until([] { return hub() != nullptr; }, 20));
    step(1);
    expectKept(how);
  }
}

TEST_F(JourneyKept, TheResultOfAServerThatWasLost) {
  enter(kRich);
  // Uses tire() and not fish(), because without a server the network question comes up where
  // fish() would wait for the result panel.
  tire([] { serverAway(); });
  ASSERT_TRUE(driver().until([] { return asks("P_NetworkFail"); }, 30));
  expectKept(End::Killed);
}

TEST_F(JourneyKept, ATripGoesOnWhenItsSavesGetThrough) {
  enter(kRich);
  // Here just the player's save is lost. The result panel still appears, as fish() demands, and
  // the wait question comes with it.
  fish([] { serverAway("SAVE_USER_DATA"); });
  ASSERT_TRUE(driver().until([] { return asks("P_NetworkWait"); }, 30));
  serverBack();
  settle();
  step(1);
  EXPECT_TRUE(asks("P_NetworkWait")) << "it stays until she has read it";
  press({"Button_OK", "Panel_Result/Button_OK"});
  EXPECT_TRUE(driver().until([] { return hub() != nullptr; }, 20));
}

// The price and the goods travel in several saves. One of them is lost, and the game dies.
TEST_F(JourneyKept, APurchaseIsWholeOrNotThere) {
  const Deed deeds[] = {
      {"gold", [] { buy("g_300", kTabGold); }},
      {"ten boxes", [] { buy("g_rare10", kTabGacha); }},
      {"hair", buyHair},
      {"a pet's level", raisePet},
      {"an aquarium", raiseBowl},
  };
  for (const Deed& deed : deeds) {
    OnPhone::SetUp();
    enter(kRich);
    deed.act();
    // The first round runs with the server present, to learn which kinds of save the deed sends.
    // Each kind then gets a round of its own on a fresh phone, so three kinds make four rounds.
    std::set<std::string> saves;
    for (const std::string& type : requests())
      if (type.starts_with("SAVE") && type != "SAVE_AVATAR") saves.insert(type);
    // With a single save there would be nothing to tear apart, and the rounds below would prove
    // little.
    EXPECT_GT(saves.size(), 1u) << deed.what;
    for (const std::string& type : saves) {
      SCOPED_TRACE(std::string(deed.what) + " without " + type);
      OnPhone::SetUp();
      enter(kRich);
      serverAway(type);
      deed.act();
      // What she had right after the deed is the measure, so the phone must make up for the save
      // that was lost.
      expectKept(End::Killed);
    }
  }
}

TEST_F(JourneyKept, TheLaterOfTwoSavesInOneSecond) {
  enter(kRich);
  press({"Button_Upgrade", "Button_LevelUp"});
  const int64_t before = now();
  // Waits for the clock to turn, so that a whole second lies ahead for both purchases.
  driver().until([&] { return now() != before; });
  EXPECT_TRUE(driver().tap("Button_YES"));
  // Lets the first save be answered while the clock stands still. The server then has level 61,
  // and the second purchase stays on the phone with a stamp of the same second.
  waitWithoutTime([] { return Http::waiting() == 0; });
  serverAway();
  EXPECT_TRUE(driver().tap("Button_LevelUp"));
  step(0.4);
  EXPECT_TRUE(driver().tap("Button_YES"));
  EXPECT_EQ(now(), before + 1) << "too slow for one second";
  // From 60 by two purchases. A start that took the server's copy because its stamp is equal would
  // show 61.
  EXPECT_EQ(player()->getLevel(), 62);
  expectKept(End::Killed);
}

TEST_F(JourneyKept, ABoostWhateverEndsTheGame) {
  for (const auto& [how, words] : kEnds) {
    SCOPED_TRACE(words);
    OnPhone::SetUp();
    enter(kRich);
    buy("m_buffgold", kTabMileage);
    // Makes sure that the boost is running, as otherwise expectKept() would compare two states
    // without one.
    EXPECT_GT(player()->dailyRecord->BGold, 86000);
    expectKept(how);
  }
}

// What the crew has fished with them stays, too.
TEST_F(JourneyKept, ChargesThatWereUsed) {
  for (const auto& [how, words] : kEnds) {
    SCOPED_TRACE(words);
    OnPhone::SetUp();
    journey_->crew = true;
    enter(R"("player": {"af_count": 300})");
    // Below 299 means that at least two charges are gone. The crew is then stopped, so it can't
    // use more of them at the starts that follow.
    EXPECT_TRUE(driver().until([] { return player()->getAutoFishCount() < 299; }, 600));
    journey_->crew = false;
    expectKept(how);
  }
}

// The phone sleeps while its player goes on elsewhere for an hour.
TEST_F(JourneyKept, TheHourOnAnotherPhone) {
  enum { Refused, KilledAsleep, KilledWithoutNetwork };
  for (const auto& [how, words] :
       {std::pair(Refused, "woken and refused"), std::pair(KilledAsleep, "killed in its sleep"),
        std::pair(KilledWithoutNetwork, "woken without a network, and killed")}) {
    SCOPED_TRACE(words);
    OnPhone::SetUp();
    enter(R"("player": {"level": 30, "gold": 700})");
    press({"Button_Upgrade"});
    journey_->toBackground();
    pass(60);
    const std::string key = signInAs("other");
    pass(3600);
    // Saved with the key of the other phone. Level and gold differ from those of the sleeping
    // phone, so the checks below tell which copy has won.
    askAs("other", key,
          R"("request_type": "SAVE_USER_DATA", "setplayer": true, "level": 80, "gold": 123456)");
    askAs("other", key, R"("request_type": "SAVE_ACHIEVE_DATA", "FishCount": {"Count": 900, "Reward": 0})");
    pass(60);
    if (how == KilledWithoutNetwork) {
      serverAway();
      journey_->toForeground();
      // Makes the sleeping phone's copy the later one by the clock, a minute or more after the
      // other phone's save. It must lose all the same, and 701 must not come back.
      player()->setGold(701);
      data()->requestSaveUserData();
      step(5);
      journey_->kill();
      serverBack();
    } else if (how == Refused) {
      journey_->toForeground();
      step(1);
      // The minute makes the woken game save, and the refusal of that request brings up the
      // message whose OK ends the game.
      aMinutePasses();
      ASSERT_TRUE(driver().until([] { return driver().shows("Text_Contents"); }, 20));
      tap("Button_OK");
      EXPECT_TRUE(Director::get().ended());
    } else {
      journey_->kill();
    }
    // The first start must take over what the other phone saved, and the second shows that the
    // first hasn't overwritten it.
    for (int start = 0; start < 2; ++start) {
      enter();
      EXPECT_EQ(player()->getLevel(), 80);
      EXPECT_EQ(player()->getGold(), 123456);
      EXPECT_EQ(achievements()->dataAchieve.getAchievePage("FishCount")->getCount(), 900);
      aMinutePasses();
      EXPECT_EQ(stored().integer("level"), 80);
    }
  }
}

// She signs in there while the boat is out here, and only looks around.
TEST_F(JourneyKept, ATripWhileAnotherPhoneLooksIn) {
  enter(kRich);
  // The other phone signs in but saves nothing of its own. Unlike after the hour elsewhere, what
  // this phone has just fished must therefore survive, though its session is refused with -777.
  tire([] { signInAs("other"); });
  ASSERT_TRUE(driver().until([] { return words("Text_Contents") == exitReason(-777); }, 30));
  expectKept(End::Killed);
}

TEST_F(JourneyKept, ATripThatWasPaid) {
  constexpr Tile kThere{12, 5};
  for (const auto& [how, words] : kEnds) {
    SCOPED_TRACE(words);
    OnPhone::SetUp();
    enter(R"("player": {"level": 30, "dia": 100, "map": 1, "mapinfo": {"Map1": {"map_clear": 100}}})");
    press({"Button_Start"});
    TileMapLayer* sea = hub()->mapScene()->seaMap();
    // Turns the tile into a place on the map and then on the screen, so the tap lands on it
    // wherever the map is scrolled.
    driver().tapAt(sea->map()->toCanvas(sea->IndexToPosition(kThere)));
    press({"Button_DirectMove"});
    // The trip costs 2 of 100 and is paid at once. After both starts it must still be 98, neither
    // paid twice nor given back, with the boat at its goal.
    EXPECT_EQ(player()->getDia(), 98);
    leave(how);
    end(how);
    for (int start = 0; start < 2; ++start) {
      enter();
      EXPECT_EQ(player()->getDia(), 98);
      EXPECT_EQ(data()->getNowTileMapIndex(), kThere);
      aMinutePasses();
      journey_->kill();
    }
  }
}

}  // namespace
}  // namespace game
