// The notifications: one switch for all, and one for each kind.
#include "game/core/NativeManager.h"
#include "game/hub/OptionLayer.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kPushZ = 2;
constexpr const char *kOn = "Option_Btn_On.png", *kOff = "Option_Btn_Off.png";

// Ties a button's name in the layout to the setting it shows and the planned notice it cancels. A
// handler gets the row's index, so button, key and notice have to stay together in one row.
struct Category {
  const char* button;
  GAMEDATA key;
  LocalPushId notice;
};
constexpr Category kCategories[] = {{"Button_3", DB_PUSH_HEART, kPushHearts},
                                    {"Button_4", DB_PUSH_BOWL, kPushBowl},
                                    {"Button_5", DB_PUSH_MOVE, kPushArrival},
                                    {"Button_6", DB_PUSH_AUTOFISH, kPushAutoFishing}};

// Passes the picture of the present state twice and its opposite last: with `on` true that is kOn,
// kOn, kOff.
void show(Node* panel, const char* name, bool on) {
  const char *shown = on ? kOn : kOff, *other = on ? kOff : kOn;
  UtilManager::changeButtonTexture(panel->find<Button>(name), shown, shown, other);
}

}  // namespace

void OptionLayer::showPushLayer() {
  push_ = add(centredLayout("Csb/PushLayer.csb"), kPushZ);
  buttons(this, push_,
          {{"Button_Ok", &OptionLayer::exitPushLayer}, {"Button_1", &OptionLayer::toggleAllPushes}});
  show(push_, "Button_1", GameData::isOn(DB_PUSH));
  for (int i = 0; i < static_cast<int>(std::size(kCategories)); ++i) {
    const Category& one = kCategories[i];
    // The index is copied into the handler, because the loop has ended long before a button is
    // pressed.
    onPress(push_->find<Widget>(one.button), weakly(this, [this, i](Widget*) { togglePush(i); }));
    show(push_, one.button, GameData::isOn(one.key));
  }
}

void OptionLayer::exitPushLayer() {
  if (push_) push_->removeFromParent();
  push_ = nullptr;
}

void OptionLayer::toggleAllPushes() {
  // The phone is told what is about to come.
  phone()->togglePush();
  // The new value is worked out before the save overwrites the old one. It then goes to the four
  // kinds as well, so single choices are lost: with hearts off and the rest on, switching off and
  // on again leaves all four on.
  const bool on = !GameData::isOn(DB_PUSH);
  GameData::SaveGameData(DB_PUSH, on);
  show(push_, "Button_1", on);
  for (const Category& one : kCategories) {
    GameData::SaveGameData(one.key, on);
    show(push_, one.button, on);
  }
  if (on) return;
  for (LocalPushId notice : {kPushHearts, kPushAutoFishing, kPushArrival, kPushBowl})
    phone()->cancelPush(notice);
}

// One that was planned is taken back either way: the next plan follows the new setting.
void OptionLayer::togglePush(int category) {
  const Category& one = kCategories[category];
  // A kind can't work under a main switch that is off, so pressing one switches the main one on
  // first. The other three kinds keep their settings.
  if (!GameData::isOn(DB_PUSH)) {
    GameData::SaveGameData(DB_PUSH, true);
    show(push_, "Button_1", true);
  }
  toggleButton(one.key, push_->find<Button>(one.button));
  phone()->cancelPush(one.notice);
}

}  // namespace game
