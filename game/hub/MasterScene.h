#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/GameData.h"
#include "game/core/SoundManager.h"
#include "game/data/Goods.h"
#include "game/hub/HubScreen.h"
#include "game/ui/Screen.h"

namespace game {

class ChatJsLayer;
class FishBowlScene;
class GameResult;
class GameStartLayer;
class IndicatorLayer;
class MainScene;
class MapScene;
class PopUpUI;
class ShopLayer;
class SummonBoxLayer;
enum class Purse;

// The sub-screens of the hub, as numbered in logs and by the map.
enum class HubScreenId { Main = 0, Map = 1, Land = 2, FishBowl = 3, Castle = 5 };

// Where each overlay lies above the sub-screen. While requests go unanswered, the busy overlay waits below
// the popups, so that they can be read and answered.
namespace HubLayerZ {
constexpr int Screen = 1, Buff = 2, Rooms = 3, Property = 4, Rank = 5, Chat = 6, Start = 7, Result = 8,
              Shop = 9, DailyPopups = 10, Effects = 11, NetworkWait = 12, Popup = 13, Story = 14, Busy = 15,
              VideoOffer = 103, Alarm = 104;
}

// Everything but a stage happens in the hub: it shows one sub-screen at a time, holds the bars above it, runs
// the clocks of hearts and saves, and opens popups and overlays for every screen inside it.
//
// MasterScene.cpp: its start, the bars and the way out. _screens: what it shows and opens. _popups: messages,
// waiting and errors. _clocks: what goes on by itself. _chat: the world chat's panel. _videos: films for
// rewards. _store: what was bought.
class MasterScene : public Layer, public RunningScene {
 public:
  static Ptr<Scene> createScene();
  MasterScene();
  ~MasterScene() override;
  // Builds what it shows. The services' tests have a hub without.
  void init();

  // --- the bars above what it shows, as the topmost screen wants them
  void arrangeBars() override;
  void drawHeartTimer();
  // The bonuses that run now.
  void setBuff();

  // --- the world chat
  // Makes the hidden panel where it is missing.
  void startChatLayer();
  void attachChattingLayer(bool show);
  void detachChattingLayer();
  // Follows the switch in the settings.
  void toggleChatting();
  void showChatButton();

  // --- sub-screens; rebuild makes the one that shows anew
  void GoToMainScene(bool rebuild);
  void GoToMapScene(bool rebuild);
  void GoToLandScene();
  void GoToBowlScene();
  void GoToCastleScene(bool rebuild);
  void GoToTutoMap();
  HubScreenId currentScreen() const { return current_; }
  // Null unless it is the one that shows.
  MainScene* mainScene() const;
  MapScene* mapScene() const;
  FishBowlScene* bowlScene() const;

  // --- overlays
  void GoToShopLayer(int tab);
  void GoToBuyDia() { GoToShopLayer(kTabDia); }
  void GoToBuyGold() { GoToShopLayer(kTabGold); }
  void GoToBuyTStone() { GoToShopLayer(kTabPackage); }
  void GoToBuyGacha() { GoToShopLayer(kTabGacha); }
  void GoToBuyConsume() { GoToShopLayer(kTabConsume); }
  void GoToBuyHeart() { GoToShopLayer(kTabHeart); }
  void CheckShopExit();
  void showGameStartLayer(bool zoom);
  void showGameResult();
  void refreshSweepButton();
  void showRankLayer();
  void showOtherGameLayer();
  void GoToGuildLayer(int tab);
  void GoToDailyRewardLayer();
  // The two offers, each once a day.
  void showEventLayer();
  void ShowVipPopup();
  void GoToWorldBoss(bool close);
  void showLandClear(float seconds);
  void showSummonBox(const SummonBox& boxes);
  void resumeSummonBox();
  void showShipEffect(const std::string& ship);
  void showPetEffect(const std::string& pet, int level, bool isNew);
  void showTreasureEffect(const std::string& treasure, int level, bool isNew);
  void showPieceSelect(const std::string& kind, int count, const std::string& grade,
                       const std::string& mailId);
  void showNickNameChanger(const std::string& mailId);
  void showCharacterEffect(const std::string& mailId);
  // Null unless it is open.
  GameStartLayer* gameStartLayer() const { return start_.get(); }

  // --- the tutorial: the next lesson on its own screen, and one shown again
  void checkTutorial();
  void GoToTutorial(const std::string& name);

