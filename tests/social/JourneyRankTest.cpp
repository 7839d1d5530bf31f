/*
 * Fills the boards of the test server with 200 anglers, opens them with Button_Rank and checks
 * places, pages and the lit row of the player. Other tests lose, refuse or hold back GET_RANK, and
 * change who may see the further boards.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneyRank : public InHub {
 protected:
  // Two hundred others, all of them better than a few, and the player in between.
  static void fill(int board, int own) {
    // Scores fall by 1000 from 10,000,000 to 9,801,000, and levels by 2 from 300, held at 1 from
    // the 150th on.
    for (int i = 0; i < 200; ++i) {
      const std::string id = format("other-%d", i);
      server().control(
          "player", format(R"({"user_id": "%s", "player": {"nick_name": "Angler %d", "level": %d}})", id, i,
                           std::max(300 - 2 * i, 1)));
      score(id, board, 10'000'000 - i * 1000);
    }
    score(userId(), board, own);
  }
  static void score(const std::string& id, int board, int points) {
    server().control("rank", format(R"({"user_id": "%s", "type": %d, "score": %d})", id, board, points));
  }
  static bool shown(const char* row) {
    return driver().until([&] { return hub()->find(row)->visible(); });
  }
};

TEST_F(JourneyRank, TheBestHundredAndTheOwnPlace) {
  enter(R"("player": {"level": 199})");
  fill(1, 9'955'500);  // behind 45 others
  tap("Button_Rank");
  ASSERT_TRUE(driver().until([] { return driver().shows("Text_MyRank"); }));
  // 10,000,000 - 1000 * i is above 9,955,500 for i from 0 to 44: 45 are ahead, so she is 46th.
  EXPECT_EQ(words("Text_MyRank"), format(text("T_RK_MyRank"), "46", "319"));
  EXPECT_EQ(words("Panel_Rank_1/Text_Score"), "10,000,000");
  EXPECT_TRUE(driver().shows("Panel_Rank_1/Icon_Rank"));
  EXPECT_FALSE(driver().shows("Button_Before"));
  for (int page = 2; page <= 3; ++page) tap("Button_Next");
  // A page has 20 rows, so the third begins with place 41 and the 46th is in row 6.
  EXPECT_EQ(words("Panel_Rank_1/Text_Rank"), "41");
  EXPECT_TRUE(hub()->find("Panel_Rank_6")->find("Bg_RankList_Me")->visible());
  EXPECT_EQ(hub()->find("Panel_Rank_6")->find<Text>("Text_Name")->text(), "Mina");
  for (int page = 4; page <= 5; ++page) tap("Button_Next");
  EXPECT_FALSE(driver().shows("Button_Next"));
  // On page 5 the same row shows place 86, so the light from page 3 must have been put out.
  EXPECT_FALSE(hub()->find("Panel_Rank_6")->find("Bg_RankList_Me")->visible());

  // Another board begins on its first page, also when its answer is lost at first.
  serverAway("GET_RANK", 1, true);
  tap("Button_Tap_2");
  ASSERT_TRUE(driver().until([] { return words("Text_Content_me") == text("T_RK_Content_2"); }));
  EXPECT_EQ(words("Text_Page"), "1");
  // This board goes by level: 300 - 2 * i is above 199 for i from 0 to 50, which puts 51 ahead of
  // her. Place 52 is row 12 of page 3.
  EXPECT_EQ(words("Text_MyRank"), format(text("T_RK_MyRank"), "52", "319"));
  for (int page = 2; page <= 3; ++page) tap("Button_Next");
  EXPECT_TRUE(hub()->find("Panel_Rank_12")->find("Bg_RankList_Me")->visible());
  EXPECT_EQ(hub()->find("Panel_Rank_12")->find<Text>("Text_Score")->text(), "199");
  requests();
  tap("Button_Tap_2");
  EXPECT_TRUE(requests("GET_RANK").empty()) << "it is shown already";
}

TEST_F(JourneyRank, AnEmptyBoardAndOneThatDoesNotCome) {
  enter();
  // A refusal is shown like an empty board, with dashes and no further page.
  serverRefuses("GET_RANK", -555);
  tap("Button_Rank");
  ASSERT_TRUE(driver().until([] { return driver().shows("Text_MyRank"); }));
  EXPECT_EQ(words("Text_MyRank"), text("T_RK_Out"));
  EXPECT_EQ(words("Panel_Rank_1/Text_Name"), "-");
  EXPECT_FALSE(driver().shows("Button_Next"));
  serverAway("GET_RANK");
  tap("Button_Tap_3");
  EXPECT_TRUE(driver().until([] { return driver().shows("PopUpUI/Text_Contents"); }, 60))
      << "the player is told";
  // She needn't wait for it.
  tap("PopUpUI/Button_OK");
  // Changes the tab while the third board is still being asked for. Its answer may come late and
  // must not replace the second board.
  tap("Button_Tap_2");
  serverBack("GET_RANK");
  EXPECT_TRUE(driver().until([] { return words("Text_Content_me") == text("T_RK_Content_2"); }, 60));
  settle();
  EXPECT_EQ(words("Text_Content_me"), text("T_RK_Content_2")) << "the board whose tab is lit";
}

TEST_F(JourneyRank, TheOperatorSeesAllBoards) {
  enter();
  GameConfig::PRIVILEGED_ACCOUNTS = "somebody, " + userId();
  tap("Button_Rank");
  EXPECT_TRUE(driver().until([] { return hub()->has("Button_Tap_10"); }));
  // Her id is contained in this name but isn't equal to it, so the names must be compared whole.
  GameConfig::PRIVILEGED_ACCOUNTS = "x" + userId();
  tap("Button_Close");
  tap("Button_Rank");
  step(1);
  EXPECT_FALSE(hub()->has("Button_Tap_6"));
  // The setting is static and would otherwise reach the tests that follow.
  GameConfig::PRIVILEGED_ACCOUNTS.clear();
}

}  // namespace
}  // namespace game
