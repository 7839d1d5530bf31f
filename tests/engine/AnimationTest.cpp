/*
 * Plays one small figure through both animation players, Armature and Skeleton, and checks poses,
 * events, pictures, hit boxes and caches. The fixture writes the figure's files into a scratch
 * folder, puts figures into a running scene and lets time pass with driver_.step(). Listeners
 * write what they are told into heard_, which the tests take out and compare. The two players
 * differ on purpose in the checks: an armature tells its start with the next step and measures
 * from the corner of its size, a skeleton tells it inside the call and measures from its own
 * origin.
 */
#include "engine/Animation.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/Driver.h"
#include "engine/Files.h"
#include "tests/engine/Picture.h"
#include "tests/engine/Scratch.h"

using namespace engine;
using Strings = std::vector<std::string>;

namespace {

// A body of 40 x 20 points with an arm on it, whose hand carries the collider.
const std::string kFigure = R"({ "size": [100, 60],
  "bones": [ { "name": "hand", "parent": "arm", "x": 10 }, { "name": "body" },
             { "name": "arm", "parent": "body", "x": 20 } ],
  "slots": [ { "name": "body", "pictures": ["body.png"] },
             { "name": "Layer_Hand", "bone": "hand", "pictures": ["small.png", "body.png"], "anchor": [0, 0] } ],
  "skins": { "big": { "Layer_Hand": ["body.png"] } },
  "boxes": [ { "name": "tip", "bone": "hand", "points": [0, 0, 4, 0, 4, 2, 0, 2] } ],
  "animations": {
    "wave": { "length": 0.5, "loop": true, "bones": { "arm": { "rotate": [[0, 0], [0.25, 90], [0.5, 0]] } },
              "events": [[0, "begin"], [0.25, "top"]] },
    "jump": { "length": 0.5, "bones": { "body": { "move": [[0, 0, 0], [0.5, 0, 40]] } },
              "slots": { "Layer_Hand": { "show": [[0, 0], [0.25, -1]] } }, "events": [[0.25, "hit"]] } } })";

class AnimationTest : public testing::Test {
 protected:
  // The same figure is stored twice, as an armature's file and as a skeleton's with an atlas. The
  // atlas lists no frames, so the sizes that the tests expect, 40 x 20 and 8 x 6, are those of the
  // two single pictures.
  AnimationTest() {
    Files::setRoot(scratch_.path());
    putPicture(scratch_.path() + "body.png", {kWhite}, 40, 20);
    putPicture(scratch_.path() + "small.png", {kWhite}, 8, 6);
    scratch_.put("Figure.ExportJson", kFigure);
    scratch_.put("figure.json", kFigure);
    scratch_.put("figure.atlas", R"(<plist version="1.0"><dict><key>frames</key><dict/><key>metadata</key>
      <dict><key>textureFileName</key><string>body.png</string></dict></dict></plist>)");
    Armature::addFile("Figure.ExportJson");
    Director::get().run(scene_);
  }
  ~AnimationTest() override {
    scene_ = nullptr;
    Armature::forgetAll();
    SkeletonCache::files().clear();
  }
  // The pointer is borrowed: the scene holds the node, so it is good only until the node is
  // removed, unless somebody else holds it too.
  template <class T>
  T* show(Ptr<T> node) {
    scene_->add(node);
    return node.get();
  }
  Ptr<Armature> armature() {
    Ptr<Armature> armature = Armature::create("Figure");
    armature->onEvent([this](Armature*, Armature::Event event, const std::string& name) {
      // Indexed by the value of the event, so the words must stand in the order of the
      // enumeration.
      static const char* words[] = {"started ", "completed ", "looped "};
      heard_.push_back(words[static_cast<int>(event)] + name);
    });
    return armature;
  }
  Ptr<Skeleton> skeleton() {
    Ptr<Skeleton> skeleton = Skeleton::create("figure.json", "figure.atlas");
    skeleton->onStart = [this](const std::string& name) { heard_.push_back("started " + name); };
    skeleton->onComplete = [this](const std::string& name) { heard_.push_back("completed " + name); };
    skeleton->onEvent = [this](const std::string& name) { heard_.push_back("event " + name); };
    return skeleton;
  }
  // Empties the list as it returns it, so a check sees just what came since the one before.
  Strings heard() { return std::exchange(heard_, {}); }

  Scratch scratch_;
  Driver driver_;
  Ptr<Scene> scene_ = make<Scene>();
  Strings heard_;
};

void expectNear(Vec2 at, Vec2 wanted) {
  EXPECT_NEAR(at.x, wanted.x, 0.01);
  EXPECT_NEAR(at.y, wanted.y, 0.01);
}

