/*
 * Plays the guild screen as a player would, with taps and typed text, and compares popups, purses
 * and the member list with what each step should leave. A test enters the hub with a JSON state,
 * opens the guild through Button_Guild and works on from there, so amounts carry over from one
 * step to the next. Entering again without a state shows whether the result was kept.
 */
#include <gtest/gtest.h>

#include "game/player/StatsManager.h"
#include "phone/Angling.h"
#include "tests/hub/InHub.h"

namespace game {

using phone::Angling;

namespace {

// The purse that the sums in IsFoundedGrowsAndIsThereAgain start from: dia goes from 3000 to 2500,
// 1500, 1400 and at last 400. A change here shifts every amount checked there.
constexpr const char* kFounder =
    R"("player": {"level": 20, "gold": 2000000, "dia": 3000, "tovel": 100, "gmedal": 0},
       "treasure": {"Legend_7": {"Lv": 1, "Cnt": 0}})";

class JourneyGuild : public InHub {
 protected:
  // Asks player() anew on each call, so no reference is held across an enter().
  static DataGuild& guild() { return player()->dataGuild; }
  static void write(const char* field, const std::string& words) {
    tap(field);
    driver().type(words + "\n");
  }
};

TEST_F(JourneyGuild, WhoseCrewIsFullKnowsItBeforeShePaysForNewFaces) {
  // The text fills the %s at the end of the members array, hence its leading comma. Empty leaves
  // four members and a guild with room, the other makes five and a full one.
  for (const char* more : {"", R"(, {"grade": 1})"}) {
    enter(format(R"("player": {"dia": 100}, "guild": {"make": true, "members": [
        {"grade": 6}, {"grade": 1}, {"grade": 1}, {"grade": 1}%s]})",
                 more));
    tap("Button_Guild");
    tap("Tab_Recruit");
    tap("Button_Recruit_High");
    step(0.5);
    EXPECT_EQ(words("Text_Contents").ends_with(text("T_G_FullNow")), guild().isFull());
    EXPECT_EQ(guild().isFull(), *more != 0);
    driver().back();
    driver().back();
  }
}

