#pragma once

#include <optional>

#include "game/character/SkinManager.h"
#include "game/data/DataRanking.h"
#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// The kraken's hall: how he is, what he leaves behind, who has hit him hardest, and the way into the fight.
// The server knows best whether he is awake, and is asked once a minute; while he sleeps the hall is closed.
//
// _ranks: the second tab.
class WorldBossStartLayer : public Screen {
 public:
  explicit WorldBossStartLayer(MasterScene* hub);
  void close() override;

 private:
  enum Tab { Rewards = 1, Ranking };

  void initGameInfo();
  void initClearReward();
  void showPrice();
  void showTap(int tab);
  void schDStone();
  void schTimer(bool mayClose);

  // --- the server
  void requestEnable();
  void askStatus(void (WorldBossStartLayer::*then)());
  void readStatus(const Json& reply);
  void welcome();
  void sendAway();
  void requestReward();
  void reward(const Json& place);

  // --- into the fight
  void checkGameStart();
  void payEntry();
  void checkSever();
  void enterFight();
  void gameStart();

  // --- the ranking
  void requestRank(bool all);
  void showRank(std::optional<DataRanking> ranking);
  void initEmptyRankLayer();
  void initRankPage();
  void initMyPage();
  void initRankCell(Widget* row, int place);
  void initAvatar();

  MasterScene* hub_;
  Ptr<Tabs> tabs_;
  Skeleton* boss_ = nullptr;
  SkinManager* skin_ = nullptr;
  int64_t shownDarkStone_ = -1;
  int bossIndex_ = 1;
  bool active_ = true, bossOpen_ = false, rankRewardDone_ = false;

  std::optional<DataRanking> ranking_;
  bool totalRankShown_ = false;
};

}  // namespace game
