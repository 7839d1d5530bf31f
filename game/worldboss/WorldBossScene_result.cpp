// What a beaten kraken leaves behind, the result, and the saves.
#include <algorithm>

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/worldboss/WorldBossRules.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

using namespace WorldBossRules;

constexpr int kMedalLevel = 5, kTreasure = 8;
constexpr float kTreasureChance = 50;
constexpr Vec2 kBurst{568, 186};
constexpr float kOnlyButtonX = 568;  // within the buttons' group: below the middle of the paper

// How much bursts out of him, for the eye alone: the reward is counted already.
struct Shower {
  int type, count;
};
constexpr Shower kShowers[] = {{kGoodsDStone, 10}, {kGoodsDia, 10}, {kGoodsGold, 50}};

}  // namespace

// The kraken's defeat and all that he leaves behind are saved together, before anybody has seen them.
void WorldBossScene::getClearReward() {
  const ObjAchieve* medal = achievements()->dataAchieve.getStoryPage("Medal_Kraken");
  if (player()->getWBLevel() >= kMedalLevel && medal && medal->getCount() == 0)
    achievements()->addStoryCount("Medal_Kraken", 1);
  const Vec2 from = kBurst + Vec2{Random::real(-10, 10), Random::real(-2, 2)};
  const int stones = player()->getWBClearReward("dstone");
  won_.gold += player()->getWBClearReward("gold");
  won_.dia += player()->getWBClearReward("dia");
  won_.dstone += stones;
  insertItemResult("Darksoul.png", stones);
  if (chance(kTreasureChance)) dropGoods(kGoodsTreasureLegend, kTreasure, from);
  saveProgress();
  payTakings();
  for (const Shower& shower : kShowers)
    for (int i = 0; i < shower.count; ++i)
      run(sequence({delay(i / 100.0), call([this, from, type = shower.type] { dropGoods(type, 0, from); })}));
}

// A beaten kraken comes back stronger; another one keeps his wounds.
void WorldBossScene::saveProgress() {
  if (isNewDay()) return;
  if (boss_->isDead()) {
    player()->setWBLevel(boss_->level() + 1);
    player()->setWBHp(-1);
  } else {
    player()->setWBHp(std::max<int64_t>(1, static_cast<int64_t>(boss_->hp())));
  }
  data()->requestSaveWorldBoss();
}

void WorldBossScene::startEnd() {
  if (!boss_->isDead()) saveProgress();
  FishingScene::startEnd();
  data()->requestSaveUserData();
  for (const int board : {kBoardOfAll, kGroupBoards + player()->getWBIndex()})
    data()->requestSaveRankScore(board, paid_.score, RankScore::Sum);
  phone()->submitLeaderBoard(toInt(paid_.score));
}

void WorldBossScene::gameResult() {
  stopActions();
  setPosition(Vec2{});
  setScale(1);
  sounds()->stopAllBgms();
  sounds()->stopAllEffects();
  sounds()->playSoundEffect(Sound::Result);
  gamePause();
  Widget* result = showResult(!boss_->isDead());
  if (isNewDay()) {
    hubMemory()->OpenWorldBossOnHub = false;
    result->find("Button_Restart")->setVisible(false);
    result->find("Button_OK")->setX(kOnlyButtonX);
    ask({}, {}, text("T_WB_LimitPlay"), PopUpUI::Ok);
  }
  listGains(result, itemResults_, {});
  countUpRun(result, paid_.score, paid_.dia, paid_.gold);
}

}  // namespace game
