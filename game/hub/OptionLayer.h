#pragma once

#include <string_view>

#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// The settings. Its switches are values on this device; whoever plays a sound, shakes the phone or plans a
// notification looks at them each time.
//
// OptionLayer.cpp: switches and what the buttons open. _push: the panel of the notifications. _account: from
// a guest to an account and back.
class OptionLayer : public Screen {
 public:
  explicit OptionLayer(MasterScene* hub);
  void onExit() override;

 private:
  void initButton();
  // Stores the other state and shows it.
  static void toggleButton(GAMEDATA key, Button* button);
  void openLocales();
  void copyId();

  // --- notifications
  void showPushLayer();
  void exitPushLayer();
  void toggleAllPushes();
  void togglePush(int category);

  // --- the account
  void initAccount();
  void touchAccount(int provider);
  void signedIn(SignIn answer);
  void failSignIn(std::string_view reason);
  void stopWaiting();
  void whenAllIsTold(void (OptionLayer::*then)());
  void signOut();
  void changeId();

  MasterScene* hub_;
  Ptr<Widget> push_;
};

}  // namespace game
