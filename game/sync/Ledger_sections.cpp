/*
 * Describes each section of the player's record by a name, a device copy, a writer and a sender,
 * so that the ledger can treat them alike. Writers put the current values into JSON; senders take
 * the names still owed and start the requests that carry them. A second table leads back from a
 * request's type to the section it saves. The remaining functions judge single names and compare
 * two states of the day.
 */
#include "game/sync/Ledger_sections.h"

#include <algorithm>

#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

bool in(std::initializer_list<std::string_view> names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// --- the player's own values: each part has a request, which carries what its function writes

struct Part {
  // Also run by sendPlayer() just to learn which names the part covers, so it must write the same
  // names as the request sends.
  void (*write)(JsonWriter& json);
  void (*send)();
};
constexpr Part kPlayerParts[] = {
    {[](JsonWriter& json) { player()->writeValues(json); }, [] { data()->requestSaveUserData(); }},
    {[](JsonWriter& json) { player()->writeEquip(json); }, [] { data()->requestSaveEquipData({}, true); }},
    {[](JsonWriter& json) { player()->writeTrip(json); }, [] { data()->requestSaveTileData(); }},
    {[](JsonWriter& json) { player()->dataShopInfo.write(json.key("shopinfo")); },
     [] { data()->requestSaveShopData(); }}};

// Writes each part on trial and sends it when at least one owed name turns up in it. Several owed
// names of one part cost one request, and a name that no part writes sends nothing.
void sendPlayer(const Names& owed) {
  for (const Part& part : kPlayerParts) {
    JsonWriter json;
    json.beginObject();
    part.write(json);
    const Json written = Json::parse(json.endObject().take());
    if (std::ranges::any_of(owed, [&](const std::string& name) { return written.has(name); })) part.send();
  }
}

// --- collections

template <TrePetSaveKind kind>
void writeCollection(JsonWriter& json) {
  for (const ObjTrePet& record : player()->dataTrePet.list(kind)) record.write(json);
}

// The names don't matter here: one request covers the kind. The kind is a template argument so
// that each instance is a plain function and fits the pointers in kKinds.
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

// The walk has its own request, and the buildings are sent only if something besides it is owed.
// With {"Tiled"} alone, 1 > 1 fails and just the walk goes; with one building more, 2 > 1 sends
// both.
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
    {"player", DB_PLAYER, [](JsonWriter& json) { player()->writeUserData(json); }, sendPlayer},
    {"achievement", DB_ACHIEVEMENT, [](JsonWriter& json) { achievements()->write(json); },
     [](const Names&) { achievements()->requestSaveAchieveDataSync(); }},
    {"pet", DB_PET, writeCollection<kSavePets>, sendCollection<kSavePets>},
    {"treasure", DB_TREASURE, writeCollection<kSaveTreasures>, sendCollection<kSaveTreasures>},
    {"medal", DB_MEDAL, writeCollection<kSaveMedals>, sendCollection<kSaveMedals>},
    {"build", DB_BUILDING, writeCastle, sendCastle},
    {"guild", DB_GUILD, writeGuild, [](const Names&) { data()->requestSaveGuildDataAll(); }},
    {"bowl", DB_BOWL, [](JsonWriter& json) { player()->writeBowls(json, 0); },
     [](const Names&) { data()->requestSaveBowlData(0, true); }},
    {"worldboss", DB_WORLDBOSS, [](JsonWriter& json) { player()->writeWorldBoss(json); },
     [](const Names&) { data()->requestSaveWorldBoss(); }},
    {"dailyreward", DB_DAILYREWARD, [](JsonWriter& json) { player()->writeDailyReward(json); },
     [](const Names&) { data()->requestSaveGameTimeData(); }}};
// Catches a missing or surplus row, but not two rows in the wrong order; kindOf() finds them by
// position alone.
static_assert(std::size(kKinds) == Ledger::kSections);

struct SavingRequest {
  std::string_view type;
  Ledger::Section section;
};
// Several requests can save the same section, as five do for the player. A new saving request
// needs a row here, or its names are not recorded in the ledger.
constexpr SavingRequest kSavingRequests[] = {
    {"SAVE_USER_DATA", Ledger::Player},    {"SAVE_EQUIP_DATA", Ledger::Player},
    {"SAVE_TILE_DATA", Ledger::Player},    {"SAVE_SHOP_DATA", Ledger::Player},
    {"SAVE_NICK_GENDER", Ledger::Player},  {"SAVE_ACHIEVE_DATA", Ledger::Achievements},
    {"SAVE_PET_DATA", Ledger::Pets},       {"SAVE_TREASURE_DATA", Ledger::Treasures},
    {"SAVE_MEDAL_DATA", Ledger::Medals},   {"SAVE_BUILD_DATA", Ledger::Castle},
    {"SAVE_GUILD_DATA", Ledger::Guild},    {"SAVE_BOWL_DATA", Ledger::Bowls},
    {"SAVE_WORLDBOSS", Ledger::WorldBoss}, {"SAVE_DAILYREWARD", Ledger::Day}};

}  // namespace

// The section must be a real one: kSections lies one past the last row.
const SectionKind& kindOf(Ledger::Section section) { return kKinds[section]; }

int64_t lastSaved(const Json& reply) {
  int64_t latest = 0;
  for (const SectionKind& kind : kKinds) latest = std::max(latest, reply[kind.name].count("times"));
  return latest;
}

Ledger::Section sectionSavedBy(std::string_view request) {
  for (const SavingRequest& each : kSavingRequests)
    if (each.type == request) return each.section;
  return Ledger::kSections;
}

bool isPlayTime(std::string_view name) { return in({"DPlayTime", "DLastTime", "BGold", "BMove"}, name); }

// The "D" times may change either way, while BGold and BMove may only fall. BGold from 600 to 540
// gives -60 and passes; from 540 to 1140 gives 600 and fails. Names found only in the earlier look
// aren't compared.
bool isOnlyLater(std::string_view before, std::string_view now) {
  const Json old = Json::parse(before), young = Json::parse(now);
  bool only = true;
  young.each([&](std::string_view name, const Json& value) {
    const int64_t more = value.asCount() - old.count(name);
    only &= value.dump() == old[name].dump() || (isPlayTime(name) && (more < 0 || name.starts_with("D")));
  });
  return only;
}

// joinMessages() never adds these names to a message, and refuse() never marks them.
bool isNeverOwed(std::string_view name) {
  return in({"nick_name", "gender"}, name) || UserData::isCharge(name);
}

}  // namespace game
