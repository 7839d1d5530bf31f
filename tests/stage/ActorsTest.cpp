// The angler, his hook, the line and the drops, in a scene that is no stage.
#include <gtest/gtest.h>

#include <cmath>

#include "engine/Director.h"
#include "engine/Random.h"
#include "game/character/SkinManager.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/StageHost.h"
#include "game/stage/VRope.h"
#include "game/ui/Artwork.h"
#include "tests/player/Device.h"

namespace game {
namespace {

constexpr Vec2 kAnglerAt{568, 369};
constexpr Vec2 kCounter{100, 600};

// Something that floats in the water and lets everything happen to it.
class Buoy : public Catchable {
 public:
  explicit Buoy(Vec2 at) { setPosition(at); }
  Rect catchRect() const override { return Rect::around(position(), {10, 10}); }
  // Once hooked it can't be caught a second time by a later collision check.
  bool isCatchable() const override { return !hooked; }
  bool isHooked() const override { return hooked; }
  // Keeps the node that took it; its parent tells whether that was the hook or the line.
  void catched(Node* by, Vec2) override {
    hooked = true;
    holder = by;
  }
  void releasedFish() override {
    hooked = false;
    ++released;
  }
  bool hooked = false;
  Node* holder = nullptr;
  int released = 0;
};

// The fixture is itself the host that the actors are given. They ask it for each other, for the
// pause, the finger and the health clock, and tests steer them by setting those members. What they
// report back is only counted or listed, so a test can tell that something happened once and not
// twice.
class Actors : public testing::Test, public StageHost {
 protected:
  Actors() {
    // Clears away whatever an earlier test left. Armatures, player data and stats must be in place
    // before the angler is made, and the angler before the hook and the line, which reach him
    // through getPlayer().
    Director::get().shutDown();
    artwork()->addEffectArmature(true);
    artwork()->addSpecialArmature(true);
    UserData::getInstance()->setUserData(Json::parse(R"({"level": 1, "gender": 1})"), false);
    StatsManager::getInstance()->resetValue();
    scene = make<Scene>();
    Director::get().run(scene);
    angler = put<Player>(this);
    angler->valueInit(kAnglerAt);
    hook = put<Hook>(this, Vec2{522, 200});
    line = put<VRope>(this);
    step(0.1);
  }
  ~Actors() override {
    // The fixture's own pointers are let go before the Director shuts down, and the armature data
    // goes last, when no figure of the scene needs it.
    scene = nullptr;
    angler = nullptr;
    hook = nullptr;
    line = nullptr;
    buoys.clear();
    Director::get().shutDown();
    Armature::forgetAll();
  }

  template <class T, class... Args>
  Ptr<T> put(Args&&... args) {
    Ptr<T> node = make<T>(std::forward<Args>(args)...);
    scene->add(node);
    return node;
  }
  void step(double seconds) { device.step(seconds); }

  Player* getPlayer() const override { return angler.get(); }
  Hook* getHook() const override { return hook.get(); }
  VRope* getLine() const override { return line.get(); }
  bool isPaused() const override { return paused; }
  bool isDragging() const override { return dragging; }
  HealthClock healthClock() const override { return clock; }
  void updateHPBar(bool) override {}
  // Adding a bool counts the loud warnings and leaves out the silent ones.
  void warnOfHealth(bool aloud) override { warnings += aloud; }
  void stopHealthWarning() override {}
  bool isEnableDead() const override { return mayDie; }
  void anglerDied() override { ++ends; }
  Band hookBand() const override { return {200, 205}; }
  bool holdsHook() const override { return false; }
  void hookDrifted(float way) override { drifted += way; }
  std::vector<Ptr<Catchable>> catchables() const override { return {buoys.begin(), buoys.end()}; }
  void castEnded() override { ++casts; }
  Vec2 goodsCounter(int) const override { return kCounter; }
  float goodsDeck() const override { return 380; }
  // Refuses a single kind, which WhatAHostDoesNotTakeIsNeverPaid relies on.
  bool takesGoods(int type) const override { return type != kGoodsDStone; }
  void insertItemResult(const std::string&, int count) override { listed += count; }
  void catchGoods(int, int value) override { paid.push_back(value); }
  void removeGoodsObject(GoodsObject*) override { ++removed; }

