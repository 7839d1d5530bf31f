#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/stage/FishingScene.h"
#include "game/stage/RunResult.h"
#include "game/stage/StageMode.h"

namespace game {

class BossLayer;
class BossObject;
class FishObject;
class NetCast;
class PetObject;
class Ship;
class SpawnManager;

// Who is drawn above whom in a stage.
namespace StageZ {
constexpr int Sea = 1, Ship = 2, Splash = 3, Angler = 5, Swimmer = 6, Pet = 7, Line = 9, Veil = 10,
              AboveVeil = 11, Skill = 12, Mark = 13, Caption = 14, Hud = 99, Duel = 102, Story = 103,
              Popup = 104;
}

// A stage of the sea, from "Ready, go!" to the result: it owns the ship and all that swims, counts time and
// catches, and pays at the end. The hub leaves when it begins and is built anew afterwards.
//
//   PlayScene.cpp         set-up, the sea that drifts, the start of a run
//   PlayScene_clock.cpp   time, combo, pause, frost
//   PlayScene_touch.cpp   what hinders the finger, buttons, ways out
//   PlayScene_catch.cpp   what a catch does
//   PlayScene_boss.cpp    the gauge, and the boss that it calls
//   PlayScene_skills.cpp  net, pets, fishing by itself
//   PlayScene_result.cpp  the end, the counting, the saves
//   PlayScene_guides.cpp  what the tutorial shows, lost connections
class PlayScene : public FishingScene {
 public:
  static Ptr<Scene> createScene(int map, StageMode mode);
  PlayScene(int map, StageMode mode);
  ~PlayScene() override;

  // --- the run
  void gameStart();
  void startFish();
  void gamePause() override;

  StageMode mode() const { return mode_; }
  bool isBossStage() const { return mode_ == StageMode::Boss || mode_ == StageMode::TovelSpot; }
  bool isTovelSpot() const { return mode_ == StageMode::TovelSpot; }
  // A spot is fished out by one run: its sea goes on as a plain one.
  StageMode nextMode() const { return isSpot() ? StageMode::Normal : mode_; }
  bool isSpot() const { return mode_ >= StageMode::GoldSpot; }
  bool isDuel() const { return fight_ == BossFight::Duel; }
  bool isBossTaken() const { return fight_ == BossFight::Won; }

  // --- what actors need of one another
  Ship* getShip() const { return ship_; }
  SpawnManager* getSpawner() const { return spawner_; }
  BossObject* getBoss() const { return boss_; }
  const std::vector<Ptr<FishObject>>& getFishes() const { return fishes_; }
  void addFish(Ptr<FishObject> fish);
  void removeFishObject(FishObject* fish);
  void setBoss(Ptr<BossObject> boss);
  using FishingScene::dropGoods;
  void GoldGoods(int count, Vec2 from);
  // Pieces of it, or coins where it can't grow any more.
  void dropTreasure(Vec2 from, int type, int number, int count = 1, int goldInstead = 1);
  void removePetObject(PetObject* pet);

  // --- what the angler, the hook and the drops ask
  bool isAutoGame() const { return autoGame_; }
  bool hearsSteps() const override { return !autoGame_; }
  HealthClock healthClock() const override;
  void updateHPBar(bool force) override;
  bool isEnableDead() const override;
  void anglerDied() override { endPlay(); }
  Band hookBand() const override;
  bool holdsHook() const override { return shocked_; }
  std::vector<Ptr<Catchable>> catchables() const override;
  void castEnded() override;
  Vec2 goodsCounter(int type) const override;
  float goodsDeck() const override { return 380; }
  bool takesGoods(int type) const override;
  void insertItemResult(const std::string& picture, int count) override;
  void catchGoods(int type, int value) override;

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

  void petAutoFish();
  bool isNetOut() const;
  // The net hangs over the deck: all that it holds is landed.
  void emptyNet();

  // --- ways out
  void exitGame(bool keepAutoPlay);
  void restart() override;
  void onBackKey() override;
  void enterBackground() override;
  void gameExitWithPopup(int code) override;

