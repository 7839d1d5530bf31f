// Messages, waiting, and what ends the game.
#include <algorithm>

#include "engine/Format.h"
#include "game/core/Device.h"
#include "game/core/ExitReason.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/sync/DataManager.h"
#include "game/ui/IndicatorLayer.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

constexpr int kNetworkShade = 64;
constexpr double kLookForNetwork = 0.1;                 // seconds
constexpr const char* kUnanswered = "schCheckConnect";  // runs as long as requests go unanswered

// What is missing, and where it is sold.
struct Shortage {
  // The name must be in lower case, since needMorePopup lowers what it is given before it
  // compares. Where `buy` stays null there is nothing to offer, and the message has only an OK.
  std::string_view resource, text;
  void (MasterScene::*buy)() = nullptr;
};
constexpr Shortage kShortages[] = {
    {"dia", "P_NoDia", &MasterScene::GoToBuyDia},
    {"gold", "P_NoGold", &MasterScene::GoToBuyGold},
    {"tstone", "P_NoTStone", &MasterScene::GoToBuyTStone},
    {"sweep", "P_NoSweep", &MasterScene::GoToBuyConsume},
    {"gmedal", "P_NoGMedal"},
    {"mileage", "P_NoMileage"},
    {"piece", "P_NoPiece"},
    {"heart", "P_NoHeart"},
    {"ship", "P_NoShip"},
    {"spirit", "P_NoSpirit"},
    {"dstone", "P_NoDstone"},
};

void goToStore() {
  phone()->openURL(GameConfig::get_MARKET());
  UtilManager::finishGame();
}

}  // namespace

// With autoClose at 0 or below no timer is set, and the popup stays until something closes it. The
// result is a plain pointer and keeps nothing alive.
PopUpUI* MasterScene::show(Ptr<PopUpUI> popup, float autoClose, int z) {
  popup->showOn(this, z);
  if (autoClose > 0) popup->setEndTimer(autoClose);
  return popup;
}

void MasterScene::defaultPopup(Choice cancel, Choice confirm, const std::string& text, int kind,
                               float autoClose, bool keepFont) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup(std::move(cancel), std::move(confirm), text, kind, keepFont);
  show(popup, autoClose);
}

void MasterScene::rewardPopup(Choice cancel, Choice confirm, int64_t count, const std::string& icon,
                              const std::string& info, float autoClose) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->rewardPopup(std::move(cancel), std::move(confirm), count, icon, info);
  show(popup, autoClose);
}

void MasterScene::rewardPopupPiece(Choice cancel, Choice confirm, int64_t count, const std::string& icon,
                                   const std::string& info, const std::string& piece, float autoClose) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->rewardPopupPiece(std::move(cancel), std::move(confirm), count, icon, info, piece);
  show(popup, autoClose);
}

void MasterScene::showPopupConfirm(std::string_view key) { defaultPopup({}, {}, text(key), PopUpUI::Ok); }

// For example "Gold" becomes "gold", finds P_NoGold, and a yes leads to GoToBuyGold. "gmedal" is
// in the table without a place to buy it, so its message is only told.
void MasterScene::needMorePopup(std::string_view resource) {
  sounds()->playSoundEffect(Sound::Cannot);
  const std::string name = UtilManager::ToLower(resource);
  const auto* shortage = std::find_if(std::begin(kShortages), std::end(kShortages),
                                      [&](const Shortage& one) { return one.resource == name; });
  // A name that isn't in the table is taken as a text key itself, in the case it was given.
  if (shortage == std::end(kShortages)) return showPopupConfirm(resource);
  if (!shortage->buy) return showPopupConfirm(shortage->text);
  defaultPopup({}, bind(this, shortage->buy), text(shortage->text), PopUpUI::YesNo);
}

// Only compares and takes nothing. On false the player has already been told what is missing, so
// the caller just stops.
bool MasterScene::canPay(Purse purse, int64_t amount) {
  // A negative amount is refused here, as any balance would be enough for it.
  if (amount >= 0 && data()->getUserData(purse) >= amount) return true;
  needMorePopup(nameOf(purse));
  return false;
}

// The balance is checked before the question and again on yes, since it can change while the
// question is open. Asked for 100 with 120 in the purse, then answered with 80 left, `buy` doesn't
// run and the shortage is shown instead. Nothing is deducted here: that is left to `buy`.
void MasterScene::askToBuy(Purse purse, int64_t amount, const std::string& question, Choice buy) {
  if (!canPay(purse, amount)) return;
  defaultPopup(
      {},
      [this, purse, amount, buy = std::move(buy)] {
        if (canPay(purse, amount)) buy();
      },
      question, PopUpUI::YesNo);
}

