/*
 * Fetches pictures into the writable folder and shuts the game down. A picture's name is first
 * reduced to a bare file name, then the download runs, and the caller's function hears a path or
 * an empty string.
 */
#include "game/core/Device.h"

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "game/core/NativeManager.h"

namespace game {

namespace {

// Names of files that the server chose stay in their folder.
std::string plainName(std::string_view name) {
  std::string plain(name);
  std::erase_if(plain,
                [](unsigned char c) { return !(c < 128 && (std::isalnum(c) || c == '_' || c == '-')); });
  return plain;
}

}  // namespace

bool UtilManager::fileExist(std::string_view file) { return Files::exists(file); }

void UtilManager::UrlFilePath(std::string_view url, std::string_view name, Ref* target,
                              std::function<void(const std::string& path)> done) {
  std::string plain = plainName(name);
  if (plain.empty()) return done({});
  std::string path = Files::writable() + plain + ".png";
  // The flag of the download is ignored; the file's presence decides, so an earlier picture still
  // counts.
  Http::download(url, path, target,
                 [path, done = std::move(done)](bool) { done(fileExist(path) ? path : std::string()); });
}

void UtilManager::finishGame() {
  Director::get().end();
  log("=======================finishGame=====================");
  phone()->igawForceEndGame();
}

}  // namespace game
