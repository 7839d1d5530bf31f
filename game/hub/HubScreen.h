#pragma once

#include <cstdint>

#include "engine/Node.h"
#include "game/core/Game.h"
#include "game/ui/Bars.h"

namespace game {

class MasterScene;

// Base of what fills the hub below its bars, one at a time: the lobby, the sea map, the land chooser, the
// aquarium and the castle. The hub has the back key for all of them.
class HubScreen : public Layer {
 public:
  HubScreen(MasterScene* hub, Bars bars) : hub_(hub), bars_(bars) {}
  const Bars& bars() const { return bars_; }

  // Shows hearts and the wait for the next, which may be 0 or less. Called when the screen opens, then every
  // second.
  virtual void drawHeart(int64_t /*hearts*/, int64_t /*secondsToNext*/) {}
  // The back key leads elsewhere: save what would be lost. False when the screen goes there by itself.
  virtual bool leave() { return true; }
  // The shop lay over it, and what it shows may have changed.
  virtual void CheckShopExit() {}
  // The phone takes the game away and brings it back.
  virtual void enterBackground() {}
  virtual void enterForeground() {}
  // A film was watched for the chest on the way.
  virtual void openBox() {}

 protected:
  void setBars(Bars bars);
  // What drawHeart() is told, in the layout's "Text_HeartCount" and "Text_HeartTime".
  static void writeHearts(const Node* layout, int64_t hearts, int64_t secondsToNext);

  MasterScene* hub_;

 private:
  Bars bars_;
};

}  // namespace game
