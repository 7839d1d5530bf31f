// What others hear of the player: his name and his look, his scores, and reports to those who run the game.
#include <algorithm>
#include <functional>

#include "engine/Format.h"
#include "game/core/ExitReason.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {
// Under which the log service keeps this game's lines.
constexpr const char* kLogProject = "BrontavelAnglers";

// --- scores that their board may not have yet: the harbour and the next start send them again

constexpr const char *kAddScore = "ADD_RANK_SCORE", *kSetScore = "ABS_CHANGE_RANK_SCORE";

struct OpenScore {
  std::string type;  // of the request
  int board;
  int64_t score;
  std::string id;  // by which the server knows one that comes again
};

std::vector<OpenScore> openScores() {
  std::vector<OpenScore> scores;
  Json::parse(GameData::LoadGameData(DB_SCORES)).each([&](std::string_view, const Json& json) {
    scores.push_back({json.text("type"), json.integer("board"), readLong(json["score"]), json.text("id")});
  });
  return scores;
}

void keep(const std::vector<OpenScore>& scores) {
  JsonWriter list;
  list.beginArray();
  for (const OpenScore& one : scores) {
    list.beginObject().add("type", one.type).add("board", one.board).add("score", one.score);
    list.add("id", one.id).endObject();
  }
  GameData::SaveGameData(DB_SCORES, list.endArray().take());
}

void forgetScore(const std::string& id) {
  std::vector<OpenScore> scores = openScores();
  std::erase_if(scores, [&](const OpenScore& one) { return one.id == id; });
  keep(scores);
}

bool tellBoard(const OpenScore& one, std::function<void()> over) {
  auto fields = [one](JsonWriter& body) {
    body.add("type", one.board).add("score", one.score);
    if (one.type == kAddScore) body.add("event_id", one.id);
  };
  auto refused = [id = one.id](const THttpResult& reply) {
    if (!isForNow(reply.code) && !isSignedInElsewhere(reply.code)) forgetScore(id);
    data()->ErrorPopup(reply.code);
  };
  return send(data(), data()->request(one.type, fields,
                                      {.done = [id = one.id](const THttpResult&) { forgetScore(id); },
                                       .refused = refused,
                                       .noReply = NoReply::Ignore,
                                       .over = std::move(over)},
                                      {.place = Header::First}));
}

}  // namespace

Request DataManager::requestSaveUserNickGender(const std::string& name, int gender,
                                               std::function<void()> saved, const std::string& ticket) {
  auto fields = [=](JsonWriter& body) {
    body.add("nick_name", name).add("gender", gender);
    if (!ticket.empty()) body.add("event_id", ticket);
  };
  auto done = [name, gender, saved = std::move(saved)](const THttpResult&) {
    player()->setNickName(name);
    player()->setGender(gender);
    saved();
  };
  return request("SAVE_NICK_GENDER", fields, {.done = done}, {.setplayer = true});
}

Request DataManager::requestEnableNickName(const std::string& name, std::function<void(bool free)> answered) {
  auto done = [answered = std::move(answered)](const THttpResult& reply) {
    answered(reply.doc.flag("data"));
  };
  auto fields = [name](JsonWriter& body) { body.add("nick_name", name); };
  return request("ENABLE_NICKNAME", fields, {.done = done}, kBeforeLogin);
}

void DataManager::requestSaveAvatar() {
  auto look = [](JsonWriter& body) {
    body.key("avatar").beginObject().add("g", player()->getGender());
    body.add("h", player()->getNowEquipHead()).add("b", player()->getNowEquipBody());
    body.add("w", player()->getNowEquipWing()).add("p", player()->getNowEquipPole());
    body.add("v", player()->getNowEquipVehicle()).endObject();
  };
  save("SAVE_AVATAR", look, {}, {.place = Header::First});
}

void DataManager::requestSaveRankScore(int board, int64_t score, RankScore kept) {
  if (score == 0) return;
  const char* type = kept == RankScore::Latest ? kSetScore
                     : kept == RankScore::Sum  ? kAddScore
                                               : "CHANGE_RANK_SCORE";
  std::vector<OpenScore> scores = openScores();
  scores.push_back(
      {type, board, score, format("score-%d-%lld", board, UtilManager::getServerCurrentMilliTime())});
  keep(scores);
  sendOpenScores();
}

// Of a guild's fame only today's counts: she may have played on another phone since.
void DataManager::sendOpenScores() {
  for (OpenScore one : openScores()) {
    if (ScoresInFlight.contains(one.id)) continue;
    if (one.type == kSetScore) one.score = std::max<int64_t>(player()->dataGuild.getGFameScore(), 1);
    if (tellBoard(one, [this, id = one.id] { ScoresInFlight.erase(id); })) ScoresInFlight.insert(one.id);
  }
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
  auto fields = [sale = PendingSaleAmount](JsonWriter& body) {
    body.add("request_type", "SALES_LOG").add("os", phone()->getOsType());
    body.add("money", static_cast<double>(sale));
  };
  send(this, {.body = fields,
              .refused = [](const THttpResult&) {},
              .url = GameConfig::get_ADMIN_SERVER(),
              .evenWhenStopped = true});
}

}  // namespace game
