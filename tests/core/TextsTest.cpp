#include "game/core/Texts.h"

#include "tests/core/GameFixture.h"

namespace game {
namespace {

using TextsTest = GameFixture;

TEST_F(TextsTest, AMissingOneShowsItsKeyAndIsCounted) {
  takeMisses();
  EXPECT_EQ(text("T_OK"), "OK");
  for (const char* shown : {"P_FinishGam", "Salty Paws", "12/20"}) EXPECT_EQ(text(shown), shown);
  EXPECT_EQ(takeMisses(), std::vector<std::string>{"text P_FinishGam"});
}

}  // namespace
}  // namespace game
