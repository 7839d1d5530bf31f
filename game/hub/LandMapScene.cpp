/*
 * Opens each land whose predecessor is cleared, then fills a scrollable row of land buttons and
 * jumps to the one the player is at. The order in the constructor matters: lands are opened before
 * their buttons are filled, and strip_ is set before landButton() or a held arrow needs it. From
 * then on a timer redraws arrows, spots and counts ten times a second, while a held arrow moves
 * the row through a timer named after its button.
 */
#include "game/hub/LandMapScene.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/castle/TileMapLayer.h"
#include "game/character/SkinManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr int kRootZ = 99;
// Chests in the sea of each land.
constexpr int kChests[kLands + 1] = {0, 0, 1, 2, 2, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 5, 5, 5};
// The lowest ten bits of a land's treasure state; drawDay() counts those that are set as found
// chests and ignores the rest.
constexpr unsigned kChestBits = 0x3ff;

constexpr float kEnd = 15;                   // so near to its end, a row counts as being there
constexpr float kSnap = kCanvas.width / 30;  // and so near it jumps there
// With a step every 0.01 seconds the whole row passes in about 200 steps, or two seconds at best.
constexpr float kSlide = 0.5f;               // percent a step, while an arrow is held
// The x of kSpotAt is a share of the button's width, its y a distance beyond the button's height:
// the middle, and 20 further.
constexpr Vec2 kPlayerAt{206, 158}, kSpotAt{0.5f, 20};
constexpr float kPlayerScale = 0.5f, kSpotScale = 0.5f;

}  // namespace

LandMapScene::LandMapScene(MasterScene* hub)
    : HubScreen(hub, {.chat = true}), root_(centredLayout("Csb/LandMapScene.csb")) {
  openLands();
  add(root_, kRootZ);
  strip_ = root_->find<ScrollView>("ScrollView_LandMap");
  setButtonEvent();
  initLandNode();
  schedule("schSideBT", 0.1, [this](float) { schSideBT(); });
  schSideBT();
}

// A cleared land opens the next one; the next save tells the server.
void LandMapScene::openLands() {
  // Land 1 has no predecessor, so the loop begins with 2. A missing page is skipped, and a land
  // that is already open or further keeps its state.
  for (int land = 2; land <= kLands; ++land) {
    const ObjMapData* before = player()->dataMap.getMapPage(land - 1);
    ObjMapData* next = player()->dataMap.getMapPage(land);
    if (before && next && before->map_clear >= kMapCleared && next->map_clear < kMapOpen)
      next->map_clear = kMapOpen;
  }
}

void LandMapScene::setButtonEvent() {
  buttons(this, root_,
          {{"Button_ExitMap", [this] { hub_->GoToMapScene(false); }},
           {"Button_Worldboss", [this] { hub_->GoToWorldBoss(false); }},
           {"Button_Castle", [this] {
              // Set before the scene changes; the lobby's constructor puts it back to 0.
              hubMemory()->ReturnToMapFlag = 1;
              hub_->GoToCastleScene(false);
            }}});
  slide("Button_SlideLeft", -kSlide);
  slide("Button_SlideRight", kSlide);
}

// --- the lands

Widget* LandMapScene::landButton(int land) const {
  return strip_->find<Widget>(format("Button_Land_%d", land));
}

void LandMapScene::initLandNode() {
  for (int land = 1; land <= kLands; ++land) {
    Widget* button = landButton(land);
    fill(button, land);
    if (land == player()->getMap()) showPlayer(button);
    Ptr<Armature> spot = Armature::create("Ani_Effect_Spot");
    spot->setScale(kSpotScale);
    spot->setPosition(button->size().width * kSpotAt.x, button->size().height + kSpotAt.y);
    // Hidden until drawSpot() finds something to play here, which it looks up by the name given
    // below.
    spot->setVisible(false);
    button->add(spot, 0, -1, "Ani_Effect_Spot");
  }
}

void LandMapScene::fill(Widget* button, int land) {
  const bool open = data()->isMapState(land) >= kMapOpen;
  button->find<Text>("Text_LandNum")->setText(format(text("T_Map_Num"), land));
  for (const char* name : {"LoadingBar_Clear", "Text_ClearPercent", "Icon_World_boss"})
    button->find(name)->setVisible(open);
  for (const char* name : {"Text_Treasure", "Img_Treasure"})
    button->find(name)->setVisible(open && kChests[land] > 0);

  // drawDay() and drawSpot() later read this as the sign that the land is open.
  button->setEnabled(open);
  onPress(button, weakly(this, [this, land](Widget*) { sailTo(land); }), {.pressed = 1});
}

