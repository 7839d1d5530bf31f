#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/TileMap.h"
#include "engine/Widget.h"
#include "game/hub/HubScreen.h"

namespace game {

class TileMapLayer;

// The sea map's screen: the map in a view that scrolls, and the buttons over it, to fish where the boat is,
// to arrive at once, to see the whole map, or to sail to another land. What happens on the map is the
// TileMapLayer's business.
class MapScene : public HubScreen {
 public:
  explicit MapScene(MasterScene* hub);
  ~MapScene() override;

  TileMapLayer* seaMap() const { return sea_; }
  bool zoomed() const { return zoomed_; }

  // --- for the map
  void setDirectMove(int64_t dia);
  void showDirectMoveButton(bool shown);
  // The whole map can be seen once its land is cleared.
  void setZoomBt();
  Ptr<Text> makeTimer() const;
  // Moves the view when the boat has come to rest under a button.
  void makeRoomForBoat();
  // The same under way.
  void followBoat();
  // A film opens the chest that drifts by. Who is looking at something else misses it.
  void offerChest();
  // As soon as nothing lies over the sea.
  void tell(const std::string& story);
  // So long a cleared land's fog can be seen rolling away.
  static constexpr double kFogRolls = 3.2;

  // --- for the tutorial
  void goTutorialFastMove(Tile tile);

  // The chest's reward, once its story is told or its film watched.
  void openBox() override { openChest(hub_); }
  // Also when a new day has led away from the sea meanwhile.
  static void openChest(MasterScene* hub);
  void drawHeart(int64_t hearts, int64_t secondsToNext) override {
    writeHearts(root_, hearts, secondsToNext);
  }
  bool leave() override;
  void onEnter() override;

 private:
  bool covered() const;
  // Runs at once, or as soon as nothing lies over the sea. One that waits under the same key is forgotten.
  void whenUncovered(const std::string& key, const std::function<void()>& then);
  void setButtonEvent();
  void schPlayerPos();
  bool underButton(const Rect& box) const;
  Rect boatBox() const;
  bool isBoatCovered() const;
  void setZoom();
  // Lays the sea into the view: at full size, or all of it.
  void spread();
  void goDirectMove();
  void goFishing();
  void goBack();
  void goToLands();

  Ptr<Widget> root_;
  ScrollView* view_;
  Ptr<TileMapLayer> sea_;
  int64_t moveCost_ = 0;
  bool zoomed_ = false;
};

}  // namespace game
