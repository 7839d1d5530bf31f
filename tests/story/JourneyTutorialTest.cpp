/*
 * Plays the lessons of a new player from the first title screen to the last gift, and disturbs
 * them on the way: by closing the game, losing to the boss, skipping, or arriving with an empty
 * purse. NewPlayer joins a phone with a pupil who does what the game asks, a number of moves at a
 * time or up to a given lesson. Most tests either walk the whole way after create or set the
 * lesson's number and then replace the scene, in that order, because the scene starts from the
 * lesson it finds. What counts is where the lessons lead, what they give and what they cost.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "phone/Angling.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"
#include "phone/Pupil.h"

namespace game {
namespace {

// A base of its own, so that the journey exists before Pupil is given its driver: bases are built
// in the order in which they are named, and members of NewPlayer would come after both.
struct HerPhone {
  phone::Journey journey;
};

// Somebody who has just installed the game.
class NewPlayer : public HerPhone, public phone::Pupil {
 public:
  explicit NewPlayer(const char* language = "en")
      : HerPhone{phone::Journey({.language = language})}, Pupil(journey.driver) {}

  void create() {
    journey.launch();
    // Each button belongs to a later screen than the one before, so it is tried again and again
    // until it can be tapped.
    for (const char* name : {"Button_Agree", "Button_Guest", "Bg_Title_1/Button_Start",
                             "Button_CreatCharacter", "TextField_NickName"})
      ASSERT_TRUE(driver().until([&] { return driver().tap(name); }, 30)) << driver().why();
    driver().type("Pip");
    ASSERT_TRUE(driver().until([&] { return driver().tap("Button_Yes"); }));
    ASSERT_TRUE(driver().until([] { return Application::CurrentMasterScene.get() != nullptr; }, 30));
  }

  // Goes straight to the boss without the lessons before him. The lesson is set before the scene
  // is made, and the result says whether she got as far as the water.
  bool sailToTheFirstBoss() {
    journey.enterHub();
    data()->setTutorial(Lesson::FirstBoss);
    Director::get().replace(PlayScene::createScene(1, StageMode::Boss));
    driver().step(1);
    return playToTheWater();
  }

  // The game ends where it is and is opened again.
  void comeBack() {
    // The journey and what it has stored stay the same; only the game starts anew. It may open in
    // the hub or on the stage, depending on the lesson, so either will do.
    journey.launch();
    ASSERT_TRUE(driver().until([&] { return driver().tap("Bg_Title_1/Button_Start"); }, 30))
        << driver().why();
    ASSERT_TRUE(driver().until(
        [] { return Application::CurrentMasterScene.get() || Application::CurrentPlayScene.get(); }, 30));
  }

  Driver& driver() { return journey.driver; }
};

TEST(JourneyTutorial, LeadsFromTheFirstTouchToTheLastGiftInEveryLanguage) {
  for (const char* language : {"en", "ko", "ja", "zh", "tw"}) {
    SCOPED_TRACE(language);
    NewPlayer pip(language);
    std::set<std::string> tooLong;
    // Collects instead of failing at once, so that one run names all the texts that are too long
    // in a language, each of them once.
    pip.look = [&] {
      for (const std::string& text : pip.driver().overflowing())
        if (!text.starts_with("Panel_UI")) tooLong.insert(text);  // the stage's panel slides in meanwhile
    };
    pip.create();
    // The numbers are the lessons at which she is expected in turn; 0 means that there are none
    // left.
    for (int step : {2, 3, 4, 5, 7, 8, 9, 0}) ASSERT_TRUE(pip.playTo(step)) << step;
    EXPECT_EQ(tooLong, std::set<std::string>());
    // What the lessons gave is there: a fish in its bowl, a better angler, two boosts.
    EXPECT_EQ(player()->bowls[0].fish, std::vector<std::string>{"Normal_1"});
    EXPECT_GT(player()->getLevel(), 1);
    EXPECT_GT(player()->dailyRecord->BGold, 0);
    // Her first day begins, in the harbour.
    MasterScene* hub = Application::CurrentMasterScene;
    EXPECT_TRUE(pip.driver().until([&] { return hub->has("DailyRewardLayer"); }));
    EXPECT_EQ(hub->currentScreen(), HubScreenId::Main);
  }
}

TEST(JourneyTutorial, TheFirstLessonCanBeSkippedButNotWhileTheHandPoints) {
  NewPlayer pip;
  pip.create();
  Driver& driver = pip.driver();
  // Listens until the hand appears. From then on the lesson wants something done, and the button
  // to skip it mustn't answer.
  for (int taps = 0; taps < 60 && !driver.shows("ArmatureNode_Finger"); ++taps) {
    driver.tapAt({568, 500});
    driver.step(0.2);
  }
  EXPECT_FALSE(driver.tap("Button_Skip"));
  const Node* hub = Application::CurrentMasterScene;
  for (const char* purse : {"UI_DiaCount_bg", "UI_GoldCount_bg", "UI_TovelstoneCount_bg"}) {
    EXPECT_TRUE(hub->find(purse)->shown()) << "she sees what she earns";
    // The two must not overlap, or the button would hide a purse or take its touches.
    EXPECT_FALSE(hub->find("Button_Skip")->canvasBox().meets(hub->find(purse)->canvasBox()));
  }
  // One move does what the hand asks for. After that she can skip again and lands in lesson 2.
  pip.play(1);
  ASSERT_TRUE(driver.until([&] { return driver.tap("Button_Skip"); })) << driver.why();
  EXPECT_EQ(data()->getTutorial(), 2);
}

TEST(JourneyTutorial, MusicPlaysInEveryLesson) {
  NewPlayer pip;
  // Looks again and again on the way, not only at the start of a lesson, so a gap between two
  // pieces of music is noticed too.
  pip.look = [] {
    if (!Application::CurrentMasterScene && !Application::CurrentPlayScene) return;  // it loads
    const std::vector<std::string> playing = Audio::playingFiles();
    EXPECT_TRUE(std::ranges::any_of(playing, [](const auto& file) { return file.starts_with("Sound/BGM/"); }))
        << "lesson " << data()->getTutorial();
  };
  pip.create();
  for (int step : {2, 3, 4, 5, 7, 8, 9, 0}) ASSERT_TRUE(pip.playTo(step)) << step;
}

TEST(JourneyTutorial, TripsOfTheLessonsCountForTheFirstDay) {
  NewPlayer pip;
  pip.create();
  for (int step : {2, 3, 4, 5, 7, 8, 9, 0}) ASSERT_TRUE(pip.playTo(step)) << step;
  // The first day's record is there only some time after the lessons are over, so the count is
  // read once it is on.
  ASSERT_TRUE(pip.driver().until([] { return GameData::isOn(DB_DAILY); }));
  pip.driver().step(1);
  EXPECT_EQ(achievements()->dataAchieve.getQuestPage("DFishTime")->Count, 2);
}

TEST(JourneyTutorial, GoesOnAfterTheGameWasClosedAnywhere) {
  NewPlayer pip;
  pip.create();
  for (int step : {2, 3, 4, 5, 7, 8, 9, 0}) {
    // The closings add up within a lesson: after two moves, then after seven more, then after
    // sixteen more, and only then does she have to reach the next one.
    for (int moves : {2, 7, 16}) {
      pip.play(moves);
      pip.comeBack();
      // A failed ASSERT in comeBack ends comeBack only; without this line the test would go on
      // with a game that never opened.
      if (HasFatalFailure()) return;
    }
    ASSERT_TRUE(pip.playTo(step)) << step;
  }
}

// Wherever the game was closed in it.
TEST(JourneyTutorial, ALessonThatIsRepeatedGivesNothingAgain) {
  for (const auto& [lesson, next] : {std::pair{1, 2}, {2, 3}, {4, 5}, {7, 8}, {8, 9}}) {
    phone::Belongings::Values had;
    // The undisturbed run has to come first: what she owns after it is the measure for the runs in
    // which the game was closed.
    for (int closedAfter : {0, 8, 16}) {
      SCOPED_TRACE(format("lesson %d, closed after %d moves", lesson, closedAfter));
      NewPlayer pip;
      pip.journey.enterHub(R"("player": {"gold": 5000, "map": 1, "mapinfo": {"Map1": {"map_clear": 0}}})");
      data()->setTutorial(lesson);
      Director::get().replace(MasterScene::createScene());
      // Stops as soon as the lesson is over, since a closing after that would fall into the next
      // one. That is why the game is closed below only if the lesson still goes on.
      for (int moves = 0; moves < closedAfter && data()->getTutorial() == lesson; ++moves) pip.play(1);
      if (closedAfter > 0 && data()->getTutorial() == lesson) pip.comeBack();
      ASSERT_TRUE(pip.playTo(next));
      const phone::Belongings hers;
      if (closedAfter == 0) had = hers.read();
      EXPECT_EQ(hers.differences(had, hers.read(), 60), std::vector<std::string>());
    }
  }
}

// Starts in the fishing lesson itself, with the stage already up. The talk and the practice take
// turns there: while the lesson's layer is visible somebody speaks, and while it is hidden she has
// to act.
class FishingLesson : public NewPlayer {
 public:
  FishingLesson() {
    journey.enterHub();
    data()->setTutorial(Lesson::Fishing);
    Director::get().replace(PlayScene::createScene(1, StageMode::Normal));
  }
  // Until signs over the water tell her to do something.
  bool playToSign(const char* sign) {
    // The sign alone isn't enough: the layer has to be out of the way too, or a touch would go to
    // the speaker instead of the water.
    const auto shown = [&] { return stage() && stage()->has(sign) && !lesson()->visible(); };
    for (int touches = 0; touches < 60 && !shown(); ++touches) play(1);
    return shown();
  }
  static PlayScene* stage() { return Application::CurrentPlayScene; }
  static Node* lesson() { return stage()->find("TutorialLayer"); }
};

// Trash, too: nobody has to fish on in the practice until her health is gone.
TEST(JourneyTutorial, WhateverFallsOntoTheDeckFirstEndsThePractice) {
  FishingLesson pip;
  ASSERT_TRUE(pip.playToSign("Tutorial_Arrow"));
  pip.stage()->showDeadEffect({500, 450}, true);
  EXPECT_TRUE(pip.lesson()->visible());
}

// Whether she rows to the ship, or beyond it, or lets it come.
TEST(JourneyTutorial, HerFirstThrowLandsOnTheDeck) {
  for (const float way : {0, 250, 450}) {
    FishingLesson pip;
    ASSERT_TRUE(pip.playToSign("Direction_1"));
    pip.driver().step(0.5);
    const Vec2 angler = pip.stage()->getPlayer()->position();
    // A way of 0 means no rowing at all. Then she still faces left, otherwise right, and the throw
    // has to reach the deck from either side.
    if (way > 0) pip.driver().drag(angler, angler + Vec2{way, 0});
    ASSERT_EQ(pip.stage()->getPlayer()->facingRight(), way > 0);
    ASSERT_TRUE(pip.playToSign("Tutorial_Arrow"));
    ASSERT_TRUE(pip.driver().until([&] { return phone::Angling::anyFish(); }));
    // The fish is put where the hook is, so that the throw can't miss and only its way to the deck
    // is tested.
    phone::Angling::anyFish()->setPosition(pip.stage()->getHook()->position());
    pip.driver().tapAt({568, 300});
    EXPECT_TRUE(pip.driver().until([&] { return pip.lesson()->visible(); }, 2)) << "rowed " << way;
  }
}

TEST(JourneyTutorial, WhoLosesToTheFirstBossFightsHimAgain) {
  NewPlayer pip;
  ASSERT_TRUE(pip.sailToTheFirstBoss());
  PlayScene* stage = Application::CurrentPlayScene;
  // Three fish on the deck call the boss, and this is what each of them reports; no real catch is
  // needed.
  for (int fish = 0; fish < 3; ++fish) stage->bossParticleEffect({500, 200});
  ASSERT_TRUE(pip.driver().until([&] { return stage->getBoss() != nullptr; }));
  stage->getBoss()->releasedFish();
  Player* angler = stage->getPlayer();
  ASSERT_TRUE(pip.driver().until([&] {
    angler->setHP(0);
    angler->checkDead();  // only when no cast can save him any more
    return angler->isDead();
  }));
  std::string button;
  // Keeps the last words seen on the button. By the time she is back on the water it can no longer
  // be asked.
  pip.look = [&] { button = Director::get().scene()->find<Text>("Text_OK")->text(); };
  ASSERT_TRUE(pip.playToTheWater());
  EXPECT_EQ(button, text("T_Py_Restart"));
  EXPECT_EQ(data()->getTutorial(), Lesson::FirstBoss);
}

// The game goes back to the boss by itself, so it mustn't cost what she hasn't agreed to.
TEST(JourneyTutorial, ComingBackToTheFirstBossNeverCostsDia) {
  NewPlayer pip;
  ASSERT_TRUE(pip.sailToTheFirstBoss());
  const int64_t dia = player()->getDia(), hearts = player()->getHeart();
  // Four returns take one heart each. With none left, the fifth has to let her in for nothing,
  // without taking dia in their place.
  for (int again = 1; again <= 4; ++again) {
    pip.comeBack();
    ASSERT_TRUE(pip.playToTheWater());
    EXPECT_EQ(player()->getHeart(), hearts - again);
  }
  player()->dataPlayer.heart = 0;
  pip.comeBack();
  ASSERT_TRUE(pip.playToTheWater());
  EXPECT_EQ(player()->getDia(), dia);
  EXPECT_EQ(player()->getHeart(), 0);
}

// He is weaker than later, and calls for three fish each time.
TEST(JourneyTutorial, TheFirstBossComesAgainUntilHeIsBeaten) {
  NewPlayer pip;
  ASSERT_TRUE(pip.sailToTheFirstBoss());
  auto stage = [] { return Application::CurrentPlayScene.get(); };
  // Lets so many fish fall and says whether the boss shows himself within five seconds.
  auto land = [&](int fish) {
    for (; fish > 0; --fish) stage()->bossParticleEffect({500, 200});
    return pip.driver().until([&] { return stage()->getBoss() && stage()->getBoss()->visible(); }, 5);
  };
  ASSERT_TRUE(land(3));
  EXPECT_NEAR(stage()->getBoss()->fullHealth(), maps()->getMapData()->bossHealth * 0.4, 0.1);
  // Nobody fights him, so he goes away by himself within a minute. The count then starts again at
  // 00/03, and three new fish have to bring him back.
  ASSERT_TRUE(pip.driver().until([&] { return !stage()->getBoss()->visible(); }, 60));
  pip.driver().step(0.1);
  EXPECT_EQ(stage()->find<Text>("Text_FishCount")->text(), "00/03");
  ASSERT_TRUE(land(3));
  // Begins the duel without a throw, and then it is won; that is what moves the lesson on.
  stage()->getBoss()->catched(nullptr, {});
  phone::Angling(pip.driver()).winDuel();
  EXPECT_TRUE(pip.driver().until([] { return data()->getTutorial() == Lesson::MoreSea; }));
}

// The sign of a button names the sea behind it, and the hand there shows water.
TEST(JourneyTutorial, WhatIsShownIsTrue) {
  NewPlayer pip;
  pip.create();
  Driver& driver = pip.driver();
  for (const char* sea : {"Map0", "Map1"}) {
    auto shown = [&](std::string_view name) { return Director::get().scene()->find(name); };
    const Node* hand = shown("ArmatureNode_Finger");
    auto hub = [] { return Application::CurrentMasterScene.get(); };
    // The hand is looked up again after each move, because a move can replace the scene and
    // everything in it.
    for (int i = 0; i < 200 && !(hub()->mainScene() && hand->shown()); ++i) {
      pip.play(1);
      hand = shown("ArmatureNode_Finger");
    }
    ASSERT_TRUE(hand->shown());
    // Nothing is said here, so nothing asks to be read on.
    for (const char* mark : {"Btn_Story_Next", "Btn_Story_End"}) EXPECT_FALSE(shown(mark)->visible()) << mark;
    EXPECT_EQ(hub()->find<Text>("Text_Sea")->text(), text(sea));
    driver.step(0.5);
    driver.tapAt(hand->position());
    ASSERT_TRUE(driver.until([&] { return hub()->mapScene() != nullptr; }, 1)) << sea;
    EXPECT_EQ(player()->getMapName(), sea);
    for (int i = 0; i < 20 && !(hand = shown("ArmatureNode_Finger"))->shown(); ++i) pip.play(1);
    TileMapLayer* map = hub()->mapScene()->seaMap();
    // The hand's place is taken from the canvas to the map and from there to a tile, which mustn't
    // be a wall: a hand on land would send her where no ship can go.
    EXPECT_FALSE(
        map->isWallTileAtIndex(map->PositionToIndex(map->map()->fromCanvas(hand->position())), false));
  }
  auto hand = [] { return Director::get().scene()->find("ArmatureNode_Finger"); };
  auto window = [] { return Application::CurrentMasterScene->gameStartLayer(); };
  for (int i = 0; i < 200 && !(window() && hand()->shown()); ++i) pip.play(1);
  ASSERT_TRUE(window() && hand()->shown());
  driver.step(0.5);
  driver.tapAt(hand()->position());
  EXPECT_TRUE(driver.until([] { return Application::CurrentPlayScene.get() != nullptr; }, 20));
}

// The places of the hands are written beside what is said, and the buttons' in their layouts.
TEST(JourneyTutorial, EachHandLiesOnWhatItShows) {
  NewPlayer pip;
  pip.create();
  std::string shown, last;
  // A lesson number of 0 counts as the end only after twenty rounds, so that it can't stop the
  // loop at the very start. The 3000 are a bound for lessons that hang.
  for (int i = 0; i < 3000 && (i < 20 || data()->getTutorial() != 0); ++i) {
    pip.driver().step(0.6);
    Node* scene = Director::get().scene();
    Node* lesson = scene->has("TutorialLayer") ? scene->find("TutorialLayer") : nullptr;
    if (const Node* hand = lesson ? lesson->find("ArmatureNode_Finger") : nullptr; hand && hand->shown()) {
      // Hidden for one question only: the lesson's own layer lies on top and could be found
      // instead of the button beneath the hand.
      lesson->setVisible(false);
      const Widget* below = Director::get().widgetAt(hand->position());
      lesson->setVisible(true);
      const std::string name = below ? below->name() : "nothing";
      // A hand that stays in place over several moves is written down once. As the last name is
      // kept while no hand shows, two hands in a row on the same widget count as one too.
      if (name != std::exchange(last, name)) shown += name + " ";
    }
    pip.play(1);
  }
  EXPECT_EQ(
      shown,
      "Button_Start ScrollView_Map Button_Start ScrollView_Map Button_Start Button_OK ScrollView_Map "
      "Button_Start Button_OK Button_Land Button_Land_2 Button_FishBowl Button_Buy_1_gold Button_FishBowl "
      "Button_LevelUp Button_Change Normal_1 Button_ExitFishbowl Button_Upgrade Button_LevelUp Button_YES "
      "Button_LevelUp Button_YES Button_Start ");
}

// Who closed the game between them pays for a third one, or lacks the gold for it.
TEST(JourneyTutorial, NoQuestionOutlastsHerTwoLevels) {
  for (const int gold : {0, 100000}) {
    NewPlayer pip;
    pip.journey.enterHub();
    data()->setTutorial(Lesson::Growing);
    Director::get().replace(MasterScene::createScene());
    pip.driver().step();
    for (const std::string& file : Audio::playingFiles())
      EXPECT_FALSE(file.starts_with("Sound/BGM/")) << "a lesson begins in silence";
    // Closes the game between the two levels, when the first is already paid for and she stands at
    // level 2.
    for (int touches = 0; touches < 50 && player()->getLevel() < 2; ++touches) pip.play(1);
    pip.comeBack();
    player()->setGold(gold);
    ASSERT_TRUE(pip.playTo(0));
    // The lesson begins again and asks for two levels more, so with gold she ends at 2 + 2 = 4.
    // Without it she stays at 2, and the lessons have to end all the same.
    EXPECT_EQ(player()->getLevel(), gold > 0 ? 4 : 2);
    EXPECT_FALSE(Application::CurrentMasterScene->has("PopUpUI"));
  }
}

// In the very hub in which the lessons end.
TEST(JourneyTutorial, WhatIsBoughtRightAfterItArrives) {
  NewPlayer pip;
  pip.journey.enterHub();
  data()->setTutorial(Lesson::Growing);
  Director::get().replace(MasterScene::createScene());
  ASSERT_TRUE(pip.playTo(0));
  // Read after the lessons, so that only the purchase can make the difference of 120.
  const int64_t before = player()->getDia();
  NativeManager::getInstance()->buyProduct("d_120", "Dia", "$ 0.99");
  ASSERT_TRUE(pip.driver().until([&] { return pip.driver().tap("Button_Pay"); })) << pip.driver().why();
  EXPECT_TRUE(pip.driver().until([&] { return player()->getDia() == before + 120; }));
}

}  // namespace
}  // namespace game
