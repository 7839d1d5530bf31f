// Set-up, and the start of a run.
#include "game/stage/PlayScene.h"

#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/hub/HubMemory.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/BossObject.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PetObject.h"
#include "game/stage/Player.h"
#include "game/stage/RunPrice.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/story/StoryLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr Vec2 kAnglerStart{568, 369};
constexpr Vec2 kHookRests{522, 200.6f};  // while somebody explains
constexpr Vec2 kHookStarts{522, 150};    // as a run begins
constexpr int kTovelTarget = 10;

// The sea of a map, from the sky to the floor.
struct BackPicture {
  const char* frame;
  Vec2 anchor, position;
  Vec2 scale;
  int z;
  const char* name;
};
constexpr float kBackScale = 2.23f, kSkyScale = 2.24f, kDrift = 0.1f;  // the sky reaches over the edges
// "%d" takes the map's number; the last two pictures have none and look the same on every map.
// schMoveBG() finds the drifting pair by the names "BG2" and "BG2_1".
constexpr BackPicture kBack[] = {
    {"BG%d_1.png", {0.5f, 0.5f}, {568, 473}, {kSkyScale, kSkyScale}, StageZ::Sea, ""},
    {"BG%d_2.png", {0, 0.5f}, {0, 473}, {kBackScale, kBackScale}, StageZ::Sea, "BG2"},
    {"BG%d_2.png", {0, 0.5f}, {0, 473}, {kBackScale, kBackScale}, StageZ::Sea, "BG2_1"},
    {"BG%d_3.png", {0.5f, 0.5f}, {568, 475}, {kBackScale, kBackScale}, StageZ::Sea, ""},
    {"BG1_4.png", {0.5f, 1}, {568, 420}, {2.2f, 2.2f}, StageZ::Sea, ""},
    {"BG1_5.png", {0.5f, 0.5f}, {568, 357}, {3, kBackScale}, StageZ::Swimmer, "BG5"},
};

template <class T>
void removeAll(std::vector<Ptr<T>>& nodes) {
  // The list is emptied before the first node goes, so a node that takes itself off the list on
  // removal can't disturb this loop. The exchanged copy keeps the nodes alive until the loop ends.
  for (const Ptr<T>& node : std::exchange(nodes, {})) node->removeFromParent();
}

}  // namespace

Ptr<Scene> PlayScene::createScene(int map, StageMode mode) { return make<Scene>(make<PlayScene>(map, mode)); }

PlayScene::PlayScene(int map, StageMode mode)
    : FishingScene("Csb/PlayScene.csb", {.angler = StageZ::Angler,
                                         .line = StageZ::Line,
                                         .goods = StageZ::Swimmer,
                                         .caption = StageZ::Caption,
                                         .hud = StageZ::Hud,
                                         .popup = StageZ::Popup}),
      map_(map),
      mode_(mode) {
  Application::CurrentPlayScene.enter(this);
  comboPanel_ = hud("Combo");
  // Kept because the combo panel is moved at each catch and must find its way back.
  comboHome_ = comboPanel_->position();
  fishIconHome_ = hud("Icon_fish")->position();
  // Catches needed to call the boss: 10 at a tovel spot, 3 in the boss lesson, otherwise what the
  // map's data says. Plain stages keep 0, and addCountBossMode() then returns at once.
  if (isBossStage())
    fishTarget_ = isTovelSpot() ? kTovelTarget : isBossLesson() ? 3 : maps()->getMapData()->bossWaitFish;

  setBackground();
  buildActors();
  buildBursts("Effect_fishing", StageZ::Splash);
  listen();
  setButtonEvent();
  schedule("schduleLine", 0.01, [this](float) { schduleLine(); });
  schedule("schduleUpdate", 0.01, [this](float) { schduleUpdate(); });
  schedule("schduleCombo", 0.1, [this](float) { schduleCombo(); });
  // When either returns true, the run isn't started here. tellStory() leaves that to the closing
  // of its story, and it isn't asked at all once teach() has taken over.
  if (!teach() && !tellStory()) gameStart();
}

// The first time at a tovel spot somebody explains it, and starts the run at the end.
bool PlayScene::tellStory() {
  if (!isTovelSpot() || !achievements()->isUntold("Tovel_Start")) return false;
  waitForStart();
  Ptr<StoryLayer> teller = make<StoryLayer>(this, "Tovel_Start");
  teller->onClose = weakly(this, [this] {
    if (!textEffect_) gameStart();
  });
  teller->openOn(this, StageZ::Story, "StoryLayer");
  return true;
}

// Makes the stage ready to be seen; whoever speaks there starts the run.
void PlayScene::waitForStart() {
  // Must come before initGamePanel(), which writes timer_, and before reach(), since it sets the
  // phase back to Still.
  resetRun();
  initGamePanel();
  updateHPBar(false);
  playBGM();
  reach(Phase::Rowing);
}

