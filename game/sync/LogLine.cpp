/*
 * Builds one log line as text and hands it to the data manager. The constructor writes who plays
 * on which device, further pairs are chained on behind, and send() passes the whole under a type.
 * Sending doesn't empty the text.
 */
#include "game/sync/LogLine.h"

#include <algorithm>
#include <cctype>

#include "game/core/NativeManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

LogLine::LogLine() {
  add("user_id", phone()->getUserId());
  add("device", phone()->DeviceId);
  add("nick", player()->getNickName());
  add("os", phone()->getOsTypeByLog());
  add("lo", phone()->getDBLocaleLog());
  add("ver", phone()->getVersion());
}

// Only the value is cleaned, "a=1,b" to "a 1 b"; the key goes in as it is. Each pair ends with a
// comma, the last one too.
LogLine& LogLine::add(std::string_view key, std::string_view value) {
  std::string clean(value);
  std::replace_if(
      clean.begin(), clean.end(), [](unsigned char c) { return c == ',' || c == '=' || std::iscntrl(c); },
      ' ');
  text_.append(key).append("=").append(clean).append(",");
  return *this;
}

LogLine& LogLine::balances() {
  return add("level", player()->getLevel())
      .add("heart", player()->getHeart())
      .add("gold", player()->getGold())
      .add("dia", player()->getDia())
      .add("tovel", player()->getTStone())
      .add("dark", player()->getDStone())
      .add("mileage", player()->getMileage())
      .add("spend", player()->getSpend());
}

void LogLine::send(std::string_view type) const { data()->requestSendLog(text_, std::string(type)); }

}  // namespace game
