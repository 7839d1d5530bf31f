#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Widget.h"

namespace engine {

// Plays the game in process, as a finger would: for tests, journeys and the tour. Frames are 1/60 s of its
// own clock and take no longer than they need. Only while a request is under way does that clock go no faster
// than the real one: to the game, a server on a busy machine is as slow as it is, not many times slower.
class Driver {
 public:
  struct Options {
    bool graphics = false;  // pictures need it; plain logic doesn't
    std::string scratch;    // the writable folder; a fresh one unless given
    int64_t wallMicros = 1'700'000'000'000'000;
    // Every answer comes in the next frame, so that each run is the same on any machine, however busy.
    bool steady = false;
  };
  Driver();
  explicit Driver(Options options);
  ~Driver();

  ManualClock& clock() { return clock_; }
  const ManualClock& clock() const { return clock_; }
  const std::string& scratch() const { return scratch_; }

  void step(double seconds = kFrame);
  // Steps until the condition holds; false after `seconds` of game time, in which that of waiting for answers
  // doesn't count.
  bool until(const std::function<bool()>& condition, double seconds = 10);
  // For what comes without a request, as in a chat: real time passes in every frame, and counts.
  bool listen(const std::function<bool()>& condition, double seconds = 20);

  // The topmost shown node of that name that nothing else covers; "Panel/Button_OK" looks below a panel. Null
  // when there is none.
  Node* see(std::string_view name) const;
  bool shows(std::string_view name) const { return see(name) != nullptr; }
  // Touches it as a finger would, for a few frames. False, with the reason in `why()`, when it isn't there,
  // when something else would take the touch, or when it is too early to be heard.
  bool tap(std::string_view name);
  void tapAt(Vec2 point);
  void press(Vec2 point);
  void moveTo(Vec2 point, double seconds = 0.1);
  void release();
  void drag(Vec2 from, Vec2 to, double seconds = 0.3);
  void back();
  // Into the open text field; a line break at the end is the Enter key.
  void type(std::string_view text);
  const std::string& why() const { return why_; }
  // Where it touched last.
  Vec2 finger() const { return finger_; }

  // A PNG of the canvas.
  bool picture(const std::string& path);
  // Texts that leave their box, as "where: text".
  std::vector<std::string> overflowing() const;

  // Called after every frame, for what has to keep pace with the game's clock.
  std::function<void()> afterFrame;

 private:
  std::optional<Vec2> reach(const Node* node) const;
  ManualClock clock_;
  std::string scratch_;
  mutable std::string why_;
  Vec2 finger_;
  int frames_ = 0;
  bool ownScratch_ = false, steady_ = false;
};

}  // namespace engine
