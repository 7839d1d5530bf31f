/*
 * Holds the helpers that touch widgets and the device: typed-out labels, exchanged pictures,
 * downloaded pictures and the end of the game. Typing keeps its state in a timer on the label
 * itself, under one name, so that a new text or resetTypeMessage can find and drop it. Picture
 * changes look the frame up first and leave the widget alone when there is none.
 */
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"

namespace game {

namespace {

constexpr const char* kTyping = "typeMessage";

void setLetters(Label* label, int opacity) {
  for (int i = 0; i < label->letters(); ++i) label->setLetterOpacity(i, opacity);
}

// Names of files that the server chose stay in their folder.
std::string plainName(std::string_view name) {
  std::string plain(name);
  // Keeps ASCII letters, digits, "_" and "-", so "../a b.png" becomes "abpng". The unsigned char
  // matters, since isalnum is undefined for negative values.
  std::erase_if(plain,
                [](unsigned char c) { return !(c < 128 && (std::isalnum(c) || c == '_' || c == '-')); });
  return plain;
}

}  // namespace

void UtilManager::typeMessage(Label* label, std::string_view text, float interval, Color color,
                              std::function<void()> onFinish) {
  // Drops the earlier typing before the text changes; its timer would go on with a count that
  // belongs to the old text. Its onFinish is never called.
  label->unschedule(kTyping);
  label->setText(text);
  setLetters(label, 0);
  label->setVisible(true);
  // Asked of the label after setText, because the bytes of a UTF-8 text are not its letters.
  const int count = label->letters();
  // Without letters no timer would reach the end, so onFinish is called here, before typeMessage
  // returns.
  if (count == 0) {
    if (onFinish) onFinish();
    return;
  }
  label->schedule(kTyping, interval,
                  [label, color, count, next = 0, onFinish = std::move(onFinish)](float) mutable {
                    label->setLetterOpacity(next, 255);
                    label->setLetterColor(next, color);
                    if (++next < count) return;
                    // Moved out first, since unschedule may destroy this lambda along with what it
                    // captured. The call comes after unschedule, so that a callback that types on
                    // the same label again doesn't lose its new timer.
                    auto finished = std::move(onFinish);
                    label->unschedule(kTyping);
                    if (finished) finished();
                  });
}

void UtilManager::resetTypeMessage(Label* label) {
  setLetters(label, 255);
  label->setVisible(true);
  label->unschedule(kTyping);
}

void UtilManager::ButtonDisableToNormal(Button* button) {
  // Both names are read before anything is set, as the first setPicture overwrites Normal. Looks
  // N, P, D become D, D, N, and a second call gives N, N, D: the pressed look isn't restored.
  const std::string normal = button->picture(Button::State::Normal);
  const std::string disabled = button->picture(Button::State::Disabled);
  button->setPicture(Button::State::Normal, disabled);
  button->setPicture(Button::State::Pressed, disabled);
  button->setPicture(Button::State::Disabled, normal);
}

void UtilManager::changeButtonTexture(Button* button, std::string_view normal, std::string_view pressed,
                                      std::string_view disabled) {
  auto change = [&](Button::State state, std::string_view frame) {
    // Each state is judged alone, so an empty name leaves just that picture as it is.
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

bool UtilManager::fileExist(std::string_view file) { return Files::exists(file); }

void UtilManager::UrlFilePath(std::string_view url, std::string_view name, Ref* target,
                              std::function<void(const std::string& path)> done) {
  std::string plain = plainName(name);
  // Nothing left of the name means no file to write, and `done` gets the empty path at once.
  if (plain.empty()) return done({});
  std::string path = Files::writable() + plain + ".png";
  // The download's own result is ignored: what counts is whether the file is there, so an earlier
  // picture still serves after a failure.
  Http::download(url, path, target,
                 [path, done = std::move(done)](bool) { done(fileExist(path) ? path : std::string()); });
}

void UtilManager::finishGame() {
  Director::get().end();
  log("=======================finishGame=====================");
  phone()->igawForceEndGame();
}

}  // namespace game
