// Somebody with an average hand plays from the first start to the last land. A line a land tells how long it
// takes and what pays there: the server's tables are tuned with it.
// A clumsy hand is half as accurate, and slower. The first lands tell most; without trials they take minutes.
//
// She comes by four times a day, fishes as long as she has hearts, then stands on the jetty for a while. She
// buys what is cheap beside her next level, then the level, and tries a boss as soon as the game calls him
// fit for her. The last column tells in how many trials she wins at the very level that it names, and with
// which health he would win every second time.
//
// In the morning she buys all the sweep tickets that the shop has for her that day, and uses them where her
// last boss lives. Beside their gold a line tells what they cost, and what they paid, most of it in the fish
// book.
//
// Boss stages are played on the real water, every one. So are the first few others at each strength; the rest
// of those pay what these have paid on average, in the coins of the moment. Five minutes on the real jetty
// tell what it pays in a land. The lessons, the way over the sea and between the screens, and the day's gifts
// count with an estimate. Not played: the kraken, fishing spots, and a guild.
#include <algorithm>
#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "bench/AverageHand.h"
#include "bench/programs/Words.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "engine/Widget.h"
#include "game/aquarium/FishbowlLayer_Book.h"
#include "game/castle/BuildObject.h"
#include "game/core/Application.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/data/DataMap.h"
#include "game/data/Goods.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/hub/SweepResult.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/GoalsLayer.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/stage/PlayScene.h"
#include "game/stage/RunPrice.h"
#include "game/stage/RunResult.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;

constexpr int kVisits[] = {8 * 3600, 12 * 3600 + 1800, 18 * 3600, 21 * 3600 + 1800};  // seconds of a day
constexpr int kDay = 86400;
constexpr double kLessons = 720, kSailing = 180;  // before the first land, and to the boss of each
constexpr double kBetweenRuns = 30, kSweep = 6, kOnJetty = 300, kMeasured = 300;  // likewise
constexpr int kSameStrength = 10;                                                 // levels
constexpr int kThrift = 3;      // she buys what costs at most such a part of her next level
constexpr int kJobs = 40;       // dia a day
constexpr float kGifts = 1400;  // gold a day, of the calendar and for playing

struct Manner {
  Skill skill;
  unsigned seed;
  int played, trials;
};

struct Line {
  double hours = 0;
  int hearts = 0, tries = 0;
  double fished = 0, jetty = 0, grown = 0, given = 0, swept = 0;  // gold
  double ticketsCost = 0, sweepsPaid = 0;                         // dia
};

class Voyage {
 public:
  explicit Voyage(const Manner& manner) : manner_(manner), hand_(journey_.driver, manner.seed, manner.skill) {
    Random::seed(manner.seed);
    Random::seedPlain(manner.seed);
    journey_.crew = true;
    journey_.enterHub(R"("player": {"level": 1, "gold": 0, "heart": 10, "map": 1})");
  }

  void sail(int last) {
    std::puts(
        "                                         gold                                         "
        "gold an hour       tickets (dia)      boss at the");
    std::puts(
        "land  hours  days  hearts  tries  level     fished    jetty   castle    gifts    swept"
        "    fishing    jetty    cost    paid    named level");
    for (int land = 1; land <= last; ++land) {
      enter(land);
      line_.hours = ((land == 1 ? kLessons : 0) + kSailing) / 3600;
      while (data()->isMapState(land) < kMapCleared) live(land);
      report(land);
    }
  }

 private:
  static constexpr int kFits = 5;  // levels below the one that the game names: there she tries the boss
  static int64_t now() { return UtilManager::getServerNowTime(); }

  void enter(int land) {
    line_ = {};
    landBegan_ = now();
    jettyPays_ = -1;
    triesFrom_ = 0;
    if (ObjMapData* page = player()->getMapPage(land); page->map_clear < kMapOpen) page->map_clear = kMapOpen;
    maps()->loadMapData(format("Map%d", land));
  }

  // A run, or the wait for the next heart.
  void live(int land) {
    data()->addDueHearts();
    if (player()->getHeart() < 1) return goAway(land);
    const int level = player()->getLevel();
    const bool mayTry = maps()->getBossCount(land) > 0 || player()->getDia() >= kRunDia;
    const bool isFit = level >= std::max(levelOf(land) - kFits, triesFrom_);
    isFit&& mayTry ? tryBoss(land) : fish(land);
    data()->requestCheckGameTimeData(false);
    takeGoals();
    spend();
  }

  double coin() const { return stats()->getNowGoldData() / 100 * maps()->getCoinValue(); }

