/*
 * Plays one lesson. begin() reads its script from tutorial.json by the lesson's number, and
 * perform() looks each id it is given up in a table of deeds, keyed by step and id. A deed with a
 * goal first sends the boat there, then acts on the hub or the stage; what takes time holds the
 * script or polls until the boat rests. leadOn() and leaveForStage() store the next lesson's
 * number before they change the scene, so the new scene already goes by it. A replay never reaches
 * the table and changes only the music.
 */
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
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

using enum Lesson::Step;

constexpr Tile kPractice{9, 4};              // on the sea of the first lesson
constexpr Tile kHarbour{4, 5}, kFog{10, 5};  // on the first land's
// Taken from the lessons themselves, so that the boat's goal here is the place where the lesson at
// sea waits.
constexpr Tile kFirstFish = lessonOf(Fishing).place, kBoss = lessonOf(FirstBoss).place;
constexpr double kJump = 0.5, kLookForBoat = 0.1, kToRow = 5, kPatience = 360, kCelebration = 3;
constexpr float kClearPopup = 2.9f, kFever = 5;
constexpr int kGiftHours = 24;
constexpr const char* kFirstInTheBook = "Normal_1";

// Effects are stopped first, or a sound of the scene before would run on over the new music.
void play(Music music) {
  sounds()->stopAllEffects();
  sounds()->playBGM(music);
}

// Without that page, writes go to a shared spare record, not to the player's data. The spare is
// static and keeps them between calls.
ObjMapData& firstLand() {
  static ObjMapData none;
  ObjMapData* land = player()->dataMap.getMapPage(kFirstMap);
  return land ? *land : none;
}

// False when the boat lay there already.
bool placeOnFirstLand(Tile tile) {
  if (firstLand().map_pos == tile) return false;
  firstLand().map_pos = tile;
  // The path shrinks to this one tile, so no leg of an earlier trip is left that would carry the
  // boat away.
  player()->dataPlayer.trip.path = {tile};
  return true;
}

// Makes the fish book count so many that its first gift waits. Whoever has had that keeps what she has.
void readyForTheBook() {
  constexpr int kEnough = 30;
  ObjAchieve* fish = achievements()->dataAchieve.getFishPage(kFirstInTheBook);
  // The larger number wins: a count of 12 becomes 30, one of 45 stays. From level 1 on nothing is
  // touched.
  if (fish && fish->getNowLevel() < 1) fish->setCount(std::max(fish->getCount(), kEnough));
}

// "Tutorial_3" gives 3, and begin() builds the same name from the number again.
int stepOf(const std::string& name) {
  return UtilManager::StringToInt(UtilManager::replaceAll(name, "Tutorial_", ""));
}

}  // namespace

