/*
 * Gives the early screens their popups and their ways out of the game. A timer started in the
 * constructor looks once a second whether storage is full, while exitWithPopup turns an error code
 * into a last message that ends in quitting or in the store.
 */
#include "game/hub/StartScreen.h"

#include "engine/Director.h"
#include "game/core/ExitReason.h"
#include "game/core/GameConfig.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"

namespace game {

namespace {

constexpr int kPopupZ = 103;
constexpr float kReadingSeconds = 3;
constexpr double kLookForRoom = 1;  // seconds

void quit() { Director::get().end(); }

void goToStore() {
  phone()->openURL(GameConfig::get_MARKET());
  quit();
}

}  // namespace

StartScreen::StartScreen(std::string_view layout) : Screen(layout) {
  schedule("schRoom", kLookForRoom, [this](float) { schRoom(); });
}

// While the phone has no room, no request leaves it, and the player reads why the game doesn't go on.
void StartScreen::schRoom() {
  // Without the check for an open popup, a full phone would get another one each second.
  if (GameData::isFull() && !has("PopUpUI")) popup(text("P_NoRoom"));
}

PopUpUI* StartScreen::popup(std::string_view message, PopUpUI::Kind kind, Choice cancel, Choice confirm) {
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup(std::move(cancel), std::move(confirm), message, kind);
  popup->showOn(this, kPopupZ);
  return popup;
}

void StartScreen::askToQuit(Choice stay) {
  popup(text("P_FinishGame"), PopUpUI::YesNo, std::move(stay), quit);
}

void StartScreen::exitWithPopup(int code) {
  phone()->igawPrepareEndPopup();
  const Choice leave = code == kUpdateNeeded ? goToStore : quit;
  // The same choice serves as cancel and confirm, so either answer leaves the game.
  PopUpUI* last = popup(exitReason(code), PopUpUI::Ok, leave, leave);
  last->mustBeRead();
  if (code != kUpdateNeeded) last->setConfirmTimer(kReadingSeconds);
}

}  // namespace game
