// What the sea takes and gives: numbers that players feel, on the real stage.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PetObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/ui/Artwork.h"
#include "game/worldboss/WorldBossScene.h"
#include "tests/player/Device.h"

namespace game {
namespace {

// Nothing swims there and nothing hurts, so that only what a test does counts.
constexpr const char* kCalmSea = R"({"Map1": {"l": 1, "bf": ["Boss_1"]}})";
// Every list holds a single kind, so whatever a draw asks for there is something to send up, and
// its category alone tells which share of the draw was hit.
constexpr const char* kFullSea = R"({"Map1": {"l": 1, "bf": ["Boss_1"], "nf": ["Normal_1"], "rf": ["Rare_1"],
                                              "sf": ["Special_Blowfish"], "tf": ["Trash_Can"]}})";
// Shares of health in these tests are parts of this number: a fifth is 332, fifteen per cent 249,
// a twentieth 83.
constexpr int kHealth = 1660;  // at that level

// A seed with that draw of a hundred, after so many others.
uint32_t seedFor(double draw, int after = 0) {
  // Tries seeds from 1 upwards, throws away as many draws as asked and looks at the next one. It
  // finds a draw to within 0.05, so 84.1 gives something between 84.05 and 84.15, still above a
  // border at 84. The loop has no other end: a draw outside 0 to 100 would keep it running. It
  // leaves the generator used, so callers have to seed it with the result.
  for (uint32_t seed = 1;; ++seed) {
    Random::seed(seed);
    for (int i = 0; i < after; ++i) Random::draw();
    if (std::abs(Random::unit() * 100 - draw) < 0.05) return seed;
  }
}

// Gives each test the same start: a sea without fish, no pets, treasures at level 0 and an angler
// of level 50. A test then calls play for a trip or meetKraken for the fight, and may do so again
// for each of its cases, since both set up a new scene.
class Rules : public testing::Test {
 protected:
  Rules() {
    Director::get().shutDown();
    artwork()->addCostumePlist();
    artwork()->addMainPlist();
    artwork()->addNoramlArmature(true);
    artwork()->addRareArmature(true);
    artwork()->addBossArmature(true);
    artwork()->addSpecialArmature(true);
    artwork()->addTrashArmature(true);
    artwork()->addPetArmature(true);
    artwork()->addEffectArmature(true);
    sail(kCalmSea);
    player()->setPetData({});
    ownTreasures(false);
    player()->setUserData(Json::parse(R"({"level": 50, "gender": 1, "heart": 9})"), false);
    StatsManager::getInstance()->resetValue();
  }
  ~Rules() override {
    Director::get().shutDown();
    Armature::forgetAll();
  }

