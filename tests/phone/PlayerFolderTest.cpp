/*
 * Checks when a player's folder may be used and which folder belongs to which server. refusal()
 * tries a folder in a child process, so that rights can be dropped and system calls barred without
 * harm to the test itself, and brings back the reason through a pipe. An empty reason means that
 * the folder was taken and could be written to. The fixture hands its files to the same user that
 * the child becomes.
 */
#include "phone/PlayerFolder.h"

#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstddef>
#include <filesystem>
#include <fstream>
#include <set>

#include "engine/Files.h"
#include "tests/engine/Scratch.h"

namespace phone {
namespace {

namespace fs = std::filesystem;

// Root passes over permission bits, so a test started as root has to try the folder as this user.
constexpr uid_t kNobody = 65534;

// From here on nobody may change a file's mode, as on a FAT disk.
void fixModes() {
  // Loads the number of the system call and compares it twice. fchmod jumps over the second
  // comparison to the refusal, fchmodat falls through to it, and anything else skips it and is
  // allowed.
  sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_fchmod, 1, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_fchmodat, 0, 1),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
  // Without special rights a filter is accepted only after new privileges are given up, hence the
  // order of the two calls. It can't be removed again, so it belongs in a child process.
  const sock_fprog filter{std::size(steps), steps};
  ::prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
  ::prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter);
}

// What a player without special rights reads when the game doesn't begin.
std::string refusal(const std::string& path, bool modesAreFixed = false) {
  int ends[2];
  if (::pipe(ends) != 0) return "no pipe";
  const pid_t child = ::fork();
  if (child == 0) {
    if (::geteuid() == 0 && ::setuid(kNobody) != 0) ::_exit(2);
    if (modesAreFixed) fixModes();
    std::string reason;
    // The temporary PlayerFolder lives until the whole condition is worked out, so the write
    // happens while the folder is held.
    if (PlayerFolder(path).take(reason) && !engine::Files::write(path + "store", "")) reason = "can't write";
    ::_exit(::write(ends[1], reason.data(), reason.size()) < 0);
  }
  ::close(ends[1]);
  std::string reason(1000, ' ');
  // The parent has closed its own writing end, so a child that writes nothing gives a read of 0
  // and an empty reason.
  reason.resize(std::max<ssize_t>(::read(ends[0], reason.data(), reason.size()), 0));
  ::close(ends[0]);
  ::waitpid(child, nullptr, 0);
  return reason;
}

class PlayerFolderTest : public testing::Test {
 protected:
  PlayerFolderTest() {
    fs::create_directories(folder_ + "server");
    for (const char* name : {"device", "store", "store.key", "server/players.sqlite"})
      std::ofstream(folder_ + name) << name;
    if (::geteuid() != 0) return;
    for (const auto& each : fs::recursive_directory_iterator(scratch_.path()))
      EXPECT_EQ(::chown(each.path().c_str(), kNobody, kNobody), 0);
    // The iterator doesn't visit the folder it starts from.
    EXPECT_EQ(::chown(scratch_.path().c_str(), kNobody, kNobody), 0);
  }
  Scratch scratch_;
  const std::string folder_ = scratch_.path() + "brontavel/";
};

TEST_F(PlayerFolderTest, TakesNothingThatItCantReadOrWrite) {
  EXPECT_EQ(refusal(folder_), "");
  EXPECT_EQ(refusal(folder_ + "new/"), "");
  // The empty name stands for the folder itself.
  for (const char* name : {"device", "store.key", "server/players.sqlite", "server", ""}) {
    SCOPED_TRACE(name);
    const fs::path closed = folder_ + name;
    fs::permissions(closed, fs::perms::owner_write | fs::perms::owner_exec);
    EXPECT_EQ(refusal(folder_),
              "Brontavel can't keep your progress in " + closed.string() + ": Permission denied.");
    // Opened again, so that the next round has one closed place only.
    fs::permissions(closed, fs::perms::owner_all);
  }
  fs::permissions(folder_, fs::perms::owner_read | fs::perms::owner_exec);
  EXPECT_NE(refusal(folder_), "") << "nothing new can be written";
  fs::permissions(folder_, fs::perms::owner_all);
}

TEST_F(PlayerFolderTest, MayLieOnADiskWhereNobodyChangesModes) {
  EXPECT_EQ(refusal(folder_, true), "");
  EXPECT_EQ(refusal(folder_ + "new/", true), "");
}

TEST_F(PlayerFolderTest, HoldsOneGame) {
  std::string reason;
  {
    PlayerFolder first(folder_);
    ASSERT_TRUE(first.take(reason));
    // The child is another process, so it meets the hold that first keeps until the end of this
    // block.
    EXPECT_EQ(refusal(folder_), "Brontavel is already running.");
  }
  EXPECT_EQ(refusal(folder_), "");
}

TEST_F(PlayerFolderTest, IsAnotherOneOnEachServer) {
  const std::string settings = scratch_.path() + "settings.json";
  const auto on = [&](const char* addresses) {
    std::ofstream(settings) << addresses;
    return folderElsewhere(folder_, settings);
  };
  const std::string mine = on(R"({"GAME_SERVER": "https://127.0.0.1:4001/", "CERTIFICATE": "/srv/a/c.pem"})");
  // On this machine another port is still the same server; another certificate is not.
  EXPECT_EQ(mine, on(R"({"GAME_SERVER": "https://127.0.0.1:4002/", "CERTIFICATE": "/srv/a/c.pem"})"));
  const std::set<std::string> folders = {
      folder_, mine, on(R"({"GAME_SERVER": "https://127.0.0.1:4001/", "CERTIFICATE": "/srv/b/c.pem"})"),
      on(R"({"GAME_SERVER": "https://example.org/a/"})"), on(R"({"GAME_SERVER": "https://example.org/b/"})")};
  // A set drops equal names, so five entries mean five different folders.
  EXPECT_EQ(folders.size(), 5u);
  std::string reason;
  for (const std::string& each : folders) EXPECT_TRUE(PlayerFolder(each).take(reason)) << reason;
}

}  // namespace
}  // namespace phone
