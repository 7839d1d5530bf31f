// The hall, its rewards, and the way into the fight.
#include "game/worldboss/WorldBossStartLayer.h"

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/LoadingScene.h"
#include "game/hub/MasterScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/PopUpUI.h"
#include "game/worldboss/WorldBossRules.h"

namespace game {

namespace {

using namespace WorldBossRules;

// Shows the kraken's state, rewards and entry price, and lets the player into the fight when the
// server says he is open. requestEnable asks at the start and then by timer; askStatus stores the
// answer through readStatus and goes on with the step it was given, welcome or enterFight. The
// button leads through checkGameStart, payEntry and checkSever to a fresh question before
// gameStart. active_ turns false once, in close or gameStart, and the steps that ask or leave
// check it, since answers and popups can come late.
constexpr double kStatusSeconds = 60;
constexpr Vec2 kBossAt{0, -50};  // from his place in the layout
constexpr float kBossScale = 0.7f;

// Dark stones for the ranks down to `upTo`; the first row that holds a rank counts.
struct RankReward {
  int upTo, stones;
};
// The limits have to rise, as the first fitting row wins: rank 4 and rank 10 get 21 stones, rank
// 11 gets 18. initClearReward() also writes one label per row, so a new row needs its own
// Bg_Reward node in the layout.
constexpr RankReward kRankRewards[] = {{1, 50},  {2, 35}, {3, 25}, {10, 21}, {20, 18}, {30, 15},
                                       {40, 12}, {50, 9}, {65, 7}, {80, 5},  {100, 3}, {INT32_MAX, 1}};

int getDarkStone(int rank) {
  for (const RankReward& reward : kRankRewards)
    if (rank <= reward.upTo) return reward.stones;
  // Not reached with the present table, whose last row takes any int. A rank below 1 would match
  // the first row, which is why reward() turns it away beforehand.
  return 0;
}

// The last minutes of the day: a fight that begins now may hurt the kraken no more. "Again" warns only in the
// last two.
bool isLate() { return UtilManager::isBetweenTime(23, 54, 23, 59); }

std::string withComma(int64_t number) { return UtilManager::numberWithComma(number); }

}  // namespace

WorldBossStartLayer::WorldBossStartLayer(MasterScene* hub)
    : Screen("Csb/WorldBossMenu.csb", Bars{.above = true}), hub_(hub) {
  buttons(this, root(),
          {{"Panel_Button_Info/Button_Info", [this] { showBubble(root()->find("Info_Bg")); }},
           {"Button_Enter", &WorldBossStartLayer::checkGameStart},
           {"Button_Close", &WorldBossStartLayer::close},
           {"Button_Worldrank", [this] { requestRank(!totalRankShown_); }}});
  if (hubMemory()->OpenWorldBossOnHub) root()->find("Button_Enter")->ignoreTouches(kSeen);  // after a fight
  tabs_ = make<Tabs>(
      root(),
      std::vector<Tabs::Tab>{{"Tab_Info", Rewards, "T_WB_InfoRwd"}, {"Tab_Ranking", Ranking, "T_RK_Title"}},
      Rewards, bind(this, &WorldBossStartLayer::showTap));
  tabs_->tellsAgain = true;  // her own group again, with fresh places
  skin_ = add(make<SkinManager>());

  showPrice();
  initGameInfo();
  initClearReward();
  // Called by hand first, so the number stands there before the timer's first tick.
  schDStone();
  schedule("schDStone", 0.1, [this](float) { schDStone(); });
  // The first call may not close the hall, because the constructor is still running; the timer's
  // calls may.
  schTimer(false);
  schedule("schTimer", 1, [this](float) { schTimer(true); });

  if (achievements()->isUntold("WB_Enter")) hub->GoToStory("WB_Enter", false);
  requestEnable();
  schedule("schRequestEnable", kStatusSeconds, [this](float) { requestEnable(); });
}

void WorldBossStartLayer::close() {
  // Several paths can end here, a button, a timer or an answer; the first one closes and the
  // others do nothing.
  if (!std::exchange(active_, false)) return;
  hubMemory()->OpenWorldBossOnHub = false;
  data()->requestSaveWorldBoss();
  Screen::close();
}

// --- what stands in the hall

void WorldBossStartLayer::initGameInfo() {
  // The skeleton is made once. The texts below are written again after each complete answer of the
  // server.
  if (!boss_) {
    Node* hall = root()->find("Panel_Ani");
    boss_ = hall->add(Skeleton::create(artwork()->getPlayerSkeletonDataCache("Ani/kraken_boss.json")));
    boss_->setPosition(root()->find("ArmatureNode")->position() + kBossAt);
    boss_->setScale(kBossScale);
    boss_->setAnimation("idle", true);
  }
  const int64_t health = player()->getWBHp(), full = player()->getWBMaxHp();
  root()->find<Text>("Text_Name")->setText(format("%s Lv %d", text("T_WB_Name"), player()->getWBLevel()));
  root()->find<Text>("Text_HP")->setText(withComma(health) + "/" + withComma(full));
  // Divided as doubles, since whole numbers would give 0 for any wounded kraken: 250 of 1000 makes
  // 25 percent.
  root()
      ->find<LoadingBar>("LoadingBar_HP")
      ->setPercent(static_cast<float>(static_cast<double>(health) / static_cast<double>(full) * 100));
}

void WorldBossStartLayer::initClearReward() {
  Node* clear = root()->find("Panel_ClearReward");
  int place = 0;
  // The order is the order of the places in the layout: Bg_Reward_1 is for dstone, 2 for dia, 3
  // for gold.
  for (const char* kind : {"dstone", "dia", "gold"})
    clear->find(format("Bg_Reward_%d", ++place))
        ->find<Text>("Text_Count")
        ->setText(withComma(player()->getWBClearReward(kind)));
  Node* ranks = root()->find("Panel_GroupReward");
  place = 0;
  for (const RankReward& reward : kRankRewards)
    ranks->find(format("Bg_Reward_%d", ++place))
        ->find<Text>("Text_Count")
        ->setText(format("x%d", reward.stones));
}

void WorldBossStartLayer::showPrice() {
  // Picture and amount hang on the same answer. readStatus() calls this again, so the price
  // follows if heartsPay() changes while the hall is open.
  const bool hearts = heartsPay();
  auto* icon = root()->find<Picture>("Icon_dia");
  icon->setPicture(hearts ? "heart.png" : "dia.png");
  icon->find<Text>("Text_dia")->setText(format("-%d", hearts ? kHearts : kDia));
}

void WorldBossStartLayer::showTap(int tab) {
  root()->find("ListView_Info")->setVisible(tab == Rewards);
  root()->find("ListView_Rank")->setVisible(tab == Ranking);
  // Opening the ranking starts with the player's own group, even if all players were shown before.
  if (tab == Ranking) requestRank(false);
}

void WorldBossStartLayer::schDStone() {
  const int64_t stones = player()->getDStone();
  // shownDarkStone_ begins at -1, so even a count of 0 is written the first time; after that the
  // label is touched only when the count has changed.
  if (std::exchange(shownDarkStone_, stones) != stones)
    root()->find<Text>("Text_MyDarkstone")->setText(withComma(stones));
}

// Until midnight; then the kraken sleeps, and who is in the hall has to leave.
void WorldBossStartLayer::schTimer(bool mayClose) {
  const int64_t left = UtilManager::secondsToMidnight();
  // With 3725 seconds left this reads 01:02:05.
  root()
      ->find<Text>("Text_Time")
      ->setText(format("%s %02d:%02d:%02d", text("T_WB_RTime"), left / 3600, left % 3600 / 60, left % 60));
  if (mayClose && isAsleep()) sendAway();
}

void WorldBossStartLayer::sendAway() {
  if (!active_) return;
  // Taken out of the member first: close() may be the end of this layer, and the two calls after
  // it need only the local pointer.
  Ptr<MasterScene> hub(hub_);
  close();
  hub->removePopup();
  hub->showPopupConfirm("T_WB_Wait");
}

// --- the server

void WorldBossStartLayer::requestEnable() {
  // While the kraken sleeps nothing is asked; schTimer() sends the player away then.
  if (!active_ || isAsleep()) return;
  data()->RequestStopFlag ? close() : askStatus(&WorldBossStartLayer::welcome);
}

// `then` acts on the last complete answer, also when this one is lost: the question is asked anew meanwhile.
// Every other refusal ends the game.
void WorldBossStartLayer::askStatus(void (WorldBossStartLayer::*then)()) {
  // A complete answer is stored before `then` runs. After a lost connection `then` works with
  // bossOpen_ as it was, and since that begins as false, nobody gets into the fight before a
  // complete answer has opened it. Other refusals show the error and leave `then` out.
  ask(data()->request("CHECK_WB_ENABLE", {},
                      {.done =
                           [this, then](const THttpResult& reply) {
                             readStatus(reply.doc);
                             (this->*then)();
                           },
                       .refused =
                           [this, then](const THttpResult& reply) {
                             data()->ErrorPopup(reply.code);
                             if (reply.code == THttpResult::kConnectionLost) (this->*then)();
                           },
                       .again =
                           [this, then] {
                             requestEnable();
                             (this->*then)();
                           }}));
}

void WorldBossStartLayer::readStatus(const Json& reply) {
  if (!active_) return;
  // All four fields or none: a partial answer leaves the stored state as it was, and only the
  // price is drawn again.
  if (reply.has("flag") && reply.has("index") && reply.has("level") && reply.has("hp")) {
    bossOpen_ = reply.flag("flag");
    bossIndex_ = reply.count("index");
    player()->setWBIndex(bossIndex_);
    // What a fight has just changed is still on its way to the server, and newer than this answer.
    if (!data()->isSavingWorldBoss()) {
      player()->setWBLevel(reply.count("level"));
      player()->setWBHp(reply.number("hp"));
    }
    initGameInfo();
  }
  showPrice();
}

// The regular question ends here: an open kraken leads to the rank reward, a closed one to the way
// out.
void WorldBossStartLayer::welcome() { bossOpen_ ? requestReward() : sendAway(); }

void WorldBossStartLayer::requestReward() {
  if (!active_ || rankRewardDone_ || isAsleep()) return;
  if (data()->RequestStopFlag) return close();
  send(this, data()->request("GET_WB_REWARD", {},
                             {.done =
                                  [this](const THttpResult& reply) {
                                    // The flag is set only by an answer that has a rank. Without
                                    // one it stays clear, and the next status round asks again.
                                    if (reply.doc.has("rank") && !std::exchange(rankRewardDone_, true))
                                      reward(reply.doc);
                                  },
                              .again = [this] { requestReward(); }}));
}

// The server tells a place as often as it is asked; by its day one sees whether it was rewarded already.
void WorldBossStartLayer::reward(const Json& place) {
  const int rank = place.integer("rank");
  int64_t& paid = player()->dataWorldBoss.paid;
  // With 120 as the last paid day, an answer for day 120 or earlier gives nothing; day 121 pays
  // and becomes the new mark.
  if (rank < 1 || (place.has("day") && place.count("day") <= paid)) return;
  // `paid` refers into the player's data, so the new day is in place before the world boss save
  // below is requested.
  paid = std::max(paid, place.count("day"));
  const int stones = getDarkStone(rank);
  data()->plusUserData(Purse::DStone, stones, kSaveNow);
  data()->requestSaveWorldBoss();
  hub_->rewardPopup({}, {}, stones, "Darksoul.png", format(text("T_WB_Reward"), rank));
}

// --- into the fight

void WorldBossStartLayer::checkGameStart() {
  if (!isLate()) return payEntry();
  // payEntry() is the popup's action here, so nothing goes on until the player agrees.
  hub_->defaultPopup({}, bind(this, &WorldBossStartLayer::payEntry), text("T_WB_LimitTime"), PopUpUI::YesNo);
}

// Only asks: the fight itself takes the price.
void WorldBossStartLayer::payEntry() {
  // Hearts need no confirmation at this point; for dia the player must be able to pay and then
  // agree.
  if (heartsPay()) return checkSever();
  if (!hub_->canPay(Purse::Dia, kDia)) return;
  hub_->showEventLayer();
  hub_->defaultPopup({}, bind(this, &WorldBossStartLayer::checkSever), format(text("T_GS_IsSpendDia"), kDia),
                     PopUpUI::YesNo);
}

void WorldBossStartLayer::checkSever() {
  // The popups may have stood open for long, so sleep is checked again and the server is asked
  // once more right before the fight.
  if (active_ && !isAsleep()) askStatus(&WorldBossStartLayer::enterFight);
}

void WorldBossStartLayer::enterFight() { bossOpen_ ? gameStart() : sendAway(); }

void WorldBossStartLayer::gameStart() {
  // Cleared before the scene is replaced, so that a timer or late answer can't close the hall or
  // start a second fight. Unlike close(), this leaves OpenWorldBossOnHub alone and saves nothing.
  if (!std::exchange(active_, false)) return;
  Director::get().replace(LoadingScene::createWorldBossScene());
  Application::CurrentMasterScene.leave(hub_);
}

}  // namespace game
