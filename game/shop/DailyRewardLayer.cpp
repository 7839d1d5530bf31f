/*
 * Shows and hands out two sets of gifts: a calendar that moves on by one gift a day, and gifts for
 * time played. Both tabs read and change the player's daily record through today(), whose MCount
 * and DCount tell how many were taken and thereby which comes next. Taking one picks the gift,
 * raises the count, passes the gift to give() and asks DataManager to send the record, after which
 * the tab is drawn again. A timer repeats the check of the time played while the screen is open.
 * Closing it refreshes the hub's notices and may open its offers.
 */
#include "game/shop/DailyRewardLayer.h"

#include <cmath>

#include "engine/Format.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/social/MailLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

struct Gift {
  std::string_view type;  // as in letters
  int amount;
};

constexpr int kDays = 28;
// In the order they are given. The place is MCount % kDays, so the 29th gift is the first one
// again.
constexpr Gift kCalendar[kDays] = {
    {"gold", 1000}, {"heart", 5},   {"dia", 50},  {"net", 10}, {"tstone", 5},  {"gold", 2000}, {"rbox", 1},
    {"dia", 50},    {"gold", 3000}, {"tbox", 1},  {"net", 10}, {"heart", 5},   {"gold", 3000}, {"rbox", 2},
    {"gold", 3000}, {"heart", 10},  {"dia", 100}, {"net", 20}, {"tstone", 10}, {"gold", 3000}, {"rbox", 3},
    {"dia", 100},   {"gold", 5000}, {"tbox", 1},  {"net", 20}, {"dia", 150},   {"gold", 5000}, {"mbox", 1}};

constexpr int kPlayGifts = static_cast<int>(std::size(kPlayGiftSeconds));
// Gift n goes with kPlayGiftSeconds[n - 1], which also sets the size. A time added there without a
// gift here would leave an entry with no type and an amount of 0.
constexpr Gift kForPlaying[kPlayGifts] = {{"gold", 500}, {"net", 2}, {"dia", 10}, {"tstone", 2}};

// The tables tell gold as on the first map.
Letter letterOf(const Gift& gift) {
  // Gold alone grows with the maps: 500 at a growth of 1.5 become 750. Drawing and giving both go
  // through here, so the cell shows the amount that is paid.
  const float growth = gift.type == "gold" ? player()->getGoldIncreaseMap() : 1;
  const long count = std::lround(static_cast<float>(gift.amount) * growth);
  return {.type = std::string(gift.type), .count = static_cast<int>(count)};
}

enum Tab { kDaily = 1, kMonthly };
constexpr double kPlaySeconds = 30;

// None before the first login.
DailyRewardRecord& today() {
  // Static because a reference to it is returned. What is written to it never reaches the player's
  // record.
  static DailyRewardRecord none;
  return player()->dailyRecord ? *player()->dailyRecord : none;
}
// A negative count reads as 0 here and in playGiftsTaken(), because both serve as indexes into the
// gift tables.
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
  // The calendar comes first while its gift still waits, otherwise the gifts for playing.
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
  // Both panels are drawn whichever is visible, since each also sets the notice mark for its own
  // tab.
  drawMonthly();
  drawDaily();
}

void DailyRewardLayer::close() {
  // Screen::close() may drop the last other reference to this layer, and hub_ is still read after
  // it.
  Ptr<DailyRewardLayer> held(this);
  NoticeManager::getInstance()->isNew_MoreMenu();
  NoticeManager::getInstance()->isNew_Quest();
  // The exchange also clears the flag, so the offers are held back this once and come again the
  // next time.
  Screen::close();
  // Who has just come out of the tutorial isn't offered anything.
  if (std::exchange(data()->TutorialShownFlag, false)) return;
  hub_->showEventLayer();
  hub_->ShowVipPopup();
}

// --- the calendar

