/*
 * Puts the sea map into a scrolling view and lays the buttons and the pin that points to the boat
 * over it. The constructor builds the view and wires the buttons, and onEnter then loads the
 * clouds and chooses between a land's clearing and its story. From there the map calls back with
 * prices, timers and stories, while a timer keeps the pin up to date. zoomed_ decides between the
 * whole map and the boat's surroundings, and with it the pin and the bars. The buttons that lead
 * away and the back key save the clouds first.
 */
#include "game/hub/MapScene.h"

#include <algorithm>
#include <cmath>

#include "engine/Format.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/LandClear.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr Color kOpenSea{38, 143, 181, 255};
constexpr int kRootZ = 99;
constexpr const char* kMarkerSheet = "Ani/Ani_Effect_Location0.plist";
constexpr float kMarkerInset = 110;  // from the screen's edges
constexpr int kFirstStoryLand = 3;
// The whole map goes without the money bar, which arrangeBars in the hub then hides.
constexpr Bars kAtSea{.bonuses = true, .chat = true},
    kWholeMap{.money = false, .bonuses = true, .chat = true};

// The point on the inset edges of a window around `centre` where the way to `target` leaves it.
Vec2 edgeTowards(Vec2 centre, Vec2 target) {
  // The smaller factor belongs to the edge that is met first. If the inset edges lay 530 and 250
  // from the centre, a way of (1060, 250) would give 0.5 and 1, so the pin stands at (530, 125)
  // from the centre. A way of zero length would multiply infinity by zero, so target must differ
  // from centre.
  const Vec2 way = target - centre;
  const float across = way.x != 0 ? (kCentre.x - kMarkerInset) / std::abs(way.x) : INFINITY;
  const float along = way.y != 0 ? (kCentre.y - kMarkerInset) / std::abs(way.y) : INFINITY;
  return centre + way * std::min(across, along);
}

void giveBox(MasterScene* hub) {
  sounds()->playSoundEffect(Sound::BoxFound);
  hub->showSummonBox({.kind = kBoxMap});
  data()->requestSaveTileData();
}

}  // namespace

MapScene::MapScene(MasterScene* hub) : HubScreen(hub, kAtSea), root_(centredLayout("Csb/MapScene.csb")) {
  Sheets::add(kMarkerSheet);
  add(make<ColorBox>(kOpenSea), -1);
  add(root_, kRootZ);
  auto* view = root_->find<ScrollView>("ScrollView_Map");

  sea_ = view->content()->add(make<TileMapLayer>(this, maps()->getMapFile()), 0, -1, "TileMap");
  sea_->setView(view);
  sea_->spread(1);

  setButtonEvent();
  schedule("schPlayerPos", 0.01, [this](float) { schPlayerPos(); });
}

// The hub knows this screen by now, and what happened on the way may need it.
void MapScene::onEnter() {
  // The sea lifts the last fog as it loads, and is no longer just cleared then.
  const int state = data()->isMapState(), land = player()->getMap();
  // In this lesson there is no celebration, and the return below also keeps the land's clearing
  // and story from opening over it.
  const bool lesson = data()->getTutorial() == Lesson::MoreSea;
  if (state == kMapCleared && !lesson) player()->getMapPage()->celebrate = true;
  sea_->loadCloud();
  if (lesson) return;
  // A clearing that is due goes before the story of entering, so the two never start together.
  if (LandClear::isDue()) {
    hub_->showLandClear(0);
  } else if (state <= 0 && land >= kFirstStoryLand) {
    hub_->GoToStory(format("Map%d_Enter", land), false);
  }
}

MapScene::~MapScene() { Sheets::remove(kMarkerSheet); }

void MapScene::setButtonEvent() {
  auto add = [this](const char* name, void (MapScene::*act)(), Sound sound) {
    onPress(root_->find<Widget>(name),
            weakly(this,
                   [this, act](Widget*) {
                     // Tested at each press and not when the buttons are wired, so they work as
                     // soon as the lessons end, without a new screen.
                     if (data()->getTutorial() == 0) (this->*act)();
                   }),
            {.sound = sound});
  };
  add("Button_Start", &MapScene::goFishing, Sound::Click);
  add("Button_ExitMap", &MapScene::goBack, Sound::Click);
  add("Button_ScaleMap", &MapScene::setZoom, Sound::Click);
  add("Button_DirectMove", &MapScene::goDirectMove, Sound::Click);
  add("Button_Land", &MapScene::goToLands, Sound::WorldMap);

  const int land = player()->getMap();
  const std::string name = text(format("Map%d", land));
  const bool numbered = land >= 1 && land <= kLands;
  root_->find<Text>("Text_MapName")
      ->setText(numbered ? "[" + format(text("T_Map_Num"), land) + "] " + name : name);
  // Hidden until the map asks for it through showDirectMoveButton.
  root_->find("Button_DirectMove")->setVisible(false);
  setZoomBt();
  phone()->igawRetention("Map", std::to_string(land));
}

