// Whatever the server answers, the game stands, and what ends it is told.
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/ExitReason.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyAnswers : public InHub {
 protected:
  static DataManager* data() { return DataManager::getInstance(); }
  static void spoil(const std::string& request, const std::string& how, int times = 1) {
    server().control("fault", format(R"({"request": "%s", "times": %d, %s})", request, times, how));
  }
  static std::string answer(int code) { return format(R"("answer": {"code": %d})", code); }

  // The last message stands there and can be read; it ends the game.
  static void expectTheEnd(int code) {
    step(3);
    EXPECT_FALSE(Director::get().ended()) << "before it was read";
    EXPECT_EQ(words("Text_Contents"), exitReason(code)) << driver().why();
    tap("Button_OK");
    step(0.1);
    EXPECT_TRUE(Director::get().ended());
  }
};

// These ask the server while they are being built, and nothing is sent any more.
TEST_F(JourneyAnswers, AFingerThatWasFasterThanTheLastMessageDoesNoHarm) {
  for (const char* button : {"Button_Guild", "Button_Rank", "Button_Mail", "Button_Worldboss"}) {
    SCOPED_TRACE(button);
    enter(R"("player": {"level": 60, "mapinfo": {"Map5": {"map_clear": 200}}},
             "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 8})");
    const Node* place = driver().see(button);
    ASSERT_TRUE(place) << driver().why();
    const Vec2 finger = place->canvasBox().centre();
    driver().press(finger);
    spoil("SAVE_USER_DATA", answer(-777));
    data()->requestSaveUserData();
    ASSERT_TRUE(driver().until([] { return data()->RequestStopFlag; }));
    driver().release();
    expectTheEnd(-777);
  }
}

}  // namespace
}  // namespace game