// A restart builds the next stage before this one dies: then the sounds are already its own.
PlayScene::~PlayScene() {
  if (Application::CurrentPlayScene.get() == this) sounds()->stopAllEffects();
  Application::CurrentPlayScene.leave(this);
}

void PlayScene::setBackground() {
  // Map 0 is drawn as map 1, except at a tovel spot, which uses 0 whatever number was passed. So
  // the order of these two lines matters: map 3 at a tovel spot ends as 0 and loads
  // "UI/BG00.plist".
  if (map_ == 0) map_ = 1;
  if (isTovelSpot()) map_ = 0;
  // The sprites keep their textures when the sheets go.
  HeldSheets shared({"UI/BG10.plist"});
  // For map 1 the name would be "UI/BG10.plist" again, which is held already. Map 3 adds
  // "UI/BG30.plist".
  HeldSheets own(map_ == 1 ? std::vector<std::string>() : std::vector{format("UI/BG%d0.plist", map_)});
  for (const BackPicture& back : kBack) {
    Ptr<Sprite> sprite = Sprite::create(format(back.frame, map_));
    sprite->setAnchor(back.anchor);
    sprite->setPosition(back.position);
    sprite->setScale(back.scale.x, back.scale.y);
    sprite->setName(back.name);
    add(sprite, back.z);
  }
  Node* next = child("BG2_1");
  // Exactly one scaled width to the right of "BG2", which begins at 0, so the two join without a
  // gap.
  next->setX(next->size().width * kBackScale);
  panel("Panel_BG")->removeFromParent();
  schedule("schMoveBG", 0.01, [this](float) { schMoveBG(); });
}

// Two pictures side by side; the one that has left comes in again behind the other.
void PlayScene::schMoveBG() {
  if (paused_) return;
  Node *first = child("BG2"), *second = child("BG2_1");
  float width = first->size().width * kBackScale;
  // Both checks come before both steps, so the pictures stay one width apart. With a width of
  // 2000, a picture that has reached -2000 while the other stands at 0 is put at 2000.
  if (first->x() <= -width) first->setX(second->x() + width);
  if (second->x() <= -width) second->setX(first->x() + width);
  first->setX(first->x() - kDrift);
  second->setX(second->x() - kDrift);
}

void PlayScene::buildActors() {
  ship_ = add(make<Ship>(this), StageZ::Ship);
  buildAngler(kAnglerStart, kHookRests);
  spawner_ = add(make<SpawnManager>(this));
}

// --- the start of a run

void PlayScene::gameStart() {
  // Also clears up after an earlier run, so the order counts. Actions stop first, or a spark still
  // on its way could charge the new run's gauge through addCountBossMode(). Then the values are
  // reset, the water is emptied, and the panel is drawn from the fresh values.
  Director::get().actions().stopEverything();
  playBGM();
  // Timers are stopped by name; left running, they would reach into the new run.
  for (const char* timer : {"schFreezeEffect", "showRestartPrice"}) unschedule(timer);
  resetRun();
  clearWater();
  initGamePanel();
  angler_->valueInit(kAnglerStart);
  updateHPBar(false);
  hook_->setPosition(kHookStarts);
  hook_->stopCast();
  hook_->idle();
  straightenFishLine();
  drawFishLine();
  spawner_->gameStart(true);
  panel("Panel_Result")->setVisible(false);

  // Read anew at each start. While it is on, the stage ignores the finger and hookBand() lowers
  // the hook.
  autoGame_ = hubMemory()->AutoPlayEnabled;
  panel("Panel_AutoGo")->setVisible(autoGame_);
  if (autoGame_) {
    angler_->setX(ship_->x());
    schedule("schAutoGame", 0.05, [this](float) { schAutoGame(); });
  }
  countTrip();
  gameTextEffect(ReadyGo);
}

// The lessons count as trips, too: the day's quests ask for trips, whoever leads them.
void PlayScene::countTrip() {
  achievements()->addAchieveCount("GameCount", 1, kSaveNow);
  achievements()->addQuestCount("DFishTime", 1, kSaveNow);
  // A trip to a spot counts for this quest as well as for the day's trips.
  if (isSpot()) achievements()->addQuestCount("DEvent", 1, kSaveNow);
}

void PlayScene::resetRun() {
  // Boss stages have a time limit of their own.
  timer_ = static_cast<int>(isBossStage() ? stats()->getNowBossTimeMax() : stats()->getNowGameTimeMax());
  won_ = paid_ = {};
  combo_ = rapidCatches_ = fishCount_ = 0;
  // With lastCatch_ at 0 the first catch lies outside the combo window and begins a combo at 1.
  lastCatch_ = pauseStart_ = netCool_ = petCool_ = 0;
  freeze_ = hpBonus_ = 0;
  phase_ = Phase::Still;
  pullPending_ = shocked_ = false;
  // None lets the gauge charge again; any other state makes addCountBossMode() ignore the sparks.
  fight_ = BossFight::None;
  // A "schSpecial" timer that still runs finds nothing to do and ends itself.
  pendingSpecials_.clear();
  itemResults_.clear();
  fishResults_.clear();
}

