#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Http.h"
#include "engine/Json.h"
#include "game/core/Game.h"

namespace game {

// A reply of the game server, or what came instead of one.
struct THttpResult {
  static constexpr int kConnectionLost = -888;
  static constexpr int kNoResponse = -9000;
  static constexpr int kNothingThere = -555;  // an empty mailbox, an empty board

  int code = 0;             // 0 is success
  bool isError = false;     // code is not 0
  bool noResponse = false;  // nothing usable came; callers send again
  std::string errmsg;
  Json doc;
  // As they came, for the few neighbours that answer in another way.
  int status = 0;
  std::string body;
};

using HttpCallback = std::function<void(const THttpResult&)>;

// Sends requests to the game server and its neighbours. They go out one after another; replies come on the
// main thread, and never to a target that has died or cancelled.
class HttpData {
 public:
  // `params` is the body, or with `post` false what follows the "?".
  static void getHttpDataJson(std::string_view url, std::string_view params, Ref* target,
                              HttpCallback callback, bool post = true, bool queued = true);
  // The body is written as the request leaves.
  static void getHttpDataJson(std::string_view url, std::function<std::string()> body, Ref* target,
                              HttpCallback callback);
  static void cancelRequest(Ref* target) { Http::cancel(target); }
  static THttpResult parseHttpResult(const HttpResponse& response);

  // At 2 the bodies of replies are printed, without the login key.
  static inline int HTTP_DEBUG_LEVEL = 0;
};

}  // namespace game
