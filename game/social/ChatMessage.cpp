#include "game/social/ChatMessage.h"

#include <algorithm>

#include "engine/Format.h"
#include "engine/Json.h"

#include "game/core/NativeManager.h"
#include "game/core/SocketManager.h"
#include "game/core/UtilManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// As much as the game's own fields let anybody write.
constexpr int kLongestName = 20, kLongestLine = 60;
constexpr int kPlainLook[] = {2, 0, 0, 2, 0, 0};

// One line of whole characters, no longer than that.
std::string plainLine(std::string_view text, int longest) {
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
  const int last = static_cast<int>(player()->dataEquip.lists[kind].size()) - 1;
  return slot < 0 || slot > last ? std::max(last, 0) : slot;
}

ObjAvatar readLook(const Json& avatar) {
  int parts[6];
  bool whole = true;
  for (int i = 0; i < 6; ++i) {
    parts[i] = readInt(avatar[std::string(1, "ghbwpv"[i])], -1);
    whole &= parts[i] >= 0;
  }
  const int* shown = whole ? parts : kPlainLook;
  ObjAvatar look;
  look.gender = shown[0];
  look.hair = clampSlot(shown[1], kEquipHair);
  look.body = clampSlot(shown[2], kEquipCostume);
  look.wing = clampSlot(shown[3], kEquipWing);
  look.pole = clampSlot(shown[4], kEquipPole);
  look.vehicle = clampSlot(shown[5], kEquipVehicle);
  return look;
}

}  // namespace

std::optional<ChatMessage> ChatMessage::read(const std::string& json) {
  const Json line = Json::parse(json);
  if (line.text("c") != SocketManager::ChatChannel) return std::nullopt;
  ChatMessage message;
  message.kind = readInt(line["i"], Player);
  const bool dressed = line["avatar"].isObject();
  if (message.kind > Notice || (message.kind == Notice && dressed)) return std::nullopt;
  if (message.kind != Notice) message.kind = Player;
  message.name = plainLine(base64_decode(line.text("n")), kLongestName);
  message.words = data()->maskBadWords(plainLine(base64_decode(line.text("m")), kLongestLine));
  if (message.words.empty()) return std::nullopt;
  message.time = std::max<int64_t>(readLong(line["t"]), 0);
  message.look = readLook(line["avatar"]);
  message.own = dressed && message.name == player()->getNickName();
  return message;
}

std::vector<ChatMessage> ChatMessage::readHistory(const std::string& body) {
  std::vector<ChatMessage> lines;
  const Json list = Json::parse(body);
  for (size_t i = 0; list.isArray() && i < list.size(); ++i)
    if (std::optional<ChatMessage> line = read(list[i].asText())) lines.push_back(std::move(*line));
  return lines;
}

std::string ChatMessage::write(const std::string& words) {
  JsonWriter json;
  json.beginObject()
      .add("n", base64_encode(UtilManager::urlDecode(player()->getNickName())))
      .add("k", phone()->getUserId())
      .add("c", SocketManager::ChatChannel)
      .add("m", base64_encode(words))
      .add("t", UtilManager::getNowTime())
      .add("i", int{Player});
  json.key("avatar").beginObject().add("g", player()->getGender()).add("h", player()->getNowEquipHead());
  json.add("b", player()->getNowEquipBody()).add("w", player()->getNowEquipWing());
  json.add("p", player()->getNowEquipPole()).add("v", player()->getNowEquipVehicle()).endObject();
  return json.endObject().take();
}

}  // namespace game
