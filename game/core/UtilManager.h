#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

std::string base64_encode(std::string_view bytes);
// Decodes up to the first character that isn't base64.
std::string base64_decode(std::string_view text);

// The small helpers that the whole game shares. They need no object and keep no state but the server's clock
// and the texts that are being typed out.
class UtilManager {
 public:
  // --- the server's clock. Seconds since 1970; days, weeks (from Sunday) and months are those of UTC+9
  // wherever the player is. Until the server has told its time, the device's holds; from then on it doesn't
  // matter any more what that is set to.
  static void setServerTime(int64_t serverSeconds);
  static void forgetServerTime();
  static int64_t getNowTime();
  static int64_t getServerNowTime();
  static int64_t getServerCurrentMilliTime();
  static int64_t getSeverNowDayToSec();
  static int64_t getSeverNowHourToSec();
  static int64_t secondsToMidnight();
  // `time` 0 is now. 0: 2021-3-5, 1: and hour, 2: and minute, 3: 2021:3:5 9:7, 4: 2021-3, others:
  // 2021-3-5-0-0, which changeDateToSec reads as midnight.
  static std::string getDateYYYYMMDD(int type, int64_t time = 0);
  static int64_t changeDateToSec(std::string_view date);
  // 1: 2021-03-05  9:07, 2: without the year, others: 2021-03-05.
  static std::string TimeSecToDateFormat(int64_t time, int type);
  // Whether another day (week, month) has come since `last`; 0 is always so.
  static bool isEnableResetDaily(int64_t last);
  static bool isEnableResetWeekly(int64_t last);
  static bool isEnableResetMonthly(int64_t last);
  // How many of what comes one an interval, until there are `most`, have come since `since`, which then
  // begins anew; the part of an interval is lost. With all there no time runs, and it is 0.
  static int64_t comeSince(int64_t have, int64_t most, int64_t& since, int64_t interval);
  // For what has been: where it lies ahead, the clock that it comes from was wrong.
  static int64_t notAhead(int64_t second);
  static int getRemainDays(int64_t start, int days);
  static bool isCheckTimeOver(int hour, int minute);
  static bool isBetweenTime(int hour1, int minute1, int hour2, int minute2);

  // --- numbers and texts
  // Fields between any of the delimiters, without empty ones.
  static std::vector<std::string> tokenize(std::string_view text, std::string_view delimiters);
  // As far as the text is a number; else 0.
  static int StringToInt(std::string_view text);
  static int64_t StringToLL(std::string_view text);
  static float StringToFloat(std::string_view text);
  static std::string toString(int64_t number) { return std::to_string(number); }
  static std::string FloatToString(float number);
  static std::string numberWithComma(int64_t number);
  // 9,999,999, then 10,000K.
  static std::string numberWithDelimiterChar(int64_t number);
  // 999, then 1.00K, M, B, T, Q.
  static std::string numberWithDelimiterCharNonePoint(int64_t number);
  static std::string ToLower(std::string_view text);
  static std::string replaceAll(std::string_view text, std::string_view from, std::string_view to);
  static std::string urlDecode(std::string_view text);
  // Also of an empty text.
  static bool onlySpaces(std::string_view text);

  // --- lines that tell what "atk:5|hp:10" does
  static std::string setTextOption(std::string_view options);
  // Two lines at most, each cut to the width.
  static std::string setTextOptionCut(std::string_view options, std::string_view font, float width,
                                      int fontSize);
  // 3 and 6: values with one decimal, 4 and 7: whole values, others: lines; from 5 on each ends with a new
  // line where `newline` is set.
  static std::string setTextMedalOption(std::string_view options, int type, bool newline);
  // Ends in "..." where the text is wider than the width less 30 points.
  static std::string GetStringCut(std::string_view text, std::string_view font, float width, int fontSize);

  // --- scrambling of what the device stores
  static std::string xorEncrypt(std::string data, std::string_view key);
  static std::string base64XorEncoding(std::string_view text);
  static std::string base64XorDecoding(std::string_view text);
  static bool hasStoreKey();

  // --- chance. One draw; 100 always succeeds, 0 never, and p in p of 99 cases.
  static bool isCalculateProbability(float percent);
  static std::string randNickNameString();

  // --- angles and points
  static float angleToDgree(float radians);
  // The direction from b to a, [0, 2 pi), against the clock from the x axis.
  static float angleForPoint(Vec2 a, Vec2 b);
  // Where the line through p1 and p2 crosses that through p3 and p4.
  static Vec2 getCrossPoint(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4);
  static Vec2 betweenPos(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
  // The direction from b to a in degrees, clockwise from straight up.
  static float getPointToPointDegree(Vec2 a, Vec2 b);
  // The shorter turn: 1 towards larger angles, 0 towards smaller ones, 2 none.
  static int isRightDirection(float from, float to);

  // --- typed-out texts: a letter each `interval`; `onFinish` comes with the last one. Typing again on the
  // same label drops what was under way.
  static constexpr float kTypeInterval = 0.02f;
  static void typeMessage(Label* label, std::string_view text, float interval = kTypeInterval,
                          Color color = kWhite, std::function<void()> onFinish = {});
  // Shows the rest at once; `onFinish` is not called.
  static void resetTypeMessage(Label* label);

  // --- pictures of widgets. What isn't there leaves the old picture.
  // Exchanges the two looks of a tab or toggle: normal and pressed against disabled.
  static void ButtonDisableToNormal(Button* button);
  static void changeButtonTexture(Button* button, std::string_view normal, std::string_view pressed,
                                  std::string_view disabled);
  static void changeSpriteTexture(Sprite* sprite, std::string_view frame);
  static void changeImageViewTexture(Picture* view, std::string_view frame);

  // --- the device
  static bool fileExist(std::string_view file);
  // Loads a picture into the player's folder as `name`.png; `done` gets its path, or nothing when there is
  // none. An earlier one stays when the download fails.
  static void UrlFilePath(std::string_view url, std::string_view name, Ref* target,
                          std::function<void(const std::string& path)> done);
  // Ends the game and tells the phone.
  static void finishGame();
};

inline bool chance(float percent) { return UtilManager::isCalculateProbability(percent); }

}  // namespace game
