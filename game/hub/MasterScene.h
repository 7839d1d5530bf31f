#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/Widget.h"
#include "game/core/Application.h"

namespace game {

class GameResult;
class GameStartLayer;
class IndicatorLayer;
class LandMapScene;
class MainScene;
class MapScene;

// The sub-screens of the hub, as numbered in logs and by the map.
enum class HubScreenId { Main = 0, Map = 1, Land = 2, FishBowl = 3, Castle = 5 };

// Where each overlay lies above the sub-screen.
namespace HubLayerZ {
constexpr int Screen = 1, Buff = 2, Rooms = 3, Property = 4, Rank = 5, Chat = 6, Start = 7, Result = 8,
              Shop = 9, DailyPopups = 10, Effects = 11, Popup = 12, Story = 14, Busy = 15, VideoOffer = 103;
}

// Everything but a stage happens in the hub: it shows one sub-screen at a time, holds the bars above it, runs
// the clocks of hearts and saves, and opens popups and overlays for every screen inside it.
class MasterScene : public Layer, public RunningScene {
 public:
  static Ptr<Scene> createScene();
  MasterScene();
  ~MasterScene() override;
  bool init();

  // --- the currency bar. Materials: 1 bless, 2 blueprints, 3 dark stones, 0 none
  void showProper(bool hideTStone);
  void hideProper();
  void showItemCount(int material);
  void drawHeartTimer();

  // --- the bar of running bonuses
  void setBuff();
  void showBuff() override;
  void hideBuff() override;
  bool isVisibleBuff() const;

  // --- sub-screens; rebuild makes the one that shows anew
  void GoToMainScene(bool rebuild);
  void GoToMapScene(bool rebuild);
  void GoToLandScene();
  void GoToBowlScene();
  void GoToCastleScene(bool rebuild);
  void GoToTutoMap();
  void toggleMainScene(bool visible, bool refreshAutoFish);
  HubScreenId currentScreen() const { return current_; }
  MainScene* mainScene() const { return main_; }
  MapScene* mapScene() const { return map_; }
  LandMapScene* landScene() const { return land_; }

  // --- overlays. A screen that the game doesn't have leaves everything as it is.
  void GoToShopLayer(int tab);
  void GoToBuyDia() { GoToShopLayer(4); }
  void GoToBuyGold() { GoToShopLayer(5); }
  void GoToBuyTStone() { GoToShopLayer(1); }
  void GoToBuyGacha() { GoToShopLayer(2); }
  void GoToBuyConsume() { GoToShopLayer(6); }
  void GoToBuyHeart() { GoToShopLayer(7); }
  void CheckShopExit();
  void showGameStartLayer(bool zoom);
  void showGameResult();
  void refreshSweepButton(bool startLayer, bool resultLayer);
  void showRankLayer();
  void showOtherGameLayer();
  void GoToGuildLayer(int tab);
  void GoToDailyRewardLayer();
  void showEventLayer();
  void ShowVipPopup();
  void GoToWorldBoss(bool close);
  void GoToOption();
  void showLandClear(float seconds);
  void showSummonBox(int kind, int count, bool again, bool spend);
  void resumeSummonBox();
  void showShipEffect(const std::string& ship);
  void showPetEffect(const std::string& pet, int level, bool isNew);
  void showTreasureEffect(const std::string& treasure, int level, bool isNew);
  void showPieceSelect(const std::string& kind, int count, const std::string& grade,
                       const std::string& mailId);
  void showNickNameChanger(const std::string& mailId);
  void showCharacterEffect(const std::string& mailId);
  GameStartLayer* gameStartLayer() const { return start_.get(); }
  GameResult* gameResult() const { return result_.get(); }

  // --- stories and the tutorial
  void GoToTutorial(const std::string& script);
  void ExitTutorial();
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
  void removePopup();
  void warningPopup() override;
  void gameExitWithPopup(int code) override;

  // --- waiting and leaving
  void showIndicator(int opacity) override;
  void hideIndicator(bool backKeyOn) override;
  bool isEnableBackKeyFunc() const override;
  void enterBackground() override;
  void enterForeground() override;
  void onBackKey() override;
  void finishGame();
  void reStartGame(bool wipe);

  // --- reward videos
  void showRewardVideoAd();

 private:
  void setButtonEvent();
  void checkResetDays();
  void checkTutorial();
  void schProperty();
  void schHeart();
  void schAcheiveManager();
  void schPlayTimeAndSpot();
  void schCheckConnect();
  void backKeyFunc();

  HubScreenId current_ = HubScreenId::Main;
  Ptr<Widget> property_, buff_;
  IndicatorLayer* busy_ = nullptr;
  MainScene* main_ = nullptr;
  MapScene* map_ = nullptr;
  LandMapScene* land_ = nullptr;
  Weak<GameStartLayer> start_;
  Weak<GameResult> result_;
};

}  // namespace game
