#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/data/Records.h"

namespace game {

// As saved: pets 0, treasures 1, medals 2.
enum TrePetSaveKind { kSavePets, kSaveTreasures, kSaveMedals };

// A pet, a treasure or a medal: a level that pieces and money raise.
class ObjTrePet {
 public:
  // The last level of a pet, and of a medal.
  static constexpr int kAwakened = 7, kTopMedal = 21;

  std::string name;
  std::vector<int> NCnt, NMoney;  // pieces and price of each step
  std::vector<std::string> Op;    // effects of each level
  int Cnt = 0;
  int Lv = 0;  // 0: not owned

  int getLevel() const { return Lv; }
  void setLevel(int level) { Lv = level; }
  int getCount() const { return Cnt; }
  void setCount(int count) { Cnt = count; }
  bool isLevelMax() const { return Lv >= static_cast<int>(NCnt.size()); }
  bool isEnableLevelUp() const { return !isLevelMax() && Cnt >= getNowNeedCountMax(); }
  int getNowNeedCountMax() const;  // kUnreachable without a table entry, like the price
  // Tests neither pieces nor price.
  void setLevelup();
  int getNowNeedMoneyMax() const;
  std::string getNowOption() const;
  std::string getNextOption() const;
  std::string getPetFileName() const;
  std::string getPetSkillName() const;
  void addCountTreasurePet(int count);
  void medalLevelup();
  void medalLeveldown();
  void getFirstMedal();

  void read(const Json& mine, const Json& table);
  void write(JsonWriter& json) const;

 private:
  std::string optionOf(int level) const;
};

constexpr const char* kHeirloom = "Legend_7";
constexpr int kStrongmanMap = 3;  // whoever clears it earns the medal

class DataTrePet {
 public:
  std::vector<ObjTrePet> pets, treasures, medals;

  void setPetData(const Json& section) { setData(kSavePets, section); }
  void setTreasureData(const Json& section) { setData(kSaveTreasures, section); }
  void setMedalData(const Json& section) { setData(kSaveMedals, section); }
  ObjTrePet* getPetPage(std::string_view name) { return findRecord(pets, name); }
  ObjTrePet* getTreasurePage(std::string_view name) { return findRecord(treasures, name); }
  ObjTrePet* getMedalPage(std::string_view name) { return findRecord(medals, name); }
  std::vector<ObjTrePet>& list(TrePetSaveKind kind);

  static const std::vector<std::string>& names(TrePetSaveKind kind);
  // "Legend", "Hero", "Rare" or "Normal", as players see them: the heirloom, which the story tells of, is
  // first.
  static std::vector<std::string> treasuresOf(std::string_view grade);
  // Their names end in the numbers from 1 to this.
  static int treasureCount(std::string_view grade) { return static_cast<int>(treasuresOf(grade).size()); }

 private:
  void setData(TrePetSaveKind kind, const Json& section);
};

}  // namespace game
