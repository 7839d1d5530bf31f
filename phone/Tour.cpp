/*
 * Walks through the game's screens by a table of steps and takes a picture of each. playTour finds
 * the step to begin with and makes the folder; Tour then goes back to the nearest step that can
 * start by itself and plays on to the end of the table. For each step it seeds the luck, runs the
 * preparation, touches the widgets, waits for the one that must be there, and gathers faults from
 * the driver and the engine. The steps share one Journey with its driver, server and clock, so
 * each builds on the screen the one above has left. After a step that can't be reached, the rest
 * is skipped up to the next fresh one.
 */
#include "phone/Tour.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <tuple>
#include <vector>

#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/MapManager.h"
#include "game/sync/SocketManager.h"
#include "game/ui/IndicatorLayer.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Typing.h"
#include "game/worldboss/WorldBossScene.h"
#include "phone/Journey.h"
#include "phone/Pupil.h"
#include "phone/TourNotes.h"

namespace phone {

using namespace engine;

namespace {

// One screen. A new one gets a line in the table below.
struct Step {
  // More than a label: it is the name a tour can start from, part of the file's name, the source
  // of the step's random seed and, for a step that starts anew, what takePhone is given. Renaming
  // a step therefore changes its luck as well, and two steps must not share a name, as the search
  // stops at the first.
  const char* picture;
  // Touched one after another, each as soon as it can be; "back" is the back key.
  std::vector<const char*> taps;
  // What must be there in the end.
  const char* seen;
  // For what taps can't do: dragging, typing, waiting. Done before the taps.
  void (*before)(Journey&) = nullptr;
  // Starts the game anew, so it needs none of the steps above it.
  bool fresh = false;
};
// Lets the rows of the table say what their last value means.
constexpr bool kFresh = true;

// Opens message boxes over whatever scene runs: a question, then a reward, then somebody speaks while the
// game waits.
void openBoxes(Journey&) {
  constexpr int kZ = 200;
  constexpr float kLetter = 0.03f;
  // The boxes hang in the scene and are given the functions below. A strong pointer in those would
  // let the scene and its boxes keep each other alive.
  Weak<Node> scene = Director::get().scene();
  // The last link of the chain. The speech lies one layer above the busy one, so that it stays
  // visible, and carries the name that the step "box-busy" waits for.
  auto wait = [scene] {
    Ptr<game::IndicatorLayer> busy = make<game::IndicatorLayer>();
    scene->add(busy, kZ);
    busy->showLayer(255);
    TextStyle style;
    style.size = 34;
    Ptr<Label> speech = make<Label>("", style);
    speech->setPosition(kCentre.x, 120);
    scene->add(speech, kZ + 1, -1, "Text_Speech");
    game::UtilManager::typeMessage(speech, game::text("Push_Move"), kLetter);
  };
  // Comes when Button_YES answers the question, and hands on to the function above when its own
  // Button_OK is touched.
  auto reward = [scene, wait] {
    Ptr<game::PopUpUI> popup = make<game::PopUpUI>();
    popup->rewardPopup({}, wait, 30, "Icon_Get_Dia.png");
    popup->showOn(scene.get(), kZ);
  };
  // Only this box opens at once. The chain is written backwards, because each box needs the
  // function that follows it when it is set up.
  Ptr<game::PopUpUI> popup = make<game::PopUpUI>();
  popup->defaultPopup({}, reward, game::text("P_NoDia"), game::PopUpUI::YesNo);
  popup->showOn(scene.get(), kZ);
}

// The step before has already touched TextField_NickName, so the letters have a field to go to.
// Button_Yes is touched afterwards, as preparations run before the taps.
void typeName(Journey& journey) { journey.driver.type("Mina"); }

// Plays the lessons until she may fish on the stage of that step.
void learn(Journey& journey, int step) {
  // A pupil that doesn't get to the step isn't sent to the water. Nothing is reported from here:
  // the step then fails by itself, because its Text_Score doesn't appear.
  Pupil pupil(journey.driver);
  if (pupil.playTo(step)) pupil.playToTheWater();
}
void learnToFish(Journey& journey) { learn(journey, game::Lesson::Fishing); }
void meetFirstBoss(Journey& journey) { learn(journey, game::Lesson::FirstBoss); }

// The answer of playTo is dropped for the same reason: the step waits for Panel_Monthly and fails
// without it.
void finishLessons(Journey& journey) { Pupil(journey.driver).playTo(0); }

// What is handed over is the inside of a JSON object, without its outer braces, here and in the
// other functions that enter the hub. The steps that follow live on these amounts, up to the next
// fresh one: what they buy and level up is paid from them.
void enterHub(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320, "heart": 4, "spend": 10,
                     "move": true, "time": 1700000000000, "totaltime": 900000},
         "dailyreward": {"BGold": 7500, "BMove": 3660})");
}

// Touches the map at a point of the canvas instead of a named widget. The trip is under way once
// Button_DirectMove appears.
void sail(Journey& journey) { journey.driver.tapAt({600, 250}); }

void enterWithCrew(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "heart": 4, "af_count": 120, "map": 3},
         "guild": {"make": true, "members": [
           {"grade": 6}, {"grade": 4, "level": 30, "name": "Coral", "gender": 2, "hair": 20, "body": 21, "pole": 13},
           {"grade": 2, "level": 12, "name": "Finn", "gender": 1, "hair": 9, "body": 10, "pole": 5}]})");
}

// Used by the row of steps that plays a whole stage, from its start through a catch, a pause and
// the result back to the map.
void enterSecondLand(Journey& journey) {
  journey.enterHub(R"("player": {"level": 24, "dia": 1250, "heart": 4, "map": 2})");
}

