// Plays what flashes most, and counts how often each field of the screen does so within a second.
// It fails above three, which can bring on a seizure. Let it run after a change to an effect.
#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "bench/Await.h"
#include "bench/programs/Words.h"
#include "engine/Random.h"
#include "game/hub/MasterScene.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/worldboss/WorldBossScene.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;

// A field is as large as the smallest flash that does harm.
constexpr int kColumns = 8, kRows = 5, kFramesASecond = 60;
constexpr int kEvery = 3;  // pixel, in both directions: enough to tell how light a field is
constexpr double kMostFlashes = 3;
// A flash is a way up and a way down of at least this much light, where white has 1, from or to a picture
// that isn't all bright.
constexpr float kChange = 0.1f, kBright = 0.8f;

// Both achievements stand at Count 1 and Reward 1, as in a player who has already been to the
// kraken.
constexpr const char* kAngler = R"("player": {"level": 60, "heart": 15, "dia": 90000, "gold": 5000000},
    "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1}})";

PlayScene* stage() { return Application::CurrentPlayScene; }
WorldBossScene* fight() { return Application::CurrentWorldBossScene; }

enum class Place { Hub, Water, Kraken };
struct Moment {
  std::string_view name;
  Place place;
  double seconds;
  void (*begin)(Driver& driver);
};
constexpr Moment kMoments[] = {
    {"net", Place::Water, 8, [](Driver& driver) { driver.tap("Btn_Skill"); }},
    {"shock", Place::Water, 3, [](Driver&) { stage()->shockEffect(2); }},
    {"chests", Place::Hub, 9,
     [](Driver&) {
       Application::CurrentMasterScene->showSummonBox({.kind = kBoxRare, .count = 10, .again = true});
     }},
    {"arms", Place::Kraken, 5, [](Driver&) { fight()->showSkill(FallingArms); }},
    {"left", Place::Kraken, 5, [](Driver&) { fight()->showSkill(SweepFromLeft); }},
    {"right", Place::Kraken, 5, [](Driver&) { fight()->showSkill(SweepFromRight); }},
    {"both", Place::Kraken, 9, [](Driver&) { fight()->showSkill(BothSides); }},
    {"slam", Place::Kraken, 5, [](Driver&) { fight()->showSkill(Slam); }},
};

// Where it flashes most, and until when.
struct Worst {
  // Two turns make a flash, so this goes up in halves.
  double flashes = 0, second = 0;
  Vec2 place;
};

class Eye {
 public:
  // Must be called once for each frame, as frame_ is the only clock behind the count. It draws the
  // scene itself, reads the pixels back and hands the mean light of each field to see().
  void look() {
    Director& director = Director::get();
    director.renderer().begin();
    director.draw();
    director.renderer().finish();
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(windowRenderer(), &width, &height);
    pixels_.resize(static_cast<size_t>(width) * height * 4);
    // RGBA32 puts the bytes in memory as red, green, blue, alpha on whatever machine, which is the
    // order lightOf() reads. The rows follow each other without a gap.
    SDL_RenderReadPixels(windowRenderer(), nullptr, SDL_PIXELFORMAT_RGBA32, pixels_.data(), width * 4);

    struct Sum {
      float light = 0;
      int pixels = 0;
    };
    std::array<Sum, kColumns * kRows> sums;
    for (int y = 0; y < height; y += kEvery)
      for (int x = 0; x < width; x += kEvery) {
        // Multiplied before it is divided, or the whole numbers would give 0. In a picture of 1280
        // x 720 the pixel at 639, 360 lies in column 3 and row 2 from the top, so in field 19.
        Sum& sum = sums[y * kRows / height * kColumns + x * kColumns / width];
        sum.light += lightOf(&pixels_[(static_cast<size_t>(y) * width + x) * 4]);
        ++sum.pixels;
      }
    ++frame_;
    for (size_t i = 0; i < sums.size(); ++i) see(i, sums[i].light / static_cast<float>(sums[i].pixels));
  }
  const Worst& worst() const { return worst_; }

 private:
  struct Field {
    // The limits start the wrong way round, so that the first light seen replaces both.
    float low = 1, high = 0;
    int way = 0;            // up, down, or none yet
    std::deque<int> turns;  // frames of the last second
  };

