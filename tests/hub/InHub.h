#pragma once

#include <string>

#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/core/UtilManager.h"
#include "tests/journeys/OnPhone.h"

namespace game {

// A girl called Mina in the hub.
class InHub : public OnPhone {
 protected:
  void SetUp() override {
    OnPhone::SetUp();
    phone().videos = phone().permissions = true;
  }

  static void enter(const std::string& sections = {}) {
    journey_->enterHub(sections);
    step(1);
    requests();
  }

  static int64_t now() { return UtilManager::getServerNowTime(); }
  static bool asks(std::string_view key) { return words("Text_Contents") == text(key); }
  static Json stored() {
    settle();
    return server().control("player?user_id=" + NativeManager::getInstance()->getUserId())["player"];
  }
};

}  // namespace game
