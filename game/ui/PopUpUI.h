#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// The one modal message box: a notice with OK, a question with YES and NO, or a reward.
//
//   auto popup = make<PopUpUI>();
//   popup->defaultPopup({}, bind(this, &LocaleLayer::restartGame), text("P_ChangeLocale"), PopUpUI::YesNo);
//   popup->showOn(this, z);
//
// It closes itself, gives the back key back to the layer below, and only then calls one of the two functions.
// Cancel is also what the cross, the back key and the end timer do: a notice that must not be passed over
// gives the same function twice.
class PopUpUI : public Layer {
 public:
  using Choice = std::function<void()>;
  enum Kind { Ok, YesNo };

  PopUpUI();

  // Without the layout's fonts, the message is in the system's; title and buttons look alike in all popups.
  void defaultPopup(Choice cancel, Choice confirm, std::string_view message, int kind,
                    bool keepLayoutFonts = true);
  // `icon` is a frame's name; without `info` it says that this is a reward.
  void rewardPopup(Choice cancel, Choice confirm, int64_t count, std::string_view icon,
                   std::string_view info = {});
  // With the badge of what the pieces make: "pet", "treasure", "fish", or "equip" for none.
  void rewardPopupPiece(Choice cancel, Choice confirm, int64_t count, std::string_view icon,
                        std::string_view info, std::string_view piece);

  // Adds it under the name "PopUpUI" and takes the back key from `parent`.
  void showOn(Node* parent, int z);
  void setParentsKeyboardEnable(bool enable);

  // For a message that says why the game ends: a finger or a back key that was faster than the eye doesn't
  // close it.
  void mustBeRead();
  // Answers by itself after that time, unless the player is faster.
  void setEndTimer(float seconds);
  void setConfirmTimer(float seconds);
  void runCancelSelector() { close(cancel_); }
  void runConfirmSelector() { close(confirm_); }
  void setExit() { runCancelSelector(); }
  void onBackKey() override;

 private:
  void build(std::string_view layout, Choice cancel, Choice confirm);
  void setButtonEvent();
  void choose(Widget* button, bool confirm);
  void close(Choice& choice);
  void setReward(int64_t count, std::string_view icon, std::string_view info, float iconScale);

  Ptr<Widget> popup_;
  Choice cancel_, confirm_;
  bool closed_ = false, backKeyWaits_ = false;
};

}  // namespace game
