/*
 * Keeps named strings in a store in the player's folder, scrambling both name and value on the way
 * in. A constant table ties the keys to their stored names and defaults, and the compiler checks
 * it against the enum. Access goes through one helper that first makes sure the store of the
 * current folder is open. Saving and deleting change the store, and flush() asks it to write out
 * what waits, so a caller that needs the data on disk has to flush.
 */
#include "game/core/GameData.h"

#include <algorithm>

#include "engine/Files.h"
#include "engine/Store.h"
#include "game/core/Application.h"
#include "game/core/Scrambling.h"

namespace game {

namespace {

struct Entry {
  GAMEDATA key;
  std::string_view name, otherwise;
};
// The place of a line matters: DB_SSO_KEY is 1 and stands at index 0, DB_TERMS is 2 and stands at
// index 1.
constexpr Entry kEntries[] = {
    {DB_SSO_KEY, "DB_SSO_KEY", "0"},
    {DB_TERMS, "DB_TERMS", "NO"},
    {DB_SIGN, "DB_SIGN", "NO"},
    {DB_TESTMODE, "DB_TESTMODE", "false"},
    {DB_CHATMODE, "DB_CHATMODE", "false"},
    {DB_LOCALE, "DB_LOCALE", "NO"},
    {DB_DOWN_VERSION, "DB_DOWN_VERSION", "0"},
    {DB_DOWN_ACHIEVEMENT, "DB_DOWN_ACHIEVEMENT", "NO"},
    {DB_DOWN_PET, "DB_DOWN_PET", "NO"},
    {DB_DOWN_TREASURE, "DB_DOWN_TREASURE", "NO"},
    {DB_DOWN_MEDAL, "DB_DOWN_MEDAL", "NO"},
    {DB_DOWN_EQUIP, "DB_DOWN_EQUIP", "NO"},
    {DB_DOWN_FISH, "DB_DOWN_FISH", "NO"},
    {DB_DOWN_MAP, "DB_DOWN_MAP", "NO"},
    {DB_DOWN_SHOP, "DB_DOWN_SHOP", "NO"},
    {DB_DOWN_BUILD, "DB_DOWN_BUILD", "NO"},
    {DB_SERVER_TIME_GAP, "DB_SERVER_TIME_GAP", ""},
    {DB_SOCIAL_ID, "DB_SOCIAL_ID", "false"},
    {DB_EFFECT, "DB_EFFECT", "true"},
    {DB_BGM, "DB_BGM", "true"},
    {DB_PUSH, "DB_PUSH", "true"},
    {DB_PUSH_HEART, "DB_PUSH_HEART", "true"},
    {DB_PUSH_AUTOFISH, "DB_PUSH_AUTOFISH", "true"},
    {DB_PUSH_BOWL, "DB_PUSH_BOWL", "true"},
    {DB_PUSH_MOVE, "DB_PUSH_MOVE", "true"},
    {DB_CHAT, "DB_CHAT", "true"},
    {DB_VIBRATE, "DB_VIBRATE", "true"},
    {DB_TUTORIAL, "DB_TUTORIAL", "0"},
    {DB_30GOLD, "DB_30GOLD", "0"},
    {DB_30DIA, "DB_30DIA", "0"},
    {DB_EVENTPOPUP, "DB_EVENTPOPUP", "0"},
    {DB_VIPPOPUP, "DB_VIPPOPUP", "0"},
    {DB_DAILY, "DB_DAILY", "false"},
    {DB_RESET_AD, "DB_RESET_AD", "false"},
    {DB_RESET_GUILD, "DB_RESET_GUILD", "false"},
    {DB_RESET_QUEST, "DB_RESET_QUEST", "false"},
    {DB_RESET_MAP, "DB_RESET_MAP", "false"},
    {DB_RESET_SHOP, "DB_RESET_SHOP", "false"},
    {DB_RESET_TIMES, "DB_RESET_TIMES", "false"},
    {DB_AUTOFISHING, "DB_AUTOFISHING", "false"},
    {DB_PLAYER, "DB_PLAYER", "0"},
    {DB_ACHIEVEMENT, "DB_ACHIEVEMENT", "0"},
    {DB_PET, "DB_PET", "0"},
    {DB_TREASURE, "DB_TREASURE", "0"},
    {DB_MEDAL, "DB_MEDAL", "0"},
    {DB_BUILDING, "DB_BUILDING", "0"},
    {DB_GUILD, "DB_GUILD", "0"},
    {DB_VIP_PLUS, "DB_VIP_PLUS", "false"},
    {DB_URL, "DB_URL", "0"},
    {DB_RECEIPTS, "DB_RECEIPTS", ""},
    {DB_LETTERS, "DB_LETTERS", "[]"},
    {DB_BOWL, "DB_BOWL", "0"},
    {DB_WORLDBOSS, "DB_WORLDBOSS", "0"},
    {DB_DAILYREWARD, "DB_DAILYREWARD", "0"},
    {DB_NEW_ID, "DB_NEW_ID", ""},
    {DB_DAY, "DB_DAY", "0"},
};
constexpr int kFirst = DB_SSO_KEY;
// entryOf() finds a key's line by its place.
constexpr bool kInOrder = [] {
  // Counts up from the first key and compares line by line, so two swapped lines stop the build.
  int key = kFirst;
  return std::ranges::all_of(kEntries, [&](const Entry& entry) { return entry.key == key++; });
}();
static_assert(std::size(kEntries) == DB_END - kFirst, "each GAMEDATA has its line above");
static_assert(kInOrder, "the lines above stand in the order of GAMEDATA");

// DB_END marks the end and is no key, hence the strict comparison. entryOf() doesn't check, so
// keys from outside pass through here first.
bool known(int key) { return key >= kFirst && key < DB_END; }
const Entry& entryOf(GAMEDATA key) { return kEntries[key - kFirst]; }

// The store of the folder that the player has now.
Store& store() {
  std::string path = Files::writable() + "store";
  Store& store = Store::get();
  // When the writable folder has changed, the old store is flushed before the new path is opened;
  // afterwards a flush would concern the new one.
  if (store.path() != path) {
    store.flush();
    store.open(path);
    if (!UtilManager::hasStoreKey()) store.leaveAlone();
  }
  return store;
}

}  // namespace

void GameData::InitGameData() { flush(); }

bool GameData::flush(bool patient) {
  Store& all = store();
  // A resting store gives false without a new attempt and without the popup, which a caller asking
  // in every frame would otherwise raise again and again.
  if (patient && all.isResting()) return false;
  if (all.flush()) return true;
  for (RunningScene* scene : Application::running()) scene->warningPopup();
  return false;
}

bool GameData::isReadable() { return store().isReadable(); }

bool GameData::isFull() { return store().hasFailed(); }

void GameData::SaveGameData(GAMEDATA key, std::string_view value) {
  if (!known(key)) return;
  store().set(UtilManager::base64XorEncoding(entryOf(key).name), UtilManager::base64XorEncoding(value));
}

std::string GameData::LoadGameData(GAMEDATA key) {
  if (!known(key)) return "";
  // The name is looked up in its scrambled form, so scrambling has to give the same result each
  // time. The default comes back as it stands in the table, since it was never scrambled.
  std::string name = UtilManager::base64XorEncoding(entryOf(key).name);
  if (!store().has(name)) return std::string(entryOf(key).otherwise);
  return UtilManager::base64XorDecoding(store().get(name));
}

void GameData::DelGameData(std::string_view keyName) {
  store().remove(UtilManager::base64XorEncoding(keyName));
}

void GameData::resetGameData() {
  // The keys listed here survive; a new key is wiped unless it is added.
  constexpr GAMEDATA kStay[] = {DB_DOWN_SHOP, DB_DOWN_BUILD, DB_VIP_PLUS, DB_URL, DB_RECEIPTS};
  for (const Entry& entry : kEntries)
    if (!std::ranges::count(kStay, entry.key)) DelGameData(entry.name);
  flush();
}

void GameData::forgetPlayer() {
  // Unlike resetGameData(), this doesn't flush: the removals wait for the next flush.
  for (GAMEDATA key :
       {DB_TUTORIAL, DB_30GOLD, DB_30DIA, DB_EVENTPOPUP, DB_VIPPOPUP, DB_DAILY, DB_RESET_AD, DB_RESET_GUILD,
        DB_RESET_QUEST, DB_RESET_MAP, DB_RESET_SHOP, DB_RESET_TIMES, DB_AUTOFISHING, DB_DAY})
    DelGameData(entryOf(key).name);
}

}  // namespace game
