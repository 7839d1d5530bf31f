/*
 * Speaks Socket.IO with servers over websockets, on a thread of its own. Socket::connect() hands a
 * Line to the Hub, whose thread opens the connection, answers the protocol's packets and queues
 * events in the Line; Socket::update() takes them out and calls handlers and listeners on the
 * caller's thread. Texts go the other way through the Line's queues, after which wake() rouses the
 * thread. Handlers run without the hub's lock, so they may use sockets freely. After shutDown()
 * the hub is null, which is why the methods that need it look at `closed` first.
 */
#include "engine/Socket.h"

#include <libwebsockets.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Json.h"
#include "engine/Url.h"

namespace engine {

namespace {

// 4,194,304 bytes, counted over all pieces of a message; more ends the connection.
constexpr size_t kLargestMessage = 4u << 20;
constexpr int kConnectSeconds = 15, kCloseSeconds = 3;

// Made on the hub's thread, told by Socket::update(). A message has the event's name and its
// argument as JSON; an error has its reason as text.
struct Event {
  enum class Kind { Connect, Message, Close, Error } kind;
  std::string name, text;
};

// "/chat" becomes "/chat/socket.io/?..." and "/" becomes "/socket.io/?...", without a doubled
// slash.
std::string pathOf(const Url& server) {
  return server.path + (server.path.ends_with('/') ? "" : "/") + "socket.io/?EIO=4&transport=websocket";
}

// One connection, shared by the main thread and the one that talks to the server. The hub's lock guards all
// but what follows `wsi`, which belongs to the latter.
struct Line {
  Url server;
  std::deque<std::string> outgoing;  // until the server has welcomed us, only the protocol's own
  std::deque<std::string> early;     // what the game sent before that
  std::vector<Event> events;
  // Whoever sets `gone` first queues the one Error or Close, so a line reports its end at most
  // once. `leaving` is the main thread's wish to close.
  bool welcomed = false, leaving = false, gone = false;
  double patience = 60;  // seconds without a word from the server

  lws* wsi = nullptr;
  bool open = false, closing = false;
  std::string incoming;
};

// Owns the library's context and the thread that serves it. After the constructor, other threads
// may only call lws_cancel_service() on the context while that thread runs; the rest of their
// wishes go through fresh_ and the lines' fields, under the lock.
class Hub {
 public:
  Hub() {
    lws_set_log_level(0, nullptr);
    static const lws_protocols protocols[] = {{"", &Hub::callback, 0, 4096, 0, nullptr, 0},
                                              {nullptr, nullptr, 0, 0, 0, nullptr, 0}};
    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    info.protocols = protocols;
    info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
    info.timeout_secs = kConnectSeconds;
    info.user = this;
    // Kept in a member because the context's settings only borrow the pointer.
    certificate_ = Http::certificate();
    if (!certificate_.empty()) info.client_ssl_ca_filepath = certificate_.c_str();
    // Left to read http_proxy itself, the library takes its port for a part of the name in some versions.
    std::string proxy = std::getenv("http_proxy") ? std::getenv("http_proxy") : "";
    // "localhost:3128" gives the address "localhost" and the port 3128.
    if (const size_t colon = proxy.rfind(':'); colon != proxy.npos) {
      info.http_proxy_port = static_cast<unsigned>(std::atoi(&proxy[colon + 1]));
      proxy.resize(colon);
      info.http_proxy_address = proxy.c_str();
    }
    context_ = lws_create_context(&info);
    if (context_) {
      info.http_proxy_address = "";  // else it is the environment's
      info.http_proxy_port = 0;
      direct_ = lws_create_vhost(context_, &info);
      // Started last, since work() uses the context at once.
      thread_ = std::thread([this] { work(); });
    } else {
      warn("the chat has no websockets");
    }
  }
  ~Hub() {
    if (!context_) return;
    {
      // Released before the join, as work() takes the lock to see `ended_`. The context goes after
      // the join, when nobody serves it any more.
      std::lock_guard hold(lock);
      ended_ = true;
    }
    lws_cancel_service(context_);
    thread_.join();
    lws_context_destroy(context_);
  }

