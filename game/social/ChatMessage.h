#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/data/DataRanking.h"

namespace game {

// A line of the world chat. What comes from outside is only ever a player's line or the operator's notice;
// the other kinds are made here.
struct ChatMessage {
  enum Kind { Player = 1, Notice, Ban, System };
  Kind kind = Player;
  std::string name, words;
  int64_t time = 0;  // of a ban: its end; 0: none
  ObjAvatar look;
  bool own = false;

  bool operator==(const ChatMessage& other) const {
    return name == other.name && words == other.words && time == other.time;
  }

  // Nothing when the text is no line of our channel.
  static std::optional<ChatMessage> read(const std::string& json);
  // Oldest first.
  static std::vector<ChatMessage> readHistory(const std::string& body);
  // The player's own line, as the server takes it.
  static std::string write(const std::string& words);
};

}  // namespace game
