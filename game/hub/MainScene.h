#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Widget.h"
#include "game/hub/HubScreen.h"
#include "game/ui/Screen.h"

namespace game {

class AutoPlayLayer;
struct Permission;

// The lobby: the harbour where the crew fishes by itself, and the buttons that lead everywhere else. Its
// badges are decided by the NoticeManager.
class MainScene : public HubScreen {
 public:
  explicit MainScene(MasterScene* hub);
  ~MainScene() override;

  MasterScene* hub() const { return hub_; }

  // --- its screens; one that is open is built anew
  void GoToUpgradeLayer();
  void GoToShipLayer();
  void GoToPetLayer();
  void GoToTreasureLayer();
  // To refresh is to show the open one anew, if there is one.
  void GoToMedalLayer(bool refresh);
  void GoToQuestLayer(bool refresh);
  void GoToAchievementsLayer();
  void GoToStorySelectLayer();
  void GoToOptionLayer();
  void GoToMailLayer();
  void CheckShopExit() override;

  // --- the crew's dock, what it has caught, and its charges
  void refreshAutoFish();
  // What was caught makes room for the chat's button.
  void moveFishUI(bool chatShown);
  void addFishCount(const std::string& fish);
  void drawAutoFishTimer();
  void drawHeart(int64_t hearts, int64_t secondsToNext) override;

  // --- red dots, by the numbers of NoticeManager.h
  void flagMainSceneNoti(int badge, bool on);

  // --- dia for looking at offers; the phone asks for two permissions before
  void checkFreeDia();

 private:
  void setButtonEvent();
  void initFish();
  void drawVideoButton();
  void drawBanner();
  void schCheckNoti();
  void schCheckMove();

  template <class T, class Owner>
  void open(Owner* owner, std::string_view name, bool covers);
  template <class T>
  void openGrowing(std::string_view name);
  void refresh(std::string_view name);

  void ask(const Permission& permission);
  void explain(std::function<void()> allowed);
  void goToSettings();

  Ptr<Widget> root_;
  Ptr<AutoPlayLayer> dock_;
  int quickChecks_ = 0;
  bool arrived_ = false;  // the trip has ended, and its sound was played
};

}  // namespace game
