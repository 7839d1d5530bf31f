/*
 * Changes the pictures of buttons, sprites and views by frame name. A name without a frame leaves
 * the old picture in place, so callers need not check it first.
 */
#include "game/ui/Textures.h"

namespace game {

void UtilManager::ButtonDisableToNormal(Button* button) {
  // Both names are read before either is overwritten. A second call swaps them back, but the
  // pressed look then stays the normal one, as its own picture is lost.
  const std::string normal = button->picture(Button::State::Normal);
  const std::string disabled = button->picture(Button::State::Disabled);
  button->setPicture(Button::State::Normal, disabled);
  button->setPicture(Button::State::Pressed, disabled);
  button->setPicture(Button::State::Disabled, normal);
}

void UtilManager::changeButtonTexture(Button* button, std::string_view normal, std::string_view pressed,
                                      std::string_view disabled) {
  auto change = [&](Button::State state, std::string_view frame) {
    // An empty name leaves that state as it is, so one look can be changed alone.
    if (!frame.empty() && Sheets::frame(frame)) button->setPicture(state, frame);
  };
  change(Button::State::Normal, normal);
  change(Button::State::Pressed, pressed);
  change(Button::State::Disabled, disabled);
}

void UtilManager::changeSpriteTexture(Sprite* sprite, std::string_view frame) {
  if (FramePtr found = Sheets::frame(frame)) sprite->setFrame(found);
}

void UtilManager::changeImageViewTexture(Picture* view, std::string_view frame) {
  if (FramePtr found = Sheets::frame(frame)) view->setFrame(found);
}

}  // namespace game
