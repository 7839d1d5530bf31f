/*
 * Builds the lobby from one layout and connects it through two tables, one from buttons to actions
 * and one from badge numbers to red dots. Screens go through open(), which adds each under a name;
 * that name serves later to replace it, refresh it or see whether it is there. Timers follow the
 * boat's trip and the red dots, while counters and countdowns are redrawn by calls from outside.
 * The dock is a separate layer that is thrown away and built again whenever it has to change.
 */
#include "game/hub/MainScene.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/character/UpgradeLayer.h"
#include "game/companions/MedalLayer.h"
#include "game/companions/PetLayer.h"
#include "game/companions/ShipLayer.h"
#include "game/companions/TreasureLayer.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/data/Fish.h"
#include "game/hub/AutoPlayLayer.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/hub/OptionLayer.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/GoalsLayer.h"
#include "game/social/MailLayer.h"
#include "game/story/Lessons.h"
#include "game/story/StorySelectLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Lists.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

// The layout itself is added one below this, so the screens lie over it.
constexpr int kScreenZ = 100;
constexpr double kBadgeSeconds = 10, kTripSeconds = 1, kTurnSeconds = 5, kBlinkSeconds = 0.5;
constexpr int kQuickChecks = 30;  // so many looks at the red dots without the server, then one with it
constexpr int kFilms = 5, kFilmPause = 600;
constexpr int kFishSlots = 7;

struct LobbyButton {
  const char* name;
  Sound sound;
  // A plain function pointer, so the lambdas in the table can't capture anything and are handed
  // the lobby instead.
  void (*act)(MainScene& lobby);
};

const LobbyButton kButtons[] = {
    {"Button_Start", Sound::Click, [](MainScene& lobby) { lobby.hub()->GoToMapScene(false); }},
    // --- the menu
    {"Button_Upgrade", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToUpgradeLayer(); }},
    {"Button_Ship", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToShipLayer(); }},
    {"Button_Pet", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToPetLayer(); }},
    {"Button_Treasure", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToTreasureLayer(); }},
    {"Button_FishBowl", Sound::MenuClick, [](MainScene& lobby) { lobby.hub()->GoToBowlScene(); }},
    {"Button_Medal", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToMedalLayer(false); }},
    {"Button_Shop", Sound::MenuClick, [](MainScene& lobby) { lobby.hub()->GoToShopLayer(0); }},
    {"Button_Worldboss", Sound::Click, [](MainScene& lobby) { lobby.hub()->GoToWorldBoss(false); }},
    {"Button_Castle", Sound::Click, [](MainScene& lobby) { lobby.hub()->GoToCastleScene(false); }},
    {"Button_Guild", Sound::Click, [](MainScene& lobby) { lobby.hub()->GoToGuildLayer(1); }},
    // --- at the sides
    {"Button_Option", Sound::Click, [](MainScene& lobby) { lobby.GoToOptionLayer(); }},
    {"Button_Achivement", Sound::Click, [](MainScene& lobby) { lobby.GoToAchievementsLayer(); }},
    {"Button_Rank", Sound::Click, [](MainScene& lobby) { lobby.hub()->showRankLayer(); }},
    {"Button_Mail", Sound::Click, [](MainScene& lobby) { lobby.GoToMailLayer(); }},
    {"Button_Quest", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToQuestLayer(false); }},
    {"Button_ADS", Sound::MenuClick, [](MainScene& lobby) { lobby.hub()->showRewardVideoAd(); }},
    {"Button_FreeDia", Sound::MenuClick, [](MainScene& lobby) { lobby.checkFreeDia(); }},
    {"Button_DiverMode", Sound::Click, [](MainScene&) {}},  // a sign
    {"Button_Banner", Sound::MenuClick, [](MainScene& lobby) { lobby.hub()->GoToWorldBoss(false); }},
    // --- and what folds out of the last one
    {"Button_MoreMenu", Sound::Click,
     [](MainScene& lobby) {
       auto* menu = lobby.find<Widget>("MoreMenu");
       menu->setVisible(!menu->visible());
     }},
    {"Button_LoginReward", Sound::MenuClick, [](MainScene& lobby) { lobby.hub()->GoToDailyRewardLayer(); }},
    {"Button_Sns", Sound::MenuClick, [](MainScene&) { phone()->openURL(GameConfig::FACEBOOK_ADDR); }},
    {"Button_Community", Sound::MenuClick, [](MainScene&) { phone()->showNaverCafe(); }},
    {"Button_GooglePlay", Sound::MenuClick, [](MainScene&) { phone()->showLeaderBoards(); }},
    {"Button_Story", Sound::MenuClick, [](MainScene& lobby) { lobby.GoToStorySelectLayer(); }},
};

