#include "game/shop/DailyRewardLayer.h"

#include <cmath>

#include "engine/Format.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

enum Kind { kGold, kDia, kHeart, kTStone, kNet, kNormalBox, kTovelBox, kRareBox, kMileageBox };

struct KindFacts {
  const char* icon;   // in its cell
  const char* name;   // of the purse, the item, or the box in logs
  int box = 0;        // which chest it opens
  const char* popup;  // its icon there
  const char* text;
};
constexpr KindFacts kFacts[] = {
    {"Icon_Get_Gold.png", "gold", 0, "Icon_Get_Gold.png", "P_Reward_Gold"},
    {"Icon_Get_Dia.png", "dia", 0, "Icon_Get_Dia.png", "P_Reward_Dia"},
    {"Icon_Heart.png", "heart", 0, "Icon_Heart.png", "P_Reward_Heart"},
    {"Icon_Get_TovelStone.png", "tstone", 0, "Icon_Get_TovelStone.png", "P_Reward_TStone"},
    {"NetSkill.png", "item_net", 0, "Icon_Item_Skill_Net.png", "P_Reward_Item"},
    {"Package_Gacha_3.png", "nbox", kBoxNormal},
    {"Package_Gacha_4.png", "tbox", kBoxTovel},
    {"Package_Gacha_2.png", "rbox", kBoxRare},
    {"Mileage_SummonPiece.png", "mbox", kBoxMileage}};

}  // namespace

// Gold is told as on the first map.
struct Gift {
  Kind kind;
  int amount;

  int count() const {
    return kind == kGold
               ? static_cast<int>(std::lround(static_cast<float>(amount) * player()->getGoldIncreaseMap()))
               : amount;
  }
};

namespace {

constexpr int kDays = 28;
constexpr Gift kCalendar[kDays] = {
    {kGold, 1000}, {kHeart, 5},   {kDia, 50},     {kNet, 10}, {kTStone, 5},  {kGold, 2000}, {kRareBox, 1},
    {kDia, 50},    {kGold, 3000}, {kTovelBox, 1}, {kNet, 10}, {kHeart, 5},   {kGold, 3000}, {kRareBox, 2},
    {kGold, 3000}, {kHeart, 10},  {kDia, 100},    {kNet, 20}, {kTStone, 10}, {kGold, 3000}, {kRareBox, 3},
    {kDia, 100},   {kGold, 5000}, {kTovelBox, 1}, {kNet, 20}, {kDia, 150},   {kGold, 5000}, {kMileageBox, 1}};

constexpr int kPlayGifts = static_cast<int>(std::size(kPlayGiftSeconds));
constexpr Gift kForPlaying[kPlayGifts] = {{kGold, 500}, {kNet, 2}, {kDia, 10}, {kTStone, 2}};

enum Tab { kDaily = 1, kMonthly };
constexpr double kPlaySeconds = 30;

// None before the first login.
DailyRewardRecord& today() {
  static DailyRewardRecord none;
  return player()->dailyRecord ? *player()->dailyRecord : none;
}
int daysTaken() { return std::max(today().MCount, 0); }
int playGiftsTaken() { return std::max(today().DCount, 0); }

std::string minutes(int seconds) { return format(text("T_DR_Minute"), seconds / 60); }

}  // namespace

// The mark lies on this device only; today's gift may have been taken on another.
bool DailyRewardLayer::isMonthlyOpen() {
  return GameData::isOn(DB_DAILY) && UtilManager::isEnableResetDaily(today().MDate);
}

DailyRewardLayer::DailyRewardLayer(MasterScene* hub) : Screen("Csb/DailyRewardLayer.csb"), hub_(hub) {
  onPress(root()->find<Widget>("Button_Close"), [this](Widget*) { close(); });
  root()->find<Widget>("Panel_Monthly")->onTouch([this](Widget*, TouchPhase) { takeMonthly(); });
  for (int number = 1; number <= kPlayGifts; ++number)
    onPress(root()->find<Widget>(format("Button_Daily_%d", number)), [this](Widget*) { takeDaily(); },
            {.sound = Sound::None});

  data()->requestCheckGameTimeData(true);
  const Tab first = isMonthlyOpen() ? kMonthly : kDaily;
  tabs_ = make<Tabs>(root(), std::vector<Tabs::Tab>{{"Button_Daily", kDaily}, {"Button_Monthly", kMonthly}},
                     first, bind(this, &DailyRewardLayer::showTab));
  showTab(first);
  schedule("schRefreshDailyPanel", kPlaySeconds, [this](float) {
    data()->requestCheckGameTimeData(false);
    drawDaily();
  });
}

