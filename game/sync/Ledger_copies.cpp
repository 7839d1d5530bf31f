// Which of the device's copies count at a login.
#include <algorithm>

#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/data/Records.h"
#include "game/sync/Ledger_sections.h"

namespace game {

namespace {

constexpr std::string_view kFirstGoals =
    "Special_Blowfish Special_Octopus Special_Robot Special_Villain Special_Goldbat Special_Squid "
    "Attend Hair Costume Wing Vehicle Pole Bait Ship Legend Pet7 Dia Gold TStone DStone BowlOpen "
    "BowlGold Level Fish10 MapClear GameCount FishCount BossCount QuestCount AutoFishHour ViewAd "
    "GetBowlFish UseItemCount GameOver TrashCount Lotto DFishTime DRareGet DBossGet DBoxNor DBoxRare "
    "DFish1000 DMoveDirect DAutoFish DNet DChat DEvent DBowlGold DComplete Map2_Boss Map3_Warp "
    "Medal_Adult Medal_Strongman Medal_Fighter Medal_Heir Medal_Kraken WB_Enter WB_Start WB_Fail "
    "WB_Clear Tovel_Start Tovel_Clear";

Names joined(Names some, const Names& more) {
  some.insert(some.end(), more.begin(), more.end());
  return some;
}

// What each copy has had since the first version, in the order of Ledger::Section. One without it is damaged.
// These lists never change: what later versions have added may be missing in a copy, and is then as the
// server has it.
const Names& firstRecords(Ledger::Section section) {
  static const Names kFirst[] = {
      {"level",   "gold",      "dia",         "tovel",     "dark",     "gmedal",    "spend",
       "mileage", "heart",     "heart_timer", "af_count",  "af_timer", "ad_count",  "ad_timer",
       "map",     "lastedmap", "mapinfo",     "shopinfo",  "time",     "totaltime", "speed",
       "move",    "pathx",     "pathy",       "hair",      "costume",  "pole",      "vehicle",
       "ship",    "bait",      "wing",        "itemcount", "vip"},
      joined(recordNames({{"Normal_", 1, 17}, {"Rare_", 1, 9}, {"Boss_", 1, 17}}),
             UtilManager::tokenize(kFirstGoals, " ")),
      {"LoveDragon", "Slime", "Tovel", "Monkey"},
      recordNames({{"Legend_", 1, 8}, {"Hero_", 1, 10}, {"Rare_", 1, 15}, {"Normal_", 1, 20}}),
      {"Adult", "Strongman", "Fighter", "Heir", "Kraken"},
      {"Castle",     "FerrisWheel", "K_Institute",  "L_Shop",       "LegendTree",   "D_Fountain",
       "M_Windmill", "Snowball",    "Quorvel",      "S_House",      "W_Restaurant", "P_Bank",
       "F_Temple",   "P_Shop",      "Pond",         "Balloon",      "JustTree",     "Slight_A",
       "Daisy",      "Ginkgo",      "B_Hydrangea",  "P_Hydrangea",  "MapleTree",    "Y_Rose",
       "R_Rose",     "PalmTree",    "LavenderPool", "FlyingStatue", "Camellia",     "DogStatue",
       "Slight_B",   "CatStatue",   "CherryTree",   "Tiled"},
      {"make", "name", "emblem", "level", "score", "skill", "members", "recruits"},
      {"bowl1", "bowl2", "bowl3", "bowl4"},
      {"level", "hp"},
      {"MCount", "MDate", "DCount", "DLastTime", "DPlayTime", "BGold", "BMove"}};
  static_assert(std::size(kFirst) == Ledger::kSections);
  return kFirst[section];
}

// The device's copy of a section, if it is this player's and whole.
Json copyOf(Ledger::Section section) {
  const Json copy = Json::parse(GameData::LoadGameData(kindOf(section).copy));
  if (GameData::isOn(DB_TESTMODE) || !copy.isObject() || !copy.has("times")) return {};
  if (!copy["user_id"].isText() || copy.text("user_id") != phone()->getUserId()) return {};
  const bool whole =
      std::ranges::all_of(firstRecords(section), [&](const std::string& name) { return copy.has(name); });
  return whole ? copy : Json();
}

Json filledUp(const Json& copy, const Json& server) {
  JsonWriter json;
  json.beginObject();
  copy.each([&](std::string_view name, const Json& value) { json.add(name, value); });
  server.each([&](std::string_view name, const Json& value) {
    if (!copy.has(name)) json.add(name, value);
  });
  return Json::parse(json.endObject().take());
}

}  // namespace

// Once she has done something on another phone, what lies here belongs to a past that never went on, though a
// phone without a network goes on making younger copies of it. That she looks in there makes nothing older.
Ledger::Records Ledger::newest(const Json& reply) {
  Records records;
  bool wasElsewhere = reply.flag("elsewhere") && lastSaved(reply) > copyOf(Player).count(kKnown);
  for (int i = 0; i < kSections; ++i) {
    const auto section = static_cast<Section>(i);
    const Json server = reply[kindOf(section).name], copy = copyOf(section);
    records[i].record = server;
    // A server that doesn't know when it was told can't be older.
    const int64_t ours = copy.count("times"), theirs = server.count("times");
    const bool older = !copy || !server.isObject() || theirs == 0 || ours < theirs;
    // What she bought doesn't go with the money that another phone knows.
    if (section == Player) wasElsewhere |= older;
    if (older || wasElsewhere) continue;
    records[i].copy = copy;
    records[i].fromDevice = ours > theirs;
    if (ours > theirs) records[i].record = filledUp(copy, server);
  }
  return records;
}

}  // namespace game
