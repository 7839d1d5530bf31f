/*
 * Runs the world chat: it loads the history, takes in lines from the socket, draws them in a
 * sliding panel and sends what the player types. Lines go through addWorldChatString into lines_,
 * but those that come before the history has answered wait in early_. A sent line is noted in the
 * SocketManager's unheard list and costs its horn only when hearOwn recognises it on its return.
 * The panel is built when first shown, so lines are gathered without it and each use of root_
 * outside of drawing must allow for null.
 */
#include "game/social/ChatJsLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "game/core/HttpData.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr size_t kMostLines = 20;
constexpr double kSlide = 0.3, kLook = 1;
// Where the panel rests when closed; it slides between here and the origin.
constexpr Vec2 kAway{-525, 0};
constexpr float kRow = 104, kWords = 44;  // how high a row and its words are, up to two lines
constexpr int kHttpOk = 200;

constexpr Color kYellow{255, 255, 0}, kRed{255, 0, 0}, kGrey{166, 166, 166}, kGreen{15, 222, 29};

// The ban has to be tested before the other kinds that aren't a player's, or it would turn yellow
// too.
Color wordsColor(const ChatMessage& line) {
  if (line.kind == ChatMessage::Ban) return kRed;
  if (line.kind != ChatMessage::Player) return kYellow;
  return line.own ? kBlack : kWhite;
}

Color nameColor(const ChatMessage& line) {
  if (line.kind == ChatMessage::Notice || line.kind == ChatMessage::System) return kYellow;
  return line.own ? kGreen : kGrey;
}

std::string timeText(const ChatMessage& line) {
  // A time of 0 stands for none. For a ban it is the end of the ban, not when the line was
  // written.
  if (line.time == 0) return "";
  return line.kind == ChatMessage::Ban ? UtilManager::TimeSecToDateFormat(line.time, 1) + text("T_CT_BanEnd")
                                       : UtilManager::TimeSecToDateFormat(line.time, 2);
}

// Her horns, but for those that are on their way: a line takes its horn, and counts, once it has come back.
int hornsLeft() {
  // With 5 horns and 2 lines on their way she can still send 3.
  return player()->getItem("chat") - static_cast<int>(SocketManager::getInstance()->unheard.size());
}

bool isBanned() { return SocketManager::getInstance()->bannedUntil() > UtilManager::getServerNowTime(); }

}  // namespace

ChatJsLayer::ChatJsLayer(MasterScene* hub) : hub_(hub), since_(UtilManager::getServerNowTime()) {
  setPosition(kAway);
  setVisible(false);
  // From here on lines may arrive, even before the history does; early_ holds them until then.
  SocketManager::getInstance()->ChatListener = this;
  requestWorldChattingList();
  schedule("schChecker", kLook, [this](float) { schChecker(); });
}

ChatJsLayer::~ChatJsLayer() {
  // The reply's function holds this layer's pointer and must not run once it is gone.
  HttpData::cancelRequest(this);
  SocketManager* chat = SocketManager::getInstance();
  // Another layer may have registered itself since, and its entry must stay.
  if (chat->ChatListener == this) chat->ChatListener = nullptr;
}

// --- what is said

// Past the queue of the game's own requests, which must not wait for a chat server that has gone silent.
void ChatJsLayer::requestWorldChattingList() {
  const auto came = [this](const THttpResult& reply) {
    // Set before the lines are added, or they would go into early_ themselves. It is set on a
    // failed reply too, so that live lines are shown even without a history.
    historyCame_ = true;
    if (reply.status == kHttpOk) {
      for (ChatMessage& line : ChatMessage::readHistory(reply.body)) {
        // Her own line may turn up here and not on the socket, if it was sent before this layer
        // asked. It is heard before the move below empties it.
        hearOwn(line);
        addWorldChatString(std::move(line));
      }
      // Forgets what was written on a connection that had died unnoticed.
      std::erase_if(SocketManager::getInstance()->unheard,
                    [this](const SocketManager::Unheard& one) { return one.time < since_; });
      say(ChatMessage::System, text("T_CT_InfoMsg"));
      showChatUI(shown_);
    }
    // A line that came during the request can be in the history as well and is then left out. The
    // exchange empties early_.
    for (ChatMessage& line : std::exchange(early_, {}))
      if (std::find(lines_.begin(), lines_.end(), line) == lines_.end()) addWorldChatString(std::move(line));
  };
  HttpData::getHttpDataJson(GameConfig::get_CHAT_SERVER() + SocketManager::ChatChannel, "chattinglist", this,
                            came, false, false);
}

void ChatJsLayer::parserAndAddChat(const std::string& json, bool) {
  std::optional<ChatMessage> line = ChatMessage::read(json);
  // What can't be read as a message is dropped without a word.
  if (!line) return;
  hearOwn(*line);
  addWorldChatString(std::move(*line));
}