// Where the boss lives, on a cleared sea, with a ticket to sweep it.
void enterAtBoss(Journey& journey) {
  // Entering comes first: the map file and the trip below belong to the player who is in the hub
  // by then, and a trip set earlier would be lost to the data given here.
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "heart": 4, "map": 3, "itemcount": [1, 1, 1, 1, 1],
                     "mapinfo": {"Map3": {"map_clear": 200}}})");
  const game::MapTiles tiles(*TileMap::create(game::MapManager::getInstance()->getMapFile()));
  // The trip consists of a single tile, the first one the map marks for its boss. This needs a map
  // that has such a tile, so the number of the map above can't be changed freely.
  game::UserData::getInstance()->dataPlayer.trip.path = {tiles.boss.front()};
}

void enterClearedLand(Journey& journey) {
  journey.enterHub(R"("player": {"level": 9, "map": 1, "mapinfo": {"Map1": {"map_clear": 150}}})");
}

// Beside the ship, on whose deck the catch has to fall, the angler pulls wherever something swims.
void catchFish(Journey& journey) {
  // The scene can already be shown without running yet, and a pull made then would be wasted.
  journey.driver.until([] { return game::Application::CurrentPlayScene->isRunning(); });
  // At least 5 pulls, and up to 20 as long as no Bmf_Combo shows. With one at the third pull it
  // still goes on to the fifth; with none at all it gives up after 20, and the step goes on with
  // what it has.
  for (int pull = 0; pull < 5 || (pull < 20 && !journey.driver.shows("Bmf_Combo")); ++pull) {
    // Asked for anew at each pull, and the player is brought back beside the ship each time, since
    // both may have moved in the 1.5 seconds between.
    game::PlayScene* stage = game::Application::CurrentPlayScene;
    stage->getPlayer()->setX(stage->getShip()->x());
    // Each fish that fits moves the hook again, so the last one in the list wins. Without any, the
    // hook stays where it is and the pull is made all the same. The bounds leave out what swims
    // near or beyond the edges.
    for (const auto& fish : stage->getFishes())
      if (fish->isCatchable() && fish->x() > 100 && fish->x() < 1000)
        stage->getHook()->setPosition(fish->position());
    journey.driver.tapAt({900, 500});
    journey.driver.step(1.5);
  }
}

// One point is left and not none, so the stage comes to its end through its own play. This is set
// while the game is still paused; Button_Continue, touched afterwards, lets it run out and
// Panel_Result follows.
void tire(Journey&) { game::Application::CurrentPlayScene->getPlayer()->setHP(1); }

// The panel is there since the step before, whose picture catches it early. Four seconds later it
// shows its final state.
void countUp(Journey& journey) { journey.driver.step(4); }

// For who opens boxes: a new pet in one of them would wait for a touch.
const std::string kAllPets = R"("pet": {"LoveDragon": {"Lv": 1, "Cnt": 0}, "Slime": {"Lv": 1, "Cnt": 0},
                                        "Tovel": {"Lv": 1, "Cnt": 0}, "Monkey": {"Lv": 1, "Cnt": 0}}, )";

void tellStory(Journey& journey) {
  // kAllPets ends in a comma and can therefore only stand in front of further entries.
  journey.enterHub(kAllPets + R"("player": {"level": 24, "dia": 12500})");
  // Asks the scene for the story by its name instead of touching a way there, so the step doesn't
  // depend on the theatre.
  game::Application::CurrentMasterScene->GoToStory("Tovel_Clear", false);
  journey.driver.step(3);
}

// Goes on from the story that the step before has opened: Button_Touch is touched until it can't
// be any more, which leads through whatever is left of it. Only then are the boxes opened,
// straight through the scene.
void openChests(Journey& journey) {
  while (journey.driver.tap("Button_Touch")) journey.driver.step(0.2);
  game::Application::CurrentMasterScene->showSummonBox({.kind = game::kBoxRare, .count = 10, .again = true});
}

// The levels are chosen for the steps that follow. Legend_1 has level 5, so its page offers
// Button_LevelUp, while Rare_2 has level 0 and a Cnt of 14, so its page offers Button_Summon.
// Changing one of them can take away the button its step waits for.
void enterCollector(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "gold": 484300, "tovel": 320, "dark": 46,
                     "hair": [1, 1, 1, 1, 2, 1], "costume": [1, 1, 1, 1, 2, 1], "vehicle": [1, 1, 1, 2, 1]},
         "treasure": {"Legend_1": {"Lv": 5, "Cnt": 12}, "Legend_2": {"Lv": 1, "Cnt": 8},
                      "Legend_3": {"Lv": 10, "Cnt": 0}, "Legend_4": {"Lv": 0, "Cnt": 10},
                      "Hero_1": {"Lv": 2, "Cnt": 30}, "Rare_1": {"Lv": 4, "Cnt": 22},
                      "Rare_2": {"Lv": 0, "Cnt": 14}, "Rare_3": {"Lv": 2, "Cnt": 20}},
         "medal": {"Adult": {"Lv": 21}, "Strongman": {"Lv": 12}, "Kraken": {"Lv": 18}},
         "achievement": {"Medal_Adult": {"Count": 1, "Reward": 1}, "Medal_Strongman": {"Count": 1, "Reward": 1},
                         "Medal_Kraken": {"Count": 1, "Reward": 1}})");
}

// Leaves something to do for the steps with pets and ships: the list of ships ends in two zeros,
// so there is still one to make, and the pets differ in both Lv and Cnt. The gold and the tovel
// have to last for all of these steps.
void enterKeeper(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 38, "dia": 9250, "gold": 12484300, "tovel": 1320, "itemcount": [3, 2, 5, 7, 6],
                    "ship": [1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 0, 0],
                    "mapinfo": {"Map14": {"map_clear": 200}, "Map15": {"map_clear": 200},
                                "Map16": {"map_clear": 200}, "Map17": {"map_clear": 200}}},
         "pet": {"LoveDragon": {"Lv": 3, "Cnt": 52}, "Slime": {"Lv": 7, "Cnt": 16}, "Tovel": {"Lv": 6, "Cnt": 256},
                 "Monkey": {"Lv": 0, "Cnt": 21}})");
}

