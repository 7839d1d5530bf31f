#pragma once

#include <string>
#include <vector>

#include "game/data/Records.h"

namespace game {

class ObjRanking {
 public:
  std::string userId, nickName;
  int64_t score = 0;  // a sum over all fights outgrows an int
  int rank = 0;
  int all = 0;  // how many are ranked; only in the player's own row
  void read(const Json& row);
};

// How another player looks: gender and the worn slots.
class ObjAvatar {
 public:
  std::string userId;
  int gender = 0, hair = 0, body = 0, wing = 0, pole = 0, vehicle = 0;
  // {"g", "h", "b", "w", "p", "v"}, as chat lines carry it, too.
  void readLook(const Json& avatar);
};

// One ranking reply.
class DataRanking {
 public:
  ObjRanking myRank;
  std::vector<ObjRanking> rows;
  std::vector<ObjAvatar> avatars;
  void setData(const Json& data);
  void setAvatar(const Json& array);
};

}  // namespace game
