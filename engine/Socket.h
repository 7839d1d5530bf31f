#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Ref.h"

namespace engine {

// A Socket.IO client (protocol 5) over a websocket. Everything it tells comes in a later frame, on the main
// thread; after close() nothing comes.
class Socket : public Ref {
 public:
  class Listener {
   public:
    virtual ~Listener() = default;
    virtual void onConnect(Socket*) {}
    virtual void onMessage(Socket*, const std::string&) {}
    virtual void onClose(Socket*) {}
    virtual void onError(Socket*, const std::string&) {}
  };
  // The argument is raw JSON text, as it came.
  using Handler = std::function<void(Socket*, const std::string& json)>;

  // The listener must outlive the socket or close it.
  static Ptr<Socket> connect(std::string_view url, Listener* listener);
  ~Socket() override;

  bool connected() const;
  void on(std::string_view event, Handler handler);
  void off(std::string_view event);
  // `text` travels as a JSON string.
  void emit(std::string_view event, std::string_view text);
  void close();
  void setTag(std::string_view tag) { tag_ = tag; }
  const std::string& tag() const { return tag_; }

  static void update();  // once a step
  static void shutDown();

 private:
  Socket();
  struct State;
  std::shared_ptr<State> state_;
  std::string tag_;
};

}  // namespace engine
