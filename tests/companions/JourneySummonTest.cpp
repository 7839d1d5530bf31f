/*
 * Checks the effects that celebrate a new pet, ship or treasure over the hub, and the summon box
 * that leads to them. The first test calls the show methods directly and watches their layer come
 * and go. Where a box must hold certain prizes, the test tries seeds on drawSummonBoxes, then
 * seeds again with the one that fits before it opens the box. That works only while the box draws
 * its prizes from the same random sequence.
 */
#include <gtest/gtest.h>

#include "engine/Random.h"
#include "game/shop/SummonBoxDraw.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

class JourneySummon : public InHub {};

TEST_F(JourneySummon, TheNameComesLastAndItClosesOnce) {
  struct Case {
    const char* what;
    std::function<void()> open;
    const char *name, *stars;
  };
  // The last field names the one star panel that may be visible. Ships and treasures leave it
  // empty, so for them all seven must be hidden.
  const Case cases[] = {
      {"new", [] { hub()->showPetEffect("Monkey", 3, true); }, "Deckhand Monkey joins you!", "Panel_Star_3"},
      {"grown", [] { hub()->showPetEffect("Tovel", 4, false); }, "Tovel grew stronger!", "Panel_Star_4"},
      {"awake", [] { hub()->showPetEffect("Slime", 7, false); }, "Slime grew stronger!", "Panel_Star_7"},
      {"ship", [] { hub()->showShipEffect("19"); }, "Dragon flagship launched!", ""},
      {"treasure", [] { hub()->showTreasureEffect("Legend_1", 1, true); }, "Crown of Brontavel found!", ""},
  };
  enter();
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    one.open();
    step(0.5);
    // Going back in the middle of the effect must not bring the name forward; it is readable once
    // the OK button is there.
    driver().back();
    EXPECT_FALSE(driver().shows("Text_Name"));
    EXPECT_TRUE(driver().until([] { return driver().shows("Button_ok"); }));
    EXPECT_EQ(words("Text_Name"), one.name);
    for (int level = 1; level <= 7; ++level) {
      const std::string panel = "Panel_Star_" + std::to_string(level);
      EXPECT_EQ(hub()->find(panel)->visible(), one.stars == panel) << panel;
    }
    tap("Button_ok");
    step(0.2);
    EXPECT_FALSE(hub()->has("SummonLayer"));
  }
  // Two at once, and nobody touches them.
  hub()->showShipEffect("20");
  // The second effect begins while the first still runs. Untouched, the layer is still there 9
  // later, then leaves by itself and uncovers the hub.
  step(1);
  hub()->showPetEffect("Tovel", 2, false);
  step(9);
  EXPECT_TRUE(hub()->has("SummonLayer"));
  EXPECT_TRUE(driver().until([] { return !hub()->has("SummonLayer"); }));
  EXPECT_TRUE(driver().shows("Button_Start"));
}

// Tovel stones are no Tovels.
TEST_F(JourneySummon, ANewTovelIsPresentedOnce) {
  enter(R"("pet": {"Slime": {"Lv": 1}, "Monkey": {"Lv": 1}, "LoveDragon": {"Lv": 1}})");
  // Counts whole prizes of a kind; a slot that gives only pieces is left out.
  const auto count = [](const std::vector<SummonSlot>& slots, BoxPrize::Kind kind) {
    return std::ranges::count_if(
        slots, [&](const SummonSlot& slot) { return slot.prize.kind == kind && !slot.prize.pieces; });
  };
  // The draw must hold one whole pet and at least two Tovel stones. If that pet is one of the
  // three already owned, Tovel stays at level 0 and the search goes on.
  for (int seed = 1; player()->dataTrePet.getPetPage("Tovel")->getLevel() == 0; ++seed) {
    Random::seed(seed);
    const std::vector<SummonSlot> slots = drawSummonBoxes(kBoxRare, 10);
    if (count(slots, BoxPrize::Pet) != 1 || count(slots, BoxPrize::TovelStone) < 2) continue;
    // The trial draw has used up random numbers, so the seed is set again to make the box repeat
    // it.
    Random::seed(seed);
    hub()->showSummonBox({.kind = kBoxRare, .count = 10});
  }
  int presented = 0;
  while (hub()->has("SummonBoxLayer")) {
    // Button_ok belongs to the presentation of a pet and Button_Ok to the box; they differ only in
    // case. Only successful taps on the first are counted, so the stones must not add any.
    if (driver().tap("Button_ok")) ++presented;
    driver().tap("Button_Ok");
    step(0.5);
  }
  EXPECT_EQ(presented, 1);
}

TEST_F(JourneySummon, ABoxThatNobodyTouchesCloses) {
  enter(R"("player": {"dia": 5000})");
  serverAway();
  hub()->showSummonBox({.kind = kBoxRare});
  // An untouched box is still open after 30 and has closed by 35.
  step(30);
  EXPECT_TRUE(hub()->has("SummonBoxLayer"));
  step(5);
  EXPECT_FALSE(hub()->has("SummonBoxLayer"));
  serverBack();
}

TEST_F(JourneySummon, TheBoxWaitsForItsNewPet) {
  enter(R"("player": {"dia": 5000})");
  const auto withPet = [](int seed) {
    Random::seed(seed);
    for (const SummonSlot& slot : drawSummonBoxes(kBoxRare, 1))
      if (slot.prize.kind == BoxPrize::Pet && !slot.prize.pieces) return true;
    return false;
  };
  // The bound ends the search if no seed brings a pet; the wait for Button_ok below would then
  // fail.
  int seed = 1;
  while (seed < 10000 && !withPet(seed)) ++seed;
  Random::seed(seed);
  hub()->showSummonBox({.kind = kBoxRare, .again = true});
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_ok"); }, 20));
  EXPECT_TRUE(words("Text_Name").ends_with(text("T_SM_PetEnd")));
  // The box keeps its own button hidden until the pet's effect has been closed.
  EXPECT_FALSE(hub()->find("SummonBoxLayer")->find("Button_Ok")->visible());
  tap("Button_ok");
  tap("Button_Ok");
  step(0.2);
  EXPECT_TRUE(driver().shows("Button_Start"));
}

}  // namespace
}  // namespace game
