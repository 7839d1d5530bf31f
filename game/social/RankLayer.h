#pragma once

#include <optional>

#include "game/data/DataRanking.h"
#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

// The best hundred of each board on five pages, and the player's own place beside them.
class RankLayer : public Screen {
 public:
  RankLayer();

 private:
  static int getRankTapNumber();
  void initTabs();
  void requestRank(int board);
  Request rankOf(int board);
  void show(int board, std::optional<DataRanking> ranking);
  void initRankPage(int page);
  void initMyPage();
  void initRankCell(Widget* row, int place);

  Ptr<Tabs> tabs_;
  int board_ = 1, page_ = 1;
  std::optional<DataRanking> ranking_;  // nothing where nobody has a place yet
};

}  // namespace game
