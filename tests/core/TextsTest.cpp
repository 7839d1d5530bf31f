/*
 * Checks that a missing text shows its key and is recorded, while layouts may hold sample words
 * that aren't keys.
 */
#include "game/core/Texts.h"

#include "tests/core/GameFixture.h"

namespace game {
namespace {

using TextsTest = GameFixture;

TEST_F(TextsTest, AMissingOneShowsItsKeyAndIsCounted) {
  // Empties the record, so that misses from the setup don't count here.
  takeMisses();
  EXPECT_EQ(text("T_OK"), "OK");
  for (const char* missing : {"P_FinishGam", "levl"}) EXPECT_EQ(text(missing), missing);
  EXPECT_EQ(takeMisses(), (std::vector<std::string>{"text P_FinishGam", "text levl"}));
}

TEST_F(TextsTest, ALayoutsExamplesAreNotMissing) {
  takeMisses();
  EXPECT_EQ(layoutText("T_OK"), "OK");
  EXPECT_EQ(layoutText("FREE"), text("FREE"));
  for (const char* shown : {"P_FinishGam", "Salty Paws", "12/20"}) EXPECT_EQ(layoutText(shown), shown);
  // Of the three unknown words just the one shaped like a key is recorded.
  EXPECT_EQ(takeMisses(), std::vector<std::string>{"text P_FinishGam"});
}

}  // namespace
}  // namespace game
