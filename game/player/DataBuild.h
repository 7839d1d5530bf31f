#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"
#include "game/data/TravelRecord.h"

namespace game {

enum BuildCopyState { kCopyNone, kCopyInStock, kCopyInstalled };

// Whether an option such as "gph:500" gives currency, once a period.
bool isProduction(std::string_view option);

// One kind of castle building and the player's copies of it.
class ObjBuild {
 public:
  struct Copy {
    int state = kCopyNone;
    Tile tile;
    int64_t time = 0;  // server second at which the current period of production began
  };

  std::string name;
  int level = 0;  // of all copies; 0 until the first is bought
  int picture = 0;
  int size = 1;      // it covers size x size tiles
  float period = 0;  // hours; 0 produces nothing
  int height = 0;    // points of the picture
  std::string limit = "none";
  std::vector<std::string> costs;    // by level, from 1
  std::vector<std::string> options;  // likewise
  std::vector<Copy> copies;

  std::string getBuildFile() const;
  int getLevel() const { return level; }
  void setLevel(int value) { level = value; }
  int getMaxBuild() const { return static_cast<int>(copies.size()); }
  bool enableLevelUp() const { return !isLevelMax(); }
  bool isLevelMax() const { return level >= static_cast<int>(costs.size()); }
  void levelUp();

  bool checkIsBuild() const { return count(kCopyInstalled) > 0; }
  bool enableBuy() const { return count(kCopyNone) > 0; }
  // The first copy that can be placed, and the first that can be bought; -1: none.
  int getEnableIndex() const { return firstOf(kCopyInStock); }
  int getBuyIndex() const { return firstOf(kCopyNone); }
  int getTotalBuyCount() const { return count(kCopyInStock) + count(kCopyInstalled); }
  int getNotInstallCount() const { return count(kCopyInStock); }

  // False, and nothing changes, when the copy isn't there or not in the right state.
  bool processBuy(int index);
  bool processSelect(int index, Tile tile);
  bool processCancel(int index);

  // True while the kind may not be bought yet.
  bool isLimit() const;
  std::string getLimitText() const;

  // Prices of a level: 0 and 1 buy the kind, -1 is the next level.
  std::string getMoneyType(int level) const;  // "none" without a price
  std::string getMoneyAmount(int level, bool comma) const;
  int getMoneyAmountInt(int level) const;
  // -1 is the current level.
  std::string getOption(int level) const;
  bool checkProduction() const;

  void read(const Json& mine, const Json& table);
  void write(JsonWriter& json) const;

 private:
  int count(BuildCopyState state) const;
  int firstOf(BuildCopyState state) const;
  Copy* copyIn(BuildCopyState state, int index);
  std::string cost(int level) const;
};

// The castle: its buildings, the avatar's walk and the opened areas.
class DataBuild {
 public:
  std::vector<ObjBuild> buildings;
  TravelRecord trip;
  int cloud = 0;  // bit k - 1: area k is open

  void setData(const Json& section);
  void setTiledParser(const Json& section);
  ObjBuild* getBuildPage(std::string_view name) { return findRecord(buildings, name); }
  void resetData() { buildings.clear(); }
  // The member "Tiled".
  void writeTiled(JsonWriter& json) const;

  static const std::vector<std::string>& names();
};

}  // namespace game
