#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "engine/Json.h"
#include "engine/Ref.h"

namespace phone {

// Plays the part of the phone around the game: answers sign-in, video, permission and other requests as a
// phone would, on the game's clock. What a phone would keep for its player (notifications, scores, purchases)
// is written as readable lines into phone.log in the game's writable folder.
class JavaSide : public engine::Ref {
 public:
  struct Message {
    std::string name;
    engine::Json params;
  };

  JavaSide();
  ~JavaSide() override;

  // --- how this phone is
  std::string version = "1.0.0";
  // The account that a sign-in with a provider gives. This machine has none, so it fails unless one is set.
  std::string account;
  bool videos = true, permissions = true;
  // Whether a sign-in with a provider is ever answered.
  bool answersSignIn = true;

  // What the game sent last, newest at the end.
  const std::deque<Message>& messages() const { return messages_; }
  int count(std::string_view name) const;
  // Addresses it wanted opened. The launcher has them opened by the desktop, too.
  const std::deque<std::string>& opened() const { return opened_; }
  std::function<bool(const std::string& address)> opener;
  std::function<void(const std::string& text)> clipboard;
  // The player has asked for something that only a real phone shows, or for a page that nothing here opens.
  std::function<void()> refused;

 private:
  void receive(const std::string& json);
  bool open(const std::string& address);
  void refuse() const;
  void note(const Message& message) const;
  std::string deviceId() const;

  std::deque<Message> messages_;
  std::deque<std::string> opened_;
};

// Opens a page or a mail with the desktop's own program, without a shell.
bool openOnDesktop(const std::string& address);
// Whether that program has given up since the last look: it may take a second to find no browser.
bool desktopHasFailed();

}  // namespace phone
