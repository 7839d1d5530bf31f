/*
 * Kills the local server's process and checks that it returns on its old port, but not while
 * another program listens there. The settings file tells the state: its address is empty while the
 * server is down, and comesBack() calls revive() until one appears.
 */
#include "phone/LocalServer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "engine/Files.h"
#include "engine/Url.h"
#include "tests/engine/Scratch.h"

using namespace engine;

namespace {

// Somebody else listens there, as long as it lives.
class Squatter {
 public:
  explicit Squatter(int port) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
    const int again = 1;
    ::setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &again, sizeof again);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<uint16_t>(port));
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::bind(socket_, reinterpret_cast<sockaddr*>(&place), sizeof place), 0);
    ::listen(socket_, 1);
  }
  ~Squatter() { ::close(socket_); }

 private:
  int socket_;
};

std::string gameAddress(const phone::LocalServer& server) {
  return Json::parse(Files::read(server.settings()).value_or("")).text("GAME_SERVER");
}

// Looks after it as the launcher does, until it is there.
bool comesBack(phone::LocalServer& server, int looks) {
  // Looks before it revives, so an address still standing there ends the loop at once. 20 looks
  // take about two seconds, 600 about a minute.
  for (int i = 0; i < looks && gameAddress(server).empty(); ++i) {
    server.revive();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return !gameAddress(server).empty();
}

}  // namespace

TEST(JourneyLocalServer, ComesBackAsSoonAsItsPortIsFree) {
  const Scratch scratch;
  phone::LocalServer server(scratch.path() + "server", true);
  ASSERT_TRUE(server.start());
  const std::string address = gameAddress(server);
  pid_t process = 0;
  // Keeps the last child that this thread has started. With none it stays 0, and the check below
  // stops the test before a kill of 0 would hit the whole process group.
  for (std::ifstream children("/proc/thread-self/children"); children >> process;) continue;
  ASSERT_GT(process, 0);
  ::kill(process, SIGKILL);
  // Waits for the death but leaves the process to be collected by a later wait.
  siginfo_t gone;
  ::waitid(P_PID, static_cast<id_t>(process), &gone, WEXITED | WNOWAIT);
  {
    const Squatter squatter(Url::parse(address)->port);
    // This call must already withdraw the address, or comesBack() would find the old one.
    server.revive();
    EXPECT_FALSE(comesBack(server, 20));
  }
  EXPECT_TRUE(comesBack(server, 600));
  EXPECT_EQ(gameAddress(server), address) << "the running game knows no other";
}
