#include "game/hub/GameStartLayer.h"

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Texts.h"
#include "game/data/Fish.h"
#include "game/hub/GameResult.h"
#include "game/hub/GoodsCell.h"
#include "game/hub/HubMemory.h"
#include "game/hub/LoadingScene.h"
#include "game/hub/MasterScene.h"
#include "game/hub/StageWindow.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Odds.h"
#include "game/stage/RunPrice.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

constexpr double kLookAround = 0.1;  // seconds

// How much further down the window may reach, in points.
constexpr float kRoomOfTries = 82, kRoomOfBoth = 186;

// So many levels more than a map's make it easy, so many less tough, then too strong.
constexpr int kEasy = 6, kTough = 6, kTooStrong = 21;

// By what the stage is about: a boss, nothing, gold, rare fish, tovel stones.
struct ModeTexts {
  const char *name, *hint;
};
constexpr ModeTexts kModes[] = {{"T_GS_Boss", "T_GS_Ref_Boss"},
                                {"T_GS_Normal", "T_GS_Ref_Land%d"},
                                {"T_GS_SpotGold", "T_GS_Ref_Gold"},
                                {"T_GS_SpotRare", "T_GS_Ref_Rare"},
                                {"T_GS_SpotTovel", "T_GS_Ref_Tovel"}};

const ModeTexts& modeTexts(StageMode mode) { return kModes[static_cast<int>(mode)]; }

// Bosses of later maps may have a pet with them, too, but nothing here tells of it.
constexpr int kLastPetMap = 15;

}  // namespace

GameStartLayer::GameStartLayer(MasterScene* hub) : Screen("Csb/GameStartLayer.csb"), hub_(hub) {
  // From the tutorial's sea the voyage goes on to the first real one.
  if (player()->getMapName() == kTutorialMap) data()->changeMap(kFirstMap);
  hubMemory()->AutoPlayEnabled = false;
  map_ = player()->getMap();
  place_ = StagePlace::here();

  buttons(this, root(),
          {{"Panel_Result/Button_OK", &GameStartLayer::checkGameStart},
           {"Panel_Result/Button_Close", &GameStartLayer::close},
           {"Panel_Result/Button_Sweep", &GameStartLayer::showGameResult}});
  initGameInfo();
  schedule("schSpot", kLookAround, [this](float) { schSpot(); });
  data()->requestSaveUserData();
  data()->requestSaveTileData();
}

// --- what waits here

void GameStartLayer::initGameInfo() {
  Node* panel = root()->find("Panel_Result");
  panel->find<Text>("Text_Stage")->setText(format(text("T_GS_Stage"), map_));
  panel->find<Text>("Text_StageMode")->setText(text(modeTexts(place_.mode).name));
  panel->find<Text>("Text_Hint")->setText(hint());

  const std::vector<std::string> names = fishHere();
  openWindow(names);
  auto* fish = panel->find<ListView>("ListView_Fish");
  fillRows(fish, "Panel_%d", names, [&](Widget* cell, const std::string& name) {
    showGoods(cell, getFishIcon(name));
    cell->find("Icon_Boss")->setVisible(place_.boss && name == names.front());
  });
  watchArrows(fish, panel->find("Btn_NextList_Fish_Left"), panel->find("Btn_NextList_Fish_Right"));

  auto* finds = panel->find<ListView>("ListView_Item");
  fillRows(finds, "Panel_%d", findsHere(), [](Widget* cell, const std::string& name) {
    const Piece piece = name.starts_with("Icon_Pet_") ? Piece::Pet
                        : name.starts_with("Icon_Random_") || name.starts_with("Icon_Treasure_")
                            ? Piece::Treasure
                            : Piece::None;
    showGoods(cell, name + ".png", piece);
  });
  watchArrows(finds, panel->find("Btn_NextList_Item_Left"), panel->find("Btn_NextList_Item_Right"));
  refresh();
}

// It reaches down to what lies below it: a boss's tries, the button that sweeps, or nothing.
void GameStartLayer::openWindow(const std::vector<std::string>& fish) {
  auto* window = root()->find<Panel>("Window");
  const float more = place_.boss ? 0 : StagePlace::seaCleared() ? kRoomOfTries : kRoomOfBoth;
  window->setY(window->y() - more);
  window->setSize({window->size().width, window->size().height + more});
  auto* water = window->find<Panel>("Water");
  water->setSize({water->size().width, water->size().height + more});
  showFish(water, fish, place_.boss);
}

// What is special here, and whether the player is up to it.
std::string GameStartLayer::hint() const {
  const int ahead = levelOf(map_) - player()->getLevel();
  const int strength = ahead >= kTooStrong ? 3 : ahead >= kTough ? 2 : ahead > -kEasy ? 1 : 0;
  return text(format(modeTexts(place_.mode).hint, map_)) + (place_.boss ? "\n" : " ") +
         text(format("T_GS_Ref_Player_%d", strength));
}