  void connect(std::shared_ptr<Line> line, std::string_view url) {
    std::lock_guard hold(lock);
    // Failures here also become events, so the caller hears of them from update() and not during
    // connect().
    std::optional<Url> server = Url::parse(url);
    if (!server) return fail(*line, "not an address: " + std::string(url));
    if (!context_) return fail(*line, "no websockets");
    line->server = std::move(*server);
    fresh_.push_back(std::move(line));
    wake();
  }
  void wake() {
    if (context_) lws_cancel_service(context_);
  }

  std::mutex lock;

 private:
  // The caller holds the lock. A second failure adds no event.
  static void fail(Line& line, std::string why) {
    if (!line.gone) line.events.push_back({Event::Kind::Error, {}, std::move(why)});
    line.gone = true;
    line.welcomed = false;
  }

  void work() {
    for (;;) {
      std::vector<std::shared_ptr<Line>> fresh;
      {
        std::lock_guard hold(lock);
        if (ended_) return;
        fresh.swap(fresh_);
        // A line stays until its connection is over too, since the callback still looks for it
        // here.
        std::erase_if(lines_, [](const auto& line) { return line->gone && !line->wsi; });
        for (const auto& line : lines_) {
          if (!line->wsi) continue;
          // Also asked for when only leaving, because write() is where an emptied queue ends the
          // connection.
          if (line->open && (line->leaving || !line->outgoing.empty())) lws_callback_on_writable(line->wsi);
          // The exchange sets the time limit only once; otherwise every wake() would extend it.
          if (!line->leaving || std::exchange(line->closing, true)) continue;
          // An open connection gets three seconds to send what is queued; one still being made is
          // dropped.
          lws_set_timeout(line->wsi, PENDING_TIMEOUT_CLOSE_SEND,
                          line->open ? kCloseSeconds : LWS_TO_KILL_ASYNC);
        }
      }
      // Outside the lock, since the library may call back while it connects, and the callback
      // takes the lock. The line is listed before start() so that such a call finds it.
      for (auto& line : fresh) {
        lines_.push_back(line);
        start(*line);
      }
      // Sleeps until there is traffic, a timer runs out or wake() is called.
      if (lws_service(context_, 0) < 0) return;
    }
  }

  void start(Line& line) {
    lws_client_connect_info info{};
    info.context = context_;
    const std::string path = pathOf(line.server);
    info.address = line.server.host.c_str();
    info.host = info.address;  // no origin: we are no web page
    info.port = line.server.port;
    info.path = path.c_str();
    info.ssl_connection = line.server.isSecure() ? LCCSCF_USE_SSL : 0;
    if (line.server.isLocal()) info.vhost = direct_;
    info.userdata = &line;
    info.pwsi = &line.wsi;
    if (lws_client_connect_via_info(&info)) return;
    // If the callback has already reported the failure, fail() doesn't repeat it.
    line.wsi = nullptr;
    std::lock_guard hold(lock);
    fail(line, "no connection");
  }

  // Runs on the hub's thread. Returning -1 makes the library close the connection, which then
  // reports its end through one of the cases below.
  static int callback(lws* wsi, lws_callback_reasons reason, void* user, void* in, size_t size) {
    auto* hub = static_cast<Hub*>(lws_context_user(lws_get_context(wsi)));
    // A connection may still report its end when its line is forgotten.
    auto found = std::ranges::find_if(
        hub->lines_, [&](const auto& line) { return line.get() == user && line->wsi == wsi; });
    if (found == hub->lines_.end()) return 0;
    // Keeps the line alive for the length of the call.
    std::shared_ptr<Line> line = *found;
    switch (reason) {
      case LWS_CALLBACK_CLIENT_CONNECTION_ERROR: {
        std::lock_guard hold(hub->lock);
        fail(*line, in ? std::string(static_cast<char*>(in), size) : "no connection");
        line->wsi = nullptr;
        return 0;
      }
      case LWS_CALLBACK_CLIENT_ESTABLISHED:
        line->open = true;
        hub->await(*line);
        return 0;
      case LWS_CALLBACK_CLIENT_RECEIVE:
        line->incoming.append(static_cast<char*>(in), size);
        if (line->incoming.size() > kLargestMessage) return -1;
        // A message may come in several pieces; it is handled when the last is here.
        if (lws_remaining_packet_payload(wsi) || !lws_is_final_fragment(wsi)) return 0;
        hub->await(*line);
        return hub->receive(*line, std::exchange(line->incoming, {})) ? 0 : -1;
      case LWS_CALLBACK_CLIENT_WRITEABLE:
        return hub->write(*line) ? 0 : -1;
      // Nothing complete came for `patience` seconds.
      case LWS_CALLBACK_TIMER:
        return -1;
      case LWS_CALLBACK_CLIENT_CLOSED:
      case LWS_CALLBACK_WSI_DESTROY: {
        std::lock_guard hold(hub->lock);
        if (!line->gone) line->events.push_back({Event::Kind::Close, {}, {}});
        line->gone = true;
        line->welcomed = false;
        // The connection's later reports then match no line and are passed over.
        line->wsi = nullptr;
        return 0;
      }
      default:
        return 0;
    }
  }

