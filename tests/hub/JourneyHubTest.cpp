/*
 * Plays the hub the way a player does and checks it from three sides: what the screen shows, what
 * the phone was told to do, and what the server was asked or has stored. A test calls enter(),
 * with a saved state as JSON where it needs one, then taps buttons by name and lets time go by
 * with step() or a pass(). Tables of rows run the same steps for many screens, and each row enters
 * the hub again or walks back to the lobby before the next begins. Player, server and phone are
 * shared by the whole test, so the order of the steps matters.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/PopUpUI.h"
#include "phone/Journey.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// In seconds, the unit in which time is passed: 100 * kHour lets 360000 seconds go by.
constexpr double kHour = 3600;
// What a new day resets, until it has.
constexpr GAMEDATA kMarks[] = {DB_RESET_AD,  DB_RESET_GUILD, DB_RESET_QUEST,
                               DB_RESET_MAP, DB_RESET_SHOP,  DB_RESET_TIMES};

// Adds nothing to InHub but the name under which these tests are listed.
class JourneyHub : public InHub {};

// The same button folds the menu out and in: the links can be tapped between its two taps, and
// after the second they are hidden again.
TEST_F(JourneyHub, TheMenuFoldsOutAndLeadsOutOfTheGame) {
  enter();
  EXPECT_FALSE(driver().shows("Button_Sns"));
  tap("Button_MoreMenu");
  tap("Button_Sns");
  EXPECT_EQ(java().opened().back(), GameConfig::FACEBOOK_ADDR);
  tap("Button_GooglePlay");
  EXPECT_EQ(java().messages().back().name, "showLeaderBoards");
  tap("Button_MoreMenu");
  EXPECT_FALSE(driver().shows("Button_Sns"));
}

TEST_F(JourneyHub, EachPlaceHasItsMusicAndGetsItBackAfterTheShop) {
  struct Row {
    const char* button;
    const char* music;
  };
  const Row rows[] = {
      {"Button_Start", "Land_1"}, {"Button_Castle", "Story_Castle"}, {"Button_FishBowl", "Aquarium"}};
  // Exactly one file must match, for example "Sound/BGM/BGM_Land_1.m4a". A track that was started
  // twice fails here just as one that is silent.
  auto plays = [](const std::string& music) {
    return std::ranges::count(Audio::playingFiles(), "Sound/BGM/BGM_" + music + ".m4a") == 1;
  };
  enter();
  for (const Row& row : rows) {
    SCOPED_TRACE(row.button);
    tap(row.button);
    EXPECT_TRUE(plays(row.music));
    // The shop opens over the place, so two presses of back are needed: the first uncovers the
    // place and its music, the second leads to the lobby.
    hub()->GoToShopLayer(0);
    EXPECT_TRUE(plays("Shop"));
    driver().back();
    driver().step(0.3);
    EXPECT_TRUE(plays(row.music));
    driver().back();
    driver().step(0.3);
    // The lobby may play either of two tracks, so both are accepted here and at the end.
    EXPECT_TRUE(plays("Title") || plays("MainMenu"));
  }
  tap("Button_Start");
  // The scene below the shop is exchanged while the shop stays open. Its music must go on, and on
  // closing the lobby's is due, not that of the sea map from which the shop was opened.
  hub()->GoToShopLayer(0);
  hub()->GoToMainScene(false);  // as a new day does
  EXPECT_TRUE(plays("Shop"));
  driver().back();
  driver().step(0.3);
  EXPECT_TRUE(plays("Title") || plays("MainMenu"));
}

TEST_F(JourneyHub, EachNewLobbyTellsOfTheArrivalOnce) {
  // Both times are in milliseconds: the trip starts now and takes 900000, which is the 900 seconds
  // passed below.
  enter(format(R"("player": {"move": true, "time": %lld, "totaltime": 900000})", now() * 1000));
  const auto heard = [] {
    return std::ranges::count(Audio::playingFiles(), "Sound/EffectSound/EffectSound_Goal.wav") > 0;
  };
  EXPECT_FALSE(heard());
  pass(900);
  EXPECT_TRUE(driver().until(heard, 2));
  // The sound has to end first. Only then do five quiet seconds prove that the same lobby doesn't
  // play it again.
  EXPECT_TRUE(driver().until([&] { return !heard(); }, 5));
  EXPECT_FALSE(driver().until(heard, 5));
  tap("Button_FishBowl");
  step(1);
  driver().back();
  // Leaving the aquarium brings a new lobby, which tells of the same arrival once more.
  EXPECT_TRUE(driver().until(heard, 1));
}

// Both taps come while one frame lasts.
TEST_F(JourneyHub, TwoQuickTapsAskOnce) {
  // The taps lead to the screen on which the button is then pressed twice. With no taps, the
  // button is in the lobby itself.
  struct Row {
    std::vector<const char*> taps;
    const char* button;
  };
  const Row rows[] = {{{"Button_Guild"}, "Button_Make"},
                      {{"Button_Upgrade"}, "Button_LevelUp"},
                      {{"Button_Upgrade"}, "Panel_Hair_2/Button_Buy_1_gold"},
                      {{"Button_Treasure", "Tab_Rare", "Rare_2"}, "Button_Summon"},
                      {{}, "Button_ADS"}};
  for (const Row& row : rows) {
    SCOPED_TRACE(row.button);
    // Each row enters anew with the same belongings, so neither a popup nor a purchase of the row
    // before can change the count below.
    enter(R"("player": {"level": 24, "dia": 9000, "gold": 9000000, "tovel": 9000},
             "treasure": {"Legend_7": {"Lv": 1, "Cnt": 2}, "Rare_2": {"Lv": 0, "Cnt": 99}},
             "guild": {"make": false})");
    for (const char* name : row.taps) tap(name);
    step(0.5);
    if (hub()->has("TextField_EnterName")) hub()->find<TextField>("TextField_EnterName")->setText("Crabs");
    tapTwice(row.button);
    step(0.5);
    // Popups are direct children of the hub and are counted by name. Two would mean that each tap
    // asked its own question, none that the button did nothing.
    EXPECT_EQ(std::ranges::count_if(hub()->children(),
                                    [](const Ptr<Node>& child) { return child->name() == "PopUpUI"; }),
              1);
  }
}

// Where one press of the back key leads from each screen. A popup on top takes it, and nothing else happens.
TEST_F(JourneyHub, BackLeadsOneStepAndNoFurther) {
  // The screen's name is only for the trace. The taps lead there, and the last two fields name
  // what must be visible before and after back is pressed.
  struct Row {
    const char* screen;
    std::vector<const char*> taps;
    const char* shows;  // there, and covered elsewhere
    const char* after;
  };
  // Back doesn't simply undo the last tap: from the surprise outfit and from the notifications it
  // leads to the lobby, past the screen on which they were opened, while the language list returns
  // to the settings. The lobby has to stay the last row, because the steps after the loop need its
  // question whether to quit still open.
  const Row rows[] = {
      {"sea map", {"Button_Start"}, "Button_ExitMap", "Button_Upgrade"},
      {"lands", {"Button_Start", "Button_Land"}, "Button_Land_1", "Button_Land"},
      {"equipment", {"Button_Upgrade"}, "Button_LevelUp", "Button_MoreMenu"},
      {"surprise outfit", {"Button_Upgrade", "Button_Random"}, "Button_Re", "Button_MoreMenu"},
      {"pets", {"Button_Pet"}, "Panel_Pet_1", "Button_MoreMenu"},
      {"ships", {"Button_Ship"}, "Text_Speed", "Button_MoreMenu"},
      {"treasures", {"Button_Treasure"}, "Tab_Hero", "Button_MoreMenu"},
      {"guild", {"Button_Guild"}, "Button_Make", "Button_MoreMenu"},
      {"chat", {"Button_Chat"}, "Text_ChatCost", "Button_Chat"},
      {"castle", {"Button_Castle"}, "Button_Place", "Button_MoreMenu"},
      {"aquarium", {"Button_FishBowl"}, "Button_Gold", "Button_MoreMenu"},
      {"bowls", {"Button_FishBowl", "Button_FishBowl_Upgrade"}, "Panel_Ship_1", "Button_Gold"},
      {"settings", {"Button_Option"}, "Button_CopyID", "Button_MoreMenu"},
      {"notifications", {"Button_Option", "Button_Push"}, "Button_6", "Button_MoreMenu"},
      {"language", {"Button_Option", "Button_Locale"}, "Text_5", "Button_CopyID"},
      {"shop", {"Button_Shop"}, "ListView_Shop_1", "Button_MoreMenu"},
      {"shop's question", {"Button_Shop", "p_navy/Button_Buy"}, "Text_Confirm_2", "ListView_Shop_1"},
      {"other games", {"Button_Option", "Button_MoreGames"}, "Image_NewGame", "Button_CopyID"},
      {"mailbox", {"Button_Mail"}, "Text_Nomail", "Button_MoreMenu"},
      {"ranking", {"Button_Rank"}, "Text_MyRank", "Button_MoreMenu"},
      {"achievements", {"Button_Achivement"}, "Text_Achievements", "Button_MoreMenu"},
      {"jobs", {"Button_Quest"}, "Text_Quest", "Button_MoreMenu"},
      {"menu", {"Button_MoreMenu"}, "Button_Sns", "Button_YES"},
      {"lobby", {}, "Button_Start", "Button_YES"},
  };
  for (const Row& row : rows) {
    SCOPED_TRACE(row.screen);
    enter();
    for (const char* name : row.taps) tap(name);
    // Without the right screen the presses below would prove nothing, so a failure here ends the
    // whole test, not just the row.
    ASSERT_TRUE(driver().until([&] { return driver().shows(row.shows); }));
    // The popup lies over the screen. The first press of back may close only the popup, and the
    // second one leaves the screen.
    hub()->showPopupConfirm("P_NoHeart");
    step(0.5);
    driver().back();
    step(0.5);
    EXPECT_TRUE(driver().shows(row.shows)) << "only the popup closes";
    EXPECT_FALSE(hub()->has("PopUpUI"));
    driver().back();
    step(0.5);
    EXPECT_TRUE(driver().shows(row.after));
    EXPECT_FALSE(Director::get().ended());
  }

  // The question whether to quit: back is no, and the busy overlay takes it away from everybody.
  driver().back();
  step(0.5);
  EXPECT_FALSE(hub()->has("PopUpUI"));
  EXPECT_EQ(java().messages().back().name, "hideExitPopup");
  hub()->showIndicator(0);
  driver().back();
  EXPECT_FALSE(hub()->has("PopUpUI"));
  hub()->hideIndicator();
  // With the overlay gone back asks its question again, and this time YES is the answer.
  driver().back();
  tap("Button_YES");
  step(0.1);
  EXPECT_TRUE(Director::get().ended());
}

TEST_F(JourneyHub, HeartsAndChargesComeWhileTheGameIsClosed) {
  const int64_t start = now();
  const std::string timers =
      ", \"heart_timer\": " + std::to_string(start) + ", \"af_timer\": " + std::to_string(start);
  enter("\"player\": {\"heart\": 3, \"af_count\": 10" + timers + "}");
  // Taken from the player and not written out, so that the test follows when the game's durations
  // change.
  const int heart = player()->HEART_DURATION();
  EXPECT_EQ(words("Text_HeartCount"), "3/" + std::to_string(player()->HEART_MAX()));
  settle();

  // Two whole durations bring two hearts, 3 + 2 = 5. The half that is left over isn't credited:
  // the wait for the sixth must still be more than 0.9 of a duration.
  journey_->pass(2.5 * heart);
  enter();
  EXPECT_EQ(player()->getHeart(), 5);
  EXPECT_GT(data()->secondsToHeart(), 0.9 * heart) << "the next one takes its whole time";
  EXPECT_GT(player()->getAutoFishCount(), 10);
  EXPECT_EQ(stored().count("heart"), 5);

  // Away in the background counts as well; more than fit never come.
  journey_->toBackground();
  journey_->pass(100 * kHour);
  journey_->toForeground();
  EXPECT_EQ(player()->getHeart(), player()->HEART_MAX()) << "at once";
  EXPECT_EQ(words("Text_HeartTime"), "(MAX)");

  // Full ones begin to count when one is spent. The gifts of the new day lie over the clock.
  DataManager::getInstance()->spendHeart();
  step(2);  // it is drawn once a second, at any time within it
  // Just after a heart is spent, the whole minutes left are (heart - 1) / 60: a duration of 1200
  // seconds would give 1199 / 60 = 19 and the text "(19". Three characters are compared, so this
  // holds only while the minutes have two digits.
  EXPECT_EQ(hub()->find<Text>("Text_HeartTime")->text().substr(0, 3), "(" + std::to_string((heart - 1) / 60));
}

TEST_F(JourneyHub, AHeartThatComesPaysForTheStage) {
  enter("\"player\": {\"heart\": 0, \"dia\": 100, \"heart_timer\": " + std::to_string(now()) + "}");
  tap("Button_Start");
  // The name is the same, but the first tap leaves the lobby and this one is made on the sea map.
  // With no heart left, the stage is offered for dia.
  tap("Button_Start");
  EXPECT_TRUE(driver().shows("Start_Dia"));
  journey_->pass(player()->HEART_DURATION());
  // A little more than a second, so that an update made once a second surely falls within it. The
  // open screen must change its price without being opened again.
  step(1.1);
  EXPECT_FALSE(driver().shows("Start_Dia"));
  EXPECT_TRUE(driver().shows("Start_Heart"));
}

// The day began on another phone, and its gift was taken there or not.
TEST_F(JourneyHub, TheCalendarIsOpenUntilItsGiftIsTaken) {
  for (const bool taken : {true, false}) {
    SCOPED_TRACE(taken ? "taken" : "left");
    // The date of the last gift decides: now means that today's is taken, 0 that it is still to be
    // had.
    enter(format(R"("dailyreward": {"MDate": %lld})", static_cast<long long>(taken ? now() : 0)));
    EXPECT_EQ(hub()->has("DailyRewardLayer"), !taken);
    // The day is marked as begun on this phone, and the lobby is then built anew. The mark alone
    // must neither hide a calendar whose gift is left nor bring back one whose gift is taken.
    GameData::SaveGameData(DB_DAILY, true);
    hub()->removeFromParent();
    Director::get().replace(MasterScene::createScene());
    step(0.5);
    EXPECT_EQ(hub()->has("DailyRewardLayer"), !taken);
  }
}

TEST_F(JourneyHub, EveryMinuteIsSaved) {
  enter();
  player()->setGold(4711);
  achievements()->addAchieveCount("FishCount", 3, false);
  // The two steps enclose the minute: a timer that is too short fails after 58 seconds, one that
  // is too long after 60. Each kind of request must have come exactly once by then.
  step(58);
  EXPECT_EQ(requests(), std::vector<std::string>{});
  step(2);
  const std::vector<std::string> heard = requests();
  for (const char* type : {"SAVE_USER_DATA", "SAVE_ACHIEVE_DATA", "SAVE_DAILYREWARD", "RESET_DAYS"})
    EXPECT_EQ(std::count(heard.begin(), heard.end(), type), 1) << type;
  EXPECT_EQ(stored().count("gold"), 4711);
}

TEST_F(JourneyHub, AServerThatGoesAwayIsWaitedFor) {
  enter();
  server().stop();
  player()->setGold(4711);
  DataManager::getInstance()->requestSaveUserData();
  // This local hides the data() helper of the fixture within the test.
  DataManager* data = DataManager::getInstance();
  auto waits = [] { return asks("P_NetworkWait"); };
  // The message is not there yet when the sixth failure is counted, but has to follow within ten
  // seconds. The count may have gone on by then, hence the comparison with "at least".
  ASSERT_TRUE(driver().until([&] { return data->NetworkFailCount == 6; }, 60));
  EXPECT_FALSE(waits());
  ASSERT_TRUE(driver().until(waits, 10));
  EXPECT_GE(data->NetworkFailCount, 6);

  // The message can be closed, but nothing else can be touched until the server answers.
  tap("Button_OK");
  step(0.1);
  // driver().tap() is called for its result: false means that the button could not be touched.
  EXPECT_FALSE(driver().tap("Button_Start"));
  ASSERT_TRUE(driver().until(waits, 10)) << "and comes again";

  ASSERT_TRUE(server().start());
  // Nobody taps here: the answer of the server alone has to reset the count and remove the
  // message. The gold set while it was away must then arrive.
  EXPECT_TRUE(driver().until([&] { return data->NetworkFailCount == 0 && !hub()->has("PopUpUI"); }, 30));
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_Start"));
  EXPECT_EQ(stored().count("gold"), 4711);
}

TEST_F(JourneyHub, WhatEndsTheGameSaysWhy) {
  // The texts of all keys of a code are joined in this order into one message, so -1200 shows that
  // of P_TimeWrong directly followed by that of P_Terminated.
  const std::pair<int, std::vector<const char*>> kCodes[] = {
      {-1200, {"P_TimeWrong", "P_Terminated"}},
      {-1100, {"P_UserDataCrash", "P_Terminated"}},
      {-777, {"P_DuplicatedAccess", "P_Terminated"}},
      {-666, {"P_DuplicatedAccess", "P_Terminated"}},
      {-999, {"P_NeedUpdate"}},
      {-444, {"P_Overhaul"}},
      {-333, {"P_NetworkFail"}},
      {-222, {"P_Ban"}},
      {-111, {"P_Ban"}},
      {-5, {"P_GameExit"}},
  };
  for (const auto& [code, keys] : kCodes) {
    SCOPED_TRACE(code);
    enter();
    std::string reason;
    for (const char* key : keys) reason += text(key);
    // Something else is being asked, and the network was away a moment ago.
    hub()->needMorePopup("dia");
    hub()->warningPopup();
    // The refusal has to be in place before the request is made. It must win over the two popups
    // that are already open.
    serverRefuses("CHECK_GIFT_PUSH", code);
    DataManager::getInstance()->requestCheckGiftPush();
    settle();
    step(3);
    EXPECT_EQ(words("Text_Contents"), reason);
    EXPECT_FALSE(Director::get().ended()) << "before it was read";
    tap("Button_OK");
    step(0.1);
    EXPECT_TRUE(Director::get().ended());
    // Only -999 has to lead to the store; for the other codes nothing is demanded. The list is
    // tested for being empty first, as back() on an empty vector is undefined.
    const bool toStore = !java().opened().empty() && java().opened().back() == GameConfig::get_MARKET();
    EXPECT_TRUE(toStore || code != -999);
  }
}

TEST_F(JourneyHub, WhatIsMissingIsNamed) {
  enter();
  // The last field tells whether the popup offers to buy what is missing, and so whether it has a
  // YES or just an OK. In the last row the resource is itself the key of a text, and that text is
  // expected.
  const std::tuple<const char*, const char*, bool> kRows[] = {{"dia", "P_NoDia", true},
                                                              {"sweep", "P_NoSweep", true},
                                                              {"heart", "P_NoHeart", false},
                                                              {"DStone", "P_NoDstone", false},
                                                              {"T_WB_Name", "T_WB_Name", false}};
  for (const auto& [resource, message, sold] : kRows) {
    hub()->needMorePopup(resource);
    step(0.5);
    EXPECT_TRUE(asks(message)) << resource;
    EXPECT_EQ(driver().shows("Button_YES"), sold) << resource;
    tap(sold ? "Button_YES" : "Button_OK");
    step(0.1);
    EXPECT_FALSE(hub()->has("PopUpUI"));
  }
}

TEST_F(JourneyHub, ARestartForgetsThePlayerOnceTheServerHasEverything) {
  enter();
  GameData::SaveGameData(DB_SOCIAL_ID, "mina@sea");
  player()->setGold(777);
  // What the player has at this moment, 777, is the last that may be saved. The gold changed
  // afterwards and the save requested for it must not reach the server.
  hub()->reStartGame(true);
  player()->setGold(1);
  DataManager::getInstance()->requestSaveUserData();
  // The message comes first and the restart later: after 0.3 seconds there is only the message,
  // after 0.7 the restart has begun.
  step(0.3);
  EXPECT_TRUE(asks("P_Restart"));
  EXPECT_FALSE(Director::get().restarting());
  step(0.4);
  EXPECT_TRUE(Director::get().restarting());
  EXPECT_NE(GameData::LoadGameData(DB_SOCIAL_ID), "mina@sea");
  const std::vector<Json> saves = requests("SAVE_USER_DATA");
  // Guards saves[0] below, which would read past the end of an empty list.
  ASSERT_FALSE(saves.empty());
  EXPECT_EQ(saves[0].integer("gold"), 777);
  for (const Json& save : saves) EXPECT_NE(save.integer("gold"), 1);
}

TEST_F(JourneyHub, ANewDayBeginsAtMidnightAlsoAcrossAKill) {
  enter();
  player()->setADCount(3);
  // The next midnight is the start of today plus the 86400 seconds of a day.
  const int64_t midnight = DataManager::getInstance()->getTodayStartTime() + 86400;
  // Lands 30 seconds before midnight. The steps of 1 and 95 seconds then end 66 seconds after it,
  // long enough for a question that goes out once a minute.
  journey_->pass(static_cast<double>(midnight - now() - 30));
  step(1);
  EXPECT_EQ(player()->getADCount(), 3);
  step(95);
  settle();
  EXPECT_EQ(player()->getADCount(), 0);
  EXPECT_EQ(std::count_if(std::begin(kMarks), std::end(kMarks), GameData::isOn), 0);
  std::vector<std::string> heard = requests();
  EXPECT_EQ(std::count(heard.begin(), heard.end(), "NEXT_DAY"), 1);

  // The game was killed between the marks and their work.
  for (GAMEDATA mark : kMarks) GameData::SaveGameData(mark, true);
  // The 2 is saved on the server before the game is entered again, so the 0 found afterwards can
  // only come from working off the marks.
  player()->setADCount(2);
  DataManager::getInstance()->requestSaveUserData();
  settle();
  enter();
  EXPECT_EQ(player()->getADCount(), 0);
  EXPECT_EQ(std::count_if(std::begin(kMarks), std::end(kMarks), GameData::isOn), 0);
}

TEST_F(JourneyHub, BonusesStandInARowAndTellWhatTheyDo) {
  // 3690 seconds are one hour, one minute and 30 seconds. The text shows "1h 01m" and drops the
  // seconds.
  enter(R"("dailyreward": {"BMove": 3690})");
  player()->set30Gold(1);
  // The second bonus was given after the lobby was built, so the row has to be laid out again to
  // show it.
  hub()->setBuff();
  EXPECT_TRUE(driver().shows("Button_Buff_1") && driver().shows("Button_Buff_2"));
  EXPECT_FALSE(driver().shows("Button_Buff_3"));
  EXPECT_EQ(hub()->find("Button_Buff_1")->find<Text>("Text_Buff_1")->text(), "1h 01m");
  EXPECT_EQ(hub()->find("Button_Buff_2")->find<Text>("Text_Buff_1")->text(), "1 day");

  Node* bubble = hub()->find("Bg_BuffInfo_1");
  tap("Button_Buff_1");
  step(0.5);
  EXPECT_EQ(bubble->opacity(), 255);
  EXPECT_EQ(bubble->find<Text>("Text_BuffInfo_1")->text(), text("T_Buff_Speed"));
  step(1.5);
  EXPECT_EQ(bubble->opacity(), 0);
  // Pressed without a release, at the place of the last tap. A tap's bubble is gone after two
  // seconds, but this one must still be there after three and fade only once the finger is lifted.
  driver().press(driver().finger());
  step(3);
  EXPECT_EQ(bubble->opacity(), 255) << "as long as the finger does";
  driver().release();
  step(1.5);
  EXPECT_EQ(bubble->opacity(), 0);

  tap("Button_Buff_1");
  step(0.5);
  hub()->showGameStartLayer(false);
  EXPECT_FALSE(driver().shows("Button_Buff_1") || driver().shows("Bg_BuffInfo_1")) << "a screen covers them";
}

TEST_F(JourneyHub, TheTopmostScreenHasItsBars) {
  enter();
  tap("Button_Shop");
  hub()->GoToDailyRewardLayer();  // a new day begins below
  step(0.5);
  EXPECT_TRUE(driver().shows("ListView_Shop_1") && driver().shows("Text_CurrentDia"));
}

TEST_F(JourneyHub, AFilmPaysDia) {
  enter(R"("player": {"dia": 100})");
  tap("Button_ADS");
  EXPECT_TRUE(driver().until([] { return asks("P_ShowAd"); }));
  tap("Button_YES");
  EXPECT_TRUE(driver().until([&] { return driver().shows("Text_RewardCount"); }));
  EXPECT_EQ(words("Text_RewardCount"), "15");
  tap("Button_OK");
  step(1);
  // 100 and the 15 of the film.
  EXPECT_EQ(stored().count("dia"), 115);
  // The next film is ten minutes away, so a moment later the text starts with nine. After 600
  // seconds four of five are left.
  EXPECT_EQ(words("Text_ADS").substr(0, 3), "(09");
  EXPECT_FALSE(driver().tap("Button_ADS"));
  journey_->pass(600);
  step(1);
  EXPECT_EQ(words("Text_ADS"), "4/5");

  // Broken off.
  tap("Button_ADS");
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return hub()->isFilmShown(); }));
  // Changed only while the film is on screen, so that it starts as usual and then breaks off. The
  // dia must stay at 115.
  java().videos = false;
  ASSERT_TRUE(driver().until([] { return !hub()->isFilmShown(); }));
  step(0.5);
  EXPECT_EQ(player()->getDia(), 115);
  journey_->pass(600);
  step(1);

  NativeManager::getInstance()->UnityAdsAvailable = NativeManager::getInstance()->ChartboostAvailable = false;
  tap("Button_ADS");
  tap("Button_YES");
  // The game looks for a film for more than three seconds before it gives up, and by the fourth it
  // has to say so.
  step(3);
  EXPECT_FALSE(asks("P_NoAds"));
  step(1);
  EXPECT_TRUE(asks("P_NoAds"));
  EXPECT_EQ(player()->getADCount(), 2);
}

TEST_F(JourneyHub, OffersNeedTwoPermissions) {
  enter();
  java().permissions = false;
  tap("Button_FreeDia");
  tap("Button_YES");
  step(1);
  EXPECT_TRUE(asks("P_DescPermissions_Ad")) << "refused once, so told again why";
  java().permissions = true;
  tap("Button_YES");
  EXPECT_TRUE(driver().until([] { return java().count("showAdPopcorn") == 1; }));
  tap("Button_FreeDia");
  // No time passes between the tap and this check, so any question in between would leave the
  // count at 1.
  EXPECT_EQ(java().count("showAdPopcorn"), 2) << "from now on at once";
}

}  // namespace
}  // namespace game