void LandMapScene::showPlayer(Widget* button) {
  const float view = strip_->size().width, hidden = strip_->innerSize().width - view;
  // Centres the button as far as the row allows. With a view of 1000 and 2000 hidden, a button at
  // 1500 gives (1500 - 500) / 2000, so 50 percent; one at 200 would give a negative share and is
  // held at 0.
  strip_->jumpToPercentHorizontal(std::clamp((button->x() - view / 2) / hidden, 0.0f, 1.0f) * 100);
  Ptr<Armature> angler = make<SkinManager>()->createIdlePlayer();
  angler->setScale(kPlayerScale);
  angler->setPosition(kPlayerAt);
  button->add(angler, 1, -1, "Ani_Player_Cat");
}

void LandMapScene::sailTo(int land) {
  // Choosing the land she is already at neither stops the trip nor loads the map again.
  if (land != player()->getMap()) {
    data()->stopTileMoving();
    maps()->loadMapData(format("Map%d", land));
  }
  hub_->GoToMapScene(false);
}

// --- what changes while it is open

void LandMapScene::schSideBT() {
  const float x = strip_->innerPosition().x, hidden = strip_->innerSize().width - strip_->size().width;
  root_->find("Button_SlideLeft")->setVisible(x < -kEnd);
  // The inner x runs from 0 at the left end to -hidden at the right. With 2000 hidden, the right
  // arrow goes once x is at -1985 or beyond. The first condition keeps it at the left end even if
  // very little is hidden, so one of the two arrows is always shown.
  root_->find("Button_SlideRight")->setVisible(x >= -kEnd || x > kEnd - hidden);
  for (int land = 1; land <= kLands; ++land) {
    drawSpot(land);
    drawDay(land);
  }
}

// What is left of the land today: tries at its boss, and chests.
void LandMapScene::drawDay(int land) {
  const Widget* button = landButton(land);
  if (!button->enabled()) return;
  const int tries = std::max(maps()->getBossCount(land), 0), most = stats()->getNowBossDaysMaxCount();
  // In land 5, which has 3 chests, a state of 5 has two bits set, so the text below becomes
  // "[1/3]".
  const int found = std::popcount(static_cast<unsigned>(data()->isTreasureState(land)) & kChestBits);
  button->find<LoadingBar>("LoadingBar_Clear")
      ->setPercent(most > 0 ? 100.0f * static_cast<float>(tries) / static_cast<float>(most) : 0);
  button->find<Text>("Text_ClearPercent")->setText(format("%d/%d", tries, most));
  button->find<Text>("Text_Treasure")
      ->setText(format("[%d/%d]", std::max(kChests[land] - found, 0), kChests[land]));
}

void LandMapScene::drawSpot(int land) {
  const MapManager* spots = maps();
  Widget* button = landButton(land);
  auto* spot = button->find<Armature>("Ani_Effect_Spot");
  const char* animation =
      button->enabled() && spots->enableSpot(land) ? spotAnimation(spots->getSpotType(land)) : nullptr;
  spot->setVisible(animation);
  // This runs ten times a second, and playing the same animation each time would keep starting it
  // over.
  if (animation && spot->animation() != animation) spot->play(animation);
}

// --- the arrows, which move the row as long as they are held

void LandMapScene::slide(const char* button, float percent) {
  root_->find<Widget>(button)->onTouch([this, button, percent](Widget*, TouchPhase phase) {
    if (phase == TouchPhase::Began) {
      // The timer must exist before the direct call to move(), which cancels it if the row is
      // already at its end. That direct call lets even a short tap move the row.
      schedule(button, 0.01, [this, button, percent](float) { move(button, percent); });
      move(button, percent);
    } else if (phase != TouchPhase::Moved) {
      unschedule(button);
      strip_->setScrollBar(true);
    }
  });
}

void LandMapScene::move(const char* button, float percent) {
  const float x = strip_->innerPosition().x, hidden = strip_->innerSize().width - strip_->size().width;
  const bool atEnd = percent > 0 ? x < kSnap - hidden : x > -kSnap;
  strip_->setScrollBar(atEnd);
  // Halfway along, the right arrow goes from 50 to 50.5 percent and the left one to 49.5, because
  // percent carries the direction in its sign.
  if (!atEnd) return strip_->jumpToPercentHorizontal(std::abs(x / hidden * 100) + percent);
  strip_->setInnerPosition({percent > 0 ? -hidden : 0, strip_->innerPosition().y});
  unschedule(button);
  Node* arrow = root_->find(button);
  arrow->setVisible(false);
  // Whoever taps it on and on doesn't mean the land below it, where the boat would give up its trip.
  for (int land = 1; land <= kLands; ++land)
    if (Widget* below = landButton(land); below->canvasBox().meets(arrow->canvasBox()))
      below->ignoreTouches(kSeen);
}

}  // namespace game
