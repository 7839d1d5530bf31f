// A robot that touches anything anywhere, on every screen that it finds, while the server answers any request
// in any way, the phone takes the game to the background, and hours pass. Build it with -DSANITIZE=ON.
// With "twice" its finger is impatient: each tap is followed by another one, and what has come up meanwhile
// must not hear it.
// It says what was missing, what a restart has lost, which end of the game nobody told, and where the game
// waited for ever, and fails then; and how often it came to each screen. Memory has to stay flat.
#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <map>
#include <random>
#include <set>
#include <string>
#include <typeinfo>
#include <vector>

#include "bench/programs/Words.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/ExitReason.h"
#include "game/core/GameData.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/PlayScene.h"
#include "game/sync/DataManager.h"
#include "game/ui/IndicatorLayer.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;

// They take turns, each on a new phone: what one of them can't pay or hasn't reached, another one opens. The
// last one has only just installed the game.
constexpr const char* kPlayers[] = {
    R"("player": {"level": 60, "gold": 50000000, "dia": 90000, "tovel": 5000, "heart": 15, "map": 5,
                  "mapinfo": {"Map1": {"map_clear": 200}, "Map4": {"map_clear": 200}, "Map5": {"map_clear": 200}}},
       "pet": {"Slime": {"Lv": 6, "Cnt": 300}, "Tovel": {"Lv": 6, "Cnt": 300}},
       "bowl": {"bowl1": {"fish": ["Normal_1"], "time": [0], "savegold": 900, "level": 8}})",
    R"("player": {"level": 30, "gold": 500000, "dia": 900, "tovel": 90, "dark": 90, "heart": 15, "map": 3,
                  "mapinfo": {"Map1": {"map_clear": 200}, "Map3": {"map_clear": 150}}},
       "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 8, "members": [{"grade": 6}]})",
    R"("player": {"level": 1})",
    nullptr,
};
constexpr double kTurn = 600, kReport = 300, kPatience = 60;  // seconds
constexpr double kToldWithin = 3, kAgain = 0.1;               // likewise

// What may come in place of an answer. The codes: another phone has the player, she is banned, the server is
// closed, the connection is lost, there is nothing there.
constexpr const char* kFaults[] = {R"("how": "silent")",
                                   R"("how": "silent", "handled": false)",
                                   R"("how": "cut")",
                                   R"("how": "stray")",
                                   R"("how": "garbage")",
                                   R"("how": "slow", "seconds": 0.3)",
                                   R"("how": "slow", "seconds": 2)",
                                   R"("answer": {"code": -777})",
                                   R"("answer": {"code": -222})",
                                   R"("answer": {"code": -444})",
                                   R"("answer": {"code": -888})",
                                   R"("answer": {"code": -555})"};

int megabytes(size_t bytes) { return static_cast<int>(bytes >> 20); }

size_t resident() {
  std::ifstream status("/proc/self/statm");
  size_t all = 0, pages = 0;
  status >> all >> pages;
  return pages * 4096;
}

class Robot {
 public:
  Robot(unsigned seed, bool impatient) : random_(seed), impatient_(impatient) {
    std::printf("its touches: %s\n", traceName_.c_str());
  }
  ~Robot() { std::fclose(trace_); }

  bool play(double minutes) {
    for (double nextTurn = 0, nextReport = 0; seconds_ < minutes * 60;) {
      if (seconds_ >= nextTurn) {
        beginAnew();
        nextTurn += kTurn;
      }
      if (seconds_ >= nextReport) {
        report();
        nextReport += kReport;
      }
      if (Director::get().ended()) reopen();
      act();
    }
    report();
    for (const auto& [screen, times] : screens_) std::printf("%5d x %s\n", times, screen.c_str());
    for (const auto& [what, times] : faults_) std::printf("%5d  %s\n", times, what.c_str());
    return faults_.empty();
  }

 private:
  struct Habit {
    int weight;
    void (Robot::*act)();
  };
  static const Habit kHabits[];

  int upTo(int most) { return std::uniform_int_distribution<int>(0, most)(random_); }
  Vec2 anywhere() { return {static_cast<float>(upTo(1135)), static_cast<float>(upTo(639))}; }

  void step(double seconds) {
    journey_.driver.step(seconds);
    seconds_ += seconds;
    for (const std::string& warning : takeWarnings())
      if (!isOwnDoing(warning)) ++faults_[warning];
    hearTheEnd();
  }

  // A save that was answered as if there were nothing there.
  static bool isOwnDoing(std::string_view warning) {
    return warning.starts_with("the server doesn't take") && warning.find("-555") != warning.npos;
  }

