#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "game/core/Game.h"

// The server's clock. Seconds since 1970; days, weeks (from Sunday) and months are those of UTC+9 wherever
// the player is. Until the server has told its time, the device's holds; from then on it doesn't matter any
// more what that is set to.
namespace game::UtilManager {

void setServerTime(int64_t serverSeconds);
void forgetServerTime();
int64_t getNowTime();  // the device's
int64_t getServerNowTime();
int64_t getServerCurrentMilliTime();
int64_t getSeverNowDayToSec();
int64_t getSeverNowHourToSec();
int64_t secondsToMidnight();
// `time` 0 is now. 0: 2021-3-5, 1: and hour, 2: and minute, 3: 2021:3:5 9:7, 4: 2021-3, others:
// 2021-3-5-0-0, which changeDateToSec reads as midnight.
std::string getDateYYYYMMDD(int type, int64_t time = 0);
int64_t changeDateToSec(std::string_view date);
// 1: 2021-03-05  9:07, 2: without the year, others: 2021-03-05.
std::string TimeSecToDateFormat(int64_t time, int type);
// Whether another day (week, month) has come since `last`; 0 is always so.
bool isEnableResetDaily(int64_t last);
bool isEnableResetWeekly(int64_t last);
bool isEnableResetMonthly(int64_t last);
// How many of what comes one an interval, until there are `most`, have come since `since`. Where any have,
// the wait for the next begins now. With all there no time runs, and `since` is 0.
int64_t comeSince(int64_t have, int64_t most, int64_t& since, int64_t interval);
// For times that have passed: one that lies ahead comes from a clock that was wrong, and becomes now.
int64_t notAhead(int64_t second);
int getRemainDays(int64_t start, int days);
bool isCheckTimeOver(int hour, int minute);
bool isBetweenTime(int hour1, int minute1, int hour2, int minute2);

}  // namespace game::UtilManager
