/*
 * Fills the static settings from one JSON object and then hands out the addresses that fit the
 * moment. Loading has to come first, since until then the strings are empty. The getters that pick
 * between a live and a test server look at the saved test switch at each call, and the store page
 * and font depend on what the phone reports.
 */
#include "game/core/GameConfig.h"

#include <utility>

#include "engine/Files.h"
#include "engine/Json.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"

namespace game {

namespace {

using G = GameConfig;

// A setting is loaded through its line here: a new member without one stays empty.
constexpr std::pair<const char*, std::string*> kSettings[] = {
    {"CURRENT_SERVER", &G::CURRENT_SERVER},
    {"GAME_SERVER", &G::GAME_SERVER},
    {"ADMIN_SERVER", &G::ADMIN_SERVER},
    {"CHAT_SERVER", &G::CHAT_SERVER},
    {"CURRENT_SERVER_TEST", &G::CURRENT_SERVER_TEST},
    {"GAME_SERVER_TEST", &G::GAME_SERVER_TEST},
    {"ADMIN_SERVER_TEST", &G::ADMIN_SERVER_TEST},
    {"CHAT_SERVER_TEST", &G::CHAT_SERVER_TEST},
    {"LOG_SERVER", &G::LOG_SERVER},
    {"OTHER_GAMES", &G::OTHER_GAMES},
    {"FACEBOOK_ADDR", &G::FACEBOOK_ADDR},
    {"TERMS_ADDR", &G::TERMS_ADDR},
    {"POLICY_ADDR", &G::POLICY_ADDR},
    {"ANDROID_MARKET", &G::ANDROID_MARKET},
    {"ONESTORE_MARKET", &G::ONESTORE_MARKET},
    {"APPLE_MARKET", &G::APPLE_MARKET},
    {"SUPPORT_MAIL", &G::SUPPORT_MAIL},
    {"DEVELOPER_MAIL", &G::DEVELOPER_MAIL},
    {"PRIVILEGED_ACCOUNTS", &G::PRIVILEGED_ACCOUNTS},
};

// The switch is read each time: the server sets it after the first question.
const std::string& choose(const std::string& live, const std::string& test) {
  return GameData::isOn(DB_TESTMODE) ? test : live;
}

}  // namespace

bool GameConfig::load(std::string_view file) {
  std::optional<std::string> text = Files::need(file, "the servers' addresses");
  if (!text) return false;
  Json settings = Json::parse(*text);
  // Valid JSON of another kind, such as a list, is refused too, before a setting has been touched.
  if (!settings.isObject()) {
    warn("the servers' addresses can't be read: " + std::string(file));
    return false;
  }
  // Settings are overwritten even where the file lacks them, so a second load doesn't keep old
  // values.
  for (auto [name, value] : kSettings) *value = settings.text(name);
  return true;
}

std::string GameConfig::get_CURRENT_SERVER() { return choose(CURRENT_SERVER, CURRENT_SERVER_TEST); }
std::string GameConfig::get_GAME_SERVER() { return choose(GAME_SERVER, GAME_SERVER_TEST); }
std::string GameConfig::get_ADMIN_SERVER() { return choose(ADMIN_SERVER, ADMIN_SERVER_TEST); }
std::string GameConfig::get_CHAT_SERVER() { return choose(CHAT_SERVER, CHAT_SERVER_TEST); }

std::string GameConfig::get_MARKET() {
  const std::string os = phone()->getOsType();
  if (os == "ios") return APPLE_MARKET;
  // Any system but ios and onestore gets the Android page.
  return os == "onestore" ? ONESTORE_MARKET : ANDROID_MARKET;
}

std::string GameConfig::get_SYSTEMFONT() {
  return phone()->getDBLocale() == kJapanese ? "Common/Fonts/NasuM-Bold-20141215.ttf"
                                             : "Common/Fonts/NanumGothicBold.ttf";
}

}  // namespace game
