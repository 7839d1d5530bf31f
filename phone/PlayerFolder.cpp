/*
 * Checks that the player's folder can be used, and holds a lock on it as long as the PlayerFolder
 * lives. take() first looks through everything inside for missing rights or a full disk, then
 * locks the folder itself, and puts what went wrong into one sentence for the player.
 */
#include "phone/PlayerFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "engine/Files.h"
#include "engine/Json.h"

namespace phone {

namespace {

namespace fs = std::filesystem;

constexpr std::uintmax_t kRoom = 8 << 20;

// Empty when it can be read and written, or has gone meanwhile.
std::string troubleWith(const fs::path& path) {
  std::error_code gone;
  // A folder also needs the right to be entered, or its files stay out of reach.
  const int use = R_OK | W_OK | (fs::is_directory(path, gone) ? X_OK : 0);
  if (::access(path.c_str(), use) == 0 || errno == ENOENT) return {};
  return path.string() + ": " + std::strerror(errno);
}

std::string troubleIn(const std::string& folder) {
  std::error_code error, refused;  // some disks let nobody change modes
  // create_directories() is true only if it made something, so the modes of an existing folder
  // stay as they are.
  if (fs::create_directories(folder, error)) fs::permissions(folder, fs::perms::owner_all, refused);
  if (error) return folder + ": " + error.message();
  if (std::string trouble = troubleWith(folder); !trouble.empty()) return trouble;
  for (fs::recursive_directory_iterator each(folder, error), end; !error && each != end;
       each.increment(error))
    if (std::string trouble = troubleWith(each->path()); !trouble.empty()) return trouble;
  if (error) return folder + ": " + error.message();
  const fs::space_info disk = fs::space(folder, error);
  // If the free space can't be found out, that alone doesn't stop the game.
  return !error && disk.available < kRoom ? folder + ": the disk is full" : "";
}

}  // namespace

PlayerFolder::~PlayerFolder() {
  if (lock_ >= 0) ::close(lock_);
}

bool PlayerFolder::take(std::string& reason) {
  std::string trouble = troubleIn(path_);
  // O_CLOEXEC keeps the lock from passing to a started program, which could hold it after the game
  // has ended.
  lock_ = ::open(path_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (trouble.empty() && lock_ < 0) trouble = path_ + ": " + std::strerror(errno);
  if (!trouble.empty()) {
    reason = "Brontavel can't keep your progress in " + trouble + ".";
    return false;
  }
  // Only a lock held by somebody else counts as a running game. Where the disk can't lock at all,
  // the game begins without one.
  if (::flock(lock_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
  reason = "Brontavel is already running.";
  return false;
}

std::string folderElsewhere(const std::string& home, const std::string& settings) {
  const engine::Json known = engine::Json::parse(engine::Files::read(settings).value_or(""));
  // A server on this machine has other ports each time, but keeps its certificate.
  fs::path server = known.text("CERTIFICATE");
  if (server.empty()) server = known.text("GAME_SERVER");
  // With home "/h/", a certificate "/a/../c.pem" gives "/h/elsewhere/c.pem/". Normalising from the
  // root drops each "..", so the result can't climb out of "elsewhere".
  return home + "elsewhere" + ("/" / server).lexically_normal().string() + "/";
}

}  // namespace phone