void PlayScene::clearWater() {
  if (boss_) boss_->removeFromParent();
  boss_ = nullptr;
  removeAll(fishes_);
  removeAll(goods_);
  removeAll(pets_);
  removeAll(bossParticles_);
  removeAll(inkBlots_);
  for (Skeleton* burst : bursts_) burst->setVisible(false);
  // The first three are weak pointers and the last is looked up by name, so each may be null when
  // its effect isn't on the screen.
  for (Node* node :
       std::initializer_list<Node*>{ice_.get(), thaw_.get(), bossTakenEffect_.get(), child("IMG_LIGHT")})
    if (node) node->removeFromParent();
}

// Draws what resetRun() has set, so it must run after it. All that follows the check for a boss
// stage concerns the gauge.
void PlayScene::initGamePanel() {
  for (const char* name : {"Text_Score", "Text_GetGold", "Text_GetDia"}) hud<Text>(name)->setText("0");
  writeTime(timer_);
  comboPanel_->setVisible(false);
  comboPanel_->find<BitmapLabel>("Bmf_Combo")->setText("0");
  hud("Btn_Skill")->find<Text>("Text_SkillCount")->setText(std::to_string(player()->getItem("net")));
  hud("Btn_Skill")->setVisible(true);
  shufflePets();
  initPetButton();
  drawItemCooltime();
  if (!isBossStage()) return;
  for (const char* name :
       {"Bossicon", "Text_FishCount", "Boss_charge", "Bg_Bossgauge", "LoadingBar_Bossgauge"})
    hud(name)->setVisible(true);
  hud("Boss_come_Right")->setVisible(false);
  hud("Boss_come_Left")->setVisible(false);
  // Started anew each time, since gameStart() has stopped all actions.
  hud("Boss_charge")->run(forever(rotateBy(5, 360)));
  drawBossGauge();
}

// Pets at level 0 can't be called and are left out. Levels 2, 0 and 1 give the numbers 1 and 3,
// counted from 1 as the constructor of PetObject expects.
void PlayScene::shufflePets() {
  petOrder_.clear();
  const auto& pets = player()->dataTrePet.pets;
  for (size_t i = 0; i < pets.size(); ++i)
    if (pets[i].getLevel() > 0) petOrder_.push_back(static_cast<int>(i) + 1);
  if (petOrder_.size() > 1) Random::shuffle(petOrder_);
}

void PlayScene::playBGM() {
  sounds()->playBGM(isBossStage() ? Music::StageBoss
                                  : Random::any<Music>({Music::Stage1, Music::Stage2, Music::Stage3}));
}

// Pulls count a moment after "Ready"; the clock waits for "Go".
void PlayScene::startFish() { reach(Phase::Fishing); }

// Pays with a heart or with dia, as the mode asks, and books the visit to a boss or a spot. Both
// saves are requested last, so that they include these changes.
void PlayScene::spendUserData() {
  MapManager* map = maps();
  if (heartPays(mode_)) {
    if (player()->getHeart() > 0) data()->spendHeart();  // a lesson goes on without one
    if (mode_ == StageMode::Boss) map->spendBossCount();
  } else if (player()->getDia() >= kRunDia) {
    if (mode_ == StageMode::Boss) map->spendBossCount();
    data()->pay(Purse::Dia, kRunDia, kSaveNow);
  }
  if (isSpot()) map->setSpotState(true);
  data()->requestSaveUserData();
  data()->requestSaveTileData();
}

// --- who is on the water

void PlayScene::addFish(Ptr<FishObject> fish) {
  add(fish, StageZ::Swimmer);
  fishes_.push_back(fish);
}

// Only takes the fish off the list; it stays a child of the layer until it is removed there, too.
void PlayScene::removeFishObject(FishObject* fish) { std::erase(fishes_, fish); }

void PlayScene::removePetObject(PetObject* pet) { std::erase(pets_, pet); }

void PlayScene::setBoss(Ptr<BossObject> boss) {
  boss_ = boss;
  add(boss, StageZ::Swimmer);
}

// Returns a copy, so a caller may loop over it while catches change fishes_. The boss, if there is
// one, comes last.
std::vector<Ptr<Catchable>> PlayScene::catchables() const {
  std::vector<Ptr<Catchable>> all(fishes_.begin(), fishes_.end());
  if (boss_) all.push_back(boss_);
  return all;
}

}  // namespace game
