#pragma once

#include <string>
#include <string_view>

// Stays one word in a command, whatever a folder is called.
inline std::string shellWord(std::string_view text) {
  std::string word = "'";
  for (char letter : text) word += letter == '\'' ? std::string(R"('\'')") : std::string(1, letter);
  return word + "'";
}
