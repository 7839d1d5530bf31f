#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/PopUpUI.h"
#include "game/stage/RunResult.h"
#include "game/stage/StageHost.h"
#include "game/stage/StageMode.h"

namespace game {

class BossLayer;
class BossObject;
class FishObject;
class PetObject;
class Ship;
class SpawnManager;

// Who is drawn above whom in a stage.
namespace StageZ {
constexpr int Sea = 1, Ship = 2, Splash = 3, Angler = 5, Swimmer = 6, Pet = 7, Line = 9, Veil = 10,
              AboveVeil = 11, Skill = 12, Mark = 13, Caption = 14, Hud = 99, Duel = 102, Story = 103,
              Popup = 104;
}

// A fishing stage, from "Ready, go!" to the result: it owns the angler, the hook, the ship and all that
// swims, counts time and catches, and pays at the end. The hub leaves when it begins and is built anew
// afterwards.
//
//   PlayScene.cpp         set-up, the sea that drifts, the start of a run
//   PlayScene_clock.cpp   time, combo, pause, captions, frost
//   PlayScene_touch.cpp   finger, buttons, ways out
//   PlayScene_catch.cpp   what a catch does
//   PlayScene_boss.cpp    the gauge, and the boss that it calls
//   PlayScene_skills.cpp  net, pets, fishing by itself
//   PlayScene_result.cpp  the end, the counting, the saves
//   PlayScene_guides.cpp  what the tutorial shows, lost connections
class PlayScene : public Layer, public RunningScene, public StageHost {
 public:
  static Ptr<Scene> createScene(int map, StageMode mode);
  PlayScene(int map, StageMode mode);
  ~PlayScene() override;

  // --- the run
  void gameStart();
  void startFish();
  void endPlay() override;
  void gamePause();
  void gameResume();
  // 1 ready, 2 clear, 3 no health, 4 no time, 5 the boss comes, 6 low health, 7 fever.
  enum TextEffect { ReadyGo = 1, Clear, GameOver, TimeOver, BossWarning, Warning, Fever };
  void gameTextEffect(int effect, bool force, bool sound);
  void gameTextEffectStop(bool onlyWarning);

  StageMode mode() const { return mode_; }
  bool isBossStage() const { return mode_ == StageMode::Boss || mode_ == StageMode::TovelSpot; }
  // Steps of the tutorial that are played in a stage; the last is the second once more.
  enum { kFirstStageStep = 3, kBossStageStep = 5, kBossStageAgain = 6 };
  bool isTovelSpot() const { return mode_ == StageMode::TovelSpot; }
  // A spot is fished out by one run: its sea goes on as a plain one.
  StageMode nextMode() const { return isSpot() ? StageMode::Normal : mode_; }
  bool isSpot() const { return mode_ >= StageMode::GoldSpot; }
  bool isRunning() const { return clockRunning_; }
  bool isBossTaken() const { return bossTaken_; }

  // --- what actors need of one another
  Player* getPlayer() const override { return angler_; }
  Hook* getHook() const override { return hook_; }
  VRope* getLine() const override { return line_; }
  Ship* getShip() const { return ship_; }
  SpawnManager* getSpawner() const { return spawner_; }
  BossObject* getBoss() const { return boss_; }
  const std::vector<Ptr<FishObject>>& getFishes() const { return fishes_; }
  void addFish(Ptr<FishObject> fish);
  void removeFishObject(FishObject* fish);
  void setBoss(Ptr<BossObject> boss);
  void dropGoods(int type, int value, Vec2 start, bool fromPet = false);
  void removePetObject(PetObject* pet);

  // --- what the angler, the hook and the drops ask
  bool isPaused() const override { return paused_; }
  bool isDragging() const override { return dragging_; }
  bool isAutoGame() const override { return autoGame_; }
  HealthClock healthClock() const override;
  void updateHPBar(bool force) override;
  void warnOfHealth(bool aloud) override { gameTextEffect(Warning, false, aloud); }
  void stopHealthWarning() override { gameTextEffectStop(true); }
  bool isEnableDead() const override;
  Band hookBand() const override;
  bool holdsHook() const override { return shocked_; }
  void hookDrifted(float way) override { lastTouch_.y += way; }
  std::vector<Ptr<Node>> catchables() const override;
  void castEnded() override;
  Vec2 goodsCounter(int type) const override;
  float goodsDeck() const override { return 380; }
  bool takesGoods(int type) const override;
  void insertItemResult(const std::string& picture, int count) override;
  void catchGoods(int type, int value) override;
  void removeGoodsObject(GoodsObject* goods) override;

  // --- catches
  void CatchProcess_Score(int64_t score, bool comboBonus);
  void CatchProcess_Combo();
  void CatchProcess_Special(int kind);
  // Raw: the angler's recovery doesn't count.
  void CatchProcess_HP(float change, bool raw);
  void breakCombo() { combo_ = 0; }
  void insertFishResult(const std::string& fish);
  void showDeadEffect(Vec2 position, bool bad);
  void shockEffect(float seconds);
  void soundEffectLookup();

  // --- the boss
  void bossParticleEffect(Vec2 position);
  void initBossPanel();
  void bossModeRunaway(bool won);
  void showBossRunaway(Vec2 position);
  void effectTakenBossFish();
  void setBossCamara(bool on);
  void moveBossFish();
  void setBossTaken() { bossTaken_ = true; }
  void drawFishLine(bool reset, bool force);

  void petAutoFish();

