#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/core/Game.h"

// Numbers as players read them and out of any text, and what else texts need.
namespace game::UtilManager {

// Fields between any of the delimiters, without empty ones.
std::vector<std::string> tokenize(std::string_view text, std::string_view delimiters);
// As far as the text is a number; else 0.
int StringToInt(std::string_view text);
int64_t StringToLL(std::string_view text);
float StringToFloat(std::string_view text);
inline std::string toString(int64_t number) { return std::to_string(number); }
std::string FloatToString(float number);
std::string numberWithComma(int64_t number);
// 9,999,999, then 10,000K.
std::string numberWithDelimiterChar(int64_t number);
// 999, then 1.00K, M, B, T, Q.
std::string numberWithDelimiterCharNonePoint(int64_t number);
std::string ToLower(std::string_view text);
std::string replaceAll(std::string_view text, std::string_view from, std::string_view to);
std::string urlDecode(std::string_view text);
// Also of an empty text.
bool onlySpaces(std::string_view text);

}  // namespace game::UtilManager
