#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"

namespace engine {

struct HttpRequest {
  std::string url;
  bool post = true;
  std::string body;
  std::vector<std::string> headers;
  size_t largest = 256u << 20;              // an answer with more bytes is a failure,
  int seconds = 0;                          // and so is one that takes longer; 0: it may, while bytes come
  std::function<std::string()> write = {};  // in place of the body: called as the request leaves
};

struct HttpResponse {
  bool succeeded = false;  // an answer came, whatever its status
  int status = 0;
  std::string error, body;
};

// Sends requests one after another on a worker of its own; replies arrive on the main thread. A failure is
// reported no sooner than a second after sending, because callers send again at once.
//
// Requests leave together, at the end of a step of the game: what belongs to it can be written down before
// any of it is on its way.
class Http {
 public:
  using Callback = std::function<void(const HttpResponse&)>;

  // The callback is dropped when `target` dies before the reply.
  static void send(HttpRequest request, Ref* target, Callback callback);
  // At once, past the queue.
  static void sendNow(HttpRequest request, Ref* target, Callback callback);
  // Drops the target's callbacks. What it has sent still goes out.
  static void cancel(Ref* target);
  // At once, too, to a file: whole or not at all. For pictures, not for more than a few megabytes.
  static void download(std::string_view url, std::string_view path, Ref* target,
                       std::function<void(bool)> done);

  // Certificates of the peer are checked against this file beside the system's own.
  static void setCertificate(std::string_view path);
  static const std::string& certificate();
  static void setIdleSeconds(int seconds);

  // Called before requests leave, and at the end of every step, before it is drawn. While it says false they
  // stay.
  static void setBeforeLeaving(std::function<bool()> function);
  // Lets them leave now.
  static void dispatch();

  // Lets requests leave and hands over the replies that came; called once a step. Waiting requests are
  // counted for tests.
  static void update();
  static int waiting();
  // For tests, whose frames take no time: lets the server have so much of it, or less when it answers sooner.
  static void await(double seconds);
  // Likewise, until it has answered everything.
  static void awaitAll();
  // Nobody is called any more; requests that may leave have two seconds to go out.
  static void shutDown();
};

}  // namespace engine