  // Whatever ends the game has to be read before.
  void hearTheEnd() {
    const int code = DataManager::exists() ? data()->PendingExitCode : 0;
    if (code == 0 || told_) return;
    if (Director::get().ended()) return fault(format("ended without a word: %d", code));
    const auto* words = dynamic_cast<Text*>(journey_.driver.see("Text_Contents"));
    told_ = words && words->text() == exitReason(code);
    // The phone's own window lies over everything until she has paid or refused.
    if (told_ || Application::running().empty() || Director::get().scene()->child("StoreWindow"))
      untoldSince_ = 0;
    else if (untoldSince_ == 0)
      untoldSince_ = seconds_;
    else if (seconds_ - untoldSince_ > kToldWithin) {
      told_ = true;  // once is enough
      fault(format("never told: %d", code));
    }
  }

  void fault(const std::string& what) {
    ++faults_[what];
    std::fprintf(trace_, "%.1f FAULT %s\n", seconds_, what.c_str());
    std::printf("%.1f %s, with", seconds_, what.c_str());
    for (const std::string& screen : open_) std::printf(" %s", screen.c_str());
    std::printf("\n");
  }

  // Another player, on a phone and a server that know nobody.
  void beginAnew() {
    told_ = false;
    spoiled_.clear();
    GameData::InitGameData();
    GameData::resetGameData();
    journey_.server.control("reset", "{}");
    const char* const player = kPlayers[turns_++ % std::size(kPlayers)];
    std::fprintf(trace_, "%.1f (begins anew: %s)\n", seconds_, player ? player : "");
    player ? journey_.enterHub(player) : journey_.launch();
  }

  // Counts what has come since the last look.
  void lookAround() {
    std::set<std::string> open;
    lookBelow(Director::get().scene(), open);
    for (const std::string& screen : open)
      if (!open_.count(screen)) ++screens_[screen];
    open_ = std::move(open);
  }
  static void lookBelow(const Node* node, std::set<std::string>& open) {
    if (!node || !node->visible()) return;
    if (dynamic_cast<const Layer*>(node)) open.insert(className(typeid(*node)));
    for (const Ptr<Node>& child : node->children()) lookBelow(child, open);
  }

  void act() {
    hearTheEnd();
    int sum = 0;
    for (const Habit* habit = kHabits; habit->act; ++habit) sum += habit->weight;
    int pick = upTo(sum - 1);
    const Habit* habit = kHabits;
    while ((pick -= habit->weight) >= 0) ++habit;
    (this->*habit->act)();
    step(upTo(6) * 0.2);
    lookAround();
  }

  // Those that would answer a touch now.
  void collect(const Node* node, std::vector<const Widget*>& buttons) const {
    for (const Ptr<Node>& child : node->children()) {
      if (!child->visible()) continue;
      const auto* widget = dynamic_cast<const Widget*>(child.get());
      if (widget && Director::get().widgetAt(widget->canvasBox().centre()) == widget)
        buttons.push_back(widget);
      collect(child.get(), buttons);
    }
  }

  // Of two, the one that it knows less.
  void touchButton() {
    std::vector<const Widget*> buttons;
    collect(Director::get().scene(), buttons);
    if (buttons.empty()) return touchAnywhere();
    auto any = [&] { return buttons[static_cast<size_t>(upTo(static_cast<int>(buttons.size()) - 1))]; };
    const Widget* button = std::min(any(), any(), [this](const Widget* one, const Widget* other) {
      return touched_[one->name()] < touched_[other->name()];
    });
    ++touched_[button->name()];
    std::fprintf(trace_, "%.1f %s\n", seconds_, button->name().c_str());
    std::fflush(trace_);
    tap(button->canvasBox().centre());
    if (TextField::active()) journey_.driver.type("Pip\n");
  }

  void touchAnywhere() { tap(anywhere()); }

  void tap(Vec2 point) {
    const Weak<Widget> before = Director::get().widgetAt(point);
    journey_.driver.tapAt(point);
    if (!impatient_) return;
    step(kAgain + 0.1 * upTo(2));
    const Vec2 beside = point + Vec2{0.001f * static_cast<float>(++secondTaps_ % 1000), 0.5f};
    const Ptr<Widget> now = Director::get().widgetAt(beside);
    journey_.driver.tapAt(beside);
    if (now && now->hasHandler() && now != before.get() && !now->isWakeful() && now->touch().start == beside)
      fault("came up and heard the second tap: " + now->name());
  }

  void drag() { journey_.driver.drag(anywhere(), anywhere()); }
  void goBack() {
    std::fprintf(trace_, "%.1f (back)\n", seconds_);
    journey_.driver.back();
  }
  void wait() { step(upTo(20)); }

  void leaveForAWhile() {
    journey_.toBackground();
    journey_.driver.clock().advance(upTo(4000));
    if (!Director::get().ended()) journey_.toForeground();
  }

  // Touches alone seldom lead there.
  void goFishing() {
    if (!Application::CurrentMasterScene) return;
    const int map = 1 + upTo(kLands - 1), mode = upTo(static_cast<int>(StageMode::TovelSpot));
    std::fprintf(trace_, "%.1f (fishes in map %d, mode %d)\n", seconds_, map, mode);
    Director::get().replace(PlayScene::createScene(map, static_cast<StageMode>(mode)));
  }

