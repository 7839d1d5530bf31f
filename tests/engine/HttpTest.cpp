/*
 * Checks address parsing and the HTTP client, mostly against small servers that the tests run
 * themselves. Requests are answered in the background, while callbacks are called from
 * Http::update(), which wait() repeats until a condition holds. The callbacks made by note() write
 * one line per answer into heard_, so order and content can be compared at once. Failures are held
 * back by the game's clock, here a manual one, so tests that expect a failure advance it after
 * sending.
 */
#include "engine/Http.h"

#include <gtest/gtest.h>

#include <chrono>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Url.h"
#include "phone/LocalServer.h"
#include "tests/engine/Certificate.h"
#include "tests/engine/Scratch.h"
#include "tests/engine/ScriptedServer.h"

using namespace engine;
using Strings = std::vector<std::string>;

namespace {

TEST(UrlTest, KnowsHostAndPort) {
  struct {
    const char *address, *host;
    int port;
    bool secure;
  } cases[] = {{"http://localhost/a", "localhost", 80, false},
               {"wss://chat.example", "chat.example", 443, true},
               {"https://127.0.0.1:43121/a:b", "127.0.0.1", 43121, true},
               {"http://localhost@far.example:81/", "far.example", 81, false}};
  // Without a port the scheme decides: 80 for http, 443 for wss. A colon in the path is no port,
  // and what stands before an @ is a user name, so the last case leads to far.example and not to
  // localhost.
  for (const auto& one : cases) {
    const std::optional<Url> url = Url::parse(one.address);
    ASSERT_TRUE(url) << one.address;
    EXPECT_EQ(url->host, one.host);
    EXPECT_EQ(url->port, one.port) << one.address;
    EXPECT_EQ(url->isSecure(), one.secure) << one.address;
  }
  // In turn: nothing, no scheme, no host, and a port above 65535.
  for (const char* bad : {"", "nonsense", "http://", "http://here:99999/"})
    EXPECT_FALSE(Url::parse(bad)) << bad;
}

// An owner without content; the tests need just its lifetime.
class Screen : public Ref {};

class HttpTest : public testing::Test {
 protected:
  HttpTest() { Clock::use(&clock_); }
  // Shutting down comes first, while the members that callbacks write to still exist. The clock is
  // taken out here because clock_ dies right after this body.
  ~HttpTest() override {
    Http::shutDown();
    Http::setIdleSeconds(30);
    Http::setCertificate("");
    Clock::use(nullptr);
  }
  // The game's clock stands still meanwhile.
  bool wait(const std::function<bool()>& condition) {
    // Real time limits the wait, as clock_ moves only when a test advances it.
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition() && std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Http::update();
    }
    // Asked once more, since the last update() may have fulfilled it just as the time ran out.
    return condition();
  }
  // Gives the worker about 50 ms of real time to run into its failure, while the game's clock
  // stays put. The updates in between would bring out a report that comes too early.
  void letWorkerFail() {
    for (int i = 0; i < 50; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Http::update();
    }
  }
  // A line reads "name status body", or "name failed body". With an empty body the blank before it
  // remains, hence "lost failed " in the tests. The callback writes into the fixture, so it must
  // not be called after that is gone.
  Http::Callback note(const std::string& name) {
    return [this, name](const HttpResponse& response) {
      heard_.push_back(name + " " + (response.succeeded ? std::to_string(response.status) : "failed") + " " +
                       response.body);
      last_ = response;
    };
  }

  ManualClock clock_;
  Scratch scratch_;
  Strings heard_;
  HttpResponse last_;
};

// Nothing listens there.
const char* const kNobody = "http://127.0.0.1:9/";