TEST_F(JourneyGuild, IsFoundedGrowsAndIsThereAgain) {
  enter(kFounder);
  tap("Button_Guild");
  tap("Mark_Select_2");
  tap("Button_Make");
  EXPECT_TRUE(asks("T_G_InputName"));
  tap("Button_OK");
  write("TextField_EnterName", "Salty Paws");
  // Takes "data" out of the next answer to the name check. The first Button_YES must therefore
  // found nothing, and the same two taps are made again below.
  server().control("fault", R"({"request": "ENABLE_GUILDNAME", "remove": ["data"]})");
  tap("Button_Make");
  tap("Button_YES");
  // Position 0 means that the request's text begins with exactly these keys in this order.
  EXPECT_EQ(
      requests("ENABLE_GUILDNAME").front().dump().find(R"({"request_type":"ENABLE_GUILDNAME","user_id")"),
      0u);
  tap("Button_Make");  // an answer that says nothing changes nothing
  tap("Button_YES");
  ASSERT_TRUE(driver().until([] { return asks("T_G_CreateFin"); }));
  tap("Button_OK");
  EXPECT_EQ(guild().emblem, 2);
  // The million may come out of either purse, so only the sum is compared. The dia are 3000 - 500.
  EXPECT_EQ(player()->getGold() + player()->getTStone(), 1000000);
  EXPECT_EQ(player()->getDia(), 2500);

  // Two sailors come aboard, a dear one for dia; she is raised and renamed, and the other sent away again.
  guild().recruits[0]->grade = kCrewNormal;
  // The grades are set by hand because they decide the price: the normal one costs 50,000 gold,
  // the legend 1000 dia.
  guild().recruits[1]->grade = kCrewLegend;
  const int attack = stats()->getNowAtkData();
  tap("Tab_Recruit");
  for (const char* name : {"Pepper", "Juno"}) {
    tap(name[0] == 'P' ? "Panel_1/Button_Recruit" : "Panel_2/Button_Recruit");
    tap("Button_YES");
    write("TextField_NickName", name);
    tap("Button_Yes");
  }
  // The founder counts as a member, so two recruits make three.
  EXPECT_EQ(guild().getNowCrewNumber(), 3);
  EXPECT_EQ(player()->getGold(), 950000);
  EXPECT_EQ(player()->getDia(), 1500);
  EXPECT_FALSE(driver().tap("Panel_1/Button_Recruit")) << "already aboard";
  // This kind of recruiting costs 100 dia and no gold: 1500 - 100 = 1400.
  tap("Button_Recruit_High");
  tap("Button_YES");
  EXPECT_EQ(player()->getGold(), 950000);
  EXPECT_EQ(player()->getDia(), 1400);
  tap("Tab_Info");
  tap("Panel_Crew_2/Button_CrewInfo");
  // Panels count from 1 and members from 0, with the founder first, so Panel_Crew_2 is members[1].
  // The pointer is kept to show later that the right one stayed when the third was sent away.
  const CrewPtr second = guild().members[1];
  const int level = second->getLevel();
  tap("Button_LevelUp");
  tap("Button_YES");
  EXPECT_EQ(second->getLevel(), level + 1);
  EXPECT_LT(player()->getGold(), 950000);
  tap("Button_Rename");
  // Only the end of the name is compared, since the words are typed into a field that may hold the
  // old name.
  write("TextField_NickName", " 2");
  tap("Button_Yes");
  EXPECT_TRUE(second->name.ends_with(" 2"));
  tap("Panel_CrewInfo/Button_Ok");
  tap("Panel_Crew_3/Button_CrewInfo");
  tap("Button_Bye");
  tap("Button_YES");
  EXPECT_EQ(guild().getNowCrewNumber(), 2);
  EXPECT_EQ(guild().members[1], second);

  // Medals for dia, and a skill for medals. What goes while she is asked can't be spent.
  tap("Panel_Medal/Button_Plus");
  // One less than the price of 1000, set while the question is already open: the purse has to be
  // looked at again on YES, not only when the popup appears.
  player()->setDia(999);
  tap("Button_YES");
  EXPECT_TRUE(asks("P_NoDia"));
  tap("Button_NO");
  player()->setDia(1400);
  tap("Panel_Medal/Button_Plus");
  tap("Button_YES");
  tap("Button_OK");
  EXPECT_EQ(player()->getGMedal(), 500);
  // 1400 - 1000 = 400, and the 500 medals pay for the skill below, which costs 100.
  EXPECT_EQ(player()->getDia(), 400);
  tap("Tab_Skill");
  tap("Panel_3/Button_Lvup");
  tap("Button_YES");
  EXPECT_EQ(player()->getGMedal(), 400);
  EXPECT_GT(stats()->getNowAtkData(), attack) << "also on the water";
  driver().back();
  settle();

  // No state is given this time: name, crew and skill must come from what was kept.
  enter();
  tap("Button_Guild");
  settle();
  step(0.1);
  EXPECT_EQ(words("Text_GuildName"), "Salty Paws");
  EXPECT_EQ(guild().getNowCrewNumber(), 2);
  EXPECT_EQ(guild().skillLevel(kGuildAttack), 1);
  EXPECT_NE(words("Text_Rank_2"), text("T_RK_Out"));
  EXPECT_FALSE(driver().tap("Button_Tax")) << "founded today";
  settle();
  pass(24 * 3600);
  EXPECT_TRUE(driver().until([] { return !hub()->has("GuildLayer"); })) << "a new day closes it";
}