  // Turns the stored values into linear light before weighing them: a grey of 128 gives only about
  // 0.22 of white's light, not half. The table is made once, because pow() for each sampled pixel
  // would be slow.
  static float lightOf(const uint8_t* pixel) {
    static const auto kLinear = [] {
      std::array<float, 256> linear{};
      for (int i = 0; i < 256; ++i) linear[i] = std::pow(static_cast<float>(i) / 255, 2.2f);
      return linear;
    }();
    return 0.2126f * kLinear[pixel[0]] + 0.7152f * kLinear[pixel[1]] + 0.0722f * kLinear[pixel[2]];
  }

  // Counts a turn when the light has moved by kChange from the last extreme. With 0.1, 0.3 and 0.1
  // the second frame turns up and the third turns down: two turns, one flash.
  void see(size_t number, float light) {
    Field& field = fields_[number];
    // On the way up only the peak is followed, on the way down only the trough, so more light in
    // the same direction moves the extreme and isn't counted again.
    if (field.way <= 0) field.low = std::min(field.low, light);
    if (field.way >= 0) field.high = std::max(field.high, light);
    const bool rises = field.way <= 0 && light - field.low >= kChange && field.low < kBright;
    const bool falls = field.way >= 0 && field.high - light >= kChange && light < kBright;
    if (!rises && !falls) return;
    field.way = rises ? 1 : -1;
    field.low = field.high = light;
    // Pushed before the old ones are dropped, so front() has something to read. At frame 61 a turn
    // of frame 1 goes and one of frame 2 stays.
    field.turns.push_back(frame_);
    while (field.turns.front() <= frame_ - kFramesASecond) field.turns.pop_front();
    const double flashes = static_cast<double>(field.turns.size()) / 2;
    if (flashes <= worst_.flashes) return;
    // Rows count from the top, the canvas from the bottom. Field 19 is column 3, row 2, and its
    // middle lies at 0.4375 and 0.5.
    const Vec2 place{(number % kColumns + 0.5f) / kColumns, 1 - (number / kColumns + 0.5f) / kRows};
    worst_ = {flashes, 1.0 * frame_ / kFramesASecond, {place.x * kCanvas.width, place.y * kCanvas.height}};
  }

  std::vector<uint8_t> pixels_;
  std::array<Field, kColumns * kRows> fields_;
  int frame_ = 0;
  Worst worst_;
};

Worst worstOf(const Moment& moment) {
  phone::Journey journey({.graphics = true});
  journey.enterHub(kAngler);
  Random::seed(1);
  Random::seedPlain(1);
  Director& director = Director::get();
  if (moment.place == Place::Water) director.replace(PlayScene::createScene(1, StageMode::Normal));
  if (moment.place == Place::Kraken) director.replace(WorldBossScene::createScene());
  journey.driver.until([&] {
    return moment.place == Place::Hub || (stage() && stage()->isRunning()) ||
           (fight() && fight()->isRunning());
  });
  journey.driver.step(2);
  // While the kraken strikes, he begins nothing else.
  journey.driver.until([] { return !fight() || fight()->boss()->state() == Idle; }, 30);

  Eye eye;
  journey.driver.afterFrame = [&, keepClock = journey.driver.afterFrame] {
    // Filled up in each frame, or she might die and the fight end before the effect does.
    if (fight()) fight()->getPlayer()->setHP(fight()->getPlayer()->getMaxHP());
    eye.look();
    keepClock();
  };
  moment.begin(journey.driver);
  journey.driver.step(moment.seconds);
  return eye.worst();
}

}  // namespace

int main(int count, char** given) {
  std::string names;
  for (const Moment& moment : kMoments) names.append(names.empty() ? "[" : "|").append(moment.name);
  Words words(count, given, names + "]");
  // The end of the table when no name was given, and then the loop plays all.
  const Moment* only =
      std::ranges::find_if(kMoments, [&](const Moment& one) { return words.take(one.name); });
  words.end();
  bool harmless = true;
  for (const Moment& moment : kMoments) {
    if (only != std::end(kMoments) && only != &moment) continue;
    const Worst worst = worstOf(moment);
    std::printf("%-8s %.1f flashes in the second before %.1f s, at %.0f, %.0f\n", moment.name.data(),
                worst.flashes, worst.second, worst.place.x, worst.place.y);
    std::fflush(stdout);
    // No early way out: the moments after a failure are played and printed too.
    harmless &= worst.flashes <= kMostFlashes;
  }
  return harmless ? 0 : 1;
}
