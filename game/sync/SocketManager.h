#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Socket.h"
#include "game/core/Service.h"

namespace game {

// The chat panel, as the connection sees it.
class ChatPanel {
 public:
  virtual ~ChatPanel() = default;
  // A line of the world chat, as a JSON text.
  virtual void parserAndAddChat(const std::string& line, bool live) = 0;
  // The player may not write until that server second.
  virtual void attachBanMessage(int64_t until) = 0;
};

// The one connection to the world chat. It joins the channel by itself. One that fails is tried again at
// once, and after some failures stays closed until somebody asks for it; lines that nobody listens to are
// dropped.
class SocketManager : public Service<SocketManager>, private Socket::Listener {
 public:
  // Connects at once.
  SocketManager();
  ~SocketManager() override;

  // Connects unless there is a connection, or one on its way.
  void initSocket();
  void retryConnect();
  void closeSocket();
  bool checkConnect() const;
  // Ask checkConnect() first: a line sent without a connection is lost.
  void sendMessage(std::string_view text);
  // Until that server second nobody gets what the player writes; 0 when she may.
  int64_t bannedUntil() const { return bannedUntil_; }

  static constexpr const char* ChatChannel = "TOVEL_WORLD";
  // Set by the panel while it lives; a new connection keeps it.
  ChatPanel* ChatListener = nullptr;

  // The player's own lines that haven't come back yet. Panels come and go; the next one asks after them.
  struct Unheard {
    std::string words;  // as they will be read
    int64_t time;
  };
  std::vector<Unheard> unheard;

 private:
  void connect();
  void forget();
  void onConnect(Socket*) override { errors_ = 0; }
  void onClose(Socket*) override;
  void onError(Socket*, const std::string&) override;
  void join();
  void banned(const std::string& json);
  void line(const std::string& json);

  Ptr<Socket> ChatClient;
  int errors_ = 0;  // since the last connection
  int64_t bannedUntil_ = 0;
};

}  // namespace game
