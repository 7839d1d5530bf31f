/*
 * Runs the engine's Socket against real server processes and checks what its callbacks report and
 * in which order. The fixture is itself the listener: its callbacks and the handlers made by
 * note() append short entries to one log, which heard() hands out and empties. wait() and pass()
 * drive Socket::update(), so a test goes through one of them before it looks at the log. The chat
 * server is a child process that prints its port at the start and runs until its input is closed.
 */
#include "engine/Socket.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <functional>
#include <thread>

#include "engine/Http.h"
#include "engine/SourceDir.h"
#include "tests/engine/Certificate.h"
#include "tests/engine/Scratch.h"
#include "tests/engine/ScriptedServer.h"

using namespace engine;
using Strings = std::vector<std::string>;

namespace {

// The protocol's own implementation for Python, on a free port.
class ChatServer {
 public:
  // Returns once the port has been read, so a test can connect right away.
  explicit ChatServer(std::string certificate = {}, std::string key = {}) {
    int in[2], out[2];
    // Close-on-exec keeps these descriptors out of other children. If a second server inherited
    // in[1], closing it here would no longer end the first one's input.
    if (::pipe2(in, O_CLOEXEC) != 0 || ::pipe2(out, O_CLOEXEC) != 0) std::abort();
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The copies at 0 and 1 don't carry the close-on-exec flag, so they are what the child keeps
    // of the pipes.
    posix_spawn_file_actions_adddup2(&actions, in[0], 0);
    posix_spawn_file_actions_adddup2(&actions, out[1], 1);
    // It complains at length about clients that go away.
    posix_spawn_file_actions_addopen(&actions, 2, "/dev/null", O_WRONLY, 0);
    std::string python = "/usr/bin/python3", script = sourceDir() + "/tests/engine/chat_server.py";
    // A null pointer ends the arguments, so without a key the script gets none, and with one it
    // gets both paths.
    char* words[] = {python.data(), script.data(), key.empty() ? nullptr : certificate.data(), key.data(),
                     nullptr};
    if (::posix_spawn(&process_, words[0], &actions, nullptr, words, environ) != 0) std::abort();
    // The child's ends are closed here before the port is read. With out[1] still open, the read
    // would wait forever on a server that died without printing anything.
    posix_spawn_file_actions_destroy(&actions);
    ::close(in[0]);
    ::close(out[1]);
    input_ = in[1];
    // Builds the number digit by digit: "812" and a line end give 8, 81, 812. The end of the
    // output stops it, too.
    for (char digit = 0; ::read(out[0], &digit, 1) == 1 && digit != '\n';) port_ = port_ * 10 + digit - '0';
    ::close(out[0]);
  }
  // Does nothing more if the test has already stopped the server.
  ~ChatServer() { stop(); }
  // It ends with its input.
  void stop() {
    if (std::exchange(process_, 0) == 0) return;
    ::close(input_);
    ::waitpid(process_, nullptr, 0);
  }
  std::string url(std::string_view path = "/", std::string_view scheme = "http") const {
    return std::string(scheme) + "://127.0.0.1:" + std::to_string(port_) + std::string(path);
  }

 private:
  pid_t process_ = 0;
  int input_ = -1, port_ = 0;
};

class SocketTest : public testing::Test, public Socket::Listener {
 protected:
  // The sockets report to this fixture, so they are shut down while its log still exists.
  ~SocketTest() override { Socket::shutDown(); }
  void onConnect(Socket* socket) override { heard_.push_back(socket->tag() + "connect"); }
  void onClose(Socket* socket) override { heard_.push_back(socket->tag() + "close"); }
  void onError(Socket* socket, const std::string& why) override {
    heard_.push_back(socket->tag() + "error");
    // Kept out of the log, whose entries are compared word for word, and shown when a connection
    // fails unexpectedly.
    why_ = why;
    if (onTrouble) onTrouble();
  }
  Socket::Handler note(const std::string& name) {
    return [this, name](Socket*, const std::string& json) { heard_.push_back(name + " " + json); };
  }
  // Gives up after ten seconds. More entries than asked for are a failure as well, so an
  // unexpected extra event doesn't go unnoticed.
  bool wait(size_t count) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (heard_.size() < count && std::chrono::steady_clock::now() < end) pass(0.001);
    return heard_.size() == count;
  }
  // Updates at least once, however short the time.
  void pass(double seconds) {
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    do {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Socket::update();
    } while (std::chrono::steady_clock::now() < end);
  }
  // Empties the log, so the next wait() counts from zero.
  Strings heard() { return std::exchange(heard_, {}); }

  std::function<void()> onTrouble;
  Strings heard_;
  std::string why_;
};

