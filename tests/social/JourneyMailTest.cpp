/*
 * Sends letters through the test server, collects them in the hub's mailbox and compares purses,
 * items and the letters left. Collecting asks the server with DEL_MAIL to take the letter away,
 * and the gift is paid on its answer. Many tests therefore delay, lose or falsify that answer, or
 * kill the game before it comes, and then start again to see that the gift is paid once and not
 * twice.
 */
#include <gtest/gtest.h>

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/hub/MainScene.h"
#include "game/player/StatsManager.h"
#include "game/stage/PlayScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// Rows count from 1, and when a letter is gone the next one moves up. That is why nearly every
// test takes its letters from Panel_Mail_1.
class JourneyMail : public InHub {
 protected:
  // The kind goes out as "index" and chooses the letter's title and words; days is how long it
  // lasts.
  static void send(const std::string& type, int count = 1, int kind = 7, int days = 7) {
    server().control(
        "mail", format(R"({"user_id": "%s", "type": "%s", "count": %d, "index": %d, "days": %d})", userId(),
                       type, count, kind, days));
  }
  // A failed ASSERT leaves only this helper, not the test that called it, so later taps still run
  // and may fail as well.
  static void open() {
    tap("Button_Mail");
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_MailTitle"); }));
  }
  // The first row, whose gift comes with a popup.
  static void collect() {
    tap("Panel_Mail_1/Button_Get");
    // The long limit leaves room for lost answers that are asked for again, as in
    // SlowAndLostAnswersPayOnce.
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }, 60));
    const Node* popup = hub()->find("PopUpUI");
    EXPECT_LT(popup->find("Icon_dia")->canvasBox().top(), popup->find("Panel_DiaOnly")->canvasBox().top())
        << "it stays in its frame";
    tap("Button_OK");
    step(0.5);
  }
};

TEST_F(JourneyMail, EveryKindOfLetterBringsWhatItSays) {
  enter();
  // One row for each kind of letter: have reads the place where the gift lands, and more is what
  // it must grow by. For equipment that is the slot's state, and the slot is one below the number
  // in the name: Hair_12 is element 11. Rows without a content number skip the check of the words.
  const struct {
    const char* type;
    int count;
    std::function<int64_t()> have;
    int more;
    int kind = 7, content = 0;  // some kinds share their words
  } kLetters[] = {
      {"gold", 500, [] { return player()->getGold(); }, 500, 6, 6},
      {"dia", 30, [] { return player()->getDia(); }, 30, 11, 6},
      {"heart", 5, [] { return player()->getHeart(); }, 5, 8, 8},
      {"tstone", 7, [] { return player()->getTStone(); }, 7, 9, 8},
      {"dstone", 6, [] { return player()->getDStone(); }, 6, 10, 8},
      {"mileage", 4, [] { return data()->getUserData(Purse::Mileage); }, 4, 16, 8},
      {"gmedal", 3, [] { return data()->getUserData(Purse::GMedal); }, 3, 12, 12},
      {"net", 2, [] { return player()->getItem("net"); }, 2},
      {"chat", 9, [] { return player()->getItem("chat"); }, 9},
      {"ship", 8, [] { return player()->getItem("ship"); }, 8},
      {"spirit", 2, [] { return player()->getItem("spirit"); }, 2},
      {"Hair_12", 1, [] { return player()->equip(kEquipHair)[11]; }, kEquipOwned},
      {"Vehicle_A_3", 1, [] { return player()->equip(kEquipVehicle)[2]; }, kEquipOwned},
      {"Wing_3", 1, [] { return player()->equip(kEquipWing)[2]; }, kEquipOwned},
      {"Ship_3", 1, [] { return player()->equip(kEquipShip)[2]; }, kEquipOwned},
  };
  // All are sent first and then collected in the order of the table, so the letters must be listed
  // in the order they were sent.
  for (const auto& letter : kLetters) send(letter.type, letter.count, letter.kind);
  open();
  for (const auto& letter : kLetters) {
    SCOPED_TRACE(letter.type);
    if (letter.content) {
      EXPECT_EQ(words("Panel_Mail_1/Text_MailInfo"), text(format("Mail_content_%d", letter.content)));
    }
    const int64_t before = letter.have();
    collect();
    EXPECT_EQ(letter.have(), before + letter.more);
  }
  EXPECT_TRUE(driver().shows("Text_Nomail"));
  EXPECT_EQ(mails(), 0u);

  // Boosts, boxes and packages show themselves.
  tap("Button_Close");
  send("c_buffgold", 2);
  send("c_buffmove", 3);
  send("p_navy");
  send("p_gold30d");
  open();
  const int gold = player()->dailyRecord->BGold, move = player()->dailyRecord->BMove;
  const float luck = stats()->getNowLuckData();
  EXPECT_EQ(words("Panel_Mail_1/Text_RewardCount"), format(text("T_Mail_Hour"), 2));
  tap("Panel_Mail_1/Button_Get");
  // A boost brings no popup. The first is known to be done when the second, with its 3 hours, has
  // moved up into the first row.
  ASSERT_TRUE(driver().until(
      [] { return words("Panel_Mail_1/Text_RewardCount") == format(text("T_Mail_Hour"), 3); }));
  tap("Panel_Mail_1/Button_Get");
  ASSERT_TRUE(driver().until([] { return words("Panel_Mail_1/Text_MailInfo") == text("p_navy"); }));
  // Two hours are 7200 seconds. The 10 allow for the time that runs on while the letters are
  // opened.
  EXPECT_NEAR(player()->dailyRecord->BGold, gold + 2 * 3600, 10);
  EXPECT_NEAR(player()->dailyRecord->BMove, move + 3 * 3600, 10);
  tap("Panel_Mail_1/Button_Get");
  ASSERT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  tap("Button_OK");
  EXPECT_EQ(player()->equip(kEquipCostume)[20], kEquipOwned);
  EXPECT_GT(stats()->getNowLuckData(), luck);
  tap("Panel_Mail_1/Button_Get");
  ASSERT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  tap("Button_OK");
  step(0.5);
  // After the last package the layer is gone, while after the last plain gift above it stays and
  // shows Text_Nomail.
  EXPECT_FALSE(hub()->has("MailLayer"));
  EXPECT_EQ(player()->get30Gold(), 30);
  EXPECT_EQ(mails(), 0u);
}

