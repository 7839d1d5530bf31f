#pragma once

#include "engine/Widget.h"
#include "game/hub/HubScreen.h"
#include "game/ui/Screen.h"

namespace game {

class FishBowlLayer;

// The aquarium: one bowl at a time, to be paged through with arrows and swipes. A finger that rests on the
// water feeds the fish. The fish book, the choice of fish and the list of bowls lie over it, one at a time;
// the bowl is closed meanwhile, so that each finds its last coin in the player's record.
class FishBowlScene : public HubScreen {
 public:
  explicit FishBowlScene(MasterScene* hub);

  int currentBowl() const { return current_; }
  // To the next open bowl or the one before, without showing it.
  void increaseNowSelectLayer(bool next);

  void goToFishbowlLayer_Bowl();
  void goToFishbowlLayer_Fish();
  void goToFishbowlLayer_Book();
  // The one that lies over the water, when it is of that kind.
  template <class T>
  T* panel() const {
    return dynamic_cast<T*>(panel_.get());
  }
  void exitBowl();

  bool leave() override;
  void CheckShopExit() override;
  void enterBackground() override;
  void enterForeground() override;
  void onExit() override;

 private:
  void setButtonEvent();
  void checkSideBT();
  void setGesture();
  void whenOpen(void (FishBowlScene::*go)(), std::string_view button);
  void open(Ptr<Screen> panel);
  void createNewLayer(bool next);
  void showBowl();
  void closeBowls();
  void redrawNowLayer();

  void onFishTouch(Vec2 point);
  void onFeedStart(Vec2 point);
  void onFeedEnd();
  void schFishFlocking();
  void showParticle(Vec2 point);

  Ptr<Widget> root_;
  Ptr<FishBowlLayer> shown_, leaving_;  // two while one slides away
  Weak<Screen> panel_;
  Vec2 feedTarget_;
  int current_;
};

}  // namespace game
