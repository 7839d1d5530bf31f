#pragma once

#include <string_view>

#include "game/ui/PopUpUI.h"
#include "game/ui/Screen.h"

namespace game {

// Base of the screens before the hub: the title, and the choice of a character. No running scene stands
// behind them yet, so they tell by themselves what is wrong, and the back key asks whether to quit.
class StartScreen : public Screen {
 public:
  void onBackKey() override { askToQuit(); }

 protected:
  using Choice = PopUpUI::Choice;
  explicit StartScreen(std::string_view layout);

  PopUpUI* popup(std::string_view message, PopUpUI::Kind kind = PopUpUI::Ok, Choice cancel = {},
                 Choice confirm = {});
  void askToQuit(Choice stay = {});
  // Says why the game can't go on and ends it, after a moment also by itself. An old version is led to the
  // store instead, and given all the time it takes.
  void exitWithPopup(int code);

 private:
  void schRoom();
};

}  // namespace game
