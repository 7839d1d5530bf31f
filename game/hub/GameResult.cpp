/*
 * Takes the price of a sweep, works out its yield, raises that by the player's bonuses, counts it
 * up on the panel and books it. The constructor and the button share sweep(), whose steps hand the
 * run on through result_. The order there matters: addBonuses() overwrites the totals, so it must
 * run once per sweep, before they are shown and saved.
 */
#include "game/hub/GameResult.h"

#include "engine/Format.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/Odds.h"
#include "game/stage/RunResult.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr int kHearts = 2;

// 100 leaves the amount as it is: 250 at 120 gives 300. The fraction is cut, so 55 at 150 gives
// 82. Reckoning in double keeps digits of large amounts that a float would lose.
int64_t percentOf(int64_t amount, float percent) {
  return static_cast<int64_t>(static_cast<double>(amount) * percent / 100);
}

}  // namespace

// A boss can be swept, too, when none of the day's tries at him is left.
bool GameResult::checkSweepResult() {
  return StagePlace::seaCleared() && (player()->getItem("sweep") > 0 || player()->getHeart() >= kHearts);
}

void GameResult::showPrice(Widget* button) {
  const int tickets = player()->getItem("sweep");
  const int64_t hearts = player()->getHeart();
  // With no ticket and a single heart the ticket is shown too, with a count of 0.
  const bool byTicket = tickets > 0 || hearts < kHearts;
  button->find("Sweep_Ticket")->setVisible(byTicket);
  button->find("Sweep_Heart")->setVisible(!byTicket);
  button->find<Text>("Text_Count_0")->setText(format("-%d", kHearts));
  button->find<Text>("Text_Count")->setText(std::to_string(byTicket ? tickets : hearts));
}

// The start popup below keeps the bonuses hidden.
GameResult::GameResult(MasterScene* hub)
    : Screen("Csb/GameResult.csb", kBarsOfBelow), hub_(hub), panel_(root()->find("Panel_Result")) {
  buttons(this, panel_, {{"Button_OK", &GameResult::close}, {"Button_Sweep", &GameResult::sweepAgain}});
  sweep();
}

void GameResult::refresh() { showPrice(panel_->find<Widget>("Button_Sweep")); }

void GameResult::sweepAgain() {
  // A press during the count-up is dropped, before anything is paid; the callback in
  // initGameResult() opens the way again.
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
  if (result_.place.boss) maps()->spendBossCount();
  // Tickets go before hearts, the same choice that showPrice() has written on the button.
  if (player()->getItem("sweep") > 0)
    data()->addItem("sweep", -1);
  else  // unlike a trip's, these hearts never begin the wait for the next one anew
    data()->pay(Purse::Heart, kHearts, kSaveLater);
  refresh();
  hub_->refreshSweepButton();
}

float GameResult::goldPercent() const {
  // The panel and the payout both take their percentage from here, so they agree: 120 with a
  // factor of 2 gives 240.
  return stats()->getNowGoldData() * Odds::goldTimes(result_.place.mode);
}

void GameResult::addBonuses() {
  result_.ScoreTotal = percentOf(result_.ScoreTotal, stats()->getNowScoreData());
  result_.GoldTotal = percentOf(result_.GoldTotal, goldPercent());
}

void GameResult::initGameResult() {
  showBonuses(panel_, stats()->getNowScoreData(), stats()->getNowDiaData(), goldPercent());
  listGains(panel_, result_.ItemResults, result_.FishResults);
  IsCounting = true;
  countUpRun(panel_, result_.ScoreTotal, result_.DiaTotal, result_.GoldTotal, kSweepPace,
             [this] { IsCounting = false; });
}

// Runs while the numbers are still counting, so the booking doesn't wait for the panel.
void GameResult::SaveUserData() {
  achievements()->addAchieveCount("GameCount", 1, kSaveNow);
  achievements()->addQuestCount("DFishTime", 1, kSaveNow);
  if (result_.place.spot) achievements()->addQuestCount("DEvent", 1, kSaveNow);
  achievements()->requestSaveAchieveDataSync();
  payCatch({.gold = result_.GoldTotal, .dia = result_.DiaTotal, .tstone = result_.TStoneTotal});
  saveRun(result_.ScoreTotal);
}

}  // namespace game
