// Films for a reward: the offer, the search for one, the film, the reward.
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/SocketManager.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

constexpr double kLook = 0.1;         // seconds between two looks at what the phone says
constexpr int kSearchTicks = 32;      // looks, after which she reads that there is no film
constexpr double kLongestFilm = 300;  // seconds; a phone that never answers must not hold the game for ever
constexpr float kOfferSeconds = 10;   // on the map the boat sails on meanwhile
constexpr int kDia = 15;

}  // namespace

void MasterScene::showRewardVideoAd() {
  const bool onMap = current_ == HubScreenId::Map;
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup({}, bind(this, &MasterScene::showVideoAd), text(onMap ? "P_ShowAdMap" : "P_ShowAd"),
                      PopUpUI::YesNo, false);
  show(popup, onMap ? kOfferSeconds : 0, HubLayerZ::VideoOffer);
}

void MasterScene::showVideoAd() {
  phone()->checkUnityAdsAvailable();
  phone()->checkChartboostAvailable();
  showIndicator(255);
  videoTicks_ = 0;
  schedule("schShowVideoAd", kLook, [this](float) { schShowVideoAd(); });
}

void MasterScene::schShowVideoAd() {
  if (!phone()->UnityAdsAvailable && !phone()->ChartboostAvailable) {
    if (++videoTicks_ < kSearchTicks) return;
    unschedule("schShowVideoAd");
    hideIndicator();
    return showPopupConfirm("P_NoAds");
  }
  unschedule("schShowVideoAd");
  if (GameData::isOn(DB_CHAT)) SocketManager::getInstance()->closeSocket();
  player()->setADTimer(UtilManager::getServerNowTime());
  // A film counts as it starts, also one that is broken off: towards the lobby's five a day, also at sea,
  // where nothing limits them.
  player()->setADCount(player()->getADCount() + 1);
  once(kFilm, kLongestFilm, [this](float) { endVideo(false); });
  auto over = weakly(this, [this](bool seen) {
    if (isFilmShown()) endVideo(seen);
  });
  phone()->UnityAdsAvailable ? phone()->showUnityAds(over) : phone()->showChartboost(over);
}

void MasterScene::endVideo(bool seen) {
  unschedule(kFilm);
  hideIndicator();
  if (GameData::isOn(DB_CHAT)) SocketManager::getInstance()->initSocket();
  if (seen) rewardVideo();
}

void MasterScene::rewardVideo() {
  int64_t before = 0;
  if (mainScene()) {
    rewardPopup({}, {}, kDia, "Icon_Get_Dia.png", text("P_Reward_VideoAd"));
    before = data()->plusUserData(Purse::Dia, kDia, kSaveNow);
  } else {
    screen_->openBox();
  }
  achievements()->addAchieveCount("ViewAd", 1, kSaveNow);
  LogLine line;
  line.balances();
  if (before != 0) line.add("pre_dia", before);
  line.send("AdVideo");
}

}  // namespace game
