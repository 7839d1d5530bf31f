#pragma once

#include <functional>
#include <string_view>

#include "engine/Widget.h"
#include "game/core/Game.h"
#include "game/sync/Request.h"
#include "game/ui/Bars.h"

namespace game {

// Base of every screen, overlay and panel with a layout of its own. The layout lies in the middle of the
// canvas; the screen has the back key while it is the topmost one, and closes on it.
//
//   class OptionLayer : public Screen {
//    public:
//     explicit OptionLayer(MasterScene* hub) : Screen("Csb/OptionLayer.csb"), hub_(hub) {
//       buttons(this, root(), {{"Button_Close", &OptionLayer::close}, ...});
//     }
//   };
//   make<OptionLayer>(hub)->openOn(this, 100, "OptionLayer");
class Screen : public Layer {
 public:
  // Shows itself above `parent`'s other children, with its own bars until it closes. One that has closed
  // while it was being built stays away.
  void openOn(Node* parent, int z, std::string_view name = {});
  // Override to save or to ask first, then call this one: it removes the screen.
  virtual void close();
  // What it shows has changed without it, as when a new day begins: show it anew, and keep what the player
  // has chosen.
  virtual void refresh() {}
  // Runs when it has closed; for the owner, who may have something to show again.
  std::function<void()> onClose;
  // Closes, unless the game waits or the tutorial leads.
  void onBackKey() override;

  Widget* root() const { return root_; }
  // What it wants above it, where `below` shows without it.
  virtual Bars bars(const Bars& below) const { return bars_.value_or(below); }

 protected:
  //   Screen("Csb/ShipLayer.csb", Bars{.material = Bars::Blueprints})
  explicit Screen(std::string_view layout, std::optional<Bars> bars = Bars{});
  // Changes them while it is open.
  void setBars(std::optional<Bars> bars);

  // The busy overlay of the running scene, for waits of all kinds.
  void showBusy(int opacity = 255);
  void hideBusy();
  // Sends with the busy overlay up until the question is settled.
  void ask(Request request);

 private:
  Ptr<Widget> root_;
  std::optional<Bars> bars_;
  int waits_ = 0;  // for answers
  bool closed_ = false;
};

}  // namespace game
