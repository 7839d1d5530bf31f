#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/core/Service.h"

namespace game {

// The game's texts in the player's language, and the words that no name may hold.
class Texts : public Service<Texts> {
 public:
  // The key itself where a text is missing.
  std::string getGameString(std::string_view key) const;
  std::string getSpeechString(std::string_view key) const;
  // A layout names a key, or shows an example until the game sets the text: that stays as it is.
  std::string getLayoutString(std::string_view words) const;

  std::vector<std::string> BadWordList;
  bool holdsBadWord(std::string_view text) const;
  // The text with "***" in place of each bad word.
  std::string maskBadWords(std::string text) const;

 private:
  friend Service<Texts>;
  Texts();
  void loadCussCSV();

  using Table = std::map<std::string, std::string, std::less<>>;
  static Table load(const char* file);
  static std::string find(const Table& table, std::string_view key);
  Table GameStringMap, SpeechStringMap;
};

inline Texts* texts() { return Texts::getInstance(); }

// The text of a key, the shortest way.
inline std::string text(std::string_view key) { return texts()->getGameString(key); }
inline std::string layoutText(std::string_view words) { return texts()->getLayoutString(words); }

}  // namespace game
