#pragma once

#include <cstdint>
#include <fstream>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Json;
class Node;
}  // namespace engine

namespace phone {

class Journey;

// What no picture of the tour shows, as a text: what was heard, what the server was asked, what the player
// has, what is open and what it says. Every step tells only what it has changed, without times and ids: the
// same code writes the same text, and a diff of two versions shows what a change did to the game.
class TourNotes {
 public:
  TourNotes(const std::string& path, Journey& journey);
  ~TourNotes();

  // The game was started anew: from here on counts what changes now.
  void begin();
  // All since the last step.
  void write(std::string_view step);

 private:
  void line(std::string_view kind, std::string_view words);
  void writeSounds();
  void eachRequest(const std::function<void(const engine::Json& request)>& tell);
  void writeRequest(const engine::Json& request);
  void writeBalances();
  void writeScreen();

  Journey& journey_;
  std::ofstream file_;
  std::vector<std::string> heard_;
  std::string asked_;  // on the way into the hub
  std::map<std::string, std::string> saved_;
  std::map<std::string, int64_t> balances_;
  std::map<std::string, int> texts_;
};

}  // namespace phone
