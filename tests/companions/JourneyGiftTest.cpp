/*
 * Mails the player a gift or a ticket through the test server, opens it as the mail would and
 * follows the choice to its end. DEL_MAIL is the request that uses up the mail, so the tests make
 * it slow, lost, refused or empty and then compare what she owns with the mails that are left.
 * Some end the game in between and look again after the next start.
 */
#include <gtest/gtest.h>

#include "engine/Label.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// A gift in the box, as the mail hands it over.
class JourneyGift : public InHub {
 protected:
  // Returns the id of the last mail in the list, which is the one just sent.
  static std::string send(const std::string& type) {
    server().control("mail", R"({"user_id": ")" + userId() + R"(", "type": ")" + type + R"(", "count": 1})");
    const Json mail = known()["mail"];
    return mail[mail.size() - 1].text("event_id");
  }
  // Sends a new mail with each call, so two calls without a choice leave two mails.
  static void take(const std::string& type) {
    data()->inappItemApplication(type, true, send(type));
    step(0.5);
  }
  // What the choice has brought.
  static void accept() {
    // A failed assertion here leaves accept, not the test that called it.
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }, 30));
    tap("Button_OK");
    step(0.5);
  }
};

TEST_F(JourneyGift, PiecesGoWhereThePlayerWants) {
  enter(R"("treasure": {"Legend_7": {"Lv": 10, "Cnt": 0}, "Legend_2": {"Lv": 0, "Cnt": 4}})");
  take("p_tresure");
  tap("Button_ok");
  EXPECT_TRUE(driver().shows("Button_Cancel")) << "nothing is chosen yet";
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_Cancel"));

  // The first is complete and not offered. A lost answer is asked for again, and takes nothing away.
  tap("Panel_1/Cell_2/Icon");
  EXPECT_EQ(words("Text_Name"), text("Treasure_Legend_2"));
  serverAway("DEL_MAIL", 1, true);
  tap("Button_ok");
  accept();
  // The 4 she had and 30 from the gift, added once although the request went out twice.
  EXPECT_EQ(player()->dataTrePet.getTreasurePage("Legend_2")->getCount(), 34);
  EXPECT_EQ(mails(), 0u);
  EXPECT_FALSE(driver().shows("Button_Cancel"));
}

TEST_F(JourneyGift, WithoutAChoiceTheMailStays) {
  // Three pets are at level 7 and one is a level below, so there is still something to choose.
  enter(R"("pet": {"Slime": {"Lv": 7}, "Tovel": {"Lv": 7}, "Monkey": {"Lv": 7}, "LoveDragon": {"Lv": 6}})");
  take("p_pet");
  tap("Button_Cancel");
  EXPECT_EQ(mails(), 1u);
  // Now all four are at 7, and the next gift shows 4500 in place of a choice. Closing that leaves
  // its mail too, so there are two.
  player()->dataTrePet.getPetPage("LoveDragon")->setLevel(7);
  take("p_pet");
  EXPECT_EQ(words("Text_RewardCount"), "4500");
  tap("Button_Close_Popup");
  EXPECT_FALSE(driver().shows("Button_Cancel"));
  EXPECT_EQ(mails(), 2u);
}

TEST_F(JourneyGift, ALetterThatHasRunOutGivesNothing) {
  enter();
  // Read beforehand, as the test needs the difference and not a fixed count.
  const int caught = achievements()->dataAchieve.getFishPage("Boss_1")->getCount();
  take("p_fish");
  tap("Panel_1/Cell_2/Icon");
  // The answer is a success that has removed nothing: the mail was no longer there, so no fish may
  // be given for it.
  server().control("fault", R"({"request": "DEL_MAIL", "answer": {"code": 0, "remove": {"n": 0}}})");
  tap("Button_ok");
  EXPECT_TRUE(driver().until([] { return !driver().shows("Button_Cancel"); }, 3));
  EXPECT_EQ(achievements()->dataAchieve.getFishPage("Boss_1")->getCount(), caught);
}

TEST_F(JourneyGift, FishCountAndCostumesAreOwned) {
  enter();
  const int caught = achievements()->dataAchieve.getFishPage("Boss_1")->getCount();
  take("p_fish");
  // Pressed and released by hand, because a tap would leave no moment in between to look at the
  // name.
  const Vec2 second = driver().see("Panel_1/Cell_2/Icon")->canvasBox().centre();
  Director::get().touchBegan(0, second);
  EXPECT_EQ(words("Text_Name"), text("Boss_1")) << "a finger that still rests on it has chosen it";
  Director::get().touchEnded(0, second);
  tap("Button_ok");
  accept();
  EXPECT_EQ(achievements()->dataAchieve.getFishPage("Boss_1")->getCount(), caught + 200);
  take("p_ifuwant");
  tap("Panel_2/Cell_1/Icon");
  tap("Button_ok");
  accept();
  // Panel_1 holds five, so the first cell of Panel_2 is the sixth. The list counts from 0, which
  // makes Costume_22 number 21.
  EXPECT_EQ(player()->equip(kEquipCostume)[21], kEquipOwned) << "the sixth of eight: Costume_22";
}

// The phone's line broke while the answer was on its way, so she chooses again; the game dies before the
// next.
TEST_F(JourneyGift, TheLastChoiceCounts) {
  enter();
  // Asks for the player anew with each call, so it also holds after the restart.
  const auto pieces = [](const char* name) { return player()->dataTrePet.getTreasurePage(name)->getCount(); };
  take("p_tresure");
  tap("Panel_1/Cell_1/Icon");
  serverRefuses("DEL_MAIL", -888);
  tap("Button_ok");
  settle();
  // Legend_2 is third here because nothing is complete; above, without Legend_7, it was second.
  tap("Panel_1/Cell_3/Icon");
  serverAway("DEL_MAIL", 1, true);
  tap("Button_ok");
  // The server has used up the mail but the game hasn't heard of it. Only then is it killed, so
  // the pieces must come from what the next start makes good.
  ASSERT_TRUE(driver().until([] { return known()["mail"].size() == 0; }));
  journey_->kill();
  enter();
  settle();
  EXPECT_EQ(pieces("Legend_7"), 0);
  EXPECT_EQ(pieces("Legend_2"), 30);
}