TEST_F(JourneyMail, BoxesOpenOneAfterAnother) {
  enter();
  send("nbox", 12);
  send("mbox", 1);
  open();
  // What must be visible after each round: the second letter in the first row, then the note that
  // there is none.
  for (const char* left : {"Panel_Mail_1", "Text_Nomail"}) {
    tap("Panel_Mail_1/Button_Get");
    ASSERT_TRUE(driver().until([] { return hub()->has("SummonBoxLayer"); }));
    while (hub()->has("SummonBoxLayer")) {
      // Taps whichever of the buttons is there and ignores the misses, so the test needn't know
      // how many steps a box takes.
      for (const char* button : {"Button_ok", "Button_OK", "Button_Close"}) driver().tap(button);
      step(1);
    }
    EXPECT_TRUE(driver().shows(left));
  }
}

TEST_F(JourneyMail, SlowAndLostAnswersPayOnce) {
  enter();
  send("gold", 500);
  send("dia", 30);
  open();
  const int64_t gold = player()->getGold(), dia = player()->getDia();

  // Nothing can be touched until the first is settled, however long that takes.
  server().control("fault", R"({"request": "DEL_MAIL", "how": "slow", "seconds": 1})");
  tap("Panel_Mail_1/Button_Get");
  EXPECT_FALSE(driver().tap("Panel_Mail_2/Button_Get"));
  ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
  tap("Button_OK");
  // The server does its work but two of its answers are lost. The game has to ask again and still
  // pay the 30 dia once.
  serverAway("DEL_MAIL", 2, true);
  collect();
  EXPECT_EQ(player()->getGold(), gold + 500);
  EXPECT_EQ(player()->getDia(), dia + 30);
  EXPECT_TRUE(driver().shows("Text_Nomail"));
}

