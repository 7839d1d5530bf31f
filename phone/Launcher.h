#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "phone/JavaSide.h"

union SDL_Event;

namespace game {
class Application;
}

namespace phone {

// What has to stand before the game's application is made: the servers' addresses and their certificate.
// False, with the reason in the log, when the addresses can't be read.
bool prepare(const std::string& settings);

// Runs the game in a window: mouse and fingers touch it, Escape is the back key, minimising sends it to the
// background, and a restart builds it anew.
class Launcher {
 public:
  Launcher();
  ~Launcher();

  // False with one sentence when there is no usable graphics.
  bool open(std::string& reason);
  // Called every second or so while the game runs.
  std::function<void()> watch;
  // Until the game ends or its window is closed.
  void run();
  const JavaSide& java() const { return *java_; }

 private:
  void runOnce();
  void handle(const SDL_Event& event);
  void handleKey(const SDL_Event& event);
  void toBackground(bool away);
  void skipSleep();
  void followTextField();
  engine::Vec2 canvasPoint(float x, float y) const;
  int finger(int64_t device);

  engine::Ptr<JavaSide> java_;
  std::unique_ptr<game::Application> application_;
  std::map<int64_t, int> fingers_;
  std::optional<uint32_t> click_;     // when a mouse button last moved, if the display tells
  uint32_t look_ = 0, lastLook_ = 0;  // at the window, by SDL's clock
  int64_t slept_ = 0;                 // seconds since the machine was switched on, as far as noticed
  std::string composing_;
  bool entered_ = false;  // before the last syllable came
  bool away_ = false, closed_ = false, typing_ = false;
};

}  // namespace phone
