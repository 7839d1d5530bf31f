/*
 * Opens the list of other games from the options and checks what becomes of the server's answer to
 * GAMES: which entries are shown, which addresses are handed to the phone when an icon is tapped,
 * and that the list closes when the answer can't be read. The phone's side is watched through
 * java().opened().
 */
#include <gtest/gtest.h>

#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyOtherGames : public InHub {
 protected:
  static void open() {
    enter();
    tap("Button_Option");
    tap("Button_MoreGames");
  }
  // Waits up to 5 seconds, since the list has to come from the server first.
  static bool shows(const char* name) {
    return driver().until([&] { return driver().shows(name); }, 5);
  }
};

TEST_F(JourneyOtherGames, TheListComesFromOutside) {
  open();
  ASSERT_TRUE(shows("Panel_1/Text_1") && shows("Panel_2/Text_2"));  // in any order
  EXPECT_EQ(words("Panel_1/Text_1"), "Gull Post");
  tap("Panel_1/Icon_1");
  EXPECT_EQ(java().opened().back(), GameConfig::CHAT_SERVER + "page/GullPost")
      << "no browser trusts the secure address of this machine";
  driver().back();
  step(0.5);
  EXPECT_TRUE(driver().shows("Button_CopyID"));
}

TEST_F(JourneyOtherGames, NothingFromOutsideIsTrusted) {
  const std::string own = GameConfig::OTHER_GAMES, good = own + "MoaiMorning.png";
  const auto game = [](const std::string& img, const std::string& url) {
    return format(R"({"eng": "%s", "img": "%s", "url": "%s"})", url, img, url);
  };
  // The five entries fill Image_NewGame, then Icon_1 and Icon_2 of Panel_1, then those of Panel_2.
  // Each of the first four has one thing wrong: no real address, a picture that is none, a file
  // address, a picture from another host. Only the fifth may open.
  const std::string links = game(good, "Button_Close") + "," + game(own + "index.php", "https://text") + "," +
                            game(good, "file:///etc/passwd") + "," +
                            game("http://127.0.0.1/x.png", "https://x") + "," +
                            game(good, "market://details?id=five");
  server().control("fault", R"({"request": "GAMES", "answer": {"code": 3, "link": [)" + links + "]}}");
  open();
  ASSERT_TRUE(shows("Panel_2/Text_2"));
  EXPECT_FALSE(driver().shows("Panel_1/Icon_1")) << "no picture";
  EXPECT_FALSE(driver().shows("Panel_2/Icon_1")) << "not over a safe line";
  // Counted before the taps, so that anything they open shows as a difference.
  const size_t before = java().opened().size();
  for (const char* unsafe : {"Image_NewGame", "Panel_1/Icon_2"}) driver().tap(unsafe);
  step(0.5);
  EXPECT_EQ(java().opened().size(), before);
  tap("Panel_2/Icon_2");
  EXPECT_EQ(java().opened().back(), "market://details?id=five");
}

TEST_F(JourneyOtherGames, WithoutAnAnswerItCloses) {
  server().control("fault", R"({"request": "GAMES", "how": "garbage"})");
  open();
  // This button lies on the options below and can be tapped only when the list no longer covers
  // it.
  EXPECT_TRUE(driver().until([] { return driver().tap("Button_CopyID"); }));
  EXPECT_FALSE(hub()->has("OtherGameLayer"));
}

}  // namespace
}  // namespace game