void DailyRewardLayer::showTab(int tab) {
  root()->find("Panel_Daily")->setVisible(tab == kDaily);
  root()->find("Panel_Monthly")->setVisible(tab == kMonthly);
  drawMonthly();
  drawDaily();
}

void DailyRewardLayer::close() {
  Ptr<DailyRewardLayer> held(this);
  NoticeManager::getInstance()->isNew_MoreMenu();
  NoticeManager::getInstance()->isNew_Quest();
  Screen::close();
  // Who has just come out of the tutorial isn't offered anything.
  if (std::exchange(data()->TutorialShownFlag, false)) return;
  hub_->showEventLayer();
  hub_->ShowVipPopup();
}

// --- the calendar

void DailyRewardLayer::drawMonthly() {
  const bool open = isMonthlyOpen();
  const int taken = daysTaken() % kDays;
  Node* panel = root()->find("Panel_Monthly");
  for (int day = 1; day <= kDays; ++day) {
    auto* cell = panel->find<Widget>(format("Button_Monthly_%d", day));
    const bool isToday = open && day == taken + 1;
    cell->setTouchEnabled(false);  // all of the calendar is the button
    drawCell(cell, kCalendar[day - 1]);
    // A full calendar stays until the next one begins.
    cell->find("UI_Monthly_Complete")->setVisible(day <= taken || (taken == 0 && !open));
    cell->find("Today")->setVisible(isToday);
    cell->setZ(isToday);
  }
  root()->find("UI_Noti_Monthly")->setVisible(open);
}

void DailyRewardLayer::takeMonthly() {
  if (!isMonthlyOpen()) return;
  const Gift& gift = kCalendar[daysTaken() % kDays];
  const std::string reward = format("%s(%d)", kFacts[gift.kind].name, gift.count());
  give(gift);
  GameData::SaveGameData(DB_DAILY, false);
  today().MDate = UtilManager::getServerNowTime();
  today().MCount = daysTaken() + 1;
  data()->requestSaveGameTimeData();
  achievements()->addAchieveCount("Attend", 1, kSaveNow);
  achievements()->requestSaveAchieveAllData(kPageAchieve);
  LogLine().add("reward", reward).add("time", today().MCount).balances().send("Attend");
  drawMonthly();
}

// --- for playing

void DailyRewardLayer::drawDaily() {
  Node* panel = root()->find("Panel_Daily");
  panel->find<Text>("Text_CurTime")->setText(minutes(today().DPlayTime));
  for (int number = 1; number <= kPlayGifts; ++number) {
    const int seconds = kPlayGiftSeconds[number - 1];
    const bool taken = number <= playGiftsTaken();
    panel->find<Text>(format("Text_Time_%d", number))->setText(minutes(seconds));
    auto* cell = panel->find<Button>(format("Button_Daily_%d", number));
    drawCell(cell, kForPlaying[number - 1]);
    cell->setEnabled(!taken && today().DPlayTime >= seconds);
    cell->find("UI_Daily_Complete")->setVisible(taken);
  }
  root()->find("UI_Noti_Daily")->setVisible(today().hasPlayGift());
}

// The gifts are taken one after another, whichever was touched.
void DailyRewardLayer::takeDaily() {
  if (!today().hasPlayGift()) return;
  const Gift& gift = kForPlaying[playGiftsTaken()];
  today().DCount = playGiftsTaken() + 1;
  give(gift);
  data()->requestCheckGameTimeData(true);
  drawDaily();
}

// --- both

void DailyRewardLayer::drawCell(Widget* cell, const Gift& gift) {
  cell->find<Picture>("Icon_Reward")->setPicture(kFacts[gift.kind].icon);
  cell->find<Text>("Text_Count")->setText(std::to_string(gift.count()));
}

void DailyRewardLayer::give(const Gift& gift) {
  const KindFacts& facts = kFacts[gift.kind];
  const int count = gift.count();
  if (facts.box) return hub_->showSummonBox({.kind = facts.box, .count = count});
  if (gift.kind == kNet)
    data()->addItem("net", count);
  else if (gift.kind == kHeart)
    data()->addHeart(count, false);  // only these begin the wait for the next one anew, from five on
  else
    data()->plusUserData(toPurse(facts.name), count, kSaveNow);
  hub_->rewardPopup({}, {}, count, facts.popup, text(facts.text));
}

}  // namespace game