TEST_F(JourneyMail, ALetterOnItsWayArrivesAfterARestart) {
  enter();
  send("gold", 500);
  open();
  const int64_t gold = player()->getGold();
  serverAway("DEL_MAIL", 1, true);
  tap("Panel_Mail_1/Button_Get");
  // The letter is gone from the server while the gold is still the old sum. From here on only the
  // phone knows that 500 are owed.
  ASSERT_TRUE(driver().until([] { return known()["mail"].size() == 0; }));
  EXPECT_EQ(player()->getGold(), gold);
  enter();
  settle();
  EXPECT_EQ(player()->getGold(), gold + 500);
  // The first restart pays; the second shows that the note of the debt was cleared.
  enter();
  settle();
  EXPECT_EQ(player()->getGold(), gold + 500) << "and only once";

  // Phones have such lists: one letter has arrived, and the other is under way.
  send("gold", 70);
  // The first entry has no type and no count and must pay nothing. The second lacks "user" and
  // "choice" and must still pay its 70, so the total is 500 + 70 = 570.
  const std::string list =
      R"([{"user": "%s", "id": "post-1", "type": "", "count": 0, "choice": ""}, {"id": "%s", "type": "gold", "count": 70}])";
  const Json letter = known()["mail"][0];
  // Written before enter(), because the list is taken up when the game starts.
  GameData::SaveGameData(DB_LETTERS, format(list, userId(), letter.text("event_id")));
  enter();
  settle();
  EXPECT_EQ(player()->getGold(), gold + 570);
}

// A letter to everybody has the same id for all.
TEST_F(JourneyMail, WhatTheGuestCollectedStillWaitsForTheAccount) {
  const std::string account = "Gmina";
  enter();
  for (const std::string& id : {userId(), account})
    server().control("mail", format(R"({"user_id": "%s", "type": "gold", "count": 500})", id));
  // The guest collects first, then the saved social id makes the next start run as the account. A
  // record of collected letters that ignored the user would hide the account's own.
  for (const bool guest : {true, false}) {
    SCOPED_TRACE(guest ? "guest" : "account");
    if (!guest) GameData::SaveGameData(DB_SOCIAL_ID, account);
    enter(R"("player": {"gold": 0})");
    open();
    collect();
    EXPECT_EQ(player()->getGold(), 500);
    settle();
    journey_->kill();
  }
}

// It wasn't there, and then it was: an answer can be wrong.
TEST_F(JourneyMail, ALetterThatWasRefusedCanBeCollectedLater) {
  enter();
  send("gold", 500);
  open();
  const int64_t gold = player()->getGold();
  // An n of 0 says that no letter was removed, so nothing may be paid, but the letter must not be
  // marked as done either.
  server().control("fault", R"({"request": "DEL_MAIL", "answer": {"code": 0, "remove": {"n": 0}}})");
  tap("Panel_Mail_1/Button_Get");
  settle();
  serverRefuses("DEL_MAIL", -555);
  tap("Panel_Mail_1/Button_Get");
  // A refusal with an error code closes the layer, so it has to be opened again before the letter
  // can be collected.
  ASSERT_TRUE(driver().until([] { return !hub()->has("MailLayer"); }));
  EXPECT_EQ(player()->getGold(), gold);
  open();
  collect();
  EXPECT_EQ(player()->getGold(), gold + 500);
}

