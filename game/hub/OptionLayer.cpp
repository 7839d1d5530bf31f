/*
 * Fills the settings screen with the user and version lines, ties its buttons to their actions and
 * runs four on/off switches from one table. A press on a switch or its row goes to the same
 * handler, which lets toggleButton store the opposite value and swap the picture, and then calls
 * the table's follow-up, if there is one. That order matters, because the follow-up acts on the
 * value just stored.
 */
#include "game/hub/OptionLayer.h"

#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/hub/LocaleLayer.h"
#include "game/hub/MasterScene.h"
#include "game/hub/SupportMail.h"
#include "game/player/UserData.h"
#include "game/ui/Buttons.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kOverZ = 2;
constexpr Press kRow{1, 1, Sound::Click};

// Runs after toggleButton has stored DB_BGM, so isBGMOff tells the new state.
void playOrStopMusic(MasterScene*) {
  SoundManager* sound = sounds();
  sound->isBGMOff() ? sound->stopAllBgms() : sound->playBGM(Music::Lobby);
}

// The whole row can be touched.
struct Switch {
  const char *button, *row;
  GAMEDATA key;
  // Null where storing the value is enough, as for effects and vibration.
  void (*then)(MasterScene* hub) = nullptr;
};
constexpr Switch kSwitches[] = {
    {"Button_EffectSound", "Row_EffectSound", DB_EFFECT},
    {"Button_BGM", "Row_BGM", DB_BGM, playOrStopMusic},
    {"Button_Vibrate", "Row_Vibrate", DB_VIBRATE},
    {"Button_Chat", "Row_Chat", DB_CHAT, [](MasterScene* hub) { hub->toggleChatting(); }}};

void sendMail() { openSupportMail("[BRONTAVEL]Feedback", player()->getNickName()); }

}  // namespace

OptionLayer::OptionLayer(MasterScene* hub) : Screen("Csb/OptionLayer.csb"), hub_(hub) {
  root()->find<Text>("Text_CurrentGameID")->setText(phone()->getUserId());
  root()->find<Text>("Text_CurrentVerID")->setText(phone()->getVersionLine());
  initButton();
  initAccount();
}

void OptionLayer::initButton() {
  buttons(this, root(),
          {{"Button_Close", &OptionLayer::close},
           {"Button_Push", &OptionLayer::showPushLayer},
           {"Button_Locale", &OptionLayer::openLocales},
           {"Button_CS", sendMail},
           {"Button_Coupon", [] { phone()->showCoupon(); }},
           {"Button_CopyID", &OptionLayer::copyId},
           {"Button_MoreGames", [this] { hub_->showOtherGameLayer(); }}});
  for (const Switch& one : kSwitches) {
    auto* button = root()->find<Button>(one.button);
    // The layout shows every switch as on, so those that are stored as off have their picture
    // swapped once here.
    if (!GameData::isOn(one.key)) UtilManager::ButtonDisableToNormal(button);
    auto toggle = weakly(this, [this, one, button](Widget*) {
      toggleButton(one.key, button);
      if (one.then) one.then(hub_);
    });
    onPress(button, toggle);
    onPress(root()->find<Widget>(one.row), toggle, kRow);
  }
}

void OptionLayer::toggleButton(GAMEDATA key, Button* button) {
  const bool on = !GameData::isOn(key);
  GameData::SaveGameData(key, on);
  if (!on) sounds()->stopAllEffects();  // whatever the switch is for
  // Swaps the picture rather than setting it, so it must run exactly once for each change of the
  // value, or picture and setting drift apart.
  UtilManager::ButtonDisableToNormal(button);
}

// Opened on the settings, not on the hub, so it lies over this screen.
void OptionLayer::openLocales() { make<LocaleLayer>(hub_)->openOn(this, kOverZ, "LocaleLayer"); }

void OptionLayer::copyId() {
  hub_->showPopupConfirm("P_CopyId");
  phone()->copyToClipboard(phone()->getUserId());
}

}  // namespace game