  void tryBoss(int land) {
    ++line_.tries;
    play(land, StageMode::Boss);
    // Who loses twice grows first.
    if (line_.tries % 2 == 0) triesFrom_ = player()->getLevel() + 1;
  }

  double play(int land, StageMode mode) {
    const int64_t before = player()->getGold(), begun = now();
    hand_.play(land, mode);
    const double won = static_cast<double>(player()->getGold() - before);
    const double seconds = static_cast<double>(now() - begun);
    count(won, seconds);
    return seconds;
  }

  void count(double won, double seconds) {
    journey_.pass(kBetweenRuns);
    line_.hours += (seconds + kBetweenRuns) / 3600;
    line_.fished += won;
    fishedSeconds_ += seconds + kBetweenRuns;
    ++line_.hearts;
  }

  // A few real runs at each strength; then what they have paid, in coins.
  void fish(int land) {
    Sample& known = samples_[{land, player()->getLevel() / kSameStrength}];
    if (manner_.played == 0 || known.runs < manner_.played) {
      const double before = line_.fished, coins = coin();
      known.seconds += play(land, StageMode::Normal);
      known.coins += (line_.fished - before) / coins;
      ++known.runs;
      return;
    }
    const auto won = static_cast<int64_t>(known.coins / known.runs * coin());
    data()->spendHeart();
    data()->plusUserData(Purse::Gold, won, false);
    const double seconds = known.seconds / known.runs;
    journey_.pass(seconds);
    count(static_cast<double>(won), seconds);
  }

  // --- between her visits

  void goAway(int land) {
    measureJetty();
    const auto won = static_cast<int64_t>(jettyPays_ * kOnJetty);
    data()->plusUserData(Purse::Gold, won, false);
    line_.jetty += static_cast<double>(won);
    line_.hours += kOnJetty / 3600;
    journey_.pass(kOnJetty);

    const int64_t today = data()->getTodayStartTime(), second = now() - today;
    const auto* next = std::upper_bound(std::begin(kVisits), std::end(kVisits), second);
    const bool tomorrow = next == std::end(kVisits);
    journey_.pass(static_cast<double>(today + (tomorrow ? kDay + kVisits[0] : *next) - now()));
    if (tomorrow) beginDay();
    collect();
    if (tomorrow && land > 1) sweep(land);
    spend();
  }

  void measureJetty() {
    if (jettyPays_ >= 0) return;
    hubMemory()->ReturnToMapFlag = 0;
    Director::get().replace(MasterScene::createScene());
    journey_.driver.until([] { return Application::CurrentMasterScene.get() != nullptr; });
    const int64_t before = player()->getGold();
    journey_.driver.step(kMeasured);
    jettyPays_ = static_cast<double>(player()->getGold() - before) / kMeasured;
    player()->setGold(before);
  }

  void beginDay() {
    achievements()->dataAchieve.resetQuestPage();
    data()->plusUserData(Purse::Dia, kJobs, false);
    const auto gifts = static_cast<int64_t>(kGifts * player()->getGoldIncreaseMap());
    data()->plusUserData(Purse::Gold, gifts, false);
    line_.given += static_cast<double>(gifts);
    open(kBoxNormal, 3);
    open(kBoxRare, 1);
    open(kBoxMap, 3);
  }

  void open(int kind, int count) {
    const int64_t before = player()->getGold();
    std::map<std::string, int> pets;
    for (SummonSlot& slot : drawSummonBoxes(kind, count)) grantSummonSlot(kind, slot, pets);
    stats()->resetValue();
    line_.given += static_cast<double>(player()->getGold() - before);
  }

  // What castle and aquarium have made meanwhile.
  void collect() {
    const int64_t before = player()->getGold();
    for (ObjBuild& building : player()->dataBuild.buildings) {
      const std::optional<Production> goods = productionOf(building.getOption(-1));
      if (!goods) continue;
      for (ObjBuild::Copy& copy : building.copies) {
        if (copy.state != kCopyInstalled || now() - copy.time < building.period * 3600) continue;
        copy.time = now();
        data()->plusUserData(goods->purse, goods->amount, false);
      }
    }
    for (int number = 1; number <= static_cast<int>(player()->bowls.size()); ++number) tend(number);
    line_.grown += static_cast<double>(player()->getGold() - before);
  }