// Whose red dot a badge is.
struct Badge {
  // Compared with the number given to flagMainSceneNoti(); a number without a row here changes
  // nothing.
  int number;
  const char* button;
};

constexpr Badge kBadges[] = {
    {kBadgeUpgrade, "Button_Upgrade"},   {kBadgeShip, "Button_Ship"},
    {kBadgeFishBowl, "Button_FishBowl"}, {kBadgeTreasure, "Button_Treasure"},
    {kBadgePet, "Button_Pet"},           {kBadgeAchivement, "Button_Achivement"},
    {kBadgeQuest, "Button_Quest"},       {kBadgeShop, "Button_Shop"},
    {kBadgeRank, "Button_Rank"},         {kBadgeMail, "Button_Mail"},
    {kBadgeMoreMenu, "Button_MoreMenu"}, {kBadgeLoginReward, "Button_LoginReward"},
    {kBadgeStory, "Button_Story"},       {kBadgeCastle, "Button_Castle"},
    {kBadgeMedal, "Button_Medal"},
};

// The first lesson sails to its own sea, and the way on from there is to the first land.
std::string nextSea() {
  if (data()->getTutorial() == Lesson::Sailing) return kTutorialMap;
  const std::string sea = player()->getMapName();
  return sea == kTutorialMap ? kFirstMap : sea;
}

// Gives "02:05" for 125. Hours aren't split off, so 3725 becomes "62:05".
std::string minutes(int64_t seconds) { return format("%.2d:%.2d", seconds / 60, seconds % 60); }

}  // namespace

MainScene::MainScene(MasterScene* hub)
    : HubScreen(hub, {.bonuses = true, .chat = true}), root_(centredLayout("Csb/MainScene_New.csb")) {
  stats()->resetValue();
  // Set before checkNotice() below, so that the first check already has somewhere to report its
  // red dots.
  NoticeManager::getInstance()->flagMainSceneNoti = bind(this, &MainScene::flagMainSceneNoti);
  add(root_, kScreenZ - 1);
  setButtonEvent();

  refreshAutoFish();
  initFish();
  drawAutoFishTimer();

  hubMemory()->ReturnToMapFlag = 0;
  NoticeManager::getInstance()->checkNotice(true);
  schedule("schCheckNoti", kBadgeSeconds, [this](float) { schCheckNoti(); });
  if (!sounds()->isBGMOff()) sounds()->playSoundEffect(Sound::Waves);
  data()->requestCheckGameTimeData(false);
}

// The waves belong to the harbour and must end with it, whichever way she leaves.
MainScene::~MainScene() { sounds()->stopEffect(Sound::Waves); }

void MainScene::setButtonEvent() {
  for (const LobbyButton& button : kButtons) {
    onPress(root_->find<Widget>(button.name),
            weakly(this,
                   [this, act = button.act](Widget*) {
                     // Asked at each press and not when the buttons are set up, so they start to
                     // work as soon as the tutorial is over, without the lobby being rebuilt.
                     if (data()->getTutorial() == 0) act(*this);
                   }),
            {.sound = button.sound});
  }
  root_->find("Banner_Bg")->run(forever(sequence({fadeOut(kBlinkSeconds), fadeIn(kBlinkSeconds)})));
  // The name of the map is also the key of its text. It is written only here, so a later change of
  // sea shows when the lobby is next built.
  root_->find<Text>("Text_Sea")->setText(text(nextSea()));
  watchArrows(root_->find<ListView>("ListView_Menu"), root_->find("Btn_NextList_Left"),
              root_->find("Btn_NextList_Right"));
  schedule("schCheckMove", kTripSeconds, [this](float) { schCheckMove(); });
  // The timer's first call comes a second later, and a boat already under way should turn the
  // wheel at once.
  schCheckMove();
}

// The wheel turns as long as the boat sails.
void MainScene::schCheckMove() {
  // arrived_ is never reset, so one lobby plays the arrival sound at most once, though this is
  // called every second.
  if (arrived_ || !player()->getTileIsMove()) return;
  Node* wheel = root_->find("Icon_Key");
  // In milliseconds of the server's clock: a trip begun at 1000000 that takes 90000 ends at
  // 1090000.
  const int64_t arrival = player()->getTileTime() + player()->getTileTotalTime();
  if (UtilManager::getServerCurrentMilliTime() >= arrival) {
    arrived_ = true;
    sounds()->playSoundEffect(Sound::Arrival);
    wheel->stopActions();
  } else if (wheel->runningActions() == 0) {
    // Reached only while the wheel has no action, as otherwise each second would add another turn
    // on top of the last.
    wheel->run(forever(rotateBy(kTurnSeconds, 360)));
  }
}

