// From a guest, whom the server knows by her phone, to an account that outlives it, and back.
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/hub/OptionLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr double kLongestSignIn = 120;  // seconds; somebody may be typing a password
constexpr double kLookForAnswers = 0.1;
constexpr int kLongestSaving = 100;  // looks
constexpr Press kSmall{0.72f, 0.75f, Sound::Click};

// `letter` begins the ids of its accounts.
struct Provider {
  const char *button, *label, *text;
  char letter;
  bool (NativeManager::*ask)(NativeManager::SignInOver over);
};
constexpr Provider kProviders[] = {
    {"Button_Login_FB", "Text_FB", "T_Sl_Facebook", 'F', &NativeManager::loginFacebook},
    {"Button_Login_GG", "Text_GG", "T_Sl_Google", 'G', &NativeManager::loginGoogle},
    {"Button_Login_Apple", "Text_Apple", "T_Sl_Apple", 'A', &NativeManager::loginApple},
};

// Whose account it is; null for a guest.
const Provider* signedInWith() {
  if (phone()->isGuestId()) return nullptr;
  const std::string id = GameData::LoadGameData(DB_SOCIAL_ID);
  for (const Provider& provider : kProviders)
    if (id.starts_with(provider.letter)) return &provider;
  return nullptr;
}

}  // namespace

void OptionLayer::initAccount() {
  const Provider* mine = signedInWith();
  for (int i = 0; i < static_cast<int>(std::size(kProviders)); ++i) {
    const Provider& provider = kProviders[i];
    auto* button = root()->find<Button>(provider.button);
    // "Sign out" is English in every language.
    button->find<Text>(provider.label)->setText(mine == &provider ? "Sign out" : text(provider.text));
    button->setEnabled(!mine || mine == &provider);
    onPress(button, weakly(this, [this, i](Widget*) { touchAccount(i); }), kSmall);
  }
}

void OptionLayer::touchAccount(int provider) {
  if (!phone()->isGuestId()) {
    data()->requestSaveUserData();  // a server that has lost her since says so
    return whenAllIsTold(&OptionLayer::signOut);
  }
  once("signIn", kLongestSignIn, [this](float) { failSignIn("P_LoginFail"); });
  showBusy();
  const auto ask = kProviders[provider].ask;
  if (!(phone()->*ask)(bind(this, &OptionLayer::signedIn))) failSignIn("P_AppleLogin");
}

void OptionLayer::signedIn(SignIn answer) {
  if (answer != SignIn::Done) return failSignIn("P_LoginFail");
  unschedule("signIn");
  whenAllIsTold(&OptionLayer::changeId);
}

void OptionLayer::failSignIn(std::string_view reason) {
  stopWaiting();
  hub_->showPopupConfirm(reason);
}

void OptionLayer::stopWaiting() {
  unschedule("signIn");
  unschedule("schSaves");
  phone()->giveUpLogin();
  hideBusy();
}

// Whatever takes the settings away ends the wait.
void OptionLayer::onExit() {
  if (isScheduled("signIn") || isScheduled("schSaves")) stopWaiting();
}

// Waits until the server has all that was earned here, so that it is there wherever she plays on. If the
// server doesn't answer, she is neither signed in nor out.
void OptionLayer::whenAllIsTold(void (OptionLayer::*then)()) {
  showBusy();
  schedule("schSaves", kLookForAnswers, [this, then, looks = 0](float) mutable {
    ledger()->sendOwed();
    if (!ledger()->isAllTold()) {
      if (++looks == kLongestSaving) failSignIn("P_NotSaved");
      return;
    }
    unschedule("schSaves");
    (this->*then)();
  });
}

void OptionLayer::signOut() {
  ledger()->forget();
  hub_->reStartGame(true);
}

// Without an answer the game asks again, also at the next start; the hub waits, so that the settings may go
// meanwhile.
void OptionLayer::changeId() {
  data()->noteNewId(phone()->Account);
  data()->RequestStopFlag = true;
  auto settled = [hub = hub_](bool changed) {
    if (changed) return hub->reStartGame(false);
    data()->RequestStopFlag = false;
    hub->showPopupConfirm("P_LoginFail");
  };
  auto closed = [](int code) {
    data()->RequestStopFlag = false;  // else nobody is told
    data()->ErrorPopup(code);
  };
  Request question = data()->requestNewId(settled, closed);
  question.over = [hub = hub_] { hub->hideIndicator(); };
  send(hub_, question);
}

}  // namespace game
