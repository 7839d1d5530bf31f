#pragma once

#include <cstdint>
#include <fstream>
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

  // All since the last step. One that started the game anew is compared with nothing.
  void write(std::string_view step, bool fresh);

 private:
  void line(std::string_view kind, std::string_view words);
  void writeSounds();
  void writeRequest(const engine::Json& request);
  void writeBalances();
  void writeScreen();
  // Of one save: the members that the server didn't know so.
  void addChanges(std::string_view section, const engine::Json& members, std::vector<std::string>& changes);
  void rememberSaves();

  Journey& journey_;
  std::ofstream file_;
  std::vector<std::string> heard_;
  std::map<std::string, std::string> saved_;
  std::map<std::string, int64_t> balances_;
  std::map<std::string, int> texts_;
};

}  // namespace phone
