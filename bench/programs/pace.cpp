// Plays the kraken's fight, a stage and a turn of the reel on slow and fast screens, with slow and fast mice.
// Every line has to be like the others, but for chance.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "bench/programs/Words.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "engine/Widget.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/sync/MapManager.h"
#include "game/worldboss/WorldBossScene.h"
#include "phone/Angling.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;

constexpr const char* kAngler = R"("player": {"level": 60, "heart": 15, "dia": 90000},
    "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1},
                    "WB_Clear": {"Count": 1, "Reward": 1}, "WB_Fail": {"Count": 1, "Reward": 1}})";
// kLongest bounds a fight or a stage as well as each wait for a condition. All of these are
// seconds of the game's clock.
constexpr double kLongest = 600, kTap = 0.1, kWalk = 0.5, kCast = 2, kCounting = 6;  // seconds
constexpr int kBossHealth = 100000;                                                  // more than a turn takes
constexpr Vec2 kLeft{400, 500}, kRight{700, 500};

// The mouse's rate is the product of the two: {20, 4} reports 80 times a second, {60, 16} 960
// times.
struct Device {
  double frames;  // a second
  int reports;    // of the mouse, a frame
};

// The first four differ only in frames, the last two only in reports; {60, 4} is the row to hold
// both groups against.
constexpr Device kDevices[] = {{20, 4}, {30, 4}, {60, 4}, {144, 4}, {60, 1}, {60, 16}};

struct Run {
  double seconds = 0;
  double score = 0;
};

class Hand {
 public:
  Hand(phone::Journey& journey, const Device& device) : journey_(journey), device_(device) {}

  // With the angler kept alive, so that its length and its score say how fast it was.
  Run fightKraken() {
    Director::get().replace(WorldBossScene::createScene());
    wait([] { return fight() && fight()->isRunning(); });
    const double begin = now();
    // One pass is a walk and a cast, a little over 3 seconds, and the limit is checked only
    // between passes.
    while (fight()->isRunning() && now() - begin < kLongest) {
      walk();
      // The hook is put right on the first bomb that can be caught, so aim plays no part in the
      // time. With none in reach it casts all the same.
      for (const Ptr<BombObject>& bomb : fight()->bombs())
        if (bomb->isCatchable() && phone::Angling::inReach(bomb)) {
          fight()->getHook()->setPosition(bomb->position());
          break;
        }
      cast();
    }
    // Braces evaluate from left to right, so the time is taken before result() spends more of it
    // on the panel.
    return {now() - begin, result()};
  }

  Run fish() {
    Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
    wait([] { return stage() && stage()->isRunning(); });
    const double begin = now();
    while (stage()->isRunning() && now() - begin < kLongest) {
      walk();
      stage()->getPlayer()->setX(stage()->getShip()->x());
      for (const Ptr<FishObject>& fish : stage()->getFishes())
        if (fish->isCatchable() && fish->category() == FishCategory::Normal &&
            phone::Angling::inReach(fish)) {
          stage()->getHook()->setPosition(fish->position());
          break;
        }
      cast();
    }
    return {now() - begin, result()};
  }

