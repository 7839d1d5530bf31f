#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/Format.h"
#include "game/core/Game.h"
#include "phone/Journey.h"

namespace game {

// Plays on a journey as one finger does, with the time that it needs.
class Finger {
 public:
  virtual ~Finger() = default;

  Driver& driver() { return journey.driver; }
  void step(double seconds = kFrame) {
    for (const double end = now() + seconds - kFrame / 2; now() < end;) {
      driver().step();
      passed();
    }
  }
  // Whoever waits in vain is asked or told something, or has paused.
  bool until(const std::function<bool()>& condition, double seconds = kPatience) {
    for (const double begin = now(); !condition();) {
      if (now() > begin + seconds) return false;
      if (now() < begin + kPuzzled || (!tap("Panel_Pause/Button_Continue") && !tap("PopUpUI/Button_OK")))
        step();
    }
    return true;
  }
  bool tap(const std::string& name) {
    if (!driver().tap(name)) return false;
    touched(name);
    return true;
  }
  void tapAt(Vec2 point) {
    driver().tapAt(point);
    touched(format("%.0f, %.0f", point.x, point.y));
  }

  phone::Journey journey{{.steady = true}};

 protected:
  static constexpr double kPatience = 20, kPuzzled = 2;  // seconds
  double now() { return static_cast<double>(driver().clock().steadyMicros() - began_) / 1e6; }
  void beginTime() { began_ = driver().clock().steadyMicros(); }
  virtual void passed() {}  // a frame
  virtual void touched(const std::string& what) = 0;

 private:
  int64_t began_ = 0;
};

// One touch: a widget by its name, or whatever takes more than that. False while it can't be done yet.
struct Move {
  Move(const char* widget) : Move(std::string(widget)) {}
  Move(std::string widget) : name(std::move(widget)) {}
  Move(std::string what, std::function<bool(Finger&)> how) : name(std::move(what)), act(std::move(how)) {}
  bool make(Finger& finger) const { return act ? act(finger) : finger.tap(name); }
  std::string name;
  std::function<bool(Finger&)> act;
};

// It begins and ends in the harbour. What it gives and takes comes whole or not at all; where a player may as
// well stop before its end, kOrNot stands among the moves.
struct Flow {
  static constexpr const char* kOrNot = "or not";
  std::string name;
  std::string player;  // sections of what the server keeps of her
  std::vector<Move> moves;
  std::function<void(phone::Journey&)> prepare = {};
  // Where time alone brings and takes things, only this is compared: a sum that nothing may change.
  std::function<int64_t()> sum = {};
  // The differences that may stay where an interruption parts what belongs together and can't come at once.
  std::vector<std::string> known = {};
};

// Whatever gives, takes, buys or sells something has a row there.
const std::vector<Flow>& flows();

// Goes on with the lessons, if there are any, until they end or lead to the first stage.
bool followLesson(Finger& finger);

}  // namespace game