  // Only a stage made afterwards is sure to have the new sea, so this comes before play.
  static void sail(const char* sea) {
    GameData::SaveGameData(DB_DOWN_MAP, sea);
    maps()->loadMapData("Map1");
  }
  // A failed ASSERT in here leaves this function but not the test that called it, which goes on
  // with its next line.
  void play(StageMode mode = StageMode::Normal) {
    Director::get().run(PlayScene::createScene(1, mode));
    ASSERT_TRUE(until([] { return stage()->isRunning(); }));
  }
  void meetKraken() {
    artwork()->addPlayerSpineAtlas();
    player()->setWorldBoss(Json::parse(R"({"level": 1})"));
    Director::get().run(WorldBossScene::createScene());
    ASSERT_TRUE(until([] { return fight()->isRunning(); }));
  }
  // Until the kraken does one of these, while she only watches.
  void awaitKraken(std::initializer_list<int> states) {
    // Her health is filled up before each frame, because the condition is asked before each step.
    // Without that the kraken could end the fight before he comes to the state that is awaited.
    ASSERT_TRUE(until([&] {
      fight()->getPlayer()->setHP(kHealth);
      return std::ranges::count(states, fight()->boss()->state()) > 0;
    }));
  }
  void step(double seconds) { device.step(seconds); }
  template <class F>
  bool until(F done) {
    // Gives up after 3600 frames. The condition is asked before each frame and once more for the
    // answer, so it runs at least twice even when it holds at once; one with side effects, such as
    // a new seed, has to bear that.
    for (int i = 0; i < 3600 && !done(); ++i) step(kFrame);
    return done();
  }
  static PlayScene* stage() { return Application::CurrentPlayScene; }
  static WorldBossScene* fight() { return Application::CurrentWorldBossScene; }
  // The score of 10 is what the combo test counts on. The pointer returned is the last of the
  // stage's own list, so it is good only as long as the stage keeps the fish.
  static FishObject* swimmer(const char* key, FishCategory category, Vec2 start = {568, 200}) {
    FishPlan plan;
    plan.key = key;
    plan.category = category;
    plan.score = 10;
    plan.start = start;
    stage()->addFish(make<FishObject>(stage(), plan));
    return stage()->getFishes().back();
  }
  // What swims up next when that is drawn of 99.
  FishObject* next(double draw) {
    // Walks over a copy, since removeFishObject changes the list itself. Each fish has to leave
    // both the list and the scene.
    for (const Ptr<FishObject>& fish : std::vector(stage()->getFishes())) {
      stage()->removeFishObject(fish);
      fish->removeFromParent();
    }
    // The draw is stretched from 99 to a hundred, as seedFor counts: 8 becomes 8.08, and 0.0808 of
    // 99 is 8 again.
    const uint32_t seed = seedFor(draw * 100 / 99, 1);  // the sea draws first how many come
    // Seeded afresh before each frame, so that whichever frame brings the fish starts from the
    // same draws, however many were used up in the frames before.
    until([&] {
      Random::seed(seed);
      return !stage()->getFishes().empty();
    });
    return stage()->getFishes().front();
  }
  static int secondsLeft() {
    // Reads the clock as the player sees it, in whole seconds: "1:30" gives 90. Comparisons
    // therefore allow for one second.
    int minutes = 0, seconds = 0;
    std::sscanf(stage()->find<Text>("Text_Timer")->text().c_str(), "%d:%d", &minutes, &seconds);
    return minutes * 60 + seconds;
  }
  // Each has one level; then nobody needs pieces of it any more.
  static void ownTreasures(bool grown) {
    // The bool becomes the level, 0 or 1, and with NCnt holding one entry level 1 is the last. The
    // list is made anew first, so nothing of the case before remains.
    player()->setTreasureData({});
    for (ObjTrePet& treasure : player()->dataTrePet.treasures) {
      treasure.NCnt = {9};
      treasure.Lv = grown;
    }
  }
  // What has been let fall, by type.
  static std::map<int, int> lying() {
    // Counts objects, not what they are worth. The map is sorted by type, which is what gives the
    // text in ACatchLetsFallWhatItsKindSays its fixed order.
    std::map<int, int> all;
    for (const Ptr<Node>& node : stage()->children())
      if (const auto* goods = dynamic_cast<GoodsObject*>(node.get())) ++all[goods->type()];
    return all;
  }

  Device device;
};

