// Plays flows of the game (a chest at sea, a fight, a purchase) to their end, then again and again, each time
// with one interruption at one moment, and tells where the player has something else in the end.
//   brontavel_interrupter [-j processes] [flow or all [interruption or all [moment in seconds]]]
// With a moment it plays only that run, and tells what she touches.
//
// An interruption in the middle may change what one before the flow or after it changes, and nothing else:
// that explains what time brings, and what a new day takes. Who was kept from the flow altogether plays it
// once more. Luck is the same in every frame, so it doesn't matter when a die is thrown.
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Random.h"
#include "engine/Widget.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/GameData.h"
#include "game/player/UserData.h"
#include "game/stage/Player.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/worldboss/WorldBossScene.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;
using phone::Belongings;

constexpr uint32_t kLuck = 7;
constexpr double kEvery = 0.5;                 // seconds between two moments
constexpr double kPatience = 20;               // seconds for a widget to come
constexpr double kFinger = 0.4, kReads = 0.8;  // seconds from touch to touch, and for a line of a story
constexpr double kAway = 5, kOffline = 3,
                 kLooks = 1;                   // seconds in another app, without a network, in the shop
constexpr double kSecondTaps[] = {0.1, 0.25};  // seconds after the first
constexpr int64_t kDay = 86400, kBeforeMidnight = 3600;
constexpr int64_t kSameTime = 600;     // seconds whose gifts make no difference
constexpr unsigned kLongestRun = 120;  // real seconds
constexpr double kSettles = 65;        // seconds within which the server is asked for a new day
constexpr double kNever = 1e9;

class Hand;

// One touch of a flow: a widget, or whatever takes more than that. False while it can't be done yet.
struct Move {
  Move(const char* widget) : name(widget) {}
  Move(std::string what, std::function<bool(Hand&)> how) : name(std::move(what)), act(std::move(how)) {}
  std::string name;
  std::function<bool(Hand&)> act;
};

// All or nothing: what it gives, takes, buys or sells belongs together. It begins in the lobby.
struct Flow {
  const char* name;
  std::string begins;  // sections of what the server keeps of her
  std::vector<Move> moves;
};

struct Interruption {
  const char* name;
  const char* what;
  // False when it can't happen just then.
  bool (Hand::*act)();
  bool afterTouches = false;  // only there
};

// What she has.
struct Notes {
  Belongings::Values phone, server;
  std::string place, letters;
};

// The game has ended under her finger.
struct Killed {};

class Hand {
 public:
  Hand() {
    driver().afterFrame = [clock = driver().afterFrame] {
      clock();
      Random::seed(kLuck);
      Random::seedPlain(kLuck);
      // An answer always comes in the next frame, so that each moment is the same one in every run.
      Http::await(kPatience);
    };
  }

  static const Interruption kInterruptions[7];

  struct Run {
    Notes notes;
    bool finished = false;     // the flow, as it stands in the table
    bool interrupted = false;  // it could be
    double seconds = 0;
    std::vector<double> touches, changes;  // when she touched something, and when what she has changed
  };
  // At moment 0 the interruption comes before the flow, and when the flow is shorter than `moment`, after it.
  // Without `acts` she leaves the flow alone and is only interrupted.
  Run play(const Flow& flow, const Interruption& interruption, double moment, bool acts = true) {
    begin(flow, interruption, moment);
    guarded([&] {
      if (moment <= 0) interrupt();
      goHome();
    });
    guarded([&] {
      if (acts) perform(flow);
      run_.seconds = now();
      if (interruption_) interrupt();
    });
    take();
    return run_;
  }
  // Once more, for whom the interruption has kept from it.
  Run repeat(const Flow& flow) {
    guarded([&] { perform(flow); });
    take();
    return run_;
  }

  // Tells what she does.
  bool loud = false;

  // --- for the moves
  Driver& driver() { return journey_.driver; }
  void step(double seconds = kFrame) {
    for (const double end = now() + seconds - kFrame / 2; now() < end;) {
      driver().step();
      if (now() >= onlineAgain_) findNetwork();
      watch();
      if (interruption_ && now() >= moment_) interrupt();
    }
  }
  bool until(const std::function<bool()>& condition, double seconds = kPatience) {
    for (const double end = now() + seconds; !condition();) {
      if (now() > end) return false;
      step();
    }
    return true;
  }
  bool tap(const char* name) {
    if (!driver().tap(name)) return false;
    touched(name);
    return true;
  }
  void tapAt(Vec2 point) {
    driver().tapAt(point);
    touched(format("(%.0f, %.0f)", point.x, point.y));
  }