  void tend(int number) {
    StructBowl& bowl = *ownBowl(number);
    if (bowl.level < 1) return;
    const BowlGold earned(bowl, number);
    data()->plusUserData(Purse::Gold, earned.gold, false);
    bowl.savegold = 0;
    bowl.time = earned.since;
    for (const ObjAchieve& fish : achievements()->dataAchieve.fishes) {
      if (fish.getNowLevel() < 1 ||
          static_cast<int>(bowl.fish.size()) >= player()->getMaxSizeInBowl(number, bowl.level))
        continue;
      if (player()->countFishAllBowl(fish.name) >= fish.getNowLevelFishCount()) continue;
      bowl.fish.push_back(fish.name);
      bowl.time.push_back(now());
    }
  }

  // --- dia

  void sweep(int land) {
    takeGoals();
    maps()->loadMapData(format("Map%d", land - 1));
    player()->dataPlayer.trip.path = {MapTiles(*TileMap::create(maps()->getMapFile())).boss.front()};
    ShopInfo& pack = *player()->dataShopInfo.findShopInfoData("c_itemboss");
    DataShopInfo::checkResetLimit(&pack);
    const auto price = static_cast<int64_t>(pack.getMoneyAmount());
    while (pack.isEnableBuy() && player()->getDia() >= price) {
      pack.buyProcess(false);
      data()->pay(Purse::Dia, price, false);
      line_.ticketsCost += static_cast<double>(price);
      for (int ticket = 0; ticket < findGoods(pack.name)->sweep; ++ticket) useTicket();
    }
    maps()->loadMapData(format("Map%d", land));
  }

  void useTicket() {
    SweepResult won;
    won.calculateResults();
    const int64_t gold = withBonus(won.GoldTotal, stats()->getNowGoldData());
    payCatch({.gold = gold, .dia = won.DiaTotal, .tstone = won.TStoneTotal});
    journey_.pass(kSweep);
    line_.hours += kSweep / 3600;
    line_.swept += static_cast<double>(gold);
    line_.sweepsPaid += static_cast<double>(won.DiaTotal + raiseFish());
  }

  int64_t raiseFish() {
    int64_t dia = 0;
    for (ObjAchieve& fish : achievements()->dataAchieve.fishes) {
      while (!fish.isLevelMax() && fish.Count >= fish.getAchieveNowMax()) {
        dia += getRewardDiaNumber(fish.name, fish.getNowLevel() + 1);
        fish.setFishAchieveNowReward();
      }
    }
    data()->plusUserData(Purse::Dia, dia, false);
    return dia;
  }

  void takeGoals() {
    for (ObjAchieve& goal : achievements()->dataAchieve.achievements) {
      while (goal.getAchieveNowMaxIndex() >= 0 && goal.Count >= goal.getAchieveNowMax()) {
        data()->plusUserData(Purse::Dia, achievementReward(goal), false);
        goal.setRewardNext();
      }
    }
    raiseFish();
  }

  // --- what she buys: the cheapest first, as long as it costs less than the next level

  struct Offer {
    int64_t price;
    std::function<void()> take;
  };

  void spend() {
    while (buy("dia", player()->getDia()) || buy("TStone", player()->getTStone())) {
    }
    const auto rareBox =
        static_cast<int64_t>(player()->dataShopInfo.findShopInfoData("g_rare")->getMoneyAmount());
    while (player()->getDia() >= 2 * rareBox) {
      data()->pay(Purse::Dia, rareBox, false);
      open(kBoxRare, 1);
    }
    for (;;) {
      const int64_t level = player()->getLevel() < 200 ? data()->getLevelUpGold(0) : INT64_MAX;
      if (buy("gold", std::min(player()->getGold(), level / kThrift))) continue;
      if (player()->getGold() < level) break;
      data()->pay(Purse::Gold, level, false);
      data()->plusUserData(Purse::Level, 1, false);
      achievements()->addAchieveCount("Level", 1, false);
    }
    stats()->resetValue();
  }

  bool buy(const char* purse, int64_t most) {
    std::vector<Offer> offers = equipment(purse);
    if (std::string_view(purse) == "gold") {
      addTreasures(offers);
      addBuildings(offers);
    }
    std::erase_if(offers, [most](const Offer& offer) { return offer.price > most; });
    if (offers.empty()) return false;
    const Offer& cheapest =
        *std::ranges::min_element(offers, {}, [](const Offer& offer) { return offer.price; });
    data()->pay(toPurse(purse), cheapest.price, false);
    cheapest.take();
    return true;
  }

