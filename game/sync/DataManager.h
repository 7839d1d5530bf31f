#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "engine/TileMap.h"
#include "game/core/GameData.h"
#include "game/core/Service.h"
#include "game/data/DataTrePet.h"
#include "game/sync/Request.h"
#include "game/sync/Saving.h"

namespace game {

class ObjBuild;
struct Goods;
struct Letter;

// The notifications that call the player back while the game is closed, as the phone numbers them.
enum LocalPushId { kPushHearts = 1001, kPushAutoFishing, kPushBowl, kPushArrival };

// What every request tells of the player and her phone.
struct Header {
  enum Place { AfterType, First, Last };
  Place place = AfterType;
  bool setplayer = false;  // says first that this is about her own record
  bool key = true;         // of the login
  bool playTime = true;    // counted up to now
  bool newId = false;      // asks for the account that a guest wants to play as
};
// Of questions that need no login, and of the login itself.
constexpr Header kBeforeLogin{.key = false, .playTime = false};
constexpr Header kLogin{.setplayer = true, .key = false, .playTime = false};

// What a board makes of a score beside the one that it has.
enum class RankScore { Best, Sum, Latest };

// What things cost, and what else the wallet counts: her level, the won that she has spent, and the charges
// for auto-fishing.
enum class Purse { None, Gold, Dia, Heart, TStone, DStone, GMedal, Mileage, Level, Spend, AutoFishCount };
// For a name out of a table or a letter, in capitals or not: gold dia heart tstone dstone gmedal mileage
// level spend af_count, and tovel and dark for the stones. Any other is a mistake: it is warned of, and None
// holds nothing and takes nothing.
Purse toPurse(std::string_view name);
std::string_view nameOf(Purse purse);

// The service between the screens and the game server. Each group is in the file that it names: saves in
// DataManager_saves.cpp.
class DataManager : public Service<DataManager> {
 public:
  // --- requests: the frame of all
  using Fields = std::function<void(JsonWriter& body)>;
  // A question or a save; `rule` tells what a reply or its lack leads to. A screen asks with
  //   ask(data()->request("GET_MY_RANK", [](JsonWriter& body) { body.add("type", 1); }, {.done = ...}));
  Request request(const std::string& type, Fields fields = {}, Request rule = {}, Header header = {});
  void writeDefault(JsonWriter& body, Header header);
  // Tells the player why the game can't go on, and ends it; with kNetworkWait it only warns.
  void ErrorPopup(int code);
  bool RequestStopFlag = false;  // nothing is saved any more
  int NetworkFailCount = 0;      // failures in a row, of all requests together
  // Why the game ends. A scene that begins to run afterwards tells it, too, since the message may have gone
  // with the one before, or come while nobody could show it, as during the login.
  int PendingExitCode = 0;
  // What the player waits for, with a text that says so: the harbour, or room on the phone.
  bool isWaiting() const;
  std::string whyWaiting() const;

  // --- wallet: balances, hearts, items, levels and equipment
  int64_t getUserData(Purse purse) const;
  // Each gives the balance from before.
  int64_t addUserData(Purse purse, int64_t delta, bool save);
  int64_t plusUserData(Purse purse, int64_t amount, bool save);
  int64_t minusUserData(Purse purse, int64_t amount, bool save);  // takes minus the amount
  int64_t pay(Purse purse, int64_t price, bool save);
  void spendHeart();
  void addHeart(int count, bool keepTimer);
  // Adds the hearts that have come by themselves since, by the server's clock.
  void addDueHearts();
  int64_t secondsToHeart() const;
  void addDueCharges();
  // By the names that UserData has for them. Items are saved, too; boosts are the caller's to save.
  void addItem(std::string_view item, int amount);
  void addBuff(std::string_view kind, int hours);
  int64_t getLevelUpGold(int64_t level = 0) const;
  bool isEmptyItem(const std::string& name) const;
  int getEquipItem(const std::string& name);

  // --- saves: what the player has
  void requestSaveUserData();
  void requestSaveEquipData(std::string_view kind, bool all);
  void requestSaveTileData();
  void requestSaveCastleTileData();
  void requestSaveWorldBoss();
  // Whether the kraken's health is on its way: what the server says of it is older then.
  bool isSavingWorldBoss() const;
  void requestSaveBowlData(int bowl, bool all);
  void requestSavePetTreasureData(ObjTrePet* record, TrePetSaveKind kind);
  void requestSavePetTreasureAllData(TrePetSaveKind kind);
  void requestSaveShopData();
  void requestBuildData();
  void requestBuildEachData(ObjBuild* building);
  void requestSaveGuildData();
  void requestSaveGuildDataMembers();
  void requestSaveGuildDataRecuits();
  void requestSaveGuildDataAll();

