#include "game/hub/GameResult.h"

#include "engine/Format.h"
#include "game/core/Buttons.h"
#include "game/core/Effects.h"
#include "game/core/Lists.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kHearts = 2;
constexpr int kFishingBoard = 1;
constexpr int kGoldSpotBonus = 2;
constexpr float kNoBonus = 100;
constexpr double kCellAfterCell = 0.12, kCellFades = 0.15;  // seconds

// What is listed first. A picture's name tells where it belongs.
struct Shelf {
  SweepResult::Gains SweepResult::*gains;
  const char* word;
  Piece piece;
};
constexpr Shelf kShelves[] = {{&SweepResult::ItemResults, "Legend", Piece::Treasure},
                              {&SweepResult::FishResults, "Legend", Piece::Fish},
                              {&SweepResult::ItemResults, "TovelStone", Piece::None},
                              {&SweepResult::ItemResults, "Hero", Piece::Treasure},
                              {&SweepResult::FishResults, "Hero", Piece::Fish},
                              {&SweepResult::ItemResults, "Pet", Piece::Pet},
                              {&SweepResult::ItemResults, "Rare", Piece::Treasure},
                              {&SweepResult::FishResults, "Rare", Piece::Fish},
                              {&SweepResult::ItemResults, "Normal", Piece::Treasure},
                              {&SweepResult::FishResults, "Normal", Piece::Fish}};

UserData* player() { return UserData::getInstance(); }
DataManager* data() { return DataManager::getInstance(); }
StatsManager* stats() { return StatsManager::getInstance(); }

int64_t percentOf(int64_t amount, float percent) {
  return static_cast<int64_t>(static_cast<double>(amount) * percent / 100);
}

std::string withComma(int64_t number) { return UtilManager::numberWithComma(number); }

}  // namespace

Ptr<Screen> GameResult::create(MasterScene* hub) {
  return checkSweepResult() ? Ptr<Screen>(make<GameResult>(hub)) : nullptr;
}

bool GameResult::checkSweepResult() {
  return StagePlace::seaCleared() && (player()->getItem("sweep") > 0 || player()->getHeart() >= kHearts);
}

void GameResult::showPrice(Widget* button) {
  const int tickets = player()->getItem("sweep");
  const int64_t hearts = player()->getHeart();
  const bool byTicket = tickets > 0 || hearts < kHearts;
  button->find("Sweep_Ticket")->setVisible(byTicket);
  button->find("Sweep_Heart")->setVisible(!byTicket);
  button->find<Text>("Text_Count_0")->setText(format("-%d", kHearts));
  button->find<Text>("Text_Count")->setText(std::to_string(byTicket ? tickets : hearts));
}

// The start popup below keeps the bonuses hidden.
GameResult::GameResult(MasterScene* hub)
    : Screen("Csb/GameResult.csb", false), hub_(hub), panel_(root()->find("Panel_Result")) {
  buttons(this, panel_, {{"Button_OK", &GameResult::close}, {"Button_Sweep", &GameResult::sweepAgain}});
  sweep();
}

void GameResult::refresh() { showPrice(panel_->find<Widget>("Button_Sweep")); }

void GameResult::sweepAgain() {
  if (IsCounting) return;
  checkSweepResult() ? sweep() : hub_->needMorePopup("sweep");
}

void GameResult::sweep() {
  result_.calculateResults();
  spendSweepTicket();
  addBonuses();
  initGameResult();
  SaveUserData();
}

void GameResult::spendSweepTicket() {
  if (result_.place.boss) MapManager::getInstance()->spendBossCount();
  if (player()->getItem("sweep") > 0)
    player()->addItem("sweep", -1);
  else
    data()->minusUserData("heart", -kHearts, false);
  refresh();
  hub_->refreshSweepButton(true, false);
}

void GameResult::addBonuses() {
  result_.ScoreTotal = percentOf(result_.ScoreTotal, stats()->getNowScoreData());
  result_.GoldTotal = percentOf(result_.GoldTotal, stats()->getNowGoldData());
  if (result_.place.mode == StageMode::GoldSpot) result_.GoldTotal *= kGoldSpotBonus;
}

void GameResult::initGameResult() {
  const float dia = stats()->getNowDiaData();
  const float gold =
      stats()->getNowGoldData() * (result_.place.mode == StageMode::GoldSpot ? kGoldSpotBonus : 1);
  panel_->find<Text>("Text_Result")->setText(text("T_TK_Result"));
  panel_->find<Text>("Text_BonusScore")->setText(format("%.0f%%", stats()->getNowScoreData()));
  panel_->find<Text>("Text_BonusDia")->setText(format("Bonus +%d%%", static_cast<int>(dia)));
  panel_->find<Text>("Text_BonusGold")->setText(format("Bonus +%.0f%%", gold));
  for (const char* name : {"Text_BonusDia", "Get_Bonus_Dia"}) panel_->find(name)->setVisible(dia > kNoBonus);
  for (const char* name : {"Text_BonusGold", "Get_Bonus_Gold"})
    panel_->find(name)->setVisible(gold > kNoBonus);
  drawItemListView();
  startCounting();
}

void GameResult::drawItemListView() {
  auto* list = panel_->find<ListView>("ListView_Item");
  int row = 0;
  for (const Shelf& shelf : kShelves) {
    for (const auto& [icon, count] : result_.*shelf.gains) {
      if (icon.find(shelf.word) == icon.npos) continue;
      Widget* cell = listRow(list, "Panel_%d", ++row);
      showGoods(cell, icon, shelf.piece);
      cell->find<Text>("Text_Count")->setText(std::to_string(count));
      cell->setOpacity(0);
      cell->run(sequence({delay(kCellAfterCell * row), fadeIn(kCellFades)}));
    }
  }
  keepRows(list, row);
  list->jumpToStart();
  watchArrows(list, panel_->find("Btn_NextList_Item_Left"), panel_->find("Btn_NextList_Item_Right"));
}

// Score, dia and gold, one after another.
void GameResult::startCounting() {
  auto* score = panel_->find<Text>("Text_Score");
  auto* dia = panel_->find<Text>("Text_GetDia");
  auto* gold = panel_->find<Text>("Text_GetGold");
  for (Text* number : {score, dia, gold}) number->setText("0");
  IsCounting = true;
  countUp(score, result_.ScoreTotal, withComma, [this, dia, gold] {
    countUp(dia, result_.DiaTotal, withComma, [this, gold] {
      countUp(gold, result_.GoldTotal, UtilManager::numberWithDelimiterChar, [this] { IsCounting = false; });
    });
  });
}

void GameResult::SaveUserData() {
  AchManager* achievements = AchManager::getInstance();
  achievements->addAchieveCount("GameCount", 1, true);
  achievements->addQuestCount("DFishTime", 1, true);
  if (result_.place.spot) achievements->addQuestCount("DEvent", 1, true);
  achievements->requestSaveAchieveDataSync();
  data()->plusUserData("gold", result_.GoldTotal, false);
  data()->plusUserData("dia", result_.DiaTotal, false);
  data()->plusUserData("tstone", result_.TStoneTotal, false);
  data()->requestSaveUserData();
  data()->requestSaveRankScore(kFishingBoard, result_.ScoreTotal, false, false);
  NativeManager::getInstance()->submitLeaderBoard(toInt(result_.ScoreTotal));
  data()->requestSaveTileData();
}

}  // namespace game