 private:
  double now() { return static_cast<double>(driver().clock().steadyMicros() - began_) / 1e6; }
  double toMidnight() {
    return static_cast<double>(kDay) -
           static_cast<double>(driver().clock().wallMicros() % (kDay * 1'000'000)) / 1e6;
  }
  void say(const std::string& what) {
    if (loud) std::printf("%7.2f  %s\n", now(), what.c_str());
  }

  void begin(const Flow& flow, const Interruption& interruption, double moment) {
    interruption_ = nullptr;
    findNetwork();
    GameData::InitGameData();
    GameData::resetGameData();
    journey_.server.control("reset", "{}");
    const double wait = toMidnight() - kBeforeMidnight;
    journey_.pass(wait > 0 ? wait : wait + kDay);
    journey_.enterHub(flow.begins);
    until([] { return Http::waiting() == 0; });
    goHome();
    if (interruption.act == &Hand::passMidnight && moment < kNever) journey_.pass(toMidnight() - moment);
    began_ = driver().clock().steadyMicros();
    interruption_ = &interruption;
    moment_ = moment;
    run_ = {};
    had_ = Belongings().read();
  }

  void guarded(const std::function<void()>& act) {
    try {
      act();
    } catch (const Killed&) {
      journey_.enterHub();
    }
  }

  // As far as it can be done: who was interrupted may be somewhere else.
  void perform(const Flow& flow) {
    run_.finished = false;
    for (const Move& move : flow.moves) {
      step(kFinger);
      if (until([&] { return move.act ? move.act(*this) : tap(move.name.c_str()); })) continue;
      say("can't touch " + move.name + ": " + driver().why());
      return goHome();
    }
    run_.finished = true;
    goHome();
  }

  void take() {
    step(kSettles);
    goHome();
    until([] {
      ledger()->sendOwed();
      return ledger()->isAllTold();
    });
    run_.notes.phone = Belongings().read();
    const Json stored =
        journey_.server.control("player?user_id=" + NativeManager::getInstance()->getUserId());
    // A trip's last tile is written first.
    const Json& trip = stored["player"];
    run_.notes.place = format("land %d, tile %d, %d", player()->getMap(), trip["pathx"][0].asInt(),
                              trip["pathy"][0].asInt());
    run_.notes.letters = stored["mail"].dump();
    // Only the server's record is left.
    journey_.kill();
    journey_.enterHub(R"("player": {})");
    run_.notes.server = Belongings().read();
  }

  static MasterScene* hub() { return Application::CurrentMasterScene; }
  bool isHome() {
    return hub() && hub()->mainScene() && Http::waiting() == 0 && driver().shows("Button_Upgrade");
  }
  void goHome() {
    constexpr const char* kWays[] = {"Panel_Result/Button_OK",
                                     "Panel_Pause/Button_Exit",
                                     "Button_Touch",
                                     "Button_NO",
                                     "Button_OK",
                                     "Button_Ok",
                                     "Button_ok",
                                     "Button_Next"};
    for (int i = 0; i < 200; ++i) {
      step(kFinger);
      if (isHome()) return;
      if (std::ranges::none_of(kWays, [this](const char* way) { return tap(way); })) driver().back();
    }
    say("never comes home: " + driver().why());
    run_.finished = false;
  }

  void touched(const std::string& what) {
    say(what);
    run_.touches.push_back(now());
  }
  void watch() {
    if (!hub() || !UserData::exists()) return;
    Belongings::Values has = Belongings().read();
    if (has == had_) return;
    had_ = std::move(has);
    run_.changes.push_back(now());
  }

  // --- what comes in between

