#include "game/core/ServerClock.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <optional>

#include "engine/Clock.h"
#include "engine/Format.h"
#include "game/core/Numbers.h"

namespace game {

namespace {

// The game's days begin at midnight in UTC+9, wherever the player is.
constexpr int64_t kZone = 9 * 3600;
constexpr int64_t kDay = 86400;

// The server's time less the one since the phone was switched on, in microseconds: it runs on with a clock
// that no player can set. Until the first login there is only the phone's own.
std::optional<int64_t> offset;

int64_t serverMicros() {
  const Clock& clock = Clock::get();
  return offset ? clock.bootMicros() + *offset : clock.wallMicros();
}

// The last year that a calendar can tell. What comes from outside may be any number.
constexpr int64_t kYear9999 = 253'370'764'800;

int64_t dayOf(int64_t time) {
  const int64_t known = std::clamp(time, -kYear9999, kYear9999);
  return std::chrono::floor<std::chrono::days>(std::chrono::seconds(known + kZone)).count();
}

struct Date {
  int year, month, day, hour, minute;
};

Date dateOf(int64_t time) {
  time = std::clamp(time, -kYear9999, kYear9999);
  int64_t day = dayOf(time);
  std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  int second = static_cast<int>(time + kZone - day * kDay);
  return {static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day())), second / 3600, second / 60 % 60};
}

// Fields out of their range run over into the next larger one: day 0 is the last of the month before.
int64_t timeOf(const Date& date) {
  int64_t months = std::clamp<int64_t>(date.year * 12LL + date.month - 1, 0, 9999 * 12);
  std::chrono::year_month_day first{std::chrono::year(static_cast<int>(months / 12)),
                                    std::chrono::month(static_cast<unsigned>(months % 12 + 1)),
                                    std::chrono::day(1)};
  int64_t day = std::chrono::sys_days(first).time_since_epoch().count() + date.day - 1;
  return day * kDay + date.hour * 3600LL + date.minute * 60LL - kZone;
}

Date now() { return dateOf(UtilManager::getServerNowTime()); }

// Weeks begin on Sunday; 1970 began on a Thursday.
int64_t weekOf(int64_t time) {
  return std::chrono::floor<std::chrono::weeks>(std::chrono::days(dayOf(time) + 4)).count();
}

}  // namespace

// The server tells whole seconds. What has passed of the current one comes from the phone's clock.
void UtilManager::setServerTime(int64_t serverSeconds) {
  const Clock& clock = Clock::get();
  offset = std::clamp(serverSeconds, -kYear9999, kYear9999) * 1'000'000 + clock.wallMicros() % 1'000'000 -
           clock.bootMicros();
}
void UtilManager::forgetServerTime() { offset.reset(); }

int64_t UtilManager::getNowTime() { return Clock::get().wallMicros() / 1'000'000; }
int64_t UtilManager::getServerNowTime() { return serverMicros() / 1'000'000; }
int64_t UtilManager::getServerCurrentMilliTime() { return serverMicros() / 1000; }

int64_t UtilManager::getSeverNowDayToSec() { return dayOf(getServerNowTime()) * kDay - kZone; }
int64_t UtilManager::secondsToMidnight() { return getSeverNowDayToSec() + kDay - getServerNowTime(); }
int64_t UtilManager::getSeverNowHourToSec() {
  int64_t time = getServerNowTime();
  return time - (time % 3600 + 3600) % 3600;
}

std::string UtilManager::getDateYYYYMMDD(int type, int64_t time) {
  Date d = dateOf(time == 0 ? getServerNowTime() : time);
  switch (type) {
    case 0:
      return format("%d-%d-%d", d.year, d.month, d.day);
    case 1:
      return format("%d-%d-%d-%d", d.year, d.month, d.day, d.hour);
    case 2:
      return format("%d-%d-%d-%d-%d", d.year, d.month, d.day, d.hour, d.minute);
    case 3:
      return format("%d:%d:%d %d:%d", d.year, d.month, d.day, d.hour, d.minute);
    case 4:
      return format("%d-%d", d.year, d.month);
    default:
      return format("%d-%d-%d-0-0", d.year, d.month, d.day);
  }
}

int64_t UtilManager::changeDateToSec(std::string_view date) {
  std::vector<std::string> fields = tokenize(date, "-");
  auto field = [&](size_t i, int otherwise) {
    return i < fields.size() ? StringToInt(fields[i]) : otherwise;
  };
  if (fields.size() < 2) return timeOf({1900, 1, 0, 0, 0});
  return timeOf({field(0, 0), field(1, 0), field(2, 0), field(3, 0), field(4, 0)});
}

std::string UtilManager::TimeSecToDateFormat(int64_t time, int type) {
  Date d = dateOf(time);
  switch (type) {
    case 1:
      return format("%d-%02d-%02d %2d:%02d", d.year, d.month, d.day, d.hour, d.minute);
    case 2:
      return format("%02d-%02d %2d:%02d", d.month, d.day, d.hour, d.minute);
    default:
      return format("%d-%02d-%02d", d.year, d.month, d.day);
  }
}

bool UtilManager::isEnableResetDaily(int64_t last) {
  return last == 0 || dayOf(last) != dayOf(getServerNowTime());
}

bool UtilManager::isEnableResetWeekly(int64_t last) {
  return last == 0 || weekOf(last) != weekOf(getServerNowTime());
}

bool UtilManager::isEnableResetMonthly(int64_t last) {
  Date then = dateOf(last), today = now();
  return last == 0 || then.year != today.year || then.month != today.month;
}

int64_t UtilManager::comeSince(int64_t have, int64_t most, int64_t& since, int64_t interval) {
  if (have >= most) return since = 0;
  const int64_t now = getServerNowTime();
  if (since == 0 || since > now) since = now;
  const int64_t come = interval > 0 ? std::min((now - since) / interval, most - have) : 0;
  if (come > 0) since = have + come < most ? now : 0;
  return come;
}

int64_t UtilManager::notAhead(int64_t second) { return std::min(second, getServerNowTime()); }

int UtilManager::getRemainDays(int64_t start, int days) {
  if (start == 0 || days == 0) return 0;
  const int64_t left = days - (getServerNowTime() - start) / kDay;
  return static_cast<int>(std::clamp<int64_t>(left, 0, std::numeric_limits<int>::max()));
}

bool UtilManager::isCheckTimeOver(int hour, int minute) {
  Date d = now();
  if (minute < 1) return d.hour >= hour;
  return d.hour > hour || (d.hour == hour && d.minute >= minute);
}

// Hours and minutes each for themselves: callers give windows within one hour.
bool UtilManager::isBetweenTime(int hour1, int minute1, int hour2, int minute2) {
  Date d = now();
  return hour1 <= d.hour && d.hour <= hour2 && minute1 <= d.minute && d.minute <= minute2;
}

}  // namespace game
