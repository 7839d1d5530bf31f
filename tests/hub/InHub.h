#pragma once

#include <string>

#include "engine/Director.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "tests/journeys/OnPhone.h"

namespace game {

// A girl called Mina in the hub.
class InHub : public OnPhone {
 protected:
  static void enter(const std::string& sections = {}) {
    journey_->enterHub(sections);
    step(1);
    requests();
  }

  // On a slow screen: the second touch comes before anything has appeared.
  static void tapTwice(std::string_view button) {
    step(0.3);
    const Node* shown = driver().see(button);
    ASSERT_TRUE(shown) << driver().why();
    const Vec2 point = shown->canvasBox().centre();
    for (int touch = 0; touch < 2; ++touch) {
      Director::get().touchBegan(0, point);
      Director::get().touchEnded(0, point);
    }
  }
  // Says yes to whatever is asked.
  static void answerAll() {
    do step(0.5);
    while (driver().tap("Button_YES") || driver().tap("PopUpUI/Button_OK"));
  }

  static int64_t now() { return UtilManager::getServerNowTime(); }
  static bool asks(std::string_view key) { return words("Text_Contents") == text(key); }
  static Json stored() {
    settle();
    return known()["player"];
  }
  static size_t mails() {
    settle();
    return known()["mail"].size();
  }
  // What the game has logged of that kind since the last look.
  static std::string log(std::string_view kind) {
    for (const Json& line : requests("LOG"))
      if (line.text("logType") == kind) return line.text("body");
    return "";
  }
};

}  // namespace game