  // Starts the wait anew, replacing the one before: 45 seconds are 45,000,000 microseconds.
  void await(Line& line) {
    lws_set_timer_usecs(line.wsi, static_cast<lws_usec_t>(line.patience * LWS_US_PER_SEC));
  }

  bool write(Line& line) {
    std::string text;
    {
      std::lock_guard hold(lock);
      // Only an empty queue lets a leaving line close, so that its last texts still go out.
      if (line.outgoing.empty()) return !line.leaving;
      text = std::move(line.outgoing.front());
      line.outgoing.pop_front();
    }
    // The library writes its frame header into the LWS_PRE bytes before the text.
    std::vector<unsigned char> buffer(LWS_PRE + text.size());
    std::ranges::copy(text, buffer.begin() + LWS_PRE);
    if (lws_write(line.wsi, buffer.data() + LWS_PRE, text.size(), LWS_WRITE_TEXT) < 0) return false;
    // One text for each call; this asks for the next, or for the close.
    lws_callback_on_writable(line.wsi);
    return true;
  }

  // For the hub's thread with the lock held. Goes to `outgoing` even before the welcome.
  void reply(Line& line, std::string text) {
    line.outgoing.push_back(std::move(text));
    lws_callback_on_writable(line.wsi);
  }

  // One packet: first the transport's digit, then for messages the protocol's.
  bool receive(Line& line, const std::string& packet) {
    std::lock_guard hold(lock);
    if (packet.empty()) return true;
    switch (packet[0]) {
      case '0': {
        Json hello = Json::parse(std::string_view(packet).substr(1));
        // In milliseconds: without values from the server 25000 + 20000, so 45 seconds. The limits
        // keep odd values from ending the line at once or never.
        double seconds = (hello.number("pingInterval", 25000) + hello.number("pingTimeout", 20000)) / 1000;
        line.patience = std::clamp(seconds, 1.0, 600.0);
        reply(line, "40");
        return true;
      }
      case '1':
        return false;
      case '2':
        // A ping is answered with its own content, or the server would give us up.
        reply(line, "3" + packet.substr(1));
        return true;
      case '4':
        return message(line, std::string_view(packet).substr(1));
      default:
        return true;
    }
  }

  bool message(Line& line, std::string_view packet) {
    char kind = packet.empty() ? ' ' : packet[0];
    if (kind == '1') return false;
    if (kind == '4') {
      // Before the close, so that the listener gets the reason as an Error and no Close.
      fail(line, Json::parse(packet.substr(1)).text("message", "refused"));
      return false;
    }
    if (kind == '0' && !line.welcomed) {
      line.welcomed = true;
      line.events.push_back({Event::Kind::Connect, {}, {}});
      // Under the same lock as `welcomed`, so no later emit() gets ahead of the early texts.
      for (std::string& text : line.early) reply(line, std::move(text));
      line.early.clear();
    }
    if (kind == '2') {
      // For 213["say","hi"] the bracket is at 3, so the number is 13 and the answer "4313[]".
      size_t start = packet.find('[');
      if (start == packet.npos) return true;
      // A number before the bracket asks for an acknowledgement.
      if (start > 1) reply(line, "43" + std::string(packet.substr(1, start - 1)) + "[]");
      Json event = Json::parse(packet.substr(start));
      if (event[0].isText()) {
        line.events.push_back({Event::Kind::Message, event[0].asText(), event[1].dump()});
      }
    }
    return true;
  }