  void interrupt() {
    const Interruption& it = *std::exchange(interruption_, nullptr);
    run_.interrupted = (this->*it.act)();
    say(std::string("--- ") + it.what + (run_.interrupted ? "" : " can't be"));
  }
  bool lookElsewhere() {
    journey_.toBackground();
    driver().clock().sleep(kAway);
    journey_.toForeground();
    return true;
  }
  bool goBack() {
    driver().back();
    return true;
  }
  bool tapAgain() {
    driver().tapAt(driver().finger());
    return true;
  }
  bool lookIntoShop() {
    if (!driver().tap("Button_DiaPlus")) return false;
    driver().step(kLooks);
    driver().back();
    return true;
  }
  bool die() {
    journey_.kill();
    throw Killed();
  }
  bool loseNetwork() {
    journey_.server.control("fault", R"({"request": "*", "how": "silent", "handled": false, "times": 1000})");
    onlineAgain_ = now() + kOffline;
    return true;
  }
  void findNetwork() {
    journey_.server.control("fault", R"({"request": "*", "times": 0})");
    onlineAgain_ = kNever;
  }
  // Within a flow it comes by itself: the clock was set for it.
  bool passMidnight() {
    if (toMidnight() < kBeforeMidnight) journey_.pass(toMidnight());
    return true;
  }

  phone::Journey journey_;
  const Interruption* interruption_ = nullptr;  // until it has come
  double moment_ = 0, onlineAgain_ = kNever;
  int64_t began_ = 0;
  Belongings::Values had_;
  Run run_;
};

const Interruption Hand::kInterruptions[] = {{"app", "another app and back", &Hand::lookElsewhere},
                                             {"back", "the back key", &Hand::goBack},
                                             {"again", "a second tap", &Hand::tapAgain, true},
                                             {"shop", "a look into the shop", &Hand::lookIntoShop},
                                             {"kill", "a kill and a new start", &Hand::die},
                                             {"offline", "three seconds offline", &Hand::loseNetwork},
                                             {"midnight", "midnight", &Hand::passMidnight}};

// --- the flows

Move sailTo(int column, int row) {
  return {format("sail to %d, %d", column, row), [column, row](Hand& hand) {
            MasterScene* hub = Application::CurrentMasterScene;
            if (!hub || !hub->mapScene()) return false;
            TileMapLayer* sea = hub->mapScene()->seaMap();
            hand.tapAt(sea->map()->toCanvas(sea->IndexToPosition(Tile{column, row})));
            return true;
          }};
}

const Move kArrive{"arrive", [](Hand& hand) {
                     return hand.until([] {
                       const MasterScene* hub = Application::CurrentMasterScene;
                       return !hub || !hub->mapScene() || !hub->mapScene()->seaMap()->travelling();
                     });
                   }};

// Reads a story to its end.
const Move kListen{"listen", [](Hand& hand) {
                     if (!hand.tap("Button_Touch")) return false;
                     do hand.step(kReads);
                     while (hand.tap("Button_Touch"));
                     return true;
                   }};

WorldBossScene* fight() { return Application::CurrentWorldBossScene; }

const Move kFall{"fall", [](Hand& hand) {
                   if (!fight() || !fight()->isRunning()) return false;
                   fight()->getPlayer()->setHP(1);
                   return hand.until([] {
                     if (fight() && fight()->getPlayer()->isDead()) return true;
                     if (fight()) fight()->setPlayerHP(-10);
                     return false;
                   });
                 }};

const std::vector<Flow> kFlows = {
    {"chest",
     R"("player": {"level": 30, "dia": 100, "gold": 0, "map": 2, "pathx": [21], "pathy": [5],
                   "mapinfo": {"Map2": {"map_clear": 100, "cloud": "0", "map_pos": {"x": 0, "y": 0}}}})",
     {"Button_Start", sailTo(19, 4), kListen, "Button_Ok"}},
    {"fog",
     R"("player": {"level": 30, "gold": 0, "map": 1, "pathx": [4], "pathy": [5],
                   "mapinfo": {"Map1": {"map_clear": 0, "cloud": "0", "map_pos": {"x": 0, "y": 0}}}})",
     {"Button_Start", sailTo(7, 5), kArrive}},
    {"portal",
     R"("player": {"level": 30, "gold": 0, "map": 3, "pathx": [9], "pathy": [11],
                   "mapinfo": {"Map3": {"map_clear": 50, "cloud": "0", "map_pos": {"x": 0, "y": 0}}}})",
     {"Button_Start", sailTo(11, 11), kListen}},
    {"land",
     R"("player": {"level": 30, "gold": 0, "map": 3, "pathx": [9], "pathy": [11],
                   "mapinfo": {"Map3": {"map_clear": 150, "cloud": "20,3,21,3", "map_pos": {"x": 0, "y": 0}}}})",
     {"Button_Start", "Button_Next", kListen, "Button_NO"}},
    {"kraken",
     R"("player": {"level": 60, "heart": 4, "dia": 500, "mapinfo": {"Map5": {"map_clear": 150}}},
        "worldboss": {"level": 1, "hp": -1},
        "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1},
                        "WB_Clear": {"Count": 1, "Reward": 1}, "WB_Fail": {"Count": 1, "Reward": 1}})",
     {"Button_Worldboss", "Button_Enter", kFall, "Panel_Result/Button_OK"}},
};

