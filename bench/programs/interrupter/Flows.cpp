/*
 * Builds the table of plays that the interrupter runs, where a flow is a player's starting state
 * as JSON, a list of moves and at times a preparation, a sum and differences that are accepted. A
 * move is a bare widget name or a function that answers false as long as it can't be done yet, and
 * it is asked again until it answers true, so what it needs has to be checked before it changes
 * the game. Scenes are looked up when a move is made, as the move before may have led elsewhere.
 * flows() makes the table once.
 */
#include "bench/programs/interrupter/Flows.h"

#include <chrono>
#include <thread>
#include <tuple>
#include <utility>

#include "engine/Director.h"
#include "engine/Widget.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/data/Goods.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/stage/BossObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {
namespace {

MasterScene* hub() { return Application::CurrentMasterScene; }
PlayScene* stage() { return Application::CurrentPlayScene; }
WorldBossScene* fight() { return Application::CurrentWorldBossScene; }

// --- at sea

Move sailTo(int column, int row) {
  // The numbers are captured by value, as the move is kept in the table long after this call. The
  // tile becomes a point on the canvas only at the touch, wherever the sea lies then. It doesn't
  // wait for the ship: kArrive does.
  return {format("sail to %d, %d", column, row), [column, row](Finger& finger) {
            if (!hub() || !hub()->mapScene()) return false;
            TileMapLayer* sea = hub()->mapScene()->seaMap();
            finger.tapAt(sea->map()->toCanvas(sea->IndexToPosition(Tile{column, row})));
            return true;
          }};
}
// Also true when the sea has gone: a trip may end in another scene, and waiting for the map would
// then be in vain.
const Move kArrive{"arrive", [](Finger&) {
                     return !hub() || !hub()->mapScene() || !hub()->mapScene()->seaMap()->travelling();
                   }};
// Reads a story to its end.
const Move kListen{"listen", [](Finger& finger) {
                     constexpr double kLine = 0.8;
                     if (!finger.tap("Button_Touch")) return false;
                     // The pause gives the next line time to appear. Three lines take three taps
                     // and three pauses, and the fourth tap finds nothing and ends it.
                     do finger.step(kLine);
                     while (finger.tap("Button_Touch"));
                     return true;
                   }};

// --- on the water

// Until nothing is left of her strength.
const Move kFall{"fall", [](Finger& finger) {
                   if (stage() && stage()->isRunning()) {
                     // With one point left, whatever hurts her next ends the run. The stage may be
                     // gone by the time it is asked, and that counts as the end too.
                     stage()->getPlayer()->setHP(1);
                     return finger.until([] { return !stage() || stage()->getPlayer()->isDead(); });
                   }
                   if (!fight() || !fight()->isRunning()) return false;
                   fight()->getPlayer()->setHP(1);
                   // Here the wait itself does the harm: each check that finds her alive calls
                   // setPlayerHP(-10). The scene and her death are tested before that, so nothing
                   // is called on a fight that has gone.
                   return finger.until([] {
                     if (!fight() || fight()->getPlayer()->isDead()) return true;
                     fight()->setPlayerHP(-10);
                     return false;
                   });
                 }};

// The gauge is full, and the boss who comes bites.
const Move kHookBoss{"hook the boss", [](Finger& finger) {
                       if (!stage() || !stage()->isRunning()) return false;
                       // Stops as soon as there is a boss, and after 60 in any case, so that a
                       // stage that brings none can't hold it here. On a second try with the boss
                       // already there the loop does nothing.
                       for (int fish = 0; fish < 60 && !stage()->getBoss(); ++fish)
                         stage()->bossParticleEffect({500, 200});
                       const auto comes = [] {
                         return stage() && stage()->getBoss() && stage()->getBoss()->visible();
                       };
                       if (!finger.until(comes)) return false;
                       stage()->getBoss()->catched(nullptr, {});
                       return true;
                     }};
// The panel is set up again until it shows no reel, because the blow is dealt with Button_Tap.
const Move kLastBlow{"the last blow", [](Finger& finger) {
                       if (!stage() || !finger.driver().shows("Panel_BossUI")) return false;
                       while (finger.driver().shows("Image_Reel")) stage()->initBossPanel();
                       // Leaves one point of health: with 5000 it adds 1 - 5000 = -4999. The tap
                       // then takes that point, so the boss falls in the game's own way. A try
                       // after a missed tap adds 1 - 1 = 0 and changes nothing.
                       stage()->getBoss()->addNowBossHp(1 - stage()->getBoss()->health());
                       return finger.tap("Button_Tap");
                     }};

// --- the lessons

std::vector<Move> lessonsFrom(int step) {
  // Plays from this lesson through to the last, not just the one: the second move goes on as long
  // as a lesson is left.
  return {{format("begin with lesson %d", step),
           [step](Finger&) {
             data()->setTutorial(step);
             hub()->checkTutorial();
             return true;
           }},
          {"follow", [](Finger& finger) {
             constexpr double kLine = 0.5;
             while (followLesson(finger)) finger.step(kLine);
             return true;
           }}};
}

// --- in the harbour

Move scrollTo(const std::string& list, const std::string& row) {
  return {"scroll to " + row, [list, row](Finger& finger) {
            // The row may lie outside the visible part of the list, so it is brought into view
            // before the next move touches it.
            if (!finger.driver().shows(list)) return false;
            hub()->find<ListView>(list)->jumpToItem(row);
            return true;
          }};
}
Move type(const std::string& words) {
  return {"type " + words, [words](Finger& finger) {
            // Needs a field that the move before has touched, such as TextField_NickName before
            // type("Pip"). The line break finishes the entry.
            if (!TextField::active()) return false;
            finger.driver().type(words + "\n");
            return true;
          }};
}
// One that was begun counts, also when she hasn't seen its end; the next one comes after a pause.
const Move kAwaitFilm{"a film", [](Finger& finger) {
                        if (!hub() || !hub()->mainScene()) return false;
                        if (hub()->find<Widget>("Button_ADS")->enabled()) return true;
                        // A try that finds the button disabled lets a minute pass on the driver's
                        // clock and answers false, so that the next try looks again.
                        finger.driver().clock().sleep(60);
                        return false;
                      }};
// The crew fishes by itself.
const Move kWatch{"watch", [](Finger& finger) {
                    finger.step(8);
                    return true;
                  }};
const Move kGoBack{"back", [](Finger& finger) {
                     finger.driver().back();
                     return true;
                   }};
// Counted together, because how many fish the crew catches depends on how long it had: 1000
// charges and no fish are the same as 990 and 10. A flow with a sum is judged by this number
// alone.
int64_t chargesAndFish() {
  return player()->getAutoFishCount() + achievements()->dataAchieve.getAchievePage("FishCount")->Count;
}
// Her line comes back from the chat's server, which keeps no game time.
const Move kHeard{"be heard", [](Finger&) {
                    std::this_thread::sleep_for(std::chrono::milliseconds(2));
                    return player()->getItem("chat") < 50;
                  }};
// On the castle's island, where a name stands for a site or a building.
Move tapLand(const std::string& name) {
  return {name, [name](Finger& finger) {
            if (!hub() || !hub()->has(name)) return false;
            const Rect box = hub()->find(name)->canvasBox();
            finger.tapAt({box.x + 40, box.y + 40});
            return true;
          }};
}

// --- the mail

Json letters(phone::Journey& journey) {
  return journey.server.control("player?user_id=" + NativeManager::getInstance()->getUserId())["mail"];
}
// Only makes the function. The letter is sent when begin() calls it, after the player has entered
// the hub, so the user's id is asked for at that point and not while the table is built.
std::function<void(phone::Journey&)> bring(const std::string& type, int count) {
  return [type, count](phone::Journey& journey) {
    journey.server.control("mail", format(R"({"user_id": "%s", "type": "%s", "count": %d})",
                                          NativeManager::getInstance()->getUserId(), type, count));
  };
}
// A choice that she has no need of any more: she gets dia.
void bringChoiceForNone(phone::Journey& journey) {
  // Turns whatever is missing in hair and costumes into something owned, so that the letter's
  // choice has nothing left to offer.
  for (EquipKind kind : {kEquipHair, kEquipCostume})
    std::ranges::replace(player()->equip(kind), kEquipNone, kEquipOwned);
  bring("p_ifuwant", 1)(journey);
}
// The kraken's hunters are paid for their place on the next day.
void fightYesterday(phone::Journey& journey) {
  journey.server.control("rank", format(R"({"user_id": "%s", "type": 101, "score": 99000000})",
                                        NativeManager::getInstance()->getUserId()));
  // A whole day in seconds, after the score is in: the other way round the score would belong to
  // the new day.
  journey.pass(86400);
  // The layer with the gifts is awaited for up to five seconds, so that it is cleared away before
  // the flow begins rather than in its middle. If it doesn't come, things go on all the same.
  journey.driver.until(DailyRewardLayer::isMonthlyOpen, 5);
}
// The letter with that gift, wherever it lies.
Move take(const std::string& type) {
  return {"take " + type, [type](Finger& finger) {
            // Asked anew at each try, as the letter may not have arrived yet. While there is none
            // of that type the move answers false.
            const Json box = letters(finger.journey);
            for (size_t i = 0; i < box.size(); ++i)
              if (box[i].text("type") == type) {
                // Rows count from 1, letters from 0: the letter at index 2 is Panel_Mail_3. This
                // needs the phone to list them in the server's order. Only the first of the type
                // is taken.
                const std::string row = format("Panel_Mail_%d", i + 1);
                if (hub() && hub()->has(row)) hub()->find<ListView>("ListView_Mail")->jumpToItem(row);
                return finger.tap(row + "/Button_Get");
              }
            return false;
          }};
}

// --- how she begins

std::string land(int number, int column, int row, int state, const char* fog = "0") {
  // The path has a single tile, so she stands there and no trip is under way. land(1, 4, 5, 100)
  // puts her on Map1 at column 4, row 5, with map_clear at 100. The text is the inside of an
  // object, without the outer braces, and the number of the land goes into it twice.
  return format(
      R"("player": {"level": 30, "dia": 100, "gold": 0, "heart": 5, "map": %d, "pathx": [%d], "pathy": [%d],
                    "mapinfo": {"Map%d": {"map_clear": %d, "cloud": "%s", "map_pos": {"x": 0, "y": 0}}}})",
      number, column, row, number, state, fog);
}

