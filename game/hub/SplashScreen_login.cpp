// Which server there is and what time it has, then the login with the tables and the player's state.
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/SplashScreen.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kBadCachesBorne = 3;
constexpr double kLoadingTick = 0.1;  // seconds

// Those whose copy on this device must be sound. The medals' may be missing on old devices.
constexpr GAMEDATA kNeededTables[] = {DB_DOWN_ACHIEVEMENT, DB_DOWN_PET,  DB_DOWN_TREASURE, DB_DOWN_EQUIP,
                                      DB_DOWN_MAP,         DB_DOWN_SHOP, DB_DOWN_BUILD};

bool cachesAreSound() {
  bool sound = true;
  for (GAMEDATA table : kNeededTables) sound &= data()->isEnableDownJson(table);
  return sound;
}

}  // namespace

void SplashScreen::noServerPopup() { endWith(text("T_Sl_NoServer")); }

void SplashScreen::requestCurrentServer() {
  JsonWriter body;
  body.beginObject()
      .add("app_version", phone()->AppVersionNumber)
      .add("os_type", phone()->getOsType())
      .add("new_os_type", phone()->getOsTypeByLog())
      .endObject();
  HttpData::getHttpDataJson(GameConfig::get_CURRENT_SERVER(), body.take(), this,
                            bind(this, &SplashScreen::callbackCurrentServer));
}

void SplashScreen::callbackCurrentServer(const THttpResult& reply) {
  if (reply.noResponse) return noServerPopup();
  if (reply.isError) return exitWithPopup(reply.code);
  if (!reply.doc["time"].isNumber()) return noServerPopup();

  if (Json mode = reply.doc["mode"]; mode.isText())
    GameData::SaveGameData(DB_TESTMODE, mode.asText() == "test");
  if (Json chat = reply.doc["chat"]) {
    GameData::SaveGameData(DB_CHATMODE, chat.asBool());
    // When the chat opens again, she switches it on herself.
    if (!chat.asBool()) GameData::SaveGameData(DB_CHAT, false);
  }
  if (Json vvip = reply.doc["vvip"]) GameData::SaveGameData(DB_VIP_PLUS, vvip.asBool());
  UtilManager::setServerTime(reply.doc["time"].asLong());
  data()->wantsNewId() ? requestNewId() : requestFirstConnect();
}

// The last start ended before the server had said whose progress goes on.
void SplashScreen::requestNewId() {
  Request question = data()->requestNewId([this](bool) { requestFirstConnect(); },
                                          [this](int code) { exitWithPopup(code); });
  question.again = [this] { noServerPopup(); };
  send(this, question);
}

void SplashScreen::requestFirstConnect() {
  JsonWriter body;
  body.beginObject().add("request_type", "GET_FIRST_CONNECT");
  data()->writeDefault(body, kLogin);
  body.add("down_version", UtilManager::StringToInt(GameData::LoadGameData(DB_DOWN_VERSION))).endObject();
  HttpData::getHttpDataJson(GameConfig::get_GAME_SERVER(), body.take(), this,
                            bind(this, &SplashScreen::callbackFirstConnect));
}

void SplashScreen::callbackFirstConnect(const THttpResult& reply) {
  if (reply.noResponse) return noServerPopup();
  if (reply.isError) return exitWithPopup(reply.code);
  GameData::SaveGameData(DB_SSO_KEY, reply.doc.text("sso_key"));

  isNewPlayer_ = !reply.doc.flag("data");
  if (!isNewPlayer_) {
    if (reply.doc.integer("down") >= 1) {
      data()->saveDownTables(reply.doc);
    } else if (!cachesAreSound()) {
      // This login brings them anew, so nobody needs to hear of it.
      data()->PendingExitCode = 0;
      GameData::SaveGameData(DB_DOWN_VERSION, "0");
      return ++badCaches_ < kBadCachesBorne ? requestFirstConnect() : noServerPopup();
    }
    data()->userDataSetup(reply.doc);
  }
  schedule("schLoading", kLoadingTick, [this](float elapsed) { schLoading(elapsed); });
}

}  // namespace game