TEST_F(SocketTest, SpeaksWithASocketIoServer) {
  ChatServer server;
  Ptr<Socket> socket = Socket::connect(server.url(), this);
  socket->on("said", note("said"));
  socket->on("question", note("question"));
  socket->on("structure", note("structure"));
  EXPECT_FALSE(socket->connected());
  // Sent before there is a connection: it is kept, and its answer comes after the connect.
  socket->emit("say", "early");
  ASSERT_TRUE(wait(2));
  EXPECT_EQ(heard(), (Strings{"connect", R"(said "early")"}));
  EXPECT_TRUE(socket->connected());

  // Raw JSON text: quoted and escaped, letters as they are.
  socket->emit("say", R"({"m":"낚시"})");
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{R"(said "{\"m\":\"낚시\"}")"});
  socket->emit("structure", "a");
  socket->emit("call", "b");
  ASSERT_TRUE(wait(3));
  // Three entries for two messages, as "call" brings both the question and what is said after it.
  EXPECT_EQ(heard(), (Strings{R"(structure {"text":"a","list":[1,null]})", R"(question "b")",
                              R"(said "acknowledged")"}));
  std::string large(300'000, 'x');
  socket->emit("say", large);
  ASSERT_TRUE(wait(1));
  // The 7 are "said " with its space and the two quotes around the text.
  EXPECT_EQ(heard()[0].size(), large.size() + 7);

  // With the handler gone, the answer leaves no entry and the close is the only one.
  socket->off("said");
  socket->emit("say", "nobody hears it");
  socket->emit("leave", "");
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"close"});
  EXPECT_FALSE(socket->connected());
}

// A server drops whoever leaves a ping unanswered.
TEST_F(SocketTest, AnswersAPing) {
  ChatServer server;
  Ptr<Socket> socket = Socket::connect(server.url("/ping/"), this);
  socket->on("said", note("said"));
  ASSERT_TRUE(wait(3));
  EXPECT_EQ(heard(), (Strings{"connect", R"(said "3")", "close"}));
}

TEST_F(SocketTest, NothingComesAfterClose) {
  ChatServer server;
  Ptr<Socket> socket = Socket::connect(server.url(), this), other = Socket::connect(server.url(), this);
  // The tag is read when an event is reported, so setting it before the first update marks the
  // connect, too.
  other->setTag("other ");
  ASSERT_TRUE(wait(2));
  heard();
  socket->on("said", note("said"));
  socket->emit("say", "1");
  socket->close();
  socket->emit("say", "2");
  // Closed before any update, so not even its connect is heard.
  Ptr<Socket> never = Socket::connect(server.url(), this);
  never->close();
  pass(0.1);
  EXPECT_EQ(heard(), Strings{});
  server.stop();
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"other close"});
}

TEST_F(SocketTest, ErrorsComeInALaterFrame) {
  // The game connects anew inside the call.
  std::vector<Ptr<Socket>> sockets;
  // Each error opens one more socket until there are four: the two below bring the third and
  // fourth, whose errors add none. That makes four entries. The count taken before connecting
  // shows that a failure is never reported from inside connect().
  onTrouble = [&] {
    if (sockets.size() >= 4) return;
    size_t before = heard_.size();
    sockets.push_back(Socket::connect("http://127.0.0.1:9/", this));
    EXPECT_EQ(heard_.size(), before);
  };
  sockets.push_back(Socket::connect("http://127.0.0.1:9/", this));
  sockets.push_back(Socket::connect("nonsense", this));
  EXPECT_EQ(heard(), Strings{});
  ASSERT_TRUE(wait(4));
  EXPECT_EQ(heard(), Strings(4, "error"));
  // The function refers to a local of this test and must not outlive it in the fixture.
  onTrouble = nullptr;

  ChatServer server;
  Ptr<Socket> refused = Socket::connect(server.url("/refuse/"), this);
  ASSERT_TRUE(wait(1));
  pass(0.1);
  EXPECT_EQ(heard(), Strings{"error"}) << "and no close after it";
}

TEST_F(SocketTest, AProxyIsAskedForOtherMachinesOnly) {
  ScriptedServer proxy([](const std::string&) { return ScriptedServer::reply("", 403); });
  ChatServer server;
  ::setenv("http_proxy", proxy.url().c_str(), 1);  // read with the first connection
  Ptr<Socket> here = Socket::connect(server.url(), this);
  ::unsetenv("http_proxy");
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"connect"}) << why_;
  EXPECT_EQ(proxy.requests(), Strings{});

  // The variable is unset by now, but the proxy read earlier still applies. It answers 403, hence
  // the error.
  Ptr<Socket> elsewhere = Socket::connect("http://far.example/", this);
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"error"});
  // Stops the test here if there was no request, as the next line reads the first one.
  ASSERT_EQ(proxy.requests().size(), 1u);
  EXPECT_TRUE(proxy.requests()[0].starts_with("CONNECT far.example:80 "));
}

TEST_F(SocketTest, WrongCertificatesAreRefused) {
  Scratch scratch;
  std::string certificate = scratch.path() + "certificate.pem", key = scratch.path() + "key.pem";
  ASSERT_TRUE(makeCertificate(certificate, key));
  ChatServer server(certificate, key);
  Ptr<Socket> refused = Socket::connect(server.url("/", "https"), this);
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"error"});
  // The first attempt ran without this certificate, so the sockets are shut down before it is set
  // and the second attempt starts afresh.
  Socket::shutDown();
  Http::setCertificate(certificate);
  Ptr<Socket> trusted = Socket::connect(server.url("/", "https"), this);
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(heard(), Strings{"connect"}) << why_;
  Http::setCertificate("");
}

}  // namespace
