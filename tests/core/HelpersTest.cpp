/*
 * Pins down the small helpers for numbers, texts, encodings, dates, chance and angles, mostly by
 * their edge cases: overflow, empty fields, odd characters, midnight and half turns. Most tests
 * just call a function and compare. Those about dates share the ServerClock fixture, which
 * replaces the device's clock with a manual one and sets the server's time apart from it, so a
 * helper that reads the wrong clock gives a wrong date.
 */
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "game/core/Angles.h"
#include "game/core/Chance.h"
#include "game/core/Numbers.h"
#include "game/core/Scrambling.h"
#include "game/core/ServerClock.h"
#include "tests/engine/Scratch.h"

namespace game {
namespace {

namespace U = UtilManager;

TEST(Numbers, AsPlayersReadThem) {
  EXPECT_EQ(U::numberWithComma(999), "999");
  EXPECT_EQ(U::numberWithComma(1000), "1,000");
  EXPECT_EQ(U::numberWithComma(-123456), "-123,456");
  EXPECT_EQ(U::numberWithDelimiterChar(9'999'999), "9,999,999");
  // From eight digits on, the last three are cut off and replaced by K: 12,345,678 becomes
  // 12,345K, without rounding.
  EXPECT_EQ(U::numberWithDelimiterChar(12'345'678), "12,345K");
  // Each unit is a thousand times the one before and two decimals are rounded, so 1999 is 2.00K.
  // Numbers below 1000 stay whole, and negative ones only get their commas.
  struct {
    int64_t number;
    const char* text;
  } cases[] = {{999, "999"},
               {1000, "1.00K"},
               {1999, "2.00K"},
               {1234567, "1.23M"},
               {-5000, "-5,000"},
               {2'500'000'000, "2.50B"},
               {1'000'000'000'000, "1.00T"},
               {7'000'000'000'000'000, "7.00Q"}};
  for (auto& c : cases) EXPECT_EQ(U::numberWithDelimiterCharNonePoint(c.number), c.text);
}

TEST(Numbers, OutOfAnyText) {
  EXPECT_EQ(U::StringToInt(" 42 fish"), 42);
  EXPECT_EQ(U::StringToInt("+7"), 7);
  EXPECT_EQ(U::StringToInt("many"), 0);
  // Numbers too large for the type stop at its limit instead of wrapping round.
  EXPECT_EQ(U::StringToInt("99999999999"), std::numeric_limits<int>::max());
  EXPECT_EQ(U::StringToLL("-99999999999999999999"), std::numeric_limits<int64_t>::min());
  EXPECT_FLOAT_EQ(U::StringToFloat("1.5x"), 1.5f);
  EXPECT_EQ(U::StringToFloat("nan"), 0);
  // Six significant digits are kept, so large values lose their last ones.
  EXPECT_EQ(U::FloatToString(1234567), "1.23457e+06");
}

TEST(Texts, FieldsAndEscapes) {
  // Empty fields are dropped, both between two delimiters and at the end.
  EXPECT_EQ(U::tokenize("a::b:", ":"), (std::vector<std::string>{"a", "b"}));
  EXPECT_TRUE(U::tokenize("", ":").empty());
  // What was put in isn't searched again. Otherwise replacing a by aa would never end.
  EXPECT_EQ(U::replaceAll("banana", "a", "aa"), "baanaanaa");
  // Only %20 and + become spaces; other escapes stay as they are.
  EXPECT_EQ(U::urlDecode("%41%2F%20+"), "%41%2F  ");
  EXPECT_EQ(U::urlDecode("100%"), "100%");
  EXPECT_TRUE(U::onlySpaces("  "));
  EXPECT_FALSE(U::onlySpaces("\t"));
}

TEST(Codec, DecodesWhatStandsBeforeTheFirstStrangeCharacter) {
  EXPECT_EQ(base64_encode("fish"), "ZmlzaA==");
  // The padding may be missing when decoding.
  EXPECT_EQ(base64_decode("ZmlzaA"), "fish");
  // Decoding stops at the blank: Zmlz gives fis, and the rest is lost without an error.
  EXPECT_EQ(base64_decode("Zmlz aA=="), "fis");
  EXPECT_EQ(base64_decode("-Zmlz"), "");
  std::string all;
  for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
  EXPECT_EQ(base64_decode(base64_encode(all)), all);
}

TEST(Codec, EachInstallationScramblesWithItsOwnKey) {
  const Scratch scratch;
  const std::string old = Files::writable();
  // The length is passed because the text has a zero byte inside, where a plain C string would
  // end.
  std::string secret("a\0secret", 8), first;
  for (const char* player : {"one/", "two/"}) {
    // A new writable folder stands for a new installation. In the second round, first holds the
    // text scrambled in the other folder, and the same secret must come out differently.
    Files::setWritable(scratch.path() + player);
    std::string scrambled = U::base64XorEncoding(secret);
    EXPECT_NE(scrambled, base64_encode(secret));
    EXPECT_EQ(U::base64XorDecoding(scrambled), secret);
    EXPECT_NE(scrambled, first);
    first = scrambled;
  }
  // Put back because the scratch folder belongs to this test, while later tests still need
  // somewhere to write.
  Files::setWritable(old);
}

class ServerClock : public ::testing::Test {
 protected:
  ServerClock() { Clock::use(&clock); }
  // Both are global, so they are undone here, before the manual clock is destroyed with the
  // fixture.
  ~ServerClock() override {
    U::forgetServerTime();
    Clock::use(nullptr);
  }
  // The server's clock shows that date; the device's is an hour and a day off.
  void at(const char* date) {
    // 90,000 seconds are 86,400 for the day and 3,600 for the hour; the factor turns seconds into
    // microseconds.
    clock.setWall((U::changeDateToSec(date) - 90'000) * 1'000'000);
    U::setServerTime(U::changeDateToSec(date));
  }
  ManualClock clock;
};

TEST_F(ServerClock, DatesAreThoseOfUtcPlusNine) {
  constexpr int64_t kMidnight = 1614870000;  // 2021-03-04 15:00 UTC
  EXPECT_EQ(U::changeDateToSec("2021-3-5"), kMidnight);
  // A missing day counts as day 0, so March without one is the last day of February, five days
  // before the 5th.
  EXPECT_EQ(U::changeDateToSec("2021-3"), kMidnight - 5 * 86400);
  // Minutes beyond the hour carry over: 23:75 on the 4th is 0:15 on the 5th.
  EXPECT_EQ(U::changeDateToSec("2021-3-4-23-75"), kMidnight + 15 * 60);
  EXPECT_EQ(U::getDateYYYYMMDD(0, kMidnight), "2021-3-5");
  // 33120 seconds are 9 hours and 12 minutes.
  EXPECT_EQ(U::getDateYYYYMMDD(2, kMidnight + 33120), "2021-3-5-9-12");
  EXPECT_EQ(U::TimeSecToDateFormat(kMidnight, 1), "2021-03-05  0:00");
  EXPECT_EQ(U::TimeSecToDateFormat(INT64_MAX, 0), "9999-01-01") << "a letter that says so";
  at("2021-3-5-9-7");
  EXPECT_EQ(U::getServerNowTime(), kMidnight + 9 * 3600 + 7 * 60);
  EXPECT_EQ(U::getSeverNowDayToSec(), kMidnight);
  EXPECT_EQ(U::getSeverNowHourToSec(), kMidnight + 9 * 3600);
  EXPECT_EQ(U::changeDateToSec(U::getDateYYYYMMDD(5)), kMidnight);
}

TEST_F(ServerClock, NoServerSetsATimeThatNoCalendarKnows) {
  for (const int64_t end : {std::numeric_limits<int64_t>::max(), std::numeric_limits<int64_t>::min()}) {
    U::setServerTime(end);
    // Only the sign is checked. What matters is that the extremes don't overflow into the opposite
    // one.
    EXPECT_EQ(U::getServerNowTime() > 0, end > 0);
  }
}

TEST_F(ServerClock, NewDaysWeeksAndMonths) {
  // Weeks begin on Sunday and go on over New Year: from Tuesday 2025-12-30 to Friday 2026-1-2 day
  // and month change, but not the week. A last time in the future also counts as another day or
  // week.
  struct {
    const char *last, *now;
    bool day, week, month;
  } cases[] = {{"2021-3-6-23-59", "2021-3-7-0-0", true, true, false},  // Saturday, Sunday
               {"2021-3-5-0-0", "2021-3-5-23-59", false, false, false},
               {"2021-3-1", "2021-3-6", true, false, false},  // Monday, Saturday
               {"2025-12-30", "2026-1-2", true, false, true},
               {"2025-12-16", "2026-1-8", true, true, true},
               {"2021-3-9", "2021-3-1", true, true, false}};  // a clock that went back
  for (auto& c : cases) {
    at(c.now);
    int64_t last = U::changeDateToSec(c.last);
    EXPECT_EQ(U::isEnableResetDaily(last), c.day) << c.last;
    EXPECT_EQ(U::isEnableResetWeekly(last), c.week) << c.last;
    EXPECT_EQ(U::isEnableResetMonthly(last), c.month) << c.last;
  }
  // A last time of 0, as for something never reset, makes all three due.
  EXPECT_TRUE(U::isEnableResetDaily(0) && U::isEnableResetWeekly(0) && U::isEnableResetMonthly(0));
  at("2021-3-2-22-59");
  // The day counts in full 24 hours, not by the calendar: one minute before they are over 1 is
  // left, and on the minute 0.
  EXPECT_EQ(U::getRemainDays(U::changeDateToSec("2021-3-1-23-0"), 1), 1);
  at("2021-3-2-23-0");
  EXPECT_EQ(U::getRemainDays(U::changeDateToSec("2021-3-1-23-0"), 1), 0);
  EXPECT_TRUE(U::isCheckTimeOver(21, 30));
  // The start of the span belongs to it.
  EXPECT_TRUE(U::isBetweenTime(23, 0, 23, 15));
  EXPECT_FALSE(U::isBetweenTime(0, 0, 0, 15));
}

TEST(Chance, IsOutOfNinetyNine) {
  int hits = 0;
  for (int i = 0; i < 20'000; ++i) {
    EXPECT_TRUE(U::isCalculateProbability(100));
    EXPECT_FALSE(U::isCalculateProbability(0));
    hits += U::isCalculateProbability(50);
  }
  // 50 in 99 is about 0.505. With 20,000 draws the standard deviation is about 0.0035, so the
  // tolerance allows more than three of them.
  EXPECT_NEAR(hits / 20'000.0, 50 / 99.0, 0.012);
}

TEST(Angles, TurnTheShorterWay) {
  EXPECT_FLOAT_EQ(U::angleForPoint({0, 1}, {0, 0}), static_cast<float>(kPi / 2));
  // Angles run from 0 to a full turn, so straight down is three quarters and not minus one.
  EXPECT_FLOAT_EQ(U::angleForPoint({0, -1}, {0, 0}), static_cast<float>(kPi * 3 / 2));
  EXPECT_FLOAT_EQ(U::getPointToPointDegree({1, 0}, {0, 0}), 90);
  // From 170 to -170 the short way is 20 degrees across 180, though the numbers fall. A half turn
  // counts as 1, and equal angles give 2.
  EXPECT_EQ(U::isRightDirection(170, -170), 1);
  EXPECT_EQ(U::isRightDirection(10, -10), 0);
  EXPECT_EQ(U::isRightDirection(-90, 90), 1);
  EXPECT_EQ(U::isRightDirection(45, 45), 2);
  // The lines are taken as endless: the crossing at 2 lies beyond the first one's end at 1.
  EXPECT_EQ(U::getCrossPoint({0, 0}, {1, 0}, {2, -1}, {2, 5}), (Vec2{2, 0}));
}

}  // namespace
}  // namespace game
