// What the tutorial points at, and what happens when the server is lost.
#include <limits>

#include "engine/Director.h"
#include "game/core/ExitReason.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/player/StatsManager.h"
#include "game/stage/CatchGuide.h"
#include "game/stage/Coach.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/story/TutorialLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr int kFirstRun = 3000;    // hundredths of a second
constexpr float kFirstShip = 820;  // clear of whoever speaks
constexpr Vec2 kArrowAt{0, 60};
constexpr float kArrowTextBelow = 162;  // in the water, where the angler doesn't hide it
constexpr int kFirstFish = 4;           // in her sight as she learns to pull
constexpr int kToldRuns = 10;
constexpr float kWordY = 235;    // in the water, clear of what stands below the ship
constexpr int kOneThrow = 1400;  // milliseconds
constexpr int kLostThrows = 2;   // so many in a row, and she is shown the way

struct Direction {
  const char* name;
  Vec2 position;
  float rotation;
  bool mirrored;
};
constexpr Direction kDirections[] = {{"Direction_1", {-115, 35}, 0, false},
                                     {"Direction_2", {115, 35}, 0, true},
                                     {"Direction_3", {0, -130}, 90, false},
                                     {"Direction_4", {0, -270}, 90, true}};

constexpr const char* kNetsThrown = "UseItemCount";
constexpr double kFirstFew = 8;  // seconds
constexpr Vec2 kNetWordsEnd{1120, 170};
const TextStyle kNetWords{.font = "title", .size = 30, .outlineColor = {18, 50, 79}, .outline = 4};

// Whoever has no records has done it often.
int timesOf(const char* deed) {
  DataAchieve* records = achievements()->dataAchieve.get();
  const ObjAchieve* record = records ? records->getAchievePage(deed) : nullptr;
  return record ? record->getCount() : std::numeric_limits<int>::max();
}

void removeChild(Node* parent, const char* name) {
  if (Node* child = parent->child(name)) child->removeFromParent();
}

}  // namespace

// Two lessons are played on the water. Who left after the fight begins it again.
bool PlayScene::teach() {
  if (data()->getTutorial() == kBossStageAgain) data()->setTutorial(kBossStageStep);
  const int step = data()->getTutorial();
  if (step != kFirstStageStep && step != kBossStageStep) return false;
  waitForStart();
  timer_ = step == kFirstStageStep ? kFirstRun : static_cast<int>(stats()->getNowGameTimeMax());
  writeTime(timer_);
  ship_->setX(kFirstShip);
  ship_->meetAngler();
  make<TutorialLayer>(this, step)->openOn(this, StageZ::Story, "TutorialLayer");
  return true;
}

void PlayScene::startPractice() {
  countTrip();
  practising_ = true;
  spawner_->gameStart(false);
  spawner_->petSummonFish(kFirstFish);
  startFish();
}

void PlayScene::startBossLesson() {
  countTrip();
  spawner_->gameStart(false);
  gameTextEffect(ReadyGo);
}

bool PlayScene::isBossLesson() const { return data()->getTutorial() == kBossStageStep; }

void PlayScene::showGuides(bool shown) {
  showTutorialLine(shown);
  showTutorialText(shown);
}

void PlayScene::lessonGoesOn() {
  if (auto* lesson = child<TutorialLayer>("TutorialLayer")) lesson->goOn();
}

Coach* PlayScene::callCoach(bool called) {
  removeChild(this, "Coach");
  if (!called) return nullptr;
  Ptr<Coach> coach = make<Coach>(this, layout_->find<Text>("Text_Tuto"));
  add(coach, StageZ::Caption, -1, "Coach");
  return coach;
}

void PlayScene::tellNews(const std::string& sentence) {
  if (auto* coach = child<Coach>("Coach")) coach->tell(sentence);
}

// Where others of the same throw came down on the deck, nothing has to be said.
void PlayScene::fellBeside(Vec2 position) {
  if (lastCatch_ + kOneThrow >= UtilManager::getServerCurrentMilliTime()) return;
  missed_ = true;
  if (!child("Word")) explain("T_Py_Tuto_miss", position);
}

void PlayScene::castEnded() {
  if (std::exchange(missed_, false) && ++misses_ == kLostThrows && isNewPlayer()) {
    showGuides(true);
    ship_->meetAngler();
  }
  angler_->checkDead();
}