  // --- stories: one at a time, the others wait in the hub's memory
  void GoToStory(const std::string& name, bool forceView);
  void checkStory();

  // --- popups; kind 0 has OK, 1 YES and NO. Cancel also runs for the cross, the back key and the auto-close.
  using Choice = std::function<void()>;
  void defaultPopup(Choice cancel, Choice confirm, const std::string& text, int kind, float autoClose = 0,
                    bool keepFont = true);
  void rewardPopup(Choice cancel, Choice confirm, int64_t count, const std::string& icon,
                   const std::string& info = {}, float autoClose = 0);
  void rewardPopupPiece(Choice cancel, Choice confirm, int64_t count, const std::string& icon,
                        const std::string& info, const std::string& piece, float autoClose = 0);
  // The text of a key, or a finished text.
  void showPopupConfirm(std::string_view key);
  // Tells what is missing, and leads to where it is sold.
  void needMorePopup(std::string_view resource);

  // --- the way to a purchase, for every purse of the wallet. Who can't pay reads what is missing.
  bool canPay(Purse purse, int64_t amount);
  // Tests, asks, and tests again; `buy` then charges, grants, saves and logs in the order that it needs.
  void askToBuy(Purse purse, int64_t amount, const std::string& question, Choice buy);
  // The same with the question of that purse, such as "Buy it for 500 gold?".
  void askToBuy(Purse purse, int64_t amount, Choice buy);

  void removePopup();
  void warningPopup() override;
  void gameExitWithPopup(int code) override;

  // --- waiting and leaving
  void showIndicator(int opacity) override;
  void hideIndicator() override;
  bool isEnableBackKeyFunc() const override;
  void enterBackground() override;
  void enterForeground() override;
  void onBackKey() override;
  void finishGame();
  void reStartGame(bool wipe);

  // --- what the services announce
  void hear(News news) override;
  void bought(const std::string& product) override;
  void offerChoice(const std::string& product, const std::string& mailId) override;
  bool openBoxes(const SummonBox& boxes) override;
  void processInappFinish(const std::string& product) override;
  void deliveryChanged(const std::string& product) override;

  // --- the phone's store
  // From now on it delivers what was paid. Nothing may come during the lessons: the last one calls this.
  void awaitDeliveries();
  // Sends who likes the game to its page there.
  void checkRating();

  // --- films for a reward: dia in the lobby, a chest on the map
  void showRewardVideoAd();
  bool isFilmShown() const { return isScheduled(kFilm); }

 private:
  // --- the bars
  void setButtonEvent();
  void writeCounters();
  void showItemCount(int material);
  void touchBuff(int slot, TouchPhase phase);

  // --- what it shows
  template <class T>
  void showScreen(HubScreenId id, bool rebuild);
  void playMusic(Music music);
  template <class T>
  T* open(Ptr<T> screen, int z, std::string_view name);
  bool isFirstToday(GAMEDATA mark);
  // Wherever it is open; null when it isn't.
  Screen* openScreen(std::string_view name);

  // --- what goes on by itself
  void startClocks();
  void schHeart();
  void schAcheiveManager();
  void schPlayTimeAndSpot();
  void checkResetDays();

  // --- popups and waiting
  PopUpUI* show(Ptr<PopUpUI> popup, float autoClose = 0, int z = HubLayerZ::Popup);
  void updateBusy();
  void schCheckConnect();

  void showVideoAd();
  void schShowVideoAd();
  void endVideo(bool seen);
  void rewardVideo();

  static constexpr const char* kFilm = "film";  // the timer that ends the wait for it

  HubScreenId current_ = HubScreenId::Main;
  Weak<HubScreen> screen_;
  Weak<ChatJsLayer> chat_;
  Weak<ShopLayer> shop_;
  Weak<GameStartLayer> start_;
  Weak<GameResult> result_;
  Weak<SummonBoxLayer> summonBox_;
  Weak<Screen> worldBoss_, daily_, guild_, story_;
  std::string storyName_;
  Weak<PopUpUI> networkPopup_, exitPopup_;

  Ptr<Widget> property_, buff_;
  std::vector<int64_t> shownCounts_;  // what the counters say
  Bars bars_;
  int topBubble_ = 0;

  IndicatorLayer* busy_ = nullptr;
  int busyOpacity_ = -1;  // as a screen has asked for; -1: none has
  int videoTicks_ = 0;
};

}  // namespace game