  // --- the tutorial's lessons and guides
  // The water fills a little, and the clock waits until the first catch lies on the deck.
  void startPractice();
  // From the beginning of the first fishing lesson until that catch.
  bool isPractising() const { return practising_; }
  void startBossLesson();
  bool isBossLesson() const;
  void showTutorialDirection(bool show);
  void showTutorialLine(bool show);
  void showTutorialText(bool show);
  void feverGenTimer(float seconds);

 private:
  static constexpr int kComboWindow = 4500;  // milliseconds between two catches

  // set-up
  void setBackground();
  void schMoveBG();
  bool teach();
  bool tellStory();
  void waitForStart();
  void buildActors();
  void initGamePanel();
  void setButtonEvent();
  void countTrip();
  void resetRun();
  void clearWater();
  void shufflePets();
  void playBGM();
  void spendUserData();

  // clocks
  void schduleLine();
  void schduleUpdate();
  void schduleCombo();
  std::vector<Node*> actors() const override;
  void holdCombo();
  void releaseCombo();
  void drawBossGauge();
  bool standsStill() const override;
  void goOn() override;
  int captionInstead(int effect) override;
  void captionShown(int effect) override;
  void startEnd() override;
  void freeze(float seconds);
  void schFreezeEffect(float elapsed);
  void showThaw(Vec2 position, float scale);

  // the lessons
  void lessonGoesOn();
  void showWords(bool show, const char* sentence, float y);

  // touch
  GlintWay glintWay() const override { return {337, 4.98f, 350, 825}; }
  float hookHighest() const override { return 335; }
  bool hearsFinger() const override { return !autoGame_; }
  bool isSteerable() const override;
  bool mayPull() const override { return FishingScene::mayPull() && !shocked_; }
  std::vector<Ptr<FishObject>> bats() const;
  float agility() const override;
  void walked(bool right) override;
  bool tookTap(Vec2 finger) override;
  void pull() override;
  void askToStopAutoGame();

  // catches
  void schSpecial();
  void inkBlot();
  void shockExit();

  // boss
  void addCountBossMode();
  void callingBoss();

  // skills
  void useNet();
  void specialItem(bool paid);
  void specialPet();
  void initPetButton();
  void drawItemCooltime();
  void schAutoGame();
  void restartAutoGame();
  void cancelStopAutoGame();
  void stopAutoGame();

  // result
  void hpToScore();
  void gameResult() override;
  void showBeach(bool lost);
  void moveTutorialOn();
  float scoreBonus() const override;
  float goldBonus() const override;
  Price priceAgain() const override;
  void GoToDia() override;

  int map_;
  StageMode mode_;

  // who else is on the water; the layer owns them
  Ship* ship_ = nullptr;
  SpawnManager* spawner_ = nullptr;
  Ptr<BossObject> boss_;
  std::vector<Ptr<FishObject>> fishes_;
  std::vector<Ptr<PetObject>> pets_;

  // what is on the screen
  Widget* comboPanel_ = nullptr;
  Vec2 comboHome_;
  Vec2 fishIconHome_;
  Weak<Armature> thaw_;
  Weak<Sprite> ice_;
  Weak<Skeleton> bossTakenEffect_;
  Weak<NetCast> net_;
  std::vector<Ptr<Node>> inkBlots_;
  std::vector<Ptr<Particles>> bossParticles_;
  Weak<BossLayer> bossPanel_;

  // the run
  int timer_ = 0;  // ticks that are left
  int combo_ = 0, rapidCatches_ = 0;
  int64_t lastCatch_ = 0, pauseStart_ = 0;  // 0: no pause
  float hpBonus_ = 0, freeze_ = 0;
  int fishCount_ = 0, fishTarget_ = 0;
  int64_t netCool_ = 0, petCool_ = 0;
  std::vector<int> petOrder_;  // numbers from 1; the last is called next
  std::vector<int> pendingSpecials_;
  Gains itemResults_, fishResults_;

  bool pullPending_ = false, autoGame_ = false, practising_ = false;
  float autoX_ = 0;  // where the angler stood a moment ago while the game fishes by itself
  bool shocked_ = false;
  // The boss is called when the gauge is full. Unless she beats him in a duel, the gauge begins again.
  enum class BossFight { None, Called, Duel, Won } fight_ = BossFight::None;
};

}  // namespace game
