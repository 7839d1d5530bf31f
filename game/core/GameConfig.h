#pragma once

#include <string>
#include <string_view>

#include "game/core/Game.h"

namespace game {

// Addresses of the servers and pages. They are deployment settings: read once at start from a file, never
// from anything that was downloaded.
class GameConfig {
 public:
  // False, with the reason in the log, when the file can't be read; what it lacks stays empty.
  static bool load(std::string_view file);

  // The test server's while the server has switched this game to test mode.
  static std::string get_CURRENT_SERVER();
  static std::string get_GAME_SERVER();
  static std::string get_ADMIN_SERVER();
  static std::string get_CHAT_SERVER();

  // The store page of this build.
  static std::string get_MARKET();
  // The font file of the game's language.
  static std::string get_SYSTEMFONT();

  static inline std::string CURRENT_SERVER, GAME_SERVER, ADMIN_SERVER, CHAT_SERVER;
  static inline std::string CURRENT_SERVER_TEST, GAME_SERVER_TEST, ADMIN_SERVER_TEST, CHAT_SERVER_TEST;
  static inline std::string LOG_SERVER, OTHER_GAMES;
  static inline std::string FACEBOOK_ADDR, TERMS_ADDR, POLICY_ADDR;
  static inline std::string ANDROID_MARKET, ONESTORE_MARKET, APPLE_MARKET;
  static inline std::string SUPPORT_MAIL, DEVELOPER_MAIL;
  // Ids of the operator's own players, with commas between them.
  static inline std::string PRIVILEGED_ACCOUNTS;
};

}  // namespace game