// Who has everything that anything costs.
const std::string kRich =
    R"("player": {"level": 40, "gold": 90000000, "dia": 900000, "tovel": 90000, "dark": 9000, "gmedal": 90000,
                  "mileage": 5000, "heart": 5, "itemcount": [50, 50, 50, 50, 50],
                  "mapinfo": {"Map1": {"map_clear": 200}}},
       "pet": {"LoveDragon": {"Lv": 3, "Cnt": 52}, "Slime": {"Lv": 7, "Cnt": 16},
               "Tovel": {"Lv": 6, "Cnt": 256}, "Monkey": {"Lv": 1, "Cnt": 0}})";
// The kraken's stories have been told.
const std::string kHunter =
    R"("player": {"level": 60, "heart": 4, "dia": 500, "mapinfo": {"Map5": {"map_clear": 150}}},
       "worldboss": {"level": 1, "hp": -1},
       "achievement": {"WB_Enter": {"Count": 1, "Reward": 1}, "WB_Start": {"Count": 1, "Reward": 1},
                       "WB_Clear": {"Count": 1, "Reward": 1}, "WB_Fail": {"Count": 1, "Reward": 1}})";
const std::string kAquarium =
    R"("player": {"level": 20, "gold": 0},
       "bowl": {"bowl1": {"fish": ["Normal_1"], "time": [0], "savegold": 900, "level": 8}},
       "achievement": {"Normal_1": {"Count": 90, "Reward": 220}, "Normal_2": {"Count": 90, "Reward": 0}})";
