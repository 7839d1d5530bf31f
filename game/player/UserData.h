#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/GameData.h"
#include "game/core/Service.h"
#include "game/data/DataEquip.h"
#include "game/data/DataMap.h"
#include "game/data/DataPlayer.h"
#include "game/data/DataTrePet.h"
#include "game/player/DataBuild.h"
#include "game/player/DataGuild.h"
#include "game/player/DataShopInfo.h"

namespace game {

// The player's state, filled at each login. Who changes it has it saved by the data manager.
class UserData : public Service<UserData> {
 public:
  std::vector<StructBowl> bowls;                 // bowl1 first
  std::optional<DailyRewardRecord> dailyRecord;  // none before the first login
  DataWorldBoss dataWorldBoss;
  DataPlayer dataPlayer;
  DataTrePet dataTrePet;
  DataEquip dataEquip;
  DataMap dataMap;
  DataShopInfo dataShopInfo;
  DataBuild dataBuild;
  DataGuild dataGuild;

  // --- login: each replaces what it fills
  void setUserData(const Json& player, bool fromLocal);
  // The charges for auto-fishing stay on the device: the server never hears of these numbers.
  void setCharges(const Json& copy);
  static bool isCharge(std::string_view name);
  void setBowlData(const Json& section);
  void setWorldBoss(const Json& section);
  void setDailyReward(const Json& section);
  void setPetData(const Json& section) { dataTrePet.setPetData(section); }
  void setTreasureData(const Json& section) { dataTrePet.setTreasureData(section); }
  void setMedalData(const Json& section) { dataTrePet.setMedalData(section); }
  void setEquipData(const Json& table) { dataEquip.setData(table); }
  void setBuildData(const Json& section) { dataBuild.setData(section); }
  void setGuildData(const Json& section) { dataGuild.setData(section); }
  // The same, written: what the device keeps and the server is sent.
  void writeUserData(JsonWriter& json) const;
  // Its parts, each of which has a request.
  void writeValues(JsonWriter& json) const;
  void writeTrip(JsonWriter& json) const;
  void writeEquip(JsonWriter& json, std::string_view only = {}) const;  // "hair"; empty: all
  void writeBowls(JsonWriter& json, int only) const;                    // 0: all
  void writeWorldBoss(JsonWriter& json) const;
  void writeDailyReward(JsonWriter& json) const;
  // Her gender and what she wears, for others to see: the member "avatar".
  void writeLook(JsonWriter& json) const;

  // Letters and purchases stand in the record that they went into. Where another one goes on, because she has
  // played on another phone, they have not been given yet.
  void noteGiven(const std::string& name);
  bool wasGiven(const std::string& name) const;

  // --- values of the player
  const std::string& getNickName() const { return dataPlayer.nick_name; }
  void setNickName(std::string_view name) { dataPlayer.nick_name = name; }
  int getGender() const { return dataPlayer.gender; }
  void setGender(int gender) { dataPlayer.gender = gender; }
  bool isDog() const { return dataPlayer.gender == 1; }
  int getLevel() const;  // at most DataPlayer::kTopLevel
  void setLevel(int64_t level) { dataPlayer.level = level; }
  int64_t getGold() const { return dataPlayer.gold; }
  void setGold(int64_t gold) { dataPlayer.gold = gold; }
  int64_t getDia() const { return dataPlayer.dia; }
  void setDia(int64_t dia) { dataPlayer.dia = dia; }
  int64_t getTStone() const { return dataPlayer.tovel; }
  void setTStone(int64_t stones) { dataPlayer.tovel = stones; }
  int64_t getDStone() const { return dataPlayer.dark; }
  void setDStone(int64_t stones) { dataPlayer.dark = stones; }
  int64_t getGMedal() const { return dataPlayer.gmedal; }
  int64_t getSpend() const { return dataPlayer.spend; }
  int64_t getMileage() const { return dataPlayer.mileage; }
  int64_t getHeart() const { return dataPlayer.heart; }
  void setHeart(int64_t hearts) { dataPlayer.heart = hearts; }
  int64_t getHeartTimer() const { return dataPlayer.heart_timer; }
  void setHeartTimer(int64_t second) { dataPlayer.heart_timer = second; }
  int64_t getAutoFishCount() const { return dataPlayer.af_count; }
  void setAutoFishCount(int64_t count) { dataPlayer.af_count = count; }
  int64_t getAutoFishTimer() const { return dataPlayer.af_timer; }
  void setAutoFishTimer(int64_t second) { dataPlayer.af_timer = second; }
  int64_t getADCount() const { return dataPlayer.ad_count; }
  void setADCount(int64_t count) { dataPlayer.ad_count = count; }
  int64_t getADTimer() const { return dataPlayer.ad_timer; }
  void setADTimer(int64_t second) { dataPlayer.ad_timer = second; }
  int getMap() const { return dataPlayer.map; }
  void setMap(int map) { dataPlayer.map = map; }
  // The progress on a map, -1 for the current one; null when there is no such map.
  ObjMapData* getMapPage(int map = -1) { return dataMap.getMapPage(map == -1 ? dataPlayer.map : map); }

