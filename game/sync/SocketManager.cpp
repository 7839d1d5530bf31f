#include "game/sync/SocketManager.h"

#include "engine/Json.h"
#include "game/core/GameConfig.h"
#include "game/player/UserData.h"

namespace game {

namespace {
constexpr int kRetries = 11;
}

SocketManager::SocketManager() { initSocket(); }

SocketManager::~SocketManager() { closeSocket(); }

void SocketManager::initSocket() {
  if (ChatClient) return;
  errors_ = 0;
  connect();
}

void SocketManager::connect() {
  ChatClient = Socket::connect(GameConfig::get_CHAT_SERVER(), this);
  ChatClient->setTag(player()->getNickName());
  ChatClient->on("io:welcome", [this](Socket*, const std::string&) { join(); });
  ChatClient->on("io:ban", [this](Socket*, const std::string& json) { banned(json); });
  ChatClient->on(ChatChannel, [this](Socket*, const std::string& json) { line(json); });
}

// A client that is only let go could still come up later; closed, it is silent.
void SocketManager::forget() {
  if (Ptr<Socket> old = std::exchange(ChatClient, nullptr)) old->close();
}

void SocketManager::retryConnect() {
  forget();
  initSocket();
}

void SocketManager::closeSocket() {
  if (checkConnect()) {
    ChatClient->off(ChatChannel);
    ChatClient->emit("io:disconnect", ChatChannel);
  }
  forget();
}

bool SocketManager::checkConnect() const { return ChatClient && ChatClient->connected(); }

void SocketManager::sendMessage(std::string_view text) {
  if (ChatClient) ChatClient->emit("io:send", text);
}

void SocketManager::join() {
  if (!checkConnect()) return;
  bannedUntil_ = 0;  // the server tells it anew
  ChatClient->emit("io:join", ChatChannel);
  ChatClient->emit("io:checkban", player()->getNickName());
}

void SocketManager::banned(const std::string& json) {
  const int64_t until = Json::parse(json).asCount();
  if (until < 1) return;
  bannedUntil_ = until;
  if (ChatListener) ChatListener->attachBanMessage(until);
}

// The line is a JSON text inside a JSON text.
void SocketManager::line(const std::string& json) {
  std::string line = Json::parse(json).asText();
  if (!line.empty() && ChatListener) ChatListener->parserAndAddChat(line, true);
}

// When the connection ends by itself, the lines on their way are lost, and cost no horns.
void SocketManager::onClose(Socket* socket) {
  if (socket != ChatClient) return;
  unheard.clear();
  closeSocket();
}

void SocketManager::onError(Socket* socket, const std::string&) {
  if (socket != ChatClient || checkConnect()) return;
  forget();
  if (errors_++ < kRetries) connect();
}

}  // namespace game
