#include "engine/Director.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Audio.h"
#include "engine/Clock.h"
#include "engine/Director_input.h"
#include "engine/Glyphs.h"
#include "engine/Http.h"
#include "engine/Socket.h"

namespace engine {

namespace {

constexpr int kMostSteps = 12;  // in a frame; a slower device plays a slower game
// A screen's frames are never quite as long as a step. Only when so much of a step has come together, there
// is one more or one less: otherwise some frames would have none and others two.
constexpr double kSlack = 0.75 * kFrame;

}  // namespace

Director& Director::get() {
  // Never destroyed: nodes may outlive everything else.
  static auto* director = new Director;
  return *director;
}

Director::Director() : input_(std::make_unique<Input>()) {}
Director::~Director() = default;

void Director::run(Ptr<Scene> scene) {
  if (!scene) return;
  next_ = std::move(scene);
  if (!scene_) change();
}

void Director::change() {
  if (!next_) return;
  if (scene_) {
    scene_->exit();
    scene_->cleanUp();
  }
  // The old scene dies before the new one enters.
  Ptr<Scene> next = std::exchange(next_, nullptr);
  scene_ = next;
  scene_->enter();
  Http::dispatch();  // what the old scene has settled at its end is kept, too, before anybody sees it
}

// Lets go of all fingers: while the game is away, no device tells what becomes of them.
void Director::pause() {
  while (!input_->fingers.empty()) touchCancelled(input_->fingers.begin()->first);
  paused_ = true;
}

void Director::resume() {
  resumed_ = paused_;
  paused_ = false;
}

void Director::restart() {
  restarting_ = true;
  end();
}

uint32_t Director::now() { return static_cast<uint32_t>(Clock::get().steadyMicros() / 1000); }

int Director::stepsAfter(double seconds) {
  owed_ += seconds;
  int steps = static_cast<int>(std::lround(std::min(seconds / kFrame, 1.0 * kMostSteps)));
  if (owed_ - steps * kFrame > kSlack) ++steps;
  if (owed_ - steps * kFrame < -kSlack) --steps;
  steps = std::clamp(steps, 0, kMostSteps);
  owed_ = std::min(owed_ - steps * kFrame, kSlack);
  return steps;
}

void Director::frame(double seconds) {
  if (paused_) return;
  if (std::exchange(resumed_, false)) {
    seconds = kFrame;
    owed_ = 0;
  }
  int steps = stepsAfter(seconds);
  if (steps == 0) return;
  spreadMoves(steps);
  do step();
  while (--steps > 0 && !next_ && !paused_ && !ended_);
  renderer_.begin();
  draw();
  renderer_.end();
  Font::tidyAtlas();
  change();
}

void Director::step() {
  ++steps_;
  moveFingers();
  scheduler_.beginFrame();
  Http::update();
  Socket::update();
  Audio::update();
  actions_.update(kFrame * scheduler_.timeScale());
  scheduler_.update(kFrame);
  Http::dispatch();
}

void Director::draw() {
  if (Ptr<Scene> scene = scene_) renderer_.complete([&] { scene->visit(renderer_, {}, kWhite); });
}

void Director::shutDown() {
  next_ = nullptr;
  if (Ptr<Scene> scene = std::exchange(scene_, nullptr)) {
    scene->exit();
    scene->cleanUp();
  }
  next_ = nullptr;
  input_ = std::make_unique<Input>();
  actions_.stopEverything();
  scheduler_.stopEverything();
  scheduler_.setTimeScale(1);
  dropStandIns();
  Socket::shutDown();
  Http::shutDown();
  Audio::stopAll();
  paused_ = resumed_ = ended_ = restarting_ = false;
  owed_ = 0;
}

}  // namespace engine
