/*
 * Builds a mailto address with subject, copy receiver and a prepared body, and hands it to the
 * phone to open. Each part is escaped by itself, so that the signs joining them keep their
 * meaning.
 */
#include "game/hub/SupportMail.h"

#include <cctype>
#include <string>

#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"

namespace game {

namespace {

constexpr int kDateAndTime = 3;

// Everything but letters, digits and a few signs, so that a name can't add a receiver or end the text.
std::string escape(std::string_view text) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string escaped;
  // Unsigned, because isalnum must not get a negative value and the shift needs 0 to 255. A line
  // break, byte 10, becomes %0A.
  for (unsigned char c : text) {
    if (std::isalnum(c) || std::string_view("-._~@").find(static_cast<char>(c)) != std::string_view::npos)
      escaped += static_cast<char>(c);
    else
      escaped.append({'%', kDigits[c >> 4], kDigits[c & 15]});
  }
  return escaped;
}

}  // namespace

void openSupportMail(std::string_view subject, std::string_view playerName) {
  // The empty lines leave room to write above the details.
  std::string body = "\n\n\n\n\n--- Do Not Delete ---";
  body += "\nDate : " + UtilManager::getDateYYYYMMDD(kDateAndTime);
  body += "\nGame : BRONTAVEL";
  body += "\nVersion : " + phone()->getVersion();
  body += "\nPlayerID : " + phone()->getUserId();
  if (!playerName.empty()) body += "\nUserName : " + std::string(playerName);
  body += "\n-------------------------";
  phone()->openURL("mailto:" + escape(GameConfig::SUPPORT_MAIL) + "?subject=" + escape(subject) +
                   "&cc=" + escape(GameConfig::DEVELOPER_MAIL) + "&body=" + escape(body));
}

}  // namespace game