// --- the two tickets

TEST_F(JourneyGift, ANameIsCheckedAndUsedAsOne) {
  enter();
  take("c_nickname");
  // The field still holds her own name, which is refused at once.
  tap("Button_Yes");
  EXPECT_TRUE(asks("T_Ch_SameName")) << "her own";
  tap("Button_OK");
  auto* field = hub()->find<TextField>("TextField_NickName");
  texts()->BadWordList = {"kraken"};
  field->setText("kraken");
  tap("Button_Yes");
  ASSERT_TRUE(asks("T_Ch_NoWord"));
  tap("Button_OK");
  // Neither her own name nor the bad word has reached the server.
  EXPECT_TRUE(requests("ENABLE_NICKNAME").empty());

  field->setText("Pip");
  server().control("fault", R"({"request": "ENABLE_NICKNAME", "how": "slow", "seconds": 1})");
  tap("Button_Yes");
  // Typed while the answer for "Pip" is on its way. The name that was checked must be the one that
  // is used, and the second tap must not start another.
  field->setText("Other");
  tap("Button_Yes");
  ASSERT_TRUE(driver().until([] { return asks("P_ChangeNickname"); }));
  EXPECT_EQ(player()->getNickName(), "Pip");
  EXPECT_EQ(stored().text("nick_name"), "Pip");
  EXPECT_EQ(mails(), 0u);
  tap("Button_OK");
  EXPECT_FALSE(driver().shows("TextField_NickName"));
  EXPECT_EQ(hub()->find<Label>("Text_Angler")->text(), "Pip");
}

TEST_F(JourneyGift, ATakenNameCostsNoTicket) {
  enter();
  take("c_nickname");
  // With false as data the server says that the name is taken.
  server().control("fault", R"({"request": "ENABLE_NICKNAME", "set": {"data": false}})");
  hub()->find<TextField>("TextField_NickName")->setText("Pip");
  tap("Button_Yes");
  ASSERT_TRUE(driver().until([] { return asks("T_Ch_SameName"); }));
  tap("Button_OK");
  tap("Button_No");
  EXPECT_EQ(player()->getNickName(), "Mina");
  EXPECT_EQ(mails(), 1u);
}

TEST_F(JourneyGift, ATicketPaysForOneNameWheneverTheGameEnds) {
  enter();
  take("c_nickname");
  serverAway("DEL_MAIL");
  hub()->find<TextField>("TextField_NickName")->setText("Pip");
  tap("Button_Yes");
  // The name is hers before the mail can be deleted. The next start has to finish that, or the
  // ticket would buy a second name.
  ASSERT_TRUE(driver().until([] { return player()->getNickName() == "Pip"; }, 5));
  journey_->kill();
  serverBack("DEL_MAIL");
  enter();
  EXPECT_EQ(mails(), 0u);
}

// She has paid for it, wherever her ticket is.
TEST_F(JourneyGift, ATicketThatIsGoneHoldsNobodyUp) {
  enter();
  take("c_gender");
  tap("Button_YES");
  // The refusal must not stop the restart that brings the new look.
  serverRefuses("DEL_MAIL", -555);
  EXPECT_TRUE(driver().until([] { return Director::get().restarting(); }, 20));
}

TEST_F(JourneyGift, WhoHasANewLookReadsAboutItWhileItIsSaved) {
  enter();
  take("c_gender");
  tap("Button_YES");
  // Held back so that the notice can be read and closed before the save is through. The hub stays
  // out of reach until then, and the restart follows once the server is back.
  serverAway("SAVE_NICK_GENDER");
  ASSERT_TRUE(driver().until([] { return asks("P_ChangeGender"); }));
  tap("Button_OK");
  step(0.5);
  EXPECT_FALSE(hub()->has("PopUpUI"));
  EXPECT_FALSE(driver().tap("Button_Start")) << "nothing below can be reached";
  serverBack("SAVE_NICK_GENDER");
  EXPECT_TRUE(driver().until([] { return Director::get().restarting(); }, 20));
}

TEST_F(JourneyGift, TheGirlBecomesTheBoyAndStaysHim) {
  enter();
  // Set before the change, to see that the restart leaves it alone.
  GameData::SaveGameData(DB_CHATMODE, "true");
  const auto ticket = send("c_gender");
  // The same ticket is opened twice: No must leave it in the box for the second round, and Yes
  // uses it up.
  for (const char* answer : {"Button_NO", "Button_YES"}) {
    EXPECT_EQ(mails(), 1u) << "it is hers until she says yes";
    data()->inappItemApplication("c_gender", true, ticket);
    tap(answer);
  }
  driver().back();
  EXPECT_FALSE(driver().tap("Button_Start")) << "nothing below can be reached";
  ASSERT_TRUE(driver().until([] { return Director::get().restarting(); }, 20)) << "nobody has to say OK";
  EXPECT_EQ(mails(), 0u);
  // The saved look and the stored player must both have changed to 1.
  EXPECT_EQ(requests("SAVE_AVATAR").front()["avatar"].integer("g"), 1);
  EXPECT_EQ(stored().integer("gender"), 1);
  EXPECT_TRUE(GameData::isOn(DB_CHATMODE)) << "the phone's own settings stay";
}

}  // namespace
}  // namespace game
