/*
 * Runs the game's HTTP, request, download and chat services against a test server, with no scene
 * on top. A test scripts a fault through journey.server.control, starts a request, then turns
 * journey.driver until a callback has filled a local variable or the asker's list. Checks come
 * after that wait, since replies arrive while the driver turns.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/Files.h"
#include "game/core/Application.h"
#include "game/core/Device.h"
#include "game/core/GameConfig.h"
#include "game/core/GameData.h"
#include "game/core/Scrambling.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Request.h"
#include "game/sync/SocketManager.h"
#include "phone/Journey.h"
#include "tests/engine/ScriptedServer.h"

namespace game {
namespace {

// Services against the real server, without a scene.
class JourneyServices : public ::testing::Test {
 protected:
  // Declared first so that it is destroyed last: driver and server outlast the services that
  // application drops.
  phone::Journey journey;
  Application application;  // drops the services at its end

  struct Asker : Ref {
    std::vector<THttpResult> replies;
  };
  Ptr<Asker> asker = make<Asker>();
  void ask() {
    // The callback holds a plain pointer, so a waiting request doesn't keep its asker alive.
    // WhoHasGoneHearsNothing depends on that.
    HttpData::getHttpDataJson(
        GameConfig::CURRENT_SERVER,
        R"({"app_version": 10000, "os_type": "android", "new_os_type": "android"})", asker,
        [asker = asker.get()](const THttpResult& reply) { asker->replies.push_back(reply); });
  }
};

// A reply takes one of three shapes: code 0 with the document, the server's own negative code with
// its errmsg, or -9000 with noResponse set. The answer that has a mode but no code falls into the
// last.
TEST_F(JourneyServices, EveryAnswerIsOneResult) {
  struct {
    const char* fault;
    int code;
    bool noResponse;
    const char* message;
  } cases[] = {{nullptr, 0, false, ""},
               {R"("how": "stray")", 0, false, ""},
               {R"("answer": {"code": -444, "errmsg": "closed"})", -444, false, "closed"},
               {R"("answer": {"code": -100})", -100, false, ""},
               {R"("answer": {"mode": "live"})", -9000, true, "no response."},
               {R"("how": "garbage")", -9000, true, "no response."},
               {R"("how": "cut")", -9000, true, "no response."},
               {R"("how": "silent")", -9000, true, "no response."}};
  for (auto& c : cases) {
    if (c.fault) journey.server.control("fault", std::string(R"({"request": "STATUS", )") + c.fault + "}");
    // The wait below ends on a non-empty list, so a reply left from the last case would be checked
    // against this one.
    asker->replies.clear();
    ask();
    ASSERT_TRUE(journey.driver.until([&] { return !asker->replies.empty(); }))
        << (c.fault ? c.fault : "none");
    const THttpResult& reply = asker->replies.front();
    EXPECT_EQ(reply.code, c.code) << (c.fault ? c.fault : "none");
    EXPECT_EQ(reply.isError, c.code != 0);
    EXPECT_EQ(reply.noResponse, c.noResponse);
    EXPECT_EQ(reply.errmsg, c.message);
    EXPECT_EQ(reply.doc.count("time") > 0, c.code == 0);
  }
}

TEST_F(JourneyServices, WhoHasGoneHearsNothing) {
  Weak<Asker> gone = asker;
  ask();
  ask();
  HttpData::cancelRequest(asker);
  // Waiting until no request is left gives the silence its meaning; right after the cancel the
  // list would be empty anyway.
  journey.driver.until([] { return Http::waiting() == 0; });
  EXPECT_TRUE(asker->replies.empty());
  ask();
  asker = nullptr;
  EXPECT_FALSE(gone);
  journey.driver.until([] { return Http::waiting() == 0; });
}

TEST_F(JourneyServices, AQuestionIsBuiltAnewUntilItIsAnswered) {
  DataManager* data = DataManager::getInstance();
  int built = 0, done = 0, refused = 0, over = 0;
  Request question{
      .body =
          [&](JsonWriter& body) {
            body.add("app_version", ++built).add("os_type", "android").add("new_os_type", "android");
          },
      .done = [&](const THttpResult&) { ++done; },
      .refused = [&](const THttpResult& reply) { refused = reply.code; },
      .over = [&] { ++over; },
      .url = GameConfig::CURRENT_SERVER};
  // Waits for over, which ends a question whether it was answered, refused or given up. An empty
  // fault scripts nothing.
  auto answered = [&](const char* fault) {
    built = done = refused = over = 0;
    if (*fault) journey.server.control("fault", std::string(R"({"request": "STATUS", )") + fault + "}");
    EXPECT_TRUE(send(asker, question));
    return journey.driver.until([&] { return over > 0; }, 30);
  };
  // Three silences and one answer are four attempts, and the body is built afresh for each: built
  // is 4, done is 1.
  EXPECT_TRUE(answered(R"("how": "silent", "times": 3)"));
  EXPECT_EQ(built, 4);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(data->NetworkFailCount, 0);
  EXPECT_TRUE(answered(R"("answer": {"code": -555})"));
  EXPECT_EQ(refused, -555);
  EXPECT_EQ(done, 0);
  question.noReply = NoReply::Fatal;
  EXPECT_TRUE(answered(R"("how": "garbage")"));
  // The body was built once and done stayed 0, so under NoReply::Fatal a garbled answer isn't
  // asked for again.
  EXPECT_EQ(built + done, 1);
  EXPECT_TRUE(data->RequestStopFlag);
  // The stop flag outlives the question that set it and turns later ones away, until
  // evenWhenStopped lets one through.
  EXPECT_FALSE(send(asker, question));
  question.evenWhenStopped = true;
  EXPECT_TRUE(answered(""));
  EXPECT_EQ(done, 1);
}

TEST_F(JourneyServices, AStrangersCertificateIsRefused) {
  Http::setCertificate("");
  ask();
  ASSERT_TRUE(journey.driver.until([&] { return !asker->replies.empty(); }));
  EXPECT_TRUE(asker->replies.front().noResponse);
}

TEST_F(JourneyServices, AFailedDownloadLeavesTheOldPicture) {
  const std::string old = Files::writable() + "shop.png";
  Files::write(old, "a picture");
  std::optional<std::string> path;
  // The optional tells a callback with an empty path, which means no file, from no callback at
  // all.
  auto load = [&](const std::string& url, const char* name) {
    path.reset();
    UtilManager::UrlFilePath(url, name, asker, [&](const std::string& at) { path = at; });
    journey.driver.until([&] { return path.has_value(); });
    return path.value_or("nothing came");
  };
  // The folder part of the name is dropped and .png added, so "../shop" lands on the old shop.png,
  // whose path is still handed over after the failure.
  EXPECT_EQ(load(GameConfig::CHAT_SERVER + "no/such/picture.png", "../shop"), old);
  EXPECT_EQ(Files::read(old), "a picture");
  EXPECT_EQ(load("file:///etc/hostname", "host"), "");
  EXPECT_EQ(load(GameConfig::TERMS_ADDR, "terms"), Files::writable() + "terms.png");
  EXPECT_EQ(load(GameConfig::TERMS_ADDR, "/.."), "");
}

class Listener : public ChatPanel {
 public:
  void parserAndAddChat(const std::string& line, bool) override { lines.push_back(Json::parse(line)); }
  void attachBanMessage(int64_t until) override { ban = until; }
  std::vector<Json> lines;
  int64_t ban = 0;
};

TEST_F(JourneyServices, TheChatJoinsHearsAndComesBack) {
  GameData::InitGameData();
  UserData::getInstance()->setNickName("Mina");
  Listener panel;
  SocketManager* chat = SocketManager::getInstance();
  chat->ChatListener = &panel;
  int said = 0;
  // Speaks on each turn while connected and nothing heard, as a line sent too early may be lost.
  // The growing number makes each text unique, which the duplicate check at the end needs.
  auto saysAndHears = [&](const std::string& text) {
    panel.lines.clear();
    return journey.driver.listen([&] {
      if (chat->checkConnect() && panel.lines.empty())
        journey.server.control("chat",
                               R"({"name": "Rado", "text": ")" + text + std::to_string(++said) + R"("})");
      return !panel.lines.empty();
    });
  };
  ASSERT_TRUE(saysAndHears("Ahoy \\\"there\\\" "));
  EXPECT_EQ(base64_decode(panel.lines.front().text("n")), "Rado");
  // Twelve characters are exactly the greeting with its quotes; the number follows after them.
  EXPECT_EQ(base64_decode(panel.lines.front().text("m")).substr(0, 12), "Ahoy \"there\"");

  journey.server.control("ban", R"({"name": "Mina", "until": 1900000000})");
  EXPECT_TRUE(journey.driver.listen([&] { return panel.ban == 1900000000; }));

  // The server is away, longer than the game goes on trying by itself.
  const ScriptedServer away([](const std::string&) { return ScriptedServer::reply("", 503); });
  const std::string server = std::exchange(GameConfig::CHAT_SERVER, away.url());
  chat->closeSocket();
  chat->initSocket();
  EXPECT_FALSE(journey.driver.listen([&] { return chat->checkConnect(); }, 2));
  EXPECT_EQ(away.requests().size(), 12u);
  GameConfig::CHAT_SERVER = server;
  // The attempts have run out by now, so restoring the address isn't enough: the socket must be
  // started again.
  chat->initSocket();
  EXPECT_TRUE(saysAndHears("Back again"));
  chat->retryConnect();
  EXPECT_TRUE(saysAndHears("And again"));
  // Each once, though the game has had five connections.
  std::set<std::string> different;
  // A line delivered twice would shrink the set below the list. The list holds what came since the
  // last saysAndHears cleared it.
  for (const Json& line : panel.lines) different.insert(line.text("m"));
  EXPECT_EQ(different.size(), panel.lines.size());
}

}  // namespace
}  // namespace game