void enterTalk(Journey& journey) {
  // The server gets the lines before the game connects, so they are waiting for her when the chat
  // opens. They mix Latin letters with Japanese ones and emoji, which makes the fonts show how
  // they cope, and the last has a kind of its own.
  for (const char* line :
       {R"({"name": "髙橋🐙", "text": "Does anyone know where the gilded arowana bites?"})",
        R"({"name": "Marlo", "text": "Coral Bay, stage 4. Take the shrimp, it loves shrimp!"})",
        R"({"name": "Mina", "text": "Caught it! 🎣🎉 Thank you, Marlo!"})",
        R"({"name": "Revu", "text": "Storm warning: the kraken wakes at eight.", "kind": 2})"})
    journey.server.control("chat", line);
  journey.enterHub();
  // The connection comes up beside the game's frames, so its state is asked for until it stands.
  // The two seconds after that give the lines time to arrive.
  journey.driver.listen([] { return game::SocketManager::getInstance()->checkConnect(); });
  journey.driver.step(2);
}

// With "make" false she has no guild yet, and the step meets Button_Make instead of the pages that
// enterGuild leads to.
void enterFounder(Journey& journey) {
  journey.enterHub(R"("player": {"level": 24, "dia": 1250, "gold": 1244300, "tovel": 320},
                      "treasure": {"Legend_7": {"Lv": 1, "Cnt": 2}}, "guild": {"make": false})");
}

// Her own score on one of the boards.
void setScore(Journey& journey, int board, int score) {
  // The server finds her by this id. Both callers enter the hub first, so the game that is asked
  // already runs on the phone of their step.
  const std::string id = game::NativeManager::getInstance()->getUserId();
  journey.server.control("rank", format(R"({"user_id": "%s", "type": %d, "score": %d})", id, board, score));
}

void enterGuild(Journey& journey) {
  // One of the three recruits is hired already and two are not, so that the list shows both
  // states. The members differ in grade, score and looks for the same reason; Panel_Crew_4 and its
  // page need at least four rows.
  journey.enterHub(
      R"("player": {"level": 24, "dia": 11250, "gold": 884300, "tovel": 320, "gmedal": 1480},
         "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 8, "score": 1284000, "date": "2020-1-1",
                   "skill": [3, 2, 1, 15],
                   "members": [{"grade": 6, "score": 48200},
                               {"grade": 5, "level": 31, "name": "Marlo", "score": 36150, "hired": true, "gender": 1,
                                "hair": 30, "body": 31, "wing": 11, "pole": 18, "vehicle": 14},
                               {"grade": 4, "level": 27, "name": "Coralina", "score": 29480, "hired": true, "gender": 2,
                                "hair": 22, "body": 24, "wing": 7, "pole": 13, "vehicle": 10},
                               {"grade": 3, "level": 18, "name": "Pepper", "score": 17300, "hired": true, "gender": 2,
                                "hair": 16, "body": 15, "wing": 4, "pole": 9, "vehicle": 7},
                               {"grade": 2, "level": 15, "name": "Juno", "score": 9120, "hired": true, "gender": 1,
                                "hair": 8, "body": 9, "wing": 2, "pole": 5, "vehicle": 4}],
                   "recruits": [{"grade": 4, "level": 33, "hired": false, "gender": 2, "hair": 21, "body": 22, "wing": 8,
                                 "pole": 12, "vehicle": 9},
                                {"grade": 3, "level": 21, "hired": false, "gender": 1, "hair": 18, "body": 17, "wing": 5,
                                 "pole": 10, "vehicle": 8},
                                {"grade": 1, "level": 7, "hired": true, "gender": 2, "hair": 4, "body": 3, "wing": 0,
                                 "pole": 2, "vehicle": 1}]})");
  setScore(journey, 10, 284000);
}

void enterCastle(Journey& journey) {
  struct Place {
    const char* building;
    int level, column, row;
  };
  // Column and row become part of a building's name in the scene: the castle at 22 and 11 is the
  // "Build[22,11]" that the step "castle-upgrade" touches. Move it here and it must be renamed
  // there. "Target[28,18]" of "castle-build" likewise needs its place to stay free.
  constexpr Place kPlaces[] = {
      {"Castle", 12, 22, 11},      {"D_Fountain", 3, 23, 18}, {"W_Restaurant", 4, 33, 18},
      {"FerrisWheel", 2, 16, 18},  {"Pond", 1, 13, 18},       {"CatStatue", 2, 30, 10},
      {"FlyingStatue", 3, 17, 10}, {"CherryTree", 1, 30, 7},  {"MapleTree", 1, 17, 7},
      {"Quorvel", 2, 20, 23},      {"Daisy", 1, 20, 13},      {"R_Rose", 1, 22, 13},
      {"Slight_A", 2, 26, 13},     {"JustTree", 1, 28, 13}};
  // The clock counts microseconds, the saved data seconds. 30000 seconds are 8 hours and 20
  // minutes.
  const int64_t hoursAgo = journey.driver.clock().wallMicros() / 1'000'000 - 30000;
  std::string buildings;
  // Each entry begins with its comma, because "Tiled" always stands in front of the list. Every
  // building gets lists of one value, as there is one of each.
  for (const Place& place : kPlaces)
    buildings += format(R"(, "%s": {"Lv": %d, "Set": [2], "IX": [%d], "IY": [%d], "Time": [%lld]})",
                        place.building, place.level, place.column, place.row, hoursAgo);
  journey.enterHub(format(
      R"("player": {"level": 24, "dia": 1250, "gold": 684300, "tovel": 320, "dark": 46}, "build": {"Tiled": {"cloud": 2}%s})",
      buildings));
}

// Touches a site or a building, at a point of its box where both kinds feel it.
void tapCastle(Journey& journey, const char* name) {
  // The name has to be one the scene holds at that moment, since what is found is used at once.
  // The point is reckoned from the box's corner and not from its middle.
  const Rect box = game::Application::CurrentMasterScene->find(name)->canvasBox();
  journey.driver.tapAt({box.x + 30, box.y + 30});
}