  std::vector<Offer> equipment(std::string_view purse) {
    std::vector<Offer> offers;
    for (int kind = 0; kind < kEquipKinds; ++kind) {
      std::vector<int>& slots = player()->equip(static_cast<EquipKind>(kind));
      const bool byMap = kind == kEquipVehicle || kind == kEquipShip;
      for (const ObjEquip& item : player()->dataEquip.lists[kind]) {
        int& slot = slots[item.index - 1];
        const bool open = byMap ? item.levelLimit == 0 || data()->isMapState(item.levelLimit) >= kMapCleared
                                : player()->getLevel() >= item.levelLimit;
        const bool next = kind != kEquipShip || item.index == 1 || slots[item.index - 2] != kEquipNone;
        if (slot == kEquipNone && open && next && item.moneyType == purse && item.getMoney() > 0)
          offers.push_back({item.getMoney(), [&slot] { slot = kEquipOwned; }});
      }
    }
    return offers;
  }

  static void addTreasures(std::vector<Offer>& offers) {
    for (ObjTrePet& treasure : player()->dataTrePet.treasures)
      if (treasure.isEnableLevelUp())
        offers.push_back({treasure.getNowNeedMoneyMax(), [&treasure] { treasure.setLevelup(); }});
  }

  static void addBuildings(std::vector<Offer>& offers) {
    for (ObjBuild& building : player()->dataBuild.buildings) {
      if (building.isLimit()) continue;
      if (building.enableBuy() && building.getMoneyType(0) == "gold") {
        auto build = [&building] {
          const int copy = building.getBuyIndex();
          building.processBuy(copy);
          building.processSelect(copy, {1, 1});
          building.copies[copy].time = now();
        };
        offers.push_back({building.getMoneyAmountInt(0), build});
      }
      if (building.getTotalBuyCount() > 0 && building.enableLevelUp() && building.getMoneyType(-1) == "gold")
        offers.push_back({building.getMoneyAmountInt(-1), [&building] { building.levelUp(); }});
    }
  }

  // Boss stages at the level that the game names, with what she owns now: what she takes from a boss who
  // never falls. He should have the health that she beats every second time.
  struct Trial {
    int won = 0;
    float fair = 0;
  };
  Trial tryAtNamedLevel(int land) {
    const DataPlayer before = player()->dataPlayer;
    const ObjMapData page = *player()->getMapPage(land);
    const int64_t begun = now();
    int& health = maps()->getMapData()->bossHealth;
    const int real = std::exchange(health, health * 1000);
    std::vector<float> taken;
    for (int i = 0; i < manner_.trials; ++i) {
      player()->setLevel(levelOf(land));
      player()->setHeart(10);
      hand_.play(land, StageMode::Boss);
      taken.push_back(hand_.damage);
    }
    health = real;
    std::ranges::sort(taken);
    player()->dataPlayer = before;
    player()->dataPlayer.heart_timer += now() - begun;
    *player()->getMapPage(land) = page;
    landBegan_ += now() - begun;
    const auto won =
        std::ranges::count_if(taken, [real](float one) { return one >= static_cast<float>(real); });
    return {static_cast<int>(won), taken.empty() ? 0 : taken[taken.size() / 2]};
  }

  void report(int land) {
    const Trial trial = tryAtNamedLevel(land);
    measureJetty();
    std::printf(
        "%4d %6.1f %5.1f %7d %6d %6d %10.0f %8.0f %8.0f %8.0f %8.0f %10.0f %8.0f %7.0f %7.0f %7d of %d "
        "(%.0f)\n",
        land, line_.hours, static_cast<double>(now() - landBegan_) / kDay, line_.hearts, line_.tries,
        player()->getLevel(), line_.fished, line_.jetty, line_.grown, line_.given, line_.swept,
        line_.fished / fishedSeconds_ * 3600, jettyPays_ * 3600, line_.ticketsCost, line_.sweepsPaid,
        trial.won, manner_.trials, trial.fair);
    std::fflush(stdout);
    fishedSeconds_ = 0;
  }

  struct Sample {
    int runs = 0;
    double coins = 0, seconds = 0;
  };

  phone::Journey journey_{{.steady = true}};
  Manner manner_;
  AverageHand hand_;
  std::map<std::pair<int, int>, Sample> samples_;  // by land and strength
  Line line_;
  int triesFrom_ = 0;  // the level
  int64_t landBegan_ = 0;
  double jettyPays_ = -1;  // gold a second
  double fishedSeconds_ = 0;
};

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "[clumsy] [last land] [seed] [runs played of a kind; 0: all] [trials]");
  Manner manner{.skill = words.take("clumsy") ? kClumsy : kAverage};
  const int last = words.number(kLands);
  manner.seed = words.number(1);
  manner.played = words.number(2);
  manner.trials = words.number(20);
  words.end();
  if (last > kLands) words.refuse();
  Voyage(manner).sail(last);
}