void PlayScene::landedOnDeck() {
  if (std::exchange(misses_, 0) < kLostThrows || !isNewPlayer() || data()->getTutorial() > 0) return;
  showGuides(false);
  ship_->meetAngler(false);
}

void PlayScene::explain(const char* why, Vec2 position) {
  if (isNewPlayer() && !standsStill()) say(why, position);
}

void PlayScene::say(const char* what, Vec2 position) {
  constexpr int kOverCoach = StageZ::Caption + 1;
  showWord(this, {position.x, kWordY}, kOverCoach, text(what));
}

bool PlayScene::isNewPlayer() { return timesOf("GameCount") <= kToldRuns; }

// Who has never thrown a net sees where hers are, after a few fish and whenever she could throw one.
void PlayScene::showNets() {
  removeChild(this, "NetGuide");
  if (autoGame_ || data()->getTutorial() > 0 || !isNewPlayer() || timesOf(kNetsThrown) > 0) return;
  Ptr<Node> guide = make<Node>();
  guide->setVisible(false);
  Ptr<Label> words = make<Label>(text("T_Py_Tuto_net"), kNetWords);
  words->setAnchor({1, 0.5f});
  words->setPosition(kNetWordsEnd);
  guide->add(words);
  Ptr<Armature> hand = Armature::create("Ani_Effect_Tutorial");
  hand->setPosition(hud("Btn_Skill")->position());
  hand->setScaleX(-1);  // from the left: on the right it would hide how many there are
  hand->play("Animation1", Armature::Loop::Yes);
  guide->add(hand);
  guide->schedule(
      "watch", 0,
      [this, guide = guide.get()](float) {
        if (timesOf(kNetsThrown) > 0) return guide->removeFromParent();
        // One thing at a time: who is shown the way to the deck learns that first.
        guide->setVisible(mayThrowNet() && !paused_ && !child("Coach") &&
                          hud<Button>("Btn_Skill")->enabled());
      },
      Scheduler::kForever, kFirstFew);
  add(guide, StageZ::Hud, -1, "NetGuide");
}

void PlayScene::showTutorialDirection(bool show) {
  if (Coach* coach = callCoach(show)) {
    coach->onArrival = [this] {
      callCoach(false);
      lessonGoesOn();
    };
  }
  for (const Direction& direction : kDirections) {
    removeChild(angler_, direction.name);
    if (!show) continue;
    Ptr<Sprite> arrow = Sprite::create("Player/Ui_Tuto_Direction.png");
    arrow->setName(direction.name);
    arrow->setPosition(direction.position);
    arrow->setRotation(direction.rotation);
    arrow->setFlipX(direction.mirrored);
    angler_->add(arrow, StageZ::Mark);
  }
}

void PlayScene::showTutorialLine(bool show) {
  removeChild(this, "sprGuide");
  removeChild(hud_, "Tutorial_Arrow");
  if (!show) return;
  add(make<CatchGuide>(this), StageZ::Mark, -1, "sprGuide");
  Ptr<Armature> arrow = Armature::create("Ani_Effect_Tutorial_Arrow");
  arrow->play("Animation1");
  arrow->setSpared(true);  // it beckons in a pause, too
  auto follow = [this, arrow = arrow.get()](float) { arrow->setPosition(ship_->position() + kArrowAt); };
  follow(0);
  arrow->schedule("follow", 0, follow);
  // Above the counters, which hang over the ship's way, but for the score, which it would hide.
  hud_->add(arrow, 0, -1, "Tutorial_Arrow");
  hud("Text_Score")->setZ(1);
  Ptr<Label> deck = make<Label>(
      text("T_Py_Tuto_arrow"),
      TextStyle{
          .size = 23, .outline = 3, .align = Align::Center, .valign = VAlign::Center, .area = {400, 30}});
  deck->setPosition(arrow->size().width / 2, -kArrowTextBelow);
  arrow->add(deck);
}

void PlayScene::showTutorialText(bool show) { callCoach(show); }

void PlayScene::feverGenTimer(float seconds) {
  once("feverGen", seconds,
       [this, seconds](float) { paused_ ? feverGenTimer(seconds) : spawner_->SpawnItemFever(); });
}

// --- the server is lost for good

void PlayScene::gameExitWithPopup(int code) {
  if (code != 0 && code != kUpdateNeeded) unscheduleAll();
  FishingScene::gameExitWithPopup(code);
}

}  // namespace game