  lws_context* context_ = nullptr;
  lws_vhost* direct_ = nullptr;  // for lines that take no proxy
  std::string certificate_;
  std::vector<std::shared_ptr<Line>> fresh_, lines_;
  bool ended_ = false;
  std::thread thread_;
};

// Null only while every socket is closed.
std::unique_ptr<Hub>& hub() {
  static std::unique_ptr<Hub> hub;
  return hub;
}

// Not owners: the constructor enters a socket and the destructor takes it out.
std::vector<Socket*>& sockets() {
  static std::vector<Socket*> sockets;
  return sockets;
}

}  // namespace

struct Socket::State {
  // Shared with the hub, which may need it for the closing after the socket is gone.
  std::shared_ptr<Line> line = std::make_shared<Line>();
  Listener* listener = nullptr;
  std::map<std::string, Handler, std::less<>> handlers;
  bool closed = false;
};

Socket::Socket() : state_(std::make_shared<State>()) { sockets().push_back(this); }

Socket::~Socket() {
  close();
  std::erase(sockets(), this);
}

Ptr<Socket> Socket::connect(std::string_view url, Listener* listener) {
  auto socket = Ptr<Socket>::adopt(new Socket);
  socket->state_->listener = listener;
  if (!hub()) hub() = std::make_unique<Hub>();
  hub()->connect(socket->state_->line, url);
  return socket;
}

bool Socket::connected() const {
  if (state_->closed) return false;
  std::lock_guard hold(hub()->lock);
  return state_->line->welcomed;
}

void Socket::on(std::string_view event, Handler handler) {
  state_->handlers[std::string(event)] = std::move(handler);
}

void Socket::off(std::string_view event) {
  if (auto found = state_->handlers.find(event); found != state_->handlers.end()) {
    state_->handlers.erase(found);
  }
}

void Socket::emit(std::string_view event, std::string_view text) {
  if (state_->closed) return;
  JsonWriter writer;
  // emit("say", "hi") sends 42["say","hi"].
  std::string packet = "42" + writer.beginArray().value(event).value(text).endArray().take();
  std::lock_guard hold(hub()->lock);
  Line& line = *state_->line;
  // Texts for a line that has ended are dropped without a word.
  if (line.gone) return;
  (line.welcomed ? line.outgoing : line.early).push_back(std::move(packet));
  hub()->wake();
}

void Socket::close() {
  // Makes a second call do nothing, also the destructor's after shutDown(), when there is no hub.
  if (std::exchange(state_->closed, true)) return;
  std::lock_guard hold(hub()->lock);
  Line& line = *state_->line;
  // Tells a server that has welcomed us; write() sends it before the connection closes.
  if (line.welcomed) line.outgoing.push_back("41");
  line.leaving = true;
  line.welcomed = false;
  hub()->wake();
}

void Socket::update() {
  // Sockets made by the callbacks below speak in the next frame.
  std::vector<Ptr<Socket>> all(sockets().begin(), sockets().end());
  for (const Ptr<Socket>& socket : all) {
    std::shared_ptr<State> state = socket->state_;
    if (state->closed) continue;
    std::vector<Event> events;
    {
      std::lock_guard hold(hub()->lock);
      // Taken out under the lock but told without it, since a callback may call emit() or close(),
      // which lock it themselves.
      events.swap(state->line->events);
    }
    for (const Event& event : events) {
      // Asked for each event, as the one before may have closed the socket.
      if (state->closed) break;
      Listener* listener = state->listener;
      if (event.kind == Event::Kind::Message) {
        // Called through a copy, because the handler may replace or remove itself. Without a
        // handler, only "message" reaches the listener.
        auto found = state->handlers.find(event.name);
        if (found != state->handlers.end())
          Handler(found->second)(socket, event.text);
        else if (event.name == "message" && listener)
          listener->onMessage(socket, event.text);
      } else if (listener) {
        if (event.kind == Event::Kind::Connect) listener->onConnect(socket);
        if (event.kind == Event::Kind::Close) listener->onClose(socket);
        if (event.kind == Event::Kind::Error) listener->onError(socket, event.text);
      }
    }
  }
}

void Socket::shutDown() {
  // First, so that no socket reaches for the hub once it is gone.
  for (Socket* socket : sockets()) socket->state_->closed = true;
  hub().reset();
}

}  // namespace engine