TEST_F(JourneyGuild, PaysMedalsOnceADayAndSellsForThem) {
  enter(R"("player": {"level": 20, "gmedal": 100000},
           "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 2, "score": 50000,
                     "date": "2020-1-1", "skill": [0, 0, 0, 0], "members": [{"grade": 6, "score": 0},
                     {"grade": 4, "level": 27, "name": "Juno", "score": 9, "hired": true, "gender": 1}]})");
  // Changed after entering, so the first panel can only be right if it reads the player herself
  // and not a member record from the state above.
  player()->setLevel(25);
  player()->setNickName("Pip");
  tap("Button_Guild");
  EXPECT_EQ(hub()->find("Panel_Crew_1")->find<Text>("Text_CrewLv")->text(), "Lv.25\nPip") << "as she is now";
  const int64_t daily = guild().getGMedal(), before = player()->getGMedal();
  // With a daily sum of 0 the comparison after Button_Tax would prove nothing.
  ASSERT_GT(daily, 0);
  tap("Button_Tax");
  tap("Button_OK");
  EXPECT_EQ(player()->getGMedal(), before + daily);
  EXPECT_FALSE(driver().tap("Button_Tax")) << "until tomorrow";
  EXPECT_NE(words("Text_Rank_2"), text("T_RK_Out")) << "the board knows it by now";

  tap("Tab_Shop");
  tap("Panel_2/Button_Buy");
  // The list counts from 0, and the price in the question must be the one from the equipment data.
  EXPECT_EQ(words("Text_Contents"),
            format(text("T_Up_IsBuyGMedal"), player()->dataEquip.lists[kEquipHair][35].getMoney()));
  tap("Button_YES");
  int64_t left = player()->getGMedal();
  EXPECT_LT(left, before + daily);
  EXPECT_EQ(player()->equip(kEquipHair)[35], kEquipWorn);
  EXPECT_TRUE(driver().shows("Panel_2/GuildMedal")) << "beside \"Bought\"";
  tap("Panel_1/Button_Buy");
  tap("Button_YES");
  // The box has its price in the shop data. Taking it from what was left after the hair gives an
  // exact sum, which must also hold after the restart.
  left -= static_cast<int64_t>(player()->dataShopInfo.findShopInfoData("g_guildbox")->getMoneyAmount());
  EXPECT_EQ(player()->getGMedal(), left);
  settle();

  enter();
  EXPECT_EQ(player()->getGMedal(), left);
  EXPECT_EQ(player()->equip(kEquipHair)[35], kEquipWorn);
  EXPECT_FALSE(guild().enableGetGMedal());
}

TEST_F(JourneyGuild, WithoutFameCollectsNothingAndItsBestSailorRisesNoMore) {
  enter(R"("player": {"level": 20, "gold": 9000000},
           "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "score": 0, "date": "2020-1-1",
                     "members": [{"grade": 6}, {"grade": 1, "level": 200, "name": "Juno"}]})");
  tap("Button_Guild");
  tap("Button_Tax");
  // A score of 0 gives 0 medals, yet collecting still uses up the day, as the next tap on
  // Button_Tax shows.
  EXPECT_TRUE(driver().until([] { return words("Text_Contents") == format(text("T_G_GetGMedal"), "0"); }));
  tap("Button_OK");
  EXPECT_FALSE(driver().tap("Button_Tax")) << "until tomorrow";

  tap("Panel_Crew_2/Button_CrewInfo");
  tap("Button_LevelUp");
  tap("Button_YES");
  EXPECT_TRUE(asks("MaxLevel"));
  // The refusal comes only after YES, so the gold has to be untouched.
  EXPECT_EQ(player()->getGold(), 9000000);
  tap("Button_OK");
  driver().back();
  EXPECT_TRUE(driver().until([] { return !hub()->has("GuildLayer"); })) << "from wherever she is in it";
}

TEST_F(JourneyGuild, ItsStrengthHelpsAtSea) {
  enter(R"("player": {"level": 20, "heart": 9, "gmedal": 500},
           "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 1, "score": 0, "date": "2020-1-1",
                     "skill": [0, 0, 0, 0], "members": [{"grade": 6, "score": 0}]})");
  // Fought before any skill is raised, to have a blow and a health to compare with. The fight
  // leaves the hub, hence the enter() after it.
  const Angling::Run alone = Angling(driver()).beatBoss();
  enter();
  tap("Button_Guild");
  tap("Tab_Skill");
  for (const char* skill : {"Panel_3/Button_Lvup", "Panel_4/Button_Lvup"}) {
    tap(skill);
    tap("Button_YES");
  }
  driver().back();
  settle();
  enter();
  const Angling::Run helped = Angling(driver()).beatBoss();
  // One skill level adds 5 percent, give or take 1 percent of the first blow: for a blow of 1000,
  // anything from 1040 to 1060 passes.
  EXPECT_NEAR(helped.blow, alone.blow * 1.05, 0.01 * alone.blow);
  EXPECT_GT(helped.health, alone.health);
}

}  // namespace
}  // namespace game
