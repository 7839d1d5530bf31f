/*
 * Turns chat JSON into lines ready to be shown, and the player's own words into JSON for sending.
 * History goes entry by entry through the same reading as a single line, so both get the same
 * cuts, masking and fitted looks. Player data and texts must be loaded first, since reading
 * consults both.
 */
#include "game/social/ChatMessage.h"

#include <algorithm>
#include <array>

#include "engine/Format.h"
#include "engine/Json.h"
#include "game/core/NativeManager.h"
#include "game/core/Scrambling.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/sync/SocketManager.h"

namespace game {

namespace {

// As much as the game's own fields let anybody write: 60 letters, and "***" may stand for every two of them.
constexpr int kLongestName = 20, kLongestLine = 90;
constexpr int kLongestNotice = 500;  // still fits into the panel

// The text as one line, at most so many characters long.
std::string plainLine(std::string_view text, int longest) {
  // Cutting comes first, so a control character still counts towards the length. It then turns
  // into a space, which keeps a line break from splitting the row; a lone byte of 0x80 or more is
  // dropped.
  std::string line;
  for (text = firstCharacters(text, longest); !text.empty();) {
    const std::string_view one = firstCharacters(text, 1);
    text.remove_prefix(one.size());
    const auto byte = static_cast<unsigned char>(one[0]);
    if (byte < 0x20 || byte == 0x7f)
      line += ' ';
    else if (one.size() > 1 || byte < 0x80)
      line += one;
  }
  return line;
}

int clampSlot(int slot, EquipKind kind) {
  // With five entries, -1 and 9 both become 4; an empty list gives 0.
  const int last = static_cast<int>(player()->dataEquip.lists[kind].size()) - 1;
  return slot < 0 || slot > last ? std::max(last, 0) : slot;
}

// A look that lacks a part is replaced by a plain one.
ObjAvatar readLook(const Json& avatar) {
  ObjAvatar look;
  // These defaults stay unless all six parts are there, as a look is never half read. The clamping
  // below runs in both cases.
  look.gender = look.wing = 2;
  const auto has = [&](const char* part) { return readInt(avatar[part], -1) >= 0; };
  if (std::ranges::all_of(std::array{"g", "h", "b", "w", "p", "v"}, has)) look.readLook(avatar);
  look.hair = clampSlot(look.hair, kEquipHair);
  look.body = clampSlot(look.body, kEquipCostume);
  look.wing = clampSlot(look.wing, kEquipWing);
  look.pole = clampSlot(look.pole, kEquipPole);
  look.vehicle = clampSlot(look.vehicle, kEquipVehicle);
  return look;
}

}  // namespace

std::optional<ChatMessage> ChatMessage::read(const std::string& json) {
  const Json line = Json::parse(json);
  if (line.text("c") != SocketManager::ChatChannel) return std::nullopt;
  const int kind = readInt(line["i"], Player);
  const bool dressed = line["avatar"].isObject();
  // Ban and System are refused here, so no outside text can pose as one. A missing kind counts as
  // Player, and so does one below Notice.
  if (kind > Notice || (kind == Notice && dressed)) return std::nullopt;
  ChatMessage message;
  message.kind = kind == Notice ? Notice : Player;
  message.name = plainLine(base64_decode(line.text("n")), kLongestName);
  const int longest = message.kind == Notice ? kLongestNotice : kLongestLine;
  message.words = texts()->maskBadWords(plainLine(base64_decode(line.text("m")), longest));
  message.time = std::max<int64_t>(readLong(line["t"]), 0);
  message.look = readLook(line["avatar"]);
  // Both names must be cut alike, or a long nickname would never match its own line.
  message.own = dressed && message.name == plainLine(player()->getNickName(), kLongestName);
  return message;
}

std::vector<ChatMessage> ChatMessage::readHistory(const std::string& body) {
  std::vector<ChatMessage> lines;
  const Json list = Json::parse(body);
  // Each entry is itself a string of JSON. Refused entries are skipped, and a body that is no
  // array gives an empty list.
  for (size_t i = 0; list.isArray() && i < list.size(); ++i)
    if (std::optional<ChatMessage> line = read(list[i].asText())) lines.push_back(std::move(*line));
  return lines;
}

std::string ChatMessage::write(const std::string& words) {
  JsonWriter json;
  json.beginObject()
      .add("n", base64_encode(player()->getNickName()))
      .add("k", phone()->getUserId())
      .add("c", SocketManager::ChatChannel)
      .add("m", base64_encode(words))
      .add("t", UtilManager::getNowTime())
      .add("i", int{Player});
  // The look goes into the object while it is still open.
  player()->writeLook(json);
  return json.endObject().take();
}

}  // namespace game
