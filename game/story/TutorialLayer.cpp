#include "game/story/TutorialLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/aquarium/FishBowlScene.h"
#include "game/aquarium/FishbowlLayer_Book.h"
#include "game/aquarium/FishbowlLayer_Bowl.h"
#include "game/aquarium/FishbowlLayer_Fish.h"
#include "game/castle/TileMapLayer.h"
#include "game/character/UpgradeLayer.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/PlayScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

enum Music { kTitle = 1, kHome = 6, kFarShore = 7, kFirstSea = 13, kSecondSea = 14 };
constexpr Tile kPractice{9, 4}, kPracticeHome{3, 4};                         // on the sea of the first lesson
constexpr Tile kHarbour{4, 5}, kFirstFish{7, 5}, kFog{10, 5}, kBoss{13, 5};  // on the first land's
constexpr double kJump = 0.5, kLookForBoat = 0.1, kPatience = 360, kCelebration = 3, kGrowth = 1.8,
                 kNewFish = 1.5;
constexpr float kClearPopup = 2.9f, kFever = 5;
constexpr int kGiftHours = 24, kSkippable = 1;
constexpr const char *kFirstLand = "Map1", *kFirstInTheBook = "Normal_1";

void play(int music) {
  sounds()->stopAllEffects();
  sounds()->playBGM(music);
}

ObjMapData& firstLand() {
  static ObjMapData none;
  ObjMapData* land = player()->dataMap.getMapPage(kFirstLand);
  return land ? *land : none;
}

// False when the boat lay there already.
bool placeOnFirstLand(Tile tile) {
  if (firstLand().map_pos == tile) return false;
  firstLand().map_pos = tile;
  player()->dataPlayer.trip.path = {tile};
  return true;
}

// So many were caught that its first gift waits. Whoever has had it keeps what he has.
void readyForTheBook() {
  constexpr int kEnough = 30;
  DataAchieve* records = achievements()->dataAchieve.get();
  ObjAchieve* fish = records ? records->getFishPage(kFirstInTheBook) : nullptr;
  if (fish && fish->getNowLevel() < 1) fish->setCount(std::max(fish->getCount(), kEnough));
}

int stepOf(const std::string& name) {
  return UtilManager::StringToInt(UtilManager::replaceAll(name, "Tutorial_", ""));
}

}  // namespace

