/*
 * Runs the aquarium screen: pages between bowls, lays panels over the water and turns gestures
 * into paging, touching and feeding. `shown_` is the bowl in front, `leaving_` the one still
 * sliding out, and `panel_` the screen on top; a bowl and a panel are never held together. Opening
 * a panel therefore closes the bowls first, and its `onClose` leads through redrawNowLayer() to a
 * new bowl. Feeding runs on a timer that sends the fish of `shown_` to `feedTarget_` until the
 * finger lifts or the bowl is gone.
 */
#include "game/aquarium/FishBowlScene.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Director.h"
#include "game/aquarium/CatchFish.h"
#include "game/aquarium/EventListenerGesture.h"
#include "game/aquarium/FishBowlLayer.h"
#include "game/aquarium/FishbowlLayer_Book.h"
#include "game/aquarium/FishbowlLayer_Bowl.h"
#include "game/aquarium/FishbowlLayer_Fish.h"
#include "game/core/SoundManager.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Pictures.h"

namespace game {

namespace {

// `kFoodZ` orders children inside a bowl, the others children of the scene, so its being equal to
// `kPanelZ` does not set food against panels.
enum Z { kBowlZ = 1, kRootZ = 3, kPanelZ = 4, kFoodZ = 4 };
constexpr double kFeedTick = 0.5;
// The long tap is in seconds: a finger that rests for a tenth of one already feeds.
constexpr float kLongTap = 0.1f, kSwipe = 150;
constexpr Press kTilePress{.sound = Sound::MenuClick};
constexpr Color kWater{120, 214, 236, 255};

// Takes references, because typeid then compares the actual classes of the panels; on pointers it
// would see only Screen.
bool areOfOneKind(const Screen& one, const Screen& other) { return typeid(one) == typeid(other); }

}  // namespace

// The inner max keeps the upper bound of the clamp from falling below 1, which std::clamp does not
// allow. A remembered bowl 7 with 3 open bowls becomes 3; with none open it is 1.
FishBowlScene::FishBowlScene(MasterScene* hub)
    : HubScreen(hub, {.chat = true}),
      root_(centredLayout("Csb/FishbowlScene.csb")),
      current_(std::clamp(hubMemory()->LastBowlIndex, 1, std::max(player()->getEnableBowlSize(), 1))) {
  achievements()->requestSaveAchieveAllData(kPageFish);
  add(make<ColorBox>(kWater));  // seen beside a bowl that swings
  add(root_, kRootZ);
  setButtonEvent();
  showBowl();
  checkSideBT();
  setGesture();
}

void FishBowlScene::setButtonEvent() {
  buttons(this, root_,
          {{"Button_ExitFishbowl", &FishBowlScene::exitBowl},
           {"Button_SlideRight", [this] { createNewLayer(true); }},
           {"Button_SlideLeft", [this] { createNewLayer(false); }}});
  // The list of bowls does not go through whenOpen(), so it can be reached by a player who has no
  // bowl yet.
  buttons(
      this, root_,
      {{"Button_FishBowl", [this] { whenOpen(&FishBowlScene::goToFishbowlLayer_Book, "Button_FishBowl"); }},
       {"Button_FishBowl_Fish",
        [this] { whenOpen(&FishBowlScene::goToFishbowlLayer_Fish, "Button_FishBowl_Fish"); }},
       {"Button_FishBowl_Upgrade", &FishBowlScene::goToFishbowlLayer_Bowl}},
      kTilePress);
  // The badges are read once, when the scene is made; after that whenOpen() hides them by hand.
  auto* notices = NoticeManager::getInstance();
  root_->find("Button_FishBowl")->find("UI_Noti")->setVisible(notices->isNew_FishBowl_Book());
  root_->find("Button_FishBowl_Fish")->find("UI_Noti")->setVisible(notices->isNew_FishBowl_Fish());
}

// With 3 open bowls, bowl 1 has only the right arrow, bowl 2 both and bowl 3 only the left. With
// one or none, both are hidden.
void FishBowlScene::checkSideBT() {
  root_->find("Button_SlideLeft")->setVisible(current_ > 1);
  root_->find("Button_SlideRight")->setVisible(current_ < player()->getEnableBowlSize());
}

// --- the bowls

void FishBowlScene::showBowl() { shown_ = add(make<FishBowlLayer>(current_), kBowlZ); }

// Each member is emptied before its bowl is told to exit, so a second call finds nothing left to
// close.
void FishBowlScene::closeBowls() {
  for (Ptr<FishBowlLayer>* bowl : {&leaving_, &shown_})
    if (const Ptr<FishBowlLayer> closed = std::exchange(*bowl, nullptr)) closed->exitLayer();
}

// Does not build a bowl under an open panel, so after a return from the background the water stays
// empty until that panel closes. The arrows are checked in either case, since the number of open
// bowls may have changed.
void FishBowlScene::redrawNowLayer() {
  if (!shown_ && !panel_) showBowl();
  checkSideBT();
}

void FishBowlScene::increaseNowSelectLayer(bool next) {
  current_ = std::clamp(current_ + (next ? 1 : -1), 1, std::max(player()->getEnableBowlSize(), 1));
}

// One slide at a time: further calls are ignored until `leaving_` is empty again. At the first or
// last bowl the clamp leaves `current_` as it was, and nothing moves.
void FishBowlScene::createNewLayer(bool next) {
  const int before = current_;
  if (leaving_ || !shown_) return;
  increaseNowSelectLayer(next);
  if (current_ == before) return;
  checkSideBT();

  // Must come before showBowl(), which overwrites `shown_`.
  leaving_ = shown_;
  showBowl();
  sounds()->playSoundEffect(Sound::Slide);
  // Both bowls first recoil by a thirtieth of the width, then slide the other way. On a canvas 900
  // wide, going to the next bowl takes the new one from 900 to 930 and then to 0, the old one from
  // 0 to 30 and then to -900.
  const Vec2 side{next ? kCanvas.width : -kCanvas.width, 0}, start = side * (1 / 30.0f);
  shown_->setPosition(side);
  shown_->run(sequence({moveBy(0.05, start), easeIn(moveTo(0.4, {}), 2)}));
  leaving_->setToneDown();
  leaving_->run(sequence({moveBy(0.05, start), easeIn(moveTo(0.4, side * -1), 2),
                          call([this] { std::exchange(leaving_, nullptr)->exitLayer(); })}));
}

// --- what lies over the water

// Without any bowl there is nothing to put fish into.
void FishBowlScene::whenOpen(void (FishBowlScene::*go)(), std::string_view button) {
  // Only bowl 1 is asked. When it is below level 1 the popup comes instead, and the badge stays.
  if (bowlOf(1).level < 1) return hub_->showPopupConfirm("T_FB_NeedBowl");
  root_->find(button)->find("UI_Noti")->setVisible(false);
  (this->*go)();
}

// Replaces whatever panel is open. A new panel of the same kind appears without the pop-in, so a
// refresh after the shop does not look like an opening.
void FishBowlScene::open(Ptr<Screen> panel) {
  closeBowls();
  // Holds the old panel until the end of this method, as `panel_` is only weak and the call may
  // come from a button of that very panel.
  const Ptr<Screen> before = panel_.get();
  if (!before || !areOfOneKind(*before, *panel)) popIn(panel->root());
  if (before) {
    // Its handler would clear `panel_` and build a bowl, which would then lie under the new panel.
    before->onClose = {};
    before->close();
  }
  panel_ = Weak<Screen>(panel);
  // `panel_` has to be empty before redrawNowLayer(), which otherwise shows no bowl.
  panel->onClose = [this] {
    panel_ = {};
    redrawNowLayer();
  };
  panel->openOn(this, kPanelZ);
}

void FishBowlScene::goToFishbowlLayer_Bowl() { open(make<FishbowlLayer_Bowl>(hub_)); }
void FishBowlScene::goToFishbowlLayer_Fish() { open(make<FishbowlLayer_Fish>(this)); }
void FishBowlScene::goToFishbowlLayer_Book() { open(make<FishbowlLayer_Book>(this, hub_)); }

// --- leaving and coming back

// The open panel still shows the balances from before the shop.
void FishBowlScene::CheckShopExit() {
  // The panel is made anew rather than updated, so its own state starts over; the fish book, for
  // one, is back at its first fish.
  if (panel<FishbowlLayer_Bowl>()) return goToFishbowlLayer_Bowl();
  if (panel<FishbowlLayer_Fish>()) return goToFishbowlLayer_Fish();
  if (panel<FishbowlLayer_Book>()) return goToFishbowlLayer_Book();
}

// The bowls close before the request, so that what they still put into the player's record is part
// of what is saved.
bool FishBowlScene::leave() {
  closeBowls();
  data()->requestSaveBowlData(0, true);
  return true;
}

void FishBowlScene::exitBowl() {
  leave();
  hub_->GoToMainScene(false);
}

void FishBowlScene::enterBackground() {
  onFeedEnd();
  closeBowls();
  // With a panel open there was no bowl to close just now, so the save is asked for here.
  if (panel_) data()->requestSaveBowlData(0, true);
}

void FishBowlScene::enterForeground() { redrawNowLayer(); }

// Also when the scene goes without exitBowl().
void FishBowlScene::onExit() {
  // After leave() both are null and this does nothing.
  for (const Ptr<FishBowlLayer>& bowl : {leaving_, shown_})
    if (bowl) bowl->saveBowlFishInfo();
  FishBowlLayer::forgetWater();
}

// --- the finger on the water

void FishBowlScene::setGesture() {
  Ptr<EventListenerGesture> finger = make<EventListenerGesture>();
  finger->setLongTapThreshouldSeconds(kLongTap);
  finger->setSwipeThreshouldDistance(kSwipe);
  finger->onTap = [this](Vec2 point) { onFishTouch(point); };
  finger->onLongTapBegan = weakly(this, [this](Vec2 point) { onFeedStart(point); });
  // Only moves the target; the fish turn to it at the next tick, up to half a second later.
  // Without a running feed the movement is ignored.
  finger->onLongTapMoved = [this](Vec2 point) {
    if (isScheduled("schFishFlocking")) feedTarget_ = point;
  };
  finger->onLongTapEnded = [this](Vec2) { onFeedEnd(); };
  finger->onSwipe = [this](SwipeDirection to) {
    if (panel_) return;
    if (to == SwipeDirection::Left) createNewLayer(true);
    if (to == SwipeDirection::Right) createNewLayer(false);
  };
  setTouchListener(finger);
}

// A tap reaches every fish: those under the finger pause and the rest swim on, so a tap on empty
// water releases all of them.
void FishBowlScene::onFishTouch(Vec2 point) {
  if (!shown_) return;
  for (const Ptr<CatchFish>& fish : shown_->fishList())
    fish->body().contains(point) ? fish->fishPause() : fish->fishResume();
}

void FishBowlScene::onFeedStart(Vec2 point) {
  if (!shown_) return;
  showParticle(point);
  feedTarget_ = point;
  // Called once by hand, so that the fish need not wait for the first tick.
  schFishFlocking();
  schedule("schFishFlocking", kFeedTick, [this](float) { schFishFlocking(); });
}

void FishBowlScene::onFeedEnd() { unschedule("schFishFlocking"); }

void FishBowlScene::schFishFlocking() {
  // The bowl may have been closed between two ticks; the timer then takes itself off. After
  // paging, the fish of the new bowl are the ones that come.
  if (!shown_) return onFeedEnd();
  for (const Ptr<CatchFish>& fish : shown_->fishList()) fish->moveToPos(feedTarget_);
}

// A can tips over, and crumbs fall out of it.
void FishBowlScene::showParticle(Vec2 point) {
  // Relies on onFeedStart() having checked `shown_`. An empty bowl gets neither sound nor can.
  if (shown_->fishList().empty()) return;
  sounds()->playSoundEffect(Sound::Wading);
  auto* can = childOf<Skeleton>(shown_.get(), "m_AniFeed", kFoodZ, [] {
    Ptr<Skeleton> made = Skeleton::create(artwork()->getEffectSkeletonDataCache("Ani/Ani_Feed.json"));
    // A plain pointer, because a counted one held by the can's own callback would keep the can
    // alive for good.
    made->onComplete = [can = made.get()](const std::string&) { can->run(fadeOut(0.2)); };
    return made;
  });
  // The can may be left from an earlier feeding, faded or still fading, so both the action and the
  // opacity are reset.
  can->stopActions();
  can->setOpacity(255);
  can->setScaleX(point.x < kCentre.x ? -1 : 1);
  can->setPosition(point);
  can->setAnimation("animation", false);

  Ptr<Particles> crumbs = Particles::create("Effect/particle_feed.plist");
  crumbs->setScale(0.5f);
  crumbs->setPosition(point);
  crumbs->setVanishWhenDone(true);
  shown_->add(crumbs, kFoodZ);
}

}  // namespace game