// --- its screens

template <class T, class Owner>
void MainScene::open(Owner* owner, std::string_view name, bool covers) {
  // An open screen of this name goes first, so that child(name) finds the new one and not the old.
  if (Node* before = child(name)) before->removeFromParent();
  Ptr<Screen> screen = make<T>(owner);
  screen->openOn(this, kScreenZ, name);
  if (!covers) return;
  root_->setVisible(false);
  // The whole layout is hidden under a covering screen, and this is what brings it back. A screen
  // that doesn't cover returns above and leaves the lobby visible all the time.
  screen->onClose = weakly(this, [this] { root_->setVisible(true); });
}

template <class T>
void MainScene::openGrowing(std::string_view name) {
  // Has to be asked before open(), after which a child of this name exists in either case. A
  // screen that is merely rebuilt, as after the shop, therefore doesn't grow again.
  const bool anew = !child(name);
  open<T>(this, name, true);
  if (anew) popIn(child<T>(name)->root());
}

// Does nothing if the screen isn't open, so GoToMedalLayer(true) and GoToQuestLayer(true) never
// open one.
void MainScene::refresh(std::string_view name) {
  if (auto* open = child<Screen>(name)) open->refresh();
}

void MainScene::GoToUpgradeLayer() { openGrowing<UpgradeLayer>("UpgradeLayer"); }
void MainScene::GoToShipLayer() { openGrowing<ShipLayer>("ShipLayer"); }
void MainScene::GoToPetLayer() { openGrowing<PetLayer>("PetLayer"); }
void MainScene::GoToTreasureLayer() { openGrowing<TreasureLayer>("TreasureLayer"); }
void MainScene::GoToStorySelectLayer() { open<StorySelectLayer>(this, "StorySelectLayer", false); }
void MainScene::GoToOptionLayer() { open<OptionLayer>(hub_, "OptionLayer", false); }
void MainScene::GoToMailLayer() { open<MailLayer>(hub_, "MailLayer", false); }

// Achievements and medals cover the lobby, too, but open without growing.
void MainScene::GoToAchievementsLayer() { open<AchievementsLayer>(this, "AchievementsLayer", true); }
void MainScene::GoToMedalLayer(bool again) {
  again ? refresh("MedalLayer") : open<MedalLayer>(this, "MedalLayer", true);
}

void MainScene::GoToQuestLayer(bool again) {
  again ? refresh("QuestLayer") : open<QuestLayer>(this, "QuestLayer", false);
}

// A screen under the shop still shows what she had before she bought something. It opens anew, which is meant
// to forget what she had chosen there, as refresh() wouldn't.
void MainScene::CheckShopExit() {
  // The dock is rebuilt in any case. Of the screens below, only the first one found is opened
  // anew, because each line returns.
  refreshAutoFish();
  if (child("PetLayer")) return GoToPetLayer();
  if (child("TreasureLayer")) return GoToTreasureLayer();
  if (child("ShipLayer")) return GoToShipLayer();
  if (child("UpgradeLayer")) return GoToUpgradeLayer();
  if (child("MedalLayer")) return GoToMedalLayer(false);
  if (child("StorySelectLayer")) return GoToStorySelectLayer();
}

// --- the dock

void MainScene::refreshAutoFish() {
  auto* view = root_->find<ScrollView>("ScrollView_Auto");
  // There is no dock yet on the first call, which comes from the constructor.
  if (dock_) dock_->removeFromParent();
  dock_ = view->content()->add(make<AutoPlayLayer>(this));
  // The inner area is never narrower than the canvas, even if the dock is; a wider dock makes the
  // view scroll.
  view->setInnerSize({std::max(kCanvas.width, dock_->width()), kCanvas.height});
}