// --- what differs

using Lines = std::vector<std::string>;

Lines differences(const Notes& sound, const Notes& now) {
  const Belongings belongings;
  Lines found = belongings.differences(sound.phone, now.phone, kSameTime);
  for (const std::string& one : belongings.differences(sound.server, now.server, kSameTime))
    if (!std::ranges::count(found, one)) found.push_back("at the server, " + one);
  if (now.place != sound.place) found.push_back("place: " + sound.place + ", now " + now.place);
  if (now.letters != sound.letters) found.push_back("letters: " + sound.letters + ", now " + now.letters);
  return found;
}

// One flow with one kind of interruption.
struct Task {
  const Flow* flow;
  const Interruption* interruption;
};

// Plays it at every moment, in a process of its own. For each it writes "at 3.50" before, and after it what
// was wrong, so that a moment that ends the game is known too.
class Judge {
 public:
  Judge(const Task& task, FILE* found)
      : flow_(*task.flow), interruption_(*task.interruption), found_(found) {}

  void judgeAll(double after) {
    const Hand::Run plain = learn();
    if (!plain.finished) return tell({"the flow can't be played"});
    for (const double moment : moments(plain))
      if (moment > after) judge(moment);
  }
  // Aloud.
  void judgeOne(double moment) {
    learn();
    hand_.loud = true;
    judge(moment);
  }

 private:
  Hand::Run learn() {
    begin(0);
    Hand::Run plain = hand_.play(flow_, interruption_, kNever);
    sound_ = {plain.notes, hand_.play(flow_, interruption_, 0).notes};
    without_ = hand_.play(flow_, interruption_, 0, false).notes;
    return plain;
  }
  std::set<double> moments(const Hand::Run& plain) const {
    std::set<double> all;
    if (interruption_.afterTouches) {
      for (const double touch : plain.touches)
        for (const double later : kSecondTaps) all.insert(touch + later);
    } else {
      for (double at = kEvery; at < plain.seconds; at += kEvery) all.insert(at);
      for (const double change : plain.changes)
        for (const int frame : {-1, 0, 1}) all.insert(change + frame * kFrame);
    }
    return all;
  }
  void judge(double moment) {
    begin(moment);
    Hand::Run run = hand_.play(flow_, interruption_, moment);
    if (!run.interrupted) return;
    if (isKeptFromIt(run.notes)) run = hand_.repeat(flow_);
    Lines least;
    for (const Notes& one : sound_) {
      Lines wrong = differences(one, run.notes);
      if (wrong.empty()) return;
      if (least.empty() || wrong.size() < least.size()) least = std::move(wrong);
    }
    tell(least);
  }

  // She may be on her way.
  bool isKeptFromIt(Notes notes) const {
    notes.place = without_.place;
    return differences(without_, notes).empty();
  }

  void begin(double moment) {
    ::alarm(kLongestRun);
    std::fprintf(found_, "at %.2f\n", moment);
    std::fflush(found_);
  }
  void tell(const Lines& wrong) {
    for (const std::string& one : wrong) std::fprintf(found_, "  %s\n", one.c_str());
    std::fflush(found_);
  }

  Hand hand_;
  const Flow& flow_;
  const Interruption& interruption_;
  FILE* found_;
  std::vector<Notes> sound_;
  Notes without_;
};

// Hands the tasks to processes, and tells what they have found as soon as one is done.
class Court {
 public:
  explicit Court(std::vector<Task> tasks) : tasks_(std::move(tasks)) {}

