/*
 * Holds levels and pieces of pets, treasures and medals, with the prices and effects of their
 * levels. The private setData fills one list from its saved section and its own downloaded table;
 * write saves only Lv and Cnt. Raising a level with pieces goes through addCountTreasurePet,
 * isEnableLevelUp and setLevelup, while medals also have their own steps up and down.
 */
#include "game/data/DataTrePet.h"

#include "engine/Random.h"
#include "game/core/GameData.h"

namespace game {

namespace {

// The entry of a step, the last one beyond the end.
int entryAt(const std::vector<int>& list, int step) {
  if (list.empty()) return kUnreachable;
  // Lv itself is the step: with {5, 10}, level 0 needs 5 and level 1 needs 10, as does any level
  // above.
  return list[std::clamp(step, 0, static_cast<int>(list.size()) - 1)];
}

}  // namespace

int ObjTrePet::getNowNeedCountMax() const { return entryAt(NCnt, Lv); }
int ObjTrePet::getNowNeedMoneyMax() const { return entryAt(NMoney, Lv); }

void ObjTrePet::setLevelup() {
  // Pieces go first, as the need depends on Lv: with {5, 10}, level 0 and 7 pieces, 2 are left at
  // level 1.
  Cnt = addInt(Cnt, -int64_t{getNowNeedCountMax()});
  Lv = addInt(Lv, 1);
}

std::string ObjTrePet::optionOf(int level) const {
  if (Op.empty()) return "";
  // The prices say where the levels end.
  int steps = static_cast<int>(std::min(NMoney.size(), Op.size()));
  if (Lv < 1) return Op.front();
  // The callers pass Lv or Lv + 1, so testing Lv keeps level - 1 inside Op. With three effects and
  // three prices, level 2 shows the second now and the third next.
  return Lv < steps ? Op[level - 1] : Op.back();
}

std::string ObjTrePet::getNowOption() const { return optionOf(Lv); }
std::string ObjTrePet::getNextOption() const { return optionOf(addInt(Lv, 1)); }

std::string ObjTrePet::getPetFileName() const { return "Ani_Pet_" + name + (isLevelMax() ? "_Awake" : ""); }
std::string ObjTrePet::getPetSkillName() const { return "Skill_" + name + (isLevelMax() ? "_Awake" : ""); }

void ObjTrePet::addCountTreasurePet(int count) {
  if (!isLevelMax()) Cnt = addInt(Cnt, count);
}

void ObjTrePet::medalLevelup() {
  if (Lv >= 1 && Lv < kTopMedal) ++Lv;
}

void ObjTrePet::medalLeveldown() {
  if (Lv >= 1 && Lv < kTopMedal) Lv -= 1 + Random::range(0, 1);
  // Level 1 would otherwise fall to 0, which means not owned.
  Lv = std::max(Lv, 1);
}

void ObjTrePet::getFirstMedal() {
  if (Lv == 0) Lv = 1;
}

void ObjTrePet::read(const Json& mine, const Json& table) {
  Lv = readInt(mine["Lv"]);
  Cnt = readInt(mine["Cnt"]);
  NCnt = readInts(table["NCnt"]);
  NMoney = readInts(table["NMoney"]);
  Op = readTexts(table["Op"]);
}

void ObjTrePet::write(JsonWriter& json) const {
  json.key(name).beginObject().add("Lv", Lv).add("Cnt", Cnt).endObject();
}

const std::vector<std::string>& DataTrePet::names(TrePetSaveKind kind) {
  static const std::vector<std::string> lists[] = {
      {"LoveDragon", "Slime", "Tovel", "Monkey"},
      recordNames({{"Legend_", 1, 8}, {"Hero_", 1, 10}, {"Rare_", 1, 15}, {"Normal_", 1, 20}}),
      {"Adult", "Strongman", "Fighter", "Heir", "Kraken"}};
  return lists[kind];
}

std::vector<std::string> DataTrePet::treasuresOf(std::string_view grade) {
  std::vector<std::string> treasures;
  for (const std::string& name : names(kSaveTreasures))
    if (name.starts_with(grade)) treasures.push_back(name);
  // Gives Legend_7, Legend_1, Legend_2 and so on; the rest keep their order.
  std::stable_partition(treasures.begin(), treasures.end(),
                        [](const std::string& name) { return name == kHeirloom; });
  return treasures;
}

std::vector<ObjTrePet>& DataTrePet::list(TrePetSaveKind kind) {
  return kind == kSavePets ? pets : kind == kSaveTreasures ? treasures : medals;
}

void DataTrePet::setData(TrePetSaveKind kind, const Json& section) {
  // In the order of TrePetSaveKind, like the lists in names().
  constexpr GAMEDATA kTables[] = {DB_DOWN_PET, DB_DOWN_TREASURE, DB_DOWN_MEDAL};
  Json table = Json::parse(GameData::LoadGameData(kTables[kind]));
  list(kind) = readRecords<ObjTrePet>(names(kind), [&](ObjTrePet& record) {
    record.read(section[record.name], table[record.name]);
    return true;
  });
}

}  // namespace game
