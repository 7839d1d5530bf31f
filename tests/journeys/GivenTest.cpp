// What was paid for or collected is on its way to the server, and the player goes on with another phone.
#include <set>

#include "engine/Format.h"
#include "game/core/ExitReason.h"
#include "game/sync/DataManager.h"
#include "game/sync/Parcels.h"
#include "phone/AppStore.h"
#include "phone/Belongings.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr const char* kAccount = "Gmina";

class JourneyGiven : public InHub {
 protected:
  void TearDown() override {
    serverBack("SAVE_USER_DATA");
    journey_->takePhone("");
  }
  static void take(const char* phone) {
    journey_->takePhone(phone);
    GameData::SaveGameData(DB_SOCIAL_ID, kAccount);
  }

  static std::function<void()> press(std::vector<const char*> names) {
    return [names] {
      for (const char* name : names) tap(name);
    };
  }
  static void pay() {
    hub()->GoToShopLayer(kTabDia);
    hub()->find<ListView>(format("ListView_Shop_%d", kTabDia))->jumpToItem("d_120");
    for (const char* name : {"d_120/Button_Buy", "Button_Yes", "Button_Pay"}) tap(name);
  }
  // Takes a letter out of the box that holds only this one, and everything of it is on its way.
  static void open(Letter letter) {
    const std::string body = R"({"user_id": "%s", "type": "%s", "count": %d})";
    server().control("mail", format(body, kAccount, letter.type, letter.count));
    letter.id = known(kAccount)["mail"][0].text("event_id");
    bool given = false;
    send(data(), takeLetter(letter, [&](bool ours) { given = ours; }));
    EXPECT_TRUE(driver().until([&] { return given; }, 5)) << letter.type;
  }

  static void collect() {
    server().control("mail", format(R"({"user_id": "%s", "type": "dia", "count": 120})", kAccount));
    tap("Button_Mail");
    tap("Panel_Mail_1/Button_Get");
  }
};

TEST_F(JourneyGiven, ComesOnceThoughAnotherPhoneWentOn) {
  const std::pair<const char*, void (*)()> ways[] = {{"paid for", pay}, {"collected", collect}};
  for (const auto& [words, act] : ways) {
    for (const bool handled : {false, true}) {
      SCOPED_TRACE(format("%s, and %s lost", words, handled ? "the save's answer is" : "its save is"));
      OnPhone::SetUp();
      take("");
      enter(R"("player": {"level": 30, "dia": 700})");
      serverAway("SAVE_USER_DATA", 1000, handled);
      act();
      EXPECT_TRUE(driver().until([] { return player()->getDia() == 820; }, 5));
      step(1);
      journey_->kill();
      serverBack("SAVE_USER_DATA");

      take("other");
      enter();
      data()->addUserData(Purse::Dia, -50, true);
      pass(61);
      settle();
      for (int start = 0; start < 2; ++start) {
        take("");
        enter();
        EXPECT_TRUE(driver().until([] { return player()->getDia() == 770; }, 5)) << player()->getDia();
        step(1);
        settle();
        EXPECT_EQ(player()->getDia(), 770);
        EXPECT_EQ(stored().count("dia"), 770);
        EXPECT_TRUE(phone::AppStore::open().empty());
      }
    }
  }
}

// What she gets and what it costs, or the note that it was given, travel in several saves. One of them is
// lost, the game dies, and she goes on with another phone.
TEST_F(JourneyGiven, ArrivesWholeOrNotAtAll) {
  const auto letter = [](Letter letter) { return [letter] { open(letter); }; };
  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"a treasure", letter({.type = "treasure", .count = 30, .choice = "Legend_2"})},
      {"a pet", letter({.type = "pet", .count = 300, .choice = "Slime"})},
      {"fish", letter({.type = "fish", .count = 200, .choice = "Boss_2"})},
      {"clothes", letter({.type = "equip", .count = 1, .choice = "Costume_3"})},
      {"boxes", letter({.type = "nbox", .count = 10})},
      {"a boost", letter({.type = "c_buffgold", .count = 24})},
      {"hair", press({"Button_Upgrade", "Panel_Hair_2/Button_Buy_1_gold", "Button_YES"})},
      {"a pet's level", press({"Button_Pet", "Panel_Pet_2/Button_Buy_1_dia", "Button_YES"})},
      {"an aquarium",
       press({"Button_FishBowl", "Button_FishBowl_Upgrade", "Panel_Ship_1/Button_Buy_1_gold", "Button_YES"})},
  };
  const auto begin = [this] {
    OnPhone::SetUp();
    take("");
    enter(R"("player": {"level": 30, "dia": 700, "gold": 5000000}, "pet": {"Slime": {"Lv": 1, "Cnt": 300}},
             "bowl": {"bowl1": {"fish": [], "time": [], "savegold": 0, "level": 3}})");
  };
  for (const auto& [words, act] : deeds) {
    begin();
    act();
    std::set<std::string> saves;
    for (const std::string& type : requests())
      if (type.starts_with("SAVE") && type != "SAVE_AVATAR") saves.insert(type);
    for (const std::string& lost : saves) {
      SCOPED_TRACE(format("%s without %s", words, lost));
      begin();
      serverAway(lost);
      const phone::Belongings::Values before = phone::Belongings().read();
      act();
      const auto otherArrived = [&saves, &lost = lost] {
        bool arrived = saves.size() == 1;
        server().control("requests")["requests"].each([&](std::string_view, const Json& one) {
          arrived |= one.text("request") != lost && saves.contains(one.text("request"));
        });
        return arrived;
      };
      EXPECT_TRUE(driver().until(otherArrived, 5));
      const int64_t since = now();
      const phone::Belongings::Values had = phone::Belongings().read();
      journey_->kill();
      serverBack(lost);

      take("other");
      enter();
      data()->requestSaveUserData();
      settle();
      journey_->kill();
      for (const int start : {1, 2}) {
        SCOPED_TRACE(format("at start %d", start));
        take("");
        enter();
        step(1);
        settle();
        const phone::Belongings mine;
        const auto differences = [&](const phone::Belongings::Values& than) {
          return mine.differences(than, mine.read(), now() - since + 1);
        };
        // What was bought, and not given, may have stayed behind together with its price.
        const bool stayedBehind = player()->dataPlayer.given.empty() && differences(before).empty();
        EXPECT_EQ(stayedBehind ? std::vector<std::string>() : differences(had), std::vector<std::string>());
        journey_->kill();
      }
    }
  }
}

