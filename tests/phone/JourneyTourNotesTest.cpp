/*
 * Plays one purchase in the hub and checks the notes written about it. buyHair() does the whole
 * tour from fresh seeds and returns the text of the notes, so it can be run twice and compared.
 * Whatever a step writes must therefore depend on nothing but the seeds and the steady journey.
 */
#include "phone/TourNotes.h"

#include <gtest/gtest.h>

#include "engine/Files.h"
#include "engine/Random.h"
#include "game/player/UserData.h"
#include "phone/Journey.h"

namespace phone {
namespace {

std::string buyHair() {
  engine::Random::seed(1);
  engine::Random::seedPlain(1);
  Journey journey({.steady = true});
  const std::string path = journey.driver.scratch() + "/notes.txt";
  TourNotes notes(path, journey);
  journey.enterHub(R"("player": {"level": 24, "dia": 1250, "gold": 84300})");
  // Index 1 is the second hair, Hair_2 on the screen. At this price 84,300 gold become 83,800.
  game::UserData::getInstance()->dataEquip.lists[game::kEquipHair][1].money = 500;
  notes.begin();
  notes.write("lobby");
  for (const char* name : {"Button_Upgrade", "Panel_Hair_2/Button_Buy_1_gold", "Button_YES"}) {
    EXPECT_TRUE(journey.driver.until([&] { return journey.driver.tap(name); })) << journey.driver.why();
    journey.driver.step(1);
  }
  notes.write("bought");
  return engine::Files::read(path).value_or("");
}

TEST(JourneyTourNotes, TellWhatAStepHasChangedAndAlwaysTheSame) {
  const std::string notes = buyHair();
  // The search starts at this heading, so the same line under an earlier one doesn't count.
  const size_t bought = notes.find("\nbought\n");
  ASSERT_NE(bought, notes.npos);
  for (const char* line :
       {"  sound   EffectSound_Buy\n", "  music   BGM_MainMenu\n", "  asked   SAVE_USER_DATA\n",
        "          player.gold -500\n", "          equip Hair_2\n", "  has     gold -500\n",
        "  open    MasterScene, MainScene, UpgradeLayer\n", "  text    83,800  (Text_CurrentGold)\n"})
    EXPECT_NE(notes.find(line, bought), notes.npos) << line << notes;
  EXPECT_EQ(buyHair(), notes);
}

}  // namespace
}  // namespace phone