  // False when something was wrong.
  bool judge(size_t processes) {
    for (auto next = tasks_.begin(); next != tasks_.end() || !open_.empty();) {
      if (next != tasks_.end() && open_.size() < processes)
        start({*next++, std::tmpfile()});
      else
        await();
    }
    std::printf("%d interruptions, %d differences\n", played_, differences_);
    return differences_ == 0;
  }

 private:
  struct Case {
    Task task;
    FILE* found;
    double after = 0;
  };
  struct Verdict {
    int times = 0;
    std::string first;  // moment
    Lines wrong;
  };

  void start(const Case& one) {
    const pid_t court = ::getpid(), judge = ::fork();
    if (judge > 0) {
      open_.emplace(judge, one);
      return;
    }
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (::getppid() == court) Judge(one.task, one.found).judgeAll(one.after);
    ::_exit(0);
  }

  void await() {
    int status = 0;
    const auto ended = open_.find(::waitpid(-1, &status, 0));
    if (ended == open_.end()) return;
    Case one = ended->second;
    open_.erase(ended);
    if (status == 0) return tell(one);
    // It goes on behind the moment that has ended it.
    one.after = lastMoment(one.found);
    std::fprintf(one.found, "  the game %s\n",
                 WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM ? "hangs" : "dies");
    one.after > 0 ? start(one) : tell(one);
  }

  static Lines read(FILE* file) {
    std::rewind(file);
    Lines lines;
    for (char line[1000]; std::fgets(line, sizeof line, file);)
      lines.emplace_back(line, std::strlen(line) - 1);
    return lines;
  }
  static double lastMoment(FILE* found) {
    double last = 0;
    for (const std::string& line : read(found)) std::sscanf(line.c_str(), "at %lf", &last);
    return last;
  }

  // Grouped by what is wrong, whatever the sums.
  void tell(const Case& one) {
    std::map<std::string, Verdict> verdicts;
    std::string moment, group;
    Lines wrong;
    auto close = [&] {
      if (wrong.empty()) return;
      Verdict& verdict = verdicts[group];
      if (verdict.times++ == 0) verdict = {1, moment, wrong};
      wrong.clear();
      group.clear();
    };
    for (const std::string& line : read(one.found)) {
      if (!line.starts_with("at ")) {
        wrong.push_back(line);
        group += line.substr(0, line.find(':')) + ";";
        continue;
      }
      close();
      moment = line.substr(3);
      ++played_;
    }
    close();
    std::fclose(one.found);
    for (const auto& [key, verdict] : verdicts) {
      std::printf("%s, %s: %d times\n", one.task.flow->name, one.task.interruption->what, verdict.times);
      for (const std::string& line : verdict.wrong) std::printf("%s\n", line.c_str());
      std::printf("  > brontavel_interrupter %s %s %s\n", one.task.flow->name, one.task.interruption->name,
                  verdict.first.c_str());
      ++differences_;
    }
    std::fflush(stdout);
  }

  std::vector<Task> tasks_;
  std::map<pid_t, Case> open_;
  int played_ = 0, differences_ = 0;
};

}  // namespace

int main(int count, char** words) {
  std::vector<std::string> given(words + 1, words + count);
  size_t processes = 2;
  if (given.size() > 1 && given[0] == "-j") {
    processes = static_cast<size_t>(std::max(1, std::atoi(given[1].c_str())));
    given.erase(given.begin(), given.begin() + 2);
  }
  given.resize(3);
  auto wanted = [](const std::string& word, const char* name) {
    return word.empty() || word == "all" || word == name;
  };
  std::vector<Task> tasks;
  for (const Flow& flow : kFlows)
    for (const Interruption& one : Hand::kInterruptions)
      if (wanted(given[0], flow.name) && wanted(given[1], one.name)) tasks.push_back({&flow, &one});
  if (tasks.empty()) {
    std::fprintf(stderr, "The flows:");
    for (const Flow& flow : kFlows) std::fprintf(stderr, " %s", flow.name);
    std::fprintf(stderr, "\nThe interruptions:");
    for (const Interruption& one : Hand::kInterruptions) std::fprintf(stderr, " %s", one.name);
    std::fprintf(stderr, "\n");
    return 2;
  }
  if (given[2].empty()) return Court(tasks).judge(processes) ? 0 : 1;
  Judge(tasks.front(), stdout).judgeOne(std::atof(given[2].c_str()));
}
