/*
 * Gives widgets their answer to a touch, finds them by path, and runs rows of tabs on top of both.
 * A row finds its buttons once, when it is built, and keeps them with their ids. From then on a
 * press leads to choose(), which relights the tabs that change and then tells the owner.
 */
#include "game/ui/Buttons.h"

#include <algorithm>

#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr double kPressSeconds = 0.05, kReleaseSeconds = 0.02;
constexpr int kPressing = 4711;  // tags its actions, so that whatever else the widget does goes on
constexpr std::string_view kOff = "_Off", kBadge = "UI_Noti";
constexpr float kBesideIcon = 8;

// The icon of a tab and its words stand side by side in the middle, however long the words are.
void gather(Button* tab) {
  Picture* icon = nullptr;
  std::vector<Text*> labels;
  // The badge is a picture too, so it is passed over by name. The first label is measured for all
  // of them.
  for (const Ptr<Node>& child : tab->children()) {
    if (auto* label = dynamic_cast<Text*>(child.get())) labels.push_back(label);
    if (!icon && child->name() != kBadge) icon = dynamic_cast<Picture*>(child.get());
  }
  if (!icon || labels.empty()) return;
  const TextStyle& style = labels.front()->style();
  const float words =
      std::min(Fonts::width(labels.front()->text(), style.font, style.size), style.area.width);
  // In a tab 200 wide with an icon of 40 and words of 92, 60 remain and left is 30. The icon's
  // centre goes to 50, the words run from 78 to 170, and a label anchored at 0.5 stands at 124.
  const float left = (tab->size().width - icon->size().width - kBesideIcon - words) / 2;
  icon->setX(left + icon->size().width / 2);
  for (Text* label : labels) label->setX(left + icon->size().width + kBesideIcon + words * label->anchor().x);
}

}  // namespace

void onPress(Widget* widget, std::function<void(Widget*)> act, Press press) {
  const bool shrinks = press.pressed != press.rest;
  widget->setTouchEnabled(true);
  widget->onTouch([act = std::move(act), press, shrinks](Widget* touched, TouchPhase phase) {
    if (phase == TouchPhase::Moved) return;
    if (phase == TouchPhase::Began) sounds()->playSoundEffect(press.sound);
    if (shrinks) {
      // A quick release would otherwise leave the shrinking and the growing to run at once.
      touched->stopAction(kPressing);
      touched->run((phase == TouchPhase::Began ? scaleTo(kPressSeconds, press.pressed)
                                               : sequence({delay(kReleaseSeconds), scaleTo(0, press.rest)}))
                       ->tagged(kPressing));
    }
    // Only a touch that ends here acts; another phase that closes it just restores the size.
    if (phase == TouchPhase::Ended) act(touched);
  });
}

// "a/b/c" looks for a under the root, b under a, and c as a widget under b. The parts before the
// last must exist, since the search goes on from them.
Widget* widgetAt(Node* root, std::string_view path) {
  size_t slash;
  while ((slash = path.find('/')) != std::string_view::npos) {
    root = root->find(path.substr(0, slash));
    path.remove_prefix(slash + 1);
  }
  return root->find<Widget>(path);
}

// The first tab is lit without calling onChosen, so the owner shows its content itself. Paths that
// lead to no button are left out.
Tabs::Tabs(Node* root, const std::vector<Tab>& tabs, int first, std::function<void(int)> onChosen)
    : onChosen_(std::move(onChosen)), current_(first) {
  for (const Tab& tab : tabs) {
    auto* button = dynamic_cast<Button*>(widgetAt(root, tab.path));
    if (!button) continue;
    if (!tab.text.empty())
      for (const Ptr<Node>& child : button->children())
        if (auto* label = dynamic_cast<Text*>(child.get())) label->setText(text(tab.text));
    // After the words are set, since their width decides the places.
    gather(button);
    onPress(
        button,
        [weak = Weak<Tabs>(this), id = tab.id](Widget*) {
          // The button may outlive the row. The held pointer also keeps the row alive if the owner
          // lets go of it during the call.
          if (Ptr<Tabs> held = weak.get()) held->choose(id);
        },
        kTabPress);
    // Must precede light(), which looks the tab up in this list.
    tabs_.push_back({button, tab.id});
    // All come lit out of the layout.
    if (tab.id != first) UtilManager::ButtonDisableToNormal(button);
    light(tab.id, tab.id == first);
  }
}

void Tabs::choose(int id) {
  if (id == current_ && !tellsAgain) return;
  for (const Shown& tab : tabs_) {
    // Going from 1 to 3, tab 2 is unlit before and after and is skipped. When the current one is
    // chosen again, all are skipped and only the owner hears of it.
    if ((tab.id == id) == (tab.id == current_)) continue;
    UtilManager::ButtonDisableToNormal(tab.button);
    light(tab.id, tab.id == id);
    if (Node* badge = tab.button->child(kBadge)) badge->setVisible(false);
  }
  // Set before the call, so that the owner's answer already finds the new tab current.
  current_ = id;
  if (onChosen_) onChosen_(id);
}

// Children come in pairs: "Icon_Off" shows while the tab is dark and "Icon" while it is lit. Those
// without an "_Off" partner stay as they are.
void Tabs::light(int id, bool lit) {
  for (const Shown& tab : tabs_) {
    if (tab.id != id) continue;
    for (const Ptr<Node>& child : tab.button->children()) {
      std::string_view name = child->name();
      if (!name.ends_with(kOff)) continue;
      child->setVisible(!lit);
      if (Node* pair = tab.button->child(name.substr(0, name.size() - kOff.size()))) pair->setVisible(lit);
    }
  }
}

}  // namespace game
