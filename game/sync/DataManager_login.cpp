// What the server knows of the player, unless this device knows better, and as whom she plays.
#include "game/core/ExitReason.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"

namespace game {

void DataManager::userDataSetup(const Json& reply) {
  const Ledger::Records newest = Ledger::newest(reply);
  auto record = [&](Ledger::Section section) { return newest[section].record; };

  const Ledger::Newest& own = newest[Ledger::Player];
  player()->setUserData(own.record, own.fromDevice);
  isEnableDownJson(DB_DOWN_SHOP);  // its prices are in use now: damaged, they stop the saves
  pushSetting(kPushArrival, toInt(player()->getTileTotalTime()));
  if (own.fromDevice) {
    // A name is only the player's once the server has it.
    player()->setNickName(reply["player"].text("nick_name"));
    player()->setGender(readInt(reply["player"]["gender"]));
  } else if (own.copy) {
    player()->setCharges(own.copy);
  }
  readGifts(reply["dailygift"]);
  player()->setBowlData(record(Ledger::Bowls));
  achievements()->setAchieveData(record(Ledger::Achievements));
  // Somebody whom only the server had forgotten has just made a new angler: she goes on as who she was.
  const ObjAchieve* lastLesson = achievements()->dataAchieve.getStoryPage("Medal_Adult");
  if (lastLesson && lastLesson->getCount() > 0) setTutorial(0);
  player()->setPetData(record(Ledger::Pets));
  player()->setTreasureData(record(Ledger::Treasures));
  player()->setMedalData(record(Ledger::Medals));
  player()->setBuildData(record(Ledger::Castle));
  player()->setWorldBoss(record(Ledger::WorldBoss));
  player()->setWBIndex(readInt(reply["worldboss"]["index"], 1));
  player()->setEquipData(loadDownJson(DB_DOWN_EQUIP, true));
  player()->setDailyReward(record(Ledger::Day));
  player()->setGuildData(record(Ledger::Guild));
  // The hub begins with the charges of the time away, and what she owns makes room for more of them.
  stats()->resetValue();
  ledger()->begin(reply, newest);
}

// --- from a guest to an account

void DataManager::noteNewId(const std::string& id) { GameData::SaveGameData(DB_NEW_ID, id); }
bool DataManager::wantsNewId() const { return !GameData::LoadGameData(DB_NEW_ID).empty(); }

Request DataManager::requestNewId(std::function<void(bool changed)> settled,
                                  std::function<void(int code)> closed) {
  Request question = request("CHANGE_USERID", {}, {}, {.key = false, .playTime = false, .newId = true});
  question.done = [this, settled](const THttpResult& reply) {
    const std::string id = GameData::LoadGameData(DB_NEW_ID);
    if (reply.doc.flag("moved")) {
      ledger()->rename(id);
    } else {
      ledger()->forget();
      GameData::forgetPlayer();
    }
    phone()->playAs(id);
    noteNewId("");  // last, so that a game that dies before this line asks again at its next start
    settled(true);
  };
  question.refused = [this, settled, closed = std::move(closed)](const THttpResult& reply) {
    // Nothing is settled yet: an earlier question may have been heard, and then the guest's player is the
    // account's already.
    if (isForNow(reply.code)) return closed(reply.code);
    noteNewId("");
    settled(false);
  };
  question.url = GameConfig::get_ADMIN_SERVER();
  question.evenWhenStopped = true;
  return question;
}

}  // namespace game
