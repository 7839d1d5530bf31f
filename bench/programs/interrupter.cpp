// Plays the flows of interrupter/Flows.cpp (a chest at sea, a fight, a purchase) to their end, then again and
// again, each time with one interruption at one moment, and tells where the player has something else in the
// end.
// "buy" stands for all flows whose name begins with "buy-". With a moment it plays only that run, and tells
// what the flow gives and what she touches.
//
// An interruption within a flow may change what it changes before the flow or after it, and nothing else:
// that explains what time brings and what a new day takes. Who was kept from the flow may play it once more.
// Luck is the same in every frame, so that it doesn't matter when the dice are thrown.
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "bench/programs/Words.h"
#include "bench/programs/interrupter/Flows.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Random.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;
using phone::Belongings;

// Seconds: between two moments; from a second tap to the first; from touch to touch; in another app, without
// a network, and in the shop.
constexpr double kEvery = 0.5, kSecondTaps[] = {0.1, 0.25};
constexpr double kFinger = 0.4;
constexpr double kAway = 5, kOffline = 3, kLooks = 1;
// Likewise: within which the game asks for a new day, and that no flow outlasts.
constexpr double kAsksForDay = 65, kLongestFlow = 100, kNever = 1e9;
constexpr int64_t kDay = 86400, kBeforeMidnight = 3600;
constexpr int64_t kSameTime = 600;     // seconds whose gifts make no difference
constexpr int kPlenty = 1000;          // hearts and charges: to whoever has fewer, time brings more
constexpr unsigned kLongestRun = 120;  // seconds of the real clock
constexpr uint32_t kLuck = 7;

using Lines = std::vector<std::string>;
class Hand;

struct Interruption {
  const char* name;
  const char* what;
  // False when it can't happen just then.
  bool (Hand::*act)();
  bool afterTouches = false;  // and at no other moment
};

// What she has.
struct Notes {
  Belongings::Values phone, server;
  Lines others;
};

Lines differences(const Notes& sound, const Notes& now) {
  const Belongings belongings;
  Lines found = belongings.differences(sound.phone, now.phone, kSameTime);
  for (const std::string& one : belongings.differences(sound.server, now.server, kSameTime))
    if (!std::ranges::count(found, one)) found.push_back("at the server, " + one);
  for (size_t i = 0; i < now.others.size(); ++i)
    if (const std::string& one = now.others[i]; one != sound.others[i])
      found.push_back(sound.others[i] + ", now" + one.substr(one.find(':') + 1));
  return found;
}

// The game has ended under her finger.
struct Killed {};

// Plays flows, each as a player of its own on a phone that knows nobody, until something comes in between.
class Hand : public Finger {
 public:
  Hand() {
    driver().afterFrame = [clock = driver().afterFrame] {
      clock();
      Random::seed(kLuck);
      Random::seedPlain(kLuck);
    };
  }

  static const Interruption kInterruptions[8];

  struct Run {
    Notes notes;
    bool finished = false;     // the flow, as it stands in the table
    bool interrupted = false;  // it could be
    double seconds = 0;
    std::vector<double> touches, changes;  // when she touched something, and when her belongings changed
    Lines brought;                         // by the flow
  };
  // At moment 0 the interruption comes before the flow, and when the flow is shorter than `moment`, after it.
  Run play(const Flow& flow, const Interruption& interruption, double moment) {
    begin(flow, interruption, moment);
    guarded([&] {
      if (moment <= 0) interruptBeside();
      goHome();
    });
    guarded([&] {
      perform(flow);
      run_.seconds = now();
      if (interruption_) interruptBeside();
    });
    take();
    return run_;
  }
  // Once more, for whom the interruption has kept from it. Her charges lay on the phone alone.
  Run repeat(const Flow& flow) {
    player()->setAutoFishCount(kPlenty);
    guarded([&] {
      goHome();
      perform(flow);
    });
    take();
    return run_;
  }

  // Tells what she does.
  bool loud = false;

