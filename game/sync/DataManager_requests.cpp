// The frame of all saves: what every body has in common, and where a failing code leads.
#include "engine/Director.h"
#include "game/core/Application.h"
#include "game/core/ExitReason.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {
constexpr double kLookForScreen = 0.5;  // seconds
}  // namespace

Request DataManager::request(const std::string& type, Fields fields, Request rule, Header header) {
  rule.body = [=, this](JsonWriter& body) {
    if (header == Header::First) writeDefault(body, false, true);
    body.add("request_type", type);
    writeHeader(body, header);
    if (fields) fields(body);
    if (header == Header::Last) writeDefault(body, false, true);
  };
  return rule;
}

void DataManager::save(const std::string& type, Header header, Fields fields, Request rule) {
  send(this, request(type, std::move(fields), std::move(rule), header));
}

void DataManager::writeHeader(JsonWriter& body, Header header) {
  switch (header) {
    case Header::First:
    case Header::Last:
      break;
    case Header::Common:
      writeDefault(body, false, true);
      break;
    case Header::WithoutPlay:
      writeDefault(body, false, false);
      break;
    case Header::PlayerCommon:
      body.add("setplayer", true);
      writeDefault(body, false, true);
      break;
    case Header::Player:
      body.add("setplayer", true);
      writeDefault(body, false, false);
      break;
  }
}

void DataManager::writeDefault(JsonWriter& body, bool withoutKey, bool withPlayTime) {
  body.add("user_id", phone()->getUserId()).add("times", UtilManager::getServerNowTime());
  body.add("device_id", phone()->DeviceId);
  body.add("os_type", phone()->getOsType()).add("new_os_type", phone()->getOsTypeByLog());
  body.add("locale", phone()->getLocale()).add("app_version", phone()->AppVersionNumber);
  if (!withoutKey) body.add("sso_key", GameData::LoadGameData(DB_SSO_KEY));
  const auto& day = player()->dailyRecord;
  if (!withPlayTime || !day) return;
  advancePlayTime();
  body.add("DPlayTime", day->DPlayTime).add("DLastTime", day->DLastTime);
  body.add("BGold", day->BGold).add("BMove", day->BMove);
}

void DataManager::ErrorPopup(int code) {
  if (code == THttpResult::kConnectionLost) return;
  std::vector<RunningScene*> scenes = Application::running();
  if (code == kNetworkWait) {
    for (RunningScene* scene : scenes) scene->warningPopup();
    return;
  }
  if (RequestStopFlag) return;
  if (code != kUpdateNeeded) RequestStopFlag = true;
  for (RunningScene* scene : scenes) scene->gameExitWithPopup(code);
  if (!scenes.empty()) return;
  PendingExitCode = code;
  Director::get().scheduler().schedule(this, "pending exit", kLookForScreen,
                                       [this](float) { showPendingExit(); });
}

void DataManager::showPendingExit() {
  std::vector<RunningScene*> scenes = Application::running();
  if (PendingExitCode && scenes.empty()) return;
  Director::get().scheduler().stop(this, "pending exit");
  int code = std::exchange(PendingExitCode, 0);
  if (!code) return;
  // A login since then has let the saves run again.
  if (code != kUpdateNeeded) RequestStopFlag = true;
  for (RunningScene* scene : scenes) scene->gameExitWithPopup(code);
}

}  // namespace game