// What she said before in the same words is no answer. The two clocks may be a second apart.
void ChatJsLayer::hearOwn(const ChatMessage& line) {
  if (!line.own) return;
  auto& unheard = SocketManager::getInstance()->unheard;
  const auto heard = std::ranges::find_if(unheard, [&line](const SocketManager::Unheard& one) {
    // Sent at 100, a line stamped 99 still counts as its answer, but one stamped 98 is taken for
    // an older line with the same words.
    return one.words == line.words && one.time <= line.time + 1;
  });
  if (heard == unheard.end()) return;
  // One entry is removed for one answer, so the same words sent twice need two. Entry and horn go
  // together, which leaves hornsLeft() as it was: 5 less 1 before, 4 less 0 after.
  unheard.erase(heard);
  data()->addItem("chat", -1);
  achievements()->addQuestCount("DChat", 1, kSaveNow);
  NoticeManager::getInstance()->isNew_Quest();
  if (MainScene* lobby = hub_->mainScene()) lobby->GoToQuestLayer(true);
}

// Nobody gets what was on its way.
void ChatJsLayer::attachBanMessage(int64_t until) {
  say(ChatMessage::Ban, text("T_CT_Ban"), until);
  // Lines dropped here cost no horn, so hornsLeft() rises again by as many as were waiting.
  SocketManager::getInstance()->unheard.clear();
  if (root_) root_->find<TextField>("TextField_Chat")->setText("");
}

// For lines the game writes itself. They take the same way as those of players, so they too wait
// for the history and push out old ones.
void ChatJsLayer::say(ChatMessage::Kind kind, const std::string& words, int64_t time) {
  ChatMessage line;
  line.kind = kind;
  if (kind == ChatMessage::System) line.name = text("T_CT_Warning");
  line.words = words;
  line.time = time;
  addWorldChatString(std::move(line));
}

void ChatJsLayer::addWorldChatString(ChatMessage line) {
  if (!historyCame_) return early_.push_back(std::move(line));
  lines_.push_back(std::move(line));
  // The twenty-first line drops the oldest.
  if (lines_.size() > kMostLines) lines_.pop_front();
  drawSoon();
}

void ChatJsLayer::schChecker() {
  // Horns can come and go outside the chat, so the number is renewed each second once there is a
  // panel.
  if (root_) setItemCount();
}

// --- the panel

void ChatJsLayer::showChatUI(bool show) {
  if (show && !root_) build();
  shown_ = show;
  setKeyboardEnabled(show);
  if (!show) stopTyping();
  // Stops a slide still under way; the hide() at the end of a closing one would otherwise take
  // away a panel that was just opened again.
  stopActions();
  if (show) {
    setVisible(true);
    setPosition(kAway);
    run(moveTo(kSlide, {}));
  } else {
    setPosition({});
    run(sequence({moveTo(kSlide, kAway), hide()}));
  }
  hub_->arrangeBars();
}

void ChatJsLayer::stopTyping() {
  if (root_) root_->find<TextField>("TextField_Chat")->close();
}

void ChatJsLayer::build() {
  root_ = add(centredLayout("Csb/ChatLayer.csb"));
  buttons(this, root_, {{"Button_Close_Chat", [this] { showChatUI(false); }}}, kTabPress);
  auto* field = root_->find<TextField>("TextField_Chat");
  field->setPlaceholder(text("T_CT_Input"));
  field->onEnter = [this] { checkMessage(); };
  setItemCount();
  // Draws the lines that were gathered before there was a panel.
  drawSoon();
}

void ChatJsLayer::setItemCount() {
  const int horns = hornsLeft();
  auto* count = root_->find<Text>("Text_ChatCost");
  count->setText(std::to_string(horns));
  // Smaller letters for longer numbers: 1000 still has size 30, 1001 has 25 and 10001 has 20.
  count->setFontSize(horns > 10000 ? 20 : horns > 1000 ? 25 : 30);
}

// The rows are written once a frame, however many lines come in it.
void ChatJsLayer::drawSoon() {
  // Without a panel the lines just stay in lines_, and build() asks again.
  if (!root_ || isScheduled("draw")) return;
  once("draw", 0, [this](float) {
    auto* list = root_->find<ListView>("ListView_Chat");
    fillRows(list, "Panel_%d", lines_, [this](Widget* row, const ChatMessage& line) { drawRow(row, line); });
    list->jumpToEnd();
  });
}