// She buys or takes something here after signing in on another phone, or without a network, and looks for it
// there. That phone saves also what comes by itself, such as hearts and fish of the crew, and what is only
// looked at.
TEST_F(JourneyGiven, ComesWithItsPriceThoughSheLooksForItElsewhere) {
  const struct {
    const char* what;
    std::function<void()> open, get;
  } deeds[] = {
      {"a pet's level", press({"Button_Pet"}), press({"Panel_Pet_2/Button_Buy_1_dia", "Button_YES"})},
      {"hair", press({"Button_Upgrade"}), press({"Panel_Hair_2/Button_Buy_1_gold", "Button_YES"})},
      {"a boost", [] { hub()->GoToShopLayer(kTabMileage); }, press({"m_buffgold/Button_Buy", "Button_Yes"})},
      {"a gift for playing", [] { hub()->GoToDailyRewardLayer(); }, press({"Button_Daily_1"})},
  };
  const auto giftsTaken = [] { return player()->dailyRecord->DCount; };
  for (const auto& [what, open, get] : deeds) {
    for (const bool offline : {false, true}) {
      SCOPED_TRACE(format("%s, %s", what, offline ? "without a network" : "signed in elsewhere"));
      OnPhone::SetUp();
      take("");
      enter(R"("player": {"level": 30, "dia": 700, "gold": 5000000, "mileage": 90, "heart": 3},
               "pet": {"Slime": {"Lv": 1, "Cnt": 300}}, "dailyreward": {"DPlayTime": 9000},
               "bowl": {"bowl1": {"fish": ["Normal_0"], "time": [1], "savegold": 0, "level": 1}},
               "achievement": {"Normal_0": {"Count": 100, "Reward": 100}})");
      const phone::Belongings::Values before = phone::Belongings().read();
      open();
      settle();
      offline ? serverAway() : void(signInAs("other"));
      get();
      step(1);
      EXPECT_EQ(words("Text_Contents") == exitReason(-777), !offline);
      const phone::Belongings::Values had = phone::Belongings().read();
      const int gifts = giftsTaken();
      journey_->kill();
      serverBack();
      pass(20 * 60);

      take("other");
      journey_->crew = true;
      enter();
      step(5);
      tap("Button_FishBowl");
      step(1);
      driver().back();
      journey_->toBackground();
      waitWithoutTime([] { return Http::waiting() == 0; });
      journey_->kill();
      journey_->crew = false;

      take("");
      enter();
      const phone::Belongings mine;
      phone::Belongings::Values has = mine.read();
      // What she didn't touch here may have grown there: the crew's fish, and the aquarium's coins.
      for (size_t i = 0; i < has.size(); ++i)
        if (had[i] == before[i]) has[i] = had[i];
      EXPECT_EQ(mine.differences(had, has, 30 * 60), std::vector<std::string>());
      EXPECT_EQ(giftsTaken(), gifts);
    }
  }
}

// The first phone was put away in the aquarium, and killed in its sleep: it never heard that the coins which
// her fish had just earned were saved.
TEST_F(JourneyGiven, StaysAsTheSecondPhoneLeavesIt) {
  OnPhone::SetUp();
  take("");
  enter(R"("bowl": {"bowl1": {"fish": ["Normal_0"], "time": [1], "savegold": 0, "level": 1}},
           "achievement": {"Normal_0": {"Count": 100, "Reward": 100}})");
  tap("Button_FishBowl");
  step(1);
  pass(600);
  step(0.1);
  const auto saved = [] { return known(kAccount)["bowl"].count("times"); };
  const int64_t before = saved();
  journey_->toBackground();
  waitWithoutTime([&] { return saved() > before; });
  journey_->kill();
  pass(60);

  take("other");
  enter();
  for (const char* name : {"Button_FishBowl", "Button_FishBowl_Fish", "Button_Reset", "Button_Close"})
    tap(name);
  driver().back();
  EXPECT_TRUE(player()->bowls[0].fish.empty());
  step(1);
  settle();
  journey_->kill();

  take("");
  enter();
  EXPECT_TRUE(player()->bowls[0].fish.empty());
  step(1);
  EXPECT_EQ(known(kAccount)["bowl"]["bowl1"]["fish"].dump(), "[]");
}

}  // namespace
}  // namespace game
