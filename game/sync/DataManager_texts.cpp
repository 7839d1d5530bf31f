/*
 * Reads the game's texts, the speeches and the list of bad words into memory when the DataManager
 * is made, and answers from there. Both text files go through one loader into maps of their own,
 * and a key without a text comes back as itself. Checking and masking use the same word list and
 * compare byte for byte, so case counts and a word is also found inside a longer one.
 */
#include <algorithm>

#include "engine/Files.h"
#include "game/player/GameData.h"
#include "game/sync/DataManager.h"

namespace game {

DataManager::DataManager() {
  GameData::InitGameData();
  loadGameStringNormal();
  loadSpeechString();
  loadCussCSV();
}

DataManager::~DataManager() = default;

void DataManager::loadGameStringNormal() { loadTexts("strings.json", GameStringMap); }
void DataManager::loadSpeechString() { loadTexts("speech.json", SpeechStringMap); }

// Of a key that stands twice in a file the first text holds.
void DataManager::loadTexts(const char* file, std::map<std::string, std::string, std::less<>>& texts) {
  texts.clear();
  Json::parse(Files::need(file, "the game's texts").value_or(""))
      .each([&](std::string_view key, const Json& value) { texts.emplace(key, value.asText()); });
}

std::string DataManager::getGameString(std::string_view key) const {
  auto found = GameStringMap.find(key);
  return found != GameStringMap.end() ? found->second : std::string(key);
}

std::string DataManager::getSpeechString(std::string_view key) const {
  auto found = SpeechStringMap.find(key);
  return found != SpeechStringMap.end() ? found->second : std::string(key);
}

bool DataManager::holdsBadWord(std::string_view text) const {
  return std::any_of(BadWordList.begin(), BadWordList.end(),
                     [&](const std::string& word) { return text.find(word) != text.npos; });
}

std::string DataManager::maskBadWords(std::string text) const {
  constexpr std::string_view kMask = "***";
  for (const std::string& word : BadWordList) {
    // The search goes on behind the mask, so that a word made of asterisks can't match it forever.
    // With "bad" in the list, "xbadbad" becomes "x***bad", is searched on from 4 and ends as
    // "x******".
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + kMask.size()))
      text.replace(at, word.size(), kMask);
  }
  return text;
}

void DataManager::loadCussCSV() {
  std::optional<std::string> file = Files::read("Data/cuss.csv");
  if (!file) return;
  BadWordList.clear();
  std::string_view left = *file;
  while (!left.empty()) {
    std::string_view word = left.substr(0, left.find('\n'));
    // The last line may have no newline: of a remaining "ab", 3 characters would be cut from 2
    // without the min.
    left.remove_prefix(std::min(word.size() + 1, left.size()));
    word = word.substr(0, word.find_last_not_of(" \t\r") + 1);
    // An empty word would be found at every place, and masking it would never end.
    if (!word.empty()) BadWordList.emplace_back(word);
  }
}

}  // namespace game
