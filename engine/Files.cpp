/*
 * Finds files by name, reads and writes them whole, and keeps the log. The folders live in one
 * static Paths without a lock, so they are to be set before other threads look up files; log lines
 * and kept warnings share logLock instead. Reading goes through find() to a Descriptor that closes
 * itself, and writing goes through a second file that is renamed over the target. Failures of both
 * end in warn() with the text for errno.
 */
#include "engine/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <utility>

namespace engine {

namespace {

struct Paths {
  std::string root = "assets", writable = "./";
  std::vector<std::string> search;
};

Paths& paths() {
  // Built on first use, so it is ready even for the initialisers of other static objects.
  static Paths paths;
  return paths;
}

std::string withSlash(std::string_view folder) {
  std::string path(folder);
  if (path.empty() || path.back() != '/') path += '/';
  return path;
}

bool isFile(const std::string& path) {
  struct stat info;
  // stat follows links, so a link to a regular file counts and a folder doesn't.
  return ::stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

// A link that leads nowhere is there: what it leads to may lie on a disk that isn't.
bool isMissing(const std::string& path) {
  struct stat info;
  // Other errors, such as a folder that may not be searched, don't prove that the file is absent.
  return ::lstat(path.c_str(), &info) != 0 && errno == ENOENT;
}

// Owns the number and must not be copied, or two would close the same one. close() puts -1 in its
// place first, so the destructor doesn't close it again after a call by hand.
struct Descriptor {
  int number;
  ~Descriptor() { close(); }
  // False when the disk, perhaps one far away, didn't take what was written.
  bool close() { return number < 0 || ::close(std::exchange(number, -1)) == 0; }
};

bool writeAll(int file, std::string_view content) {
  while (!content.empty()) {
    // write may take only a part, so the rest is offered again. An interrupted call is repeated; a
    // result of 0 counts as failure, or the loop might never end.
    ssize_t written = ::write(file, content.data(), content.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    content.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

}  // namespace

void Files::setRoot(std::string_view folder) { paths().root = folder; }

const std::string& Files::root() { return paths().root; }

void Files::setSearchPaths(std::vector<std::string> folders) { paths().search = std::move(folders); }

std::optional<std::string> Files::find(std::string_view name) {
  // c_str() would end at an inner zero byte, and a file other than the one named would be opened.
  if (name.empty() || name.find('\0') != name.npos) return std::nullopt;
  if (name[0] == '/') {
    std::string path(name);
    return isFile(path) ? std::optional(path) : std::nullopt;
  }
  std::string root = withSlash(paths().root);
  // The first hit wins: with the root "assets" and the search path "res", "a.png" is tried as
  // assets/res/a.png and then as assets/a.png.
  for (const std::string& folder : paths().search) {
    std::string path = (folder.starts_with('/') ? "" : root) + withSlash(folder) + std::string(name);
    if (isFile(path)) return path;
  }
  std::string path = root + std::string(name);
  return isFile(path) ? std::optional(path) : std::nullopt;
}

std::optional<std::string> Files::read(std::string_view name) {
  std::string content;
  return read(name, content) == Reading::Done ? std::optional(std::move(content)) : std::nullopt;
}

Files::Reading Files::read(std::string_view name, std::string& content) {
  // Reads errno, so it has to follow the failed call before anything else can change it.
  const auto fail = [name] {
    warn("can't read " + std::string(name) + ": " + std::strerror(errno));
    return Reading::Failed;
  };
  content.clear();
  const std::optional<std::string> path = find(name);
  // find() also refuses a folder or a link that leads nowhere. These are there, so they give
  // Failed, and readOrMake() doesn't put a new file in their place.
  if (!path) return isMissing(std::string(name)) ? Reading::Missing : fail();
  Descriptor file{::open(path->c_str(), O_RDONLY | O_CLOEXEC)};
  if (file.number < 0) return fail();
  struct stat info;
  // The size is only a hint for the memory; the loop reads to the end whatever it says. After a
  // failure, `content` may hold the part read so far.
  if (::fstat(file.number, &info) == 0) content.reserve(static_cast<size_t>(info.st_size));
  char buffer[1 << 16];
  for (;;) {
    ssize_t got = ::read(file.number, buffer, sizeof buffer);
    if (got == 0) return Reading::Done;
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return fail();
    content.append(buffer, static_cast<size_t>(got));
  }
}

std::optional<std::string> Files::need(std::string_view name, std::string_view what) {
  std::optional<std::string> content = read(name);
  if (!content) warn("missing " + std::string(what) + ": " + std::string(name));
  return content;
}

std::string Files::beside(std::string_view file, std::string_view name) {
  // Works on the text alone: "ui/a.json" and "../b.png" give "b.png". An absolute `name` replaces
  // the folder.
  return (std::filesystem::path(file).parent_path() / name).lexically_normal().string();
}

void Files::setWritable(std::string_view folder) {
  paths().writable = withSlash(folder);
  std::error_code ignored;
  // True only when a folder was made, so the rights of one that was already there stay as they
  // are.
  if (std::filesystem::create_directories(paths().writable, ignored)) {
    std::filesystem::permissions(paths().writable, std::filesystem::perms::owner_all, ignored);
  }
}

const std::string& Files::writable() { return paths().writable; }

// A file that is written again and again isn't synced: that would stall a frame, and a rename alone is enough
// for a process that is killed. The first time it is, because some are written only once.
bool Files::write(std::string_view path, std::string_view content) {
  // The new file lies in the target's folder because rename can't cross file systems.
  const std::string target(path), fresh = target + ".new";
  // What lies there may be a link, or open to others, and some disks let nobody change that.
  ::unlink(fresh.c_str());
  Descriptor file{::open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR)};
  // Each step runs only if the one before it worked, and close comes before the rename since it
  // can still report a failed write. Until the rename, the target keeps its old content.
  const bool written = file.number >= 0 && writeAll(file.number, content) &&
                       (!isMissing(target) || ::fsync(file.number) == 0) && file.close();
  if (written && ::rename(fresh.c_str(), target.c_str()) == 0) return true;
  // Comes before the unlink, which could change errno.
  warn("can't write " + target + ": " + std::strerror(errno));
  ::unlink(fresh.c_str());
  return false;
}

std::optional<std::string> Files::readOrMake(std::string_view path,
                                             const std::function<std::string()>& draw) {
  std::string content;
  const Reading reading = read(path, content);
  if (reading == Reading::Done) return content;
  // The new text is returned only once it is on the disk; otherwise the next run would draw a
  // different one.
  if (reading == Reading::Missing && write(path, content = draw())) return content;
  return std::nullopt;
}

bool Files::setAside(const std::string& path) {
  const std::string aside = path + ".damaged";
  warn(path + " is damaged and set aside as " + aside);
  // Replaces an earlier file of that name, so only the latest damaged one is kept.
  return ::rename(path.c_str(), aside.c_str()) == 0;
}

namespace {

std::mutex logLock;
std::vector<std::string> warnings;
constexpr size_t kMostWarnings = 1000;

// Names and messages from outside must not forge lines of their own.
std::string oneLine(std::string_view line) {
  std::string clean(line);
  for (char& c : clean) {
    // Bytes from 0x80 up stay, so UTF-8 survives. Without the cast they would be negative where
    // char is signed, and turn into spaces.
    if (static_cast<unsigned char>(c) < 0x20 || c == 0x7f) c = ' ';
  }
  return clean;
}

}  // namespace

void log(std::string_view line) {
  // The line break is added beforehand, so that a line goes out in one call.
  std::string clean = oneLine(line) + "\n";
  std::lock_guard hold(logLock);
  std::fwrite(clean.data(), 1, clean.size(), stderr);
}

void warn(std::string_view line) {
  // log() takes and frees logLock itself. Calling it with the lock held would deadlock, since the
  // mutex isn't recursive.
  log("warning: " + std::string(line));
  std::lock_guard hold(logLock);
  // Beyond the limit, warnings are still logged but no longer kept.
  if (warnings.size() < kMostWarnings) warnings.emplace_back(line);
}

std::vector<std::string> takeWarnings() {
  std::lock_guard hold(logLock);
  return std::exchange(warnings, {});
}

}  // namespace engine
