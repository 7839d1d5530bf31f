// Play time, boosts, what begins anew with every day, and gifts that come every day.
#include "game/core/Application.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

constexpr int64_t kMostLate = 60;  // seconds; the server's time took less to get here at the start

// What begins anew with every day. Each mark lies on the device until its step is done.
struct DayStep {
  GAMEDATA mark;
  void (DataManager::*take)();
};
constexpr DayStep kNewDay[] = {
    {DB_RESET_QUEST, &DataManager::resetQuest}, {DB_RESET_AD, &DataManager::resetAD},
    {DB_RESET_GUILD, &DataManager::resetGuild}, {DB_RESET_MAP, &DataManager::resetMap},
    {DB_RESET_SHOP, &DataManager::resetShop},   {DB_RESET_TIMES, &DataManager::resetTimes}};

}  // namespace

void DataManager::advancePlayTime() {
  DailyRewardRecord& day = *player()->dailyRecord;
  int64_t now = UtilManager::getServerNowTime();
  for (int* boost : {&day.BGold, &day.BMove}) *boost = day.left(*boost, now);
  if (day.DLastTime != 0) day.DPlayTime = addInt(day.DPlayTime, now - day.DLastTime);
  day.DLastTime = now;
}

void DataManager::requestCheckGameTimeData(bool sendAndReset) {
  if (RequestStopFlag || !player()->dailyRecord) return;
  advancePlayTime();
  Application::announce(News::PlayTime);
  if (!sendAndReset) return;
  requestSaveGameTimeData();
  requestResetDays();
}

void DataManager::requestSaveGameTimeData() {
  if (!player()->dailyRecord) return;
  save("SAVE_DAILYREWARD", [](JsonWriter& body) { player()->writeDailyReward(body); }, {},
       {.playTime = false});
}

void DataManager::noteDay(int64_t day) { GameData::SaveGameData(DB_DAY, std::to_string(day)); }

bool DataManager::hasDayBegun() const {
  return GameData::LoadGameData(DB_DAY) == std::to_string(getTodayStartTime());
}

// Asks whether a new day has begun. The server says so until it has seen requestNextDay(), so a game that
// ends in between begins its day again. The phone's clock may be late: just before midnight the server would
// speak of tomorrow.
void DataManager::requestResetDays() {
  if (getTutorial() != 0 || RequestStopFlag || Application::running().empty() || ResetDaysInFlight) return;
  if (hasDayBegun() && UtilManager::secondsToMidnight() <= kMostLate) return;
  ResetDaysInFlight = true;
  auto answered = [this, asked = getTodayStartTime()](const THttpResult& reply) {
    if (reply.doc.flag("flag")) return resetDays();
    noteDay(asked);
    // The day began on another phone, and its gift still waits. One that was taken here in yesterday's last
    // minute, by a clock that is late, was today's.
    const auto& day = player()->dailyRecord;
    if (!hasDayBegun() || GameData::isOn(DB_DAILY) || !day ||
        !UtilManager::isEnableResetDaily(day->MDate + kMostLate))
      return;
    GameData::SaveGameData(DB_DAILY, true);
    Application::announce(News::Day);
  };
  save("RESET_DAYS", {},
       {.done = answered,
        .again = [this] { requestResetDays(); },
        .over = [this] { ResetDaysInFlight = false; }});
}

void DataManager::resetDays() {
  noteDay(getTodayStartTime());
  // What was done in the lessons counts only for the first day after them. If that day's gift waits or was
  // taken, this is a later one.
  const auto& day = player()->dailyRecord;
  if (GameData::isOn(DB_DAILY) || (day && day->MCount > 0)) TutorialShownFlag = false;
  GameData::SaveGameData(DB_DAILY, true);
  for (const DayStep& step : kNewDay) GameData::SaveGameData(step.mark, true);
  finishResetDays();
  requestNextDay();
  Application::announce(News::Day);
  NoticeManager::getInstance()->checkNotice(false);
  LogLine().balances().send("Reset");
}

void DataManager::finishResetDays() {
  for (const auto& [mark, take] : kNewDay) {
    if (!GameData::isOn(mark)) continue;
    (this->*take)();
    GameData::SaveGameData(mark, false);
  }
}

// What was done in the lessons counts for the first day, which begins after them.
void DataManager::resetQuest() {
  if (!TutorialShownFlag) achievements()->resetQuests();
  achievements()->requestSaveAchieveAllData(kPageQuest);
  Application::announce(News::Quests);
}

void DataManager::resetAD() {
  player()->setADTimer(0);
  player()->setADCount(0);
}

void DataManager::resetGuild() {
  Application::announce(News::GuildDay);
  DataGuild& guild = player()->dataGuild;
  if (guild.rewardMembers()) {
    requestSaveGuildDataAll();
    requestSaveRankScore(kGuildBoard, guild.fameScore, RankScore::Latest);
  }
}

void DataManager::resetMap() {
  closeChests();
  Application::announce(News::Seas);
}

void DataManager::resetShop() {
  for (const char* freeBox : {"g_rare", "g_normal"}) {
    DataShopInfo::checkResetLimit(player()->dataShopInfo.findShopInfoData(freeBox));
  }
  requestSaveUserData();
  Application::announce(News::Shop);
}

void DataManager::resetTimes() {
  if (auto& day = player()->dailyRecord) {
    if (!TutorialShownFlag) day->DPlayTime = 0;
    day->DCount = 0;
    day->DLastTime = 0;
  }
  requestSaveGameTimeData();
}

int64_t DataManager::getTodayStartTime() const { return UtilManager::getSeverNowDayToSec(); }

// --- gifts

void DataManager::requestCheckGiftPush() { save("CHECK_GIFT_PUSH", {}); }

void DataManager::requestBuyDailyGift(bool gold, const std::string& receipt, std::function<void()> arrived) {
  auto done = [this, arrived = std::move(arrived)](const THttpResult& reply) {
    readGifts(reply.doc);
    if (arrived) arrived();
  };
  auto fields = [gold, receipt](JsonWriter& body) {
    body.add("type", gold ? "gold" : "dia").add("receipt", receipt);
  };
  save("BUY_DAILYGIFT", fields,
       {.done = done, .noReply = receipt.empty() ? NoReply::Fatal : NoReply::SendAgain});
}

// The server puts the new day's letters into the mailbox.
void DataManager::requestNextDay() {
  auto begun = [this](const THttpResult& reply) {
    readGifts(reply.doc);
    NoticeManager::getInstance()->isNew_Mail();
  };
  save("NEXT_DAY", {}, {.done = begun, .noReply = NoReply::Fatal});
}

// The days left of both 30-day gifts; one that isn't told stays.
void DataManager::readGifts(const Json& gifts) {
  if (gifts.has("gold")) player()->set30Gold(readInt(gifts["gold"]));
  if (gifts.has("dia")) player()->set30Dia(readInt(gifts["dia"]));
}

}  // namespace game
