/*
 * Turns a ranking reply into the player's own rank, the ranked rows and the looks of players.
 * setData and setAvatar append to their lists, so a second reply adds to the first.
 */
#include "game/data/DataRanking.h"

namespace game {

void ObjRanking::read(const Json& row) {
  userId = row["user_id"].asWritten();
  nickName = row["nick_name"].asWritten();
  rank = readInt(row["rank"]);
  score = readLong(row["score"]);
}

void ObjAvatar::readLook(const Json& avatar) {
  gender = readInt(avatar["g"]);
  hair = readInt(avatar["h"]);
  body = readInt(avatar["b"]);
  wing = readInt(avatar["w"]);
  pole = readInt(avatar["p"]);
  vehicle = readInt(avatar["v"]);
}

void DataRanking::setData(const Json& data) {
  if (Json mine = data["my_rank"]; mine.isObject()) {
    myRank.read(mine);
    myRank.all = readInt(mine["all"]);
  }
  // The list comes under "rank" or else under "all"; the "all" in the player's own row is a
  // number.
  const Json ranks = data[data.has("rank") ? "rank" : "all"];
  if (!ranks.isArray()) return;
  ranks.each([&](std::string_view, const Json& row) {
    if (row.isObject()) rows.emplace_back().read(row);
  });
}

void DataRanking::setAvatar(const Json& array) {
  if (!array.isArray()) return;
  array.each([&](std::string_view, const Json& element) {
    // Skipped elements shift positions, so match avatars to rows by userId.
    if (!element.isObject()) return;
    ObjAvatar& avatar = avatars.emplace_back();
    avatar.userId = element["user_id"].asWritten();
    avatar.readLook(element["avatar"]);
  });
}

}  // namespace game