// clang-format off
// What the game does where a finger of each step asks for it.
const TutorialLayer::Deed TutorialLayer::kDeeds[] = {
    // --- 1: to sail
    {1, 1, [](TutorialLayer&) { data()->setTutorial(1); play(kHome); }},
    {1, 2, [](TutorialLayer& my) { my.hub()->GoToTutoMap(); play(kFirstSea); }},
    {1, 3, [](TutorialLayer&) {}, kPractice},
    {1, 4, [](TutorialLayer& my) { my.waitForBoat(); }},
    {1, 5, [](TutorialLayer& my) { my.makeSureAt(kPractice); }},
    {1, 6, [](TutorialLayer&) { play(kFarShore); }},
    {1, 7, [](TutorialLayer&) { play(kFirstSea); }},
    {1, 8, [](TutorialLayer& my) { my.waitForBoat(); }, kPracticeHome},
    {1, 9, [](TutorialLayer& my) { my.makeSureAt(kPracticeHome); }},
    {1, 10, [](TutorialLayer&) { play(kHome); }},
    {1, 11, [](TutorialLayer& my) { my.leadOn(2); }},
    // --- 2: to where the fish are
    {2, 1, [](TutorialLayer& my) {
       data()->changeMap(kFirstLand);
       firstLand().map_clear = std::max(firstLand().map_clear, kMapOpen);
       placeOnFirstLand(kHarbour);
       my.hub()->GoToMapScene(false);
     }},
    {2, 2, [](TutorialLayer& my) { my.waitForBoat(); }, kFirstFish},
    {2, 3, [](TutorialLayer& my) { my.makeSureAt(kFirstFish); }},
    {2, 4, [](TutorialLayer& my) { my.hub()->showGameStartLayer(false); }},
    {2, 5, [](TutorialLayer& my) { my.leaveForStage(3); }},
    // --- 3: to fish
    {3, 2, [](TutorialLayer& my) { my.stage()->showTutorialDirection(true); }},
    {3, 3, [](TutorialLayer& my) { my.hold(kPatience, true); }},  // or until she is there
    {3, 4, [](TutorialLayer& my) {
       my.stage()->showTutorialDirection(false);
       my.stage()->showTutorialLine(true);
     }},
    {3, 5, [](TutorialLayer& my) { my.stage()->startPractice(); }},
    {3, 6, [](TutorialLayer& my) {
       my.stage()->showTutorialText(true);
       my.hold(kPatience, true);  // or until something lies on the deck
     }},
    {3, 7, [](TutorialLayer& my) { my.stage()->showGuides(false); }},
    {3, 8, [](TutorialLayer& my) {
       my.stage()->gameTextEffect(PlayScene::ReadyGo);
       my.stage()->showTutorialText(true);
       my.stage()->feverGenTimer(kFever);
     }},
    // --- 4: into the fog
    {4, 1, [](TutorialLayer& my) { my.hub()->GoToMapScene(placeOnFirstLand(kFirstFish)); play(kFirstSea); }},
    {4, 2, [](TutorialLayer& my) { my.waitForBoat(); }, kFog},
    {4, 3, [](TutorialLayer& my) { my.makeSureAt(kFog); }},
    {4, 4, [](TutorialLayer& my) { my.waitForBoat(); }, kBoss},
    {4, 5, [](TutorialLayer& my) { my.makeSureAt(kBoss); }},
    {4, 6, [](TutorialLayer& my) {
       if (placeOnFirstLand(kBoss)) my.hub()->GoToMapScene(true);
       my.hub()->showGameStartLayer(false);
     }},
    {4, 7, [](TutorialLayer& my) { my.leaveForStage(5); }},
    // --- 5 and 6: the boss, until he is beaten
    {5, 1, [](TutorialLayer& my) { my.stage()->startBossLesson(); }},
    {6, 1, [](TutorialLayer& my) {
       data()->setTutorial(5);
       my.stage()->gameStart();
     }},
    // --- 7: there is more sea
    {7, 1, [](TutorialLayer& my) {
       firstLand().map_clear = kMapCleared;
       my.hub()->GoToMapScene(false);
       const MapScene* map = my.hub()->mapScene();
       const double fog = map && map->seaMap()->liftFog() ? MapScene::kFogRolls : 0;
       my.once("celebrate", fog, [&my](float) { my.hub()->showLandClear(kClearPopup); });
       my.hold(fog + kCelebration, true);
       play(kFirstSea);
       firstLand().map_clear = kMapFogRemoved;
     }},
    {7, 2, [](TutorialLayer& my) { my.hub()->GoToLandScene(); }},
    {7, 3, [](TutorialLayer& my) { data()->changeMap("Map2"); my.hub()->GoToMapScene(true); play(kSecondSea); }},
    {7, 4, [](TutorialLayer& my) { my.leadOn(8); }},
    // --- 8: where fish live
    {8, 1, [](TutorialLayer& my) {
       readyForTheBook();
       my.hub()->GoToBowlScene();
       if (auto* bowls = my.aquarium()) bowls->goToFishbowlLayer_Bowl();
     }},
    {8, 3, [](TutorialLayer& my) { if (auto* list = my.panel<FishbowlLayer_Bowl>()) list->freeBowl(); }},
    {8, 4, [](TutorialLayer& my) { if (auto* list = my.panel<FishbowlLayer_Bowl>()) list->close(); }},
    {8, 5, [](TutorialLayer& my) { if (auto* bowls = my.aquarium()) bowls->goToFishbowlLayer_Book(); }},
    {8, 6, [](TutorialLayer& my) { if (auto* book = my.panel<FishbowlLayer_Book>()) book->selectTutorialButton(); }},
    {8, 7, [](TutorialLayer& my) {
       if (auto* book = my.panel<FishbowlLayer_Book>()) book->drawTutorialLevelUp(kFirstInTheBook);
       my.hold(kNewFish);  // now it is seen
     }},
    {8, 8, [](TutorialLayer& my) { if (auto* book = my.panel<FishbowlLayer_Book>()) book->GoToFishLayer(); }},
    {8, 9, [](TutorialLayer& my) { if (auto* fish = my.panel<FishbowlLayer_Fish>()) fish->setAddFish(kFirstInTheBook); }},
    {8, 10, [](TutorialLayer& my) { if (auto* fish = my.panel<FishbowlLayer_Fish>()) fish->close(); }},
    {8, 11, [](TutorialLayer& my) {
       if (auto* bowls = my.aquarium()) bowls->exitBowl();
       my.leadOn(9);
     }},
    // --- 9: to grow, and the gifts
    {9, 1, [](TutorialLayer& my) { my.hub()->mainScene()->GoToUpgradeLayer(); }},
    {9, 2, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->checkLevelUp(); }},
    {9, 3, [](TutorialLayer& my) { my.growTo(2); }},
    {9, 4, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->checkLevelUp(); }},
    {9, 5, [](TutorialLayer& my) { my.growTo(3); }},
    {9, 6, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->close(); }},
    {9, 7, [](TutorialLayer& my) { my.hub()->GoToMapScene(false); }},
    {9, 9, [](TutorialLayer& my) {
       play(kSecondSea);
       data()->setTutorial(0);
       // Only now: a lesson that is cut short begins again, and would give them again.
       for (const char* gift : {"gold", "move"}) data()->addBuff(gift, kGiftHours);
       my.hub()->awaitDeliveries();
       achievements()->addStoryCount("Medal_Adult", 1);
       phone()->igawFirstTimeExperience("Tutorial_Fin");
       data()->requestCheckGameTimeData(true);
     }},
};
// clang-format on

