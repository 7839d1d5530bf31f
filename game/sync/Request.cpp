/*
 * Sees a question to the server through to its end. A request is moved into shared storage, which
 * keeps its callables alive while it travels, and its body is built anew for each sending. The
 * reply goes to the ledger's message first, and then either ends in one of the callbacks or sends
 * the question out again.
 */
#include "game/sync/Request.h"

#include <memory>

#include "game/core/ExitReason.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"

namespace game {

namespace {

// How many failures in a row the player isn't told of.
constexpr int kToldAfter = 6;

using Shared = std::shared_ptr<const Request>;
bool post(Ref* target, const Shared& request, bool alone = false);

void over(const Request& request) {
  if (request.over) request.over();
}

// The count goes up only after the test: from 0, six failures in a row pass silently and the
// seventh is the first that is told.
void sendAgain(Ref* target, const Shared& request) {
  if (data()->NetworkFailCount >= kToldAfter) data()->ErrorPopup(kNetworkWait);
  if (request->again) {
    over(*request);
    request->again();
  } else if (!post(target, request)) {
    // The stop flag kept it back, so no reply will come to end the waiting.
    over(*request);
  }
  ++data()->NetworkFailCount;
}

void answered(Ref* target, const Shared& request, const THttpResult& reply, bool canDoWithout) {
  if (reply.noResponse && request->noReply == NoReply::SendAgain) return sendAgain(target, request);
  over(*request);
  if (reply.noResponse) {
    if (request->noReply == NoReply::Fatal) data()->ErrorPopup(kNetworkFail);
    return;
  }
  data()->NetworkFailCount = 0;
  if (!reply.isError) {
    if (request->done) request->done(reply);
  } else if (request->refused) {
    request->refused(reply);
  } else if (!canDoWithout) {
    data()->ErrorPopup(reply.code);
  }
}

bool post(Ref* target, const Shared& request, bool alone) {
  if (data()->RequestStopFlag && !request->evenWhenStopped) return false;
  JsonWriter body;
  body.beginObject();
  request->body(body);
  body.endObject();
  // Before this leaves, a hook of the ledger's writes the phone's copies.
  auto message = std::make_shared<Ledger::Message>(body.take(), alone);
  const auto write = [message] { return message->text(); };
  HttpData::getHttpDataJson(request->url, write, target,
                            [target, request, message](const THttpResult& reply) {
                              message->answered(reply);
                              // Sent a second time alone, the question has its ending still to
                              // come, so this reply reaches no callback. If the stop flag prevents
                              // that, this reply counts as the answer.
                              if (message->carriedTooMuch() && post(target, request, true)) return;
                              answered(target, request, reply, message->isRefused());
                            });
  return true;
}

}  // namespace

bool send(Ref* target, Request request) {
  return post(target, std::make_shared<const Request>(std::move(request)));
}

}  // namespace game
