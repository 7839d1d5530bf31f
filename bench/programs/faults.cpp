// Makes each call fail once that touches one of the player's files, while she starts the game, sails, sweeps
// a sea, pays with real money and closes it. Meanwhile and at the next start she has to be who she was and to
// have all that she had seen; only for once may the game refuse to begin.
// The files are those of a phone that has played, of one that is new, or the server's.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "bench/programs/Words.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Widget.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/sync/DataManager.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"
#include "phone/LocalServer.h"

namespace {

using namespace engine;
using namespace game;
using phone::Belongings;
namespace fs = std::filesystem;

constexpr const char* kRich =
    R"("player": {"level": 40, "gold": 9000000, "dia": 900000, "heart": 15, "map": 1,
                  "itemcount": [10000, 10000, 10000, 10000, 0], "mapinfo": {"Map1": {"map_clear": 200}}})";
constexpr Tile kThere{12, 5}, kBack{7, 5};
constexpr const char* kPhone = "phone";  // the folder that she has below the home
enum End { kAlike, kDifferent, kToldWhy, kNoGame, kCrash };
constexpr const char* kEnds[] = {"all there", "something lost", "told why", "no game", "a crash"};

struct Seen {
  std::string who;
  int64_t time = 0;
  Belongings::Values values;
};

// Beside her files, where nothing fails.
std::string noteIn(const std::string& home) { return home + "/seen"; }

void note(const std::string& home) {
  std::ofstream file(noteIn(home));
  file << NativeManager::getInstance()->getUserId() << ' ' << UtilManager::getServerNowTime();
  for (int64_t value : Belongings().read()) file << ' ' << value;
}

Seen noted(const std::string& home) {
  std::ifstream file(noteIn(home));
  Seen seen;
  file >> seen.who >> seen.time;
  for (int64_t value; file >> value;) seen.values.push_back(value);
  return seen;
}

class Life {
 public:
  explicit Life(const std::string& home) : home_(home), journey_({.home = home}) {
    journey_.takePhone(kPhone);
  }
  End live() {
    const Seen before = noted(home_);
    journey_.server.comeBack();
    try {
      journey_.enterHub(before.who.empty() ? kRich : "");
    } catch (const std::exception&) {
      const auto* words = dynamic_cast<Text*>(driver().see("Text_Contents"));
      if (!words) throw;
      return std::printf("  told: %s\n", words->text().c_str()), kToldWhy;
    }
    settle();
    const bool same = before.who.empty() || isAsBefore(before);
    sail();
    sweep();
    // A game that has lost its server says so, and is over when she has read it.
    if (!Director::get().ended()) {
      pay();
      // What only the phone knows.
      journey_.server.goAway();
      buy(kTabGold, "g_300");
    }
    note(home_);
    journey_.toBackground();  // as a window that is closed
    return same ? kAlike : kDifferent;
  }

 private:
  Driver& driver() { return journey_.driver; }
  static MasterScene* hub() { return Application::CurrentMasterScene; }
  void settle() {
    driver().until([] { return Http::waiting() == 0; }, 60);
  }
  void taps(std::initializer_list<const char*> names) {
    for (const char* name : names) driver().tap(name), driver().step(0.5);
  }

  bool isAsBefore(const Seen& before) {
    const std::string who = NativeManager::getInstance()->getUserId();
    if (who != before.who) return std::printf("  was %s, is %s\n", before.who.c_str(), who.c_str()), false;
    const Belongings mine;
    // A server that was started anew begins with the true time.
    const int64_t away = std::max<int64_t>(UtilManager::getServerNowTime() - before.time, 0) + 1;
    const auto lost = mine.differences(before.values, mine.read(), away);
    for (const std::string& one : lost) std::printf("  %s\n", one.c_str());
    return lost.empty();
  }

