#pragma once

#include "game/core/Game.h"
#include "game/stage/Hold.h"
#include "game/stage/StageHost.h"

namespace game {

// What fish and bombs have in common: they cross the water from one edge to the other, hang on the hook or
// the line, and dart aside when a cast lets them go.
class Swimmer : public Catchable {
 public:
  // Just outside of the screen, where it comes from and goes to.
  static constexpr float kLeftEnd = -100, kRightEnd = 1236;

  bool isCatchable() const override { return catchable_ && state_ == State::Swimming; }
  bool isHooked() const override { return state_ != State::Swimming && state_ != State::Gone; }

 protected:
  enum class State {
    Swimming,
    Hooked,     // hangs on the hook or the line
    Biting,     // a bat clings to the angler
    ShakenOff,  // and falls from him onto the deck
    Netted,     // a net carries it
    Gone        // landed, blown up or out of the water, and only seen a little longer
  };
  // Whatever it was doing ends.
  virtual void change(State state);
  static constexpr int kFleeing = 150;  // opacity

  // Points a second; mostly below `limit`.
  static int drawSpeed(int limit);
  // Nobody can catch it for a moment.
  void slipOff();
  // A point near it, by chance.
  Vec2 placeAside() const;
  // Goes there fast, and swims on.
  void dartTo(Vec2 place);
  // Hidden at once; it stays in the scene's list a little, since somebody may be going through that now.
  void removeProcess();

  State state_ = State::Swimming;
  Hold hold_;

 private:
  virtual void moveToDestination() = 0;
  // The scene takes it off its list.
  virtual void leaveList() = 0;

  bool catchable_ = true;
};

}  // namespace game
