/*
 * Loads the texts and the list of bad words when the service is first used, then answers lookups
 * from memory. Game and speech texts lie in two tables that share load and find, so a missing key
 * is reported and shown as itself in both. The bad words serve a plain check and a masking.
 */
#include "game/core/Texts.h"

#include <algorithm>

#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Node.h"
#include "game/core/Numbers.h"

namespace game {

Texts::Texts() : GameStringMap(load("strings.json")), SpeechStringMap(load("speech.json")) { loadCussCSV(); }

// Of a key that stands twice in a file the first text holds.
Texts::Table Texts::load(const char* file) {
  Table table;
  Json::parse(Files::need(file, "the game's texts").value_or(""))
      .each([&](std::string_view key, const Json& value) { table.emplace(key, value.asText()); });
  return table;
}

std::string Texts::find(const Table& table, std::string_view key) {
  if (auto found = table.find(key); found != table.end()) return found->second;
  miss("text " + std::string(key));
  return std::string(key);
}

std::string Texts::getGameString(std::string_view key) const { return find(GameStringMap, key); }
std::string Texts::getSpeechString(std::string_view key) const { return find(SpeechStringMap, key); }

std::string Texts::getLayoutString(std::string_view words) const {
  // An underscore without a space marks a key: "SHOP_TITLE" is looked up and reported if missing,
  // while "Example 1" is shown as it stands unless the table has it.
  const bool looksLikeKey = words.find('_') != words.npos && words.find(' ') == words.npos;
  return looksLikeKey || GameStringMap.contains(words) ? getGameString(words) : std::string(words);
}

// A word is bad only as it is listed, capitals included.
bool Texts::holdsBadWord(std::string_view text) const {
  return std::ranges::any_of(BadWordList,
                             [&](const std::string& word) { return text.find(word) != text.npos; });
}

std::string Texts::maskBadWords(std::string text) const {
  constexpr std::string_view kMask = "***";
  for (const std::string& word : BadWordList) {
    // Goes on behind the mask, so a listed word made of asterisks can't be found in it forever.
    // With "bad" listed, "xbadbad" becomes "x***bad", and the search from 4 then gives "x******".
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + kMask.size()))
      text.replace(at, word.size(), kMask);
  }
  return text;
}

void Texts::loadCussCSV() {
  for (std::string& word : UtilManager::tokenize(Files::read("Data/cuss.csv").value_or(""), "\n")) {
    // Cuts blanks and the carriage return of Windows line ends. On a line of blanks only, npos + 1
    // is 0 and everything is erased.
    word.erase(word.find_last_not_of(" \t\r") + 1);
    // An empty word would be found in every text, so it must not get into the list.
    if (!word.empty()) BadWordList.push_back(std::move(word));
  }
}

}  // namespace game