// Juno is the second member, whom "crew" raises through Panel_Crew_2. Another order of the members
// would send that flow to someone else.
const std::string kGuild =
    R"("player": {"level": 20, "gold": 900000, "dia": 3000, "gmedal": 100000},
       "guild": {"make": true, "name": "Salty Paws", "emblem": 1, "level": 2, "score": 50000,
                 "date": "2020-1-1", "skill": [0, 0, 0, 0], "members": [{"grade": 6, "score": 0},
                 {"grade": 4, "level": 7, "name": "Juno", "score": 9, "hired": true, "gender": 1}]})";

// What they hold, how much of it, and what she is asked then.
void addLetters(std::vector<Flow>& all) {
  const std::tuple<const char*, int, std::vector<Move>> kLetters[] = {
      {"gold", 500, {}},
      {"dia", 70, {}},
      {"heart", 2, {}},
      {"tstone", 10, {}},
      {"dstone", 5, {}},
      {"mileage", 10, {}},
      {"gmedal", 10, {}},
      {"net", 5, {}},
      {"chat", 5, {}},
      {"ship", 5, {}},
      {"spirit", 5, {}},
      {"nbox", 3, {"Button_Ok"}},
      {"tbox", 1, {"Button_Ok"}},
      {"rbox", 1, {"Button_Ok"}},
      {"mbox", 1, {"Button_Ok"}},
      {"c_buffgold", 2, {}},
      {"c_buffmove", 2, {}},
      {"p_navy", 1, {}},
      {"p_dia30d", 1, {}},
      {"p_gold30d", 1, {}},
      {"Hair_12", 1, {}},
      {"Ship_3", 1, {}},
      {"p_tresure", 1, {"Panel_1/Cell_2/Icon", "Button_ok", "Button_OK"}},
      {"p_pet", 1, {"Panel_1/Cell_2/Icon", "Button_ok", "Button_OK"}},
      {"p_fish", 1, {"Panel_1/Cell_2/Icon", "Button_ok", "Button_OK"}},
      {"p_ifuwant", 1, {"Panel_2/Cell_1/Icon", "Button_ok", "Button_OK"}},
      {"c_nickname", 1, {"TextField_NickName", type("Pip"), "Button_Yes", "Button_OK"}},
      {"c_gender", 1, {"Button_YES"}}};
  for (const auto& [gift, count, answers] : kLetters) {
    // The first two moves are the same for all gifts, and the answers follow where the game asks
    // something. "letter-nbox" becomes Button_Mail, take nbox and Button_Ok, with three in the
    // letter.
    std::vector<Move> moves = {"Button_Mail", take(gift)};
    moves.insert(moves.end(), answers.begin(), answers.end());
    all.push_back({format("letter-%s", gift), kRich, moves, bring(gift, count)});
  }
  // Outside the table, because the player has to be changed as well as the letter sent. There is
  // no cell to pick, so Button_OK alone follows.
  all.push_back({"letter-none", kRich, {"Button_Mail", take("p_ifuwant"), "Button_OK"}, bringChoiceForNone});
}

