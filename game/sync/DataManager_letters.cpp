// Requests that are no saves of a record: mail, the look that others see, ranks, gifts, and reports.
#include <memory>

#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/NoticeManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {
// Under which the log service keeps this game's lines.
constexpr const char* kLogProject = "BrontavelAnglers";

}  // namespace

// A reward must not arrive twice, nor a ticket outlive its use: mail is sent again only under a tag of its
// own, by which the server knows it.
void DataManager::requestSendMail(int index, const std::string& type, int count, int limit, std::string tag,
                                  bool useTag, std::function<void()> arrived) {
  if (RequestStopFlag) return;
  const bool tagged = useTag && !tag.empty();
  std::string id = tagged ? tag : "CL" + tag + UtilManager::toString(UtilManager::getNowTime());
  auto fields = [=](JsonWriter& body) {
    body.add("event_id", id).add("index", index).add("type", type).add("count", count).add("limit", limit);
  };
  auto done = [arrived = std::move(arrived)](const THttpResult&) {
    if (arrived) arrived();
  };
  save("SAVE_MAIL", Header::Common, fields,
       {.done = done, .noReply = tagged ? NoReply::SendAgain : NoReply::Fatal});
  NoticeManager::getInstance()->isNew_Mail();
}

void DataManager::requestDelMail(const std::string& id) {
  if (id.empty()) return;
  auto removed = [](const THttpResult& reply) {
    if (reply.doc["remove"].integer("n") == 1) NoticeManager::getInstance()->isNew_Mail();
  };
  save("DEL_MAIL", Header::Common, [id](JsonWriter& body) { body.add("event_id", id); },
       {.done = removed, .noReply = NoReply::Fatal});
}

Request DataManager::requestSaveUserNickGender(const std::string& name, int gender,
                                               std::function<void()> saved) {
  auto fields = [name, gender](JsonWriter& body) { body.add("nick_name", name).add("gender", gender); };
  auto done = [name, gender, saved = std::move(saved)](const THttpResult&) {
    player()->setNickName(name);
    player()->setGender(gender);
    saved();
  };
  return request("SAVE_NICK_GENDER", fields, {.done = done}, Header::PlayerCommon);
}

Request DataManager::requestEnableNickName(const std::string& name, std::function<void(bool free)> answered) {
  auto ask = [this, name](JsonWriter& body) {
    body.add("request_type", "ENABLE_NICKNAME");
    writeDefault(body, true, false);
    body.add("nick_name", name);
  };
  return {.body = ask, .done = [answered = std::move(answered)](const THttpResult& reply) {
            answered(reply.doc.flag("data"));
          }};
}

void DataManager::requestSaveAvatar() {
  save("SAVE_AVATAR", Header::First, [](JsonWriter& body) {
    body.key("avatar").beginObject().add("g", player()->getGender());
    body.add("h", player()->getNowEquipHead()).add("b", player()->getNowEquipBody());
    body.add("w", player()->getNowEquipWing()).add("p", player()->getNowEquipPole());
    body.add("v", player()->getNowEquipVehicle()).endObject();
  });
}

void DataManager::requestSaveRankScore(int board, int64_t score, bool add, bool absolute) {
  if (score == 0) return;
  const char* type = absolute ? "ABS_CHANGE_RANK_SCORE" : add ? "ADD_RANK_SCORE" : "CHANGE_RANK_SCORE";
  save(type, Header::First, [=](JsonWriter& body) { body.add("type", board).add("score", score); },
       {.noReply = NoReply::Fatal});
}

void DataManager::requestCheckGiftPush() { save("CHECK_GIFT_PUSH", Header::Common, {}); }

void DataManager::requestBuyDailyGift(bool gold, std::function<void()> arrived) {
  auto done = [this, arrived = std::move(arrived)](const THttpResult& reply) {
    readGifts(reply.doc);
    if (arrived) arrived();
  };
  save("BUY_DAILYGIFT", Header::Common, [gold](JsonWriter& body) { body.add("type", gold ? "gold" : "dia"); },
       {.done = done, .noReply = NoReply::Fatal});
}

// The post comes with it.
void DataManager::requestNextDay() {
  auto begun = [this](const THttpResult& reply) {
    readGifts(reply.doc);
    NoticeManager::getInstance()->isNew_Mail();
  };
  save("NEXT_DAY", Header::Common, {}, {.done = begun, .noReply = NoReply::Fatal});
}

// The days left of both 30-day gifts; one that isn't told stays.
void DataManager::readGifts(const Json& gifts) {
  if (gifts.has("gold")) player()->set30Gold(readInt(gifts["gold"]));
  if (gifts.has("dia")) player()->set30Dia(readInt(gifts["dia"]));
}

// Reports go out even when nothing is saved any more, and nobody waits for their answer.
void DataManager::requestSendLog(const std::string& line, const std::string& type) {
  if (GameData::isOn(DB_TESTMODE)) return;
  JsonWriter body;
  body.beginObject().add("projectName", kLogProject);
  body.add("projectVersion", phone()->getVersion()).add("logVersion", "v1");
  body.add("body", line).add("logType", type).endObject();
  HttpData::getHttpDataJson(GameConfig::LOG_SERVER, body.take(), this, {});
}

void DataManager::requestSaleLog(float amount) {
  if (GameData::isOn(DB_TESTMODE)) return;
  if (amount != 0) PendingSaleAmount = truncate(amount);
  auto body = [sale = PendingSaleAmount](JsonWriter& body) {
    body.add("request_type", "SALES_LOG").add("os", phone()->getOsType());
    body.add("money", static_cast<double>(sale));
  };
  send(this, {.body = body,
              .refused = [](const THttpResult&) {},
              .url = GameConfig::get_ADMIN_SERVER(),
              .evenWhenStopped = true});
}

}  // namespace game