  // --- the trip on the sea map
  int64_t getTileTime() const { return dataPlayer.trip.time; }
  void setTileTime(int64_t millis) { dataPlayer.trip.time = millis; }
  bool getTileIsMove() const { return dataPlayer.trip.move; }
  void setTileIsMove(bool moving) { dataPlayer.trip.move = moving; }
  int64_t getTileTotalTime() const { return dataPlayer.trip.totaltime; }

  // --- what follows from them
  std::vector<int>& equip(EquipKind kind) { return dataPlayer.equip[kind]; }
  // One item of each kind is worn.
  int wornSlot(EquipKind kind) const;
  void wear(EquipKind kind, int slot);
  // Whether the item, which is no ship, still waits for a level or a cleared land.
  bool isLocked(EquipKind kind, const ObjEquip& item);
  int getNowEquipHead() const { return wornSlot(kEquipHair); }
  int getNowEquipBody() const { return wornSlot(kEquipCostume); }
  int getNowEquipWing() const { return wornSlot(kEquipWing); }
  int getNowEquipPole() const { return wornSlot(kEquipPole); }
  int getNowEquipVehicle() const { return wornSlot(kEquipVehicle); }
  int getLastedMapNumber() const;  // the highest map with progress
  float getGoldIncreaseMap() const;
  std::string getMapName();
  int HEART_MAX();
  int HEART_DURATION();  // seconds a heart, at least 60
  bool isVip() const { return dataPlayer.spend > 0; }
  bool isGuild() const { return dataGuild.made; }
  void set30Gold(int days);
  int get30Gold() const;
  void set30Dia(int days);
  int get30Dia() const;
  std::string getMapJson() const { return GameData::LoadGameData(DB_DOWN_MAP); }
  // Time away from the game is no play time.
  void resetGameTime();

  // --- aquarium; bowls are numbered from 1, positions from 0
  int getEnableBowlSize() const;
  int countFishAllBowl(std::string_view fish) const;
  void addFishInBowl(std::string_view fish, int position);
  int getMaxGoldInBowl(int bowl, int level) const;
  int getMaxSizeInBowl(int bowl, int level) const;
  int getFishProduct(std::string_view fish, int bookLevel) const;  // gold in kBowlFishInterval
  float getFishProductMin(std::string_view fish, int bookLevel) const;

  // --- world boss; level 0 is the current one
  void setWBLevel(int level) { dataWorldBoss.level = level; }
  void setWBIndex(int index) { dataWorldBoss.index = index; }
  void setWBHp(int64_t hp) { dataWorldBoss.hp = hp; }  // -1: full
  int getWBLevel() const { return dataWorldBoss.level; }
  int getWBIndex() const { return dataWorldBoss.index; }
  int64_t getWBHp() const;
  int64_t getWBMaxHp(int level = 0) const;
  float getWBAtk(int level = 0) const;
  int getWBClearReward(std::string_view kind, int level = 0) const;  // "dstone", "gold", "dia"

  // --- boosts ("gold", "move") and items ("net", "Net", "sweep", ...). The data manager has functions of the
  // same names: they save items, too, and leave it to the caller to save boosts.
  void addBuff(std::string_view kind, int hours);
  // Seconds left now of one of the boosts.
  int getBuff(int DailyRewardRecord::*boost) const;
  void addItem(std::string_view item, int amount);
  int getItem(std::string_view item) const;

 private:
  int bought(std::string_view product);
  int64_t bossLevel(int level) const;
};

inline UserData* player() { return UserData::getInstance(); }

}  // namespace game