void enterAquarium(Journey& journey) {
  // In seconds, like the times of the castle, and taken from the driver's clock, which is the one
  // the game goes by here.
  const auto anHourAgo = static_cast<long long>(journey.driver.clock().wallMicros() / 1'000'000 - 3600);
  std::string fish, times;
  // The two lists grow together, as the fish and the time at the same place belong to each other.
  // A kind may come twice, and Normal_2 has to be in the game's records below for the step
  // "fishbook".
  for (const char* name : {"Normal_1", "Normal_2", "Normal_2", "Rare_1", "Normal_4", "Rare_3",
                           "Special_Octopus", "Boss_0", "Special_Blowfish"}) {
    // The first entry finds its list empty and gets no comma; two fish give "Normal_1", "Normal_2"
    // and two equal times.
    fish += format("%s\"%s\"", fish.empty() ? "" : ", ", name);
    times += format("%s%lld", times.empty() ? "" : ", ", anHourAgo);
  }
  // The values go in by order: the single time belongs to the first bowl, the two lists to the
  // second. The third bowl stays empty at level 0.
  journey.enterHub(format(
      R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320},
         "bowl": {"bowl1": {"fish": ["Normal_1"], "time": [%lld], "savegold": 900, "level": 8},
                  "bowl2": {"fish": [%s], "time": [%s], "savegold": 12000, "level": 6},
                  "bowl3": {"fish": [], "time": [], "savegold": 0, "level": 0}},
         "achievement": {"Normal_0": {"Count": 61, "Reward": 110}, "Normal_1": {"Count": 90, "Reward": 220},
                         "Normal_2": {"Count": 120, "Reward": 80}, "Normal_3": {"Count": 33, "Reward": 120},
                         "Normal_4": {"Count": 12, "Reward": 60}, "Normal_5": {"Count": 41, "Reward": 160},
                         "Normal_7": {"Count": 20, "Reward": 0}, "Rare_1": {"Count": 20, "Reward": 10},
                         "Rare_3": {"Count": 3, "Reward": 10}, "Boss_0": {"Count": 1, "Reward": 1},
                         "Special_Octopus": {"Count": 1, "Reward": 3},
                         "Special_Blowfish": {"Count": 1, "Reward": 3}})",
      anHourAgo, fish, times));
}

void feedFish(Journey& journey) {
  // The pauses decide what the picture catches: the glass gets three seconds to come to rest, and
  // after the press there pass 0.8 seconds and then at least kSettle in Tour::play.
  journey.driver.step(3);
  journey.driver.press({560, 460});
  journey.driver.step(0.8);
}

void choosePieces(Journey& journey) {
  // Closes what "random-outfit" has left open, with half a second for it to go, before the choice
  // of pieces is opened through the scene.
  journey.driver.back();
  journey.driver.step(0.5);
  game::Application::CurrentMasterScene->showPieceSelect("treasure", 30, "Legend", {});
}
void changeName(Journey&) { game::Application::CurrentMasterScene->showNickNameChanger({}); }
void changeGender(Journey& journey) {
  // The change of looks is a scene effect that runs for a while; the 2.4 seconds bring it to the
  // moment the picture is meant for.
  game::Application::CurrentMasterScene->showCharacterEffect({});
  journey.driver.step(2.4);
}

void enterAmongOthers(Journey& journey) {
  journey.enterHub(R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320})");
  setScore(journey, 1, 281450);
}

void bringLetters(Journey& journey) {
  // The letters come only now, after "mail-empty" has shown the box without any. That step's
  // window doesn't know of them, which is why the next taps close it and open it again.
  const std::string id = game::NativeManager::getInstance()->getUserId();
  // Type, count and kind, of which the last is sent under the name "index". The types differ so
  // that the list shows many sorts at once, and there must be at least two for Panel_Mail_2 to be
  // collected.
  const std::tuple<const char*, int, int> kLetters[] = {
      {"gold", 5000, 2}, {"dstone", 16, 3},   {"c_buffgold", 2, 6}, {"Hair_12", 1, 7},
      {"rbox", 1, 13},   {"p_tresure", 1, 7}, {"Ship_3", 1, 11},    {"c_nickname", 1, 14}};
  for (const auto& [type, count, kind] : kLetters)
    journey.server.control("mail", format(R"({"user_id": "%s", "type": "%s", "count": %d, "index": %d})", id,
                                          type, count, kind));
}

void enterRich(Journey& journey) {
  // The pets are needed because "shop-chests" opens boxes. The dia has to cover everything bought
  // on the way there.
  journey.enterHub(
      kAllPets +
      R"("player": {"level": 24, "dia": 2600, "gold": 84300, "tovel": 320, "mileage": 64, "map": 3,
                     "mapinfo": {"Map2": {"map_clear": 150}, "Map3": {"map_clear": 1}}})");
}

void enterAccomplished(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320},
         "achievement": {"Attend": {"Count": 13, "Reward": 7}, "BossCount": {"Count": 61, "Reward": 30},
                         "GameCount": {"Count": 402, "Reward": 200}, "FishCount": {"Count": 42000}})");
  journey.driver.step(1);
  // The first day has begun by now, and with it the jobs.
  const std::pair<const char*, int> kDone[] = {{"DFishTime", 5}, {"DBoxNor", 1}, {"DRareGet", 10}};
  // Counted through the running game instead of being part of the data above. Two of the three
  // jobs then have their reward moved on, while DRareGet keeps its own, so the list shows jobs in
  // different states.
  for (const auto& [job, count] : kDone) game::achievements()->addQuestCount(job, count, game::kSaveLater);
  for (const char* job : {"DFishTime", "DBoxNor"})
    game::achievements()->dataAchieve.getQuestPage(job)->setRewardNext();
}