// clang-format off
// What the game does where a finger of each step asks for it.
const TutorialLayer::Deed TutorialLayer::kDeeds[] = {
    // --- 1: to sail
    {Sailing, 1, [](TutorialLayer&) { data()->setTutorial(Sailing); play(Music::Home); }},
    {Sailing, 2, [](TutorialLayer& my) { my.hub()->GoToTutoMap(); play(Music::Land1); }},
    {Sailing, 3, [](TutorialLayer&) {}, kPractice},
    {Sailing, 4, [](TutorialLayer& my) { my.waitForBoat(); }},
    {Sailing, 5, [](TutorialLayer& my) { my.makeSureAt(kPractice); }},
    {Sailing, 6, [](TutorialLayer&) { play(Music::Castle); }},
    {Sailing, 7, [](TutorialLayer&) { play(Music::Land1); }},
    {Sailing, 8, [](TutorialLayer& my) { my.waitForBoat(); }, kPracticeHome},
    {Sailing, 9, [](TutorialLayer& my) { my.makeSureAt(kPracticeHome); }},
    {Sailing, 10, [](TutorialLayer&) { play(Music::Home); }},
    {Sailing, 11, [](TutorialLayer& my) { my.leadOn(); }},
    // --- 2: to where the fish are
    {ToTheFish, 1, [](TutorialLayer& my) {
       // The map, its state and the boat's place are set before the map scene is entered, which
       // shows them. The maximum keeps a land that is already further on from falling back to open
       // when the lesson is taken again.
       data()->changeMap(kFirstMap);
       firstLand().map_clear = std::max(firstLand().map_clear, kMapOpen);
       placeOnFirstLand(kHarbour);
       my.hub()->GoToMapScene(false);
     }},
    {ToTheFish, 2, [](TutorialLayer& my) { my.waitForBoat(); }, kFirstFish},
    {ToTheFish, 3, [](TutorialLayer& my) { my.makeSureAt(kFirstFish); }},
    {ToTheFish, 4, [](TutorialLayer& my) { my.hub()->showGameStartLayer(false); }},
    {ToTheFish, 5, [](TutorialLayer& my) { my.leaveForStage(); }},
    // --- 3: to fish
    {Fishing, 2, [](TutorialLayer& my) { my.stage()->showTutorialDirection(true); }},
    {Fishing, 3, [](TutorialLayer& my) { my.hold(kToRow, true); }},
    {Fishing, 4, [](TutorialLayer& my) {
       my.stage()->showTutorialDirection(false);
       my.stage()->showTutorialLine(true);
     }},
    {Fishing, 5, [](TutorialLayer& my) { my.stage()->startPractice(); }},
    {Fishing, 6, [](TutorialLayer& my) {
       my.stage()->showTutorialLine(false);
       my.stage()->showTutorialText(true);
       my.hold(kPatience, true);  // or until something lies on the deck
     }},
    {Fishing, 7, [](TutorialLayer& my) { my.stage()->showTutorialText(false); }},
    {Fishing, 8, [](TutorialLayer& my) {
       my.stage()->gameTextEffect(PlayScene::ReadyGo);
       my.stage()->feverGenTimer(kFever);
     }},
    // --- 4: into the fog
    {IntoTheFog, 1, [](TutorialLayer& my) { my.hub()->GoToMapScene(placeOnFirstLand(kFirstFish)); play(Music::Land1); }},
    {IntoTheFog, 2, [](TutorialLayer& my) { my.waitForBoat(); }, kFog},
    {IntoTheFog, 3, [](TutorialLayer& my) { my.makeSureAt(kFog); }},
    {IntoTheFog, 4, [](TutorialLayer& my) { my.waitForBoat(); }, kBoss},
    {IntoTheFog, 5, [](TutorialLayer& my) { my.makeSureAt(kBoss); }},
    {IntoTheFog, 6, [](TutorialLayer& my) {
       // The map is entered again only if the boat had to be moved, as when the lesson was broken
       // off and she lay elsewhere. Otherwise the start layer opens over what is there.
       if (placeOnFirstLand(kBoss)) my.hub()->GoToMapScene(true);
       my.hub()->showGameStartLayer(false);
     }},
    {IntoTheFog, 7, [](TutorialLayer& my) { my.leaveForStage(); }},
    // --- 5 and 6: the boss, until he is beaten
    {FirstBoss, 1, [](TutorialLayer& my) { my.stage()->startBossLesson(); }},
    {BossAgain, 1, [](TutorialLayer& my) {
       // Goes back to the boss's own lesson before the fight starts, so that losing again or
       // leaving finds him still to be beaten.
       data()->setTutorial(FirstBoss);
       my.stage()->gameStart();
     }},
    // --- 7: there is more sea
    {MoreSea, 1, [](TutorialLayer& my) {
       // The order matters: the map is entered and the popup shown while the land is cleared but
       // still has its fog. The last line of this deed then moves the record on at once, without
       // waiting for the celebration to end.
       firstLand().map_clear = kMapCleared;
       my.hub()->GoToMapScene(false);
       my.hub()->showLandClear(kClearPopup);
       my.hold(kCelebration, true);
       play(Music::Land1);
       firstLand().map_clear = kMapFogRemoved;
     }},
    {MoreSea, 2, [](TutorialLayer& my) { my.hub()->GoToLandScene(); }},
    {MoreSea, 3, [](TutorialLayer& my) { data()->changeMap("Map2"); my.hub()->GoToMapScene(true); play(Music::Land2); }},
    {MoreSea, 4, [](TutorialLayer& my) { my.leadOn(); }},
    // --- 8: where fish live
    {Aquarium, 1, [](TutorialLayer& my) {
       // The count has to be raised before the book opens, since deed 7 draws the gift that it
       // makes ready.
       readyForTheBook();
       my.hub()->GoToBowlScene();
       if (auto* bowls = my.aquarium()) bowls->goToFishbowlLayer_Bowl();
     }},
    {Aquarium, 3, [](TutorialLayer& my) { if (auto* list = my.panel<FishbowlLayer_Bowl>()) list->freeBowl(); }},
    {Aquarium, 4, [](TutorialLayer& my) { if (auto* list = my.panel<FishbowlLayer_Bowl>()) list->close(); }},
    {Aquarium, 5, [](TutorialLayer& my) { if (auto* bowls = my.aquarium()) bowls->goToFishbowlLayer_Book(); }},
    {Aquarium, 6, [](TutorialLayer& my) { if (auto* book = my.panel<FishbowlLayer_Book>()) book->selectTutorialButton(); }},
    {Aquarium, 7, [](TutorialLayer& my) { if (auto* book = my.panel<FishbowlLayer_Book>()) book->drawTutorialLevelUp(kFirstInTheBook); }},
    {Aquarium, 8, [](TutorialLayer& my) { if (auto* book = my.panel<FishbowlLayer_Book>()) book->GoToFishLayer(); }},
    {Aquarium, 9, [](TutorialLayer& my) { if (auto* fish = my.panel<FishbowlLayer_Fish>()) fish->setAddFish(kFirstInTheBook); }},
    {Aquarium, 10, [](TutorialLayer& my) { if (auto* fish = my.panel<FishbowlLayer_Fish>()) fish->close(); }},
    {Aquarium, 11, [](TutorialLayer& my) {
       if (auto* bowls = my.aquarium()) bowls->exitBowl();
       my.leadOn();
     }},
    // --- 9: to grow, and the gifts
    {Growing, 1, [](TutorialLayer& my) { my.hub()->mainScene()->GoToUpgradeLayer(); }},
    {Growing, 2, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->checkLevelUp(); }},
    {Growing, 3, [](TutorialLayer& my) { my.grow(); }},
    {Growing, 4, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->checkLevelUp(); }},
    {Growing, 5, [](TutorialLayer& my) { my.grow(); }},
    {Growing, 6, [](TutorialLayer& my) { if (auto* gear = my.equipment()) gear->close(); }},
    {Growing, 7, [](TutorialLayer& my) { my.hub()->GoToMapScene(false); }},
    {Growing, 8, [](TutorialLayer&) { for (const char* gift : {"gold", "move"}) data()->addBuff(gift, kGiftHours); }},
    {Growing, 9, [](TutorialLayer& my) {
       // leadOn() would store the number after this lesson, but none follows. So the last deed
       // stores Over itself, and she stays on the map that deed 7 opened.
       play(Music::Land2);
       data()->setTutorial(Over);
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
  // A replay leaves the flag alone, since it stands for a lesson that was really played.
  if (!replay) data()->TutorialShownFlag = true;
  replaysFingers_ = false;
  if (hub()) hub()->hideIndicator();
  sounds()->stopAllBgms();
  sounds()->stopAllEffects();
  // Skipping goes through leadOn(), which uses the hub without a check. The first lesson's deeds
  // run there, while others run on the stage.
  if (step == Sailing) showSkip();
}

void TutorialLayer::begin() {
  const std::string name = format("Tutorial_%d", step_);
  if (!replay_) phone()->igawFirstTimeExperience(name);
  // Without a script there is no line to show, so the lesson doesn't start talking.
  if (!read("tutorial.json", name)) return;
  clickSound();
  showLine();
}

// Finds the deed for this step and id. The boat is sent off before the deed acts, because
// waitForBoat() would take a boat that hasn't left yet for one that has arrived.
void TutorialLayer::perform(int id) {
  if (replay_) return hearAgain(id);
  const Deed* asked =
      std::ranges::find_if(kDeeds, [&](const Deed& deed) { return deed.step == step_ && deed.id == id; });
  // Not every id has a deed: Fishing begins at 2, so id 1 there leaves the game as it is.
  if (asked == std::end(kDeeds)) return;
  MapScene* map = hub() ? hub()->mapScene() : nullptr;
  // An empty tile means that the deed has no goal, so that tile can't serve as one.
  if (map && asked->goal != Tile{}) map->seaMap()->tFuncMoveToPos(asked->goal);
  asked->act(*this);
}

// A lesson shown again changes nothing but the music.
void TutorialLayer::hearAgain(int id) {
  struct Tune {
    int id;
    Music music;
  };
  // Ids that aren't listed keep the tune that plays: 3 to 5 go on with the one from 2.
  constexpr Tune kFirstLesson[] = {{1, Music::Home},  {2, Music::Lobby}, {6, Music::Castle},
                                   {7, Music::Lobby}, {10, Music::Home}, {11, Music::Lobby}};
  // Other lessons get a single tune at their first id, and later ids leave it playing.
  if (step_ != Sailing && id == 1) play(Music::Lobby);
  if (step_ != Sailing) return;
  for (const Tune& tune : kFirstLesson)
    if (tune.id == id) play(tune.music);
}

void TutorialLayer::skip() {
  // A real lesson counts as done when it is skipped, and the next number is stored. A replay must
  // not move the player's progress, so it just closes.
  if (!replay_) leadOn();
  close();
}

void TutorialLayer::close() {
  // Only a replay gives the earlier music back; a real lesson leaves on what its deeds have
  // chosen.
  if (replay_) restoreMusic();
  ScriptPlayer::close();
}

void TutorialLayer::touched() {
  // The timer has to go before the touch moves the script on. Left running, it would call
  // showLine() again when the boat arrives, and a line would pass unread.
  unschedule("waitForBoat");
  ScriptPlayer::touched();
}

void TutorialLayer::waitForBoat() {
  schedule("waitForBoat", kLookForBoat, [this](float) {
    // The map is asked for anew at each look, since the scene may change in between. No map counts
    // as arrived, so the lesson can't wait for ever.
    const MapScene* map = hub()->mapScene();
    if (map && map->seaMap()->travelling()) return;
    // Stopped before the next line is shown: that line may start a wait under the same name, which
    // the other order would cancel.
    unschedule("waitForBoat");
    showLine();
  });
}

// Catches up with a touch that cut waitForBoat() short. A boat still on its way is put on the tile
// at once and the script holds for half a second; one that is there already costs no pause.
void TutorialLayer::makeSureAt(Tile tile) {
  MapScene* map = hub()->mapScene();
  if (!map || data()->getNowTileMapIndex() == tile) return;
  map->goTutorialFastMove(tile);
  hold(kJump);
}

void TutorialLayer::leadOn() {
  hub()->showIndicator(0);
  // Stored before the main scene is built and before checkTutorial() looks, or both would still
  // find the lesson that has just ended.
  data()->setTutorial(step_ + 1);
  hub()->GoToMainScene(hub()->mainScene());  // built anew where it shows: its signs are for this step
  hub()->checkTutorial();
  play(Music::Lobby);
}

FishBowlScene* TutorialLayer::aquarium() const { return hub()->bowlScene(); }

// What lies over the aquarium, if it is of that kind.
template <class T>
T* TutorialLayer::panel() const {
  // Null without an aquarium as well as with another panel over it. The deeds test for that and do
  // nothing then, while the lesson talks on.
  return aquarium() ? aquarium()->panel<T>() : nullptr;
}

UpgradeLayer* TutorialLayer::equipment() const {
  MainScene* lobby = hub()->mainScene();
  return lobby ? lobby->child<UpgradeLayer>("UpgradeLayer") : nullptr;
}

// The price has been read; whatever the question's answer would do is done here. Who grows once more, because
// the lesson was cut short, may lack the gold: nobody could answer the question about that below the lesson.
void TutorialLayer::grow() {
  // The question that checkLevelUp() put up goes away in any case, also when the gold doesn't
  // suffice.
  hub()->removePopup();
  UpgradeLayer* gear = equipment();
  // The price is that of the next level: at level 4 it is asked for 5. Having exactly that much is
  // enough.
  const int64_t price = data()->getLevelUpGold(player()->getLevel() + 1);
  if (gear && player()->getGold() >= price) gear->processLevelUp();
}

void TutorialLayer::leaveForStage() {
  hub()->showIndicator(0);
  // From ToTheFish this stores Fishing, from IntoTheFog FirstBoss, and it must be done before the
  // stage starts.
  data()->setTutorial(step_ + 1);
  if (auto* start = hub()->gameStartLayer()) start->goToGameStart();
}

}  // namespace game
