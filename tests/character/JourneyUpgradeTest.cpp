/*
 * Plays the upgrade screen through its buttons, with a player made to measure for each case. A
 * test opens the screen, taps, and compares three things: the words shown, the player's data and
 * the saves that went out. Since heard gives what was sent since the last look, the order of the
 * looks matters.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

// A girl before her equipment.
class JourneyUpgrade : public InHub {
 protected:
  // Hair 1 gets level limit 2 and hair 2 gets 4, so a girl at level 3 can buy the first and not
  // the second. They are set before the screen opens, and the last look drops what was sent on the
  // way in.
  void open(const std::string& player) {
    enter("\"player\": {" + player + "}");
    for (const int item : {1, 2})
      UserData::getInstance()->dataEquip.lists[kEquipHair][item].levelLimit = 2 * item;
    tap("Button_Upgrade");
    heard();
  }
  // Hides the tap of InHub to let some time pass after it. Where a tap is expected to fail, the
  // tests use driver().tap, which tells whether it worked.
  static void tap(const char* name) {
    InHub::tap(name);
    step(0.4);
  }
  bool asks(const std::string& question) { return words("Text_Contents") == question; }
  // The saves since the last look, in their order.
  std::string heard(Json* log = nullptr) {
    // "SAVE_USER_DATA" becomes "USER_DATA ", so the result is one string of names with a space
    // after each. Logs are not among them; if there are several, the last one is kept in log.
    std::string types;
    InHub::heard([&](const Json& one) {
      if (one.text("request") == "LOG" && log) *log = Json::parse(one.text("body"));
      if (one.text("request").starts_with("SAVE")) types += one.text("request").substr(5) + " ";
    });
    return types;
  }
};

TEST_F(JourneyUpgrade, GoldBecomesLevels) {
  // She gets exactly the price, so a level leaves no gold.
  const std::pair<int, int> prices[] = {{1, 200}, {10, 2200}, {100, 151500}, {199, 2400000}};
  for (const auto& [level, price] : prices) {
    SCOPED_TRACE(level);
    open(format("\"level\": %d, \"gold\": %d", level, price));
    EXPECT_EQ(words("Text_Upgrade_cost"), UtilManager::numberWithDelimiterChar(price));
    tap("Button_LevelUp");
    EXPECT_TRUE(asks(format(text("T_Up_RULvUpGold"), price)));
    tap("Button_YES");
    EXPECT_EQ(player()->getLevel(), level + 1);
    EXPECT_EQ(player()->getGold(), 0);
    EXPECT_EQ(words("Text_Upgrade_LV"), format(text("level"), level + 1));
    EXPECT_TRUE(heard().starts_with("USER_DATA "));
  }
  // The last case is still on the screen: 199 has become 200, and there is nothing more to buy.
  EXPECT_EQ(words("Text_Upgrade_cost"), "MAX");
  EXPECT_FALSE(driver().tap("Button_LevelUp"));

  // One short of the 200 that the first level costs.
  open("\"level\": 1, \"gold\": 199");
  tap("Button_LevelUp");
  EXPECT_TRUE(asks(text("P_NoGold")));
  EXPECT_EQ(player()->getLevel(), 1);
}

TEST_F(JourneyUpgrade, WhatIsBoughtIsWorn) {
  open("\"level\": 3, \"dia\": 7");
  // Items count from 0 and panels from 1, so item 1 is Panel_Hair_2.
  const int price = player()->dataEquip.lists[kEquipHair][1].money;
  player()->setGold(price);
  tap("Panel_Hair_2/Button_Buy_1_gold");
  EXPECT_TRUE(asks(format(text("T_Up_IsBuyGold"), price)));
  tap("Button_NO");
  EXPECT_EQ(heard(), "");
  tap("Panel_Hair_2/Button_Buy_1_gold");
  tap("Button_YES");
  EXPECT_EQ(player()->getGold(), 0);
  EXPECT_EQ(player()->getNowEquipHead(), 1);
  // Text_select_1 marks the row that is worn, Text_select_0 one that is owned but not worn.
  EXPECT_TRUE(driver().shows("Panel_Hair_2/Text_select_1"));
  EXPECT_TRUE(driver().shows("Panel_Hair_1/Text_select_0"));
  Json log;
  EXPECT_TRUE(heard(&log).starts_with("USER_DATA EQUIP_DATA AVATAR "));
  const std::string line = log.text("body");
  EXPECT_NE(line.find(",equip=Hair_2,level=3,"), line.npos) << line;
  EXPECT_NE(line.find(",gold=0,"), line.npos);
  EXPECT_TRUE(line.ends_with(format(",pre_gold=%d,", price)));

  tap("Panel_Hair_1/Button_Select_1");
  EXPECT_EQ(player()->getNowEquipHead(), 0);
  // No USER_DATA this time, as changing back costs nothing.
  EXPECT_EQ(heard(), "EQUIP_DATA AVATAR ");

  // Too early, and too dear.
  EXPECT_FALSE(driver().tap("Panel_Hair_3/Button_Buy_1_gold"));
  // The limit of 4 that open has set for hair 2.
  EXPECT_EQ(words("Panel_Hair_3/Text_goal_1"), format(text("T_Up_NeedLevel"), 4));
  tap("Tab_Costume");
  tap("Panel_Costume_2/Button_Buy_1_gold");
  EXPECT_TRUE(asks(text("P_NoGold")));

  // After the shop the screen begins anew, with what she has now.
  tap("Button_YES");
  EXPECT_TRUE(driver().shows("ListView_Shop_5"));
  // Level and diamonds are set while the shop is still open, so that the screen finds them when it
  // begins anew. This dress is paid in diamonds, although its button is called gold like the
  // others.
  const ObjEquip& dress = player()->dataEquip.lists[kEquipCostume][6];
  player()->setLevel(dress.levelLimit);
  player()->setDia(dress.money);
  driver().back();
  step(0.5);
  tap("Tab_Costume");
  hub()->find<ListView>("ListView_Costume")->jumpToItem("Panel_Costume_7");
  tap("Panel_Costume_7/Button_Buy_1_gold");
  tap("Button_YES");
  EXPECT_EQ(player()->getDia(), 0);
  EXPECT_EQ(player()->getNowEquipBody(), 6);
}

TEST_F(JourneyUpgrade, ASurpriseOutfitIsWornOnlyWhenChosen) {
  // In these lists 2 is worn, 1 is owned and 0 is not owned.
  open("\"level\": 3, \"gold\": 5, \"hair\": [2, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1]");
  tap("Button_Random");
  tap("Button_Re");
  tap("Button_Close");
  EXPECT_EQ(player()->getNowEquipHead(), 0);
  EXPECT_EQ(heard(), "");
  // The draw may offer the hair she already wears, so one try is not enough.
  for (int tries = 0; tries < 20 && player()->getNowEquipHead() == 0; ++tries) {
    tap("Button_Random");
    tap("Button_Select");
  }
  const int worn = player()->getNowEquipHead();
  EXPECT_NE(worn, 0);
  EXPECT_TRUE(driver().shows(format("Panel_Hair_%d/Text_select_1", worn + 1).c_str()));
  // Several tries may have saved something, so just the end is compared.
  EXPECT_TRUE(heard().ends_with("EQUIP_DATA AVATAR "));
  enter();
  EXPECT_EQ(player()->getNowEquipHead(), worn) << "after a restart";
}

TEST_F(JourneyUpgrade, RowsTellWhereElseTheyComeFrom) {
  open(
      "\"level\": 20, \"gold\": 1, \"hair\": [1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, "
      "2]");
  struct Row {
    EquipKind kind;
    const char *money, *question;
  };
  const Row rows[] = {{kEquipHair, "gacha", "T_Up_IsBuyGacha"},
                      {kEquipCostume, "inapp", "T_Up_IsBuyInapp"},
                      {kEquipPole, "gmedal", "P_NoGuild"}};
  for (const Row& row : rows) {
    SCOPED_TRACE(row.money);
    const char* word = kEquipment[row.kind].word;
    if (row.kind != kEquipHair) tap(format("Tab_%s", word).c_str());
    const std::vector<ObjEquip>& items = player()->dataEquip.lists[row.kind];
    // Looks for the first item sold in this way; the assertion below stops the test before an
    // index past the end is used.
    size_t i = 0;
    while (i < items.size() && items[i].moneyType != row.money) ++i;
    ASSERT_LT(i, items.size());
    auto* list = Application::CurrentMasterScene->find<ListView>(format("ListView_%s", word));
    const std::string name = format("Panel_%s_%d", word, static_cast<int>(i) + 1);
    list->jumpToItem(name);
    tap((name + "/Button_Buy_1_gold").c_str());
    EXPECT_TRUE(asks(text(row.question))) << words("Text_Contents");
    // Closes the question, which would otherwise lie over the next tab.
    driver().back();
    driver().step(0.4);
  }

  // What is shown first is what is worn.
  tap("Tab_Hair");
  // The loop has scrolled the hair list to another row, and nothing here scrolls it back: the tab
  // itself has to show row 21, which is item 20, the one marked 2.
  EXPECT_TRUE(driver().shows("Panel_Hair_21/Text_select_1"));
  driver().back();
  driver().step(0.4);
  EXPECT_TRUE(driver().shows("Button_MoreMenu"));
}

}  // namespace
}  // namespace game