  // There and back again, from one start to the next. First she may have to read that her phone is full: it
  // has room again a moment later.
  void sail() {
    driver().until([this] {
      driver().tap("PopUpUI/Button_OK");
      return driver().tap("Button_Start");
    });
    driver().step(0.5);
    TileMapLayer* sea = hub()->mapScene()->seaMap();
    const Tile there = data()->getNowTileMapIndex() == kThere ? kBack : kThere;
    driver().tapAt(sea->map()->toCanvas(sea->IndexToPosition(there)));
    driver().step(0.5);
    taps({"Button_DirectMove"});
    driver().back();
    driver().step(1);
  }
  void sweep() {
    hub()->showGameResult();
    driver().step(3);
    taps({"Button_OK"});
  }
  void buy(int shelf, const char* product) {
    hub()->GoToShopLayer(shelf);
    hub()->find<ListView>(format("ListView_Shop_%d", shelf))->jumpToItem(product);
    driver().step(0.5);
    taps({(std::string(product) + "/Button_Buy").c_str(), "Button_Yes"});
  }
  void pay() {
    buy(kTabDia, "d_120");
    taps({"Button_Pay"});
    driver().step(2);
    settle();
    taps({"Button_OK"});
  }

  std::string home_;
  phone::Journey journey_;
};

// Without a server there is no game either.
End playLife(const std::string& home) {
  try {
    return Life(home).live();
  } catch (const std::exception& trouble) {
    return std::printf("  %s\n", trouble.what()), kNoGame;
  }
}

// --- the judge's own process

const fs::path kSelf = fs::read_symlink("/proc/self/exe");

// Whoever is started while it stands finds the `at`-th call below `folder` failing.
class Fault {
 public:
  Fault(const std::string& folder, int at) {
    ::setenv("FAIL_IN", folder.c_str(), 1);
    ::setenv("FAIL_AT", std::to_string(at).c_str(), 1);
    ::setenv("LD_PRELOAD", kSelf.parent_path().append("libfailing.so").c_str(), 1);
    ::setenv("ASAN_OPTIONS", "verify_asan_link_order=0", 0);  // or it refuses what is preloaded
  }
  ~Fault() { ::unsetenv("LD_PRELOAD"); }
};

// Plays her next life in a process of its own. What it says beside its results goes into a log.
int live(const std::string& home) {
  const pid_t life = ::fork();
  if (life == 0) {
    if (std::freopen((home + "/log").c_str(), "w", stderr))
      ::execl(kSelf.c_str(), kSelf.c_str(), "--live", home.c_str(), nullptr);
    ::_exit(kCrash);
  }
  int status = 0;
  ::waitpid(life, &status, 0);
  return WIFEXITED(status) ? std::min<int>(WEXITSTATUS(status), kCrash) : kCrash;
}

// Which call it was; nothing when there were fewer.
std::string failing(const std::string& log) {
  std::ifstream file(log);
  for (std::string line; std::getline(file, line);)
    if (line.starts_with("failing: ")) return line.substr(9);
  return "";
}

int judge(const std::string& whose, int first, int last) {
  std::string home = (fs::temp_directory_path() / "brontavel-faults-XXXXXX").string();
  if (!::mkdtemp(home.data())) return 1;
  const std::string data = home + "/server", phone = home + "/" + kPhone;
  phone::LocalServer server(data, true);
  if (!server.start() || live(home) != kAlike) return 1;
  int faults = 0;
  for (int at = first; at <= last; ++at) {
    std::string call;
    int during;
    if (whose == "server") {
      server.stop();
      fs::remove(data + "/server.log");
      {
        const Fault fault(data, at);
        server.start();
      }
      during = live(home);
      call = failing(data + "/server.log");
      server.stop();
      server.start();
    } else {
      if (whose == "new") fs::remove_all(phone), fs::remove(noteIn(home));
      const Fault fault(phone, at);
      during = live(home);
      call = failing(home + "/log");
    }
    if (call.empty()) {  // there were fewer
      if (during != kAlike) std::printf("FAULT without a failing call: %s\n", kEnds[during]), ++faults;
      break;
    }
    const int after = live(home);
    const bool sound = during != kDifferent && during != kCrash && after == kAlike;
    std::printf("%s %s: %s, then %s\n", sound ? "sound" : "FAULT", call.c_str(), kEnds[during], kEnds[after]);
    std::fflush(stdout);
    faults += !sound;
  }
  std::printf("%d faults\n", faults);
  server.stop();
  std::error_code ignored;
  fs::remove_all(home, ignored);
  return faults ? 1 : 0;
}

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "game|new|server [first call] [last call]");
  if (words.take("--live")) return playLife(words.text());
  const std::string whose = words.text();
  if (whose != "game" && whose != "new" && whose != "server") words.refuse();
  const int first = std::max(1, words.number(1)), last = words.number(1 << 20);
  words.end();
  return judge(whose, first, last);
}