// What can be caught here, each with its own counter, which is found by the fish's name.
void MainScene::initFish() {
  const SpawnMapData* sea = maps()->getMapData();
  // The order decides who gets a slot: special fish, then the first rare one, then the normal
  // ones. With two special, one rare and six normal fish, the seven slots end after the fourth
  // normal one.
  std::vector<std::string> fish = sea->specialFish();
  if (!sea->rare.empty()) fish.push_back(sea->rare.front());
  fish.insert(fish.end(), sea->normal.begin(), sea->normal.end());

  Node* panel = root_->find("Panel_Fish");
  for (int slot = 1; slot <= kFishSlots; ++slot) {
    auto* icon = panel->find<Sprite>(format("Icon_Fish_%d", slot));
    auto* count = panel->find<Text>(format("Text_FishCount_%d", slot));
    const bool used = slot <= static_cast<int>(fish.size());
    icon->setVisible(used);
    count->setVisible(used);
    if (!used) continue;
    UtilManager::changeSpriteTexture(icon, getFishIcon(fish[slot - 1]));
    // addFishCount() looks for this name. The label's numbered name is lost by it, so initFish()
    // can run only once on a layout.
    count->setName(fish[slot - 1]);
  }
}

void MainScene::moveFishUI(bool chatShown) {
  // Both parts shift by the same 45, which keeps their distance to each other.
  root_->find("Panel_Fish")->setX(chatShown ? 61.2f : 16.2f);
  root_->find("Bg_RemainFish")->setX(chatShown ? 64.5f : 19.5f);
}

void MainScene::addFishCount(const std::string& fish) {
  // The label itself holds the count: "7" is read, raised and written back as "8". A fish that got
  // no slot has no label and isn't counted here.
  if (auto* count = root_->find("Panel_Fish")->child<Text>(fish))
    count->setText(std::to_string(UtilManager::StringToInt(count->text()) + 1));
}

void MainScene::drawAutoFishTimer() {
  const int64_t have = player()->getAutoFishCount(), most = stats()->getNowAutoFishMax();
  // In seconds: the start of the current wait plus its length, which is when the next charge is
  // due.
  const int64_t next = player()->getAutoFishTimer() + stats()->getNowAutoFishDuration();
  Node* box = root_->find("Bg_RemainFish");
  // With 5 charges of at most 3, this shows "3/3" and the second text "+2". Exactly 3 give "MAX",
  // and fewer give the time until the next one.
  box->find<Text>("Text_FishCount")->setText(format("%d/%d", std::min(have, most), most));
  box->find<Text>("Text_FishCount_0")
      ->setText(have > most    ? format("+%d", have - most)
                : have == most ? "MAX"
                               : minutes(next - UtilManager::getServerNowTime()));
}

void MainScene::drawHeart(int64_t hearts, int64_t secondsToNext) {
  writeHearts(root_, hearts, secondsToNext);
  // The film button and the banner show countdowns, too, but have no timer of their own, so they
  // are redrawn along with the hearts.
  drawVideoButton();
  drawBanner();
}

void MainScene::drawVideoButton() {
  const int64_t since = player()->getADTimer();
  // A timer of 0 means no pause. With the timer at 1000 and the clock at 1300, 1000 + 600 - 1300
  // leaves 300 seconds, shown as "(05:00)".
  const int64_t pause = since == 0 ? 0 : since + kFilmPause - UtilManager::getServerNowTime();
  // A count above the limit still gives 0 and not a negative number.
  const int64_t left = std::max<int64_t>(kFilms - player()->getADCount(), 0);
  root_->find<Text>("Text_ADS")
      ->setText(pause > 0 ? "(" + minutes(pause) + ")" : format("%d/%d", left, kFilms));
  // Both must hold: the pause is over, and there are films left.
  root_->find<Widget>("Button_ADS")->setEnabled(pause <= 0 && left > 0);
}

// Announces the kraken, from a minute before it wakes.
void MainScene::drawBanner() {
  Node* banner = root_->find("Button_Banner");
  banner->setVisible(UtilManager::isCheckTimeOver(0, 15));
  // 3725 seconds are written as 01:02:05 below.
  const int64_t left = UtilManager::secondsToMidnight();
  banner->find<Text>("Text_BannerTime")
      ->setText(format("%s %02d:%02d:%02d", text("T_WB_RTime"), left / 3600, left % 3600 / 60, left % 60));
}

// --- red dots

void MainScene::flagMainSceneNoti(int badge, bool on) {
  for (const Badge& one : kBadges)
    if (one.number == badge) root_->find(one.button)->find("UI_Noti")->setVisible(on);
}

void MainScene::schCheckNoti() {
  // The counter climbs from 0 to 30 over thirty quick checks, and the next call asks the server
  // and starts again at 0. At one call every 10 seconds, that is once in 310 seconds.
  const bool withServer = quickChecks_ == kQuickChecks;
  quickChecks_ = withServer ? 0 : quickChecks_ + 1;
  NoticeManager::getInstance()->checkNotice(withServer);
}

}  // namespace game