TEST_F(AnimationTest, ArmatureTellsStartEndAndLoopsByTheFilesOwnSettings) {
  Armature* figure = show(armature());
  figure->play("jump");
  EXPECT_EQ(heard(), Strings{});
  driver_.step(0.4);
  EXPECT_TRUE(figure->playing());
  driver_.step(0.2);
  EXPECT_EQ(heard(), (Strings{"started jump", "completed jump"}));
  EXPECT_FALSE(figure->playing());
  EXPECT_EQ(figure->animation(), "jump");
  expectNear(figure->bonePosition("body"), {50, 70});  // the last pose stays

  figure->play("wave");
  // With a length of 0.5 s the rounds end at 0.5 and 1.0 s, which makes two loops in 1.2 s.
  driver_.step(1.2);
  EXPECT_EQ(heard(), (Strings{"started wave", "looped wave", "looped wave"})) << "a loop never completes";
  figure->play("jump", Armature::Loop::Yes);
  driver_.step(0.6);
  EXPECT_EQ(heard(), (Strings{"started jump", "looped jump"}));
  // An unknown animation starts and completes within one step, even when a loop is asked for.
  for (const Armature::Loop loop : {Armature::Loop::AsFile, Armature::Loop::Yes}) {
    figure->play("none", loop);
    driver_.step();
    EXPECT_EQ(heard(), (Strings{"started none", "completed none"})) << "or somebody would wait for ever";
  }
}

TEST_F(AnimationTest, PlaybackWaitsForTheSceneAndKeepsItsOwnSwitch) {
  Ptr<Armature> figure = armature();
  figure->play("jump");
  driver_.step(1);
  EXPECT_EQ(heard(), Strings{});

  figure->pausePlayback();
  scene_->add(figure);
  driver_.step(1);
  EXPECT_EQ(heard(), Strings{}) << "paused before it entered";

  figure->resumePlayback();
  scene_->pauseBranch();
  driver_.step(1);
  EXPECT_EQ(heard(), Strings{}) << "held with its branch";
  scene_->resumeBranch();

  // Neither the node's timers nor its actions have a say; hidden figures play on.
  figure->pauseTimers();
  figure->unscheduleAll();
  Director::get().actions().pauseRunning();
  figure->setVisible(false);
  driver_.step(0.6);
  EXPECT_EQ(heard(), (Strings{"started jump", "completed jump"}));

  // The earlier jump left the body at y = 70. play() goes back to the first pose at once, while
  // the start is told with a step, and stop() comes before that.
  figure->play("jump");
  figure->stop();
  driver_.step(0.5);
  EXPECT_EQ(heard(), Strings{});
  expectNear(figure->bonePosition("body"), {50, 30});  // play and stop keeps the first pose
}

TEST_F(AnimationTest, TimeScaleSlowsArmaturesAndSkeletons) {
  Armature* figure = show(armature());
  Skeleton* other = show(skeleton());
  figure->play("jump");
  other->setAnimation("jump", false);
  Director::get().scheduler().setTimeScale(0.5);
  // At half speed 0.8 s are 0.4 s of the animation: 40 * 0.4 / 0.5 = 32 up, from y = 30 in the
  // armature and from 0 in the skeleton. The first start heard is the skeleton's, told before any
  // step.
  driver_.step(0.8);
  EXPECT_EQ(heard(), (Strings{"started jump", "started jump", "event hit"}));
  expectNear(figure->bonePosition("body"), {50, 62});
  expectNear(other->bonePosition("body"), {0, 32});
  figure->setSpeed(2);
  other->setSpeed(0);
  // The armature's own speed multiplies the time scale: 0.2 * 0.5 * 2 = 0.2 s more make 0.6 s,
  // past the end of the jump.
  driver_.step(0.2);
  EXPECT_EQ(heard(), Strings{"completed jump"});
  expectNear(other->bonePosition("body"), {0, 32});
}

TEST_F(AnimationTest, OnePoseMeltsIntoTheNext) {
  Skeleton* figure = show(skeleton());
  figure->setMix(0.2);
  figure->setAnimation("jump", false);
  expectNear(figure->bonePosition("body"), {0, 0});
  driver_.step(0.5);
  expectNear(figure->bonePosition("body"), {0, 40});
  // The wave has no key for the body and so wants it at 0. The mix begins at the pose on show, y =
  // 40, and after 0.1 of its 0.2 s is halfway, at 20.
  figure->setAnimation("wave", true);
  expectNear(figure->bonePosition("body"), {0, 40});
  driver_.step(0.1);
  expectNear(figure->bonePosition("body"), {0, 20});
}

