// The world chat's panel. It lives as long as the player wants to chat and the game is in the foreground.
#include "game/core/GameData.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/social/ChatJsLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/SocketManager.h"

namespace game {

void MasterScene::startChatLayer() {
  if (!GameData::isOn(DB_CHAT)) return unschedule("startChatLayer");
  if (data()->getTutorial() == 0 && !chat_) attachChattingLayer(false);
}

void MasterScene::attachChattingLayer(bool show) {
  if (!GameData::isOn(DB_CHAT)) return showChatButton();
  if (!chat_) {
    Ptr<ChatJsLayer> panel = make<ChatJsLayer>(this);
    chat_ = Weak<ChatJsLayer>(panel);
    add(panel, HubLayerZ::Chat, -1, "ChatJsLayer");
  }
  if (show != chat_->isShown()) chat_->showChatUI(show);
}

void MasterScene::detachChattingLayer() {
  if (Ptr<ChatJsLayer> panel = chat_.get()) panel->removeFromParent();
  chat_ = {};
  showChatButton();
}

void MasterScene::toggleChatting() {
  SocketManager* chat = SocketManager::getInstance();
  const bool on = GameData::isOn(DB_CHAT);
  on ? chat->initSocket() : chat->closeSocket();
  on ? showChatButton() : detachChattingLayer();
}

// The button shows where the screen wants it and the panel isn't open.
void MasterScene::showChatButton() {
  const bool on = GameData::isOn(DB_CHAT), open = chat_ && chat_->isShown();
  find("Button_Chat")->setVisible(bars_.chat && on && !open);
  if (MainScene* lobby = mainScene()) lobby->moveFishUI(on);
}

}  // namespace game
