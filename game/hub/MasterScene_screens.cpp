// What it shows, and what it opens over that.
#include "game/core/Effects.h"
#include "game/core/PopUpUI.h"
#include "game/core/SoundManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/HubScreens.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/ShopLayer.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

enum Music { kTitleMusic = 1, kMenuMusic = 2, kAquariumMusic = 5, kCastleMusic = 7, kLandMusic = 12 };
constexpr int kLandsWithMusic = 15;
constexpr int kFullNotices[] = {1001, 1002, 1003};  // hearts, auto-fishing, aquarium
constexpr int kWorldBossMap = 5;
constexpr const char* kTutorialMap = "Map0";
constexpr Vec2 kLobbyChat{132, 598}, kMapChat{52, 516};  // beside the quests; below the way back
constexpr Tile kTutorialStart{3, 4};

void playMusic(int id) {
  sounds()->stopAllEffects();
  sounds()->playBGM(id);
}

int landMusic() {
  const int land = player()->getMap();
  return kLandMusic + (land >= 1 && land <= kLandsWithMusic ? land : 1);
}

}  // namespace

// --- sub-screens

void MasterScene::showScreen(HubScreenId id, bool rebuild, const std::function<Ptr<HubScreen>()>& make) {
  HubScreen* before = screen_.get();
  const bool same = before && current_ == id;
  if (!same || rebuild) {
    // The old one of the same kind goes first, so that the new one finds what it has saved.
    if (same) before->removeFromParent();
    Ptr<HubScreen> next = make();
    current_ = id;
    screen_ = next;
    add(next, HubLayerZ::Screen);
    drawHeartTimer();
    if (before && !same) before->removeFromParent();
  }
  find("Button_Chat")->setPosition(id == HubScreenId::Main ? kLobbyChat : kMapChat);
  arrangeBars();
}

void MasterScene::GoToMainScene(bool rebuild) {
  if (!rebuild) {
    for (int notice : kFullNotices) data()->pushSetting(notice);
    playMusic(chance(50) ? kTitleMusic : kMenuMusic);
  }
  showScreen(HubScreenId::Main, rebuild, [this] { return make<MainScene>(this); });
}

void MasterScene::GoToMapScene(bool rebuild) {
  if (!hubScreens().map) return;
  if (!rebuild) {
    playMusic(landMusic());
    // The tutorial's sea is no place to come back to.
    if (player()->getMapName() == kTutorialMap) {
      data()->changeMap("Map1");
      rebuild = true;
    }
  }
  showScreen(HubScreenId::Map, rebuild, [this] { return hubScreens().map(this, false); });
}

// The tutorial's sea begins anew each time.
void MasterScene::GoToTutoMap() {
  if (!hubScreens().map || current_ == HubScreenId::Map) return;
  data()->changeMap(kTutorialMap);
  if (ObjMapData* sea = player()->dataMap.getMapPage(kTutorialMap)) {
    sea->map_clear = 0;
    sea->cloud = std::string("0");
    sea->map_pos = kTutorialStart;
  }
  player()->dataPlayer.trip.path = {kTutorialStart};
  showScreen(HubScreenId::Map, false, [this] { return hubScreens().map(this, true); });
}

void MasterScene::GoToLandScene() {
  if (!hubScreens().land) return;
  playMusic(landMusic());
  showScreen(HubScreenId::Land, false, [this] { return hubScreens().land(this); });
}

void MasterScene::GoToBowlScene() {
  if (!hubScreens().fishBowl) return;
  playMusic(kAquariumMusic);
  showScreen(HubScreenId::FishBowl, false, [this] { return hubScreens().fishBowl(this); });
}

void MasterScene::GoToCastleScene(bool rebuild) {
  if (!hubScreens().castle) return;
  if (!rebuild) playMusic(kCastleMusic);
  showScreen(HubScreenId::Castle, rebuild, [this] { return hubScreens().castle(this); });
}

MainScene* MasterScene::mainScene() const { return dynamic_cast<MainScene*>(screen_.get()); }

// --- overlays

template <class Maker, class... Arguments>
Screen* MasterScene::open(const Maker& maker, int z, std::string_view name, Arguments... arguments) {
  if (!maker) return nullptr;
  Ptr<Screen> screen = maker(this, std::move(arguments)...);
  if (screen) screen->openOn(this, z, name);
  return screen;
}

void MasterScene::GoToShopLayer(int tab) {
  if (!hubScreens().shop) return;
  if (summonBox_) summonBox_->close();  // it would lie over the shop
  if (auto* open = dynamic_cast<ShopLayer*>(shop_.get())) return open->showPanel(tab);
  // The castle shows through.
  if (screen_ && current_ != HubScreenId::Castle) screen_->setVisible(false);
  shop_ = open(hubScreens().shop, HubLayerZ::Shop, "ShopLayer", tab);
  if (shop_) shop_->onClose = bind(this, &MasterScene::CheckShopExit);
}

void MasterScene::CheckShopExit() {
  shop_ = nullptr;
  if (!screen_) return;
  screen_->setVisible(true);
  screen_->CheckShopExit();
}

void MasterScene::showGameStartLayer(bool zoom) {
  start_ = open(hubScreens().gameStart, HubLayerZ::Start, "GameStartLayer");
  if (start_ && zoom) popIn(start_->root());
}

void MasterScene::showGameResult() {
  result_ = open(hubScreens().gameResult, HubLayerZ::Result, "GameResult");
}

void MasterScene::refreshSweepButton(bool startLayer, bool resultLayer) {
  if (startLayer && start_) start_->refresh();
  if (resultLayer && result_) result_->refresh();
}