// The smallest ship is 242 by 188: its deck begins 19 points below its middle, which lies at 465.
TEST_F(Rules, AFishIsLandedAsSoonAsItTouchesTheDeck) {
  play();
  struct Case {
    float beside, from;  // the ship's middle; and how high it was
    bool landed;
    const char* key = "Normal_1";
  };
  constexpr const char* kSlim = "Special_Villain";  // a good deal slimmer than his picture
  const Ship& ship = *stage()->getShip();
  for (const Case& c : {Case{0, 520, true}, Case{-150, 520, true}, Case{150, 520, true},
                        Case{-200, 520, false}, Case{200, 520, false}, Case{0, 490, false},
                        Case{140, 520, true, kSlim}, Case{150, 520, false, kSlim}}) {
    SCOPED_TRACE(testing::Message() << c.key << " " << c.beside << " beside, from " << c.from);
    FishObject* fish = swimmer(c.key, FishCategory::Normal);
    const float half = fish->getFishRect().height / 2;
    Ptr<Node> hand = make<Node>();
    stage()->add(hand);
    hand->setPosition(ship.x() + c.beside, c.from);
    // The fish hangs on a plain node in place of the hook, so that the test alone decides where it
    // goes and how fast.
    fish->catched(hand, {});
    step(0.05);
    // Lowered by one point a frame, so that a landing is noticed close to where it happens.
    // Without one the loop ends at 390, well below the deck. From 490 no landing is expected even
    // amidships: the way down has to begin higher.
    while (fish->visible() && hand->y() > 390) {
      hand->setPosition(ship.x() + c.beside, hand->y() - 1);
      step(kFrame);
    }
    EXPECT_EQ(fish->visible(), !c.landed);
    if (c.landed) {
      // The fish's lower edge is meant, half its height below its middle; 465 less 19 is 446.
      EXPECT_NEAR(fish->y() - half, 446, 2);
    }
  }
}

TEST_F(Rules, CoinsComeToRestAtTheAnglersFeet) {
  play();
  stage()->getPlayer()->setX(-500);  // he doesn't take it
  stage()->GoldGoods(1, {568, 450});
  const Ptr<Node> coin = stage()->children().back();
  float lowest = coin->y();
  // The lowest point of all 120 frames counts, not the last one, so a coin that sank too deep and
  // came up again would be found out.
  for (int i = 0; i < 120; ++i) {
    step(kFrame);
    lowest = std::min(lowest, coin->y());
  }
  EXPECT_NEAR(lowest, 380, 0.01);
}

// So many per cent of the angler's full health, at once and once, whatever he recovers otherwise.
TEST_F(Rules, APetHealsItsShareOfTheWhole) {
  struct Case {
    int percent;
    float from, to;
  };
  // A fifth of 1660 is 332, so 500 becomes 832; 45 per cent are 747, so 100 becomes 847. From 1500
  // it would be 1832, and there the full health is the limit. Five seconds would show a second
  // helping as well.
  for (const Case& c : {Case{20, 500, 832}, Case{45, 100, 847}, Case{20, 1500, kHealth}}) {
    GameData::SaveGameData(DB_DOWN_PET, format(R"({"Tovel": {"Op": ["pethp:%d"]}})", c.percent));
    player()->setPetData({});
    play();
    stage()->getPlayer()->setHP(c.from);
    constexpr int kTovel = 3;
    stage()->add(make<PetObject>(stage(), kTovel));
    step(5);
    EXPECT_NEAR(stage()->getPlayer()->getHP(), c.to, 0.1) << c.percent << " from " << c.from;
  }
}

// What its draw of a hundred says, and a coin is worth as much as any other there.
TEST_F(Rules, APetBringsOneThing) {
  struct Case {
    double draw;
    int type, value;
  };
  for (const Case& c : {Case{1, kGoodsGold, 10}, Case{65, kGoodsDia, 1}}) {
    GameData::SaveGameData(DB_DOWN_PET, R"({"Tovel": {"Op": ["petdrop:1"]}})");
    player()->setPetData({});
    play();
    constexpr int kTovel = 3;
    stage()->add(make<PetObject>(stage(), kTovel));
    step(0.9);
    // Seeded as late as possible, shortly before the pet lets something fall: whatever else drew
    // in between would take the number that is meant for it.
    Random::seed(seedFor(c.draw));
    ASSERT_TRUE(until([] { return !lying().empty(); }));
    EXPECT_EQ(lying(), (std::map<int, int>{{c.type, 1}}));
    for (const Ptr<Node>& node : stage()->children()) {
      const auto* goods = dynamic_cast<GoodsObject*>(node.get());
      // Nodes that aren't goods pass; of the goods, each has to have the value of its case.
      EXPECT_TRUE(!goods || goods->value() == c.value) << goods->value();
    }
  }
}