void addProducts(std::vector<Flow>& all) {
  for (const Goods& goods : allGoods()) {
    // Goods of tab 0 get no flow: the moves below need a tab button and a list that bear the tab's
    // number.
    if (goods.tab == 0) continue;
    const std::string name(goods.name);
    // A product in tab 2 is reached through Button_Tap_2 and ListView_Shop_2, then bought with the
    // button inside the row that bears its name. So the names of the goods must match those of the
    // rows.
    std::vector<Move> moves = {"Button_Shop", format("Button_Tap_%d", goods.tab),
                               scrollTo(format("ListView_Shop_%d", goods.tab), name), name + "/Button_Buy",
                               "Button_Yes"};
    if (goods.money) moves.emplace_back("Button_Pay");
    all.push_back({"buy-" + name, kRich, moves});
  }
}

}  // namespace

// Does one step of a lesson and tells whether a lesson was on, not whether the touch hit anything.
// Callers go on calling, with a pause between, until it answers false because no lesson is left.
bool followLesson(Finger& finger) {
  if (data()->getTutorial() == 0) return false;
  // A stage within a lesson isn't played: the lessons end here and she is taken back to the hub.
  // It still answers true, and the next call finds lesson 0 and answers false.
  if (stage()) {
    data()->setTutorial(0);
    Director::get().replace(MasterScene::createScene());
    return true;
  }
  // The hand's own position is the place to touch. It has to be running and shown to count;
  // otherwise there may be a line to read, and Button_Touch goes on.
  const Node* hand = Director::get().scene()->find("ArmatureNode_Finger");
  if (hand->running() && hand->shown())
    finger.tapAt(hand->position());
  else
    finger.tap("Button_Touch");
  return true;
}