TutorialLayer::TutorialLayer(ScriptHost host, int step) : TutorialLayer(host, step, false) {}

TutorialLayer::TutorialLayer(MasterScene* hub, const std::string& name)
    : TutorialLayer(hub, stepOf(name), true) {}

TutorialLayer::TutorialLayer(ScriptHost host, int step, bool replay)
    : ScriptPlayer(host, replay), step_(step) {
  if (!replay) data()->TutorialShownFlag = true;
  replaysFingers_ = false;
  if (hub()) hub()->hideIndicator();
  if (step == kSkippable) showSkip();
}

void TutorialLayer::begin() {
  const std::string name = format("Tutorial_%d", step_);
  if (!replay_) phone()->igawFirstTimeExperience(name);
  if (!read("tutorial.json", name)) return;
  clickSound();
  showLine();
}

void TutorialLayer::perform(int id) {
  if (replay_) return hearAgain(id);
  const Deed* asked = deed(id);
  if (!asked) return;
  MapScene* map = hub() ? hub()->mapScene() : nullptr;
  if (map && asked->goal != Tile{}) map->seaMap()->tFuncMoveToPos(asked->goal);
  asked->act(*this);
}

const TutorialLayer::Deed* TutorialLayer::deed(int id) const {
  const auto* found =
      std::ranges::find_if(kDeeds, [&](const Deed& deed) { return deed.step == step_ && deed.id == id; });
  return found == std::end(kDeeds) ? nullptr : found;
}

Vec2 TutorialLayer::aim(int id, Vec2 written) const {
  const Deed* asked = deed(id);
  const MapScene* map = hub() ? hub()->mapScene() : nullptr;
  if (!map || !asked || asked->goal == Tile{}) return written;
  const TileMapLayer* sea = map->seaMap();
  return sea->map()->toCanvas(sea->IndexToPosition(asked->goal));
}

// A lesson shown again changes nothing but the music.
void TutorialLayer::hearAgain(int id) {
  struct Tune {
    int id, music;
  };
  constexpr Tune kFirstLesson[] = {{1, kHome},  {2, kTitle}, {6, kFarShore},
                                   {7, kTitle}, {10, kHome}, {11, kTitle}};
  if (step_ != 1 && id == 1) play(kTitle);
  if (step_ != 1) return;
  for (const Tune& tune : kFirstLesson)
    if (tune.id == id) play(tune.music);
}

void TutorialLayer::skip() {
  if (!replay_) leadOn(2);
  close();
}

void TutorialLayer::close() {
  if (replay_) restoreMusic();
  ScriptPlayer::close();
}

void TutorialLayer::touched() {
  unschedule("waitForBoat");
  ScriptPlayer::touched();
}

void TutorialLayer::waitForBoat() {
  schedule("waitForBoat", kLookForBoat, [this](float) {
    const MapScene* map = hub()->mapScene();
    if (map && map->seaMap()->travelling()) return;
    unschedule("waitForBoat");
    showLine();
  });
}

void TutorialLayer::makeSureAt(Tile tile) {
  MapScene* map = hub()->mapScene();
  if (!map || data()->getNowTileMapIndex() == tile) return;
  map->goTutorialFastMove(tile);
  hold(kJump);
}

void TutorialLayer::leadOn(int step) {
  hub()->showIndicator(0);
  data()->setTutorial(step);
  hub()->GoToMainScene(hub()->mainScene());  // built anew where it shows: its signs are for this step
  hub()->checkTutorial();
  play(kTitle);
}

FishBowlScene* TutorialLayer::aquarium() const { return hub()->bowlScene(); }

// What lies over the aquarium, if it is of that kind.
template <class T>
T* TutorialLayer::panel() const {
  return aquarium() ? aquarium()->panel<T>() : nullptr;
}

UpgradeLayer* TutorialLayer::equipment() const {
  MainScene* lobby = hub()->mainScene();
  return lobby ? lobby->child<UpgradeLayer>("UpgradeLayer") : nullptr;
}

// The price has been read; whatever the question's answer would do is done here. Who was there already when
// the lesson was cut short pays nothing again. The new level is seen before the lesson goes on.
void TutorialLayer::growTo(int level) {
  hub()->removePopup();
  UpgradeLayer* gear = equipment();
  if (!gear || player()->getLevel() >= level) return;
  gear->processLevelUp();
  hold(kGrowth);
}

void TutorialLayer::leaveForStage(int step) {
  hub()->showIndicator(0);
  data()->setTutorial(step);
  if (auto* start = hub()->gameStartLayer()) start->goToGameStart();
}

}  // namespace game
