// What goes on by itself while the hub is there. Hearts and charges come by the server's clock, so that those
// of the time away are there at once.
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr double kHeartSeconds = 1, kSaveSeconds = 60;

}  // namespace

// schHeart and schPlayTimeAndSpot also run once at the end, because a scheduled call waits for its
// first interval. Without that, hearts due from the time away would show a second late and the
// first look at the spot hour would come a minute late. The achievements simply wait for their
// first minute.
void MasterScene::startClocks() {
  schedule("schHeart", kHeartSeconds, [this](float) { schHeart(); });
  schedule("schAcheiveManager", kSaveSeconds, [this](float) { schAcheiveManager(); });
  schedule("schPlayTimeAndSpot", kSaveSeconds, [this](float) { schPlayTimeAndSpot(); });
  schHeart();
  schPlayTimeAndSpot();
}

// The due hearts and charges are added before anything is drawn, so that the sweep buttons and
// timers show this second's numbers.
void MasterScene::schHeart() {
  data()->addDueHearts();
  data()->addDueCharges();
  refreshSweepButton();

  drawHeartTimer();
  if (MainScene* lobby = mainScene()) lobby->drawAutoFishTimer();
}

// Asks for a save only when there is something to save: achievements that are marked dirty, and
// user data only in the lobby and only while the ledger still owes the server something for the
// player.
void MasterScene::schAcheiveManager() {
  if (achievements()->pendingDirty()) achievements()->requestSaveAchieveDataSync();
  if (mainScene() && !ledger()->owed(Ledger::Player).empty()) data()->requestSaveUserData();
}

// Spots are left alone until the tutorial step is 0; the play time is asked for in either case.
void MasterScene::schPlayTimeAndSpot() {
  if (data()->getTutorial() == 0) maps()->checkSpotHour();
  data()->requestCheckGameTimeData(true);
}

Screen* MasterScene::openScreen(std::string_view name) {
  return has(name) ? dynamic_cast<Screen*>(find<Node>(name)) : nullptr;
}

// Screens are looked up by name, so news for one that isn't open does nothing.
void MasterScene::hear(News news) {
  auto refresh = [this](std::string_view name) {
    if (Screen* open = openScreen(name)) open->refresh();
  };
  switch (news) {
    case News::PlayTime:
      return setBuff();
    case News::GuildDay:
      if (Screen* guild = openScreen("GuildLayer")) {
        removePopup();  // which may be a question of the guild's
        guild->close();
      }
      return;
    case News::Quests:
      return refresh("QuestLayer");
    case News::Seas:
      // The hub leaves the sea only if the map is what it shows; any other screen stays.
      if (current_ == HubScreenId::Map) GoToMainScene(false);
      return;
    case News::Shop:
      return refresh("ShopLayer");
    case News::Day:
      // True means close: the boss layer goes before the daily rewards open. During the tutorial
      // GoToDailyRewardLayer returns without opening them.
      GoToWorldBoss(true);
      GoToDailyRewardLayer();
  }
}

void MasterScene::checkResetDays() {
  if (DailyRewardLayer::isMonthlyOpen()) GoToDailyRewardLayer();
  data()->finishResetDays();
}

}  // namespace game
