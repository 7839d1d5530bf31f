// Set-up, the start of a fight, pause, and the ways out.
#include "game/worldboss/WorldBossScene.h"

#include "engine/Director.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/story/StoryLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/worldboss/AnglerHealth.h"
#include "game/worldboss/BossSkillObject.h"
#include "game/worldboss/FightZ.h"
#include "game/worldboss/WorldBossRules.h"

namespace game {

namespace {

using namespace WorldBossRules;

constexpr size_t kSkills = 6;
// Up to showPlayer() the angler waits at x 1236; then he rows in to about 379.
constexpr Vec2 kAnglerStart{1236, 186}, kOverHead{0, 126};
constexpr float kAnglerPlace = 1136 / 3.0f, kHookDepth = -10;
constexpr double kRowsIn = 1.5;

}  // namespace

Ptr<Scene> WorldBossScene::createScene() { return make<Scene>(make<WorldBossScene>()); }

WorldBossScene::WorldBossScene()
    : FishingScene("Csb/WorldBoss.csb", {.angler = FightZ::Angler,
                                         .line = FightZ::Line,
                                         .goods = FightZ::Drops,
                                         .caption = FightZ::Caption,
                                         .hud = FightZ::Hud,
                                         .popup = FightZ::Popup}) {
  Application::CurrentWorldBossScene.enter(this);
  hubMemory()->OpenWorldBossOnHub = true;
  sounds()->playBGM(Music::Kraken);
  initBG();
  initBoss();
  setButtonEvent();
  buildAngler(kAnglerStart, kAnglerStart);
  health_ = angler_->add(make<AnglerHealth>(), 2);
  health_->setPosition(kOverHead);
  setTarget();
  initGames();
  listen();
  schedule("schduleLine", 0.01, [this](float) {
    if (!paused_) drawFishLine();
  });
  schedule("schduleUpdate", 0.01, [this](float) { schduleUpdate(); });
  schedule("schTargetUpdate", 0.01, [this](float) { schTargetUpdate(); });
  // One bomb a second, none during a pause.
  schedule("SpawnBomb", 1, [this](float) { SpawnBomb(); });
  // Only once the scene runs: who can't pay leaves it at once.
  once("begin", 0, [this](float) {
    // If the story is told, closing it starts the fight instead.
    if (!showStory("WB_Start")) gameStart();
  });
}

WorldBossScene::~WorldBossScene() {
  // On a restart the next scene is built, and enters itself as the current one, before this one is
  // destroyed. The check keeps the old scene from silencing the new one's effects.
  if (Application::CurrentWorldBossScene.get() == this) sounds()->stopAllEffects();
  Application::CurrentWorldBossScene.leave(this);
}

void WorldBossScene::initBG() {
  panel("Panel_BG")->removeFromParent();
  Ptr<Sprite> dusk = Sprite::create("UI/BG_kraken.png");
  dusk->setAnchor({0.5f, 1});
  dusk->setPosition(kCentre.x, kCanvas.height);
  dusk->setScale(2.23f);
  add(dusk, FightZ::Dusk);
  background_ = add(Skeleton::create("Ani/kraken_back.json", "Ani/kraken_back.atlas"), FightZ::Clouds);
  background_->setPosition(kCentre);
  background_->setAnimation("idle_back", true);

  HeldSheets sea({"UI/BG10.plist"});
  Ptr<Sprite> surface = Sprite::create("BG1_4.png");
  surface->setAnchor({0.5f, 1});
  surface->setPosition(kCentre.x, 241);
  surface->setScale(2.2f);
  Ptr<Sprite> depth = Sprite::create("BG1_5.png");
  depth->setPosition(kCentre.x, 175);
  depth->setScale(3, 2.23f);
  for (const Ptr<Sprite>& part : {surface, depth}) {
    part->setColor({191, 191, 191});
    add(part, FightZ::Sea);
  }
}

void WorldBossScene::initBoss() {
  boss_ = add(make<WorldBoss>(this), FightZ::Boss);
  boss_->setPosition(kCentre);
  // They are made once and used again for skill after skill; schduleUpdate() takes the first as
  // the arm that sweeps.
  for (size_t i = 0; i < kSkills; ++i) skills_.push_back(add(make<BossSkillObject>(this), FightZ::Skill));
  buildBursts("kraken_bomb", FightZ::Drops);
}

void WorldBossScene::setButtonEvent() {
  buttons(this, layout_,
          {{"Panel_UI/Button_Option", [this] { showOption(true); }},
           {"Panel_Pause/Button_Continue", [this] { showOption(false); }},
           {"Panel_Pause/Button_Exit", &WorldBossScene::exit},
           {"Panel_Result/Button_OK", &WorldBossScene::exit},
           {"Panel_Result/Button_Restart", &WorldBossScene::askToRestart}});
}

// Runs twice: in the constructor, so that there is something to see behind the story, and in
// gameStart() after the payment. Both times the kraken ends up frozen, until startBoss().
void WorldBossScene::initGames() {
  // Counted in ticks of 0.01 seconds: 6000 are a minute.
  fightTimer_ = static_cast<int>(stats()->getNowBossTimeMax());
  writeTime(fightTimer_);
  boss_->resetBoss();
  lastBossHp_ = boss_->hp();
  setBossHPBar();
  angler_->valueInit(kAnglerStart);
  updateHPBar(true);
  hook_->setPosition(angler_->getPolePoint().x, kHookDepth);
  straightenFishLine();
  drawFishLine(kByForce);
  // Stays hidden until startRun().
  showUI(false);
}

// --- the start of a fight

bool WorldBossScene::showStory(const std::string& name) {
  if (!achievements()->isUntold(name)) return false;
  Ptr<StoryLayer> teller = make<StoryLayer>(this, name);
  teller->onClose = weakly(this, [this] {
    panel("Panel_Result")->find("Button_Restart")->ignoreTouches(kSeen);  // it may lie where she tapped
    gameStart();
  });
  teller->openOn(this, FightZ::Story, "StoryLayer");
  return true;
}

void WorldBossScene::gameStart() {
  // Holds for refusals too: after one of them this scene can't start a fight any more.
  if (std::exchange(started_, true)) return;
  // Asked before the payment, so a sleeping kraken costs nothing.
  if (isAsleep()) {
    const auto leave = bind(this, &WorldBossScene::exit);
    return ask(leave, leave, text("T_WB_Wait"), PopUpUI::Ok);
  }
  if (!spendUserData()) return exit();
  // From 0 to a time: this also allows pausing, and isNewDay() measures from it.
  paidAt_ = UtilManager::getServerNowTime();
  initGames();
  boss_->startBoss();
}

// Pays in one currency, never mixed. With 3 hearts, 2 go; with 1 heart and 20 dia, the dia go and
// the heart stays. With too little of both nothing is taken, and gameStart() leaves.
bool WorldBossScene::spendUserData() {
  if (heartsPay()) {
    for (int i = 0; i < kHearts; ++i) data()->spendHeart();
  } else if (player()->getDia() >= kDia) {
    data()->pay(Purse::Dia, kDia, kSaveNow);
  } else {
    return false;
  }
  data()->requestSaveWorldBoss();
  return true;
}

// Called when the kraken's "appear" has ended, so the angler comes in after him.
void WorldBossScene::showPlayer() {
  angler_->run(backOut(moveTo(kRowsIn, {kAnglerPlace, angler_->y()})));
  gameTextEffect(ReadyGo);
}

void WorldBossScene::startRun() {
  FishingScene::startRun();
  showUI(true);
}

void WorldBossScene::showUI(bool show) { hud_->setVisible(show); }

void WorldBossScene::SpawnBomb() {
  if (paused_) return;
  bombs_.push_back(add(make<BombObject>(this), FightZ::Bomb));
}

void WorldBossScene::schduleUpdate() {
  if (!isRunning()) return;
  setBossHPBar();
  if (paused_) return;
  // Behind the check for a pause, so a pause costs no fight time.
  writeTime(--fightTimer_);
  // A sweeping arm draws the water towards it.
  const float pull = skills_.front()->x() - angler_->x();
  // Half a point a tick, about 50 points a second. Level with the arm nothing may be added, as
  // copysign() would still give 0.5 for a distance of 0.
  if (!dragging_ && isSteerable() && (boss_->state() == SweepFromLeft || boss_->state() == SweepFromRight) &&
      pull != 0)
    angler_->setX(angler_->x() + std::copysign(0.5f, pull));
  // His death comes first: if the angler dies or the time runs out in the same tick, the fight
  // still counts as won.
  if (boss_->isDead()) return;
  if (angler_->isDead())
    effectGameOver();
  else if (fightTimer_ < 1)
    gameTextEffect(TimeOver);
}

// --- pause

// A server that is away for a while doesn't disturb a fight.
void WorldBossScene::warningPopup() {
  if (GameData::isFull()) FishingScene::warningPopup();
}

// What is decided has to be shown and saved: nobody leaves before that.
bool WorldBossScene::mayPause() const {
  // Before the payment there is no fight to pause, which paidAt_ tells by being 0.
  return paidAt_ != 0 && !ended_ && !boss_->isDead() && !angler_->isDead();
}

std::vector<Node*> WorldBossScene::foes() const {
  std::vector<Node*> all{boss_};
  all.insert(all.end(), bombs_.begin(), bombs_.end());
  all.insert(all.end(), skills_.begin(), skills_.end());
  return all;
}

std::vector<Node*> WorldBossScene::actors() const {
  std::vector<Node*> all = FishingScene::actors();
  for (Node* foe : foes()) all.push_back(foe);
  for (Skeleton* marker : markers()) all.push_back(marker);
  all.push_back(background_);
  return all;
}

void WorldBossScene::gamePause() {
  FishingScene::gamePause();
  // His decisions, the test of a hooked bomb and the damage check of a sweep all hang on timers,
  // which would otherwise run on behind the pause.
  for (Node* foe : foes()) foe->pauseTimers();
}

void WorldBossScene::goOn() {
  sounds()->resumeSound();
  // Kept across the base class's goOn(), so that going on before startRun() doesn't uncover the
  // display too early.
  const bool shown = hud_->visible();
  FishingScene::goOn();
  hud_->setVisible(shown);
  for (Node* foe : foes()) foe->resumeTimers();
}

// --- ways out

// The next scene starts its music when it is made.
void WorldBossScene::leaveFor(Ptr<Scene> (*make)()) {
  sounds()->resumeSound();
  sounds()->stopAllEffects();
  // make() builds the next scene while this one still exists, so both constructors have run before
  // this destructor does.
  Director::get().replace(make());
}

void WorldBossScene::exit() {
  // Shared with restart(): whichever comes first wins, and a second tap does nothing.
  if (std::exchange(exiting_, true)) return;
  sounds()->stopAllBgms();
  // Given up early, so the destructor no longer takes this scene for the current one and leaves
  // the effects of the next alone.
  Application::CurrentWorldBossScene.leave(this);
  leaveFor(&MasterScene::createScene);
}

void WorldBossScene::restart() {
  // Unlike exit() it doesn't give up the current scene, because the new one enters itself in its
  // constructor.
  if (!std::exchange(exiting_, true)) leaveFor(&WorldBossScene::createScene);
}

void WorldBossScene::GoToDia() {
  // Set before leaving, as the hub is built within exit().
  hubMemory()->OpenShopOnHub = true;
  exit();
}

// A fight that begins in the last two minutes of the day does not end in it. The hall warns from 23:54 on.
void WorldBossScene::askToRestart() {
  if (!UtilManager::isBetweenTime(23, 58, 23, 59)) return checkGameReStart();
  ask({}, bind(this, &WorldBossScene::checkGameReStart), text("T_WB_LimitTime"), PopUpUI::YesNo);
}

void WorldBossScene::checkGameReStart() {
  const auto leave = bind(this, &WorldBossScene::exit);
  // Whoever stays on the result past the change of day can't restart from here and has to go back
  // through the hub.
  isNewDay() ? ask(leave, leave, text("T_WB_Wait"), PopUpUI::Ok) : FishingScene::checkGameReStart();
}

FishingScene::Price WorldBossScene::priceAgain() const {
  // Must follow the same order as spendUserData(), hearts before dia, or the price shown is not
  // the one taken.
  return heartsPay() ? Price{true, kHearts} : Price{false, kDia};
}

}  // namespace game