// Part of what is in them comes from the server, or is opened on the hub only.
TEST_F(JourneyMail, WhatComesLaterArrivesThoughTheGameEnds) {
  enter();
  send("p_dia30d");
  open();
  // Without a count the server stays away until serverBack(). The letter is then deleted while
  // what it promised is still outstanding.
  serverAway("BUY_DAILYGIFT");
  tap("Panel_Mail_1/Button_Get");
  ASSERT_TRUE(driver().until([] { return known()["mail"].size() == 0; }));
  step(1);
  journey_->kill();
  serverBack("BUY_DAILYGIFT");
  // The first start fetches the gift, and the second must not add another 30.
  for (int start = 0; start < 2; ++start) {
    enter();
    settle();
    EXPECT_EQ(player()->get30Dia(), 30);
  }

  // She leaves for the sea while her boxes are asked for, and the game dies there.
  send("nbox", 10);
  open();
  // Far more lost answers than the game can ask for before it is killed, so the letter is still
  // under way at the next start.
  serverAway("DEL_MAIL", 100, true);
  tap("Panel_Mail_1/Button_Get");
  journey_->kill();
  serverBack("DEL_MAIL");
  server().control("fault", R"({"request": "DEL_MAIL", "how": "slow", "seconds": 1})");
  serverAway("SAVE_MAIL");
  // Goes on without settle(), so that the slow answer arrives when the hub has already given way
  // to the stage.
  journey_->enterHub();
  Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  step(0.1);
  EXPECT_FALSE(hub());
  // The result is ignored on purpose: this only gives open requests up to 5 seconds before the
  // game is killed.
  driver().until([] { return Http::waiting() == 0; }, 5);
  journey_->kill();
  serverBack("SAVE_MAIL");
  // The count of boxes opened. It must be 10 after the first start and still 10 after the second.
  const auto opened = [] { return achievements()->dataAchieve.getAchievePage("Lotto")->getCount(); };
  for (int start = 0; start < 2; ++start) {
    enter();
    settle();
    EXPECT_EQ(opened(), 10);
  }
}

TEST_F(JourneyMail, AChoiceKeepsItsLetterUntilItIsMade) {
  enter();
  send("p_pet");
  open();
  // Empties the log of requests, so that the check after Button_Cancel sees only what came later.
  requests();
  tap("Panel_Mail_1/Button_Get");
  tap("Button_Cancel");
  EXPECT_FALSE(hub()->has("MailLayer"));
  EXPECT_TRUE(requests("DEL_MAIL").empty());
  open();
  tap("Panel_Mail_1/Button_Get");
  tap("Panel_1/Cell_1/Icon");
  tap("Button_ok");
  ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
  EXPECT_EQ(mails(), 0u);
}

TEST_F(JourneyMail, WhatAnotherPhoneHasTakenPaysNothing) {
  enter();
  send("gold", 500);
  open();
  const int64_t gold = player()->getGold();
  server().control("fault", R"({"request": "DEL_MAIL", "answer": {"code": 0, "remove": {"n": 0}}})");
  tap("Panel_Mail_1/Button_Get");
  settle();
  // One more second, in which a late popup would show itself.
  step(1);
  EXPECT_EQ(player()->getGold(), gold);
  EXPECT_FALSE(driver().shows("PopUpUI"));
}

TEST_F(JourneyMail, WhatRunsOutBeforeHerEyesIsHers) {
  enter();
  send("dia", 30, 2, 1);
  open();
  const int64_t dia = player()->getDia();
  EXPECT_EQ(words("Panel_Mail_1/Text_MailTitle"), text("Mail_title_2"));
  // An hour more than the single day the letter lasts. It was listed before that, so it must still
  // be there to collect.
  pass(25 * 3600);
  step(1);
  settle();
  step(0.5);
  // The new day's gifts and offers lie above the letters.
  for (int above = 0; above < 5 && !driver().shows("Panel_Mail_1/Button_Get"); ++above) {
    // Goes back one layer at a time and stops as soon as the row is visible; one step too many
    // would close the mailbox itself.
    driver().back();
    step(0.5);
  }
  collect();
  EXPECT_EQ(player()->getDia(), dia + 30);
}

// While she had it open.
TEST_F(JourneyMail, WhatHasComeMeanwhileKeepsTheRedDot) {
  enter();
  send("p_tresure");
  open();
  // Arrives after the list was fetched. Leaving the mailbox must not put out the dot on account of
  // the old list.
  send("gold", 500);
  tap("Panel_Mail_1/Button_Get");
  tap("Button_Cancel");
  settle();
  EXPECT_TRUE(hub()->find("Button_Mail")->find("UI_Noti")->visible());
}

TEST_F(JourneyMail, ThePostComesEveryMorning) {
  // Set for this one enter() only and taken back at once.
  journey_->morning = true;
  enter();
  journey_->morning = false;
  EXPECT_EQ(mails(), 1u);
  EXPECT_TRUE(hub()->find("Button_Mail")->find("UI_Noti")->visible());
}

}  // namespace
}  // namespace game