// Nearly always gold; both sides of each border. Pieces that nobody can use are gold, too.
TEST_F(Rules, ABoxHoldsWhatTheDrawSays) {
  struct Case {
    double draw;
    int type, count;
    bool grown = false;
  };
  // The borders lie at 84, 89, 90 and 95, and the draws a tenth to either side of them. The last
  // three rows would bring normal, rare and hero pieces, but with grown treasures each becomes the
  // usual 50 gold.
  const Case cases[] = {{0.1, kGoodsGold, 50},
                        {83.9, kGoodsGold, 50},
                        {84.1, kGoodsTreasureNormal, 20},
                        {88.9, kGoodsTreasureNormal, 20},
                        {89.1, kGoodsTreasureRare, 10},
                        {89.9, kGoodsTreasureRare, 10},
                        {90.1, kGoodsTreasureHero, 5},
                        {94.9, kGoodsTreasureHero, 5},
                        {95.1, kGoodsDia, 20},
                        {99.9, kGoodsDia, 20},
                        {86, kGoodsGold, 50, true},
                        {89.5, kGoodsGold, 50, true},
                        {92, kGoodsGold, 50, true}};
  for (const Case& c : cases) {
    ownTreasures(c.grown);
    play();
    FishObject* box = swimmer("Item_Box", FishCategory::Item);
    // The box is made before the seed is set, so making it can't use up the draw that decides what
    // it holds.
    Random::seed(seedFor(c.draw));
    box->takenFish(true);
    EXPECT_EQ(lying(), (std::map<int, int>{{c.type, c.count}})) << c.draw << (c.grown ? ", grown" : "");
  }
}

// The same seed brings the same drops, on every machine and for ever: of so many catches, by type and amount.
TEST_F(Rules, ACatchLetsFallWhatItsKindSays) {
  struct Case {
    const char* key;
    FishCategory category;
    int catches;
    const char* drops;  // "type:number of them "
  };
  // The numbers count things on the deck, so "5:25" means 25 objects of type 5 from 300 catches.
  // They hang on how many draws there are and in which order: one draw more or less in a catch
  // shifts all that follow, even if the odds stay the same.
  const Case cases[] = {{"Normal_1", FishCategory::Normal, 300, "1:226 "},
                        {"Rare_1", FishCategory::Rare, 300, "1:1739 5:25 6:4 "},
                        {"Special_Squid", FishCategory::Special, 300, "1:1611 5:28 6:4 "},
                        {"Boss_1", {}, 50, "1:3085 2:141 5:6 6:24 7:2 9:20 "}};
  for (const Case& c : cases) {
    play();
    // Seeded once for the whole row, not for each catch, so the catches differ from each other and
    // yet come out the same in each run.
    Random::seed(1);
    for (int i = 0; i < c.catches; ++i) {
      // A string_view compares the letters; two plain char pointers would compare addresses. The
      // boss isn't made from a FishPlan, so the category in his row isn't used.
      if (c.key == std::string_view("Boss_1"))
        make<BossObject>(stage())->takenFish();
      else
        swimmer(c.key, c.category)->takenFish(false);
    }
    std::string drops;
    for (const auto& [type, count] : lying()) drops += format("%d:%d ", type, count);
    EXPECT_EQ(drops, c.drops) << c.key;
  }
}

TEST_F(Rules, OnlyAGoldSpotDoublesTheGold) {
  for (const auto& [mode, paid] :
       {std::pair{StageMode::Normal, 1000}, {StageMode::GoldSpot, 2000}, {StageMode::RareSpot, 1000}}) {
    play(mode);
    // Read anew for each mode, since the purse is the same through all three trips and keeps what
    // the last one paid.
    const int64_t before = player()->getGold(), dia = player()->getDia();
    stage()->catchGoods(kGoodsGold, 1000);
    stage()->dropGoods(kGoodsDia, 3, {568, 450});
    // With no health left the trip ends. The result panel is awaited because the purse is compared
    // only once it is up.
    stage()->getPlayer()->setHP(0);
    ASSERT_TRUE(until([] { return stage()->find("Panel_Result")->visible(); }));
    EXPECT_EQ(player()->getGold() - before, paid) << static_cast<int>(mode);
    EXPECT_EQ(player()->getDia() - dia, 3) << "still in the air when the trip ended";
  }
}