  // Declared before the nodes, so it is built before them and destroyed after them.
  Device device;
  Ptr<Scene> scene;
  Ptr<Player> angler;
  Ptr<Hook> hook;
  Ptr<VRope> line;
  std::vector<Ptr<Buoy>> buoys;
  bool paused = false, dragging = false, mayDie = true;
  // Health stands still unless a test sets the clock to Running, so that poison, for one, can be
  // measured alone.
  HealthClock clock = HealthClock::Held;
  int warnings = 0, ends = 0, casts = 0, listed = 0, removed = 0;
  float drifted = 0;
  std::vector<int> paid;
};

// --- the line

// The two ends of what is drawn, from the rod's to the hook's.
std::pair<Vec2, Vec2> endsOf(const VRope& line) {
  // A segment's position is its middle. From there half its scaled width leads along its direction
  // to the end; the rotation is in degrees and turns the other way than cos and sin, hence the
  // minus.
  auto end = [](const Sprite& segment, float side) {
    float angle = -segment.rotation() * static_cast<float>(kPi) / 180;
    float half = segment.size().width * segment.scaleX() / 2;
    return segment.position() + Vec2{std::cos(angle), std::sin(angle)} * (half * side);
  };
  // Segments are laid from the hook towards the rod, so the rod's end is the far side of the first
  // and the hook's end the near side of the last.
  return {end(*line.segments().front(), 1), end(*line.segments().back(), -1)};
}

TEST_F(Actors, TheLineStaysTiedHoweverFarTheHookFlies) {
  // The hook hangs 400 and 100 below the rod, 20 beside it, and about 1131 away up to the right.
  for (Vec2 hookAt : {Vec2{100, 100}, Vec2{100, 400}, Vec2{120, 500}, Vec2{900, 1300}}) {
    Vec2 rod{100, 500};
    line->resetWithPoints(rod, hookAt);
    // Thirty updates let the rope come to rest before its ends are measured.
    for (int i = 0; i < 30; ++i) line->updateWithPoints(rod, hookAt);
    line->updateSprites();
    auto [first, last] = endsOf(*line);
    EXPECT_LT(first.distance(rod), 1) << hookAt.x << " " << hookAt.y;
    EXPECT_LT(last.distance(hookAt), 1) << hookAt.x << " " << hookAt.y;
  }
}

// Also while it is swung: the figure moves after the line's own step.
TEST_F(Actors, TheLineStaysAtTheTipOfASwungRod) {
  angler->pullPole();
  for (int i = 0; i < 30; ++i) {
    // The line is updated before the step on purpose, so the rod's tip has moved on by the time
    // the ends are compared.
    line->updateWithPoints(angler->getPolePoint(), hook->tip());
    step(kFrame);
    EXPECT_LT(endsOf(*line).first.distance(angler->getPolePoint()), 1) << i;
  }
}

TEST_F(Actors, APausedLineMovesOnlyByForce) {
  line->resetWithPoints({100, 500}, {100, 340});
  line->pauseBranch();
  std::vector<Vec2> before = line->points();
  line->updateWithPoints({300, 500}, {100, 340});
  EXPECT_EQ(line->points(), before);
  // The last argument forces the update through the pause; without it the points stayed exactly as
  // they were.
  line->updateWithPoints({300, 500}, {100, 340}, true);
  EXPECT_NE(line->points(), before);
}

// --- the hook

TEST_F(Actors, TheHookFollowsTheRodInStepsThatFitTheDistance) {
  struct Case {
    float gap, step;
  };
  // The gap is the rod's x less the hook's, so a positive one pulls the hook to the right. At 9 it
  // stays where it is, and the step grows with the distance: half a unit at 15, 4 at 150, 13 at
  // 250.
  for (Case c : {Case{9, 0}, Case{-15, -0.5f}, Case{150, 4}, Case{-150, -4}, Case{250, 13}}) {
    // The height lies within hookBand(), from 200 to 205.
    hook->setPosition(angler->getPolePoint().x - c.gap, 202);
    float before = hook->x();
    step(kFrame);
    EXPECT_NEAR(hook->x() - before, c.step, 0.01) << c.gap;
  }
}

TEST_F(Actors, TheHookDriftsToItsDepthUnlessAFingerHoldsIt) {
  // Ends whatever the hook was doing, so that only the drift can move it.
  hook->stopActions();
  hook->setY(260);
  drifted = 0;
  dragging = true;
  step(0.5);
  EXPECT_EQ(hook->y(), 260);
  dragging = false;
  step(0.25);
  // 30 units in a quarter of a second are 120 a second. The tolerance allows for a frame more or
  // less.
  EXPECT_NEAR(hook->y(), 230, 2.1);
  // The host is told of the way downwards as a positive number, and the parts must add up to the
  // whole.
  EXPECT_NEAR(drifted, 260 - hook->y(), 0.01);
  // A second would be enough for 120 units, but the hook has to stop within the band after fewer
  // than 30.
  step(1);
  EXPECT_LE(hook->y(), 205);
  EXPECT_GE(hook->y(), 200);
}

TEST_F(Actors, ACastCarriesWhatTheHookAndTheLineTouch) {
  // Draws the line straight from rod to hook first, so that the stick whose place is taken next
  // lies where the line will be.
  line->resetWithPoints(angler->getPolePoint(), hook->tip());
  line->updateSprites();
  Vec2 middle = line->sticks()[12]->position();
  const Vec2 point = hook->position() - Vec2{0, 60};  // of the hook, where the bait hangs
  // One at the hook's point, one halfway up the line and one out of reach of both.
  buoys = {put<Buoy>(point), put<Buoy>(middle), put<Buoy>(Vec2{1000, 100})};
  EXPECT_TRUE(hook->checkCollision());
  EXPECT_EQ(buoys[0]->holder->parent(), hook);
  EXPECT_EQ(buoys[1]->holder->parent(), line);
  EXPECT_FALSE(buoys[2]->hooked);

  // Remembers the side the hook starts from, since the cast has to bring it down on the other side
  // of the angler.
  bool fromTheLeft = hook->x() < angler->getPolePoint().x + 60;
  hook->hookMoveAction();
  EXPECT_TRUE(hook->isFlying());
  step(0.7);
  EXPECT_GT(hook->y(), 640);
  hook->hookMoveAction();  // nothing: one is under way
  step(0.75);
  EXPECT_FALSE(hook->isFlying());
  // Flying ends when the hook comes down, casting somewhat later, within the next 0.6 seconds. The
  // catch is already released and the cast reported by then.
  EXPECT_TRUE(hook->isCasting());
  EXPECT_EQ(casts, 1);
  EXPECT_EQ(buoys[0]->released, 1);
  EXPECT_EQ(buoys[2]->released, 0);
  EXPECT_EQ(hook->x() > angler->x(), fromTheLeft);
  step(0.6);
  EXPECT_FALSE(hook->isCasting());
}

// --- drops

TEST_F(Actors, ADropIsPaidOnceWhetherTheAnglerTakesItOrNot) {
  struct Case {
    int type;
    bool touched;
  };
  // A drop nobody touches is paid too. The untouched cases put the angler far outside at -500.
  for (Case c : {Case{kGoodsGold, false}, Case{kGoodsGold, true}, Case{kGoodsDia, false},
                 Case{kGoodsDia, true}, Case{kGoodsPotion, false}}) {
    paid.clear();
    removed = 0;
    angler->setPosition(c.touched ? kAnglerAt : Vec2{-500, 369});
    Ptr<GoodsObject> goods = put<GoodsObject>(c.type, 7, Vec2{568, 450});
    ASSERT_TRUE(goods->createGoods(this, false));
    // A limit of 600 frames, so that a drop that is never removed fails the test and doesn't hang
    // it.
    for (int i = 0; i < 600 && !goods->isRemoved(); ++i) {
      // He runs after it as soon as it lies there.
      if (c.touched && goods->y() <= 381) angler->setX(goods->x());
      step(kFrame);
    }
    EXPECT_EQ(paid, std::vector<int>{7}) << c.type << c.touched;
    EXPECT_FALSE(goods->visible());
    // A paid drop is hidden at once but leaves the scene only about two seconds later, when the
    // host is told.
    step(2.1);
    EXPECT_EQ(removed, 1);
    EXPECT_EQ(goods->parent(), nullptr);
  }
}

TEST_F(Actors, WhatAHostDoesNotTakeIsNeverPaid) {
  Ptr<GoodsObject> goods = put<GoodsObject>(kGoodsDStone, 1, Vec2{568, 450});
  EXPECT_FALSE(goods->createGoods(this, false));
  step(5);
  EXPECT_TRUE(paid.empty());
}

TEST_F(Actors, APausedDropWaits) {
  angler->setPosition({-500, 369});
  Ptr<GoodsObject> goods = put<GoodsObject>(kGoodsGold, 7, Vec2{568, 450});
  goods->createGoods(this, false);
  step(0.2);
  // After 0.2 seconds the drop is still on its way, and ten seconds of pause would be more than
  // enough to finish it.
  goods->pauseBranch();
  Vec2 at = goods->position();
  step(10);
  EXPECT_EQ(goods->position(), at);
  goods->resumeBranch();
  step(4);
  EXPECT_EQ(paid.size(), 1u);
}

// --- the angler

TEST_F(Actors, PoisonBitesTenTimes) {
  float full = angler->getMaxHP();
  angler->poisonStart();
  // Each bite takes 3 percent of full health, the first one at once: of 100 there are 97 left, and
  // after five more in five seconds 82.
  EXPECT_NEAR(angler->getHP(), full * 0.97f, 0.1);
  step(5.1);
  EXPECT_NEAR(angler->getHP(), full * 0.82f, 0.1);
  angler->poisonStart();  // begins anew, and doesn't run twice
  // Ten bites from 82 take another 30 and leave 52. If the first poisoning still ran beside the
  // new one, less would be left.
  step(12);
  EXPECT_NEAR(angler->getHP(), full * 0.52f, 0.2);
}

// By half of what the map says a second, and by as much more after each half minute, eleven times. Time in
// which nothing can hurt him doesn't count.
TEST_F(Actors, HealthDrainsFasterEachHalfMinute) {
  // With 10 on the map the drain begins at 5 a second and rises by 5 each time: 5 + 11 * 5 = 60,
  // where it stays.
  GameData::SaveGameData(DB_DOWN_MAP, R"({"Map1": {"d": 10}})");
  maps()->loadMapData("Map1");
  player()->setUserData(Json::parse(R"({"level": 50, "gender": 1})"), false);
  // Called again so that the health follows the new level; a stretch of 15 seconds takes up to 15
  // * 60 = 900.
  angler->valueInit(kAnglerAt);
  clock = HealthClock::Running;
  const float full = angler->getMaxHP();
  // Fills the health up before each stretch, so the losses don't add up, while the drain's own
  // clock runs on.
  auto lostIn = [&](double seconds) {
    angler->setHP(full);
    step(seconds);
    return full - angler->getHP();
  };
  angler->setInvincible(60);
  // If these 45 seconds counted, the first rate below would already be 10 and not 5.
  EXPECT_EQ(lostIn(45), 0);
  angler->cancelIncible();
  for (float rate : {5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 60, 60}) {
    EXPECT_NEAR(lostIn(15), 15 * rate, 0.1);
    EXPECT_NEAR(lostIn(15), 15 * rate, 0.1);
  }
}

TEST_F(Actors, HeDiesOnceAndNotWhileACastMaySaveHim) {
  clock = HealthClock::Running;
  angler->setHP(0);
  mayDie = false;
  // Many frames pass at zero health, and in each the host's isEnableDead() holds his death back.
  step(1);
  EXPECT_FALSE(angler->isDead());
  mayDie = true;
  step(1);
  EXPECT_TRUE(angler->isDead());
  // The second just passed also has many frames after his death, and the host must hear of it once
  // only.
  EXPECT_EQ(ends, 1);
}

TEST_F(Actors, LowHealthIsSaidAloudOnce) {
  clock = HealthClock::Running;
  angler->setHP(angler->getMaxHP() * 0.1f);
  step(2);
  EXPECT_EQ(warnings, 1);
}

// --- equipment

TEST(Skin, ARandomOutfitIsMadeOfWhatIsOwnedAndCanBeKept) {
  Device device;
  artwork()->addEffectArmature(true);
  // A reference to the player's own list, so the checks below see each change that
  // saveRandomSkin() makes.
  std::vector<int>& hair = UserData::getInstance()->equip(kEquipHair);
  hair = {kEquipWorn, kEquipNone, kEquipOwned};
  UserData::getInstance()->equip(kEquipPole) = {kEquipNone, kEquipWorn};
  Ptr<Armature> figure = Armature::create("Ani_Player_Cat");
  Ptr<SkinManager> skin = make<SkinManager>();
  // Nothing has been drawn yet, so saving must leave the outfit as it is.
  skin->saveRandomSkin();
  EXPECT_EQ(hair, (std::vector<int>{kEquipWorn, kEquipNone, kEquipOwned}));
  bool changed = false;
  // Two hairs are owned, and thirty draws make it all but certain that the second comes up at
  // least once.
  for (int i = 0; i < 30; ++i) {
    skin->setRandomSkin(figure.get());
    skin->saveRandomSkin();
    // Putting on the new hair must take off the old one, so exactly one is worn after each save.
    EXPECT_EQ(std::count(hair.begin(), hair.end(), int{kEquipWorn}), 1);
    EXPECT_EQ(hair[1], kEquipNone);
    changed |= hair[2] == kEquipWorn;
  }
  EXPECT_TRUE(changed);
  // Only one pole is owned, so each draw must come back to it.
  EXPECT_EQ(UserData::getInstance()->equip(kEquipPole), (std::vector<int>{kEquipNone, kEquipWorn}));
  Armature::forgetAll();
}

}  // namespace
}  // namespace game
