/*
 * Opening a box takes two steps: drawSummonBoxes picks the slots for a kind of box, and
 * grantSummonSlot gives one slot to the signed-in player and rewrites it in place to what was
 * really given. The tests judge the first step by its slots and its use of Random, the second by
 * the changed slot, the player's data and the newPets map handed from grant to grant.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/Random.h"
#include "game/player/UserData.h"
#include "game/shop/SummonBoxDraw.h"
#include "tests/sync/SignedIn.h"

namespace game {
namespace {

class SummonBoxTest : public SignedIn {};

TEST_F(SummonBoxTest, TenBoxesHaveABonusAndEveryKindItsOwnTable) {
  Random::seed(5);
  EXPECT_EQ(drawSummonBoxes(kBoxNormal, 1).size(), 1u);
  EXPECT_TRUE(drawSummonBoxes(7, 3).empty());
  for (int i = 0; i < 50; ++i) {
    std::vector<SummonSlot> rare = drawSummonBoxes(kBoxRare, 10);
    ASSERT_EQ(rare.size(), 11u);
    const BoxPrize& bonus = rare.back().prize;
    EXPECT_TRUE(bonus.kind == BoxPrize::Treasure && bonus.pieces && bonus.grade >= BoxPrize::Hero);
    for (const SummonSlot& slot : drawSummonBoxes(kBoxTovel, 10)) {
      EXPECT_EQ(slot.prize.kind, BoxPrize::TovelStone);
      EXPECT_TRUE(slot.count >= 5 && slot.count <= 20);
    }
  }
}

TEST_F(SummonBoxTest, AFixedAmountTakesNoDrawAndALegendMayTakeSeveral) {
  int legends = 0;
  for (uint32_t seed = 1; seed <= 60; ++seed) {
    // Notes the second number this seed yields. If the next draw after opening a box from the same
    // seed equals it, the box took exactly one number, so a fixed amount wasn't rolled for.
    Random::seed(seed);
    Random::draw();
    const uint32_t second = Random::draw();
    Random::seed(seed);
    SummonSlot slot = drawSummonBoxes(kBoxMileage, 1)[0];
    if (!slot.prize.pieces) {
      EXPECT_EQ(Random::draw(), second) << slot.prize.kind;
    }

    // 7 and 8 of the grade aren't in any box.
    Random::seed(seed);
    // Replays the roll expected of grantSummonSlot: draws of 8, 7, 3 end at 3 and raise legends by
    // two. The raised count is above zero, which keeps the loop going after a rejected number.
    int number;
    do number = Random::range(1, 8);
    while (number > 6 && ++legends);
    Random::seed(seed);
    slot = {piecesOf(BoxPrize::Treasure, BoxPrize::Legend), 1};
    std::map<std::string, int> newPets;
    grantSummonSlot(kBoxRare, slot, newPets);
    EXPECT_EQ(slot.text, "Treasure_Legend_" + std::to_string(number));
  }
  // Without a rejected roll among the 60 seeds, rolling again would go untested.
  EXPECT_GT(legends, 0);
}

TEST_F(SummonBoxTest, WhoCarriesAHundredSpeakersGetsGold) {
  UserData::getInstance()->dataPlayer.itemcount = {0, 0, 100, 0, 0};
  for (int i = 0; i < 500; ++i)
    for (const SummonSlot& slot : drawSummonBoxes(kBoxNormal, 1))
      EXPECT_NE(slot.prize.kind, BoxPrize::Speaker);
}

TEST_F(SummonBoxTest, EveryRewardIsGivenNamedAndHasAnIcon) {
  Random::seed(9);
  std::map<std::string, int> newPets;
  for (int kind = kBoxMap; kind <= kBoxGuild; ++kind)
    for (int i = 0; i < 10; ++i)
      for (SummonSlot& slot : drawSummonBoxes(kind, 10)) {
        // Kept before the grant, which may replace the prize, so that a failure names what was
        // drawn.
        const BoxPrize::Kind drawn = slot.prize.kind;
        grantSummonSlot(kind, slot, newPets);
        EXPECT_FALSE(slot.text.empty()) << drawn;
        EXPECT_FALSE(slot.icon.empty()) << drawn;
      }
}

// Among its special fish stand turns in which nothing comes.
TEST_F(SummonBoxTest, PiecesOfASeasFishAreOfOneThatSwimsThere) {
  data()->changeMap("Map3");
  std::map<std::string, int> newPets;
  for (int i = 0; i < 50; ++i) {
    SummonSlot slot{piecesOf(BoxPrize::LocalFish, BoxPrize::Hero), 1};
    grantSummonSlot(kBoxMap, slot, newPets);
    ASSERT_EQ(slot.prize.kind, BoxPrize::LocalFish) << slot.text;
  }
}

TEST_F(SummonBoxTest, WhatIsOwnedComesAsPieces) {
  std::map<std::string, int> newPets;
  for (ObjTrePet& pet : UserData::getInstance()->dataTrePet.pets) {
    pet.setLevel(0);
    pet.setCount(0);
  }
  std::map<std::string, int> first;
  // A name met for the first time must come as a whole pet, a repeat as 20 pieces.
  for (int i = 0; i < 40; ++i) {
    SummonSlot slot{{.kind = BoxPrize::Pet, .level = 2}, 1};
    grantSummonSlot(kBoxRare, slot, newPets);
    if (first.emplace(slot.text, 1).second) {
      EXPECT_FALSE(slot.prize.pieces);
    } else {
      EXPECT_TRUE(slot.prize.pieces);
      EXPECT_EQ(slot.count, 20);
    }
  }
  EXPECT_EQ(newPets.size(), 4u);

  std::vector<ObjTrePet>& treasures = player()->dataTrePet.treasures;
  for (ObjTrePet& treasure : treasures) treasure.setLevel(1);
  SummonSlot whole{{.kind = BoxPrize::Treasure, .grade = BoxPrize::Hero}, 1};
  grantSummonSlot(kBoxRare, whole, newPets);
  EXPECT_TRUE(whole.prize.pieces);
  EXPECT_EQ(whole.count, 15);
  // The first nine characters are Treasure_, so Treasure_Legend_3 would leave Legend_3 as the
  // page's name.
  EXPECT_EQ(player()->dataTrePet.getTreasurePage(whole.text.substr(9))->getCount(), 15);
  // With all treasures at level 10 the grant pays gold instead, and the slot's count is the sum.
  for (ObjTrePet& treasure : treasures) treasure.setLevel(10);
  const int64_t gold = player()->getGold();
  SummonSlot full{{.kind = BoxPrize::Treasure}, 1};
  grantSummonSlot(kBoxRare, full, newPets);
  EXPECT_GT(full.count, 0);
  EXPECT_EQ(player()->getGold(), gold + full.count);

  // Each piece of clothing once; then something else.
  std::set<std::string> clothes;
  // Ends at the first slot given as another kind. A repeated piece fails the assertion and leaves
  // the test, so the loop can't go round on the same clothes for ever.
  for (;;) {
    SummonSlot slot{{.kind = BoxPrize::Equipment}, 1};
    grantSummonSlot(kBoxRare, slot, newPets);
    if (slot.prize.kind != BoxPrize::Equipment) break;
    ASSERT_TRUE(clothes.insert(slot.text).second) << slot.text;
  }
}

}  // namespace
}  // namespace game