 private:
  void passed() override {
    if (now() >= onlineAgain_) findNetwork();
    watch();
    hear();
    if (interruption_ && now() >= moment_) interrupt();
  }
  void touched(const std::string& what) override {
    say(what);
    run_.touches.push_back(now());
  }
  double toMidnight() {
    return static_cast<double>(kDay) -
           static_cast<double>(driver().clock().wallMicros() % (kDay * 1'000'000)) / 1e6;
  }
  void say(const std::string& what) {
    if (loud) std::printf("%7.2f  %s\n", now(), what.c_str());
  }

  void hear() {
    if (!loud) return;
    const auto* words = dynamic_cast<Text*>(driver().see("Text_Contents"));
    if (const std::string told = words ? words->text() : ""; told != std::exchange(told_, told) && words)
      say("\"" + told + "\"");
  }

  void begin(const Flow& flow, const Interruption& interruption, double moment) {
    interruption_ = nullptr;
    findNetwork();
    GameData::InitGameData();
    GameData::resetGameData();
    journey.server.control("reset", "{}");
    const double wait = toMidnight() - kBeforeMidnight;
    journey.pass(wait > 0 ? wait : wait + kDay);
    journey.enterHub(flow.player);
    player()->setHeart(kPlenty);
    player()->setAutoFishCount(kPlenty);
    if (flow.prepare) flow.prepare(journey);
    sum_ = flow.sum;
    tellAll();
    goHome();
    if (interruption.act == &Hand::passMidnight) journey.pass(toMidnight() - std::min(moment, kLongestFlow));
    beginTime();
    interruption_ = &interruption;
    moment_ = moment;
    run_ = {};
    first_ = look();
    had_ = first_.phone;
  }

  void guarded(const std::function<void()>& act) {
    try {
      act();
    } catch (const Killed&) {
      open();
    }
  }
  // As every day but the first, also on a phone that has lost its own record. Without a server the game may
  // end again.
  void open(bool onlyServer = false) {
    for (int starts = 0; starts < 3; ++starts) {
      journey.launch();
      if (onlyServer) Ledger::removeCopies();
      const auto begun = [this] { return driver().tap("Bg_Title_1/Button_Start"); };
      until([&] { return Director::get().ended() || begun(); });
      // Some lessons go on in a stage.
      const auto inside = [] { return hub() || Application::CurrentPlayScene.get(); };
      if (!Director::get().ended() && until(inside)) return;
    }
    throw std::runtime_error("no way into the hub: " + driver().why());
  }

  // As far as it can be done: who was interrupted may be somewhere else.
  void perform(const Flow& flow) {
    run_.finished = false;
    for (const Move& move : flow.moves) {
      if (move.name == Flow::kOrNot) continue;
      // She looks at what has come before she touches it.
      if (!move.act) until([&] { return driver().shows(move.name); });
      step(kFinger);
      if (until([&] { return move.make(*this); })) continue;
      say("can't touch " + move.name + ": " + driver().why());
      return goHome();
    }
    run_.finished = true;
    goHome();
  }

  Notes look() {
    const Json stored = journey.server.control("player?user_id=" + NativeManager::getInstance()->getUserId());
    const Json& hers = stored["player"];
    std::string letters;
    stored["mail"].each([&](std::string_view, const Json& one) {
      letters += format(" %s x %d", one.text("type"), one.integer("count"));
    });
    // A trip's last tile is written first.
    const Lines others = {format("place: land %d, tile %d, %d", player()->getMap(), hers["pathx"][0].asInt(),
                                 hers["pathy"][0].asInt()),
                          "letters:" + letters,
                          format("days of gifts: %d", player()->get30Dia() + player()->get30Gold()),
                          "name: " + player()->getNickName(), "gender: " + hers["gender"].dump()};
    return {Belongings().read(), {}, others};
  }

  void take() {
    if (toMidnight() > kBeforeMidnight) step(kAsksForDay);
    goHome();
    tellAll();
    run_.notes = look();
    run_.brought = differences(first_, run_.notes);
    if (sum_) {
      run_.notes = {{}, {}, {format("sum: %lld", sum_())}};
      return;
    }
    journey.kill();
    open(true);
    run_.notes.server = Belongings().read();
  }
  void tellAll() {
    until([] {
      ledger()->sendOwed();
      return ledger()->isAllTold();
    });
  }