TEST_F(AnimationTest, SkeletonStartsInsideTheCallAndReplacingCompletesNothing) {
  Skeleton* figure = show(skeleton());
  figure->setAnimation("wave", true);
  EXPECT_EQ(heard(), Strings{"started wave"});
  driver_.step(0.55);
  // A looping skeleton completes each round, where an armature tells a loop. At 0.5 s the end of
  // the round comes before the events of the next one.
  EXPECT_EQ(heard(), (Strings{"event begin", "event top", "completed wave", "event begin"}));
  figure->setAnimation("jump", false);
  figure->setAnimation("jump", false);
  EXPECT_EQ(heard(), (Strings{"started jump", "started jump"}));
  driver_.step(2);
  EXPECT_EQ(heard(), (Strings{"event hit", "completed jump"}));
}

TEST_F(AnimationTest, ListenersMayReplaceAndRemove) {
  Skeleton* first = show(skeleton());
  first->onComplete = [&](const std::string& name) {
    heard_.push_back("completed " + name);
    if (name == "jump")
      first->setAnimation("wave", false);
    else
      first->removeFromParent();
  };
  first->setAnimation("jump", false);
  // The scene is the figure's sole owner, so removing it in the second completion has to destroy
  // it once the call is over.
  Weak<Skeleton> left(first);
  driver_.step(1.5);
  EXPECT_EQ(heard(), (Strings{"started jump", "event hit", "completed jump", "started wave", "event begin",
                              "event top", "completed wave"}));
  EXPECT_FALSE(left);

  Armature* second = show(armature());
  Weak<Armature> gone(second);
  second->onEvent([&](Armature* self, Armature::Event, const std::string&) {
    // Clears the listener that is just running. Its captures are used in the lines after, so the
    // function has to outlive its own removal, as the armature has to outlive the emptying of the
    // scene until the call returns.
    self->onEvent(nullptr);
    scene_->removeAllChildren();
    heard_.push_back(gone ? "held" : "destroyed under its own call");
  });
  heard();
  second->play("wave");
  driver_.step(0.1);
  EXPECT_EQ(heard(), Strings{"held"});
  EXPECT_FALSE(gone);
}

// Hit boxes go by it, so neither pose, scale nor dress may change it.
TEST_F(AnimationTest, ContentSizeIsTheFiles) {
  Armature* figure = show(armature());
  figure->play("jump");
  driver_.step(0.3);
  figure->setPicture("body", 0, "small.png");
  figure->setScale(3);
  EXPECT_EQ(figure->size(), (Size{100, 60}));
}

TEST_F(AnimationTest, DressingAnArmature) {
  Armature* figure = show(armature());
  EXPECT_EQ(figure->pictureSize("Layer_Hand"), (Size{8, 6}));
  figure->showPicture("Layer_Hand", 1);
  EXPECT_EQ(figure->pictureSize("Layer_Hand"), (Size{40, 20}));
  figure->setPicture("Layer_Hand", 2, "small.png");
  figure->showPicture("Layer_Hand", 2);
  figure->setPicture("Layer_Hand", 2, "lost.png");
  figure->setPicture("nothing", 0, "small.png");
  figure->play("jump");
  driver_.step(0.6);
  // From 0.25 s on the jump shows picture -1 in this slot, and still the size of a picture is
  // given, not an empty one.
  EXPECT_EQ(figure->pictureSize("Layer_Hand"), (Size{8, 6})) << "the animation's own picture is none";

  figure->play("wave");
  figure->stop();
  Vec2 hand = figure->bonePosition("hand");
  expectNear(hand, {80, 30});
  // The shift of 5 stays on top of whatever is played later: the jump ends with the hand at 30 + 5
  // + 40 = 75.
  figure->setBonePosition("hand", hand + Vec2{0, 5});
  expectNear(figure->bonePosition("hand"), {80, 35});
  figure->play("jump");
  driver_.step(0.6);
  expectNear(figure->bonePosition("hand"), {80, 75});
}

TEST_F(AnimationTest, ColliderFollowsPoseAndMirror) {
  Armature* figure = show(armature());
  figure->setPosition(300, 200);
  figure->setScale(-2, 2);
  std::vector<Vec2> tip = figure->collider("hand");
  ASSERT_EQ(tip.size(), 4u);
  // Measured from the figure's position, with its scale but without the 300, 200. The hand is 20 +
  // 10 = 30 right of the middle, which -2 turns into -60; the corner (4, 2) of the box gives (30 +
  // 4) * -2 = -68 and 2 * 2 = 4.
  expectNear(tip[0], {-60, 0});
  expectNear(tip[2], {-68, 4});
  EXPECT_EQ(figure->collider("tip"), tip);
  EXPECT_TRUE(figure->collider("body").empty());
  figure->play("wave");
  driver_.step(0.25);
  // The hand's 10 now point down from the arm at 20: (20, -10) scaled by (-2, 2).
  expectNear(figure->collider("tip")[0], {-40, -20});  // the arm turns clockwise, down
}