  // What half a turn of the reel takes from a boss.
  double turnReel() {
    Director::get().replace(PlayScene::createScene(1, StageMode::Boss));
    wait([] { return stage() && stage()->isRunning(); });
    // Has to be set before the boss spawns. A boss that died during the turn would cut the
    // difference short.
    MapManager::getInstance()->getMapData()->bossHealth = kBossHealth;
    stage()->getSpawner()->bossSpawn();
    // Calls again until the panel that comes up is the one with the reel. No frame passes between
    // the calls.
    do stage()->initBossPanel();
    while (!journey_.driver.shows("Image_Reel"));
    const bool right = phone::Angling(journey_.driver).clockwise();
    const Node* reel = journey_.driver.see("Image_Reel");
    const Vec2 centre = reel->toCanvas(Vec2{reel->size().width, reel->size().height} / 2);
    const float before = stage()->getBoss()->health();
    // Half a circle of radius 120 in half a second, from the right of the centre to its left. At
    // 20 frames with 4 reports that is 40 moves of 4.5 degrees, at 60 frames 120 moves of 1.5.
    move(0.5, [&](double part) {
      const double angle = (right ? -part : part) * kPi;
      return centre + Vec2{static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle))} * 120;
    });
    return before - stage()->getBoss()->health();
  }

 private:
  static WorldBossScene* fight() { return Application::CurrentWorldBossScene; }
  static PlayScene* stage() { return Application::CurrentPlayScene; }
  // The driver's clock, which frame() advances, so the speed of the computer doesn't count.
  double now() const { return static_cast<double>(journey_.driver.clock().steadyMicros()) / 1e6; }

  // Clock and director advance by the same step. The refill after each frame keeps damage from
  // adding up during the kraken's fight.
  void frame() {
    journey_.driver.clock().advance(1 / device_.frames);
    Director::get().frame(1 / device_.frames);
    journey_.driver.afterFrame();
    if (fight() && fight()->isRunning()) fight()->getPlayer()->setHP(fight()->getPlayer()->getMaxHP());
  }
  void wait(double seconds) {
    // Half a frame less, so that rounding in the summed steps can't add a frame: 0.1 s at 20
    // frames ends at 0.075 and takes two.
    for (const double end = now() + seconds - 0.5 / device_.frames; now() < end;) frame();
  }
  // Gives up quietly after kLongest, and runs no frame if the condition already holds. An int
  // given to wait() would land here and not compile, so seconds have to be a double.
  template <class Condition>
  void wait(const Condition& condition) {
    for (const double end = now() + kLongest; !condition() && now() < end;) frame();
  }

  // A finger goes down, along `at` of 0..1, and up again.
  template <class Way>
  void move(double seconds, const Way& at) {
    Director& director = Director::get();
    director.touchBegan(0, at(0));
    frame();
    // Whole frames first, then reports: half a second at 144 frames is 72 frames and, with 4
    // reports each, 288 moves. The last one is exactly at 1.
    const int reports = static_cast<int>(std::lround(seconds * device_.frames)) * device_.reports;
    for (int i = 1; i <= reports; ++i) {
      director.touchMoved(0, at(1.0 * i / reports));
      if (i % device_.reports == 0) frame();
    }
    director.touchEnded(0, at(1));
  }
  void walk() {
    move(kWalk, [&](double part) { return kLeft + (kRight - kLeft) * static_cast<float>(part); });
    move(kWalk, [&](double part) { return kRight + (kLeft - kRight) * static_cast<float>(part); });
  }
  void cast() {
    Director::get().touchBegan(0, kRight);
    wait(kTap);
    Director::get().touchEnded(0, kRight);
    wait(kCast);
  }

  double result() {
    // The panel comes first, then time for the score to finish counting up; read earlier, it would
    // be too low.
    wait([this] { return journey_.driver.shows("Panel_Result"); });
    wait(kCounting);
    const auto* score = dynamic_cast<Text*>(journey_.driver.see("Panel_Result/Text_Score"));
    std::string digits = score ? score->text() : "";
    // atof stops at a comma: "12,345" would give 12.
    std::erase(digits, ',');
    return std::atof(digits.c_str());
  }

  phone::Journey& journey_;
  const Device device_;
};

// "mean +- its error"
std::string mean(const std::vector<double>& values) {
  const double number = static_cast<double>(values.size());
  double sum = 0, squares = 0;
  for (double value : values) sum += value;
  for (double value : values) squares += (value - sum / number) * (value - sum / number);
  // The standard error: 10, 20 and 30 have squares of 200, so sqrt(200 / 2 / 3), printed as 20 +-
  // 6. The max keeps a single run from dividing by zero.
  return format("%7.0f +- %-4.0f", sum / number, std::sqrt(squares / std::max(number - 1, 1.0) / number));
}

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "[runs of each] [seed]");
  const int runs = words.number(10);
  const uint32_t seed = words.number(1);
  words.end();
  std::printf(
      "frames reports | kraken: seconds         score | stage: seconds         score | half a turn\n");
  for (const Device& device : kDevices) {
    std::vector<double> kraken, krakenScore, stage, stageScore, turn;
    for (int run = 0; run < runs; ++run) {
      phone::Journey journey;
      journey.enterHub(kAngler);
      // Seeded after the hub, so that what the way in draws doesn't matter. Every device gets the
      // same seeds, run by run.
      Random::seed(seed + run);
      Random::seedPlain(seed + run);
      Hand hand(journey, device);
      const Run fought = hand.fightKraken(), fished = hand.fish();
      kraken.push_back(fought.seconds);
      krakenScore.push_back(fought.score);
      stage.push_back(fished.seconds);
      stageScore.push_back(fished.score);
      turn.push_back(hand.turnReel());
    }
    std::printf("%6.0f %7d | %s %s | %s %s | %s\n", device.frames, device.reports, mean(kraken).c_str(),
                mean(krakenScore).c_str(), mean(stage).c_str(), mean(stageScore).c_str(), mean(turn).c_str());
    // Shows each row as soon as its device is done, even when the output goes to a file.
    std::fflush(stdout);
  }
}