  // --- ways out
  void exitGame(bool keepAutoPlay);
  void restart();
  void showOption(bool show);
  void onBackKey() override;
  void enterBackground() override;
  void gameExitWithPopup(int code) override;
  void warningPopup() override;

  // --- the tutorial's lessons and guides
  // The water fills a little, and the clock waits until the first catch lies on the deck.
  void startPractice();
  void startBossLesson();
  void showTutorialDirection(bool show);
  void showTutorialLine(bool show);
  void showTutorialText(bool show);
  void feverGenTimer(float seconds);

 private:
  static constexpr int kComboWindow = 4500;  // milliseconds between two catches
  static constexpr int kRunDia = 10;         // the price of a run without a heart

  // set-up
  void setBackground();
  void schMoveBG();
  bool teach();
  bool tellStory();
  void waitForStart();
  void buildActors();
  void buildDeadEffects();
  void listen();
  void initGamePanel();
  void setButtonEvent();
  void resetRun();
  void clearWater();
  void shufflePets();
  void playBGM();
  void spendUserData();
  static bool heartPays(bool triesCount);
  Widget* panel(std::string_view name) const { return layout_->find<Widget>(name); }
  template <class T = Widget>
  T* hud(std::string_view name) const {
    return hud_->find<T>(name);
  }

  // clocks
  void schduleLine();
  void schduleUpdate();
  void schduleCombo();
  void writeTime();
  void drawGlint(float percent);
  std::vector<Skeleton*> effects() const;
  void startPause();
  void endPause();
  void drawBossGauge();
  void textEffectEvent(Armature::Event event, const std::string& animation);
  void startEnd();
  void freeze(float seconds);
  void schFreezeEffect(float elapsed);
  void showThaw(Vec2 position, float scale);
  void turnBossCharge();

  // touch
  bool touchBegan(const Touch& touch);
  void touchMoved(const Touch& touch);
  void touchEnded(const Touch& touch);
  void touchCancelled(const Touch& touch);
  void dragAngler(Vec2 finger);
  void dragHook(Vec2 finger);
  bool chipIce(Vec2 finger);
  void turnAngler(bool right);
  void pull();
  void askToStopAutoGame();
  void leaveResult();
  bool isDuel() const;
  void checkGameReStart();
  void ask(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message, int kind);
  void showShopPopup();

  // catches
  void schSpecial();
  void addPiece(int type, int number);
  void inkBlot();
  void shockExit();

  // boss
  void addCountBossMode();
  void callingBoss();

  // skills
  void useNet();
  void specialItem(bool paid);
  void showCaller(Skeleton* cry);
  void skillThunder();
  void throwNet();
  void carryNet();
  void endNet();
  void specialPet();
  void initPetButton();
  void drawItemCooltime();
  void schAutoGame();
  void restartAutoGame();
  void cancelStopAutoGame();
  void stopAutoGame();
  Skeleton* skillEffect(Weak<Skeleton>& effect, const char* file, std::string_view name);

  // result
  void hpToScore();
  void gameResult();
  void celebrate();
  void moveTutorialOn();
  void applyBonuses();
  void showRestartPrice();
  void schCheckConnect();

  int map_;
  StageMode mode_;

  // the actors; the layer owns them
  Player* angler_ = nullptr;
  Hook* hook_ = nullptr;
  VRope* line_ = nullptr;
  Ship* ship_ = nullptr;
  SpawnManager* spawner_ = nullptr;
  Ptr<BossObject> boss_;
  std::vector<Ptr<FishObject>> fishes_;
  std::vector<Ptr<GoodsObject>> goods_;
  std::vector<Ptr<PetObject>> pets_;

  // what is on the screen
  Ptr<Widget> layout_;
  Widget* hud_ = nullptr;
  Widget* pausePanel_ = nullptr;
  Widget* comboPanel_ = nullptr;
  Vec2 comboHome_;
  Vec2 fishIconHome_;
  Weak<Armature> textEffect_, thaw_;
  Weak<Sprite> ice_;
  Weak<Skeleton> bossTakenEffect_, introEffect_, thunderEffect_, netEffect_;
  std::vector<Skeleton*> deadEffects_;
  size_t nextDeadEffect_ = 0;
  std::vector<Ptr<Node>> inkBlots_;
  std::vector<Ptr<Particles>> bossParticles_;
  Weak<BossLayer> bossPanel_;
  std::vector<Ptr<Node>> pausedNodes_;

  // the run
  int timer_ = 0;  // hundredths of a second
  int64_t score_ = 0, gold_ = 0, dia_ = 0, tstone_ = 0;
  int combo_ = 0, rapidCatches_ = 0;
  int64_t lastCatch_ = 0, pauseStart_ = 0;  // 0: no pause
  float hpBonus_ = 0, freeze_ = 0;
  int fishCount_ = 0, fishTarget_ = 0;
  int64_t netCool_ = 0, petCool_ = 0;
  std::vector<int> petOrder_;  // numbers from 1; the last is called next
  std::vector<int> pendingSpecials_;
  Gains itemResults_, fishResults_;

  // the finger
  Vec2 dragStart_, anglerStart_, lastTouch_;
  std::map<int, int64_t> touchTimes_;  // when each finger came
  int dragger_ = -1;

  bool clockRunning_ = false, pullEnabled_ = false, dragEnabled_ = false, active_ = false, paused_ = false;
  bool pullPending_ = false, dragging_ = false, autoGame_ = false, exiting_ = false;
  bool practising_ = false;
  bool shocked_ = false, netRunning_ = false, petCalled_ = false, bossTaken_ = false, bossFight_ = false;
};

}  // namespace game
