/*
 * Gathers the player's numbers, from purses and maps to buildings and bowls, into one flat list.
 * The constructor registers for each a name, a function that fetches the current value, and what
 * time alone does to it; read() calls these functions in the same order. differences() compares
 * two such readings and names what time can't account for. Many of the functions refer straight
 * into the player's lists, so they hold only as long as the entries there keep their places.
 */
#include "phone/Belongings.h"

#include "engine/Format.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"

namespace phone {

using namespace game;

Belongings::Belongings() {
  UserData* mine = player();
  DataPlayer& base = mine->dataPlayer;
  const std::pair<const char*, int64_t DataPlayer::*> kPurses[] = {
      {"level", &DataPlayer::level}, {"gold", &DataPlayer::gold},      {"dia", &DataPlayer::dia},
      {"tovel", &DataPlayer::tovel}, {"dark", &DataPlayer::dark},      {"gmedal", &DataPlayer::gmedal},
      {"spend", &DataPlayer::spend}, {"mileage", &DataPlayer::mileage}};
  // Member pointers let one function serve all eight purses. amount is copied, since kPurses ends
  // with the constructor; base refers to the player's own data, which doesn't.
  for (const auto& [name, amount] : kPurses) add(name, [&base, amount = amount] { return base.*amount; });
  // The duration is asked for once, here, and kept as the seconds in which one more heart may
  // come.
  add(
      "heart", [&base] { return base.heart; }, mine->HEART_DURATION());
  add(
      "af_count", [&base] { return base.af_count; }, stats()->getNowAutoFishDuration());
  // The names cover kItemSlots whatever the length of the list. A slot beyond its end reads 0, and
  // the length is looked at again in each reading.
  for (size_t slot = 0; slot < kItemSlots; ++slot)
    add(format("item %d", slot),
        [&base, slot]() -> int64_t { return slot < base.itemcount.size() ? base.itemcount[slot] : 0; });
  for (int kind = 0; kind < kEquipKinds; ++kind)
    for (size_t slot = 0; slot < base.equip[kind].size(); ++slot)
      add(format("%s %d", kEquipment[kind].key, slot),
          [&base, kind, slot]() -> int64_t { return base.equip[kind][slot]; });

  for (ObjMapData& map : mine->dataMap.maps) {
    add(map.name + " clear", [&map]() -> int64_t { return map.map_clear; });
    add(map.name + " chests", [&map]() -> int64_t { return map.map_treasure; });
  }
  for (ShopInfo& product : mine->dataShopInfo.products)
    add("bought " + product.name, [&product]() -> int64_t { return product.count; });
  DataAchieve& done = achievements()->dataAchieve;
  for (AchieveKind page : {kPageFish, kPageAchieve, kPageQuest, kPageStory})
    for (ObjAchieve& record : done.page(page)) {
      add(record.name, [&record]() -> int64_t { return record.Count; });
      add(record.name + " reward", [&record]() -> int64_t { return record.Reward; });
    }
  for (TrePetSaveKind kind : {kSavePets, kSaveTreasures, kSaveMedals})
    for (ObjTrePet& one : mine->dataTrePet.list(kind)) {
      add(one.name + " level", [&one]() -> int64_t { return one.Lv; });
      add(one.name + " pieces", [&one]() -> int64_t { return one.Cnt; });
    }
  for (ObjBuild& building : mine->dataBuild.buildings) {
    add(building.name + " level", [&building]() -> int64_t { return building.level; });
    add(building.name + " copies", [&building]() -> int64_t { return building.getTotalBuyCount(); });
  }
  add("land", [mine]() -> int64_t { return mine->dataBuild.cloud; });
  add("guild level", [mine]() -> int64_t { return mine->dataGuild.getGLevel(); });
  add("crew", [mine]() -> int64_t { return mine->dataGuild.getNowCrewNumber(); });
  // Bowls are found by index in each reading, not by a kept reference. Their names count from one:
  // index 0 gives "bowl 1 level".
  for (size_t i = 0; i < mine->bowls.size(); ++i) {
    const std::string bowl = format("bowl %d ", i + 1);
    add(bowl + "level", [mine, i]() -> int64_t { return mine->bowls[i].level; });
    add(bowl + "fish", [mine, i]() -> int64_t { return static_cast<int64_t>(mine->bowls[i].fish.size()); });
    add(bowl + "gold", [mine, i] { return mine->bowls[i].savegold; });
  }
  add("kraken level", [mine]() -> int64_t { return mine->dataWorldBoss.level; });
  add("kraken health", [mine] { return mine->getWBHp(); });
  add(
      "gold boost", [mine]() -> int64_t { return mine->dailyRecord->BGold; }, kRunsOut);
  add(
      "move boost", [mine]() -> int64_t { return mine->dailyRecord->BMove; }, kRunsOut);
}

// Appends to all three lists together, so that an index means the same entry in each of them.
void Belongings::add(std::string name, std::function<int64_t()> value, int time) {
  names_.push_back(std::move(name));
  values_.push_back(std::move(value));
  times_.push_back(time);
}

// The caller provides room for size() numbers.
void Belongings::read(int64_t* into) const {
  for (const auto& value : values_) *into++ = value();
}

Belongings::Values Belongings::read() const {
  Values values(size());
  read(values.data());
  return values;
}

std::vector<std::string> Belongings::differences(const Values& before, const Values& after,
                                                 int64_t seconds) const {
  std::vector<std::string> found;
  for (size_t i = 0; i < size() && i < before.size() && i < after.size(); ++i) {
    const int64_t more = after[i] - before[i];
    // With a time of 600, 1500 seconds allow 1500 / 600 + 1 = 3 more; the added one is for a unit
    // that was already partly waited for at the first reading. A loss is always reported there.
    // What runs out may move by up to `seconds`, so from 300 to 240 passes within 60 seconds and
    // from 300 to 239 doesn't. kStands is tested first, which keeps its 0 out of the division.
    const bool same = times_[i] == kStands    ? more == 0
                      : times_[i] == kRunsOut ? std::abs(more) <= seconds
                                              : more >= 0 && more <= seconds / times_[i] + 1;
    if (!same)
      found.push_back(names_[i] + ": " + std::to_string(before[i]) + ", now " + std::to_string(after[i]));
  }
  return found;
}

}  // namespace phone
