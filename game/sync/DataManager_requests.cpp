// The frame of all saves: what every body has in common, and where a failing code leads.
#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/core/ExitReason.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"

namespace game {

namespace {
// Also the longest that a newly opened scene goes, give or take a frame, before it is told of a
// pending exit.
constexpr double kLookForScreen = 0.5;  // seconds
}  // namespace

// Only wraps the fields into the rule and sends nothing. A body already set in the rule is
// replaced; its other members stay. The place decides the order: First gives header, type, fields;
// AfterType gives type, header, fields; Last gives type, fields, header.
Request DataManager::request(const std::string& type, Fields fields, Request rule, Header header) {
  rule.body = [=, this](JsonWriter& body) {
    if (header.place == Header::First) writeDefault(body, header);
    body.add("request_type", type);
    if (header.place == Header::AfterType) writeDefault(body, header);
    if (fields) fields(body);
    if (header.place == Header::Last) writeDefault(body, header);
  };
  return rule;
}

// Sends a save. Her stats are summed up anew first: what has changed may count there.
void DataManager::save(const std::string& type, Fields fields, Request rule, Header header) {
  stats()->resetValue();
  send(this, request(type, std::move(fields), std::move(rule), header));
}

// Writing has a side effect: unless playTime is off, it moves the play time and the boosts on to
// this moment.
void DataManager::writeDefault(JsonWriter& body, Header header) {
  if (header.setplayer) body.add("setplayer", true);
  // With newId the body speaks for the account that the guest is changing to, while the phone
  // still plays under the old id.
  body.add("user_id", header.newId ? GameData::LoadGameData(DB_NEW_ID) : phone()->getUserId());
  body.add("times", ledger()->stamp());
  body.add("device_id", phone()->DeviceId);
  body.add("os_type", phone()->getOsType()).add("new_os_type", phone()->getOsTypeByLog());
  body.add("locale", phone()->getLocale()).add("app_version", phone()->AppVersionNumber);
  if (header.key) body.add("sso_key", GameData::LoadGameData(DB_SSO_KEY));
  const auto& day = player()->dailyRecord;
  // requestSaveGameTimeData() switches this part off because writeDailyReward() fills its body.
  // Before the daily record is loaded there is nothing to write.
  if (!header.playTime || !day) return;
  // Must come before the four values are read, or the body would carry those of the last update.
  advancePlayTime();
  body.add("DPlayTime", day->DPlayTime).add("DLastTime", day->DLastTime);
  body.add("BGold", day->BGold).add("BMove", day->BMove);
}

bool DataManager::isWaiting() const { return NetworkFailCount > 0 || GameData::isFull(); }

std::string DataManager::whyWaiting() const {
  return text(GameData::isFull() ? "P_NoRoom" : "P_NetworkWait");
}

// A lost connection shows nothing, and a wait only warns. Any other code becomes the pending exit,
// which each running scene is told once.
void DataManager::ErrorPopup(int code) {
  if (code == THttpResult::kConnectionLost) return;
  std::vector<RunningScene*> scenes = Application::running();
  if (code == kNetworkWait) {
    for (RunningScene* scene : scenes) scene->warningPopup();
    return;
  }
  // The first code that stops the saves wins, and later ones are dropped. A needed update doesn't
  // set the flag here, so a graver code can still take its place.
  if (RequestStopFlag) return;
  if (code != kUpdateNeeded) RequestStopFlag = true;
  PendingExitCode = code;
  // Forgets what the scenes were told before, so that the same code coming a second time is shown
  // again.
  for (RunningScene* scene : scenes) scene->ToldExitCode = 0;
  tellPendingExit();
  Director::get().scheduler().schedule(this, "pending exit", kLookForScreen,
                                       [this](float) { tellPendingExit(); });
}

// Runs once at once and then on the timer, so that scenes opened later hear of the exit too. With
// no code pending it ends its own timer.
void DataManager::tellPendingExit() {
  if (!PendingExitCode) return Director::get().scheduler().stop(this, "pending exit");
  for (RunningScene* scene : Application::running()) {
    // The exchange notes the code and returns the one noted before; if they are equal, this scene
    // has its popup already.
    if (std::exchange(scene->ToldExitCode, PendingExitCode) == PendingExitCode) continue;
    // A login since then has let the saves run again.
    if (PendingExitCode != kUpdateNeeded) RequestStopFlag = true;
    scene->gameExitWithPopup(PendingExitCode);
  }
}

}  // namespace game