TEST_F(HttpTest, QueuedRequestsGoOneAfterAnotherUrgentOnesPast) {
  ScriptedServer server([](const std::string& request) {
    if (request.starts_with("GET /now")) return ScriptedServer::reply("now");
    // The first request is the slowest, so if the three ran side by side, "b" would be heard
    // before "a". The answer repeats the last character of the request; for a GET without a body
    // that is the line feed that ends the headers.
    std::this_thread::sleep_for(std::chrono::milliseconds(request.find("slow") == request.npos ? 0 : 30));
    return ScriptedServer::reply(request.substr(request.size() - 1), 201);
  });
  Http::send({server.url(), true, "slow 1", {"Content-Type: application/json"}}, nullptr, note("a"));
  Http::send({server.url(), true, "2"}, nullptr, note("b"));
  Http::send({server.url("/x?n=낚 시"), false, "", {}}, nullptr, note("c"));
  // The count includes the request that is already under way.
  EXPECT_EQ(Http::waiting(), 3);
  ASSERT_TRUE(wait([&] { return heard_.size() == 3; }));
  EXPECT_EQ(heard_, (Strings{"a 201 1", "b 201 2", "c 201 \n"}));
  EXPECT_NE(server.requests()[0].find("Content-Type: application/json"), std::string::npos);
  // The address was given with raw Korean letters and a blank; each UTF-8 byte is escaped on its
  // way out, three for each letter.
  EXPECT_TRUE(server.requests()[2].starts_with("GET /x?n=%EB%82%9A%20%EC%8B%9C HTTP"));

  // This request blocks the queue for good, so the urgent ones can only be answered if they don't
  // stand in it.
  ScriptedServer silent([](const std::string&) { return std::string(ScriptedServer::kSilence); });
  Http::send({silent.url()}, nullptr, note("silent"));
  Http::sendNow({server.url("/now"), false, "", {}}, nullptr, note("urgent"));
  ASSERT_TRUE(wait([&] { return heard_.size() == 4; }));
  EXPECT_EQ(heard_.back(), "urgent 200 now");
  // The body comes from a function instead of a string; the echoed 4 proves that it was sent.
  Http::sendNow({.url = server.url(), .write = [] { return "4"; }}, nullptr, note("written"));
  ASSERT_TRUE(wait([&] { return heard_.size() == 5; }));
  EXPECT_EQ(heard_.back(), "written 201 4");
}

// So a frame brings the same answers, however busy the machine is.
TEST_F(HttpTest, AwaitedTogetherAllAreToldAtOnceInTheOrderOfTheirQuestions) {
  ScriptedServer slow([](const std::string&) {
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    return ScriptedServer::reply("late");
  });
  ScriptedServer quick([](const std::string&) { return ScriptedServer::reply("soon"); });
  Http::sendNow({slow.url()}, nullptr, note("a"));
  Http::sendNow({quick.url()}, nullptr, note("b"));
  // The second server answers some 30 ms sooner, yet a single update() after this has to tell
  // both, in the order of sending.
  Http::awaitAll();
  Http::update();
  EXPECT_EQ(heard_, (Strings{"a 200 late", "b 200 soon"}));
}

// Callers send again at once, so an early report would make them spin.
TEST_F(HttpTest, FailureIsToldASecondAfterSendingAtTheSoonest) {
  ScriptedServer server([](const std::string&) { return ScriptedServer::reply("ok"); });
  Http::send({kNobody}, nullptr, note("lost"));
  Http::send({server.url()}, nullptr, note("next"));
  letWorkerFail();
  clock_.advance(0.95);
  Http::update();
  // The second request waits behind the failed one. Its answer isn't told either, or the order
  // would be lost.
  EXPECT_EQ(heard_, Strings{});
  // Now 0.95 + 0.05 s have passed since sending, and the failure is due.
  clock_.advance(0.05);
  ASSERT_TRUE(wait([&] { return heard_.size() == 2; }));
  EXPECT_EQ(heard_, (Strings{"lost failed ", "next 200 ok"})) << "and replies keep their order";
}

TEST_F(HttpTest, SilentServerIsAFailure) {
  ScriptedServer server([](const std::string&) { return std::string(ScriptedServer::kSilence); });
  Http::setIdleSeconds(1);
  clock_.advance(1);
  Http::send({server.url()}, nullptr, note("silent"));
  // Makes the report due, since wait() doesn't move this clock.
  clock_.advance(1);
  ASSERT_TRUE(wait([&] { return heard_.size() == 1; }));
  EXPECT_FALSE(last_.succeeded);
  EXPECT_FALSE(last_.error.empty());
}

// The server may have sold something before it fell silent.
TEST_F(HttpTest, RequestWithoutAnAnswerIsNeverSentTwice) {
  ScriptedServer server([](const std::string& request) {
    // The first answer doesn't ask to close the connection, so "buy" may travel on the same one.
    // HTTP clients commonly repeat a request when a reused connection ends without a reply; the
    // count of two below rules that out.
    return request.ends_with("buy") ? "" : std::string("HTTP/1.1 200 x\r\nContent-Length: 2\r\n\r\nok");
  });
  Http::send({server.url(), true, "look"}, nullptr, note("look"));
  Http::send({server.url(), true, "buy"}, nullptr, note("buy"));
  clock_.advance(1);
  ASSERT_TRUE(wait([&] { return heard_.size() == 2; }));
  EXPECT_EQ(heard_, (Strings{"look 200 ok", "buy failed "}));
  EXPECT_EQ(server.requests().size(), 2u);
}

