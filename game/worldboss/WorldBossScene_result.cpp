// What a beaten kraken leaves behind, the result, and the saves.
#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/StageSounds.h"
#include "game/sync/DataManager.h"
#include "game/worldboss/WorldBossRules.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

using namespace WorldBossRules;

constexpr int kMedalLevel = 5, kTreasure = 8;
constexpr float kTreasureChance = 50;
constexpr Vec2 kBurst{568, 186};
constexpr float kOnlyButtonX = 568;

// How much bursts out of him, for the eye alone: the reward is counted already.
struct Shower {
  int type, count;
};
constexpr Shower kShowers[] = {{kGoodsDStone, 10}, {kGoodsDia, 10}, {kGoodsGold, 50}};

}  // namespace

void WorldBossScene::getClearReward() {
  const ObjAchieve* medal =
      achievements()->dataAchieve ? achievements()->dataAchieve->getStoryPage("Medal_Kraken") : nullptr;
  if (player()->getWBLevel() >= kMedalLevel && medal && medal->getCount() == 0)
    achievements()->addStoryCount("Medal_Kraken", 1);
  const Vec2 from =
      kBurst + Vec2{static_cast<float>(20 * Random::unit() - 10), static_cast<float>(4 * Random::unit() - 2)};
  const int stones = player()->getWBClearReward("dstone");
  gold_ += player()->getWBClearReward("gold");
  dia_ += player()->getWBClearReward("dia");
  darkStone_ += stones;
  insertItemResult("Darksoul.png", stones);
  if (chance(kTreasureChance)) dropGoods(kGoodsTreasureLegend, kTreasure, from);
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

void WorldBossScene::gameResult() {
  saveProgress();
  stopActions();
  setPosition(Vec2{});
  setScale(1);
  sounds()->stopAllBgms();
  sounds()->stopAllEffects();
  stageSound(kSoundResult);
  gamePause();
  payGoodsInTheAir();

  Widget* result = panel("Panel_Result");
  result->setVisible(true);
  const float score = stats()->getNowScoreData(), gold = stats()->getNowGoldData();
  score_ = withBonus(score_, score);
  gold_ = withBonus(gold_, gold);
  showBonuses(result, score, stats()->getNowDiaData(), gold);
  showRestartPrice();
  if (isNewDay()) {
    data()->OpenWorldBossOnHub = false;
    result->find("Button_Restart")->setVisible(false);
    Node* button = result->find("Button_OK");
    button->setX(kOnlyButtonX - button->parent()->x());
    ask({}, {}, text("T_WB_LimitPlay"), PopUpUI::Ok);
  }
  listGains(result, itemResults_, {});
  result->find("Bg_Item")->setVisible(!itemResults_.empty());
  payFight(score_, gold_, dia_, darkStone_, {kBoardOfAll, kGroupBoards + player()->getWBIndex()});
  countUpRun(result, score_, dia_, gold_);
}

void WorldBossScene::showRestartPrice() {
  Widget* result = panel("Panel_Result");
  const bool hearts = heartsPay();
  result->find("Icon_Heart")->setVisible(hearts);
  result->find("Icon_Dia")->setVisible(!hearts);
  result->find<Text>("Text_Restart_Need")->setText(format("-%d", hearts ? kHearts : kDia));
}

}  // namespace game