// A share of the whole, at once.
TEST_F(Rules, WhatAttacksHurtsAsMuchAsItsKindSays) {
  for (const auto& [key, share] :
       {std::pair{"Special_Robot", 0.3}, {"Special_Goldbat", 0.05}, {"Special_Villain", 0.1}}) {
    play();
    constexpr Vec2 kEdge{1236, 200};  // from there they are on their way when they attack
    FishObject* foe = swimmer(key, FishCategory::Special, kEdge);
    // The villain is put on the hook first, while the robot and the bat attack as they swim.
    if (key == std::string_view("Special_Villain")) foe->catched(stage()->getHook(), {});
    // Stops at the first frame in which health is missing, so a single blow is measured: 498 from
    // the robot, 83 from the bat, 166 from the villain.
    EXPECT_TRUE(until([] { return stage()->getPlayer()->getHP() < kHealth; })) << key;
    EXPECT_NEAR(kHealth - stage()->getPlayer()->getHP(), kHealth * share, 0.1) << key;
  }
}

TEST_F(Rules, SurprisesDoAsMuchAsTheySay) {
  play();
  const int all = secondsLeft();
  Player* angler = stage()->getPlayer();
  angler->setHP(100);
  stage()->CatchProcess_Special(kItemPotion);
  EXPECT_NEAR(angler->getHP(), 100 + kHealth * 0.15, 0.1);

  // Time has to pass first. On a full clock the ten seconds would have no room and the gift
  // couldn't be seen.
  step(20);
  const int left = secondsLeft();
  stage()->CatchProcess_Special(kItemAddTime);
  step(kFrame);
  EXPECT_NEAR(secondsLeft() - left, 10, 1);
  // Some twenty seconds were gone and ten have come back, so two more gifts would overshoot by
  // about ten; the clock has to stop at what it showed at the start.
  for (int i = 0; i < 2; ++i) stage()->CatchProcess_Special(kItemAddTime);
  step(kFrame);
  EXPECT_NEAR(secondsLeft(), all, 1) << "there is never more than at the beginning";

  stage()->CatchProcess_Special(kSquid);
  // The freeze lasts about two and a half seconds: it is still on at 2.4 and over at 2.6.
  step(2.4);
  EXPECT_TRUE(stage()->isScheduled("schFreezeEffect"));
  step(0.2);
  EXPECT_FALSE(stage()->isScheduled("schFreezeEffect"));

  stage()->CatchProcess_Special(kSquid);
  // Five taps take a whole second off, so it ends at about 1.5, and 1.6 is enough to see him free.
  for (int tap = 0; tap < 5; ++tap) {
    Director::get().touchBegan(0, angler->position());
    Director::get().touchEnded(0, angler->position());
  }
  step(1.6);
  EXPECT_FALSE(stage()->isScheduled("schFreezeEffect")) << "each tap frees him a fifth of a second sooner";
}

TEST_F(Rules, ThreeCatchesHalfASecondApartArePraisedWithTheNext) {
  play();
  int heard = 0;
  Audio::setListener([&](const std::string& file) {
    for (Sound praise : {Sound::Praise1, Sound::Praise2, Sound::Praise3, Sound::Praise4})
      heard += file == SoundManager::getEffectFileName(praise);
  });
  // Ten catches at once or 0.4 seconds apart are praised three times. At 0.6 the chain breaks
  // after each catch, so nobody is praised.
  for (const auto& [apart, praised] : {std::pair{0.0, 3}, {0.4, 3}, {0.6, 0}}) {
    for (int i = 0; i < 10; ++i) {
      stage()->CatchProcess_Combo();
      step(apart);
    }
    EXPECT_EQ(std::exchange(heard, 0), praised) << apart;
    // Longer than half a second, so that the last series can't lend its catches to the next. The
    // count was set back to 0 by the exchange.
    step(1);
  }
  // The listener refers to a local variable, so it must be gone before the test is.
  Audio::setListener({});
}

