/*
 * Plays the hub's chat from end to end: the driver taps and types, SocketManager carries the lines
 * to a chat server, and the rows of ListView_Chat show what comes back. server().control puts in
 * lines, bans and faults on the server's side. Answers arrive late, so the tests wait for a
 * condition before they look. Much turns on the price of a line: one chat item, taken once the
 * line is known to have got through.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Format.h"
#include "engine/Json.h"
#include "engine/Socket.h"
#include "engine/Sprite.h"
#include "game/core/GameConfig.h"
#include "game/core/Scrambling.h"
#include "game/data/Records.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/SocketManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyChat : public InHub {
 protected:
  static bool soon(const std::function<bool()>& condition) { return driver().listen(condition); }
  // Each row has a text for either side, of which the visible one counts. The pointer belongs to
  // the list and is null when no row matches, so callers wait until reads is true before they use
  // it.
  static Node* rowThatReads(const std::string& words) {
    auto* list = hub()->find("ChatJsLayer")->find<ListView>("ListView_Chat");
    for (const Ptr<Node>& row : list->content()->children())
      for (const char* side : {"Text_Chat", "Text_Chat_Me"})
        if (row->visible() && row->find(side)->visible() && row->find<Text>(side)->text() == words)
          return row.get();
    return nullptr;
  }
  static bool reads(const std::string& words) { return rowThatReads(words); }
  static bool connected() { return SocketManager::getInstance()->checkConnect(); }
};

// Another player on the same server, who says what he is told and keeps what he hears.
class Marlo : public Socket::Listener {
 public:
  Marlo() : socket_(Socket::connect(GameConfig::get_CHAT_SERVER(), this)) {
    socket_->on("io:welcome", [](Socket* socket, const std::string&) {
      socket->emit("io:join", SocketManager::ChatChannel);
    });
    // The payload is a JSON string that itself holds the line's JSON. heard keeps the unwrapped
    // line, ready to be parsed again for its fields.
    socket_->on(SocketManager::ChatChannel,
                [this](Socket*, const std::string& json) { heard.push_back(Json::parse(json).asText()); });
  }
  // The socket has this object as its listener and a handler that writes to heard, so it is closed
  // before they go.
  ~Marlo() override { socket_->close(); }
  void say(const std::string& json) { socket_->emit("io:send", json); }

  std::vector<std::string> heard;

 private:
  Ptr<Socket> socket_;
};

TEST_F(JourneyChat, TwoSeeEachOthersLineAndClothes) {
  // The third number of itemcount is the player's chat items, so there is one line to spend.
  enter(R"("player": {"itemcount": [0, 0, 1, 0, 0]})");
  ASSERT_TRUE(soon(connected));
  tap("Button_Chat");
  Marlo marlo;
  const auto say = [&](const std::string& words) {
    marlo.say(R"({"n": "TWFybG8=", "k": "marlo-1", "c": "TOVEL_WORLD", "t": 5, "i": 2,
                  "avatar": {"g": 1, "h": 3, "b": 4, "w": 0, "p": 6, "v": 7}, "m": ")" +
              base64_encode(words) + R"("})");
  };
  // What Marlo says comes back to him once he is in.
  ASSERT_TRUE(soon([&] {
    say("Ahoy!");
    return !marlo.heard.empty();
  }));
  ASSERT_TRUE(soon([] { return reads("Ahoy!"); }));
  const Node* crop = rowThatReads("Ahoy!")->find("Panel_Crop");
  // Avatar values count from 0 and picture names from 1: b 4 is Dog_Body_5 and p 6 is Pole_7.
  EXPECT_EQ(crop->find<Picture>("User_Body")->frame(), Sheets::find("Dog_Body_5.png"));
  EXPECT_EQ(crop->find<Picture>("User_Pole")->frame(), Sheets::find("Pole_7.png"));

  const std::string tale = "WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW WOW";
  say(tale);
  ASSERT_TRUE(soon([&] { return reads(tale); }));
  EXPECT_GT(rowThatReads(tale)->size().height, rowThatReads("Ahoy!")->size().height)
      << "its bubble is higher";

  // Marlo's own words may still be coming back.
  texts()->BadWordList = {"kraken"};
  tap("TextField_Chat");
  driver().type("Hello kraken\n");
  std::string heard;
  ASSERT_TRUE(soon([&] {
    return std::ranges::any_of(marlo.heard, [&](const std::string& line) {
      // Overwritten with each line until one matches; any_of stops there, so heard is left holding
      // the matching line.
      heard = line;
      return base64_decode(Json::parse(line).text("m")) == "Hello ***";
    });
  }));
  const Json line = Json::parse(heard);
  EXPECT_EQ(readInt(line["avatar"]["b"], -1), player()->getNowEquipBody());
  // Others on the channel must not learn the player's user id from a line.
  EXPECT_EQ(heard.find(userId()), std::string::npos);
}

// The field has come up where the button was.
TEST_F(JourneyChat, AHastySecondTapOpensNoKeyboard) {
  enter();
  tap("Button_Chat");
  step(0.2);
  // 0.2 seconds after the first tap, a second one at the same place must be ignored; 0.5 seconds
  // later the same tap opens the keyboard.
  driver().tapAt(driver().finger());
  EXPECT_EQ(TextField::active(), nullptr);
  step(0.5);
  driver().tapAt(driver().finger());
  EXPECT_NE(TextField::active(), nullptr);
}

TEST_F(JourneyChat, ALineHalfWrittenIsKeptForItsWriter) {
  enter(R"("player": {"itemcount": [0, 0, 2, 0, 0]})");
  ASSERT_TRUE(soon(connected));
  const std::function<void()> waysOut[] = {
      [] { hub()->GoToGuildLayer(0); }, [] { driver().tap("Button_Close_Chat"); }, [] { driver().back(); }};
  for (const auto& leave : waysOut) {
    tap("Button_Chat");
    tap("TextField_Chat");
    driver().type("I am");
    leave();
    step(0.5);
    EXPECT_EQ(TextField::active(), nullptr);
    EXPECT_EQ(player()->getItem("chat"), 2);
    // One way out opens the guild layer, which has to go before the chat button can be tapped
    // again.
    if (hub()->has("GuildCreateLayer")) driver().back();
  }
}

TEST_F(JourneyChat, WaitsBelowWhatCoversIt) {
  enter();
  hub()->GoToMapScene(false);
  tap("Button_Chat");
  const std::function<void()> covers[] = {[] { hub()->showGameStartLayer(true); },
                                          [] { hub()->GoToBuyDia(); },
                                          [] { hub()->showSummonBox({.kind = kBoxMap}); }};
  for (const auto& cover : covers) {
    tap("TextField_Chat");
    driver().type("I am ");
    cover();
    // The cover must have taken the keyboard from the field: these words are lost, so three rounds
    // leave just three times the first words.
    driver().type("not heard");
    EXPECT_FALSE(driver().shows("TextField_Chat"));
    hub()->has("SummonBoxLayer") ? tap("Button_Ok") : driver().back();
    step(0.5);
    EXPECT_TRUE(driver().shows("TextField_Chat"));
  }
  EXPECT_EQ(hub()->find<TextField>("TextField_Chat")->text(), "I am I am I am ");
}

// A film has the phone's sound and line for itself.
TEST_F(JourneyChat, IsClosedForTheLengthOfAFilm) {
  enter();
  ASSERT_TRUE(soon(connected));
  hub()->showRewardVideoAd();
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return hub()->isFilmShown(); }));
  bool talks = false;
  EXPECT_TRUE(soon([&] {
    // Adds up over the polls, so a connection seen at one moment of the film is enough to fail.
    talks |= hub()->isFilmShown() && connected();
    return !hub()->isFilmShown();
  }));
  EXPECT_FALSE(talks);
  EXPECT_TRUE(soon(connected));
}

TEST_F(JourneyChat, HearsSpeaksAndComesBack) {
  server().control("chat", R"({"name": "Juno", "text": "Anybody here?"})");
  enter(R"("player": {"itemcount": [0, 0, 2, 0, 0]})");
  ASSERT_TRUE(soon(connected));
  tap("Button_Chat");
  EXPECT_FALSE(driver().shows("Button_Chat"));
  EXPECT_TRUE(soon([] { return reads("Anybody here?"); }));
  step(0.5);

  const auto write = [](const std::string& words) {
    tap("TextField_Chat");
    driver().type(words + "\n");
  };
  write("Ahoy!");
  EXPECT_TRUE(soon([] { return reads("Ahoy!"); }));
  EXPECT_EQ(player()->getItem("chat"), 1);
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DChat")->Count, 1);

  // A line that is on its way as the connection breaks costs nothing. One that finds no server waits.
  const std::string name = player()->getNickName();
  player()->setNickName("\xff");  // the server can't read such a line
  write("Hello?");
  player()->setNickName(name);
  server().stop();
  EXPECT_TRUE(soon([] { return !connected(); }));
  write("Still there?");
  EXPECT_EQ(player()->getItem("chat"), 1);
  ASSERT_TRUE(server().start());
  // She tries again. Before she is in, her own line wouldn't come back to her.
  if (!connected()) hub()->find<TextField>("TextField_Chat")->onEnter();
  EXPECT_TRUE(soon([] {
    server().control("chat", R"({"name": "Juno", "text": "Welcome back"})");
    return reads("Welcome back");
  }));
  // Types just the line break, which sends the text that had stayed in the field. That takes the
  // last item, so the next line brings up the question instead.
  write("");
  EXPECT_TRUE(soon([] { return reads("Still there?"); }));
  EXPECT_EQ(player()->getItem("chat"), 0);
  write("Nobody hears this");
  EXPECT_TRUE(asks("T_Ch_ItemNeed"));
  driver().back();
  step(0.3);

  // The first step back closed the question; this one closes the chat and must not end the game.
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_Chat"));
  EXPECT_FALSE(Director::get().ended());
  tap("Button_Chat");
  journey_->toBackground();
  journey_->toForeground();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_Chat")) << "closed again";
}

TEST_F(JourneyChat, ASilentChatServerHoldsNothingUp) {
  enter();
  server().control("chat", R"({"name": "Juno", "text": "Slowly"})");
  server().control("fault", R"({"request": "HISTORY", "how": "slow", "seconds": 3})");
  // The layer is attached anew so that its request for the history meets the delay of 3 seconds.
  hub()->detachChattingLayer();
  hub()->attachChattingLayer(true);
  step(0.1);
  player()->setGold(4711);
  DataManager::getInstance()->requestSaveUserData();
  EXPECT_TRUE(driver().until([] { return known()["player"].count("gold") == 4711; }));
  // Had the save queued behind the history, the old line would have arrived by now. This step
  // gives its row time to appear.
  step(0.2);
  EXPECT_FALSE(reads("Slowly")) << "it isn't what the save has waited for";
  EXPECT_TRUE(soon([] { return reads("Slowly"); }));
}

TEST_F(JourneyChat, WhoIsBannedReadsItAndKeepsHerHorns) {
  for (int i = 0; i < 30; ++i) server().control("chat", format(R"({"name": "Juno", "text": "Line %d"})", i));
  server().control("ban", format(R"({"name": "Mina", "until": %lld})", now() + 3600));
  // The history comes half a second late, so the notice of the ban can arrive first and must still
  // be there when the old lines have been put in.
  server().control("fault", R"({"request": "HISTORY", "how": "slow", "seconds": 0.5})");
  enter(R"("player": {"itemcount": [0, 0, 2, 0, 0]})");
  tap("Button_Chat");
  ASSERT_TRUE(soon([] { return reads("Line 29"); }));
  step(0.5);
  ASSERT_TRUE(reads(text("T_CT_Ban")));
  const auto bubbleOf = [](const std::string& words) {
    return rowThatReads(words)->find<Picture>("UI_Chat_TextBg")->frame();
  };
  EXPECT_EQ(bubbleOf(text("T_CT_Ban")), Sheets::find("Chat_Bubble_Me.png")) << "red on blue can't be read";
  EXPECT_EQ(bubbleOf("Line 29"), Sheets::find("Chat_Bubble.png"));
  tap("TextField_Chat");
  driver().type("Hello?\n");
  step(1);
  EXPECT_EQ(player()->getItem("chat"), 2);
}

// The line is on its way when the ban is told.
TEST_F(JourneyChat, ALineThatABanHasMetCostsNothing) {
  enter(R"("player": {"nick_name": "50%ab+na", "itemcount": [0, 0, 3, 0, 0]})");
  ASSERT_TRUE(soon(connected));
  tap("Button_Chat");
  const auto write = [](const std::string& words) {
    tap("TextField_Chat");
    driver().type(words);
    // Handed back instead of called, so that a ban can be set between the typing and the sending.
    return hub()->find<TextField>("TextField_Chat")->onEnter;
  };
  write("Ahoy!")();
  EXPECT_TRUE(soon([] { return reads("Ahoy!"); }));
  const auto send = write("Hello?");
  // format turns %% into one %, which gives the player's name, 50%ab+na.
  server().control("ban", format(R"({"name": "50%%ab+na", "until": %lld})", now() + 3600));
  send();
  // Of 3 items Ahoy! took one and Hello? is on its way, so 1 is shown. The ban frees that item
  // again, and the stock stays at 2.
  EXPECT_EQ(words("Text_ChatCost"), "1");
  EXPECT_TRUE(soon([] { return reads(text("T_CT_Ban")); }));
  step(1);
  EXPECT_EQ(player()->getItem("chat"), 2);
  EXPECT_FALSE(reads("Hello?"));
}

// The connection was dead, and what was said before tells which lines had got through.
TEST_F(JourneyChat, ALineThatGotLostCostsNothing) {
  enter(R"("player": {"itemcount": [0, 0, 3, 0, 0]})");
  Marlo marlo;
  const auto hears = [&marlo](const std::string& words) {
    return std::ranges::any_of(
        marlo.heard, [&](const std::string& line) { return line.find(base64_encode(words)) != line.npos; });
  };
  // What she said long ago is no answer to what she says now.
  server().control("chat", R"({"name": "Mina", "text": "Good morning"})");
  ASSERT_TRUE(soon([&] {
    for (int i = 0; i < 25; ++i) server().control("chat", R"({"name": "Juno", "text": "Marlo?"})");
    return connected() && hears("Marlo?");
  }));
  tap("Button_Chat");
  const auto write = [](const std::string& words) {
    tap("TextField_Chat");
    driver().type(words);
    SocketManager::getInstance()->ChatListener = nullptr;  // the answers get lost
    hub()->find<TextField>("TextField_Chat")->onEnter();
  };
  const std::string name = player()->getNickName();
  player()->setNickName("\xff");  // the server can't read such a line
  write("Hello?");
  player()->setNickName(name);
  write("Ahoy!");
  // The display already takes off both lines on their way, 3 - 2 = 1, while the stored count waits
  // for proof that they got through.
  EXPECT_EQ(words("Text_ChatCost"), "1");
  EXPECT_EQ(player()->getItem("chat"), 3) << "also if the game ends now";
  ASSERT_TRUE(soon([&] {
    // Cleared at each poll, so that a listener set again in between can't take the answer after
    // all.
    SocketManager::getInstance()->ChatListener = nullptr;
    return hears("Ahoy!");
  }));
  step(1);
  // Coming back fetches what was said before. Ahoy! is among it and is paid for, 3 - 1 = 2; Hello?
  // isn't and stays free.
  journey_->toBackground();
  journey_->toForeground();
  tap("Button_Chat");
  EXPECT_TRUE(soon([] { return reads("Ahoy!"); }));
  EXPECT_EQ(player()->getItem("chat"), 2);
  EXPECT_FALSE(reads("Hello?"));
}

TEST_F(JourneyChat, WhatWasSaidMeanwhileIsThereAfterwards) {
  server().control("chat", R"({"name": "Juno", "text": "Before"})");
  enter();
  tap("Button_Chat");
  ASSERT_TRUE(soon([] { return connected() && reads("Before"); }));
  journey_->toBackground();
  server().control("chat", R"({"name": "Juno", "text": "Meanwhile"})");
  journey_->toForeground();
  // What is said now comes sooner than what was said before.
  SocketManager::getInstance()->ChatListener->parserAndAddChat(
      R"({"n": "TWFybG8=", "c": "TOVEL_WORLD", "m": "QWhveSE=", "t": 5, "i": 1, "avatar": {}})", true);
  tap("Button_Chat");
  ASSERT_TRUE(soon([] { return reads("Meanwhile") && reads("Ahoy!"); }));
  // Rows further up have the greater y, so the late history must go in above the line that came
  // live.
  EXPECT_GT(rowThatReads("Meanwhile")->y(), rowThatReads("Ahoy!")->y()) << "in their order";
}

}  // namespace
}  // namespace game
