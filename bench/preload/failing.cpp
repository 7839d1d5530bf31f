// Preloaded, it makes one call go wrong that touches a file below FAIL_IN: the FAIL_AT-th, as on a bad disk.
//   FAIL_IN=$HOME/.local/share/brontavel FAIL_AT=17 LD_PRELOAD=$PWD/build/libfailing.so build/brontavel
// It says on stderr which one that was.
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

// Descriptors from this number on are never watched, so calls on them go straight through.
constexpr int kMostFiles = 4096;
std::atomic<bool> watched[kMostFiles];  // by descriptor
std::atomic<int> calls;

// RTLD_NEXT looks behind this library for the next function of that name. Calling the name
// directly would land in the wrapper again.
template <class F>
F* real(const char* name) {
  return reinterpret_cast<F*>(::dlsym(RTLD_NEXT, name));
}

// Compares the beginning of the text and resolves nothing, so a relative path doesn't match an
// absolute FAIL_IN. Without FAIL_IN no path is watched.
bool watches(const char* path) {
  static const char* const folder = std::getenv("FAIL_IN");
  return folder && path && std::strncmp(path, folder, std::strlen(folder)) == 0;
}
bool watches(int file) { return file >= 0 && file < kMostFiles && watched[file]; }

// Callers ask watches() first, so only watched calls are counted. With FAIL_AT=17 sixteen pass,
// the next fails and later ones pass again. Without FAIL_AT it is 0, which the count, starting at
// 1, doesn't meet.
bool fails(const char* call, const char* path = "") {
  static const int at = std::atoi(std::getenv("FAIL_AT") ? std::getenv("FAIL_AT") : "0");
  if (++calls != at) return false;
  ::dprintf(STDERR_FILENO, "failing: call %d, %s %s\n", at, call, path);
  // Set after the message, since printing may change errno.
  errno = EIO;
  return true;
}

// Descriptors are reused, so the mark is overwritten either way: a file elsewhere must not inherit
// it. A failed open, -1, marks nothing.
int opened(int file, const char* path) {
  if (file >= 0 && file < kMostFiles) watched[file] = watches(path);
  return file;
}

}  // namespace

// A failing call never reaches the real function, so the disk stays as it was. For rename only the
// old path is checked.
#define WITH_PATH(type, name, parameters, ...)              \
  extern "C" type name parameters {                         \
    if (watches(path) && fails(#name, path)) return -1;     \
    return real<type parameters>(#name)(path, __VA_ARGS__); \
  }
// The descriptor is repeated among the arguments, so that fsync, which has no others, still has
// something to pass on.
#define WITH_FILE(type, name, parameters, ...)        \
  extern "C" type name parameters {                   \
    if (watches(file) && fails(#name)) return -1;     \
    return real<type parameters>(#name)(__VA_ARGS__); \
  }
// The mode may be read only if the caller passed one, which O_CREAT tells.
#define OPENING(name)                                                                \
  extern "C" int name(const char* path, int flags, ...) {                            \
    va_list more;                                                                    \
    va_start(more, flags);                                                           \
    const mode_t mode = flags & O_CREAT ? va_arg(more, mode_t) : 0;                  \
    va_end(more);                                                                    \
    if (watches(path) && fails(#name, path)) return -1;                              \
    return opened(real<int(const char*, int, ...)>(#name)(path, flags, mode), path); \
  }

OPENING(open)
OPENING(open64)
WITH_PATH(int, rename, (const char* path, const char* target), target)
WITH_PATH(int, access, (const char* path, int mode), mode)
WITH_PATH(int, lstat, (const char* path, struct stat* info), info)
WITH_PATH(int, stat, (const char* path, struct stat* info), info)
WITH_PATH(int, stat64, (const char* path, struct stat64* info), info)
WITH_FILE(ssize_t, read, (int file, void* into, size_t size), file, into, size)
WITH_FILE(ssize_t, write, (int file, const void* from, size_t size), file, from, size)
WITH_FILE(ssize_t, pread64, (int file, void* into, size_t size, off64_t at), file, into, size, at)
WITH_FILE(ssize_t, pwrite64, (int file, const void* from, size_t size, off64_t at), file, from, size, at)
WITH_FILE(int, ftruncate64, (int file, off64_t size), file, size)
WITH_FILE(int, fsync, (int file), file)
WITH_FILE(int, fdatasync, (int file), file)

// A file that fails to close is closed all the same.
extern "C" int close(int file) {
  // Asked before the mark is cleared, or close could never fail.
  const bool was = watches(file) && fails("close");
  // Cleared before the real close: afterwards another thread may already have opened a file under
  // this number, and its mark would be lost.
  opened(file, nullptr);
  const int result = real<int(int)>("close")(file);
  // Set again, because the real close has run since and may have changed it.
  if (was) errno = EIO;
  return was ? -1 : result;
}
