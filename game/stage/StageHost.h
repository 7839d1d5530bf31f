#pragma once

#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

class GoodsObject;
class Hook;
class Player;
class VRope;

// Whatever a pull of the rod can catch.
class Catchable : public Node {
 public:
  // In the scene's space.
  virtual Rect catchRect() const = 0;
  virtual bool isCatchable() const = 0;
  virtual bool isHooked() const = 0;
  // It hangs on `holder` now, `offset` away from it: the hook or a segment of the line.
  virtual void catched(Node* holder, Vec2 offset) = 0;
  // The cast is over, and it did not reach the deck.
  virtual void releasedFish() = 0;

 protected:
  // A fish that is let go above the sea swims on just below its surface.
  static float belowSurface(float height) { return height > 350 ? 345 : height; }
};

// What the angler, the hook and the drops need to know of the scene they are in, and what they tell it.
class StageHost {
 public:
  virtual ~StageHost() = default;
  virtual Player* getPlayer() const = 0;
  virtual Hook* getHook() const = 0;
  virtual VRope* getLine() const = 0;

  virtual bool isPaused() const = 0;
  // A finger is down: the angler walks on after a pull.
  virtual bool isDragging() const = 0;
  virtual bool hearsSteps() const { return true; }

  // --- the angler
  enum class HealthClock {
    Held,     // nothing happens
    Shown,    // health stays; only the bar is kept right
    Stands,   // no drain, but who has none left dies
    Steady,   // no drain, but little health is warned of, too
    Running,  // health drains
  };
  virtual HealthClock healthClock() const = 0;
  virtual void updateHPBar(bool force) = 0;
  virtual void warnOfHealth(bool aloud) = 0;
  virtual void stopHealthWarning() = 0;
  // False while a cast or a skill may still save him.
  virtual bool isEnableDead() const = 0;
  virtual void anglerDied() = 0;

  // --- the hook
  // Where it hangs while nobody pulls it.
  struct Band {
    float low, high;
  };
  virtual Band hookBand() const = 0;
  // A pause or a shock.
  virtual bool holdsHook() const = 0;
  // It drifted by itself: a finger that drags it has to count that in.
  virtual void hookDrifted(float way) = 0;
  virtual std::vector<Ptr<Catchable>> catchables() const = 0;
  virtual void castEnded() = 0;

  // --- drops
  // Where the counter of a type stands, and the height of the deck.
  virtual Vec2 goodsCounter(int type) const = 0;
  virtual float goodsDeck() const = 0;
  virtual bool takesGoods(int type) const = 0;
  virtual void insertItemResult(const std::string& picture, int count) = 0;
  virtual void catchGoods(int type, int value) = 0;
  virtual void removeGoodsObject(GoodsObject* goods) = 0;
};

}  // namespace game
