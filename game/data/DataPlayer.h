#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "game/data/DataEquip.h"
#include "game/data/TravelRecord.h"

namespace game {

enum ItemSlot { kItemNet, kItemSweep, kItemChat, kItemSpirit, kItemShip, kItemSlots };

// The player's base record. Fields are named as they travel.
class DataPlayer {
 public:
  static constexpr int kTopLevel = 200;

  std::string nick_name;
  int gender = 0;  // 1 dog, otherwise cat
  int64_t level = 1;
  int64_t gold = 0, dia = 0, tovel = 0, dark = 0, gmedal = 0;
  int64_t spend = 0;  // above 0: VIP
  int64_t mileage = 0;
  int64_t heart = 0, heart_timer = 0;  // the server second from which the next one counts
  int64_t af_count = 0, af_timer = 0;  // charges for fishing by itself
  int64_t ad_count = 0, ad_timer = 0;
  int map = 0;
  TravelRecord trip;
  std::array<std::vector<int>, kEquipKinds> equip;  // EquipState by slot
  std::vector<std::string> given;                   // the latest letters and purchases, by name
  std::vector<int> itemcount;                       // by ItemSlot
  int vip = 0;                                      // the server's own; goes back as it came
};

class DataWorldBoss {
 public:
  int level = 0;
  int64_t hp = 0;  // 0 or less: full
  int index = 1;
  int64_t paid = 0;  // the last day whose place in the group was rewarded
};

// The seconds to be played on a day for each of its gifts.
constexpr int kPlayGiftSeconds[] = {300, 900, 2400, 3600};

// Attendance, play time and boosts.
class DailyRewardRecord {
 public:
  int64_t MDate = 0;      // server second of the last monthly reward
  int MCount = 0;         // monthly rewards taken
  int DCount = 0;         // play-time rewards taken today
  int64_t DLastTime = 0;  // server second up to which play time is counted
  int DPlayTime = 0;      // seconds played today
  int BGold = 0;          // seconds of boost left at that time
  int BMove = 0;

  // The next one has been earned.
  bool hasPlayGift() const;
  // Seconds left of one of the boosts, at that server second.
  int left(int boost, int64_t now) const;
};

constexpr int kBowls = 4, kBowlLevels = 10;
constexpr int kBowlFishInterval = 300;  // seconds in which a fish earns once

class StructBowl {
 public:
  std::vector<std::string> fish;
  std::vector<int64_t> time;  // by fish: the server second from which its next period counts
  int64_t savegold = 0;       // not yet collected
  int level = 0;              // 1 to kBowlLevels; 0 closed
};

}  // namespace game