  // --- goods: what a product of the shop turns into
  void shopItemApplication(const std::string& product);
  void inappItemApplication(const std::string& product, bool fromMail, const std::string& mailId);
  // The two halves of a purchase: what the server keeps, letters and gifts of many days, and the rest. `kept`
  // runs when the first has arrived; with the same receipt it arrives only once.
  void requestPurchase(const std::string& product, const std::string& receipt, std::function<void()> kept);
  void grantPurchase(const std::string& product);
  int64_t getShopItemGoldWithIncreaseMap(const std::string& product) const;

  // --- letters. Parcels.h takes them out of the mailbox.
  // Puts a reward into the mailbox. Under a tag it is the same letter however often it is sent.
  void requestSendMail(const std::string& type, int count, const std::string& tag = {},
                       std::function<void()> arrived = {});
  // Gives what is in it.
  void openLetter(const Letter& letter);

  // --- travel: the trip on the sea map, and how far she has come; -1 is the current map
  // Where the avatar is by now; the map's record keeps it.
  Tile getNowTileMapIndex();
  void noteNowTile() { getNowTileMapIndex(); }
  // Also sets the notification of the arrival.
  void setTileTotalTime(int64_t millis);
  void stopTileMoving();
  int isMapState(int map = -1) const;
  int isTreasureState(int map = -1);
  void processMapClear(bool fogRemoved);
  void changeMap(int map);
  bool changeMap(const std::string& name);
  // The next lesson, 0 after the last.
  int getTutorial() const;
  void setTutorial(int step);
  bool TutorialShownFlag = false;  // a lesson has just been played

  // --- day: play time, and what begins anew with every day
  void requestCheckGameTimeData(bool sendAndReset);
  void requestSaveGameTimeData();
  int64_t getTodayStartTime() const;
  // Whether today, as the server's clock has it, was begun here or on another phone.
  bool hasDayBegun() const;
  void requestResetDays();
  void requestNextDay();
  void resetDays();
  // Takes the steps that are left of it, also when the game ended in the middle of them.
  void finishResetDays();
  void resetQuest();
  void resetAD();
  void resetGuild();
  void resetMap();
  void resetShop();
  void resetTimes();
  void requestCheckGiftPush();
  // Once for each receipt, however often it is sent.
  void requestBuyDailyGift(bool gold, const std::string& receipt, std::function<void()> arrived = {});

  // --- notices, which call the player back: plans one anew, or takes it back. The arrival's argument is the
  // trip's milliseconds.
  void pushSetting(int id, int argument = 0);
  // Hearts, auto-fishing and aquarium: all that fill up by themselves.
  void pushSettingFull();

  // --- reports: what others hear of the player, and who runs the game
  // The player is called and looks so once the server has it.
  // `ticket` is the letter that pays for it: the server takes it in the same step.
  Request requestSaveUserNickGender(const std::string& name, int gender, std::function<void()> saved,
                                    const std::string& ticket = {});
  Request requestEnableNickName(const std::string& name, std::function<void(bool free)> answered);
  void requestSaveAvatar();
  void requestSaveRankScore(int board, int64_t score, RankScore kept);
  void requestSendLog(const std::string& body, const std::string& type);
  void requestSaleLog(float amount);

  // --- login
  void userDataSetup(const Json& reply);
  // A guest, whom the server knows by her phone, wants to go on as the account of that id. She stays who she
  // is until the server has said whose progress goes on, her own or the one that the account has.
  void noteNewId(const std::string& id);
  bool wantsNewId() const;
  // Asks the server; at the next start again, when the game ends before the answer or the server is `closed`.
  Request requestNewId(std::function<void(bool changed)> settled, std::function<void(int code)> closed);

  // --- tables that were downloaded, and copies of records in the local store
  void saveDownJson(const Json& value, GAMEDATA key);
  // All eight, out of the reply to a login or to the making of a player.
  void saveDownTables(const Json& reply);
  // Missing when nothing usable is stored; `report` stops the game's saves then.
  Json loadDownJson(GAMEDATA key, bool report);
  bool isEnableDownJson(GAMEDATA key);

 private:
  friend Service<DataManager>;
  DataManager() { GameData::InitGameData(); }

  void save(const std::string& type, Fields fields, Request rule = {}, Header header = {});
  void advancePlayTime();
  void tellPendingExit();
  struct GuildParts {
    bool head = false, members = false, recruits = false;
  };
  void saveGuild(GuildParts parts);
  // `only` one record of that name; empty: all.
  void saveCollection(TrePetSaveKind kind, const std::string& only);
  void saveBuildings(const std::string& only);
  void readGifts(const Json& gifts);
  void closeChests();
  void noteDay(int64_t day);

  void pushHearts();
  void pushAutoFishing();
  void pushBowl();
  void pushArrival(int millis);
  void grant(const Goods& goods);

  bool ResetDaysInFlight = false;
  int PendingSaleAmount = 0;
};

inline DataManager* data() { return DataManager::getInstance(); }

}  // namespace game