std::vector<std::string> GameStartLayer::fishHere() const {
  const SpawnMapData& sea = *maps()->getMapData();
  std::vector<std::string> fish;
  auto addFirst = [&fish](const std::vector<std::string>& names) {
    if (!names.empty()) fish.push_back(names.front());
  };
  const bool tovel = place_.mode == StageMode::TovelSpot;
  if (tovel) fish = {"Boss_0", "Rare_0"};
  if (place_.boss) addFirst(sea.boss);
  const std::vector<std::string> special = sea.specialFish();
  fish.insert(fish.end(), special.begin(), special.end());
  if (tovel) {
    fish.push_back("Normal_0");
  } else {
    addFirst(sea.rare);
    fish.insert(fish.end(), sea.normal.begin(), sea.normal.end());
  }
  return fish;
}

std::vector<std::string> GameStartLayer::findsHere() const {
  const std::vector<std::string>& special = maps()->getMapData()->special;
  const bool tovel = place_.mode == StageMode::TovelSpot;
  std::vector<std::string> finds;
  if (tovel) {
    const ObjTrePet* crown = recordOfPiece(kGoodsTreasureLegend, Odds::kCrownNumber);
    if (crown && !crown->isLevelMax()) finds.push_back("Icon_Treasure_" + crown->name);
  }
  const ObjTrePet* pet = recordOfPiece(Odds::petOfBoss(map_), 0);
  if (pet && place_.boss && map_ <= kLastPetMap) finds.push_back("Icon_Pet_" + pet->name);
  if (tovel || (!special.empty() && special.front() != SpawnMapData::kNothing))
    finds.push_back("Icon_Random_Hero");
  finds.insert(finds.end(), {"Icon_Random_Rare", "Icon_Random_Normal"});
  if (tovel) finds.push_back("Icon_Get_TovelStone");
  finds.insert(finds.end(), {"Icon_Get_Dia", "Icon_Get_Gold"});
  return finds;
}

// The avatar may still be sailing, and a fishing spot comes and goes. Where something else waits, the popup
// opens anew, without what this one has asked.
void GameStartLayer::schSpot() {
  if (StagePlace::here().mode == place_.mode) return;
  if (question_) question_->setExit();
  removeFromParent();
  hub_->showGameStartLayer(false);
}

// --- the ways to get it

void GameStartLayer::refresh() {
  Node* panel = root()->find("Panel_Result");
  auto* sweep = panel->find<Widget>("Button_Sweep");
  sweep->setVisible(StagePlace::seaCleared());
  GameResult::showPrice(sweep);

  for (const char* name : {"Start_Bossmode", "Tray_Daily", "Text_Daily", "Text_Count"})
    panel->find(name)->setVisible(place_.boss);
  if (place_.boss) {
    const int tries = maps()->getBossCount(), most = stats()->getNowBossDaysMaxCount();
    panel->find<Text>("Text_Count")
        ->setText(tries > 0 ? format("%d/%d", tries, most) : format("%s (%d)", text("T_GS_Over"), -tries));
  }

  // What she has is a counter above the button, what it costs stands on it.
  const bool heart = heartPays(place_.mode);
  auto show = [panel](const char* name, bool shown, int64_t count) {
    Node* start = panel->find(name);
    start->setVisible(shown);
    start->find<Text>("Text_Count")->setText(std::to_string(count));
  };
  show("Start_Heart", heart, player()->getHeart());
  show("Start_Dia", !heart, kRunDia);
}

void GameStartLayer::checkGameStart() {
  if (heartPays(place_.mode)) return goToGameStart();
  if (!hub_->canPay(Purse::Dia, kRunDia)) return;
  hub_->showEventLayer();
  Ptr<PopUpUI> question = make<PopUpUI>();
  question->defaultPopup({}, bind(this, &GameStartLayer::goToGameStart),
                         format(text("T_GS_IsSpendDia"), kRunDia), PopUpUI::YesNo);
  question->showOn(hub_, HubLayerZ::Popup);
  question_ = question;
}

void GameStartLayer::goToGameStart() {
  unschedule("schSpot");
  // The hub after the stage opens where the player left it.
  if (hub_->currentScreen() == HubScreenId::Map) hubMemory()->ReturnToMapFlag = 1;
  data()->requestSaveUserData();
  data()->requestSaveTileData();
  Director::get().replace(LoadingScene::createScene(map_, place_.mode));
}

void GameStartLayer::showGameResult() {
  if (!GameResult::checkSweepResult()) return hub_->needMorePopup("sweep");
  hub_->showGameResult();
}

}  // namespace game