void MasterScene::showRankLayer() { open(hubScreens().rank, HubLayerZ::Rank, "RankLayer"); }

void MasterScene::showOtherGameLayer() { open(hubScreens().otherGames, HubLayerZ::Shop, "OtherGameLayer"); }

void MasterScene::GoToGuildLayer(int tab) {
  if (!player()->isGuild()) {
    open(hubScreens().guildCreate, HubLayerZ::Rooms, "GuildCreateLayer");
    return;
  }
  if (Ptr<Screen> before = guild_.get()) before->close();
  guild_ = open(hubScreens().guild, HubLayerZ::Rooms, "GuildLayer", tab);
}

void MasterScene::GoToDailyRewardLayer() {
  if (!hubScreens().dailyReward || data()->getTutorial() != 0) return;
  if (daily_) return daily_->refresh();
  daily_ = open(hubScreens().dailyReward, HubLayerZ::Rooms, "DailyRewardLayer");
}

// Notes today's date under `mark`.
bool MasterScene::isFirstToday(GAMEDATA mark) {
  const std::string today = UtilManager::TimeSecToDateFormat(UtilManager::getServerNowTime(), 3);
  if (GameData::LoadGameData(mark) == today) return false;
  GameData::SaveGameData(mark, today);
  return true;
}

void MasterScene::showEventLayer() {
  const ShopInfo* hearts = player()->dataShopInfo.findShopInfoData("h_forever");
  if (!hubScreens().event || (hearts && hearts->count > 0) || !isFirstToday(DB_EVENTPOPUP)) return;
  open(hubScreens().event, HubLayerZ::DailyPopups, "EventLayer");
}

void MasterScene::ShowVipPopup() {
  if (!hubScreens().vip || player()->isVip() || !isFirstToday(DB_VIPPOPUP)) return;
  open(hubScreens().vip, HubLayerZ::DailyPopups, "VipLayer");
}

void MasterScene::GoToWorldBoss(bool close) {
  if (close) {
    if (Ptr<Screen> before = worldBoss_.get()) before->close();
    return;
  }
  if (!hubScreens().worldBoss || worldBoss_) return;
  if (data()->isMapState(kWorldBossMap) < kMapCleared) return showPopupConfirm("T_WB_Limit");
  worldBoss_ = open(hubScreens().worldBoss, HubLayerZ::Start, "WorldBossStartLayer");
}

void MasterScene::showLandClear(float seconds) {
  open(hubScreens().landClear, HubLayerZ::Effects, "LANDCLEAR", seconds);
}

void MasterScene::showSummonBox(int kind, int count, bool again, bool spend) {
  if (!summonBox_)
    summonBox_ = dynamic_cast<SummonBox*>(open(hubScreens().summonBox, HubLayerZ::Effects, "SummonBoxLayer"));
  if (summonBox_) summonBox_->showSummonBox(kind, count, again, spend);
}

void MasterScene::resumeSummonBox() {
  if (summonBox_) summonBox_->resumeSummon();
}

void MasterScene::showShipEffect(const std::string& ship) {
  open(hubScreens().shipEffect, HubLayerZ::Effects, "SummonLayer", ship);
}

void MasterScene::showPetEffect(const std::string& pet, int level, bool isNew) {
  open(hubScreens().petEffect, HubLayerZ::Effects, "SummonLayer", pet, level, isNew);
}

void MasterScene::showTreasureEffect(const std::string& treasure, int level, bool isNew) {
  open(hubScreens().treasureEffect, HubLayerZ::Effects, "SummonLayer", treasure, level, isNew);
}

void MasterScene::showPieceSelect(const std::string& kind, int count, const std::string& grade,
                                  const std::string& mailId) {
  open(hubScreens().pieceSelect, HubLayerZ::Effects, "PieceSelectLayer", kind, count, grade, mailId);
}

void MasterScene::showNickNameChanger(const std::string& mailId) {
  open(hubScreens().nickNameChanger, HubLayerZ::Effects, "ChangeCharacterLayer", mailId);
}

void MasterScene::showCharacterEffect(const std::string& mailId) {
  open(hubScreens().characterEffect, HubLayerZ::Effects, "ChangeCharacterLayer", mailId);
}

// --- the tutorial and stories

// Two lessons begin at sea; those on the water are opened by their stage.
void MasterScene::checkTutorial() {
  const int step = data()->getTutorial();
  step == 4 || step == 7 ? GoToMapScene(false) : GoToMainScene(false);
  open(hubScreens().tutorial, HubLayerZ::Story, "TutorialLayer", step);
}

void MasterScene::GoToTutorial(const std::string& name) {
  open(hubScreens().lesson, HubLayerZ::Story, "TutorialLayer", name);
}

void MasterScene::GoToStory(const std::string& name, bool forceView) {
  if (!hubScreens().story) return;
  if (story_ && story_->parent()) {
    // A sea map that is built anew asks for its story again.
    if (name != storyName_) data()->PendingStoryQueue.push_back(name);
    return;
  }
  storyName_ = name;
  story_ = open(hubScreens().story, HubLayerZ::Story, "StoryLayer", name, forceView);
  if (story_) story_->onClose = bind(this, &MasterScene::checkStory);
}

void MasterScene::checkStory() {
  std::deque<std::string>& waiting = data()->PendingStoryQueue;
  if (!hubScreens().story || waiting.empty() || (story_ && story_->parent())) return;
  const std::string next = std::move(waiting.front());
  waiting.pop_front();
  GoToStory(next, false);
}

}  // namespace game
