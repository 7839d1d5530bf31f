/*
 * Answers the messages that the game sends to the phone around it. The constructor hooks receive()
 * and open() into Phone; receive() parses a message, keeps it, logs it if kNoted has its name, and
 * picks the reply by that name, which answer() sends back as JSON through Phone::deliver().
 * Settings such as account, videos and permissions are read when the answer is made, so they may
 * change while the game runs. The desktop functions at the end start a program and look later at
 * how it ended.
 */
#include "phone/JavaSide.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <ctime>
#include <map>
#include <random>
#include <vector>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Phone.h"
#include "game/core/GameConfig.h"
#include "game/core/GameData.h"
#include "phone/AppStore.h"

namespace phone {

using namespace engine;

namespace {

constexpr double kVideoSeconds = 2;
// Each list drops its oldest entry beyond this, so count() never goes above 1000.
constexpr size_t kKept = 1000;
constexpr off_t kLongestLog = 1 << 20;
constexpr size_t kIdLength = 32;
std::vector<pid_t> openers;  // the desktop's programs that look for something to show a page with

constexpr int kAccountPermission = 81, kStoragePermission = 82;

// Messages that leave a line in the log, with their words.
const std::map<std::string, const char*, std::less<>> kNoted = {
    {"localPush", "notification planned"},
    {"cancelPush", "notification taken back"},
    {"togglePush", "notifications switched"},
    {"submitLeaderBoard", "score for the leaderboard"},
    {"showLeaderBoards", "leaderboard asked for"},
    {"sendIgawCommerceInfo", "purchase"},
    {"showNotice", "notices asked for"},
    {"showCoupon", "coupon entry asked for"},
    {"goApplicationSetting", "settings page asked for"},
};

using Params = std::initializer_list<std::pair<std::string_view, std::string_view>>;

void answer(std::string_view selector, Params params = {}) {
  JsonWriter json;
  json.beginObject().add("calling_method_name", selector).key("calling_method_params").beginObject();
  for (const auto& [key, value] : params) json.add(key, value);
  Phone::deliver(json.endObject().endObject().take());
}

// A fresh payment and a restored one both go this way, so the game gets the same message for
// either.
void deliver(const Purchase& one) {
  answer("productPurchased", {{"product_id", one.product}, {"receipt", one.receipt}});
}

template <class T>
void keep(std::deque<T>& list, T item) {
  list.push_back(std::move(item));
  if (list.size() > kKept) list.pop_front();
}

// Pages, mails and the store; no spaces or control characters.
bool mayOpen(std::string_view address) {
  size_t colon = address.find(':');
  if (colon == address.npos) return false;
  std::string scheme(address.substr(0, colon));
  // The scheme counts in any case, so HTTPS passes like https. The characters go through unsigned
  // char, because tolower() is undefined for negative values.
  std::transform(scheme.begin(), scheme.end(), scheme.begin(),
                 [](unsigned char c) { return std::tolower(c); });
  static const std::vector<std::string> known = {"http", "https", "mailto", "market"};
  return std::find(known.begin(), known.end(), scheme) != known.end() &&
         std::all_of(address.begin(), address.end(), [](unsigned char c) { return c > ' ' && c != 0x7f; });
}

std::string randomId() {
  std::random_device random;
  char id[kIdLength + 1];
  // Four random words, each padded to eight digits (0xab becomes 000000ab), make exactly kIdLength
  // characters, which is the length that deviceId() checks.
  std::snprintf(id, sizeof id, "%08x%08x%08x%08x", random(), random(), random(), random());
  return id;
}

constexpr std::string_view kLocal = "https://127.0.0.1:";

// The server on this machine has a certificate that no browser trusts, and the same pages at a plain address.
std::string plainly(const std::string& address) {
  const std::string& known = game::GameConfig::OTHER_GAMES;
  // Everything up to the first slash after the port, that slash included. Without one, find()
  // gives npos, npos + 1 is 0, and the empty prefix sends the address back unchanged. The rest is
  // appended below without that slash, so CHAT_SERVER has to end in one.
  const std::string secure = known.substr(0, known.find('/', kLocal.size()) + 1);
  if (!secure.starts_with(kLocal) || !address.starts_with(secure)) return address;
  return game::GameConfig::CHAT_SERVER + address.substr(secure.size());
}

}  // namespace

JavaSide::JavaSide() {
  Phone::setHost(weakly(this, [this](const std::string& json) { receive(json); }));
  Phone::setOpener([weak = Weak<JavaSide>(this)](const std::string& address) {
    // Holds the object for the length of the call, even if the opener lets go of it. Once it is
    // gone, the answer is false.
    Ptr<JavaSide> held(weak.get());
    return held && held->open(address);
  });
}

// The hooks belong to Phone as a whole, so there is room for one JavaSide at a time: the end of an
// older one would unhook a newer one.
JavaSide::~JavaSide() {
  Phone::setHost(nullptr);
  Phone::setOpener(nullptr);
}

int JavaSide::count(std::string_view name) const {
  return static_cast<int>(
      std::count_if(messages_.begin(), messages_.end(), [&](const Message& m) { return m.name == name; }));
}

void JavaSide::receive(const std::string& text) {
  Json json = Json::parse(text);
  // name and params below refer to this local message and not to the copy in messages_, which may
  // be dropped from the list while this one is still being handled.
  Message message{json.text("calling_method_name"), json["calling_method_params"]};
  const std::string& name = message.name;
  const Json& params = message.params;
  keep(messages_, message);
  note(message);

  if (name == "getInitialData") {
    const std::string id = deviceId();
    // Without an id nothing is answered, and the game says why it can't go on.
    if (!id.empty()) answer("setInitialData", {{"device_id", id}, {"app_version", version}});
  } else if (name == "loginGuest") {
    // A guest stays without an account, and the sign-in counts as done.
    answer("setLoginUserId", {{"userid", "false"}});
  } else if (name == "loginGoogle" || name == "loginFacebook" || name == "loginApple") {
    // Without an account the user id reads FAIL. With answersSignIn off, no answer goes out at
    // all.
    if (answersSignIn) answer("setLoginUserId", {{"userid", account.empty() ? "FAIL" : account}});
    // The settings say so themselves, the first start doesn't.
    if (account.empty() && game::GameData::LoadGameData(game::DB_SIGN) == "NO") refuse();
  } else if (name == "isUnityAdsAvailable") {
    answer(videos ? "setUnityAdsAvailable" : "setUnityAdsUnavailable");
  } else if (name == "isChartboostAvailable") {
    answer(videos ? "setChartboostAvailable" : "setChartboostUnavailable");
  } else if (name == "showUnityAds" || name == "showChartboost") {
    // videos is read when the two seconds are over, so a switch in between changes the reward.
    Director::get().scheduler().once(this, "video", kVideoSeconds, [this](float) {
      answer("videoCompleted", {{"reward", videos ? "YES" : "NO"}});
    });
  } else if (name == "showAdPopcorn") {
    answer("adPopcornClosed", {{"reward", "NO"}});
    refuse();
  } else if (name == "showLeaderBoards") {
    refuse();
  } else if (name == "requestPermissions" || name == "checkPermissions") {
    int type = params.integer("type");
    if (type == kAccountPermission)
      answer(permissions ? "setGetAccountStatePermission" : "popupPermissionAlarm_Account");
    else if (type == kStoragePermission)
      answer(permissions ? "setExternalStorageStatePermission" : "popupPermissionAlarm_Storage");
  } else if (name == "buyProduct") {
    AppStore::offer(params.text("product_id"), params.text("title"), params.text("price"), deliver);
  } else if (name == "restorePurchases") {
    // The loop runs over a list of its own, so a finishPurchase that arrives meanwhile changes the
    // file and not what is iterated here.
    for (const Purchase& one : AppStore::open()) deliver(one);
  } else if (name == "finishPurchase") {
    AppStore::finish(params.text("receipt"));
  } else if (name == "showCoupon") {
    answer("showCouponResult");
    refuse();
  } else if (name == "showNaverCafe") {
    open(game::GameConfig::FACEBOOK_ADDR);
  } else if (name == "copyToClipboard") {
    if (clipboard) clipboard(params.text("content"));
  } else if (name == "restartGame") {
    Director::get().restart();
  } else if (name == "forceEndGame") {
    Director::get().end();
  }
}

bool JavaSide::open(const std::string& wanted) {
  if (!mayOpen(wanted)) {
    log("phone: doesn't open " + wanted);
    return false;
  }
  const std::string address = plainly(wanted);
  keep(opened_, address);
  // Without an opener the address counts as opened once it is noted. What mayOpen() turns down is
  // only logged and never gets into opened_.
  if (!opener || opener(address)) return true;
  refuse();
  return false;
}

void JavaSide::refuse() const {
  if (refused) refused();
}

void JavaSide::note(const Message& message) const {
  auto words = kNoted.find(message.name);
  if (words == kNoted.end()) return;
  std::time_t now = static_cast<std::time_t>(Clock::get().wallMicros() / 1'000'000);
  std::tm utc{};
  ::gmtime_r(&now, &utc);
  char stamp[32];
  std::strftime(stamp, sizeof stamp, "%Y-%m-%d %H:%M:%S UTC ", &utc);
  std::string line = stamp + std::string(words->second);
  message.params.each([&](std::string_view key, const Json& value) {
    if (key != "to_be_called") line += ", " + std::string(key) + " " + value.asWritten();
  });
  // A line break inside a value becomes a space, which keeps each message on one line; the real
  // line end is therefore added afterwards.
  std::replace_if(
      line.begin(), line.end(), [](unsigned char c) { return c < ' ' || c == 0x7f; }, ' ');
  line += '\n';

  int file =
      ::open((Files::writable() + "phone.log").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file < 0) return;
  struct stat info;
  // Past 1048576 bytes the log begins anew with this line, which O_APPEND puts at the new end.
  // When emptying fails, the line is given up, so that the file doesn't grow further.
  if (::fstat(file, &info) == 0 && info.st_size > kLongestLog && ::ftruncate(file, 0) != 0) line.clear();
  [[maybe_unused]] ssize_t written = ::write(file, line.data(), line.size());
  ::close(file);
}

// Drawn at the first start and kept: the server knows a guest by it, and by nothing else. So another one is
// never drawn in its place; there is none when it can't be read.
std::string JavaSide::deviceId() const {
  const std::string path = Files::writable() + "device";
  const std::string id = Files::readOrMake(path, randomId).value_or("");
  if (id.empty() || id.size() == kIdLength) return id;
  warn(path + " is damaged");
  return "";
}

// True means that the program was started, not that a page came up; desktopHasFailed() tells more
// later. The strings are copied because the argument list wants writable characters.
bool openOnDesktop(const std::string& address) {
  std::string program = "xdg-open", argument = address;
  char* arguments[] = {program.data(), argument.data(), nullptr};
  pid_t child = 0;
  if (::posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
  openers.push_back(child);
  return true;
}

bool desktopHasFailed() {
  bool failed = false;
  std::erase_if(openers, [&failed](pid_t child) {
    int status = 0;
    // waitpid() gives 0 while the child still runs; its id or -1 takes it off the list. After -1
    // the status is still 0, which reads as exit code 0 and so isn't a failure. An exit code of 3
    // is one, reported in a single call because the child is then forgotten.
    const bool over = ::waitpid(child, &status, WNOHANG) != 0;
    failed |= over && WIFEXITED(status) && WEXITSTATUS(status) != 0;
    return over;
  });
  return failed;
}

}  // namespace phone