TEST_F(AnimationTest, SkeletonKnowsItsBoxesAndWhatItDraws) {
  Skeleton* figure = show(skeleton());
  figure->setPosition(100, 100);
  // Asked in the figure's own coordinates, where the box reaches from (30, 0) to (34, 2). box()
  // below answers in those of the parent, with the 100, 100 added.
  EXPECT_EQ(figure->boxAt({32, 1}), "tip");
  EXPECT_EQ(figure->boxAt({32, 3}), "");
  // The body covers 80 to 120, and the hand's 8 x 6 picture begins at 130, so the width is 138 -
  // 80 = 58. In the big skin the hand has 40 x 20 there: 170 - 80 = 90 wide, and 120 - 90 = 30
  // high.
  EXPECT_EQ(figure->box(), (Rect{80, 90, 58, 20}));
  figure->setSkin("big");
  EXPECT_EQ(figure->box(), (Rect{80, 90, 90, 30}));
  figure->setSkin("unknown");
  EXPECT_EQ(figure->box(), (Rect{80, 90, 90, 30}));
  EXPECT_EQ(Skeleton::create("figure.json", "figure.atlas", 0.5f)->box(), (Rect{-10, -5, 29, 10}));
}

TEST_F(AnimationTest, EmptyingOneCacheLeavesTheOthers) {
  SkeletonCache players, effects;
  EXPECT_TRUE(players.add("figure.json", "figure.atlas"));
  EXPECT_TRUE(effects.add("figure.json", "figure.atlas"));
  BoneDataPtr before = players.get("figure.json");
  EXPECT_TRUE(players.add("figure.json", "figure.atlas"));
  EXPECT_EQ(players.get("figure.json"), before);
  // Made from the data of the cache that is emptied below; it has to play on with what it holds
  // itself.
  Skeleton* playing = show(Skeleton::create(effects.get("figure.json")));
  SkeletonCache::files().clear();
  effects.clear();
  EXPECT_EQ(players.get("figure.json"), before);
  EXPECT_FALSE(effects.get("figure.json"));
  playing->setAnimation("jump", false);
  driver_.step(1);
  expectNear(playing->bonePosition("body"), {0, 40});
  EXPECT_NE(Skeleton::create(BoneDataPtr()).get(), nullptr);
}

TEST_F(AnimationTest, MissingAndDamagedFilesNameThemselvesAndShowNothing) {
  takeWarnings();
  EXPECT_FALSE(Armature::addFile("Lost.ExportJson"));
  Ptr<Armature> lost = Armature::create("Lost");
  lost->play("jump");
  lost->setBoneScale("body", 1, 1);
  EXPECT_EQ(takeWarnings(), (Strings{"missing animation: Lost.ExportJson", "unknown armature: Lost"}));

  testing::internal::CaptureStderr();
  // The fixed seed gives the same 150 damaged files in every run, so a failure can be repeated.
  // Nothing is compared in the loop: reading, playing and asking just have to survive.
  std::mt19937 random(3);
  for (int round = 0; round < 150; ++round) {
    std::string bad = kFigure;
    // Digits and letters for each other keep most files readable.
    for (int n = 0; n < 4; ++n) {
      char& c = bad[random() % bad.size()];
      // Without the cast a byte above 127 could be a negative char, for which isdigit() and
      // isalpha() are undefined. Such bytes come from the rounds divisible by four.
      if (std::isdigit(static_cast<unsigned char>(c)))
        c = "0123456789-e."[random() % 13];
      else if (std::isalpha(static_cast<unsigned char>(c)))
        c = static_cast<char>('a' + random() % 26);
      else if (round % 4 == 0)
        c = static_cast<char>(random());
    }
    std::string name = "Bad" + std::to_string(round);
    scratch_.put(name + ".ExportJson", bad);
    Armature::addFile(name + ".ExportJson");
    Armature* figure = show(Armature::create(name));
    for (const char* animation : {"wave", "jump"}) {
      figure->play(animation);
      driver_.step(0.3);
      figure->collider("tip");
      figure->pictureSize("Layer_Hand");
    }
    Armature::removeFile(name + ".ExportJson");
    scene_->removeAllChildren();
  }
  testing::internal::GetCapturedStderr();
  takeWarnings();
}

}  // namespace