const std::vector<Flow>& flows() {
  // Built at the first call and kept to the end of the program. The interrupter's tasks hold
  // pointers into it, so it must not change after that.
  static const std::vector<Flow> kFlows = [] {
    // An entry holds name, player, moves, preparation, sum and known differences, in this order.
    // Flow::kOrNot isn't a touch: it marks a point where stopping is as sound as finishing. In
    // "jump" it follows the second move, so a run may also end as it does after Button_Start and
    // the sail to 9, 5 alone. Known differences are accepted only when they are all that differs.
    std::vector<Flow> all = {
        // at sea
        {"trip", land(1, 4, 5, 100), {"Button_Start", sailTo(11, 5), kArrive}},
        // The trip's last second costs nothing, also when another app has brought her there.
        {"jump",
         land(1, 4, 5, 100),
         {"Button_Start", sailTo(9, 5), Flow::kOrNot, "Button_DirectMove", kArrive},
         {},
         {},
         {"dia: 99, now 100"}},
        {"chest", land(2, 21, 5, 100), {"Button_Start", sailTo(19, 4), kListen, "Button_Ok"}},
        {"portal", land(3, 9, 11, 50), {"Button_Start", sailTo(11, 11), kListen, kArrive}},
        {"portal-again", land(4, 4, 11, 100), {"Button_Start", sailTo(2, 11), kArrive}},
        {"fog", land(1, 4, 5, 0), {"Button_Start", sailTo(7, 5), kArrive}},
        {"land", land(3, 9, 11, 150, "20,3,21,3,22,3"), {"Button_Start", "Button_Next", kListen}},
        // on the water
        {"run",
         land(2, 21, 5, 100),
         {"Button_Start", "Button_Start", "Button_OK", Flow::kOrNot, kFall, "Panel_Result/Button_OK"}},
        {"again",
         land(2, 21, 5, 100),
         {"Button_Start", "Button_Start", "Button_OK", Flow::kOrNot, kFall, Flow::kOrNot,
          "Panel_Result/Button_Restart", kFall, "Panel_Result/Button_OK"}},
        // The last blow at a boss brings the land and the run's gold. What he drops comes once he lies on the
        // deck: its dice are thrown there. Who is killed between them keeps land and gold, and sees the
        // land celebrated when she next looks at the sea.
        {"boss",
         land(1, 13, 5, 100),
         {"Button_Start", "Button_Start", "Button_OK", Flow::kOrNot, kHookBoss, kLastBlow,
          "Panel_Result/Button_OK"},
         {},
         {},
         {"Map1 clear: 100, now 150", "Map2 clear: -100, now 0"}},
        {"sweep",
         land(1, 13, 5, 200),
         {"Button_Start", "Button_Start", "Button_Sweep", "GameResult/Button_OK"},
         [](phone::Journey&) { data()->addItem("sweep", 3); }},
        {"kraken",
         kHunter,
         {"Button_Worldboss", "Button_Enter", Flow::kOrNot, kFall, "Panel_Result/Button_OK"}},
        {"kraken-place", kHunter, {"Button_Worldboss", "PopUpUI/Button_OK"}, fightYesterday},
        // growing
        {"level", kRich, {"Button_Upgrade", "Button_LevelUp", "Button_YES"}},
        {"hair", kRich, {"Button_Upgrade", "Panel_Hair_2/Button_Buy_1_gold", "Button_YES"}},
        {"pet", kRich, {"Button_Pet", "Panel_Pet_3/Button_Awake", "AwakeLayer/Button_Awake", "Button_ok"}},
        {"ship",
         R"("player": {"level": 38, "dia": 9250, "gold": 12484300, "tovel": 1320, "itemcount": [3, 2, 5, 7, 6],
                       "ship": [1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 0, 0],
                       "mapinfo": {"Map14": {"map_clear": 200}, "Map15": {"map_clear": 200},
                                   "Map16": {"map_clear": 200}, "Map17": {"map_clear": 200}}})",
         {"Button_Ship", "Panel_Ship_19/Button_Buy_1_gold", "AwakeLayer/Button_Awake", "Button_ok"}},
        {"treasure",
         R"("player": {"level": 24, "dia": 1250, "gold": 4484300, "tovel": 320},
            "treasure": {"Rare_2": {"Lv": 0, "Cnt": 14}, "Legend_1": {"Lv": 5, "Cnt": 12}})",
         {"Button_Treasure", "Tab_Rare", "Rare_2", "Button_Summon", "Button_YES", "SummonLayer/Button_ok"}},
        {"treasure-level",
         R"("player": {"level": 24, "dia": 1250, "gold": 4484300, "tovel": 320},
            "treasure": {"Legend_1": {"Lv": 5, "Cnt": 62}})",
         {"Button_Treasure", "Legend_1", "Button_LevelUp", "Button_YES"}},
        {"medal",
         R"("player": {"level": 24, "dia": 1250, "gold": 4484300, "tovel": 3200, "dark": 460},
            "medal": {"Adult": {"Lv": 21}, "Strongman": {"Lv": 2}},
            "achievement": {"Medal_Adult": {"Count": 1, "Reward": 1}, "Medal_Strongman": {"Count": 1, "Reward": 1}})",
         {"Button_Medal", "Panel_Medal_2/Button_Enchant", "MedalEnchantLayer/Button_Enchant", "Button_YES"}},
        // the day's
        {"achievement",
         R"("player": {"dia": 0}, "achievement": {"Attend": {"Count": 21, "Reward": 7}})",
         {"Button_Achivement", scrollTo("ListView_Achievements", "Panel_Achievements_1"),
          "Panel_Achievements_1/Button_Achievements_1", "Button_OK"}},
        {"quest",
         R"("player": {"dia": 0})",
         {"Button_Quest", scrollTo("ListView_Quest", "Panel_Quest_9"), "Panel_Quest_9/Button_Quest_1",
          "Button_OK"},
         [](phone::Journey&) { achievements()->addQuestCount("DNet", 100, false); }},
        {"day-gift",
         R"("player": {"gold": 0}, "dailyreward": {"MDate": 0, "MCount": 12})",
         {"Button_MoreMenu", "Button_LoginReward", "Panel_Monthly", "Button_OK"}},
        {"play-gift",
         R"("player": {"gold": 0})",
         {"Button_MoreMenu", "Button_LoginReward", "Button_Daily", "Button_Daily_1", "Button_OK"},
         [](phone::Journey&) { player()->dailyRecord->DPlayTime = 8 * 60; }},
        {"chat", kRich, {"Button_Chat", "TextField_Chat", type("Hello"), kHeard}},
        // A kill in the last lesson begins it again: she buys one level more, and both boosts may come twice.
        {"lesson-first", R"("player": {"level": 1, "gold": 0, "map": 1})", lessonsFrom(Lesson::Sailing)},
        {"lesson-fog", R"("player": {"level": 1, "gold": 0, "map": 1})", lessonsFrom(Lesson::IntoTheFog)},
        {"lesson-land", R"("player": {"level": 1, "gold": 1000, "map": 1})", lessonsFrom(Lesson::MoreSea)},
        {"lesson-last", R"("player": {"level": 1, "gold": 1000, "map": 2})", lessonsFrom(Lesson::Growing)},
        {"film", R"("player": {"dia": 0})", {kAwaitFilm, "Button_ADS", "Button_YES", "Button_OK"}},
        // places
        {"jetty",
         kRich,
         {kWatch, "Button_Upgrade", kWatch, kGoBack, kWatch, "Button_Start", kWatch},
         [](phone::Journey& journey) {
           // The hub is already open when this runs, so the scene is told to refresh once `crew`
           // has been set.
           journey.crew = true;
           hub()->mainScene()->refreshAutoFish();
         },
         chargesAndFish},
        {"bowl",
         kRich,
         {"Button_FishBowl", "Button_FishBowl_Upgrade", "Panel_Ship_1/Button_Buy_1_gold", "Button_YES"}},
        {"coins", kAquarium, {"Button_FishBowl", "Button_Gold"}},
        {"book",
         kAquarium,
         {"Button_FishBowl", "Button_FishBowl", "Normal_2", "Button_LevelUp", "Button_OK"}},
        {"feed", kAquarium, {"Button_FishBowl", "Button_FishBowl_Fish", "Normal_1"}},
        {"building",
         R"("player": {"level": 20, "gold": 10000})",
         {"Button_Castle", "Button_ScaleMap", "Button_ScaleMap", "Button_Place", tapLand("Target[21,15]"),
          "Panel_Building_1/Button_Buy_gold", "Button_YES", "Button_OK", "Button_Complete"}},
        {"windmill",
         R"("player": {"level": 20, "gold": 10000},
            "build": {"M_Windmill": {"Lv": 3, "Set": [2], "IX": [23], "IY": [18], "Time": [1600000000]}})",
         {"Button_Castle", "Button_ScaleMap", "Button_ScaleMap", tapLand("Build[23,18]"), "Button_OK"}},
        {"clouds",
         kRich,
         {"Button_Castle", "Button_ScaleMap", "Button_ScaleMap", "Button_ScaleMap", "Button_ScaleMap",
          "Cloud_3", "Button_YES"}},
        // the guild
        {"guild",
         R"("player": {"level": 20, "gold": 2000000, "dia": 3000, "tovel": 100, "gmedal": 0},
            "treasure": {"Legend_7": {"Lv": 1, "Cnt": 0}})",
         {"Button_Guild", "Mark_Select_2", "TextField_EnterName", type("Salty Paws"), "Button_Make",
          "Button_YES", "Button_OK"}},
        {"tax", kGuild, {"Button_Guild", "Button_Tax", "Button_OK"}},
        {"donation", kGuild, {"Button_Guild", "Button_Plus", "Button_YES", "Button_OK"}},
        {"crew", kGuild, {"Button_Guild", "Panel_Crew_2/Button_CrewInfo", "Button_LevelUp", "Button_YES"}},
        {"guild-shop", kGuild, {"Button_Guild", "Tab_Shop", "Panel_2/Button_Buy", "Button_YES"}},
        {"guild-skill", kGuild, {"Button_Guild", "Tab_Skill", "Panel_3/Button_Lvup", "Button_YES"}},
    };
    // Letters and products come after the entries above, and so do their tasks, which are made in
    // the order of the table.
    addLetters(all);
    addProducts(all);
    return all;
  }();
  return kFlows;
}

}  // namespace game