void enterInTheMorning(Journey& journey) {
  // A full day keeps the clock at the beginning of a minute, where forgetAll has put it.
  journey.pass(24 * 3600);
  // Raised only while the hub is entered and taken back afterwards, because the Journey outlives
  // this step and the later ones must not meet another morning.
  journey.morning = true;
  journey.enterHub(
      R"("player": {"level": 24, "dia": 1250, "gold": 84300, "tovel": 320, "spend": 0, "map": 3,
                     "mapinfo": {"Map2": {"map_clear": 150}, "Map3": {"map_clear": 1}}},
         "dailyreward": {"MCount": 12})");
  journey.morning = false;
  journey.driver.step(1);
  // Written after a second in the hub, when the day's record is in place. It is a reference, so
  // the changes go straight into the player's data.
  game::DailyRewardRecord& today = *game::UserData::getInstance()->dailyRecord;
  // 42 minutes in seconds, which is 2520.
  today.DPlayTime = 42 * 60;
  today.DCount = 2;
}

void enterHall(Journey& journey) {
  journey.enterHub(
      R"("player": {"level": 40, "heart": 5, "dia": 1265, "gold": 84420, "tovel": 320, "dark": 146,
                     "mapinfo": {"Map5": {"map_clear": 150}}},
         "worldboss": {"level": 12, "hp": 17864200, "index": 3},
         "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1},
                         "WB_Clear": {"Count": 1, "Reward": 1}, "WB_Fail": {"Count": 1, "Reward": 1}})");
  // Goes to the hall through the scene, so that the step doesn't depend on a button of the hub.
  game::Application::CurrentMasterScene->GoToWorldBoss(false);
}

// Asked for at each use, so that no pointer is kept from one step to the next. It is meant for the
// steps from "kraken-fight" on, when that scene runs.
game::WorldBossScene* fight() { return game::Application::CurrentWorldBossScene; }

void hitKraken(Journey& journey) {
  journey.driver.step(4);
  // Unlike catchFish, this stops at the first one that can be caught, and there is just one pull.
  // Without any in reach the hook stays where it is and the tap is still made.
  for (const engine::Ptr<game::BombObject>& bomb : fight()->bombs())
    if (bomb->isCatchable() && bomb->x() > 200 && bomb->x() < 900) {
      fight()->getHook()->setPosition(bomb->position());
      break;
    }
  journey.driver.tapAt({1000, 300});
  // Short enough for the picture to catch the hit rather than what comes after it.
  journey.driver.step(0.75);
}

void loseToKraken(Journey& journey) {
  // Nothing is left this time, so the fight is lost at once. The wait lasts 20 seconds at most and
  // its outcome is dropped, since the step itself looks for the button on the panel; the 2.5
  // seconds let the panel finish.
  fight()->getPlayer()->setHP(0);
  journey.driver.until([&] { return journey.driver.shows("Panel_Result"); }, 20);
  journey.driver.step(2.5);
}

