#pragma once

#include <cstdint>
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
  // A film opens the chest that drifts by.
  void offerChest();
  void tell(const std::string& story);

  // --- for the tutorial
  void goTutorialFastMove(Tile tile);

  // The chest on the way, whose film was watched.
  void openBox() override;
  // The chest on an island, whose story is told. A new day may have led away from the sea meanwhile.
  static void openChest(MasterScene* hub);
  void drawHeart(int64_t hearts, int64_t secondsToNext) override {
    writeHearts(root_, hearts, secondsToNext);
  }
  bool leave() override;
  void onEnter() override;

 private:
  void setButtonEvent();
  // From the whole map to the boat, and back.
  void setZoom();
  void schPlayerPos();
  void goDirectMove();
  void goFishing();
  void goBack();
  void goToLands();

  Ptr<Widget> root_;
  Ptr<TileMapLayer> sea_;
  int64_t moveCost_ = 0;
  bool zoomed_ = false;
};

}  // namespace game
