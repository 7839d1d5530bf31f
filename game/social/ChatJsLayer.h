#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/Widget.h"
#include "game/social/ChatMessage.h"
#include "game/sync/SocketManager.h"

namespace game {

class MasterScene;

// The world chat, which slides in at the left of the hub. It listens all the time; its rows are built when it
// is first seen. Writing a line takes a chat horn.
class ChatJsLayer : public Layer, private ChatPanel {
 public:
  explicit ChatJsLayer(MasterScene* hub);
  ~ChatJsLayer() override;

  void showChatUI(bool show);
  bool isShown() const { return shown_; }
  // What she has typed waits in the field.
  void stopTyping();
  void onBackKey() override { showChatUI(false); }

 private:
  void parserAndAddChat(const std::string& line, bool live) override;
  void attachBanMessage(int64_t until) override;
  void requestWorldChattingList();
  void hearOwn(const ChatMessage& line);
  void say(ChatMessage::Kind kind, const std::string& words, int64_t time = 0);
  void addWorldChatString(ChatMessage line);
  void schChecker();

  void build();
  void setItemCount();
  void drawSoon();
  void drawRow(Widget* row, const ChatMessage& line);
  static void fitRow(Widget* row, const Text* words);
  void setAvatar(Widget* row, const ChatMessage& line);

  void checkMessage();
  void checkSendMessage(const std::string& words);

  MasterScene* hub_;
  Ptr<Widget> root_;  // null until it was seen
  std::deque<ChatMessage> lines_;
  std::vector<ChatMessage> early_;  // heard before the history came
  bool shown_ = false, historyCame_ = false;
  int64_t since_;  // an earlier panel has sent what is older
};

}  // namespace game
