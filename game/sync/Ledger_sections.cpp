#include "game/sync/Ledger_sections.h"

#include <algorithm>

#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

bool in(std::initializer_list<std::string_view> names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// --- the player's own values travel in four requests

Names playerNames() {
  return {"level",   "gold",      "dia",         "tovel",     "dark",     "gmedal",    "spend",
          "mileage", "heart",     "heart_timer", "af_count",  "af_timer", "ad_count",  "ad_timer",
          "map",     "lastedmap", "mapinfo",     "shopinfo",  "time",     "totaltime", "speed",
          "move",    "pathx",     "pathy",       "hair",      "costume",  "pole",      "vehicle",
          "ship",    "bait",      "wing",        "itemcount", "vip"};
}

void sendPlayer(const Names& owed) {
  bool values = false, equipment = false, trip = false, shop = false;
  for (const std::string& name : owed) {
    if (in({"hair", "costume", "pole", "vehicle", "ship", "bait", "wing"}, name))
      equipment = true;
    else if (name == "shopinfo")
      shop = true;
    else if (in({"map", "lastedmap", "mapinfo", "time", "totaltime", "speed", "move", "pathx", "pathy"},
                name))
      trip = true;
    else
      values = true;
  }
  if (values) data()->requestSaveUserData();
  if (equipment) data()->requestSaveEquipData({}, true);
  if (trip) data()->requestSaveTileData();
  if (shop) data()->requestSaveShopData();
}

// Copies of earlier versions lack the first fish of each kind.
Names achievementNames() {
  Names names;
  for (AchieveKind page : {kPageAchieve, kPageFish, kPageQuest, kPageStory})
    for (const std::string& name : DataAchieve::names(page))
      if (!name.ends_with("_0")) names.push_back(name);
  return names;
}

// --- collections

template <TrePetSaveKind kind>
void writeCollection(JsonWriter& json) {
  for (const ObjTrePet& record : player()->dataTrePet.list(kind)) record.write(json);
}

template <TrePetSaveKind kind>
void sendCollection(const Names&) {
  data()->requestSavePetTreasureAllData(kind);
}

// --- the castle: the buildings, and the walk between them

constexpr const char* kWalk = "Tiled";

void writeCastle(JsonWriter& json) {
  for (const ObjBuild& building : player()->dataBuild.buildings) building.write(json);
  player()->dataBuild.writeTiled(json);
}

Names castleNames() {
  Names names = DataBuild::names();
  names.push_back(kWalk);
  return names;
}

void sendCastle(const Names& owed) {
  const bool walk = std::find(owed.begin(), owed.end(), kWalk) != owed.end();
  if (walk) data()->requestSaveCastleTileData();
  if (owed.size() > (walk ? 1 : 0)) data()->requestBuildData();
}

void writeGuild(JsonWriter& json) {
  player()->dataGuild.writeHead(json);
  player()->dataGuild.writeMembers(json);
  player()->dataGuild.writeRecruits(json);
}

// In the order of Ledger::Section.
constexpr SectionKind kKinds[] = {
    {"player", DB_PLAYER, [](JsonWriter& json) { player()->writeUserData(json); }, playerNames, sendPlayer},
    {"achievement", DB_ACHIEVEMENT, [](JsonWriter& json) { achievements()->write(json); }, achievementNames,
     [](const Names&) { achievements()->requestSaveAchieveDataSync(); }},
    {"pet", DB_PET, writeCollection<kSavePets>, [] { return DataTrePet::names(kSavePets); },
     sendCollection<kSavePets>},
    {"treasure", DB_TREASURE, writeCollection<kSaveTreasures>,
     [] { return DataTrePet::names(kSaveTreasures); }, sendCollection<kSaveTreasures>},
    {"medal", DB_MEDAL, writeCollection<kSaveMedals>, [] { return DataTrePet::names(kSaveMedals); },
     sendCollection<kSaveMedals>},
    {"build", DB_BUILDING, writeCastle, castleNames, sendCastle},
    {"guild", DB_GUILD, writeGuild,
     [] { return Names{"make", "name", "emblem", "level", "score", "skill", "members", "recruits"}; },
     [](const Names&) { data()->requestSaveGuildDataAll(); }},
    {"bowl", DB_BOWL, [](JsonWriter& json) { player()->writeBowls(json, 0); },
     [] {
       return Names{"bowl1", "bowl2", "bowl3", "bowl4"};
     },
     [](const Names&) { data()->requestSaveBowlData(0, true); }},
    {"worldboss", DB_WORLDBOSS, [](JsonWriter& json) { player()->writeWorldBoss(json); },
     [] {
       return Names{"level", "hp"};
     },
     [](const Names&) { data()->requestSaveWorldBoss(); }},
    {"dailyreward", DB_DAILYREWARD, [](JsonWriter& json) { player()->writeDailyReward(json); },
     [] { return Names{"MCount", "MDate", "DCount", "DLastTime", "DPlayTime", "BGold", "BMove"}; },
     [](const Names&) { data()->requestSaveGameTimeData(); }}};
static_assert(std::size(kKinds) == Ledger::kSections);

struct SavingRequest {
  std::string_view type;
  Ledger::Section section;
};
constexpr SavingRequest kSavingRequests[] = {
    {"SAVE_USER_DATA", Ledger::Player},    {"SAVE_EQUIP_DATA", Ledger::Player},
    {"SAVE_TILE_DATA", Ledger::Player},    {"SAVE_SHOP_DATA", Ledger::Player},
    {"SAVE_NICK_GENDER", Ledger::Player},  {"SAVE_ACHIEVE_DATA", Ledger::Achievements},
    {"SAVE_PET_DATA", Ledger::Pets},       {"SAVE_TREASURE_DATA", Ledger::Treasures},
    {"SAVE_MEDAL_DATA", Ledger::Medals},   {"SAVE_BUILD_DATA", Ledger::Castle},
    {"SAVE_GUILD_DATA", Ledger::Guild},    {"SAVE_BOWL_DATA", Ledger::Bowls},
    {"SAVE_WORLDBOSS", Ledger::WorldBoss}, {"SAVE_DAILYREWARD", Ledger::Day}};

}  // namespace

const SectionKind& kindOf(Ledger::Section section) { return kKinds[section]; }

Ledger::Section sectionSavedBy(std::string_view request) {
  for (const SavingRequest& each : kSavingRequests)
    if (each.type == request) return each.section;
  return Ledger::kSections;
}

bool isPlayTime(std::string_view name) { return in({"DPlayTime", "DLastTime", "BGold", "BMove"}, name); }

bool isOnlyLater(std::string_view before, std::string_view now) {
  const Json old = Json::parse(before), young = Json::parse(now);
  bool only = true;
  young.each([&](std::string_view name, const Json& value) {
    const int64_t more = value.asCount() - old.count(name);
    only &= value.dump() == old[name].dump() || (isPlayTime(name) && (more < 0 || name.starts_with("D")));
  });
  return only;
}

bool isNeverOwed(std::string_view name) { return in({"nick_name", "gender", "af_count", "af_timer"}, name); }

}  // namespace game