  static MasterScene* hub() { return Application::CurrentMasterScene; }
  bool isHome() {
    return hub() && hub()->mainScene() && data()->getTutorial() == 0 && Http::waiting() == 0 &&
           driver().shows("Button_Upgrade");
  }
  void goHome() {
    static const Lines kWays = {"Panel_Result/Button_OK",
                                "Panel_Pause/Button_Exit",
                                "Button_Touch",
                                "Button_NO",
                                "Button_OK",
                                "Button_Ok",
                                "Button_ok",
                                "Button_Next"};
    for (int i = 0; i < 200; ++i) {
      step(kFinger);
      if (Director::get().ended()) open();
      if (isHome()) return;
      if (followLesson(*this)) continue;
      // There "OK" leads out to fish.
      const bool aboutToFish = hub() && hub()->gameStartLayer();
      if (aboutToFish || std::ranges::none_of(kWays, [this](const std::string& way) { return tap(way); }))
        driver().back();
    }
    say("never comes home: " + driver().why());
    run_.finished = false;
  }

  void watch() {
    if (moment_ < kNever || !hub()) return;
    Belongings::Values has = Belongings().read();
    if (has == had_) return;
    had_ = std::move(has);
    run_.changes.push_back(now());
  }

  // --- what comes in between

  // Before the flow or after it, where a second tap has nothing to follow.
  void interruptBeside() {
    if (interruption_->afterTouches)
      interruption_ = nullptr;
    else
      interrupt();
  }
  void interrupt() {
    const Interruption& it = *std::exchange(interruption_, nullptr);
    say(std::string("--- ") + it.what);
    run_.interrupted = true;  // some don't come back
    run_.interrupted = (this->*it.act)();
  }
  bool lookElsewhere() {
    journey.toBackground();
    driver().clock().sleep(kAway);
    journey.toForeground();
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
    journey.kill();
    throw Killed();
  }
  bool loseNetwork() { return silence(false); }
  // The server has done all that she asked for, and will be asked again.
  bool loseAnswers() { return silence(true); }
  bool silence(bool handled) {
    journey.server.goAway("*", 1000, handled);
    onlineAgain_ = now() + kOffline;
    return true;
  }
  void findNetwork() {
    journey.server.comeBack();
    onlineAgain_ = kNever;
  }
  // Within a flow it comes by itself: the clock was set for it.
  bool passMidnight() {
    if (toMidnight() < kBeforeMidnight) journey.pass(toMidnight());
    if (moment_ <= 0 || moment_ == kNever) driver().step(kAsksForDay);
    return true;
  }

  const Interruption* interruption_ = nullptr;  // until it has come
  double moment_ = 0, onlineAgain_ = kNever;
  std::string told_;
  std::function<int64_t()> sum_;  // the flow's
  Notes first_;
  Belongings::Values had_;
  Run run_;
};

