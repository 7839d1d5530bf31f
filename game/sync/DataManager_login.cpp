// What the server knows of the player, unless this device knows better.
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"

namespace game {

void DataManager::userDataSetup(const Json& reply) {
  auto newest = [&](Ledger::Section section, const char* name) {
    return Ledger::newest(section, reply[name]);
  };

  const Ledger::Newest own = newest(Ledger::Player, "player");
  player()->setUserData(own.record, own.fromDevice);
  if (own.fromDevice) {
    // A name is only the player's once the server has it.
    player()->setNickName(reply["player"].text("nick_name"));
    player()->setGender(readInt(reply["player"]["gender"]));
  } else if (const Json copy = Ledger::copyOf(Ledger::Player, reply["player"])) {
    // Only the device counts these, and nobody has played elsewhere since.
    player()->setAutoFishCount(readLong(copy["af_count"]));
    player()->setAutoFishTimer(readLong(copy["af_timer"]));
  }
  readGifts(reply["dailygift"]);
  player()->setBowlData(newest(Ledger::Bowls, "bowl").record);
  const Ledger::Newest counts = newest(Ledger::Achievements, "achievement");
  achievements()->setAchieveData(counts.record, counts.fromDevice);
  player()->setPetData(newest(Ledger::Pets, "pet").record);
  player()->setTreasureData(newest(Ledger::Treasures, "treasure").record);
  player()->setMedalData(newest(Ledger::Medals, "medal").record);
  player()->setBuildData(newest(Ledger::Castle, "build").record);
  player()->setWorldBoss(newest(Ledger::WorldBoss, "worldboss").record);
  player()->setWBIndex(readInt(reply["worldboss"]["index"], 1));
  player()->setEquipData(player()->loadDownJson(DB_DOWN_EQUIP, true));
  player()->setDailyReward(newest(Ledger::Day, "dailyreward").record);
  player()->setGuildData(newest(Ledger::Guild, "guild").record);
  ledger()->begin(reply);
}

}  // namespace game
