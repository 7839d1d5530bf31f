/*
 * Runs the game server as a child process and asks it things over HTTP. begin() starts the child
 * and removes the settings file; start() waits until the file is there again, which is the sign
 * that the server answers, and then remembers its ports. A later begin() asks for those same
 * ports, so the addresses survive a restart. process_ is 0 whenever there is no child of this
 * object to wait for, also after join(), so stop() leaves a joined server alone.
 */
#include "phone/LocalServer.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <thread>
#include <vector>

#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/SourceDir.h"
#include "engine/Url.h"

namespace phone {

using namespace engine;

namespace {

constexpr auto kStartLimit = std::chrono::seconds(30);
constexpr auto kTestStartLimit = std::chrono::minutes(2);  // the machine may have much else to do
constexpr auto kLook = std::chrono::milliseconds(10);
constexpr long kControlSeconds = 20;

// curl takes any count other than the one it handed over as a failure and breaks off the transfer,
// so this returns the full size.
size_t collect(char* data, size_t size, size_t count, void* into) {
  static_cast<std::string*>(into)->append(data, size * count);
  return size * count;
}

// An address that can't be parsed gives "0", the same value port_ has before the first start.
std::string portOf(const std::string& address) {
  const std::optional<Url> url = Url::parse(address);
  return url ? std::to_string(url->port) : "0";  // any that is free
}

// "a\nb\n" gives "b". Without a line break rfind() returns npos, and npos + 1 is 0, so the whole
// text comes back.
std::string lastLine(std::string text) {
  while (text.ends_with('\n')) text.pop_back();
  return text.substr(text.rfind('\n') + 1);
}

}  // namespace

// settings_ is made from folder_, so folder_ has to stay declared before it.
LocalServer::LocalServer(std::string folder, bool test)
    : folder_(std::move(folder)), settings_(folder_ + "/settings.json"), test_(test) {}

LocalServer::~LocalServer() { stop(); }

// Where it has to come back, so that the running game finds it.
bool LocalServer::rememberPorts() {
  const Json addresses = Json::parse(Files::read(settings_).value_or(""));
  port_ = portOf(addresses.text("GAME_SERVER"));
  chatPort_ = portOf(addresses.text("CHAT_SERVER"));
  return addresses.isObject();
}

void LocalServer::revive() {
  // With WNOHANG, 0 means the child still runs. Any other result means it is gone, and if it had
  // just died, this call has also cleared it away.
  if (process_ != 0 && ::waitpid(process_, nullptr, WNOHANG) == 0) return;
  // begin() removes the file until the server answers, so this is told once.
  if (Files::exists(settings_)) warn("the game server has died and is started again");
  begin();
}

// Waits for the child to be gone before process_ becomes 0. The ports stay remembered for the next
// begin().
void LocalServer::stop() {
  if (process_ == 0) return;
  ::kill(process_, SIGTERM);
  ::waitpid(process_, nullptr, 0);
  process_ = 0;
}

bool LocalServer::begin() {
  std::error_code error;
  std::filesystem::create_directories(folder_, error);
  std::filesystem::permissions(folder_, std::filesystem::perms::owner_all, error);
  // A file left by an earlier server would make start() believe that the new one answers already.
  std::filesystem::remove(settings_, error);

  std::vector<std::string> words = {
      sourceDir() + "/server/run", "--data", folder_, "--settings", settings_, "--until",
      std::to_string(::getpid())};
  if (test_) words.push_back("--test");
  words.insert(words.end(), {"--port", port_});
  if (!chatPort_.empty()) words.insert(words.end(), {"--chat-port", chatPort_});
  std::vector<char*> arguments;
  // The pointers lead into the strings of `words`, so nothing may be added to it from here on:
  // growing would move them.
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  // What it says goes into a file beside its data.
  posix_spawn_file_actions_t files;
  ::posix_spawn_file_actions_init(&files);
  ::posix_spawn_file_actions_addopen(&files, STDERR_FILENO, log().c_str(),
                                     O_WRONLY | O_CREAT | (port_ == "0" ? O_TRUNC : O_APPEND), 0600);
  // The result is the error number itself, not -1. After a failure process_ holds nothing
  // reliable, hence the reset below.
  int failed = ::posix_spawn(&process_, words[0].c_str(), &files, nullptr, arguments.data(), environ);
  ::posix_spawn_file_actions_destroy(&files);
  if (failed) {
    process_ = 0;
    warn("the game server can't be started: " + words[0]);
  }
  return process_ != 0;
}

bool LocalServer::start() {
  // After begin() or revive() the child exists already, and only the waiting is left.
  if (process_ == 0 && !begin()) return false;
  auto end = std::chrono::steady_clock::now() + (test_ ? kTestStartLimit : kStartLimit);
  while (!Files::exists(settings_)) {
    // The child has been collected by this call, so its id must not be used again.
    if (::waitpid(process_, nullptr, WNOHANG) != 0) {
      process_ = 0;
      warn("the game server ended at once: " + lastLine(Files::read(log()).value_or("")));
      return false;
    }
    // The child is left running and process_ keeps it: another start() waits for it once more, and
    // stop() can still end it.
    if (std::chrono::steady_clock::now() > end) {
      warn("the game server doesn't answer");
      return false;
    }
    std::this_thread::sleep_for(kLook);
  }
  // At its first start it has nothing to say unless something was damaged.
  if (const std::string said = lastLine(Files::read(log()).value_or("")); port_ == "0" && !said.empty())
    warn("the game server: " + said);
  // Only now may port_ change, since "0" told the lines above that this was the first start.
  return rememberPorts();
}

bool LocalServer::join() { return joined_ = Files::exists(settings_); }

Json LocalServer::control(std::string_view request, const std::string& body) const {
  std::string address = Json::parse(Files::read(settings_).value_or("")).text("TEST") + std::string(request),
              answer;
  // One line stays open: a journey tells the server every second what time it is.
  static const std::unique_ptr<CURL, void (*)(CURL*)> curl(curl_easy_init(), curl_easy_cleanup);
  if (!curl) return {};
  // Clears the options but keeps the open connection. Without it, the body of an earlier call
  // would still be set, though its string is gone.
  curl_easy_reset(curl.get());
  curl_easy_setopt(curl.get(), CURLOPT_URL, address.c_str());
  curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_NOPROXY, "*");
  curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, kControlSeconds);
  curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, collect);
  curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &answer);
  // curl doesn't copy the body, which is fine as it outlives the transfer. Without this option the
  // request is a GET.
  if (!body.empty()) curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, body.c_str());
  // A failure is only logged, and the caller gets whatever could be parsed from what had arrived.
  if (CURLcode result = curl_easy_perform(curl.get()); result != CURLE_OK)
    warn("control request " + std::string(request) + ": " + curl_easy_strerror(result));
  return Json::parse(answer);
}

void LocalServer::goAway(const std::string& request, int times, bool handled) const {
  // goAway("x", 2, true) sends {"request": "x", "how": "silent", "handled": true, "times": 2}. The
  // name goes in unescaped, so it mustn't contain quotes.
  control("fault", format(R"({"request": "%s", "how": "silent", "handled": %s, "times": %d})", request,
                          handled ? "true" : "false", times));
}

void LocalServer::comeBack(const std::string& request) const {
  control("fault", format(R"({"request": "%s", "times": 0})", request));
}

}  // namespace phone
