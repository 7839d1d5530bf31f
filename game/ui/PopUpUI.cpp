/*
 * Fills a message box from a layout and leads its answers into one close(). The popup functions
 * call build() first, which stores both choices and makes `popup_`, the node that the later steps
 * write to. Buttons, back key and timers then meet in runCancelSelector() or runConfirmSelector(),
 * and `closed_` lets only the first answer through. showOn() attaches the box and silences the
 * parent's keys until close() gives them back.
 */
#include "game/ui/PopUpUI.h"

#include "game/core/GameConfig.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr float kIconScale = 0.7f;
constexpr float kSmallestMessage = 18;

Piece pieceOf(std::string_view kind) {
  if (kind == "equip") return Piece::None;
  // Any other word gets the fish badge, too.
  return kind == "pet" ? Piece::Pet : kind == "treasure" ? Piece::Treasure : Piece::Fish;
}

}  // namespace

PopUpUI::PopUpUI() { setKeyboardEnabled(true); }

void PopUpUI::build(std::string_view layout, Choice cancel, Choice confirm) {
  cancel_ = std::move(cancel);
  confirm_ = std::move(confirm);
  popup_ = add(centredLayout(layout));
  setButtonEvent();
  popIn(popup_);
}

void PopUpUI::mustBeRead() {
  ignoreTouches(kSeen);
  // Ignoring touches doesn't hold the back key, so it has a wait of its own. The end and confirm
  // timers are not held up.
  backKeyWaits_ = true;
  once("read", kSeen, [this](float) { backKeyWaits_ = false; });
}

void PopUpUI::defaultPopup(Choice cancel, Choice confirm, std::string_view message, int kind,
                           bool keepLayoutFonts) {
  if (kind != Ok && kind != YesNo) {
    closed_ = true;
    setVisible(false);
    run(removeSelf());
    return;
  }
  build("Csb/PopupLayer.csb", std::move(cancel), std::move(confirm));
  popup_->find("Button_OK")->setVisible(kind == Ok);
  popup_->find("Button_YES")->setVisible(kind == YesNo);
  popup_->find("Button_NO")->setVisible(kind == YesNo);
  popup_->find<Text>("Text_Popup")->setText(text(kind == Ok ? "P_Confirm" : "P_Both"));
  auto* contents = popup_->find<Text>("Text_Contents");
  contents->setText(message);
  if (!keepLayoutFonts) contents->setFont(GameConfig::get_SYSTEMFONT());
  // Comes last, because it measures the message in its final font.
  fitHeight(contents, kSmallestMessage);
}

void PopUpUI::rewardPopup(Choice cancel, Choice confirm, int64_t count, std::string_view icon,
                          std::string_view info) {
  build("Csb/PopupLayer_Reward.csb", std::move(cancel), std::move(confirm));
  const bool large = icon == "Icon_Heart.png" || icon == "Darksoul.png";
  setReward(count, icon, info, large ? 1 : kIconScale);
}

void PopUpUI::rewardPopupPiece(Choice cancel, Choice confirm, int64_t count, std::string_view icon,
                               std::string_view info, std::string_view piece) {
  build("Csb/PopupLayer_Reward.csb", std::move(cancel), std::move(confirm));
  setReward(count, icon, info, kIconScale);
  markPiece(popup_->find("Icon_dia"), pieceOf(piece));
}

void PopUpUI::setReward(int64_t count, std::string_view icon, std::string_view info, float iconScale) {
  sounds()->playSoundEffect(Sound::Reward);
  popup_->find<Text>("Text_PopupInfo")->setText(info.empty() ? text("P_Reward_Info") : std::string(info));
  popup_->find<Text>("Text_RewardCount")->setText(std::to_string(count));
  auto* picture = popup_->find<Sprite>("Icon_dia");
  UtilManager::changeSpriteTexture(picture, icon);
  picture->setScale(iconScale);
}

void PopUpUI::showOn(Node* parent, int z) {
  parent->add(this, z, -1, "PopUpUI");
  // Only after add(), since it looks for the layer through parent(). A parent that is no Layer is
  // left as it is.
  setParentsKeyboardEnable(false);
}

void PopUpUI::setParentsKeyboardEnable(bool enable) {
  if (auto* layer = dynamic_cast<Layer*>(parent())) layer->setKeyboardEnabled(enable);
}

void PopUpUI::setButtonEvent() {
  const std::pair<const char*, bool> answers[] = {
      {"Button_OK", true}, {"Button_YES", true}, {"Button_NO", false}, {"Button_Close_Popup", false}};
  // The layouts differ in their buttons; one that is missing is passed over.
  for (const auto& [name, confirm] : answers)
    if (popup_->has(name))
      onPress(popup_->find<Widget>(name),
              weakly(this, [this, confirm](Widget* button) { choose(button, confirm); }));
}

void PopUpUI::choose(Widget* button, bool confirm) {
  if (confirm) button->setEnabled(false);
  // Ends the opening jump only. Timers run on the popup itself, not on `popup_`, and go on until
  // close().
  popup_->stopActions();
  run(call([this, confirm] { confirm ? runConfirmSelector() : runCancelSelector(); }));
}

void PopUpUI::onBackKey() {
  if (backKeyWaits_) return;
  runCancelSelector();
  // The popup may be gone by now, so nothing of it is used here.
  sounds()->playSoundEffect(Sound::Close);
}

void PopUpUI::setEndTimer(float seconds) {
  // If both timers are set, the earlier one answers and close() stops the other.
  run(sequence({delay(seconds), call([this] { runCancelSelector(); })}));
}

void PopUpUI::setConfirmTimer(float seconds) {
  run(sequence({delay(seconds), call([this] { runConfirmSelector(); })}));
}

// What was chosen may open the next popup, replace the scene or remove the layer below, so it comes last but
// for this popup's own end.
void PopUpUI::close(Choice& choice) {
  // Tests and marks in one step: a timer that fires after a tap finds the popup closed.
  if (std::exchange(closed_, true)) return;
  // The removal or the choice may drop the last other reference while this still runs.
  Ptr<PopUpUI> held(this);
  // Must come before removeSelf() below, or it would stop the removal as well.
  stopActions();
  setKeyboardEnabled(false);
  // Before the choice runs: a popup that it opens on the same parent takes the keys away again,
  // and giving them back later would undo that.
  setParentsKeyboardEnable(true);
  popup_->setVisible(false);
  run(removeSelf());
  // Moved out, so it can run once at most and doesn't depend on the member while it does. An empty
  // choice just closes.
  if (Choice chosen = std::exchange(choice, {})) chosen();
}

}  // namespace game