// Builds the question from the purse and the amount. An amount below 1 never becomes a question
// but is answered like a shortage. A purse other than the three named here gets the DStone text.
void MasterScene::askToBuy(Purse purse, int64_t amount, Choice buy) {
  if (amount < 1) return needMorePopup(nameOf(purse));
  const char* question = purse == Purse::Gold     ? "T_Up_IsBuyGold"
                         : purse == Purse::Dia    ? "T_Up_IsBuyDia"
                         : purse == Purse::TStone ? "T_Up_IsBuyTStone"
                                                  : "T_Up_IsBuyDStone";
  askToBuy(purse, amount, format(text(question), amount), std::move(buy));
}

// Spares the message that says why the game ends: to close that is to end the game.
void MasterScene::removePopup() {
  auto* popup = child<PopUpUI>("PopUpUI");
  if (popup && popup != exitPopup_.get()) popup->setExit();
}

// --- while requests go unanswered, or can't leave

void MasterScene::warningPopup() {
  // One warning at a time, and none over the message that ends the game.
  if (networkPopup_ || exitPopup_) return;
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup({}, {}, data()->whyWaiting(), PopUpUI::Ok);
  networkPopup_ = show(popup, 0, HubLayerZ::Alarm);
  // Scheduled before updateBusy, which takes the running schedule itself as the sign of a network
  // wait.
  schedule(kUnanswered, kLookForNetwork, [this](float) { schCheckConnect(); });
  updateBusy();
}

// Looks every tenth of a second and stops itself once nothing waits. The unschedule has to come
// before updateBusy, or the shade would stay.
void MasterScene::schCheckConnect() {
  if (data()->isWaiting()) return;
  unschedule(kUnanswered);
  updateBusy();
  // The player may have closed the warning already; the wait ends all the same.
  if (Ptr<PopUpUI> popup = networkPopup_.get()) popup->setExit();
}

void MasterScene::showIndicator(int opacity) {
  // 0 is a valid opacity and still shows the layer; only a negative value means that nobody asked
  // for it.
  busyOpacity_ = opacity;
  updateBusy();
}

// Needn't give the back key to anybody: the topmost open screen has it.
void MasterScene::hideIndicator() {
  busyOpacity_ = -1;
  updateBusy();
}

// Works out the layer anew from two independent causes, of which the network wait wins. If a film
// has asked for 255 and requests then go unanswered, the shade is 64 at the NetworkWait depth;
// when the answers come, busyOpacity_ is still 255 and the film's layer is back.
void MasterScene::updateBusy() {
  if (!busy_) return;
  const bool networkWait = isScheduled(kUnanswered);
  busy_->setZ(networkWait ? HubLayerZ::NetworkWait : HubLayerZ::Busy);
  if (networkWait)
    busy_->showLayer(kNetworkShade);
  else if (busyOpacity_ >= 0)
    busy_->showLayer(busyOpacity_);
  else
    busy_->hideLayer();
}

// The back key is dead while the busy layer is visible and during the tutorial.
bool MasterScene::isEnableBackKeyFunc() const {
  return !(busy_ && busy_->visible()) && data()->getTutorial() == 0;
}

// --- the end

void MasterScene::gameExitWithPopup(int code) {
  // It is being read; to close it is to end the game.
  if (exitPopup_) return;
  // Closes whatever popup is open. exitPopup_ isn't set yet at this point, so nothing is spared.
  removePopup();
  // With code 0 the call ends here, having only closed the popup.
  if (code == 0) return;
  // Stopped before hideIndicator, since updateBusy would keep the network shade up as long as this
  // is scheduled.
  unschedule(kUnanswered);
  hideIndicator();

  phone()->igawPrepareEndPopup();
  // Both choices get the same function, so either answer ends the game; when an update is needed,
  // the store is opened first.
  const Choice leave = code == kUpdateNeeded ? Choice(goToStore) : bind(this, &MasterScene::finishGame);
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup(leave, leave, exitReason(code), PopUpUI::Ok);
  popup->mustBeRead();
  // From now on removePopup spares this popup, and warningPopup and a second call of
  // gameExitWithPopup return at once.
  exitPopup_ = show(popup, 0, HubLayerZ::Alarm);
}

}  // namespace game
