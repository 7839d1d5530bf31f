#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Widget.h"
#include "game/core/SoundManager.h"

namespace game {

// How a button answers the finger. At rest it has the scale `rest`.
struct Press {
  float pressed = 0.9f;
  float rest = 1;
  Sound sound = Sound::Click;
};
// Tabs and cells: a softer click, and they don't shrink.
constexpr Press kTabPress{1, 1, Sound::SoftClick};

// Shrinks and clicks under the finger; on release it springs back and acts. What acts on every touch event
// takes Widget::onTouch instead.
void onPress(Widget* widget, std::function<void(Widget*)> act, Press press = {});

// A button whose one tap takes what can't be had back, without a question, hears no touch for so many seconds
// after it has come up: who was tapping there sees it first.
constexpr double kSeen = 1;

// "Panel_Result/Button_OK": the button below that panel. Never null.
Widget* widgetAt(Node* root, std::string_view path);

// What a button does: a member function, with the button or without, or any callable.
template <class T>
class ButtonAction {
 public:
  ButtonAction(void (T::*member)()) : act_([member](T* screen, Widget*) { (screen->*member)(); }) {}
  ButtonAction(void (T::*member)(Widget*))
      : act_([member](T* screen, Widget* button) { (screen->*member)(button); }) {}
  template <class F, class = std::enable_if_t<std::is_invocable_v<F&>>>
  ButtonAction(F function) : act_([function](T*, Widget*) mutable { function(); }) {}
  void operator()(T* screen, Widget* button) const { act_(screen, button); }

 private:
  std::function<void(T*, Widget*)> act_;
};

template <class T>
struct ButtonEntry {
  std::string_view path;
  ButtonAction<T> action;
};

// The buttons of a screen, as a table:
//
//   buttons(this, root(), {{"Panel_Result/Button_OK", &GameStartLayer::checkGameStart},
//                          {"Panel_Result/Button_Close", &GameStartLayer::close},
//                          {"Panel_Result/Button_Sweep", &GameStartLayer::showGameResult}});
template <class T>
void buttons(T* screen, Node* root, std::initializer_list<ButtonEntry<std::type_identity_t<T>>> table,
             Press press = {}) {
  for (const auto& entry : table)
    onPress(
        widgetAt(root, entry.path),
        [weak = Weak<T>(screen), act = entry.action](Widget* button) {
          if (Ptr<T> held = weak.get()) act(held, button);
        },
        press);
}

// A row of tabs of which one is lit. In the layout a tab's normal picture is the lit look and its disabled
// one the dim look; of its texts, "..._Off" belongs to the dim look. Touching a tab puts its badge "UI_Noti"
// out.
//
//   tabs_ = make<Tabs>(root(), std::vector<Tabs::Tab>{{"Tab_Pole", kEquipPole, "T_Up_PoleTab"}, ...},
//                      kEquipHair, bind(this, &UpgradeLayer::showTab));
class Tabs : public Ref {
 public:
  struct Tab {
    std::string path;
    int id = 0;
    std::string text;  // the key of its text; empty keeps the layout's
  };
  Tabs(Node* root, const std::vector<Tab>& tabs, int first, std::function<void(int id)> onChosen);

  int current() const { return current_; }
  // Lights another tab and tells `onChosen`; the one that is lit does nothing.
  void choose(int id);
  // The one that is lit tells it, too: for what changes while it is looked at.
  bool tellsAgain = false;

 private:
  struct Shown {
    Ptr<Button> button;
    int id;
  };
  void light(int id, bool lit);
  std::vector<Shown> tabs_;
  std::function<void(int)> onChosen_;
  int current_;
};

}  // namespace game
