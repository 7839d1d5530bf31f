// What was paid for or collected is on its way to the server, and the player goes on with another phone.
#include "engine/Format.h"
#include "game/shop/Products.h"
#include "game/sync/DataManager.h"
#include "phone/AppStore.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr const char* kAccount = "Gmina";

class JourneyGiven : public InHub {
 protected:
  void TearDown() override {
    away(0);
    journey_->takePhone("");
  }
  static void away(int times, bool handled = false) {
    server().control("fault", format(R"({"request": "SAVE_USER_DATA", "how": "silent", "handled": %s,
                                         "times": %d})",
                                     handled ? "true" : "false", times));
  }
  static void take(const char* phone) {
    journey_->takePhone(phone);
    GameData::SaveGameData(DB_SOCIAL_ID, kAccount);
  }

  static void pay() {
    hub()->GoToShopLayer(kTabDia);
    hub()->find<ListView>(format("ListView_Shop_%d", kTabDia))->jumpToItem("d_120");
    for (const char* name : {"d_120/Button_Buy", "Button_Yes", "Button_Pay"}) tap(name);
  }
  static void collect() {
    server().control("mail", format(R"({"user_id": "%s", "type": "dia", "count": 120})", kAccount));
    tap("Button_Mail");
    tap("Panel_Mail_1/Button_Get");
  }
};

TEST_F(JourneyGiven, ComesOnceThoughAnotherPhoneWentOn) {
  const std::pair<const char*, void (*)()> ways[] = {{"paid for", pay}, {"collected", collect}};
  for (const auto& [words, act] : ways) {
    for (const bool handled : {false, true}) {
      SCOPED_TRACE(format("%s, and %s lost", words, handled ? "the save's answer is" : "its save is"));
      OnPhone::SetUp();
      take("");
      enter(R"("player": {"level": 30, "dia": 700})");
      away(1000, handled);
      act();
      EXPECT_TRUE(driver().until([] { return player()->getDia() == 820; }, 5));
      step(1);
      journey_->kill();
      away(0);

      take("other");
      enter();
      data()->addUserData("dia", -50, true);
      pass(61);
      settle();
      for (int start = 0; start < 2; ++start) {
        take("");
        enter();
        EXPECT_TRUE(driver().until([] { return player()->getDia() == 770; }, 5)) << player()->getDia();
        step(1);
        settle();
        EXPECT_EQ(player()->getDia(), 770);
        EXPECT_EQ(stored().count("dia"), 770);
        EXPECT_TRUE(phone::AppStore::open().empty());
      }
    }
  }
}

}  // namespace
}  // namespace game
