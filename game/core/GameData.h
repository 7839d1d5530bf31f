#pragma once

#include <string>
#include <string_view>

#include "game/core/Game.h"

namespace game {

// What can be saved, up to DB_END; names and defaults stand in GameData.cpp.
enum GAMEDATA {
  DB_SSO_KEY = 1,
  DB_TERMS,
  DB_SIGN,
  DB_TESTMODE,
  DB_CHATMODE,
  DB_LOCALE,
  DB_DOWN_VERSION,
  DB_DOWN_ACHIEVEMENT,
  DB_DOWN_PET,
  DB_DOWN_TREASURE,
  DB_DOWN_MEDAL,
  DB_DOWN_EQUIP,
  DB_DOWN_FISH,
  DB_DOWN_MAP,
  DB_DOWN_SHOP,
  DB_DOWN_BUILD,
  DB_SERVER_TIME_GAP,
  DB_SOCIAL_ID,
  DB_EFFECT,
  DB_BGM,
  DB_PUSH,
  DB_PUSH_HEART,
  DB_PUSH_AUTOFISH,
  DB_PUSH_BOWL,
  DB_PUSH_MOVE,
  DB_CHAT,
  DB_VIBRATE,
  DB_TUTORIAL,
  DB_30GOLD,
  DB_30DIA,
  DB_EVENTPOPUP,
  DB_VIPPOPUP,
  DB_DAILY,
  DB_RESET_AD,
  DB_RESET_GUILD,
  DB_RESET_QUEST,
  DB_RESET_MAP,
  DB_RESET_SHOP,
  DB_RESET_TIMES,
  DB_AUTOFISHING,
  DB_PLAYER,
  DB_ACHIEVEMENT,
  DB_PET,
  DB_TREASURE,
  DB_MEDAL,
  DB_BUILDING,
  DB_GUILD,
  DB_VIP_PLUS,
  DB_URL,
  DB_RECEIPTS,
  DB_LETTERS,
  DB_BOWL,
  DB_WORLDBOSS,
  DB_DAILYREWARD,
  DB_NEW_ID,
  DB_DAY,
  DB_END,
};

// What the game keeps on the device: settings, downloaded tables, copies of the player's records. Names and
// values are stored scrambled. Whatever was never saved reads as its default.
//
// What is saved in one step of the game reaches the disk together, all of it or nothing: the ledger flushes
// once a frame.
class GameData {
 public:
  // Opens the store in the player's folder.
  static void InitGameData();
  // False when it is there and can't be read. Then nothing is written over it, either.
  static bool isReadable();
  static void SaveGameData(GAMEDATA key, std::string_view value);
  static void SaveGameData(GAMEDATA key, bool on) { SaveGameData(key, on ? "true" : "false"); }
  static void SaveGameData(GAMEDATA key, const char* value) { SaveGameData(key, std::string_view(value)); }
  static std::string LoadGameData(GAMEDATA key);
  // For switches: anything but "true" is off.
  static bool isOn(GAMEDATA key) { return LoadGameData(key) == "true"; }
  // By the name of the key: "DB_PLAYER".
  static void DelGameData(std::string_view keyName);
  // Back to a fresh installation, but for some tables and what was paid.
  static void resetGameData();
  // What was noted for the player who was here, and not for the phone.
  static void forgetPlayer();
  // False when the disk didn't take it; the player reads why. What asks in every frame is patient: after a
  // failure it tries again later and later.
  static bool flush(bool patient = false);
  // Whether something waits for room on the disk.
  static bool isFull();
};

}  // namespace game
