#pragma once

#include <string>
#include <vector>

#include "game/core/ServerClock.h"
#include "game/stage/FishingScene.h"
#include "game/stage/RunResult.h"
#include "game/worldboss/BombObject.h"
#include "game/worldboss/WorldBoss.h"

namespace game {

class AnglerHealth;
class BossSkillObject;

// The fight with the kraken: bombs swim below, the angler hooks them and throws them in his face, and gets
// out of the way of his arms. Who fights to the end leaves him his wounds until the next fight.
//
//   WorldBossScene.cpp          set-up, start, pause, the ways out
//   WorldBossScene_targets.cpp  where he can be hurt, his health, the captions
//   WorldBossScene_hits.cpp     bombs, blows and drops
//   WorldBossScene_skills.cpp   his tentacles, and the angler's end
//   WorldBossScene_result.cpp   rewards, result and saves
class WorldBossScene : public FishingScene {
 public:
  static Ptr<Scene> createScene();
  WorldBossScene();
  ~WorldBossScene() override;

  // Once: takes the entry and wakes the kraken. Who can't pay is back in the hub.
  void gameStart();
  void SpawnBomb();
  // The angler rows in.
  void showPlayer();
  void gamePause() override;
  void onBackKey() override { showOption(true); }
  void warningPopup() override;

  // --- the kraken's skills
  void showSkill(int skill);
  void endSkill();
  void stopSkill();

  // --- where he can be hurt
  enum Place { Head, OnLeftArm, OnRightArm };
  void showTarget(Place place);
  void hideTarget();
  bool hasTarget(bool left) const;

  // --- blows. A hooked bomb asks whether it has hit him.
  bool checkHitTarget(Rect bomb, int kind, Vec2 position);
  void showBombEffect(Vec2 position, int kind);
  void removeBombObject(BombObject* bomb);
  // A blow on the angler: what it takes, below 0.
  void setPlayerHP(float amount);
  void hitBySkill(int skill) { setPlayerHP(-boss_->getDamage(skill)); }
  void addScore(int64_t score) { won_.score += score; }
  void getClearReward();

  // --- what the angler, the hook and the drops ask
  HealthClock healthClock() const override;
  void updateHPBar(bool force) override;
  bool isEnableDead() const override { return true; }
  bool hearsSteps() const override { return false; }
  void anglerDied() override {}  // schduleUpdate() ends the fight
  Band hookBand() const override { return {10, 15}; }
  bool holdsHook() const override { return false; }
  std::vector<Ptr<Catchable>> catchables() const override { return {bombs_.begin(), bombs_.end()}; }
  void castEnded() override {}
  Vec2 goodsCounter(int) const override { return {0, kCanvas.height}; }
  float goodsDeck() const override { return 189; }
  bool takesGoods(int type) const override;
  void insertItemResult(const std::string& picture, int count) override { itemResults_[picture] += count; }

  WorldBoss* boss() const { return boss_; }
  const std::vector<Ptr<BombObject>>& bombs() const { return bombs_; }

 private:
  void initBG();
  void initBoss();
  void setButtonEvent();
  void initGames();
  // False when that story was told before.
  bool showStory(const std::string& name);
  bool spendUserData();
  void showUI(bool show);
  void schduleUpdate();
  // A new day has begun since the entry was paid: what happens now hurts the kraken no more.
  bool isNewDay() const { return UtilManager::isEnableResetDaily(paidAt_); }

  // --- FishingScene's numbers and moments
  // Whose timers a pause holds, too.
  std::vector<Node*> foes() const;
  std::vector<Node*> actors() const override;
  bool mayPause() const override;
  void goOn() override;
  int captionInstead(int effect) override;
  void captionShown(int effect) override;
  void startRun() override;
  void startEnd() override;
  void gameResult() override;
  GlintWay glintWay() const override { return {238.5f, 6.59f, 250, 890}; }
  float hookHighest() const override { return 152; }
  bool isSteerable() const override { return FishingScene::isSteerable() && !knocked_; }
  bool mayPull() const override { return FishingScene::mayPull() && !knocked_; }

  void setTarget();
  void schTargetUpdate();
  void setBossHPBar();
  void showBossHit(float percent);
  std::vector<Skeleton*> markers() const;

  void hitBoss(Rect bomb, Vec2 position, float damage);
  static Node* showDamage(Node* parent, Vec2 position, float damage);
  void shake(int state);
  void worldBossDamageEffect(int state);
  void knock(float way);

  void effectGameOver();
  void gameOver();

  void saveProgress();
  void askToRestart();
  Price priceAgain() const override;
  void checkGameReStart() override;
  void restart() override;
  void exit();
  void leaveFor(Ptr<Scene> (*make)());
  void GoToDia() override;

  Skeleton* background_ = nullptr;
  WorldBoss* boss_ = nullptr;
  AnglerHealth* health_ = nullptr;
  std::vector<Ptr<BombObject>> bombs_;
  std::vector<BossSkillObject*> skills_;
  Skeleton* headMarker_ = nullptr;
  std::vector<Skeleton*> leftArmMarkers_, rightArmMarkers_;

  int fightTimer_ = 0;  // ticks that are left
  int64_t paidAt_ = 0;
  double lastBossHp_ = 0;
  Gains itemResults_;
  bool started_ = false, ended_ = false, skillShowing_ = false, knocked_ = false;
};

}  // namespace game
