#include "engine/Director.h"

#include <algorithm>
#include <utility>

#include "engine/Audio.h"
#include "engine/Director_input.h"
#include "engine/Glyphs.h"
#include "engine/Http.h"
#include "engine/Socket.h"

namespace engine {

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
}

void Director::pause() { paused_ = true; }

void Director::resume() {
  resumed_ = paused_;
  paused_ = false;
}

void Director::restart() {
  restarting_ = true;
  end();
}

void Director::frame(double seconds) {
  if (paused_) return;
  if (std::exchange(resumed_, false)) seconds = kFrame;
  scheduler_.beginFrame();
  Http::update();
  Socket::update();
  Audio::update();
  actions_.update(seconds * scheduler_.timeScale());
  scheduler_.update(seconds);
  scheduler_.endFrame();
  Http::dispatch();
  renderer_.begin();
  draw();
  renderer_.end();
  Font::tidyAtlas();
  change();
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
}

}  // namespace engine