TEST_F(Rules, EachHundredOfAComboAddsTheScoreOnceMore) {
  play();
  const auto score = [] { return stage()->find<Text>("Text_Score")->text(); };
  // With 98 catches counted, 10 is still 10. With 99 it is paid twice, which makes 10 + 20 = 30,
  // and without the bonus it is 10 again, which makes 40.
  for (int i = 0; i < 98; ++i) stage()->CatchProcess_Combo();
  stage()->CatchProcess_Score(10, true);
  EXPECT_EQ(score(), "10");
  stage()->CatchProcess_Combo();
  stage()->CatchProcess_Score(10, true);
  EXPECT_EQ(score(), "30");
  stage()->CatchProcess_Score(10, false);
  EXPECT_EQ(score(), "40");
}

TEST_F(Rules, WhatPlaysATrickOnTheDeckEarnsNoComboBonus) {
  for (const auto& [key, onDeck, score] : {std::tuple{"Special_Robot", true, "20"},
                                           {"Special_Goldbat", true, "20"},
                                           {"Special_Octopus", true, "10"},
                                           {"Special_Blowfish", true, "10"},
                                           {"Special_Villain", true, "10"},
                                           {"Special_Squid", true, "10"},
                                           {"Special_Octopus", false, "20"}}) {
    play();
    // With 99 catches counted the bonus is due, so a swimmer's score of 10 shows as 20 where it
    // applies and as 10 where it doesn't.
    for (int i = 0; i < 99; ++i) stage()->CatchProcess_Combo();
    swimmer(key, FishCategory::Special)->takenFish(onDeck);
    EXPECT_EQ(stage()->find<Text>("Text_Score")->text(), score) << key;
  }
}

// Both sides of each border.
TEST_F(Rules, WhatSwimsUpIsWhatTheDrawSays) {
  using enum FishCategory;
  sail(kFullSea);
  for (const auto& [mode, rare] : {std::pair{StageMode::Normal, 2}, {StageMode::RareSpot, 4}}) {
    play(mode);
    double border = 0;
    // On a normal trip rare fish reach up to 2, special ones to 7, trash to 12 and items to 13; at
    // a rare spot all the borders lie 2 higher. Normal fish take the rest, and their width of 1
    // only places the second look, at 13.9.
    for (const auto& [kind, width] :
         {std::pair{Rare, rare}, {Special, 5}, {Trash, 5}, {Item, 1}, {Normal, 1}}) {
      EXPECT_EQ(next(border + 0.1)->category(), kind) << border;
      border += width;
      EXPECT_EQ(next(border - 0.1)->category(), kind) << border;
    }
  }
}

TEST_F(Rules, TrashTakesAFifthOfHisHealth) {
  sail(kFullSea);
  play();
  // The sign is looked at after a fifth of a second, not in the same frame, so that the stage has
  // time to show or hide it.
  const auto isCombo = [&] {
    step(0.2);
    return stage()->find("Combo")->visible();
  };
  // On a normal trip trash lies between 7 and 12, so 8 brings it.
  FishObject* trash = next(8);
  stage()->CatchProcess_Combo();
  EXPECT_TRUE(isCombo());
  const float before = stage()->getPlayer()->getHP();
  trash->takenFish(true);
  EXPECT_NEAR(before - stage()->getPlayer()->getHP(), kHealth * 0.2, 0.1);
  EXPECT_FALSE(isCombo()) << "it ends with trash";

  stage()->CatchProcess_Combo();
  EXPECT_TRUE(isCombo());
  constexpr Vec2 kWater{568, 500};
  Director::get().touchBegan(0, kWater);
  Director::get().touchEnded(0, kWater);
  EXPECT_TRUE(stage()->getHook()->isFlying());
  EXPECT_FALSE(isCombo()) << "and with an empty throw";
}

