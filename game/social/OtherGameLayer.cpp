/*
 * Shows links to other games, fetched from a server when the screen opens. The constructor hides
 * the contents and asks for the list; the answer goes to initPage, which gives the first game the
 * large picture and hands the others to initCell, two to a row. Both ways end in loadPicture,
 * where each game appears on its own as soon as its picture has arrived. Without a usable answer
 * the screen closes.
 */
#include "game/social/OtherGameLayer.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Sprite.h"
#include "game/core/Device.h"
#include "game/core/GameConfig.h"
#include "game/core/HttpData.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"

namespace game {

namespace {

constexpr Press kGamePress{.pressed = 0.95f};
constexpr float kLargestSide = 2048;  // of a picture

bool leadsTo(std::string_view address, std::initializer_list<std::string_view> places) {
  const std::string lower = UtilManager::ToLower(address);
  return std::any_of(places.begin(), places.end(),
                     [&](std::string_view place) { return lower.starts_with(place); });
}

// Null unless it is a PNG or a JPEG of a bearable size.
FramePtr pictureIn(const std::string& file) {
  // A file that can't be read becomes an empty string, which has neither beginning and so gives
  // null. The size is measured on the decoded picture: a longer side of 2048 still passes, 2049
  // doesn't.
  const std::string content = Files::read(file).value_or("");
  if (!content.starts_with("\x89PNG") && !content.starts_with("\xff\xd8\xff")) return nullptr;
  FramePtr picture = Sheets::fromFile(file);
  return picture && std::max(picture->size.width, picture->size.height) <= kLargestSide ? picture : nullptr;
}

// Each address has a file of its own, so that no game ever gets another's picture.
std::string fileOf(const std::string& address) {
  return "game_" + std::to_string(std::hash<std::string>()(address));
}

}  // namespace

OtherGameLayer::OtherGameLayer() : Screen("Csb/MoreGames.csb", Bars{.money = false}) {
  buttons(this, root(), {{"Button_Close", &OtherGameLayer::close}});
  showIcons(false);
  requestList();
}

void OtherGameLayer::showIcons(bool show) {
  for (const char* name : {"Icon_New", "Image_NewGame", "ListView_1"}) root()->find(name)->setVisible(show);
}

// Without an answer there is nothing to see here.
void OtherGameLayer::requestList() {
  showBusy();
  const auto answered = [this](const THttpResult& reply) {
    hideBusy();
    // That "code" is there marks a usable answer; its value isn't looked at.
    reply.doc.has("code") ? initPage(reply.doc["link"]) : close();
  };
  HttpData::getHttpDataJson(GameConfig::OTHER_GAMES + "index.php", "list", this, answered, false);
}

void OtherGameLayer::initPage(const Json& links) {
  // Also the key under which each link carries the game's name in that language.
  const char* language = phone()->getDBLocale() == kKorean ? "kor" : "eng";
  std::vector<GameInfo> games;
  links.each([&](std::string_view, const Json& link) {
    games.push_back({link.text(language), link.text("img"), link.text("url")});
  });
  showIcons(true);
  // Hidden again after showIcons, because a place is to appear only together with its picture.
  for (const char* slot : {"Icon_1", "Text_1", "Icon_2", "Text_2"}) root()->find(slot)->setVisible(false);
  if (!games.empty()) loadPicture(root()->find<Picture>("Image_NewGame"), games.front());
  // Starts at 1, as game 0 has the large picture.
  for (int i = 1; i < static_cast<int>(games.size()); ++i) initCell(i, games[i]);
}

// Two in a row.
void OtherGameLayer::initCell(int index, const GameInfo& game) {
  // Games 1 and 2 go to row 1, on sides 1 and 2; game 3 goes to row 2, side 1, since (3 + 1) / 2
  // is 2.
  Widget* row = listRow(root()->find<ListView>("ListView_1"), "Panel_%d", (index + 1) / 2);
  const int side = index % 2 == 1 ? 1 : 2;
  loadPicture(row->find<Picture>(format("Icon_%d", side)), game, row->find<Text>(format("Text_%d", side)));
}

// The game appears with its picture; without one its place stays as it is.
void OtherGameLayer::loadPicture(Picture* icon, const GameInfo& game, Text* name) {
  if (!leadsTo(game.img, {"https://"})) return;
  // The picture may come long after initPage has returned and its list of games is gone. [=]
  // copies the game itself, although it is passed by reference.
  UtilManager::UrlFilePath(game.img, fileOf(game.img), this, [=](const std::string& path) {
    const FramePtr picture = pictureIn(path);
    if (!picture) return;
    icon->setFrame(picture);
    icon->setVisible(true);
    // Null for the large picture, which has no label.
    if (name) {
      name->setText(game.name);
      name->setVisible(true);
    }
    // A link of another kind leaves the picture visible but without a touch. The market scheme
    // opens a game's page in the store app on Android.
    if (leadsTo(game.url, {"https://", "market://"}))
      onPress(
          icon, [url = game.url](Widget*) { phone()->openURL(url); }, kGamePress);
  });
}

}  // namespace game
