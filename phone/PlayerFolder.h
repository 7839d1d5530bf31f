#pragma once

#include <string>

namespace phone {

// The folder with all that the player has, held by one game at a time. What lies there is never made anew
// because it can't be read: the game doesn't begin, and says why.
class PlayerFolder {
 public:
  explicit PlayerFolder(std::string path) : path_(std::move(path)) {}
  ~PlayerFolder();
  PlayerFolder(const PlayerFolder&) = delete;

  // False with one sentence when the game can't keep anything there.
  bool take(std::string& reason);

 private:
  std::string path_;
  int lock_ = -1;
};

// Inside `home`, the folder of who plays on the phone's own server, the one for the server whose addresses
// stand in `settings`: there she is somebody else.
std::string folderElsewhere(const std::string& home, const std::string& settings);

}  // namespace phone
