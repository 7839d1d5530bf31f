/*
 * Works the pet and ship screens by tapping their buttons, then checks the player's data, the log
 * and the stats. Each test starts with enter and a JSON fragment that sets up the account, and the
 * taps then spend gold, diamonds, stones or pieces from it. Where settle is followed by an enter
 * without arguments, the later checks read what was kept across the two visits. One test fights
 * the boss before and after its purchases and compares the two runs.
 */
#include <gtest/gtest.h>

#include "game/player/StatsManager.h"
#include "phone/Angling.h"
#include "tests/hub/InHub.h"

namespace game {

using phone::Angling;

namespace {

class JourneyPet : public InHub {
 protected:
  // Looks the pet up anew at each call, so a level or count read after a tap is the current one.
  // The name has to be a known pet, because the page is dereferenced at once.
  static const ObjTrePet& pet(const char* name) { return *player()->dataTrePet.getPetPage(name); }
  // The effect plays before its OK button appears, hence the wait. A failed ASSERT leaves only
  // this helper, and the calling test goes on.
  static void closeEffect() {
    ASSERT_TRUE(driver().until([] { return driver().shows("Button_ok"); }, 20));
    tap("Button_ok");
  }
};

TEST_F(JourneyPet, IsSummonedGrowsAndAwakens) {
  enter(R"("player": {"gold": 3000000, "dia": 4000, "tovel": 330, "itemcount": [0, 0, 0, 5, 0]},
           "pet": {"LoveDragon": {"Lv": 0, "Cnt": 0}, "Slime": {"Lv": 1}, "Tovel": {"Lv": 6}, "Monkey": {"Lv": 0}})");
  // Counts are set relative to what each pet needs next, so the test doesn't depend on the tables.
  // Slime and Tovel have 1 piece to spare, and Monkey is 1 short.
  const std::pair<const char*, int> spare[] = {{"Slime", 1}, {"Tovel", 1}, {"Monkey", -1}};
  for (const auto& [name, pieces] : spare)
    player()->dataTrePet.getPetPage(name)->setCount(pet(name).getNowNeedCountMax() + pieces);
  // Taken before anything grows, for the comparison after the second enter at the end.
  const float luck = StatsManager::getInstance()->getNowLuckData();
  const int health = StatsManager::getInstance()->getNowHpData();
  tap("Button_Pet");
  // Its pieces alone summon the monkey, and one is missing.
  tap("Panel_Pet_4/Button_Buy_1_piece");
  EXPECT_TRUE(asks("P_NoPiece"));
  driver().back();

  requests();
  // Price and pieces have to be read before the purchase, because afterwards the page describes
  // level 2 and the count is down to 1.
  const int price = pet("Slime").getNowNeedMoneyMax(), pieces = pet("Slime").getCount();
  tap("Panel_Pet_2/Button_Buy_1_dia");
  EXPECT_TRUE(asks("T_Up_RULvUp"));
  tap("Button_YES");
  EXPECT_EQ(pet("Slime").getLevel(), 2);
  EXPECT_EQ(pet("Slime").getCount(), 1);
  EXPECT_EQ(player()->getDia(), 4000 - price);
  const std::string line = log("UpPet");
  // In the log, piece is the count after the step and pre_piece the one before it; pre_dia is
  // likewise the 4000 held before paying.
  EXPECT_NE(line.find(format(",pet=Slime,petlv=2,piece=1,pre_piece=%d,", pieces)), line.npos) << line;
  EXPECT_TRUE(line.ends_with("pre_dia=4000,")) << line;
  closeEffect();

  // One gold short of 3,000,000 the awakening refuses the tap. With the exact sum it goes through
  // and leaves no gold, while the 330 stones fall by 30 to 300.
  player()->setGold(2999999);
  tap("Panel_Pet_3/Button_Awake");
  EXPECT_FALSE(driver().tap("AwakeLayer/Button_Awake"));
  tap("AwakeLayer/Button_Close");
  player()->setGold(3000000);
  tap("Panel_Pet_3/Button_Awake");
  tap("AwakeLayer/Button_Awake");
  EXPECT_EQ(pet("Tovel").getLevel(), 7);
  EXPECT_EQ(player()->getGold(), 0);
  EXPECT_EQ(player()->getTStone(), 300);
  EXPECT_EQ(player()->getItem("spirit"), 0);
  closeEffect();
  EXPECT_FALSE(driver().tap("Panel_Pet_3/Button_Awake"));
  // The awakening took all the gold, so the first pet's price can only lead to the question about
  // missing gold.
  tap("Panel_Pet_1/Button_Buy_1_gold");
  EXPECT_TRUE(asks("P_NoGold"));
  // The first back closes the question, the second the pet screen.
  driver().back();
  driver().back();
  settle();
  enter();
  EXPECT_GT(StatsManager::getInstance()->getNowLuckData(), luck) << "the slime brings more of it";
  EXPECT_GT(StatsManager::getInstance()->getNowHpData(), health) << "and the tovel more health";
  EXPECT_EQ(pet("Tovel").getLevel(), 7);
  EXPECT_EQ(pet("Slime").getLevel(), 2);
  EXPECT_EQ(player()->getGold(), 0);
}

// The first pet, a treasure and a medal.
TEST_F(JourneyPet, WhatIsWonCountsAtSea) {
  enter(R"("player": {"level": 9, "heart": 9, "gold": 5000, "mapinfo": {"Map3": {"map_clear": 200}}},
           "pet": {"LoveDragon": {"Lv": 0, "Cnt": 0}}, "treasure": {"Legend_3": {"Lv": 0, "Cnt": 99}},
           "achievement": {"Medal_Adult": {"Count": 1, "Reward": 1}})");
  // The run before anything is won is the baseline: no gold bonus is displayed, and its health and
  // blow must both be exceeded later.
  const Angling::Run alone = Angling(driver()).beatBoss();
  EXPECT_EQ(alone.gold, "");

  enter();
  tap("Button_Pet");
  tap("Panel_Pet_1/Button_Buy_1_gold");
  EXPECT_TRUE(asks("T_PT_RUSummon"));
  tap("Button_YES");
  EXPECT_EQ(pet("LoveDragon").getLevel(), 1);
  closeEffect();
  driver().back();
  tap("Button_Treasure");
  tap("Legend_3");
  tap("Button_Summon");
  tap("Button_YES");
  closeEffect();
  driver().back();
  // However many things the medal screen presents, each is touched away until no further one
  // appears in time.
  tap("Button_Medal");
  while (driver().until([] { return driver().shows("Button_Touch"); }, 1)) tap("Button_Touch");
  driver().back();
  settle();

  enter();
  const Angling::Run helped = Angling(driver()).beatBoss();
  EXPECT_TRUE(helped.gold.starts_with("Bonus +")) << helped.gold;
  EXPECT_GT(helped.health, alone.health);
  EXPECT_GT(helped.blow, alone.blow);
}

// The question's OK comes up over the price.
TEST_F(JourneyPet, ADoubleClickOnAPriceBuysNoShip) {
  enter(R"("player": {"gold": 1000000, "ship": [2, 1], "mapinfo": {"Map2": {"map_clear": 200}}})");
  tap("Button_Ship");
  // Each box is measured while its button is on the screen: the price first, then the Yes that the
  // price brings up. The No closes the question again without buying.
  const Rect price = driver().see("Panel_Ship_3/Button_Buy_1_gold")->canvasBox();
  tap("Panel_Ship_3/Button_Buy_1_gold");
  const Rect yes = driver().see("Button_YES")->canvasBox();
  tap("Button_NO");
  const Vec2 both = (price.centre() + yes.centre()) * 0.5f;
  // The midpoint of the two centres must lie in both buttons, or the two taps below would prove
  // nothing.
  ASSERT_TRUE(price.contains(both) && yes.contains(both));
  step(0.5);
  // The first tap hits the price and opens the question. The second lands on the Yes 0.2 later and
  // must be ignored, so the question is still there and the third ship still unowned.
  driver().tapAt(both);
  step(0.2);
  driver().tapAt(both);
  EXPECT_TRUE(driver().shows("Button_YES"));
  EXPECT_EQ(player()->equip(kEquipShip)[2], 0);
}

TEST_F(JourneyPet, ShipsAreBoughtMadeAndSailed) {
  // Ships 4 and 18 are owned so that 5 and 19 have their predecessors. Map2 isn't cleared, which
  // later holds back ship 3.
  enter(R"("player": {"tovel": 800, "itemcount": [0, 0, 0, 0, 5],
                      "ship": [2, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0],
                      "mapinfo": {"Map4": {"map_clear": 200}, "Map17": {"map_clear": 200}}})");
  const std::vector<int>& ships = player()->equip(kEquipShip);
  // Index 1 is the ship on Panel_Ship_2 and index 4 the one on Panel_Ship_5. Their prices are
  // added on top, so that paying them leaves exactly 7,000,000 gold and 5000 diamonds for ship 19.
  player()->setGold(7'000'000 + player()->dataEquip.lists[kEquipShip][1].money);
  player()->setDia(5000 + player()->dataEquip.lists[kEquipShip][4].money);
  tap("Button_Ship");
  EXPECT_TRUE(driver().shows("Panel_Ship_1/Text_select_1"));
  EXPECT_FALSE(driver().tap("Panel_Ship_3/Button_Buy_1_gold")) << "the one before comes first";
  const std::string speed = words("Text_Speed");
  tap("Panel_Ship_2/Button_Buy_1_gold");
  EXPECT_EQ(words("Text_Contents"), format(text("T_Up_IsBuyGold"), player()->getGold() - 7'000'000));
  tap("Button_YES");
  EXPECT_EQ(player()->getGold(), 7000000);
  EXPECT_NE(words("Text_Speed"), speed);
  EXPECT_EQ(ships[1], kEquipWorn);
  EXPECT_FALSE(driver().tap("Panel_Ship_3/Button_Buy_1_gold")) << "its land comes first";
  EXPECT_EQ(words("Panel_Ship_3/Text_goal_1"),
            text("T_Sp_NeedPrePurchase") + "\n" + format(text("T_Up_NeedStage"), 2));
  tap("Panel_Ship_1/Button_Select_1");
  // Wearing one ship takes off the other, which stays owned.
  EXPECT_EQ(ships[0], kEquipWorn);
  EXPECT_EQ(ships[1], kEquipOwned);

  auto* list = hub()->find<ListView>("ListView_Ship");
  list->jumpToItem("Panel_Ship_5");
  tap("Panel_Ship_5/Button_Buy_1_gold");
  tap("Button_YES");
  // Despite the button's name this ship is paid in diamonds, and the gold stays as it was.
  EXPECT_EQ(player()->getDia(), 5000);
  EXPECT_EQ(player()->getGold(), 7000000);
  list->jumpToItem("Panel_Ship_19");
  tap("Panel_Ship_19/Button_Buy_1_gold");
  tap("AwakeLayer/Button_Awake");
  EXPECT_EQ(ships[18], kEquipWorn);
  // Ship 19 uses up the 7,000,000 gold, 5000 diamonds, 800 stones and five ship items, so one sum
  // of 0 covers all four.
  EXPECT_EQ(player()->getGold() + player()->getDia() + player()->getTStone() + player()->getItem("ship"), 0);
  closeEffect();
  driver().back();
  settle();
  enter();
  EXPECT_EQ(player()->equip(kEquipShip)[18], kEquipWorn);
  EXPECT_EQ(player()->equip(kEquipShip)[1], kEquipOwned);
}

}  // namespace
}  // namespace game
