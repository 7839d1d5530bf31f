// What the server knows of the player, unless this device knows better.
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"

namespace game {

void DataManager::userDataSetup(const Json& reply) {
  AchManager* achievements = AchManager::getInstance();
  if (GameData::isOn(DB_TESTMODE)) {
    for (const char* copy : {"DB_ACHIEVEMENT", "DB_PLAYER", "DB_PET", "DB_TREASURE", "DB_MEDAL"}) {
      GameData::DelGameData(copy);
    }
  }
  // Hands `fill` the device's copy when it holds what never reached the server, else the server's section.
  auto newer = [&](GAMEDATA copy, const char* section, auto isNewer, auto fill) {
    Json local = player()->loadDownJson(copy, false), server = reply[section];
    bool fromLocal = (player()->*isNewer)(local, server);
    fill(fromLocal ? local : server, fromLocal);
  };
  newer(DB_PLAYER, "player", &UserData::checkDBPlayer,
        [&](const Json& section, bool fromLocal) { player()->setUserData(section, fromLocal); });
  readGifts(reply["dailygift"]);
  player()->setBowlData(reply["bowl"]);
  newer(DB_ACHIEVEMENT, "achievement", &UserData::checkDBAchieve,
        [&](const Json& section, bool fromLocal) { achievements->setAchieveData(section, fromLocal); });
  newer(DB_PET, "pet", &UserData::checkDBPet,
        [&](const Json& section, bool) { player()->setPetData(section); });
  newer(DB_TREASURE, "treasure", &UserData::checkDBTreasure,
        [&](const Json& section, bool) { player()->setTreasureData(section); });
  newer(DB_MEDAL, "medal", &UserData::checkDBMedal,
        [&](const Json& section, bool) { player()->setMedalData(section); });
  newer(DB_BUILDING, "build", &UserData::checkDBBuilding,
        [&](const Json& section, bool) { player()->setBuildData(section); });
  player()->setWorldBoss(reply["worldboss"]);
  player()->setEquipData(player()->loadDownJson(DB_DOWN_EQUIP, true));
  player()->setDailyReward(reply["dailyreward"]);
  newer(DB_GUILD, "guild", &UserData::checkDBGuild,
        [&](const Json& section, bool) { player()->setGuildData(section); });
}

}  // namespace game
