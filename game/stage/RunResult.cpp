/*
 * Shows what a run has brought on the result's panel, then pays and saves it. listGains,
 * showBonuses and countUpRun only write to the panel, while payCatch changes the totals and
 * saveRun asks for them to be saved. So payCatch belongs before saveRun, or the gains miss that
 * save. withBonus is plain arithmetic and touches neither.
 */
#include "game/stage/RunResult.h"

#include <cmath>

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/data/Records.h"
#include "game/hub/GoodsCell.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"

namespace game {

namespace {

constexpr int kFishingBoard = 1;
// A percentage here is the whole, not the extra: 100 leaves an amount as it is.
constexpr float kNoBonus = 100;

// The order of the result's list, by a word in the picture's name.
struct Shelf {
  const char* word;
  Piece piece;
};
// Items and fish come in separate maps, and the Piece picks the map: only Piece::Fish reads the
// fish. A picture without one of these words gets no row.
constexpr Shelf kShelves[] = {
    {"Legend", Piece::Treasure}, {"Legend", Piece::Fish},   {"Darksoul", Piece::None},
    {"TovelStone", Piece::None}, {"Hero", Piece::Treasure}, {"Hero", Piece::Fish},
    {"Pet", Piece::Pet},         {"Rare", Piece::Treasure}, {"Rare", Piece::Fish},
    {"Normal", Piece::Treasure}, {"Normal", Piece::Fish}};

std::string withComma(int64_t number) { return UtilManager::numberWithComma(number); }

}  // namespace

void listGains(Node* panel, const Gains& items, const Gains& fish) {
  auto* list = panel->find<ListView>("ListView_Item");
  int rows = 0;
  // Within a shelf the map's own order holds, which is descending by text: "Rare_9" would come
  // before "Rare_10".
  for (const Shelf& shelf : kShelves)
    for (const auto& [picture, count] : shelf.piece == Piece::Fish ? fish : items) {
      if (picture.find(shelf.word) == std::string::npos) continue;
      Widget* row = listRow(list, "Panel_%d", ++rows);
      showGoods(row, picture, shelf.piece);
      row->find<Text>("Text_Count")->setText(std::to_string(count));
    }
  keepRows(list, rows);
  list->jumpToStart();
  watchArrows(list, panel->find("Btn_NextList_Item_Left"), panel->find("Btn_NextList_Item_Right"));
}

void showBonuses(Node* panel, float score, float dia, float gold) {
  panel->find<Text>("Text_BonusScore")->setText(format("%.0f%%", score));
  // "%.0f" rounds, so 149.6 would read 150 without this cut. It also decides what is visible
  // below: 100.7 becomes 100 and stays hidden.
  dia = std::trunc(dia);
  // In English in every language, with the whole percentage: gold that counts double reads "Bonus +200%".
  panel->find<Text>("Text_BonusDia")->setText(format("Bonus +%.0f%%", dia));
  panel->find<Text>("Text_BonusGold")->setText(format("Bonus +%.0f%%", gold));
  for (const char* name : {"Text_BonusDia", "Get_Bonus_Dia"}) panel->find(name)->setVisible(dia > kNoBonus);
  for (const char* name : {"Text_BonusGold", "Get_Bonus_Gold"})
    panel->find(name)->setVisible(gold > kNoBonus);
}

void countUpRun(Node* panel, int64_t score, int64_t dia, int64_t gold, int pace, std::function<void()> then) {
  auto* first = panel->find<Text>("Text_Score");
  auto* second = panel->find<Text>("Text_GetDia");
  auto* third = panel->find<Text>("Text_GetGold");
  for (Text* number : {first, second, third}) number->setText("0");
  // Built from the last to the first, as each step holds the next one. The captures are copies,
  // since a step may run after this method has returned.
  auto countGold = [=] { countUp(third, gold, UtilManager::numberWithDelimiterChar, then, pace); };
  auto countDia = [=] { countUp(second, dia, withComma, countGold, pace); };
  countUp(first, score, withComma, countDia, pace);
}

// 15 at 150 percent is 22.5 and gives 22. Above 16777216 a float no longer holds every whole
// number, so 16777217 at 100 percent gives 16777216; doubles or integers would pay other amounts.
int64_t withBonus(int64_t amount, float percent) {
  return static_cast<int64_t>(percent * static_cast<float>(amount) / 100);
}

void payCatch(const Takings& takings) {
  data()->plusUserData(Purse::Gold, takings.gold, kSaveLater);
  data()->plusUserData(Purse::Dia, takings.dia, kSaveLater);
  data()->plusUserData(Purse::TStone, takings.tstone, kSaveLater);
  data()->plusUserData(Purse::DStone, takings.dstone, kSaveLater);
}

void saveRun(int64_t score) {
  data()->requestSaveUserData();
  data()->requestSaveRankScore(kFishingBoard, score, RankScore::Best);
  phone()->submitLeaderBoard(toInt(score));
  data()->requestSaveTileData();
}

}  // namespace game