// At his first level he has a strength of 500. Each blow adds a part of the angler's own health.
TEST_F(Rules, TheKrakenHurtsAsHardAsHisSkillSays) {
  meetKraken();
  Player* angler = fight()->getPlayer();
  // The second part of each sum below is a share of these 1660, so with another health none of
  // them would be right.
  ASSERT_EQ(angler->getMaxHP(), kHealth);
  // Slam takes one and a half times his strength and four tenths of her health, 750 + 664 = 1414.
  // That is less than she has, so none of the blows is cut short by her running out of health.
  for (const auto& [skill, hurt] : {std::pair{Slam, 750 + 664},
                                    {LeftArm, 625 + 415},
                                    {RightArm, 625 + 415},
                                    {FallingArms, 500 + 249},
                                    {SweepFromLeft, 250 + 83},
                                    {SweepFromRight, 250 + 83},
                                    {BothSides, 250 + 83}}) {
    // Filled up before each blow, so that the difference is the work of that blow alone.
    angler->setHP(kHealth);
    angler->cancelIncible();
    fight()->hitBySkill(skill);
    EXPECT_NEAR(kHealth - angler->getHP(), hurt, 0.1) << skill;
  }
}

// As a part of the angler's strength. With a target on the head, nothing else counts.
TEST_F(Rules, ABombHurtsTheKrakenByWhereItHits) {
  meetKraken();
  struct Case {
    bool target;
    BombObject::Kind kind;
    double times;
  };
  WorldBoss* kraken = fight()->boss();
  for (const Case& c : {Case{true, BombObject::Normal, 1.5},
                        {true, BombObject::Strong, 3},
                        {false, BombObject::Normal, 0.2},
                        {false, BombObject::Strong, 0.4}}) {
    // The same kraken takes all four bombs, so the target is set or taken away each time, and the
    // loss is measured from his health just before.
    c.target ? fight()->showTarget(WorldBossScene::Head) : fight()->hideTarget();
    const Vec2 head = kraken->getPosBone("head");
    const double before = kraken->hp();
    EXPECT_TRUE(fight()->checkHitTarget(Rect::around(head, {40, 40}), c.kind, head));
    EXPECT_NEAR(before - kraken->hp(), stats()->getNowAtkData() * c.times, 0.1) << c.target << c.kind;
  }
}

// He strikes seven seconds after he has threatened, and flinches for a moment at each blow.
TEST_F(Rules, WhoHitsTheLastTargetInTimeMakesTheKrakenDizzy) {
  for (const double early : {0.2, 2.0}) {
    meetKraken();
    awaitKraken({LeftArm, RightArm});
    // That is 6.8 seconds after the threat, with the strike close at hand, or 5, with time to
    // spare.
    step(7 - early);
    // Not all of these bones carry a target in a given attack; the ones that show are hit in turn,
    // and the last of them has to make him dizzy.
    for (const char* bone : {"legA15", "legA16", "legA17", "legA18", "legA4", "legA7", "legA8", "legA9"}) {
      const auto* target = fight()->child<Skeleton>(bone);
      if (target->visible())
        fight()->checkHitTarget(Rect::around(target->box().centre(), {40, 40}), BombObject::Normal, {});
    }
    // Past the flinch and, in the first case, past the moment of the strike too: 7.8 seconds after
    // the threat he has to be dizzy still.
    step(1);
    EXPECT_EQ(fight()->boss()->state(), Groggy) << early << " seconds before";
  }
}

TEST_F(Rules, TheFightEndsWithTheLastBlow) {
  meetKraken();
  fight()->getPlayer()->setHP(1);
  fight()->getPlayer()->cancelIncible();
  fight()->hitBySkill(Slam);
  step(0.1);  // he is still in the air
  EXPECT_FALSE(fight()->isRunning());
}

}  // namespace
}  // namespace game