const Interruption Hand::kInterruptions[] = {{"app", "another app and back", &Hand::lookElsewhere},
                                             {"back", "the back key", &Hand::goBack},
                                             {"again", "a second tap", &Hand::tapAgain, true},
                                             {"shop", "a look into the shop", &Hand::lookIntoShop},
                                             {"kill", "a kill and a new start", &Hand::die},
                                             {"offline", "three seconds offline", &Hand::loseNetwork},
                                             {"unheard", "three seconds without answers", &Hand::loseAnswers},
                                             {"midnight", "midnight", &Hand::passMidnight}};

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
    if (!plain.finished || plain.brought.empty()) return tell({"the flow can't be played"});
    for (const double moment : moments(plain))
      if (moment > after) judge(moment);
  }
  void judgeOne(double moment) {
    for (const std::string& one : learn().brought) std::printf("  %s\n", one.c_str());
    hand_.loud = true;
    judge(moment);
  }

 private:
  Hand::Run learn() {
    begin(0);
    Hand::Run plain = hand_.play(flow_, interruption_, kNever);
    sound_ = {plain.notes, hand_.play(flow_, interruption_, 0).notes};
    for (size_t i = 0; i < flow_.moves.size(); ++i) {
      if (flow_.moves[i].name != Flow::kOrNot) continue;
      Flow shorter = flow_;
      shorter.moves.resize(i, "");
      sound_.push_back(hand_.play(shorter, interruption_, kNever).notes);
    }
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
    const Hand::Run run = hand_.play(flow_, interruption_, moment);
    if (!run.interrupted) return;
    const Lines wrong = compare(run.notes);
    if (wrong.empty() || wrong == flow_.known) return;
    // Who was kept from it may try again, and gets it then.
    if (!compare(hand_.repeat(flow_).notes).empty()) tell(wrong);
  }
  // With the sound end that is nearest.
  Lines compare(const Notes& now) const {
    std::vector<Lines> all;
    for (const Notes& one : sound_) all.push_back(differences(one, now));
    return *std::ranges::min_element(all, {}, &Lines::size);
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
    // What the game prints itself would stand among the verdicts.
    if (!std::freopen("/dev/null", "w", stdout) || !std::freopen("/dev/null", "w", stderr)) ::_exit(1);
    try {
      if (::getppid() == court) Judge(one.task, one.found).judgeAll(one.after);
    } catch (const std::exception& trouble) {
      std::fprintf(one.found, "  %s\n", trouble.what());
      std::fflush(one.found);
      ::_exit(1);
    }
    ::_exit(0);
  }

  void await() {
    int status = 0;
    const auto ended = open_.find(::waitpid(-1, &status, 0));
    if (ended == open_.end()) return;
    Case one = ended->second;
    open_.erase(ended);
    if (status == 0) return tell(one);
    // A new process goes on after the moment at which this one died.
    one.after = lastMoment(one.found);
    if (WIFSIGNALED(status)) {
      std::fprintf(one.found, "  the game %s\n", WTERMSIG(status) == SIGALRM ? "hangs" : "dies");
      std::fflush(one.found);
    }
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
      std::printf("%s, %s: %d times\n", one.task.flow->name.c_str(), one.task.interruption->what,
                  verdict.times);
      for (const std::string& line : verdict.wrong) std::printf("%s\n", line.c_str());
      std::printf("  > brontavel_interrupter %s %s %s\n", one.task.flow->name.c_str(),
                  one.task.interruption->name, verdict.first.c_str());
      ++differences_;
    }
    std::fflush(stdout);
  }

  std::vector<Task> tasks_;
  std::map<pid_t, Case> open_;
  int played_ = 0, differences_ = 0;
};

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "[-j processes] [flow or all [interruption or all [moment in seconds]]]");
  const size_t processes = words.take("-j") ? std::max(1, words.number(2)) : 2;
  const std::string flowName = words.text(), interruption = words.text();
  const double moment = words.number(-1.0);
  words.end();
  const bool several = moment < 0;
  auto wanted = [several](const std::string& word, std::string_view name) {
    return word == name || (several && (word.empty() || word == "all" || name.starts_with(word + "-")));
  };
  std::vector<Task> tasks;
  for (const Flow& flow : flows())
    for (const Interruption& one : Hand::kInterruptions)
      if (wanted(flowName, flow.name) && wanted(interruption, one.name)) tasks.push_back({&flow, &one});
  if (tasks.empty()) {
    std::fprintf(stderr, "The flows:");
    for (const Flow& flow : flows()) std::fprintf(stderr, " %s", flow.name.c_str());
    std::fprintf(stderr, "\nThe interruptions:");
    for (const Interruption& one : Hand::kInterruptions) std::fprintf(stderr, " %s", one.name);
    std::fprintf(stderr, "\n");
    words.refuse();
  }
  if (several) return Court(tasks).judge(processes) ? 0 : 1;
  Judge(tasks.front(), stdout).judgeOne(moment);
}
