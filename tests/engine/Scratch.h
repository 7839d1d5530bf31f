/*
 * Makes a uniquely named folder under the system's temporary one, writes files into it for a test,
 * and removes the whole tree on destruction. It can't be copied, since two owners would both
 * delete it.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

// A folder of a test's own, gone with it.
class Scratch {
 public:
  Scratch() {
    std::string pattern = (std::filesystem::temp_directory_path() / "brontavel-XXXXXX").string();
    // mkdtemp writes the chosen letters over the X's in place, so it needs a string of its own to
    // change.
    path_ = std::string(::mkdtemp(pattern.data())) + "/";
  }
  Scratch(const Scratch&) = delete;
  ~Scratch() {
    // With an error code remove_all reports failure instead of throwing, which a destructor
    // mustn't do.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  // With a separator at its end.
  const std::string& path() const { return path_; }
  std::string put(const std::string& name, std::string_view content) const {
    std::filesystem::path file = path_ + name;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
    return file.string();
  }

 private:
  std::string path_;
};
