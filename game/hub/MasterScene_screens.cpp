// What the hub shows, and what it opens over that.
#include <algorithm>

#include "game/aquarium/FishBowlScene.h"
#include "game/castle/CastleScene.h"
#include "game/character/ChangeCharacterLayer.h"
#include "game/companions/PieceSelectLayer.h"
#include "game/companions/SummonLayer.h"
#include "game/core/Chance.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/hub/GameResult.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/HubMemory.h"
#include "game/hub/LandClear.h"
#include "game/hub/LandMapScene.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/shop/Offers.h"
#include "game/shop/ShopLayer.h"
#include "game/shop/SummonBoxLayer.h"
#include "game/social/GuildCreateLayer.h"
#include "game/social/GuildLayer.h"
#include "game/social/OtherGameLayer.h"
#include "game/social/RankLayer.h"
#include "game/story/Lessons.h"
#include "game/story/StoryLayer.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/worldboss/WorldBossStartLayer.h"

namespace game {

namespace {

constexpr int kLandsWithMusic = 15;
constexpr int kWorldBossMap = 5;
constexpr Vec2 kLobbyChat{132, 598}, kMapChat{52, 516};  // beside the quests; below the way back

// Counts on the lands' tracks following each other in Music: land 3 gives Land1 + 2. A land below
// 1 or above 15 plays the first track.
Music landMusic() {
  const int land = player()->getMap();
  if (land < 1 || land > kLandsWithMusic) return Music::Land1;
  return static_cast<Music>(static_cast<int>(Music::Land1) + land - 1);
}

}  // namespace

// --- sub-screens

// A new day can take her from the sea to the lobby behind the shop, which brings this music back when it
// closes.
void MasterScene::playMusic(Music music) {
  if (has("ShopLayer")) {
    sounds()->BeforeBgmId = music;
    return;
  }
  sounds()->stopAllEffects();
  sounds()->playBGM(music);
}

// Swaps the screen under the overlays. If the same kind is already shown and `rebuild` is false,
// the screen is kept and only the chat button and the bars are set. Another kind is built and
// added first, and the old one is removed last.
template <class T>
void MasterScene::showScreen(HubScreenId id, bool rebuild) {
  HubScreen* before = screen_.get();
  const bool same = before && current_ == id;
  if (!same || rebuild) {
    // The old one of the same kind goes first, so that the new one finds what it has saved.
    if (same) before->removeFromParent();
    // While the constructor runs, current_ and screen_ still tell of the old screen. Both are
    // changed before add, so that whatever it sets off finds the new one.
    Ptr<HubScreen> next = make<T>(this);
    current_ = id;
    screen_ = next;
    add(next, HubLayerZ::Screen);
    // Drawn at once, as the new screen would otherwise wait up to a second for the next schHeart.
    drawHeartTimer();
    if (before && !same) before->removeFromParent();
  }
  find("Button_Chat")->setPosition(id == HubScreenId::Main ? kLobbyChat : kMapChat);
  arrangeBars();
}

// False is for arriving: settings are pushed and one of two tracks is drawn by chance. True only
// builds the lobby anew and leaves the music as it is.
void MasterScene::GoToMainScene(bool rebuild) {
  if (!rebuild) {
    data()->pushSettingFull();
    playMusic(chance(50) ? Music::Lobby : Music::MainMenu);
  }
  showScreen<MainScene>(HubScreenId::Main, rebuild);
}

void MasterScene::GoToMapScene(bool rebuild) {
  if (!rebuild) {
    playMusic(landMusic());
    // The tutorial's sea is no place to come back to.
    if (player()->getMapName() == kTutorialMap) {
      data()->changeMap(kFirstMap);
      // The tutorial's sea may be on show right now as the same kind of screen, and showScreen
      // would keep it without this.
      rebuild = true;
    }
  }
  showScreen<MapScene>(HubScreenId::Map, rebuild);
}

// The tutorial's trip begins anew each time. Its fog doesn't come back, or it would pay again.
void MasterScene::GoToTutoMap() {
  // If a sea is on show already, nothing is changed, neither the map nor the trip.
  if (current_ == HubScreenId::Map) return;
  data()->changeMap(kTutorialMap);
  if (ObjMapData* sea = player()->dataMap.getMapPage(kTutorialMap)) {
    // Raises the state to open at least; a sea that has got further keeps what it has.
    sea->map_clear = std::max(sea->map_clear, kMapOpen);
    sea->map_pos = kPracticeHome;
  }
  // The path is cut to the starting point, to match the position set above.
  player()->dataPlayer.trip.path = {kPracticeHome};
  showScreen<MapScene>(HubScreenId::Map, false);
}

void MasterScene::GoToLandScene() {
  playMusic(landMusic());
  showScreen<LandMapScene>(HubScreenId::Land, false);
}

void MasterScene::GoToBowlScene() {
  playMusic(Music::Aquarium);
  showScreen<FishBowlScene>(HubScreenId::FishBowl, false);
}

void MasterScene::GoToCastleScene(bool rebuild) {
  if (!rebuild) playMusic(Music::Castle);
  showScreen<CastleScene>(HubScreenId::Castle, rebuild);
}

// These three give null when another screen is shown, so callers use them as the test of where the
// player is.
MainScene* MasterScene::mainScene() const { return dynamic_cast<MainScene*>(screen_.get()); }
MapScene* MasterScene::mapScene() const { return dynamic_cast<MapScene*>(screen_.get()); }
FishBowlScene* MasterScene::bowlScene() const { return dynamic_cast<FishBowlScene*>(screen_.get()); }

// --- overlays

// Null when it has closed while it was being built.
template <class T>
T* MasterScene::open(Ptr<T> screen, int z, std::string_view name) {
  screen->openOn(this, z, name);
  // The parameter still holds the screen here, so its parent can be asked for even if it closed
  // while opening.
  return screen->parent() ? screen.get() : nullptr;
}

// An open shop only changes its panel. Otherwise the screen below is hidden while the shop is
// there, and CheckShopExit shows it again.
void MasterScene::GoToShopLayer(int tab) {
  if (summonBox_) summonBox_->close();  // it would lie over the shop
  if (shop_) return shop_->showPanel(tab);
  // The castle shows through.
  if (current_ != HubScreenId::Castle) screen_->setVisible(false);
  shop_ = open(make<ShopLayer>(this, tab), HubLayerZ::Shop, "ShopLayer");
  shop_->onClose = bind(this, &MasterScene::CheckShopExit);
}

// shop_ is cleared before the screen is told, so that a call of GoToShopLayer from there builds a
// new shop instead of turning to the closing one.
void MasterScene::CheckShopExit() {
  shop_ = nullptr;
  screen_->setVisible(true);
  screen_->CheckShopExit();
}

void MasterScene::showGameStartLayer(bool zoom) {
  start_ = open(make<GameStartLayer>(this), HubLayerZ::Start, "GameStartLayer");
  if (zoom) popIn(start_->root());
}

void MasterScene::showGameResult() {
  result_ = open(make<GameResult>(this), HubLayerZ::Result, "GameResult");
}

// Called every second by schHeart and after some purchases, so either layer may be missing.
void MasterScene::refreshSweepButton() {
  if (start_) start_->refresh();
  if (result_) result_->refresh();
}

void MasterScene::showRankLayer() { open(make<RankLayer>(), HubLayerZ::Rank, "RankLayer"); }

void MasterScene::showOtherGameLayer() { open(make<OtherGameLayer>(), HubLayerZ::Shop, "OtherGameLayer"); }

// Without a guild the player gets the layer to found one, and `tab` is ignored. With one, an open
// guild layer is closed and built anew on the wanted tab.
void MasterScene::GoToGuildLayer(int tab) {
  if (!player()->isGuild()) {
    open(make<GuildCreateLayer>(this), HubLayerZ::Rooms, "GuildCreateLayer");
    return;
  }
  // The local Ptr holds the old layer until its close() has returned.
  if (Ptr<Screen> before = guild_.get()) before->close();
  guild_ = open(make<GuildLayer>(this, tab), HubLayerZ::Rooms, "GuildLayer");
}

void MasterScene::GoToDailyRewardLayer() {
  if (data()->getTutorial() != 0) return;
  if (Ptr<Screen> before = daily_.get()) before->close();
  daily_ = open(make<DailyRewardLayer>(this), HubLayerZ::Rooms, "DailyRewardLayer");
}

// Notes today's date under `mark`.
bool MasterScene::isFirstToday(GAMEDATA mark) {
  // The day is the server's, so setting the phone's clock doesn't bring a popup back.
  const std::string today = UtilManager::TimeSecToDateFormat(UtilManager::getServerNowTime(), 3);
  if (GameData::LoadGameData(mark) == today) return false;
  // Asking uses up the day: a second call with the same mark gives false until the date changes.
  // Callers therefore ask this last, when nothing else can stop the popup.
  GameData::SaveGameData(mark, today);
  return true;
}

void MasterScene::showEventLayer() {
  const ShopInfo* hearts = player()->dataShopInfo.findShopInfoData("h_forever");
  // For an owner of h_forever the test ends before isFirstToday, and no date is noted.
  if ((hearts && hearts->count > 0) || !isFirstToday(DB_EVENTPOPUP)) return;
  open(make<EventLayer>(this), HubLayerZ::DailyPopups, "EventLayer");
}

void MasterScene::ShowVipPopup() {
  if (player()->isVip() || !isFirstToday(DB_VIPPOPUP)) return;
  open(make<VipLayer>(this), HubLayerZ::DailyPopups, "VipLayer");
}

// With `close` true it only closes and never opens. Otherwise one layer at most is opened, and
// only once map 5 is cleared; before that a message tells of the limit.
void MasterScene::GoToWorldBoss(bool close) {
  if (close) {
    if (Ptr<Screen> before = worldBoss_.get()) before->close();
    return;
  }
  if (worldBoss_) return;
  if (data()->isMapState(kWorldBossMap) < kMapCleared) return showPopupConfirm("T_WB_Limit");
  worldBoss_ = open(make<WorldBossStartLayer>(this), HubLayerZ::Start, "WorldBossStartLayer");
}

void MasterScene::showLandClear(float seconds) {
  if (has("LANDCLEAR")) return;
  open(make<LandClear>(this, seconds), HubLayerZ::Effects, "LANDCLEAR");
}

void MasterScene::showSummonBox(const SummonBox& boxes) {
  // A box layer that is still open is used again, so further boxes don't stack a second one on it.
  if (!summonBox_) summonBox_ = open(make<SummonBoxLayer>(this), HubLayerZ::Effects, "SummonBoxLayer");
  summonBox_->showSummonBox(boxes);
}

void MasterScene::resumeSummonBox() {
  if (summonBox_) summonBox_->resumeSummon();
}

void MasterScene::showShipEffect(const std::string& ship) {
  open(SummonLayer::ship(this, ship), HubLayerZ::Effects, "SummonLayer");
}

void MasterScene::showPetEffect(const std::string& pet, int level, bool isNew) {
  open(SummonLayer::pet(this, pet, level, isNew), HubLayerZ::Effects, "SummonLayer");
}

void MasterScene::showTreasureEffect(const std::string& treasure, int level, bool isNew) {
  open(SummonLayer::treasure(this, treasure, level, isNew), HubLayerZ::Effects, "SummonLayer");
}

void MasterScene::showPieceSelect(const std::string& kind, int count, const std::string& grade,
                                  const std::string& mailId) {
  open(make<PieceSelectLayer>(this, kind, count, grade, mailId), HubLayerZ::Effects, "PieceSelectLayer");
}

void MasterScene::showNickNameChanger(const std::string& mailId) {
  open(ChangeCharacterLayer::showNickNameChanger(this, mailId), HubLayerZ::Effects, "ChangeCharacterLayer");
}

void MasterScene::showCharacterEffect(const std::string& mailId) {
  open(ChangeCharacterLayer::showCharacterEffect(this, mailId), HubLayerZ::Effects, "ChangeCharacterLayer");
}

// --- the tutorial and stories

void MasterScene::checkTutorial() {
  const int step = data()->getTutorial();
  // The screen is changed first, so that the layer is built with the one its lesson begins on
  // already in place.
  lessonOf(step).begins == Lesson::SeaMap ? GoToMapScene(false) : GoToMainScene(false);
  open(make<TutorialLayer>(this, step), HubLayerZ::Story, "TutorialLayer");
}

void MasterScene::GoToTutorial(const std::string& name) {
  open(make<TutorialLayer>(this, name), HubLayerZ::Story, "TutorialLayer");
}

// One story is shown at a time and the others wait by name in the hub's memory; closing a story
// calls checkStory, which opens the next. If A is open and B, B and A are asked for, only one B is
// queued: the second is waiting already, and A is the one on show.
void MasterScene::GoToStory(const std::string& name, bool forceView) {
  if (story_ && story_->parent()) {
    // A second touch asks for the same one, and so does a sea that is built anew.
    std::deque<std::string>& waiting = hubMemory()->PendingStoryQueue;
    if (name != storyName_ && !std::ranges::count(waiting, name)) waiting.push_back(name);
    return;
  }
  storyName_ = name;
  Ptr<StoryLayer> story = make<StoryLayer>(this, name, forceView);
  story->onClose = weakly(this, [this] {
    if (worldBoss_) worldBoss_->find("Button_Enter")->ignoreTouches(kSeen);  // it may lie below
    checkStory();
  });
  story_ = open(story, HubLayerZ::Story, "StoryLayer");
}

// story_ may still point to a layer that has closed, so its parent decides whether a story is
// open.
void MasterScene::checkStory() {
  std::deque<std::string>& waiting = hubMemory()->PendingStoryQueue;
  if (waiting.empty() || (story_ && story_->parent())) return;
  const std::string next = std::move(waiting.front());
  // Taken off the queue before the story opens, or checkStory would find the same name again when
  // it closes.
  waiting.pop_front();
  // The queue holds names only, so a story that had to wait is opened with forceView false.
  GoToStory(next, false);
}

}  // namespace game