  void hoursPass() { journey_.pass(upTo(20) * 3600); }

  // The next answer to one of the requests that the game has ever sent, or the next few to any.
  void spoilAnswer() {
    journey_.server.control("requests")["requests"].each(
        [&](std::string_view, const Json& one) { requests_.insert(one.text("request")); });
    requests_.insert("*");
    const std::string& request = *std::next(requests_.begin(), upTo(static_cast<int>(requests_.size()) - 1));
    const char* const how = kFaults[upTo(static_cast<int>(std::size(kFaults)) - 1)];
    std::fprintf(trace_, "%.1f (%s: %s)\n", seconds_, request.c_str(), how);
    spoiled_.insert(request);
    journey_.server.control("fault",
                            format(R"({"request": "%s", "times": %d, %s})", request, 1 + upTo(2), how));
  }

  void mendServer() {
    for (const std::string& request : std::exchange(spoiled_, {})) journey_.server.comeBack(request);
  }

  // With a server that is well again nothing waits for long.
  void catchBreath() {
    mendServer();
    if (data()->PendingExitCode || data()->RequestStopFlag) return;
    const auto moves = [] { return Director::get().ended() || !isBusy() || data()->getTutorial() != 0; };
    if (!journey_.driver.until(moves, kPatience)) fault("waits for ever");
  }
  static bool isBusy() {
    const MasterScene* hub = Application::CurrentMasterScene;
    return hub && std::ranges::any_of(hub->children(), [](const Ptr<Node>& child) {
             return child->visible() && dynamic_cast<IndicatorLayer*>(child.get());
           });
  }

  // Who has no name yet goes on from there by herself.
  bool isInside() {
    for (const char* way : {"Button_Agree", "Button_Guest", "Bg_Title_1/Button_Start"})
      if (journey_.driver.tap(way)) journey_.driver.step(1);  // until the phone has answered
    return Application::CurrentMasterScene.get() || Application::CurrentPlayScene.get() ||
           journey_.driver.shows("Button_CreatCharacter");
  }

  // The way in may fail like everything else, but not without a word.
  void reopen() {
    std::fprintf(trace_, "%.1f (opened again)\n", seconds_);
    const bool known = UserData::getInstance()->dataPlayer.level > 0;
    const auto before = purses();
    journey_.launch();
    ++restarts_;
    told_ = false;
    if (!journey_.driver.until([&] { return isInside() || journey_.driver.shows("Text_Contents"); },
                               kPatience))
      fault("neither in nor told why: " + journey_.driver.why());
    mendServer();
    if (!isInside()) journey_.launch();
    if (!journey_.driver.until([&] { return isInside(); }, kPatience))
      return fault("no way back in: " + journey_.driver.why());
    if (!known) return;
    const auto after = purses();
    for (size_t i = 0; i < before.size(); ++i)
      if (after[i] < before[i]) fault(format("a restart lost of purse %d", i));
  }

  static std::vector<int64_t> purses() {
    auto* player = UserData::getInstance();
    return {player->getGold(), player->getDia(), player->getLevel()};
  }

  void report() {
    std::printf("%4.0f min, %d restarts, %zu screens, %zu buttons, %d MB, of them %d in use\n", seconds_ / 60,
                restarts_, screens_.size(), touched_.size(), megabytes(resident()),
                megabytes(::mallinfo2().uordblks + ::mallinfo2().hblkhd));
    std::fflush(stdout);
  }

  std::mt19937 random_;
  const bool impatient_;
  int secondTaps_ = 0;
  phone::Journey journey_;
  double seconds_ = 0;
  int restarts_ = 0, turns_ = 0;
  std::map<std::string, int> faults_, touched_, screens_;
  std::set<std::string> open_;
  std::set<std::string> requests_, spoiled_;
  bool told_ = false;  // why the game ends
  double untoldSince_ = 0;
  std::string traceName_ = journey_.driver.scratch() + "/robot.log";  // it stays after a crash
  FILE* trace_ = std::fopen(traceName_.c_str(), "w");
};

const Robot::Habit Robot::kHabits[] = {
    {700, &Robot::touchButton}, {150, &Robot::touchAnywhere}, {60, &Robot::drag},     {40, &Robot::goBack},
    {30, &Robot::wait},         {8, &Robot::leaveForAWhile},  {4, &Robot::hoursPass}, {2, &Robot::goFishing},
    {30, &Robot::spoilAnswer},  {3, &Robot::catchBreath},     {0, nullptr},
};

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "[minutes of game time] [seed] [twice]");
  const double minutes = words.number(60.0);
  const unsigned seed = words.number(1);
  const bool impatient = words.take("twice");
  words.end();
  return Robot(seed, impatient).play(minutes) ? 0 : 1;
}
