/*
 * Buys in the shop as a player would, from the shelf through the question to the delivery, and
 * checks the purse, the goods and what was stored. Game currencies are paid at once; real money
 * goes through the phone's store window, and its goods come directly, by letter or as a gift of
 * thirty days. Many tests break the way between payment and delivery, by losing answers, ending
 * the game or changing the scene, and then expect the goods exactly once. A restart is made with
 * enter, and settle lets open requests finish before a result is compared.
 */
#include <gtest/gtest.h>

#include <map>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "engine/Sprite.h"
#include "game/core/Numbers.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "tests/hub/InHub.h"

namespace game {
namespace {

constexpr double kHour = 3600, kDay = 24 * kHour;

class JourneyShop : public InHub {
 protected:
  static ShopInfo* product(const char* name) { return player()->dataShopInfo.findShopInfoData(name); }
  // As the cell says it.
  static std::string part(const std::string& product, const char* name) {
    // Reads what is on the screen. A label that is missing or hidden gives empty text, so a
    // comparison fails and nothing crashes.
    auto* label = dynamic_cast<Text*>(driver().see(product + "/" + name));
    return label ? label->text() : "";
  }
  // Looks through the tabs for the product, opens its shelf and scrolls to its row. A product on
  // no tab opens nothing.
  static void showOnShelf(const std::string& name) {
    for (int tab = kTabPackage; tab <= kTabHeart; ++tab)
      if (std::ranges::count(productsOf(tab), name)) {
        hub()->GoToShopLayer(tab);
        hub()->find<ListView>(format("ListView_Shop_%d", tab))->jumpToItem(name);
      }
    step(0.3);
  }
  // Stops at the question, so a test can read the price before it answers. It also checks that no
  // text is too long for its place.
  static void ask(const std::string& name) {
    showOnShelf(name);
    tap((name + "/Button_Buy").c_str());
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_Confirm_2"); }));
    EXPECT_EQ(driver().overflowing(), std::vector<std::string>());
  }
  // Says yes as well. For real money that only opens the store window, where Button_Pay still has
  // to be touched.
  static void buy(const std::string& name) {
    ask(name);
    tap("Button_Yes");
    step(0.3);
  }
  // Searches the node and everything below it, since the picture may lie deep in the row.
  static bool showsPicture(const Node* node, const char* name) {
    auto* picture = dynamic_cast<const Picture*>(node);
    return (picture && picture->frame() == Sheets::find(name)) ||
           std::ranges::any_of(node->children(),
                               [name](const Ptr<Node>& child) { return showsPicture(child.get(), name); });
  }
  // The wait is long because the chest plays its opening first.
  static void openChest() {
    ASSERT_TRUE(driver().until([] { return driver().shows("Button_Ok"); }, 30));
    tap("Button_Ok");
    step(0.3);
  }
};

TEST_F(JourneyShop, EveryChestThatIsPaidForIsSeen) {
  enter(R"("player": {"dia": 5000})");
  hub()->showSummonBox({.kind = kBoxRare, .again = true});
  ASSERT_TRUE(driver().until([] { return driver().shows("Button_MoreSummon"); }, 30));
  // A reference into the record, so it follows the count; the value from before is copied beside
  // it.
  const int& opened = achievements()->dataAchieve.getAchievePage("Lotto")->Count;
  const int before = opened;
  const std::string price = words("Button_MoreSummon/Text_Cost");
  const int& won = achievements()->dataAchieve.getAchievePage("Dia")->Count;
  // A chest may hold dia itself, so what was won is taken off before and after. If 300 are paid
  // and 50 won, the purse falls by 250, won rises by 50, and the difference is still 300.
  const int64_t dia = player()->getDia() - won;
  // Two quick touches must pay for one chest and open one.
  tapTwice("Button_MoreSummon");
  answerAll();
  EXPECT_EQ(opened, before + 1);
  EXPECT_EQ(dia - (player()->getDia() - won), std::stoi(price));
  EXPECT_TRUE(driver().until([] { return driver().shows("Button_MoreSummon"); }, 30));
}

TEST_F(JourneyShop, ManyBoxesAreSavedTogether) {
  for (const SummonBoxKind kind : {kBoxRare, kBoxMileage}) {
    enter();
    // A fixed seed makes the boxes hold the same things in each run, so the number of requests
    // doesn't vary.
    Random::seed(5);
    hub()->showSummonBox({.kind = kind, .count = 100, .again = true});
    // Counts the requests by name; one that was never sent reads as 0.
    std::map<std::string, int> times;
    for (const std::string& one : requests()) ++times[one];
    EXPECT_EQ(times["SAVE_USER_DATA"], 1) << kind;
    EXPECT_EQ(times["SAVE_TREASURE_DATA"], 1);
    EXPECT_LT(times["SAVE_ACHIEVE_DATA"], 20) << "beside the stones, which are counted at once";
  }
}

TEST_F(JourneyShop, EveryWayLeadsToItsShelf) {
  struct Way {
    const char* shelf;
    std::function<void()> go;
  };
  // Makes the way through the question that appears when a purse is too empty. The purse is
  // captured by value, because the function runs long after this call has ended.
  auto missing = [](const char* purse) {
    return [purse] {
      hub()->needMorePopup(purse);
      tap("Button_YES");
    };
  };
  // The last row asks for a shelf that doesn't exist and has to end on shelf 7.
  const Way ways[] = {{"ListView_Shop_1", [] { tap("Button_Shop"); }},
                      {"ListView_Shop_4", [] { tap("Button_DiaPlus"); }},
                      {"ListView_Shop_5", [] { tap("Button_GoldPlus"); }},
                      {"ListView_Shop_1", [] { tap("Button_TovelstonePlus"); }},
                      {"ListView_Shop_4", missing("dia")},
                      {"ListView_Shop_5", missing("gold")},
                      {"ListView_Shop_1", missing("tstone")},
                      {"ListView_Shop_6", missing("sweep")},
                      {"ListView_Shop_7", [] { hub()->GoToShopLayer(99); }}};
  enter();
  for (const Way& way : ways) {
    way.go();
    step(0.5);
    EXPECT_TRUE(driver().shows(way.shelf)) << way.shelf << driver().why();
    // One step back has to close the whole shop, whichever way led into it.
    driver().back();
    step(0.3);
    EXPECT_TRUE(driver().shows("Button_Start"));
  }
  // The counters stay above the open shop, and lead from shelf to shelf.
  tap("Button_Shop");
  for (const char* shelf : {"Dia", "Gold"}) {
    tap(format("Button_%sPlus", shelf).c_str());
    step(0.3);
    EXPECT_TRUE(driver().shows(shelf[0] == 'D' ? "ListView_Shop_4" : "ListView_Shop_5"));
  }
  // Changing shelves twice adds nothing to go back through; one step still leads to the harbour.
  driver().back();
  step(0.3);
  EXPECT_TRUE(driver().shows("Button_Start"));
}

// A product has a line in the server's table and one in the game's, a row in the layout and texts.
TEST_F(JourneyShop, WhatTheServerSellsLiesOnItsShelf) {
  enter();
  // Checked on the table itself, so a product that the game doesn't know is named here.
  data()->loadDownJson(DB_DOWN_SHOP, true).each([](std::string_view name, const Json&) {
    EXPECT_TRUE(findGoods(name)) << name << " is in server/tables/shop.txt, but not in game/data/Goods.cpp";
  });
  for (const ShopInfo& sold : player()->dataShopInfo.products) {
    SCOPED_TRACE(sold.name);
    const Goods* goods = findGoods(sold.name);
    EXPECT_EQ(goods->money, sold.moneyType == "money");
    // Goods without a tab are sold elsewhere and have no row to look at.
    if (!goods->tab) continue;
    showOnShelf(sold.name);
    EXPECT_EQ(part(sold.name, "Text_Name"), productName(sold.name));
    // A missing text comes back as the name, or for the description as the name with _info, so
    // being equal means that the text is missing.
    EXPECT_NE(productName(sold.name), sold.name);
    EXPECT_NE(productInfo(sold.name), sold.name + "_info");
    EXPECT_TRUE(showsPicture(hub()->find(sold.name), goods->picture));
  }
}

TEST_F(JourneyShop, AStageThatWasLeftForDiaLeadsToThem) {
  enter();
  // Set in the same way as when a stage is left for the shop; the next hub reads it and opens the
  // shelf with dia.
  hubMemory()->OpenShopOnHub = true;
  Director::get().replace(MasterScene::createScene());
  step(0.5);
  EXPECT_TRUE(driver().shows("ListView_Shop_4"));
  driver().back();
  step(0.3);
  EXPECT_TRUE(driver().shows("Button_Start"));
}

TEST_F(JourneyShop, EachCurrencyBuysAndWhatIsMissingIsNamed) {
  // goods is a function because it is read twice, before and after the purchase, and given is the
  // difference expected.
  struct Row {
    const char *product, *purse;
    double part;  // of the price in the server's table
    std::function<int64_t()> goods;
    int64_t given;
  };
  // The order matters for h_count: the first one costs a quarter of the price in the table, the
  // second a half.
  const Row rows[] = {
      {"g_300", "dia", 1, [] { return player()->getGold(); }, 30000},
      {"c_itemchat", "gold", 1, [] { return int64_t{player()->getItem("chat")}; }, 100},
      {"m_buffgold", "mileage", 1, [] { return int64_t{player()->dailyRecord->BGold} / 3600; }, 24},
      {"m_buffmove", "mileage", 1, [] { return int64_t{player()->dailyRecord->BMove} / 3600; }, 24},
      {"h_count", "dia", 0.25, [] { return int64_t{player()->HEART_MAX()}; }, 1},
      {"h_count", "dia", 0.5, [] { return int64_t{player()->HEART_MAX()}; }, 1},
      {"h_10", "dia", 1, [] { return player()->getHeart(); }, 10}};
  enter(R"("player": {"dia": 5000, "gold": 5000, "mileage": 30, "heart": 0})");
  for (const Row& row : rows) {
    SCOPED_TRACE(row.product);
    const auto price = static_cast<int64_t>(product(row.product)->price * row.part);
    const int64_t purse = data()->getUserData(toPurse(row.purse)), goods = row.goods();
    // Asks first, so the price in the question can be compared with the one that is paid.
    ask(row.product);
    EXPECT_EQ(words("Text_Price"), UtilManager::numberWithComma(price));
    tap("Button_Yes");
    step(0.3);
    EXPECT_TRUE(asks("P_BuySuccess"));
    tap("Button_OK");
    EXPECT_EQ(data()->getUserData(toPurse(row.purse)), purse - price);
    // Buffs are counted in whole hours, so one that has lost ten seconds, 86,390, reads as 23 and
    // not 24. Hearts may also grow by themselves meanwhile.
    EXPECT_NEAR(row.goods() - goods, row.given, 1);
    EXPECT_EQ(stored().count(row.purse), purse - price);
  }
  // What was bought is there after a restart.
  const int counts = product("h_count")->count;
  EXPECT_EQ(counts, 2);
  enter();
  EXPECT_EQ(product("h_count")->count, counts);
  EXPECT_EQ(product("h_10")->count, 1);

  // Who can't pay is led to the right shelf, and nothing has changed.
  const int64_t mileage = player()->getMileage();
  // The purchases above have used up too much of the 30 mileage for this box.
  buy("m_box");
  EXPECT_TRUE(asks("P_NoMileage"));
  tap("Button_OK");
  player()->setGold(0);
  buy("c_itemchat");
  EXPECT_TRUE(asks("P_NoGold"));
  // Yes leads to the shelf with gold; the refusal for mileage has no shelf to lead to and just
  // closes.
  tap("Button_YES");
  step(0.3);
  EXPECT_TRUE(driver().shows("ListView_Shop_5"));
  EXPECT_EQ(player()->getMileage(), mileage);
}

TEST_F(JourneyShop, RealMoneyIsAskedForByThePhoneAndDeliveredOnce) {
  enter(R"("player": {"dia": 0})");
  buy("d_120");
  ASSERT_TRUE(driver().until([] { return driver().shows("StoreWindow"); }));
  EXPECT_EQ(words("Text_Price"), "$ 0.99");
  // Refusing must leave the purse as it was, and the same product can be bought again right after.
  tap("Button_Refuse");
  step(0.5);
  EXPECT_EQ(player()->getDia(), 0);

  buy("d_120");
  tap("Button_Pay");
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  EXPECT_EQ(player()->getDia(), 120);
  EXPECT_EQ(player()->getMileage(), product("d_120")->getMileage());
  EXPECT_TRUE(player()->isVip());
  EXPECT_EQ(stored().count("dia"), 120);

  // The game dies between the payment and the delivery.
  tap("Button_OK");
  buy("h_forever");
  // Without a listener the payment goes through at the store, but the game doesn't hear of it.
  NativeManager::getInstance()->onPurchase = {};
  tap("Button_Pay");
  step(0.5);
  EXPECT_EQ(product("h_forever")->count, 0);
  enter();
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  EXPECT_EQ(product("h_forever")->count, 1);
  // The 120 from before and 500 that come with h_forever.
  EXPECT_EQ(player()->getDia(), 620);

  // The shop has stopped selling it by the time it is delivered.
  tap("Button_OK");
  buy("d_590");
  NativeManager::getInstance()->onPurchase = {};
  tap("Button_Pay");
  // Takes the product out of the list after the payment, so the delivery can't find it there.
  std::erase_if(player()->dataShopInfo.products, [](const ShopInfo& one) { return one.name == "d_590"; });
  hub()->awaitDeliveries();
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccess"); }, 5));
  // d_590 brings 650, added to 620, although it is no longer for sale.
  EXPECT_EQ(player()->getDia(), 1270);
  settle();

  // And between the delivery and the phone's hearing of it.
  const std::string paid = R"({"%s": "d_120"})";
  // The receipts already delivered, separated by commas. The last one is written back as a
  // purchase still open at the store, so the restart meets it a second time and must not pay for
  // it again.
  const std::vector<std::string> known = UtilManager::tokenize(GameData::LoadGameData(DB_RECEIPTS), ",");
  Files::write(Files::writable() + "purchases.json", format(paid, known.back()));
  enter();
  step(1);
  EXPECT_EQ(player()->getDia(), 1270);
}

// What comes by letter is paid and written; the answer is lost, and the game ends while it asks again.
TEST_F(JourneyShop, ABoughtLetterArrivesOnce) {
  enter(R"("player": {"dia": 0})");
  buy("p_ifuwant");
  // Far more failures than the game gets through here, so it ends while still asking.
  serverAway("SAVE_MAIL", 50, true);
  tap("Button_Pay");
  step(0.5);
  // The dia belong to the letter, and its arrival hasn't been confirmed yet.
  EXPECT_EQ(player()->getDia(), 0);
  serverBack("SAVE_MAIL");
  enter();
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccessMail"); }));
  settle();
  EXPECT_EQ(player()->getDia(), 2500);
  // The repeated requests must all lead to the same letter.
  EXPECT_EQ(mails(), 1u);
}

// The answers are late, and hub after hub asks for what is still open.
TEST_F(JourneyShop, ThirtyDaysArePaidOnceAndComeOnce) {
  enter();
  buy("p_dia30d");
  // Each answer takes a second, and the hub is replaced after 0.2, so the new hub asks while the
  // first request is still on its way. Paid twice, it would be 60 days.
  server().control("fault", R"({"request": "BUY_DAILYGIFT", "how": "slow", "seconds": 1})");
  tap("Button_Pay");
  step(0.2);
  Director::get().replace(MasterScene::createScene());
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  settle();
  EXPECT_EQ(player()->get30Dia(), 30);

  // The server has it, the game never hears of it, three times.
  tap("Button_OK");
  buy("p_gold30d");
  serverAway("BUY_DAILYGIFT", 100, true);
  tap("Button_Pay");
  for (int start = 0; start < 3; ++start) {
    step(1);
    // Ends the game abruptly and starts it again, so the open purchase has to be found in what was
    // saved.
    journey_->kill();
    journey_->enterHub();
  }
  serverBack("BUY_DAILYGIFT");
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccess"); }));
  settle();
  EXPECT_EQ(player()->get30Gold(), 30);
  // One more restart shows that the purchase is closed and that the two gifts don't disturb each
  // other.
  enter();
  EXPECT_EQ(player()->get30Gold(), 30);
  EXPECT_EQ(player()->get30Dia(), 30);
}

TEST_F(JourneyShop, WhatIsOnItsWayCantBePaidAgain) {
  enter(R"("player": {"dia": 0})");
  // With a limit of one, a single purchase is enough to close the row for good.
  product("p_tresure")->limitCount = 1;
  buy("p_tresure");
  serverAway("SAVE_MAIL", 3, true);
  tap("Button_Pay");
  step(0.5);
  // While the letter is on its way the row says so; when it has arrived the text changes to sold
  // out. The button is locked in both states.
  EXPECT_EQ(part("p_tresure", "Text_Complete"), text("T_Sp_Delivery"));
  EXPECT_FALSE(driver().tap("p_tresure/Button_Buy"));
  // Nor after she has looked elsewhere.
  Director::get().replace(MasterScene::createScene());
  step(0.5);
  // The new scene builds the row from the beginning, so it has to know of the open delivery from
  // elsewhere.
  showOnShelf("p_tresure");
  EXPECT_FALSE(driver().tap("p_tresure/Button_Buy"));
  EXPECT_TRUE(driver().until([] { return asks("P_BuySuccessMail"); }));
  settle();
  tap("Button_OK");
  EXPECT_EQ(part("p_tresure", "Text_Complete"), text("T_Sp_Finish"));
  EXPECT_EQ(player()->getDia(), 6500);
}

// The first purchase makes room for more hearts, and the harbour says when the next one comes.
TEST_F(JourneyShop, TheWaitForAHeartBeginsWithItsRoom) {
  enter(R"("player": {"heart": 10, "heart_timer": 0})");
  // Delivers directly, without the store window, since only the effect on the hearts matters here.
  hub()->processInappFinish("p_navy");
  step(1);
  EXPECT_EQ(hub()->find<Text>("Text_HeartCount")->text(), "10/15");
  // The wait is a full 15 minutes from now. Counted from the stored 0 it would be long over, and a
  // heart would come at once.
  EXPECT_EQ(hub()->find<Text>("Text_HeartTime")->text(), "(15:00)");
}

// A choice out of nothing isn't sold; and what was sold before, or given, is worth something all the same.
TEST_F(JourneyShop, WhoHasItAllPaysForNoChoice) {
  // complete gives the player everything the product could offer, and dia is what its letter is
  // then worth.
  struct Row {
    const char* product;
    std::function<void()> complete;
    int dia;
  };
  const auto wearAll = [] {
    for (int item : {20, 22, 23, 24})
      for (const char* kind : {"Hair_%d", "Costume_%d"}) data()->getEquipItem(format(kind, item));
  };
  const auto raiseAll = [] {
    for (ObjTrePet& treasure : player()->dataTrePet.treasures) treasure.setLevel(10);
  };
  const Row rows[] = {{"p_ifuwant", wearAll, 1100}, {"p_tresure", raiseAll, 8100}};
  enter(R"("player": {"dia": 0})");
  for (const Row& row : rows) {
    SCOPED_TRACE(row.product);
    const int64_t before = player()->getDia();
    showOnShelf(row.product);
    // Still on sale for money before everything is owned.
    EXPECT_EQ(part(row.product, "Text_Cost").substr(0, 1), "$");
    driver().back();
    // Done while the shop is closed, so the row is built anew with the changed possessions.
    row.complete();
    showOnShelf(row.product);
    EXPECT_FALSE(driver().tap(std::string(row.product) + "/Button_Buy"));
    EXPECT_EQ(part(row.product, "Text_Complete"), text("T_Sp_Finish"));
    driver().back();

    // Sends the letter without a purchase, as for someone who bought it earlier or was given it.
    data()->requestSendMail(row.product, 1);
    settle();
    tap("Button_Mail");
    tap("Panel_Mail_1/Button_Get");
    ASSERT_TRUE(driver().until([] { return driver().shows("Text_RewardCount"); }));
    tap("Button_OK");
    settle();
    EXPECT_EQ(player()->getDia() - before, row.dia);
    EXPECT_EQ(stored().count("dia"), player()->getDia());
    step(1);
    EXPECT_TRUE(driver().shows("Button_Start"));
  }
}

TEST_F(JourneyShop, LimitsHoldUntilTheirTimeIsOver) {
  for (const char* name : {"c_itemboss", "p_tovel", "p_ifuwant", "p_gold30d", "h_forever"}) {
    SCOPED_TRACE(name);
    // Each product gets a fresh phone, so purchases and passed days don't add up.
    OnPhone::SetUp();
    enter(R"("player": {"dia": 90000})");
    // A copy, because the product's own record changes with the purchases and restarts below.
    const ShopInfo limit = *product(name);
    // Until it can be had again; 0: never.
    const std::map<std::string, int> kinds{
        {"day", 1}, {"week", 7}, {"month", 31}, {"daily", limit.limitCount}, {"once", 0}};
    // An unknown kind of limit stops here with its name, before at would throw.
    ASSERT_TRUE(kinds.contains(limit.limitType)) << limit.limitType;
    const int days = kinds.at(limit.limitType);
    // For daily the limit is a number of days and not of purchases, so one purchase is enough.
    for (int i = 0; i < (limit.limitType == "daily" ? 1 : limit.limitCount); ++i) {
      buy(name);
      // Only products for real money open the store window; the others are paid already.
      if (driver().shows("Button_Pay")) tap("Button_Pay");
      ASSERT_TRUE(driver().until([] { return driver().shows("Button_OK"); }));
      tap("Button_OK");
      step(0.3);
    }
    settle();  // until then it is on its way
    EXPECT_EQ(part(name, "Text_Complete"), text("T_Sp_Finish"));
    EXPECT_FALSE(driver().tap(std::string(name) + "/Button_Buy"));
    product(name)->count += 3;  // while the table still allowed more
    // With a limit of 1 and a count of 4 the rest would be -3; the text must not show a negative
    // number.
    EXPECT_EQ(limitText(*product(name)).find('-'), std::string::npos) << limitText(*product(name));
    // A limit without an end is tried after 400 days and must still hold.
    pass((days ? days : 400) * kDay);
    enter();
    showOnShelf(name);
    EXPECT_EQ(driver().tap(std::string(name) + "/Button_Buy"), days > 0);
  }
}

TEST_F(JourneyShop, BoxesAreFreeNowAndThenAndCostWhatTheySay) {
  enter();
  const int box = product("g_normal")->priceTier, ten = product("g_rare10")->priceTier;
  // Exactly the price of one box, so a free box that was charged would show.
  player()->setGold(box);
  player()->setDia(ten);
  hub()->GoToBuyGacha();
  step(0.5);
  EXPECT_EQ(part("g_rare10", "Text_Cost"), UtilManager::numberWithComma(ten));
  EXPECT_EQ(part("g_normal", "Text_Cost"), kFree);
  buy("g_normal");
  openChest();
  // Not less than before, but maybe more, since the chest can hold gold.
  EXPECT_GE(player()->getGold(), box);
  EXPECT_EQ(part("g_normal", "Text_Cost"), UtilManager::numberWithComma(box));
  // The next free box comes after ten minutes, so the time left begins with a 9.
  EXPECT_EQ(part("g_normal", "Text_Limit").substr(0, 9), "Free in 9");
  pass(600);
  // A little over a second, so the row can renew its text.
  step(1.1);
  EXPECT_EQ(part("g_normal", "Text_Cost"), kFree);

  // Ten of them for what is on the button, though the game ends before the chest is open.
  const int64_t dia = player()->getDia();
  // One number for all treasures, in which a level weighs a thousand pieces, so a gain shows in
  // levels as well as in pieces.
  const auto treasures = [] {
    int64_t sum = 0;
    for (const ObjTrePet& one : player()->dataTrePet.treasures) sum += one.getLevel() * 1000 + one.getCount();
    return sum;
  };
  buy("g_rare10");
  // The chest can give dia back, so up to 1000 are allowed for.
  EXPECT_LE(player()->getDia(), dia - ten + 1000);
  const int64_t won = treasures();
  EXPECT_GT(won, 0);
  // The chest is never opened here; its content has to be stored with the purchase.
  settle();
  enter();
  EXPECT_EQ(treasures(), won);
}

}  // namespace
}  // namespace game
