// Draws 200, 1,000 and 4,000 turning sprites, each a node with a running action, and beside them the same
// quads from a bare loop: what the engine costs. Run it alone, with SDL_VIDEODRIVER=offscreen where there is
// no screen.
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <utility>
#include <vector>

#include "bench/Await.h"
#include "engine/Sprite.h"

using namespace engine;

namespace {

// Both the picture's edge in pixels and the edge of each drawn quad. At 64 the colour x * 4 ends
// at 252, so it still fits a byte.
constexpr int kSide = 64;
constexpr double kTurn = 4;  // seconds for a full turn

// An opaque disc in a transparent square, row by row, four bytes a pixel. The radius is 31 around
// (32, 32): the pixel (32, 2) is 30 away and opaque, (32, 1) is 31 away and clear.
std::vector<uint8_t> picture() {
  std::vector<uint8_t> rgba;
  for (int y = 0; y < kSide; ++y)
    for (int x = 0; x < kSide; ++x) {
      bool inside = std::hypot(x - kSide / 2, y - kSide / 2) < kSide / 2 - 1;
      rgba.insert(rgba.end(), {uint8_t(x * 4), uint8_t(y * 4), 200, uint8_t(inside ? 255 : 0)});
    }
  return rgba;
}

// The seed is fixed, so every run with the same count draws the same places. The margin of 64
// keeps turning quads on the canvas, as their corners reach only about 45 from the centre.
std::vector<Vec2> places(int count) {
  std::mt19937 random(1);
  std::uniform_real_distribution<float> x(kSide, kCanvas.width - kSide), y(kSide, kCanvas.height - kSide);
  std::vector<Vec2> result;
  for (int i = 0; i < count; ++i) result.push_back({x(random), y(random)});
  return result;
}

SDL_Renderer* screen() {
  Renderer& renderer = Director::get().renderer();
  std::string reason;
  if (!renderer.open("Benchmark", static_cast<int>(kCanvas.width), static_cast<int>(kCanvas.height),
                     reason)) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    std::exit(1);
  }
  return windowRenderer();
}

class BareLoop {
 public:
  BareLoop(SDL_Renderer* renderer, std::vector<Vec2> centres)
      : renderer_(renderer), centres_(std::move(centres)) {
    texture_ = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, kSide, kSide);
    SDL_UpdateTexture(texture_, nullptr, picture().data(), kSide * 4);
    SDL_SetTextureBlendMode(texture_, SDL_BLENDMODE_BLEND);
  }
  ~BareLoop() { SDL_DestroyTexture(texture_); }

  void frame() {
    time_ += kFrame;
    auto angle = static_cast<float>(time_ / kTurn * 2 * kPi);
    // Half the side, turned. At angle 0, c is 32 and s is 0, so the first corner is (x - 32, y -
    // 32); a second later, after a quarter turn, c is 0 and s is 32, and it is (x + 32, y - 32).
    // All quads share one angle, so this is worked out once a frame.
    float c = std::cos(angle) * kSide / 2, s = std::sin(angle) * kSide / 2;
    vertices_.clear();
    indices_.clear();
    for (Vec2 at : centres_) {
      int first = static_cast<int>(vertices_.size());
      const SDL_Color white{255, 255, 255, 255};
      vertices_.push_back({{at.x - c + s, at.y - s - c}, white, {0, 0}});
      vertices_.push_back({{at.x + c + s, at.y + s - c}, white, {1, 0}});
      vertices_.push_back({{at.x + c - s, at.y + s + c}, white, {1, 1}});
      vertices_.push_back({{at.x - c - s, at.y - s + c}, white, {0, 1}});
      // Two triangles from four corners: the second quad starts at 4 and adds 4, 5, 6, 4, 6, 7.
      for (int corner : {0, 1, 2, 0, 2, 3}) indices_.push_back(first + corner);
    }
    SDL_RenderClear(renderer_);
    // One texture serves all quads, so a single call can draw them.
    SDL_RenderGeometry(renderer_, texture_, vertices_.data(), static_cast<int>(vertices_.size()),
                       indices_.data(), static_cast<int>(indices_.size()));
    SDL_RenderPresent(renderer_);
  }

 private:
  SDL_Renderer* renderer_;
  SDL_Texture* texture_;
  std::vector<Vec2> centres_;
  std::vector<SDL_Vertex> vertices_;
  std::vector<int> indices_;
  double time_ = 0;
};

// The sprites share one texture and turn as fast as the bare quads, but each runs its own action.
Ptr<Scene> turningSprites(const std::vector<Vec2>& centres) {
  auto scene = make<Scene>();
  Ptr<Texture> texture = Textures::fromPixels(picture().data(), kSide, kSide);
  for (Vec2 centre : centres) {
    Ptr<Sprite> sprite = Sprite::create(texture, {0, 0, kSide, kSide});
    sprite->setPosition(centre);
    sprite->run(forever(rotateBy(kTurn, 360)));
    scene->add(sprite);
  }
  return scene;
}

// Both draw by turns, so that whatever else the machine does slows both.
void turningSpritesBesideABareLoop(benchmark::State& state) {
  SDL_Renderer* renderer = screen();
  std::vector<Vec2> centres = places(static_cast<int>(state.range(0)));
  BareLoop bare(renderer, centres);
  Director::get().run(turningSprites(centres));
  double engineSeconds = 0, bareSeconds = 0;
  for (auto _ : state) {
    double seconds = secondsOf([] { Director::get().frame(kFrame); });
    engineSeconds += seconds;
    bareSeconds += secondsOf([&] { bare.frame(); });
    // Only the engine's time counts as the iteration's, so it alone decides how many iterations
    // the library runs. The bare loop's time goes into the counters.
    state.SetIterationTime(seconds);
  }
  Director::get().shutDown();
  auto frames = static_cast<double>(state.iterations());
  state.counters["engine_ms"] = engineSeconds / frames * 1000;
  state.counters["bare_ms"] = bareSeconds / frames * 1000;
  state.counters["times_bare"] = engineSeconds / bareSeconds;
}

BENCHMARK(turningSpritesBesideABareLoop)
    ->Arg(200)
    ->Arg(1000)
    ->Arg(4000)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();

}  // namespace

BENCHMARK_MAIN();
