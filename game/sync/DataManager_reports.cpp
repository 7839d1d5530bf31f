// What others hear of the player: her name and her look, her scores, and reports to those who run the game.
#include "game/core/NativeManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {
// Under which the log service keeps this game's lines.
constexpr const char* kLogProject = "BrontavelAnglers";
}  // namespace

// Builds the request and leaves the sending to the caller. The player's own name and gender change
// only in the done step, so a refused name leaves the old one standing. The saved callback is
// called unchecked and must not be empty.
Request DataManager::requestSaveUserNickGender(const std::string& name, int gender,
                                               std::function<void()> saved, const std::string& ticket) {
  auto fields = [=](JsonWriter& body) {
    body.add("nick_name", name).add("gender", gender);
    // The ticket goes along as event_id only if there is one; without it the field is missing
    // altogether, not empty.
    if (!ticket.empty()) body.add("event_id", ticket);
  };
  auto done = [name, gender, saved = std::move(saved)](const THttpResult&) {
    player()->setNickName(name);
    player()->setGender(gender);
    saved();
  };
  return request("SAVE_NICK_GENDER", fields, {.done = done}, {.setplayer = true});
}

// Only asks and changes nothing here. The answer is true if the server's "data" flag is set, and
// the callback must not be empty.
Request DataManager::requestEnableNickName(const std::string& name, std::function<void(bool free)> answered) {
  auto done = [answered = std::move(answered)](const THttpResult& reply) {
    answered(reply.doc.flag("data"));
  };
  auto fields = [name](JsonWriter& body) { body.add("nick_name", name); };
  return request("ENABLE_NICKNAME", fields, {.done = done}, kBeforeLogin);
}

void DataManager::requestSaveAvatar() {
  save("SAVE_AVATAR", [](JsonWriter& body) { player()->writeLook(body); }, {}, {.place = Header::First});
}

void DataManager::requestSaveRankScore(int board, int64_t score, RankScore kept) {
  // A score of 0 is not sent in any of the three modes, so even Latest can't set a board back to 0
  // through this call.
  if (score == 0) return;
  // The mode travels as the request's type: resetGuild() passes Latest, which goes out as
  // ABS_CHANGE_RANK_SCORE.
  const char* type = kept == RankScore::Latest ? "ABS_CHANGE_RANK_SCORE"
                     : kept == RankScore::Sum  ? "ADD_RANK_SCORE"
                                               : "CHANGE_RANK_SCORE";
  save(type, [=](JsonWriter& body) { body.add("type", board).add("score", score); },
       {.noReply = NoReply::Fatal}, {.place = Header::First});
}

// Reports go out even when nothing is saved any more, and nobody waits for their answer.
void DataManager::requestSendLog(const std::string& line, const std::string& type) {
  if (GameData::isOn(DB_TESTMODE)) return;
  // The body is built by hand and handed straight to HttpData, past request() and send(). So it
  // has none of the common fields of writeDefault(), and RequestStopFlag isn't asked.
  JsonWriter body;
  body.beginObject().add("projectName", kLogProject);
  body.add("projectVersion", phone()->getVersion()).add("logVersion", "v1");
  body.add("body", line).add("logType", type).endObject();
  HttpData::getHttpDataJson(GameConfig::LOG_SERVER, body.take(), this, {});
}

// An amount of 0 means that the last sale is to be reported again. Any other amount first replaces
// PendingSaleAmount, which stays after sending so that such a repeat has something to send.
void DataManager::requestSaleLog(float amount) {
  if (GameData::isOn(DB_TESTMODE)) return;
  if (amount != 0) PendingSaleAmount = truncate(amount);
  // The sale is copied into the lambda, so a later sale can't change the amount in a report that
  // is already made.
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
