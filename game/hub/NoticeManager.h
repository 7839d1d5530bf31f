#pragma once

#include <string_view>

#include "game/core/Service.h"

namespace game {

class MainScene;

// Decides which buttons of the lobby carry a red dot. Every test looks at what the player has now, sets its
// dot and gives the answer.
class NoticeManager : public Service<NoticeManager> {
 public:
  MainScene* mainScene = nullptr;  // the lobby, while there is one

  // All of them; with the server also gifts and mail.
  void checkNotice(bool withServer);
  // Asks the server; the dot follows with its answer.
  void isNew_Mail();

 private:
  friend Service<NoticeManager>;
  NoticeManager() = default;
};

}  // namespace game
