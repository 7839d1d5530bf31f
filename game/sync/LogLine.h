#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "game/core/Game.h"

namespace game {

// One line for the log service, key=value pairs after who plays on what:
//
//   LogLine().add("equip", item).balances().add("pre_gold", before).send("BuyEquip");
class LogLine {
 public:
  LogLine();
  // A ",", a "=" or a line break in a value becomes a blank: they part pairs and lines.
  LogLine& add(std::string_view key, std::string_view value);
  LogLine& add(std::string_view key, int64_t value) { return add(key, std::to_string(value)); }
  // What the player has now: level, heart, gold, dia, tovel, dark, mileage, spend.
  LogLine& balances();
  const std::string& text() const { return text_; }
  void send(std::string_view type) const;

 private:
  std::string text_;
};

}  // namespace game