// The order is part of the data: a row starts on the screen the one above has left, so its first
// taps often close something. A slash names a widget inside another. A fresh row must bring the
// game up in its preparation, because Tour launches it only for a start at the first row. A row
// put in between shifts the numbers of all pictures after it.
const std::vector<Step> kSteps = {
    {"logo", {}, "sprLogo"},
    {"terms", {}, "Button_Agree"},
    {"language", {"Button_Locale"}, "Text_5"},
    {"sign-in", {"Button_Ok", "Button_Agree"}, "Button_Guest"},
    {"loading", {"Button_Guest"}, "LoadingBar"},
    {"title", {}, "Text_Start"},
    {"title-quit", {"back"}, "Button_YES"},
    {"creation", {"Button_NO", "Bg_Title_1/Button_Start"}, "Button_CreatCharacter"},
    {"creation-boy", {"Button_Boy"}, "SpineDogPlayer"},
    {"creation-name", {"Button_CreatCharacter", "TextField_NickName"}, "Button_Yes"},
    {"first-lesson", {"Button_Yes"}, "Button_Skip", typeName},
    {"lesson-fishing", {}, "Text_Score", learnToFish},
    {"lesson-boss", {}, "Text_Score", meetFirstBoss},
    {"lessons-over", {}, "Panel_Monthly", finishLessons},
    {"lobby", {}, "Button_Start", enterHub, kFresh},
    {"lobby-menu", {"Button_MoreMenu"}, "Button_Sns"},
    {"theatre", {"Button_Story"}, "ListView_Story"},
    {"theatre-lesson", {"Tutorial_5"}, "Button_Skip"},
    {"lobby-bonus", {"Button_Skip", "back", "Button_MoreMenu", "Button_Buff_2"}, "Bg_BuffInfo_2"},
    {"lobby-quit", {"back"}, "Button_YES"},
    {"lobby-film", {"back", "Button_ADS"}, "Button_YES"},
    {"lobby-film-reward", {"Button_YES"}, "Text_RewardCount"},
    {"lobby-after", {"Button_OK"}, "Button_Start"},
    {"equipment", {"Button_Upgrade"}, "Button_LevelUp"},
    {"equipment-buy", {"Panel_Hair_2/Button_Buy_1_gold"}, "Button_YES"},
    {"equipment-bought", {"Button_YES"}, "Button_LevelUp"},
    {"equipment-level", {"Button_LevelUp"}, "Button_YES"},
    {"equipment-levelled", {"Button_YES"}, "Button_LevelUp"},
    {"equipment-rods", {"Tab_Pole"}, "ListView_Pole"},
    {"equipment-outfits", {"Tab_Costume"}, "ListView_Costume"},
    {"equipment-boats", {"Tab_Vehicle"}, "ListView_Vehicle"},
    {"equipment-baits", {"Tab_Bait"}, "ListView_Bait"},
    {"equipment-wings", {"Tab_Wing"}, "ListView_Wing"},
    {"equipment-help", {"Panel_UpgradeBG/Button_Info"}, "Text_Info"},
    {"equipment-closed", {"back"}, "Button_Start"},
    {"settings", {"Button_Option"}, "Button_CopyID"},
    {"settings-notifications", {"Button_Push"}, "Text_6"},
    {"settings-language", {"Button_Ok", "Button_Locale"}, "Text_5"},
    {"settings-closed", {"back", "back"}, "Button_Start"},
    {"map", {"Button_Start"}, "Button_ExitMap"},
    {"map-trip", {}, "Button_DirectMove", sail},
    {"lands", {"Button_Land"}, "Button_Land_1"},
    {"lands-left", {"back", "back"}, "Button_Upgrade"},
    {"stage-start", {"Button_Start", "Button_Start"}, "Text_StageMode", enterSecondLand, kFresh},
    {"stage-loading", {"Button_OK"}, "LoadingBar"},
    {"stage-ready", {}, "Btn_Skill"},
    {"stage-catch", {}, "Text_Score", catchFish},
    {"stage-pause", {"Button_Option"}, "Button_Continue"},
    {"stage-counting", {"Button_Continue"}, "Panel_Result", tire},
    {"stage-result", {}, "Panel_Result", countUp},
    {"stage-hub", {"Panel_Result/Button_OK"}, "Button_ExitMap"},
    {"stage-boss", {"Button_Start", "Button_Start"}, "Start_Bossmode", enterAtBoss, kFresh},
    {"stage-sweep", {"Button_Sweep"}, "Text_Score"},
    {"stage-swept", {"Button_OK", "back"}, "Button_Land"},
    {"land-clear", {"Button_Start"}, "Text_Comment", enterClearedLand, kFresh},
    {"land-cleared", {"Button_Next"}, "Button_Land"},
    {"story", {}, "Button_Touch", tellStory, kFresh},
    {"chests", {}, "Button_MoreSummon", openChests},
    {"dock-crew", {}, "AddIcon", enterWithCrew, kFresh},
    {"dock-recruit", {"AddIcon"}, "Button_OK"},
    // The shop.
    {"shop-deals", {"Button_Shop"}, "ListView_Shop_1", enterRich, kFresh},
    {"shop-confirm", {"p_navy/Button_Buy"}, "Text_Confirm_2"},
    {"shop-store", {"Button_Yes"}, "Button_Pay"},
    {"shop-bought", {"Button_Pay"}, "Text_Contents"},
    {"shop-boxes", {"Button_OK", "Button_Tap_2"}, "ListView_Shop_2"},
    {"shop-chests", {"g_rare10/Button_Buy", "Button_Yes"}, "Button_MoreSummon"},
    {"shop-mileage", {"Button_Ok", "Button_Tap_3"}, "ListView_Shop_3"},
    {"shop-dia", {"Button_DiaPlus"}, "ListView_Shop_4"},
    {"shop-gold", {"Button_GoldPlus"}, "ListView_Shop_5"},
    {"shop-gold-confirm", {"g_4800/Button_Buy"}, "Text_Confirm_2"},
    {"shop-helpers", {"Button_No", "Button_Tap_6"}, "ListView_Shop_6"},
    {"shop-hearts", {"Button_Tap_7"}, "ListView_Shop_7"},
    {"shop-closed", {"back"}, "Button_Start"},
    {"achievements", {"Button_Achivement"}, "ListView_Achievements", enterAccomplished, kFresh},
    {"achievements-reward", {"Panel_Achievements_19/Button_Achievements_1"}, "Text_RewardCount"},
    {"achievements-taken", {"Button_OK"}, "ListView_Achievements"},
    {"quests", {"back", "Button_Quest"}, "ListView_Quest"},
    {"quests-closed", {"back"}, "Button_Start"},
    {"monthly", {}, "Panel_Monthly", enterInTheMorning, kFresh},
    {"monthly-taken", {"Panel_Monthly"}, "Text_RewardCount"},
    {"daily", {"Button_OK", "Button_Daily"}, "Panel_Daily"},
    {"vip", {"back"}, "Text_Popup_1"},
    {"event", {"back"}, "Text_Sale"},
    {"event-shop", {"Text_Buy"}, "ListView_Shop_7"},
    {"treasures", {"Button_Treasure", "Legend_1"}, "Button_LevelUp", enterCollector, kFresh},
    {"treasures-summon", {"Tab_Rare", "Rare_2"}, "Button_Summon"},
    {"treasures-question", {"Button_Summon"}, "Button_YES"},
    {"treasures-gained", {"Button_YES"}, "Button_ok"},
    {"treasures-more",
     {"SummonLayer/Button_ok", "Tab_Hero", "Hero_3", "Panel_Treasure_Info/Button_Moreinfo"},
     "Panel_Treasure_Info_Full"},
    {"medals", {"back", "Button_Medal"}, "Panel_Medal_5"},
    {"medal-enchant", {"Panel_Medal_2/Button_Enchant", "Panel_1/Button_Check"}, "Text_Dia"},
    {"medal-kraken", {"MedalEnchantLayer/Button_Close", "Panel_Medal_5/Button_Enchant"}, "Text_Now"},
    {"random-outfit", {"back", "Button_Upgrade", "Button_Random"}, "Button_Re"},
    {"pieces", {"Panel_1/Cell_2/Icon"}, "Text_PieceOption", choosePieces},
    {"pieces-given", {"Button_ok"}, "Text_RewardCount"},
    {"new-name", {"Button_OK"}, "TextField_NickName", changeName},
    {"new-look", {}, "SpineDogPlayer", changeGender},
    {"ranks", {"Button_Rank"}, "Text_MyRank", enterAmongOthers, kFresh},
    {"ranks-next", {"Button_Tap_2", "Button_Next"}, "Button_Before"},
    {"mail-empty", {"back", "Button_Mail"}, "Text_Nomail"},
    {"mail", {"back", "Button_Mail"}, "Text_MailTimer", bringLetters},
    {"mail-collected", {"Panel_Mail_2/Button_Get"}, "Text_RewardCount"},
    {"games", {"Button_OK", "back", "Button_Option", "Button_MoreGames"}, "Text_1"},
    {"games-closed", {"back", "back"}, "Button_Start"},
    // The last ones: they lie over whatever the tour has come to.
    {"pets", {"Button_Pet"}, "Panel_Pet_4", enterKeeper, kFresh},
    {"awaken", {"Panel_Pet_3/Button_Awake"}, "Text_Material"},
    {"pet-awake", {"AwakeLayer/Button_Awake"}, "Button_ok"},
    {"ships", {"Button_ok", "back", "Button_Ship"}, "Text_Speed"},
    {"ships-strip", {"Panel_Ship_19/Button_Buy_1_gold"}, "Text_Ship_Info"},
    {"ship-made", {"AwakeLayer/Button_Awake"}, "Button_ok"},
    {"chat", {"Button_Chat"}, "Text_ChatCost", enterTalk, kFresh},
    {"guild-found", {"Button_Guild"}, "Button_Make", enterFounder, kFresh},
    {"guild-info", {"Button_Guild"}, "Button_Tax", enterGuild, kFresh},
    {"guild-crew", {"Panel_Crew_4/Button_CrewInfo"}, "Text_ATK_2"},
    {"guild-skills", {"Panel_CrewInfo/Button_Ok", "Tab_Skill"}, "Text_SkillName"},
    {"guild-shop", {"Tab_Shop"}, "Button_Buy"},
    {"guild-recruit", {"Tab_Recruit"}, "Text_ResetTime"},
    {"castle", {"Button_Castle", "Button_Effect"}, "Text_EffectInfo", enterCastle, kFresh},
    {"castle-whole",
     {"Button_ScaleMap", "Button_ScaleMap", "Button_ScaleMap", "Button_ScaleMap"},
     "Button_ScaleMap_Out"},
    {"castle-place", {"Button_ScaleMap_Out", "Button_ScaleMap_Out", "Button_Place"}, "Button_Complete"},
    {"castle-build",
     {},
     "Text_Building_Count",
     [](Journey& journey) { tapCastle(journey, "Target[28,18]"); }},
    {"castle-kept", {"Panel_Building/Button_Close", "Button_Complete"}, "Button_Place"},
    {"castle-upgrade",
     {"m_Upgrade"},
     "Text_NextLv",
     [](Journey& journey) { tapCastle(journey, "Build[22,11]"); }},
    {"aquarium-glass", {"Button_FishBowl"}, "Button_Gold", enterAquarium, kFresh},
    {"aquarium", {"Button_SlideRight"}, "Button_SlideLeft"},
    {"aquarium-fed", {}, "Button_Gold", feedFish},
    {"fishbook", {"Button_FishBowl", "Normal_2"}, "Button_LevelUp"},
    {"aquarium-fish", {"Button_Change"}, "Button_Reset"},
    {"aquarium-bowls", {"back", "Button_FishBowl_Upgrade"}, "Panel_Ship_3"},
    {"kraken", {}, "Button_Enter", enterHall, kFresh},
    {"kraken-ranks", {"Tab_Ranking"}, "Score_1"},
    {"kraken-fight", {"Button_Enter"}, "Text_Timer"},
    {"kraken-hit", {}, "Text_Timer", hitKraken},
    {"kraken-result", {}, "Panel_Result/Button_OK", loseToKraken},
    {"box-question", {}, "Button_YES", openBoxes},
    {"box-reward", {"Button_YES"}, "Text_RewardCount"},
    {"box-busy", {"Button_OK"}, "Text_Speech"},
};