TEST_F(HttpTest, NobodyIsCalledForAScreenThatIsGone) {
  ScriptedServer server([](const std::string&) { return ScriptedServer::reply("ok"); });
  // Three ways to go: the first loses its last pointer, the second is cancelled, the third is
  // dropped inside its own callback.
  Ptr<Screen> dying = make<Screen>(), leaving = make<Screen>(), closing = make<Screen>();
  Http::send({server.url()}, dying, note("dead"));
  Http::send({server.url()}, leaving, note("cancelled"));
  Weak<Screen> weak(closing);
  Screen* self = closing;
  Http::send({server.url()}, self, [&](const HttpResponse&) {
    // This was the last pointer outside of Http. The weak one must still find the screen, because
    // Http holds the owner during the call, and must be empty once the call is over.
    closing = nullptr;
    heard_.push_back(weak ? "held" : "destroyed under its own call");
    // Sending from within a callback is allowed and joins the queue as usual.
    Http::send({server.url()}, nullptr, note("again"));
  });
  dying = nullptr;
  Http::cancel(leaving);
  ASSERT_TRUE(wait([&] { return heard_.size() == 2; }));
  EXPECT_EQ(heard_, (Strings{"held", "again 200 ok"}));
  EXPECT_FALSE(weak);
  EXPECT_EQ(Http::waiting(), 0);
  // Four are the dead, the cancelled, the closing and the repeated one: losing its owner takes the
  // callback from a request, not the request itself.
  EXPECT_EQ(server.requests().size(), 4u) << "what was sent still goes out";
}

TEST_F(HttpTest, DownloadsAreWholeOrNotAtAll) {
  ScriptedServer server([](const std::string& request) {
    if (request.starts_with("GET /good")) return ScriptedServer::reply("picture");
    if (request.starts_with("GET /gone")) return ScriptedServer::reply("sorry", 404);
    if (request.starts_with("GET /moved")) {
      return std::string(
          "HTTP/1.1 302 x\r\nConnection: close\r\nLocation: /good\r\nContent-Length: 0\r\n\r\n");
    }
    // Promises 100 bytes and closes after 4.
    return std::string("HTTP/1.1 200 x\r\nConnection: close\r\nContent-Length: 100\r\n\r\nhalf");
  });
  std::string path = scratch_.path() + "title.png";
  // The order matters: /moved is redirected to /good and leaves a whole picture, which the two
  // failing downloads must then not touch.
  for (const char* name : {"/moved", "/gone", "/half"}) {
    // Empty until the callback comes, which tells "not yet" from "failed".
    std::optional<bool> good;
    Http::download(server.url(name), path, nullptr, [&](bool whole) { good = whole; });
    clock_.advance(1);
    ASSERT_TRUE(wait([&] { return good.has_value(); })) << name;
    EXPECT_EQ(*good, std::string(name) == "/moved");
    EXPECT_EQ(Files::read(path), "picture");
  }
}

TEST_F(HttpTest, ClosingGameStillSendsItsLastSaves) {
  ScriptedServer server([](const std::string&) { return ScriptedServer::reply("ok"); });
  Http::send({server.url(), true, "save 1"}, nullptr, note("x"));
  Http::send({server.url(), true, "save 2"}, nullptr, note("x"));
  // Returns after both queued requests have reached the server. Their callbacks are dropped, even
  // for a later update(), and the fixture's destructor shuts down a second time.
  Http::shutDown();
  EXPECT_EQ(server.requests().size(), 2u);
  Http::update();
  EXPECT_EQ(heard_, Strings{});
}

TEST_F(HttpTest, WrongCertificatesAreRefused) {
  phone::LocalServer server(scratch_.path() + "server", true);
  ASSERT_TRUE(server.start());
  // The server writes its address and certificate into a settings file, so it has to be started
  // before this is read.
  Json settings = Json::parse(Files::read(server.settings()).value_or(""));
  std::string url = settings.text("CURRENT_SERVER"), other = scratch_.path() + "other.pem";
  ASSERT_TRUE(url.starts_with("https://"));
  ASSERT_TRUE(makeCertificate(other, scratch_.path() + "key.pem"));

  struct Case {
    std::string certificate;
    bool trusted;
  };
  // First no certificate at all, then a proper one that belongs to another key, then the server's
  // own. The last case also shows that a new setting applies after refused attempts.
  for (const Case& c : {Case{"", false}, Case{other, false}, Case{settings.text("CERTIFICATE"), true}}) {
    Http::setCertificate(c.certificate);
    heard_.clear();
    Http::send({url, true, "{}"}, nullptr, note("reply"));
    // The refusals are failures and are told a second after sending at the soonest.
    clock_.advance(1);
    ASSERT_TRUE(wait([&] { return heard_.size() == 1; }));
    EXPECT_EQ(last_.succeeded, c.trusted) << c.certificate << ": " << last_.error;
  }
}

}  // namespace