void DailyRewardLayer::drawMonthly() {
  const bool open = isMonthlyOpen();
  // Counts within the current calendar: 30 gifts taken in all leave 2 marked here, and after
  // exactly 28 it is 0.
  const int taken = daysTaken() % kDays;
  Node* panel = root()->find("Panel_Monthly");
  for (int day = 1; day <= kDays; ++day) {
    auto* cell = panel->find<Widget>(format("Button_Monthly_%d", day));
    const bool isToday = open && day == taken + 1;
    cell->setTouchEnabled(false);  // all of the calendar is the button
    drawCell(cell, letterOf(kCalendar[day - 1]));
    // A full calendar stays until the next one begins.
    cell->find("UI_Monthly_Complete")->setVisible(day <= taken || (taken == 0 && !open));
    cell->find("Today")->setVisible(isToday);
    // The bool serves as the z order: today's cell gets 1 and lies above its neighbours at 0.
    cell->setZ(isToday);
  }
  root()->find("UI_Noti_Monthly")->setVisible(open);
}

void DailyRewardLayer::takeMonthly() {
  if (!isMonthlyOpen()) return;
  // Must be read before MCount goes up, or the gift of the following day would be paid.
  const Letter gift = letterOf(kCalendar[daysTaken() % kDays]);
  give(gift);
  // Clearing the device's mark and setting MDate below each close the calendar for today: the
  // first on this device, the second through the record that is sent.
  GameData::SaveGameData(DB_DAILY, false);
  today().MDate = UtilManager::getServerNowTime();
  // The total keeps growing past 28; only its readers wrap it around.
  today().MCount = daysTaken() + 1;
  data()->requestSaveGameTimeData();
  achievements()->addAchieveCount("Attend", 1, kSaveNow);
  achievements()->requestSaveAchieveAllData(kPageAchieve);
  // The log calls nets "item_net"; the other gifts keep the word they have in letters.
  const std::string name = gift.type == "net" ? "item_net" : gift.type;
  const std::string reward = format("%s(%d)", name, gift.count);
  LogLine().add("reward", reward).add("time", today().MCount).balances().send("Attend");
  drawMonthly();
}

// --- for playing

void DailyRewardLayer::drawDaily() {
  Node* panel = root()->find("Panel_Daily");
  panel->find<Text>("Text_CurTime")->setText(minutes(today().DPlayTime));
  for (int number = 1; number <= kPlayGifts; ++number) {
    const int seconds = kPlayGiftSeconds[number - 1];
    // Gifts are taken in order, so the first DCount cells are the ones that are done.
    const bool taken = number <= playGiftsTaken();
    panel->find<Text>(format("Text_Time_%d", number))->setText(minutes(seconds));
    auto* cell = panel->find<Button>(format("Button_Daily_%d", number));
    drawCell(cell, letterOf(kForPlaying[number - 1]));
    // Several buttons can be open at once. With one gift taken and time enough for three, 2 and 3
    // are both enabled, and touching 3 gives gift 2.
    cell->setEnabled(!taken && today().DPlayTime >= seconds);
    cell->find("UI_Daily_Complete")->setVisible(taken);
  }
  root()->find("UI_Noti_Daily")->setVisible(today().hasPlayGift());
}

// The gifts are taken one after another, whichever was touched.
void DailyRewardLayer::takeDaily() {
  // Also guards the index below: once every gift is taken, hasPlayGift() is false.
  if (!today().hasPlayGift()) return;
  const Letter gift = letterOf(kForPlaying[playGiftsTaken()]);
  // Raised before the request further down, so that what is sent already counts this gift.
  today().DCount = playGiftsTaken() + 1;
  give(gift);
  data()->requestCheckGameTimeData(true);
  drawDaily();
}

// --- both

void DailyRewardLayer::drawCell(Widget* cell, const Letter& gift) {
  cell->find<Picture>("Icon_Reward")->setPicture(MailLayer::iconOf(gift));
  cell->find<Text>("Text_Count")->setText(std::to_string(gift.count));
}

// Hearts bypass openLetter() and go straight to addHeart(). The window is shown on the hub rather
// than on this layer.
void DailyRewardLayer::give(const Letter& gift) {
  // Of all hearts, only these begin the wait for the next one anew, from five on.
  gift.type == "heart" ? data()->addHeart(gift.count, false) : data()->openLetter(gift);
  MailLayer::showGift(hub_, gift);
}

}  // namespace game