// Granted to each tap and once more to what must be seen, so a step with three taps may wait four
// times as long before it fails.
constexpr double kPatience = 30;  // seconds for a widget to appear
// Used twice after each step: first as a fixed pause, then as the limit for waiting until a flash
// is over.
constexpr double kSettle = 0.7;   // until what pops up stands still
// Always the same, since the settings show it.
constexpr const char* kDevice = "0123456789abcdef0123456789abcdef";

// Holds one Journey for the whole run, while the faults belong to the step being played: they are
// gathered in faults_ by whoever finds one, and tell prints and empties them. A step with faults
// counts as failed, yet the tour goes on from it as long as its screen was reached.
class Tour {
 public:
  Tour(const std::string& folder, const std::string& language)
      : folder_(folder),
        journey_({.graphics = true, .language = language, .steady = true}),
        notes_(folder + "/tour.txt", journey_) {
    Director::get().renderer().rest();  // only pictures are drawn
  }

  // From that step on, and those that lead to it.
  bool play(std::vector<Step>::const_iterator at) {
    while (at != kSteps.begin() && !at->fresh) --at;
    // Going back ends at a fresh step or at the first row, which isn't fresh. "lobby-menu" goes
    // back to "lobby", which prepares itself in reach; "terms" goes back to "logo", and only that
    // way needs the phone and the launch from here.
    if (!at->fresh) {
      forgetAll(*at);
      journey_.launch();
    }

    bool lost = false;
    for (; at != kSteps.end(); ++at) {
      // A fresh step ends the skipping. If "map" can't be reached, "map-trip", "lands" and
      // "lands-left" are skipped and "stage-start" is played again.
      lost = lost && !at->fresh;
      if (lost)
        skip(*at);
      else
        lost = !play(*at);
    }
    // Skipped steps needn't be asked about in the result, since skipping begins only after a
    // failed one.
    std::printf("%d passed, %d failed, %d skipped\n", passed_, failed_, skipped_);
    return failed_ == 0;
  }

 private:
  // False when the next ones can't start from here.
  bool play(const Step& step) {
    // Kept for the end, because the picture, the notes and the report are made for a step that
    // went wrong, too. Faults found after this don't change it, so they fail the step without
    // losing the next ones.
    const bool there = reach(step);
    // The wait below only looks for a better moment. Its outcome is dropped, as reach has already
    // judged whether the widget came.
    journey_.driver.step(kSettle);
    // A flash dazzles, and what blinks may just be dark.
    journey_.driver.until(
        [&] { return !journey_.driver.shows("IMG_LIGHT") && journey_.driver.shows(step.seen); }, kSettle);
    // A picture of where it went wrong helps, too.
    if (!journey_.driver.picture(picturePath(step))) fault("no picture");
    // Gathers its faults before tell, which prints them and clears the list.
    look();
    notes_.write(step.picture);
    tell(step);
    return there;
  }

