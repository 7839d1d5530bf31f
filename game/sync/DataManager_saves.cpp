// What the player has, on its way to the server. A part that got no answer is sent again as the whole.
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/Parcels.h"

namespace game {

namespace {

// Parts of the player's own record.
constexpr Header kRecord{.setplayer = true, .playTime = false};

}  // namespace

// The list of parcels is shared by the two lambdas: the writer copies it as the body is written,
// and the answer closes exactly that copy. A parcel given while the request is on its way isn't in
// it, so this answer doesn't close it.
void DataManager::requestSaveUserData() {
  auto given = std::make_shared<std::vector<std::string>>();
  auto fields = [given](JsonWriter& body) {
    *given = player()->dataPlayer.given;
    player()->writeValues(body);
  };
  save("SAVE_USER_DATA", fields, {.done = [given](const THttpResult&) { closeParcels(*given); }}, kRecord);
}

// The kind is copied into a string of its own, since the view may be gone when the body is
// written. With `all` set the kind is ignored, which is why the repeat can pass an empty one.
void DataManager::requestSaveEquipData(std::string_view kind, bool all) {
  auto fields = [only = std::string(all ? "" : kind)](JsonWriter& body) { player()->writeEquip(body, only); };
  save("SAVE_EQUIP_DATA", fields, {.again = [this] { requestSaveEquipData({}, true); }}, kRecord);
}

void DataManager::requestSaveTileData() {
  auto fields = [](JsonWriter& body) { player()->writeTrip(body); };
  save("SAVE_TILE_DATA", fields, {}, kRecord);
}

void DataManager::requestSaveCastleTileData() {
  save("SAVE_BUILD_DATA", [](JsonWriter& body) { player()->dataBuild.writeTiled(body); });
}

void DataManager::requestSaveWorldBoss() {
  save("SAVE_WORLDBOSS", [](JsonWriter& body) { player()->writeWorldBoss(body); }, {},
       {.place = Header::Last});
}

// True while the Ledger counts a record of that section without an answer; a change that hasn't
// been sent yet doesn't count.
bool DataManager::isSavingWorldBoss() const { return ledger()->isOnTheWay(Ledger::WorldBoss); }

void DataManager::requestSaveBowlData(int bowl, bool all) {
  // With `all` set, 0 goes out in place of the number: requestSaveBowlData(3, false) writes with
  // 3, and its repeat writes with 0, whatever the 1 says.
  save("SAVE_BOWL_DATA", [only = all ? 0 : bowl](JsonWriter& body) { player()->writeBowls(body, only); },
       {.again = [this] { requestSaveBowlData(1, true); }});
}

void DataManager::requestSavePetTreasureData(ObjTrePet* record, TrePetSaveKind kind) {
  if (record) saveCollection(kind, record->name);
}

void DataManager::requestSavePetTreasureAllData(TrePetSaveKind kind) { saveCollection(kind, {}); }

void DataManager::saveCollection(TrePetSaveKind kind, const std::string& only) {
  constexpr const char* kTypes[] = {"SAVE_PET_DATA", "SAVE_TREASURE_DATA", "SAVE_MEDAL_DATA"};
  // The kind is an index into kTypes, so the names there must keep the order of TrePetSaveKind. A
  // kind beyond the medals sends nothing.
  if (kind > kSaveMedals) return;
  auto fields = [kind, only](JsonWriter& body) {
    // The list is gone through when the body is written, so the values are those of that moment,
    // and a name that has left the list adds nothing.
    for (const ObjTrePet& record : player()->dataTrePet.list(kind)) {
      if (only.empty() || record.name == only) record.write(body);
    }
  };
  save(kTypes[kind], fields, {.again = [this, kind] { requestSavePetTreasureAllData(kind); }},
       {.playTime = false});
}

void DataManager::requestSaveShopData() {
  auto fields = [](JsonWriter& body) { player()->dataShopInfo.write(body.key("shopinfo")); };
  save("SAVE_SHOP_DATA", fields, {}, kRecord);
}

void DataManager::requestBuildData() { saveBuildings({}); }
void DataManager::requestBuildEachData(ObjBuild* building) {
  if (building) saveBuildings(building->name);
}

void DataManager::saveBuildings(const std::string& only) {
  auto fields = [only](JsonWriter& body) {
    for (const ObjBuild& building : player()->dataBuild.buildings) {
      if (only.empty() || building.name == only) building.write(body);
    }
  };
  save("SAVE_BUILD_DATA", fields, {.again = [this] { requestBuildData(); }});
}

void DataManager::requestSaveGuildData() { saveGuild({.head = true}); }
void DataManager::requestSaveGuildDataMembers() { saveGuild({.members = true}); }
void DataManager::requestSaveGuildDataRecuits() { saveGuild({.recruits = true}); }
void DataManager::requestSaveGuildDataAll() { saveGuild({.head = true, .members = true, .recruits = true}); }

// The three flags are copied into the lambda, while the guild is looked up as the body is written.
// A save of the members alone, when it has to be repeated, goes out with head, members and
// recruits.
void DataManager::saveGuild(GuildParts parts) {
  auto fields = [=](JsonWriter& body) {
    DataGuild& guild = player()->dataGuild;
    if (parts.head) guild.writeHead(body);
    if (parts.members) guild.writeMembers(body);
    if (parts.recruits) guild.writeRecruits(body);
  };
  save("SAVE_GUILD_DATA", fields, {.again = [this] { requestSaveGuildDataAll(); }});
}

}  // namespace game