// --- the map

Ptr<Text> MapScene::makeTimer() const {
  Ptr<Widget> copy = root_->find<Text>("Text_Timer")->clone();
  copy->setVisible(true);
  return static_cast<Text*>(copy.get());
}

void MapScene::tell(const std::string& story) { hub_->GoToStory(story, false); }

// A pin at the edge of the screen points to a boat that is out of sight.
void MapScene::schPlayerPos() {
  // The canvas's origin in the map's own coordinates, so that window and boat can be compared
  // however far the view has scrolled.
  const Vec2 boat = sea_->avatar()->position(), corner = sea_->map()->fromCanvas({});
  if (zoomed_ || Rect{corner.x, corner.y, kCanvas.width, kCanvas.height}.contains(boat))
    return sea_->hideMarker();
  const Vec2 centre = corner + kCentre;
  const Vec2 way = boat - centre;
  // The angle's sign is turned: a way of (0, 500) has 90 degrees and is handed over as -90.
  sea_->showMarker(edgeTowards(centre, boat), -degrees(std::atan2(way.y, way.x)));
}

void MapScene::setZoomBt() {
  root_->find("Button_ScaleMap")->setVisible(data()->isMapState() >= kMapCleared);
}

void MapScene::setZoom() {
  UtilManager::ButtonDisableToNormal(root_->find<Button>("Button_ScaleMap"));
  // Flipped before the rest, which reads the new value.
  zoomed_ = !zoomed_;
  sea_->spread(zoomed_ ? 0 : 1);
  sea_->avatar()->drawIconMe(zoomed_);
  setBars(zoomed_ ? kWholeMap : kAtSea);
  if (!zoomed_) sea_->jumpViewPlayer();
}

void MapScene::offerChest() { hub_->showRewardVideoAd(); }

// --- arriving at once

void MapScene::setDirectMove(int64_t dia) {
  // A negative price counts as 0, so that paying can't add dia.
  moveCost_ = std::max<int64_t>(dia, 0);
  root_->find<Text>("Text_MovingCost")
      ->setText(data()->getTutorial() >= 1 ? "free" : std::to_string(moveCost_));  // so in every language
}

void MapScene::showDirectMoveButton(bool shown) {
  Node* button = root_->find("Button_DirectMove");
  // Only a button that has just appeared ignores touches for a while. Repeated calls while it
  // shows don't start that wait again.
  if (shown && !button->visible()) button->ignoreTouches(kSeen);
  button->setVisible(shown);
}

void MapScene::goDirectMove() {
  if (!sea_->travelling() || !hub_->canPay(Purse::Dia, moveCost_)) return;
  // Copied before the boat moves, because setDirectMove can change moveCost_, and the player
  // should pay the price that was tested.
  const int64_t cost = moveCost_;
  sea_->avatar()->fastMove();
  data()->pay(Purse::Dia, cost, kSaveNow);
  data()->requestSaveTileData();
  achievements()->addQuestCount("DMoveDirect", 1, kSaveNow);
}

// Charges nothing, which fits the "free" that setDirectMove writes during lessons.
void MapScene::goTutorialFastMove(Tile tile) {
  sea_->avatar()->fastMove(tile);
  showDirectMoveButton(false);  // the talk lay over it, and leaves now
}

// --- where its buttons lead

void MapScene::goFishing() {
  sea_->saveCloud();
  hub_->showGameStartLayer(false);
}

void MapScene::goBack() {
  sea_->saveCloud();
  hub_->GoToMainScene(false);
}

void MapScene::goToLands() {
  sea_->saveCloud();
  hub_->GoToLandScene();
}

// True lets the hub's back key go on to the next screen.
bool MapScene::leave() {
  sea_->saveCloud();
  return true;
}

void MapScene::openBox() { giveBox(hub_); }

void MapScene::openChest(MasterScene* hub) {
  // The map may no longer be the screen that shows, and mapScene is null then. The box is given
  // all the same.
  if (const MapScene* map = hub->mapScene()) map->sea_->keepChests();
  giveBox(hub);
}

}  // namespace game