  void skip(const Step& step) {
    std::printf("skipped %s\n", step.picture);
    ++skipped_;
  }

  // Numbered, so that a folder lists them in the order of the tour.
  std::string picturePath(const Step& step) const {
    // The distance from the table's start gives the number, so the step must be the element of the
    // table itself and not a copy. "loading", the fifth row, becomes 005-loading.png.
    int number = static_cast<int>(&step - kSteps.data()) + 1;
    return folder_ + "/" + format("%03d-%s.png", number, step.picture);
  }

  void fault(std::string what) { faults_.push_back(std::move(what)); }

  // Nothing that was played before leaves a trace: another phone, a server that knows nobody, and a minute
  // that has just begun.
  void forgetAll(const Step& step) {
    constexpr int64_t kMinute = 60'000'000;
    journey_.takePhone(step.picture);
    // After the change of phone, so that the file lies in the folder of the new one.
    Files::write(Files::writable() + "device", kDevice);
    journey_.server.control("reset", "{}");
    // Lets the rest of the minute pass: at 20 seconds past, that is 40 seconds. Exactly at the
    // beginning of a minute it is a whole one, as the remainder is 0.
    journey_.pass(static_cast<double>(kMinute - journey_.driver.clock().wallMicros() % kMinute) / 1e6);
  }

  bool reach(const Step& step) {
    Driver& driver = journey_.driver;
    // Each has its own luck, so that it looks the same wherever the tour began and whatever is played before.
    uint32_t seed = 0;
    // Each letter counts 31 times less than the one before it, so "map" gives 107868. Longer names
    // wrap around, which is well defined for an unsigned number and the same on each run.
    for (const char letter : std::string_view(step.picture)) seed = seed * 31 + static_cast<uint8_t>(letter);
    // Both of the engine's generators get the seed; one left out would depend on what was played
    // before.
    Random::seed(seed);
    Random::seedPlain(seed);
    // Forgetting must come before the preparation, which may already tell the server something, as
    // enterTalk does; the reset would wipe that out.
    if (step.fresh) forgetAll(step);
    if (step.before) step.before(journey_);
    if (step.fresh) notes_.begin();
    driver.step();  // a fresh list lies right from its first frame on
    for (std::string_view name : step.taps) {
      // The key belongs to no widget, so there is nothing to wait for and it can't fail here.
      // Whether it had an effect shows with the next tap or with what must be seen.
      if (name == "back") {
        driver.back();
        continue;
      }
      bool touched = false;
      // The touch itself is tried again and again as part of the condition. An ended game also
      // stops the waiting, and is asked about first so that nothing is touched in it; touched then
      // tells which of the two it was.
      driver.until([&] { return Director::get().ended() || (touched = driver.tap(name)); }, kPatience);
      if (touched) continue;
      fault("can't touch " + std::string(name) + ": " + driver.why());
      return false;
    }
    // The wait also succeeds when the game ends, so that has to be ruled out once more before the
    // step counts as reached.
    if (driver.until([&] { return Director::get().ended() || driver.shows(step.seen); }, kPatience) &&
        !Director::get().ended())
      return true;
    fault(Director::get().ended() ? "the game has ended" : "doesn't appear: " + driver.why());
    return false;
  }

  // Taking the misses and warnings also empties their lists, so each is charged to the step during
  // which it arose. This runs for failed steps as well, or the next one would inherit them.
  void look() {
    for (const std::string& text : journey_.driver.overflowing()) fault("text leaves its box: " + text);
    for (const std::string& miss : takeMisses()) fault("there is no " + miss);
    for (const std::string& warning : takeWarnings()) fault(warning);
  }

  void tell(const Step& step) {
    std::printf("%s %s\n", faults_.empty() ? "ok    " : "FAILED", step.picture);
    for (const std::string& one : faults_) std::printf("         %s\n", one.c_str());
    // Shows each result while the tour is still running, and keeps it should the program stop in a
    // later step.
    std::fflush(stdout);
    // The condition chooses the counter itself, which is then raised. It has to come before the
    // faults are cleared.
    ++(faults_.empty() ? passed_ : failed_);
    faults_.clear();
  }

  std::string folder_;
  Journey journey_;
  // Is built from journey_ and so must stay below it: members are made in the order in which they
  // stand here.
  TourNotes notes_;
  std::vector<std::string> faults_;
  int passed_ = 0, failed_ = 0, skipped_ = 0;
};

}  // namespace

// An empty name starts at the first row. An unknown one is turned down before any folder is made.
// True means that no played step had a fault.
bool playTour(const std::string& folder, const std::string& language, const std::string& from) {
  const auto first = std::find_if(kSteps.begin(), kSteps.end(),
                                  [&](const Step& step) { return from.empty() || step.picture == from; });
  if (first == kSteps.end()) {
    std::fprintf(stderr, "No picture is called %s\n", from.c_str());
    return false;
  }
  std::error_code error;
  // An absolute path keeps its meaning even if the working folder changes during the tour.
  std::string absolute = std::filesystem::absolute(folder, error).string();
  // A folder that is already there is no error.
  std::filesystem::create_directories(absolute, error);
  if (error) {
    std::fprintf(stderr, "Can't make the folder %s: %s\n", folder.c_str(), error.message().c_str());
    return false;
  }
  bool good = false;
  try {
    // The Tour lives for this statement only, so its journey and notes are closed before the
    // folder is looked at below. An exception leaves the result false.
    good = Tour(absolute, language).play(first);
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "The tour stops: %s\n", problem.what());
  }
  // Said after a stopped or failed tour as well, because the pictures made until then show how far
  // it came.
  if (!std::filesystem::is_empty(absolute, error)) std::printf("The pictures are in %s\n", absolute.c_str());
  return good;
}

}  // namespace phone