void ChatJsLayer::drawRow(Widget* row, const ChatMessage& line) {
  // A row holds two sets of parts, hers ending in "_Me". Both are switched for each line, because
  // a row may have shown the other set before.
  const std::string side = line.own ? "_Me" : "", other = line.own ? "" : "_Me";
  for (const char* part : {"UI_Chat_TextBg", "UI_Avartar_Bg1", "UI_Avartar_Bg2", "Panel_Crop", "Text_Chat",
                           "Text_ChatTime", "Text_UserName"}) {
    row->find(part + side)->setVisible(true);
    row->find(part + other)->setVisible(false);
  }
  // Red words can't be read on blue.
  auto* bubble = row->find<Picture>("UI_Chat_TextBg");
  bubble->setPicture(line.kind == ChatMessage::Ban ? "Chat_Bubble_Me.png" : "Chat_Bubble.png");
  bubble->setFlipX(line.kind == ChatMessage::Ban);
  const auto write = [&](const char* name, const std::string& words, Color color) {
    auto* label = row->find<Text>(name + side);
    label->setText(words);
    label->setTextColor(color);
  };
  write("Text_Chat", line.words, wordsColor(line));
  write("Text_UserName", line.name, nameColor(line));
  row->find<Text>("Text_ChatTime" + side)->setText(timeText(line));
  // Comes after the words are written, since their height decides the row's.
  fitRow(row, row->find<Text>("Text_Chat" + side));
  setAvatar(row, line);
}

// A long line makes its bubble higher, and lifts what stands above it.
void ChatJsLayer::fitRow(Widget* row, const Text* words) {
  TextStyle style = words->style();
  // With no height given, the label made below keeps the width and takes as much height as the
  // words need.
  style.area.height = 0;
  // Words up to 44 high leave the row at 104; words 80 high make it 140.
  const float height = kRow + std::max(make<Label>(words->text(), style)->size().height - kWords, 0.0f);
  // Measured from the row's present height, so a row can be fitted again: from 140 back to 104
  // this is -36, and for the same words it is 0.
  const float more = height - row->size().height;
  row->setSize({row->size().width, height});
  for (const Ptr<Node>& part : row->children()) {
    auto* label = part->name().starts_with("Text_Chat") ? dynamic_cast<Text*>(part.get()) : nullptr;
    // The time's name begins like that of the words, but it must only move and not grow.
    const bool speaks = label && !part->name().starts_with("Text_ChatTime");
    const bool grows = speaks || part->name().starts_with("UI_Chat_TextBg");
    const Size size{part->size().width, part->size().height + more};
    // What grows is placed by its middle, so half the difference keeps its lower edge where it
    // was: 36 more in height moves it up 18. The rest moves by all 36.
    part->setY(part->y() + (grows ? more / 2 : more));
    if (speaks)
      label->setArea(size);
    else if (grows)
      part->setSize(size);
  }
}

void ChatJsLayer::setAvatar(Widget* row, const ChatMessage& line) {
  Node* crop = row->find(line.own ? "Panel_Crop_Me" : "Panel_Crop");
  const bool player = line.kind == ChatMessage::Player;
  crop->setVisible(player);
  row->find("UI_Chat_GM")->setVisible(!player);
  // Only players have a look to dress; the others show the GM picture instead.
  if (!player) return;
  const ObjAvatar& look = line.look;
  const char* who = look.gender == 2 ? "Cat" : "Dog";
  const auto dress = [crop](const char* part, const std::string& picture) {
    UtilManager::changeImageViewTexture(crop->find<Picture>(part), picture);
  };
  dress("User_Wing", format("Wing_%d.png", look.wing));  // numbered from 0, all others from 1
  dress("User_Hair", format("%s_Hair_%d.png", who, look.hair + 1));
  dress("User_Body", format("%s_Body_%d.png", who, look.body + 1));
  // The hand goes by the number of the body, so that the two match.
  dress("User_Hand", format("%s_HandDown_%d.png", who, look.body + 1));
  dress("User_Pole", format("Pole_%d.png", look.pole + 1));
  dress("User_Vehicle", format("Vehicle_A_%d.png", look.vehicle + 1));
}

// --- to say something

void ChatJsLayer::checkMessage() {
  const std::string words = root_->find<TextField>("TextField_Chat")->text();
  if (words.empty()) return;
  // Without a connection the line waits in the field.
  if (!SocketManager::getInstance()->checkConnect()) return SocketManager::getInstance()->retryConnect();
  // Also empties the field, so a banned player's words don't wait there as they do without a
  // connection.
  if (isBanned()) return attachBanMessage(SocketManager::getInstance()->bannedUntil());
  if (hornsLeft() < 1) return hub_->showPopupConfirm("T_Ch_ItemNeed");
  // Masked before sending, so that the words noted as unheard are the ones that were sent.
  checkSendMessage(texts()->maskBadWords(words));
}

void ChatJsLayer::checkSendMessage(const std::string& words) {
  SocketManager* chat = SocketManager::getInstance();
  const std::string line = ChatMessage::write(words);
  chat->sendMessage(line);
  // Reads the written line back, so that the words noted have the form hearOwn will compare with
  // the answer. The horn isn't taken here.
  if (const std::optional<ChatMessage> heard = ChatMessage::read(line))
    chat->unheard.push_back({heard->words, UtilManager::getServerNowTime()});
  root_->find<TextField>("TextField_Chat")->setText("");
  // The number falls by one already, because hornsLeft() takes off what is unheard.
  setItemCount();
}

}  // namespace game
